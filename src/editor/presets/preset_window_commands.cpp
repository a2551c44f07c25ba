#include "core/translate.h"
#include "editor/presets/preset_folder_tree.h"
#include "editor/presets/preset_kind.h"
#include "editor/presets/preset_window.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/text_prompt.h"
#include "gui/lists/list_box.h"
#include "presets/preset_manager.h"

bool RPresetWindow::Confirm(const char* question) {
    const RWeakPtr<RControl> self = this;
    return RMessageDialog::AskQuestion(RTranslate(question), this, true) && self;
}

std::optional<RString> RPresetWindow::AskFolderName(const char* prompt, const RString& name) {
    const RWeakPtr<RControl> self = this;
    const std::optional<RString> answer = REditTextDialog::AskText(this, RTranslate(prompt), name);
    return self ? answer : std::nullopt;
}

/// Shows the file anew also after a failure, which may come of what another instance did to it. Only a
/// failure waits.
bool RPresetWindow::Change(const std::function<void()>& change) {
    return RMessageDialog::RunOrShowError(this, [&] {
        try {
            change();
        } catch (const RException&) {
            Reload();
            throw;
        }
        Reload();
    });
}

// --- Folders ---

void RPresetWindow::NewFolder() {
    RPresetFolder folder = GetFolder();
    const std::optional<RString> name =
        AskFolderName("Enter name of the new folder", RTranslate("New folder "));
    if (!name || !Change([&] { library.AddFolder(folder, *name); })) return;
    folder.Append({INT_MAX, *name});
    tree->SelectFolder(folder);
    Update();
}

void RPresetWindow::RenameFolder() {
    RPresetFolder folder = GetFolder();
    const std::optional<RString> name =
        AskFolderName("Enter new name of the folder", tree->GetCurrent().GetIdentity());
    const int row = name ? list->GetCurrentIndex() : 0;
    if (!name || !Change([&] { library.RenameFolder(folder, *name); })) return;
    folder[folder.Count() - 1].name = *name;
    tree->SelectFolder(folder);
    Update();
    list->SetCurrentItem(row);
}

void RPresetWindow::DeleteFolder() {
    RPresetFolder folder = GetFolder();
    if (!Confirm("Are you sure you want to delete selected folder including all presets and subfolders?"))
        return;
    if (!Change([&] { library.DeleteFolder(folder); })) return;
    folder.RemoveAt(folder.Count() - 1);
    tree->SelectFolder(folder);
    Update();
}

void RPresetWindow::ExportPresetFolder() {
    const RPresetFolder folder = GetFolder();
    if (const std::optional<RString> file = AskPresetFolderToExport(*this))
        Change([&] { library.ExportFolder(folder, *file); });
}

void RPresetWindow::ImportPresetFolder() {
    const RPresetFolder folder = GetFolder();
    const std::optional<RString> file = AskPresetFolderToImport(*this);
    RXmlItem exported;
    if (!file || !RMessageDialog::RunOrShowError(this, [&] { exported = ReadExportedFolder(*file); })) return;
    if (!Confirm("This function will replace remove all presets in selected directory and replace them with "
                 "presets loaded from the file. Are you sure you want to continue?"))
        return;
    if (!Change([&] { library.ImportFolder(folder, std::move(exported)); })) return;
    tree->ClearItems();  // every folder shows open, and the top one is current
    tree->ShowDocument(*document);
    Update();
}

// --- Presets ---

void RPresetWindow::LoadPreset() {
    if (const std::optional<Choice> choice = GetChoice())
        Change([&] { manager.LoadPreset(choice->folder, choice->place); });
}

void RPresetWindow::AddPreset() {
    const RPresetFolder folder = GetFolder();
    std::optional<RString> name;
    if (!AskNewPresetName(name, options, list->GetCount(), *this)) return;
    if (Change([&] { manager.AddPreset(name, folder); })) EndModal(kModalCancel);
}

void RPresetWindow::ReplacePreset() {
    const std::optional<Choice> choice = GetChoice();
    if (!choice || !Confirm("Are you sure you want to replace selected preset?")) return;
    if (Change([&] { manager.ReplacePreset(choice->folder, choice->place); })) EndModal(kModalCancel);
}

void RPresetWindow::DeletePreset() {
    const std::optional<Choice> choice = GetChoice();
    if (choice && Confirm("Are you sure you want to delete selected preset?"))
        Change([&] { library.DeletePreset(choice->folder, choice->place); });
}
