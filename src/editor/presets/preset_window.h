#pragma once
#include "editor/presets/preset_options.h"
#include "gui/controls/window.h"
#include "presets/preset_library.h"

class RListBox;
class RPresetFolderTreeControl;
class RPresetManager;
class RTreeItem;

/// The folders and presets of one kind, and all that can be done with them.
///
/// It shows a copy of the file that it never writes. A command names its folder or preset to the library,
/// which starts from what the file holds by then; afterwards the file is read and shown anew.
class RPresetWindow final : public RWindow {
public:
    RPresetWindow(RControl& owner, RPresetManager& manager, RPresetOptions options);
    ~RPresetWindow() override;

    /// Fills the list for the current folder.
    void Update() override;
    void ShowModeless(RControl* owner) override;
    void LoadState(const RXmlItem& state) override;

private:
    using Command = void (RPresetWindow::*)();

    // preset_window.cpp
    void BuildTree(RControl& splitter);
    void BuildList(RControl& splitter);
    RButton& AddButton(RLayout& row, const char* key, const char* caption, RStdIcon icon, Command command);
    void Reload(const RPresetFolder& current);
    void SelectCurrentPreset();
    template <class Params>
    void OnTreeChanged(const Params&);
    std::optional<RPresetPlace> GetChoice() const;

    // preset_window_commands.cpp; each may wait, and the window may be gone afterwards
    bool Confirm(const char* question);
    std::optional<RString> AskFolderName(const char* prompt, const RString& name);
    bool Change(const std::function<void(RPresetFolder& folder)>& change);
    void NewFolder();
    void RenameFolder();
    void DeleteFolder();
    void ExportPresetFolder();
    void ImportPresetFolder();
    void LoadPreset();
    void AddPreset();
    void ReplacePreset();
    void DeletePreset();

    RPresetManager& manager;
    const RPresetOptions options;
    const RPresetLibrary library;
    std::unique_ptr<RXmlItem> document;  // nodes and rows point into it

    RPresetFolderTreeControl* tree = nullptr;
    RListBox* list = nullptr;
    RWeakPtr<RTreeItem> listedFolder;
    std::vector<RButton*> needFolder, needPreset;  // a folder below the top one; any row
};
