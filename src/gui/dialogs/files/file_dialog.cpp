/*
 * Runs a window around a file selector, where the user picks an existing file or types a name to
 * save under. A change of folder in the selector refreshes the path field, and a selected file is
 * offered as the name. The Ok button and the activation of a file both lead to the same
 * confirmation, which closes the window only with a usable path. The name field and the filter
 * button exist only in some dialogs, so code shared by all of them has to test for them. The
 * selector must be made before the filter button and the focus, which both use it.
 */
#include "gui/dialogs/files/file_dialog.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_list_box.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "xml/xml_attributes.h"

namespace {
constexpr int kLeastRows = 16;
constexpr int kFieldMargin = 4;
}  // namespace

RFileFilter::RFileFilter(const RString& description, const RString& extensionList)
    : description(description) {
    extensionList.Split(u';', extensions);
    // The order shows in the caption that FormatFilterName builds: "png;bmp" reads "bmp;png"
    // there.
    extensions.Sort([](const RString& a, const RString& b) { return a.CompareNoCase(b); });
}

RFileDialog::RFileDialog(const RString& name, Mode mode, const RString& title, RArray<RFileFilter> offered,
                         const RString& rootPath, uint16_t options)
    : RWindow(nullptr, name, title), filters(std::move(offered)), reachesWholeMachine(rootPath.IsEmpty()) {
    const RRect screen = GetMonitorWorkArea();
    size = {screen.Width() / 3, screen.Height() / 3};
    flags.saveSubControlState = false;
    flags.savesStateOnlyOnConfirmation = true;
    SetHelp(RTranslate(RString("<p><name>File selection window</name> serves to select a file to save data "
                               "to or load from. You can see a file selector in the middle of the window. ") +
                       RFileSelector::kDescription + "</p>"));

    // The field is made even when it stays hidden, so OnDirectoryChanged can write to it without a
    // test.
    AddPathRow(!(options & RFileSelectorFilesOnly));

    RArray<RFileTypeFilter> types;
    // The selector needs no descriptions, so only the base part of each filter is copied. It
    // starts with all of them together, until AddFilterButton narrows it to the first.
    for (const RFileFilter& filter : filters) types.Append(filter);
    selector = &AddClient<RFileSelector>("fileselector", rootPath, types, options);
    selector->GetTree().minimumVisibleRows = selector->GetList().minimumVisibleRows = kLeastRows;
    selector->OnDirectoryChange.Connect(this, &RFileDialog::OnDirectoryChanged);
    selector->OnSelectionChange.Connect(this, &RFileDialog::OnFileSelected);
    selector->OnFileActivated.Connect(this, &RFileDialog::OnFileActivated);

    // Made from the top down, which is the order of the Tab key.
    if (mode == Mode::Save) AddNameRow();
    if (!filters.IsEmpty()) AddFilterButton();
    customArea = &AddRowAtFoot().Add<RContainer>("custom");
    AddButtons();
    nameEdit ? nameEdit->SetFocus() : selector->GetTree().SetFocus();
}

RLayout& RFileDialog::AddRowAtFoot() {
    RLayout& row = AddLayout<RLayoutBottom>();
    // The newest row goes to the front of the layouts, which places it below the rows made before
    // it. Without this the rows would stand in the reverse of their Tab order.
    MoveLastLayoutTo(0);
    return row;
}

void RFileDialog::AddPathRow(bool shown) {
    pathEdit = &AddLabeled<REdit>(*this, RTranslate("Path"), "path");
    pathEdit->layoutBorder.y = kFieldMargin;
    pathEdit->SetHelp(RTranslate(
        "<name>Path</name> contains current path. Write a different one and press enter to get into it."));
    pathEdit->OnEnter.Connect(this, &RFileDialog::OnPathEntered);
    pathEdit->SetVisible(shown);
}

void RFileDialog::AddNameRow() {
    RLayout& row = AddRowAtFoot();
    row.Add<RStatic>("filenamelabel", RTranslate("Filename"));
    nameEdit = &row.Add<REdit>("filename");
    nameEdit->layoutBorder = {kFieldMargin, kFieldMargin};
    nameEdit->SetHelp(
        RTranslate("<name>Filename</name> contains current filename to save data to. It is modified "
                   "automatically when you select an existing file or you can modify it manually."));
}

void RFileDialog::AddFilterButton() {
    filterButton = &AddRowAtFoot().Add<RButton>("filter");
    // A single filter leaves nothing to choose, so the button then only shows its name.
    filterButton->SetEnabled(filters.Count() > 1);
    filterButton->SetHelp(
        RTranslate("<name>Filter button</name> changes current filter, which modifies files shown in the "
                   "file list. It may also define resulting file extension."));
    filterButton->OnClick.Connect(this, &RFileDialog::ShowFilterMenu);
    // This comes last because it writes the caption of the button that was made above.
    ApplyFilter(0);
}

void RFileDialog::AddButtons() {
    RLayout& row = AddRowAtFoot();
    RButton& ok = row.Add<RButton>("ok", RStdIcon::Ok);
    ok.SetDefault();
    ok.OnClick.Connect(this, &RFileDialog::OnOk);
    row.Add<RButton>("cancel", RStdIcon::Cancel).modalValue = kModalCancel;
}

bool RFileDialog::CanEnter(const RString& path) const {
    // The path counts from the tree's root. An empty result stands for the whole machine and may
    // be entered. With an empty root "/music" passes if that folder can be read, while "music" is
    // refused.
    const RString full = RPath::Combine(selector->GetTree().GetRootPath(), path);
    // The system would look for any other in the host's working folder.
    return full.IsEmpty() || (full[0] == u'/' && RFile::IsAccessibleDirectory(full));
}

void RFileDialog::SetPath(const RString& path, bool fixed) {
    if (!CanEnter(path))
        return RMessageDialog::ShowError(RTranslate("Sorry, this directory is not accessible."), this);
    // LoadState looks at this flag and passes over the remembered folder when it is cleared. A
    // refused path returns above, and so changes neither the flag nor the current folder.
    selector->GetTree().flags.enableSaveState = !fixed;
    selector->EnterDirectory(path);
}

void RFileDialog::SetFileName(const RString& fileName, bool fixed) {
    // The row is selected only if the current folder lists the file, so SetPath has to be called
    // first. The name is offered in either case, which lets a file be saved that does not exist
    // yet.
    selector->SelectFile(fileName);
    selector->flags.enableSaveState = !fixed;
    OfferName(fileName);
}

std::optional<RString> RFileDialog::GetAddedExtension() const {
    // Only the filter in use counts, so the answer can change with each call of ApplyFilter.
    return filters.IsEmpty() ? std::nullopt : GetOnlyExtension({filters[filterIndex]});
}

RString RFileDialog::WithoutAddedExtension(const RString& fileName) const {
    const auto extension = GetAddedExtension();
    // With the extension "htm", "Old.HTM" is shown as "Old", while "notes.txt" keeps its ending
    // because GetFileName would not put that one back.
    return extension && extension->EqualsNoCase(RPath::GetExtension(fileName))
               ? RPath::RemoveExtension(fileName)
               : fileName;
}

void RFileDialog::OfferName(const RString& fileName) {
    // Kept in a dialog without a name field too, since LoadState may have to select this file
    // again.
    offeredName = fileName;
    if (!nameEdit) return;
    nameEdit->SetText(WithoutAddedExtension(fileName));
    // The whole text is selected, so that typing replaces it.
    nameEdit->SetSelection(0, INT_MAX);
}

RString RFileDialog::GetFileName() const {
    if (!nameEdit) return selector->GetSelectedName();
    const RString& typed = nameEdit->GetText();
    RString trimmed = typed;
    // The trimmed copy only serves to recognise a blank field. The name that is returned keeps its
    // blanks.
    trimmed.Trim();
    if (trimmed.IsEmpty()) return {};
    const auto extension = GetAddedExtension();
    if (!extension) return typed;
    // Who picked "old.HTM" means that file, not "old.htm" beside it.
    if (typed != offeredName && typed == WithoutAddedExtension(offeredName)) return offeredName;
    // An offered name that had no such extension equals the text in the field and also ends here:
    // with "htm", an untouched "page" becomes "page.htm".
    return typed + "." + *extension;
}

RString RFileDialog::GetSelectedPath() const {
    return RPath::Combine(selector->GetCurrentDirectoryPath(), GetFileName());
}

std::optional<RString> RFileDialog::Ask(RControl& asker) {
    const RWeakPtr<RControl> stillThere = &asker;
    // The answer is dropped when the asker has gone, because the code that waits for it usually
    // belongs to that control.
    if (ShowModal(&asker) != kModalOk || !stillThere) return std::nullopt;
    return GetSelectedPath();
}

RString RFileDialog::FormatFilterName(int index) const {
    RString joined;
    for (const RString& extension : filters[index].extensions)
        joined += (joined.IsEmpty() ? "" : ";") + extension;
    const RString& description = filters[index].description;
    // The extensions "htm" and "html" described as "Web pages" give "Web pages (htm;html)". A
    // filter without extensions shows its bare description.
    return joined.IsEmpty() ? description : (RStringFormat("{0} ({1})") << description << joined).ToString();
}

void RFileDialog::ApplyFilter(int index) {
    // The index must lie within the filters, and the button must exist. The index is set before
    // the list is read again, so that anyone who asks for the name from then on gets the new
    // extension.
    filterIndex = index;
    selector->SetFilters({filters[index]});
    filterButton->SetContent(FormatFilterName(index));
}

void RFileDialog::ShowFilterMenu(const ROnClickParams&) {
    RMenu menu(nullptr, "FilterMenu");
    // The index serves as the item's id, so the answer of the menu can be applied directly. A menu
    // closed without a choice leaves the filter alone.
    for (int i = 0; i < filters.Count(); i++) menu.AddItem(FormatFilterName(i), i);
    if (const auto chosen = menu.Ask(*this)) ApplyFilter(static_cast<int>(*chosen));
}

void RFileDialog::OnPathEntered(const ROnNotifyParams&) {
    RString path = pathEdit->GetText();
    // The empty field shows the root's full path, so people write full ones as well.
    const RString root = selector->GetTree().GetRootPath();
    // The character after the root has to be a separator or the end. With the root "/home/me",
    // "/home/me/music" is cut to "/music", but "/home/melody" only shares its beginning and is
    // left whole. An empty root matches any path that starts with "/", and then nothing is cut
    // off.
    const bool isFull = path.Mid(0, root.Length()) == root && (path == root || path[root.Length()] == u'/');
    if (isFull) path.Delete(0, root.Length());
    SetPath(path);
}

void RFileDialog::OnDirectoryChanged(const ROnNotifyParams&) {
    pathEdit->hint = selector->GetTree().GetRootPath();  // the root's own path is the empty one
    pathEdit->SetText(selector->GetTree().GetRelativePath());
    pathEdit->Invalidate();
}

void RFileDialog::OnFileSelected(const ROnNotifyParams&) {
    // The name is empty when the focused row is no file or there is none. The field is left alone
    // then, so a typed name survives a move to another folder.
    if (const RString fileName = selector->GetSelectedName(); !fileName.IsEmpty()) OfferName(fileName);
}

void RFileDialog::OnFileActivated(const ROnNotifyParams&) {
    // The activated file has to be in the name field before Confirm reads it, or a name typed
    // earlier would be used instead.
    OfferName(selector->GetSelectedName());
    Confirm();
}

void RFileDialog::OnOk(const ROnClickParams&) {
    Confirm();
}

void RFileDialog::Confirm() {
    // The question below waits for the user, and the window can be deleted during that time. It
    // must not be touched afterwards unless this pointer still holds.
    const RWeakPtr<RControl> self = this;
    const RString path = GetSelectedPath();
    // While the machine itself is selected, a bare name has no folder.
    const bool namesFile = !GetFileName().IsEmpty() && path[0] == u'/' && !RFile::IsDirectory(path);
    // To open, the file has to exist. To save, a name is enough, as long as it does not lead to a
    // folder.
    if (!namesFile || (!nameEdit && !RFile::Exists(path)))
        return RMessageDialog::ShowInformation(RTranslate("You have to select a file."), this);
    // A new file needs no question. A refusal leaves the window open with the name still in it, so
    // that another can be chosen.
    if (nameEdit && RFile::Exists(path)) {
        const RString question = RStringFormat(RTranslate("Are you sure you want to rewrite file \"{0}\"?"))
                                 << path;
        if (!RMessageDialog::AskQuestion(question, this) || !self) return;
    }
    EndModal(kModalOk);
}

bool RFileDialog::StoreState(RXmlItem& state) const {
    RWindow::StoreState(state);
    selector->StoreState(state.GetOrAddSubItem("Selector"));
    customArea->StoreState(state.GetOrAddSubItem("Custom"));
    // With fewer than two filters there is no choice worth remembering.
    if (filters.Count() > 1) state.SetAttribute("filterindex", filterIndex);
    // From the root that the next dialog starts with, whichever place the user has made the root of this one.
    const RDirectoryTreeControl& tree = selector->GetTree();
    state.SetAttribute("Path", reachesWholeMachine ? tree.GetCurrentPath() : tree.GetRelativePath());
    state.SetAttribute("FileName", GetFileName());
    return true;
}

// The order matters. The filter and the folder each have the list read again, so the file comes
// after both, when its row can be found.
void RFileDialog::LoadState(const RXmlItem& state) {
    RWindow::LoadState(state);
    // A fixed file name clears this flag, and then neither the selector's stored view nor the
    // stored name is taken. The folder depends on the tree's own flag, so the one can be fixed
    // without the other.
    const bool takesFile = selector->flags.enableSaveState;
    if (const RXmlItem* view = state.FindSubItem("Selector"); view && takesFile) selector->LoadState(*view);
    if (const RXmlItem* custom = state.FindSubItem("Custom")) customArea->LoadState(*custom);
    // The stored index may come from a time when the dialog offered more filters, so it is checked
    // against those of today.
    if (const int index = AttributeOr(state, "filterindex", filterIndex);
        index != filterIndex && index >= 0 && index < filters.Count())
        ApplyFilter(index);

    const RString* path = state.FindAttribute("Path");
    // SetPath would report a folder that has vanished since in a box. Testing it here first lets
    // the dialog open quietly where it is.
    if (path && selector->GetTree().flags.enableSaveState && CanEnter(*path)) SetPath(*path);
    if (const RString* fileName = state.FindAttribute("FileName"); fileName && takesFile)
        SetFileName(*fileName, true);
    else
        selector->SelectFile(offeredName);
    // The restored row is no new choice, which would replace the name.
    selector->GetList().OnSelectionChange.CancelPosted();
}
