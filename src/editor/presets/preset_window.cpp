#include "editor/presets/preset_window.h"

#include "core/translate.h"
#include "editor/presets/preset_folder_tree.h"
#include "editor/presets/preset_kind.h"
#include "gui/controls/button.h"
#include "gui/controls/splitter.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/list_box.h"
#include "gui/style/style_drawer.h"
#include "presets/preset_manager.h"

namespace {

constexpr RPoint kLeastListSize{150, 300};
constexpr int kColumnGap = 10;

struct PresetRow : RListBoxItem {
    PresetRow(RContentDataPtr content, const RXmlItem& element, int position)
        : RListBoxItem(std::move(content)), element(element), position(position) {}

    const RXmlItem& element;
    const int position;  // also those presets count that have no row
};

/// A file that cannot be read looks empty, and one that cannot be written stays plain.
RXmlItem ReadAndCompact(const RPresetLibrary& library) {
    RXmlItem document;
    Guarded("RPresetWindow::ReadAndCompact", [&] {
        document = library.Read();
        RXmlItem compacted = document;
        if (CompactPresets(compacted) == 0) return;
        library.ChangeWithoutCompacting([](RXmlItem& root) { return CompactPresets(root) > 0; });
        document = std::move(compacted);
    });
    return document;
}

}  // namespace

RPresetWindow::RPresetWindow(RControl& owner, RPresetManager& manager, RPresetOptions options)
    : RWindow(&owner, manager.GetName() + "presets", RTranslate("Presets")),
      manager(manager),
      options(std::move(options)),
      library(manager.GetLibrary()),
      document(std::make_unique<RXmlItem>(ReadAndCompact(library))) {
    SetHelp(RTranslate("<name>Preset management window</name> provides management for your presets."));
    auto& splitter = AddClient<RSplitter>("splitter");
    splitter.SetGrid(2, 1);
    BuildTree(splitter);
    BuildList(splitter);
    splitter.SetControl(0, 0, tree);
    splitter.SetControl(1, 0, list);
    AddClose();
    list->SetFocus();

    tree->ShowDocument(*document, {});
    SelectCurrentPreset();
}

RPresetWindow::~RPresetWindow() = default;

void RPresetWindow::BuildTree(RControl& splitter) {
    tree = &splitter.Add<RPresetFolderTreeControl>("tree");
    tree->SetCaption(RTranslate("Folders"));
    tree->SetHelp(
        RTranslate("<name>Folders tree</name> lets you organize your presets into any number of folders. "
                   "Use the buttons in the bottom to create, rename or delete subfolders."));
    tree->OnSelectionChange.Connect(this, &RPresetWindow::OnTreeChanged<ROnNotifyParams>);
    // Closing a folder around the current one selects it without a word.
    tree->OnItemOpenChange.Connect(this, &RPresetWindow::OnTreeChanged<ROnRowParams<RTreeItem>>);

    RLayout& row = tree->AddLayout<RLayoutBottom>();
    AddButton(row, "add", "Add", RStdIcon::Add, &RPresetWindow::NewFolder);
    needFolder = {&AddButton(row, "rename", "Rename", RStdIcon::Process, &RPresetWindow::RenameFolder),
                  &AddButton(row, "delete", "Delete", RStdIcon::Delete, &RPresetWindow::DeleteFolder)};
    AddButton(row, "export", "Export", RStdIcon::Save, &RPresetWindow::ExportPresetFolder);
    AddButton(row, "import", "Import", RStdIcon::Load, &RPresetWindow::ImportPresetFolder);
}

void RPresetWindow::BuildList(RControl& splitter) {
    list = &splitter.Add<RListBox>("listbox");
    list->SetCaption(RTranslate("Presets"));
    list->SetHelp(
        RTranslate("<name>Presets list</name> contains all presets available in selected folder. "
                   "<control>Double-click</control> or a preset or use <control>Load</control> button to "
                   "load a preset. Use buttons in the bottom of the list to perform additional changes."));
    list->itemHeight = 0;
    list->computeColumnCount = true;
    list->minimalClientSize = kLeastListSize;
    list->flags.enableSaveState = false;  // its row is that of the current preset
    const auto load = [](RPresetWindow* window, const auto&) { window->LoadPreset(); };
    list->OnDoubleClick.Connect(this, load);
    list->OnEnter.Connect(this, load);

    RLayout& row = list->AddLayout<RLayoutBottom>();
    needPreset.push_back(&AddButton(row, "load", "Load", RStdIcon::Load, &RPresetWindow::LoadPreset));
    AddButton(row, "add", "Add", RStdIcon::Add, &RPresetWindow::AddPreset);
    needPreset.push_back(
        &AddButton(row, "replace", "Replace", RStdIcon::Process, &RPresetWindow::ReplacePreset));
    needPreset.push_back(&AddButton(row, "delete", "Delete", RStdIcon::Delete, &RPresetWindow::DeletePreset));
}

RButton& RPresetWindow::AddButton(RLayout& row, const char* key, const char* caption, RStdIcon icon,
                                  Command command) {
    auto& button = row.Add<RButton>(key, RContentDataPtr::CreateWithText(RTranslate(caption), icon));
    button.flags.tabStop = false;
    button.OnClick.Connect(this, [command](RPresetWindow* window, const auto&) { (window->*command)(); });
    return button;
}

void RPresetWindow::Update() {
    RPresetFolderNode& folder = tree->GetCurrent();
    listedFolder = &folder;
    const int row = list->GetCurrentIndex();
    list->GetItems().Clear();  // the view stays where it is

    const RStyleDrawer drawer(*list);
    int width = 0, position = 0;
    for (const RXmlItem& element : folder.element.GetSubItems()) {
        if (!IsPreset(element)) continue;
        if (const std::optional<RContentDataPtr> content = DescribePreset(element, options, *list)) {
            width = std::max(width, (*content)->GetSize(drawer).x);
            list->GetItems().Append(std::make_unique<PresetRow>(*content, element, position));
        }
        position++;
    }
    list->columnWidth = width + kColumnGap;
    if (row >= list->GetCount()) list->SetCurrentItem(0);
    list->Update();
    list->EnsureVisible(list->GetCurrentIndex());

    for (RButton* button : needFolder) button->SetEnabled(folder.GetParent() != nullptr);
    for (RButton* button : needPreset) button->SetEnabled(list->GetCount() > 0);
    Invalidate();
}

template <class Params>
void RPresetWindow::OnTreeChanged(const Params&) {
    if (listedFolder != &tree->GetCurrent()) Update();
}

/// What cannot be read leaves the window as it is.
void RPresetWindow::Reload(const RPresetFolder& current) {
    std::unique_ptr<RXmlItem> other;
    Guarded("RPresetWindow::Reload", [&] { other = std::make_unique<RXmlItem>(library.Read()); });
    if (!other) return;
    document.swap(other);
    tree->ShowDocument(*document, current);
    Update();
}

void RPresetWindow::ShowModeless(RControl* owner) {
    const RWeakPtr<RControl> self = this;
    RWindow::ShowModeless(owner);
    if (!self) return;
    // Only now does the list know how many rows it has room for.
    list->SetFirstVisible(0);
    list->EnsureVisible(list->GetCurrentIndex());
}

void RPresetWindow::LoadState(const RXmlItem& state) {
    RWindow::LoadState(state);
    SelectCurrentPreset();
}

void RPresetWindow::SelectCurrentPreset() {
    const RArray<RXmlItem*> presets = CollectPresets(*document);
    const int index = manager.FindCurrentPreset(presets);
    const RXmlItem* preset = index >= 0 ? presets[index] : nullptr;
    if (preset) tree->SelectFolderOf(*preset);
    if (listedFolder != &tree->GetCurrent()) Update();
    list->ClearCurrentItem();  // without a current preset "Replace" must not take another one
    for (int i = 0; i < list->GetCount(); i++)
        if (&list->GetItem<PresetRow>(i)->element == preset) list->SetCurrentItem(i);
}

std::optional<RPresetPlace> RPresetWindow::GetChoice() const {
    const auto* row = list->GetFocusedItem<PresetRow>();
    if (!row || listedFolder != &tree->GetCurrent()) return std::nullopt;
    return GetPresetPlace(row->element, row->position);
}
