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

/// The change gets the current folder, and may name another that is to be current afterwards. The file is
/// shown anew also after a failure, which may come of what another instance did to it. Only a failure waits.
bool RPresetWindow::Change(const std::function<void(RPresetFolder& folder)>& change) {
    return RMessageDialog::RunOrShowError(this, [&] {
        RPresetFolder folder = tree->GetCurrent().folder;
        try {
            change(folder);
        } catch (const RException&) {
            Reload(folder);
            throw;
        }
        Reload(folder);
    });
}

// --- Folders ---

void RPresetWindow::NewFolder() {
    if (const auto name = AskFolderName("Enter name of the new folder", RTranslate("New folder ")))
        Change([&](RPresetFolder& folder) {
            library.AddFolder(folder, *name);
            folder.Append({INT_MAX, *name});
        });
}

void RPresetWindow::RenameFolder() {
    if (const auto name = AskFolderName("Enter new name of the folder", tree->GetCurrent().GetIdentity()))
        Change([&](RPresetFolder& folder) {
            library.RenameFolder(folder, *name);
            folder[folder.Count() - 1].name = *name;
        });
}

void RPresetWindow::DeleteFolder() {
    if (Confirm("Are you sure you want to delete selected folder including all presets and subfolders?"))
        Change([&](RPresetFolder& folder) {
            library.DeleteFolder(folder);
            folder.RemoveAt(folder.Count() - 1);
        });
}

void RPresetWindow::ExportPresetFolder() {
    if (const std::optional<RString> file = AskPresetFolderToExport(*this))
        Change([&](RPresetFolder& folder) { library.ExportFolder(folder, *file); });
}

void RPresetWindow::ImportPresetFolder() {
    const std::optional<RString> file = AskPresetFolderToImport(*this);
    RXmlItem exported;
    if (!file || !RMessageDialog::RunOrShowError(this, [&] { exported = library.ReadExportedFolder(*file); }))
        return;
    if (!Confirm("This function will replace remove all presets in selected directory and replace them with "
                 "presets loaded from the file. Are you sure you want to continue?"))
        return;
    if (!Change([&](RPresetFolder& folder) { library.ImportFolder(folder, std::move(exported)); })) return;
    tree->ClearItems();  // so that every folder shows open
    tree->ShowDocument(*document, {});
    Update();
}

// --- Presets ---

void RPresetWindow::LoadPreset() {
    const std::optional<RPresetPlace> place = GetChoice();
    if (place && Change([&](RPresetFolder& folder) { manager.LoadPreset(folder, *place); }))
        SelectCurrentPreset();
}

void RPresetWindow::AddPreset() {
    std::optional<RString> name;
    if (!AskNewPresetName(name, options, list->GetCount(), *this)) return;
    if (Change([&](RPresetFolder& folder) { manager.AddPreset(name, folder); })) EndModal(kModalCancel);
}

void RPresetWindow::ReplacePreset() {
    const std::optional<RPresetPlace> place = GetChoice();
    if (!place || !Confirm("Are you sure you want to replace selected preset?")) return;
    if (Change([&](RPresetFolder& folder) { manager.ReplacePreset(folder, *place); })) EndModal(kModalCancel);
}

void RPresetWindow::DeletePreset() {
    const std::optional<RPresetPlace> place = GetChoice();
    if (place && Confirm("Are you sure you want to delete selected preset?"))
        Change([&](RPresetFolder& folder) { library.DeletePreset(folder, *place); });
}
