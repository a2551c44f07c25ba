#pragma once
#include <fstream>

#include "control_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_dialog.h"
#include "gui/dialogs/files/file_list_box.h"

/// A person in front of a file dialog, and a temporary folder for it to show.
class FileDialogFixture : public ControlFixture {
public:
    using Names = std::vector<std::string>;
    using enum RFileDialog::Mode;

    static RString Text(const std::string& bytes) { return RString::FromFileName(bytes); }

    /// A name that ends in a slash is a folder.
    void Make(const Names& names) {
        for (const std::string& name : names) {
            std::filesystem::create_directories(std::filesystem::path(disk / name).parent_path());
            if (!name.ends_with('/')) std::ofstream(disk / name) << name;
        }
    }
    /// Everything in the folder, sorted.
    Names OnDisk() const {
        Names names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(disk.Path()))
            names.push_back(entry.path().string().substr(disk.Path().size() + 1));
        std::ranges::sort(names);
        return names;
    }

    void Ask(std::function<std::optional<RString>(RControl&)> question) {
        answer = "waiting";
        Run([this, question] { answer = question(asker).value_or("none").ToUTF8(); });
        Pump();
    }
    /// The dialog cannot leave the temporary folder.
    void AskOnDisk(RFileDialog::Mode mode, const RArray<RFileFilter>& filters = {}) {
        Ask([=, this](RControl& owner) {
            return RFileDialog("Files", mode, "Files", filters, Text(disk.Path())).Ask(owner);
        });
    }

    RDirectoryTreeControl& Tree() { return Find<RDirectoryTreeControl>("DirectoryTree"); }
    RFileListBox& List() { return Find<RFileListBox>("FileList"); }
    std::string Field(const char* name) { return Find<REdit>(name).GetText().ToUTF8(); }
    Names Rows() {
        Names texts;
        for (const RListItem& row : List().GetItems()) texts.push_back(row.GetContent().GetText().ToUTF8());
        return texts;
    }
    /// Replaces the text of a field and presses Enter.
    void Enter(const char* field, const std::string& text) {
        Click(field);
        Find<REdit>(field).SetText(Text(text));
        PressKey(RKey::Enter);
    }
    RPoint PlaceOfRow(int index) { return List().GetVisibleItemRect(index).TopLeft() + RPoint{40, 5}; }
    void ClickRow(int index) { Click(List(), PlaceOfRow(index)); }
    /// The text of the box in front, which is closed by this button.
    std::string CloseBox(const char* button = "Button") {
        const std::string text = Find<RStatic>("Info").GetContent().GetText().ToUTF8();
        Click(button);
        return text;
    }

    TempFolder disk;
    RWindow asker{nullptr, {}, "Asker"};
    std::string answer;
};
