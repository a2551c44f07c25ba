#pragma once
#include <fstream>

#include "../editor_fixture.h"
#include "core/file.h"
#include "editor/presets/preset_bar.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/lists/list_box.h"
#include "gui/lists/tree_control.h"

/// A person in front of preset windows and their dialogs.
template <class Base>
class PresetUser : public Base {
public:
    using Base::Click;

    void ClickCaption(RControl& owner, const char* key) { Click(EditorFixture::CaptionButton(owner, key)); }
    /// Presses a button of the window's tree or list, which have some keys in common.
    void Command(const char* part, const char* key) { Click(Base::Find(this->Find(part), key)); }
    RListBox& List() { return this->template Find<RListBox>("listbox"); }
    RTreeControl& Tree() { return this->template Find<RTreeControl>("tree"); }
    REdit& Field(const char* key) { return this->template Find<REdit>(key); }

    /// Each followed by "|"; the current one in brackets.
    std::string Rows() {
        std::string text;
        for (const RListItem& row : List().GetItems()) text += Show(row, &row == List().GetFocusedItem());
        return text;
    }
    std::string Folders() {
        std::string text;
        for (RTreeItem* row = Tree().GetFirstItem(); row; row = Tree().GetNextItem(row))
            text += std::string(row->GetDepth(), '/') + Show(*row, row == Tree().GetSelected());
        return text;
    }
    RPoint PlaceOfRow(int row) { return List().GetVisibleItemRect(row).TopLeft() + RPoint{5, 5}; }
    void ClickRow(int row) { Click(List(), PlaceOfRow(row)); }
    RPoint PlaceOfFolder(int row) {
        return Tree().GetItemRect(Tree().GetItemAt(row)).TopLeft() + RPoint{100, 5};
    }
    void ClickFolder(int row) { Click(Tree(), PlaceOfFolder(row)); }

    /// Gives what the prompt offered.
    std::string Answer(const char* text) {
        const std::string offered = Field("Editor").GetText().ToUTF8();
        Field("Editor").SetText(text);
        Click("Ok");
        return offered;
    }
    /// Gives the text of the box in front; the usual button says yes.
    std::string CloseBox(const char* button = "Button") {
        const std::string text = this->template Find<RStatic>("Info").GetContent().GetText().ToUTF8();
        Click(button);
        return text;
    }
    /// In the file dialog.
    void ChooseFile(const std::string& path) {
        const std::filesystem::path parts(path);
        const auto enter = [&](const char* key, const std::string& text) {
            Click(key);
            Field(key).SetText(RString::FromFileName(text));
            this->PressKey(RKey::Enter);
        };
        enter("path", parts.parent_path());
        if (Base::FindOrNull(this->Top(), "filename")) return enter("filename", parts.filename());
        auto& files = this->template Find<RListBox>("FileList");
        files.SetCurrentItem(files.FindItemByText(RString::FromFileName(parts.filename().string())), true);
        Click("ok");
    }

    static void WriteLibrary(const RPresetManager& manager, const std::string& contents) {
        const RString path = manager.GetLibrary().GetPath();
        RFile::CreatePath(RPath::GetDirectory(path));
        std::ofstream(path.ToUTF8()) << "<all>" << contents << "</all>";
    }
    static std::string Stored(const RPresetManager& manager) {
        std::string text;
        for (const RString& name : manager.GetPresetNames()) text += name.ToUTF8() + "|";
        return text;
    }

private:
    static std::string Show(const RListItem& row, bool isCurrent) {
        const std::string text = row.GetContent().GetText().ToUTF8();
        return (isCurrent ? "[" + text + "]" : text) + "|";
    }
};
