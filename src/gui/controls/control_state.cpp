/*
 * Saves and restores what a user changed in a window: its place and size, collapsed parts and
 * switches in captions. The state is a tree of XML elements that follows the tree of controls,
 * keyed by their names. `SaveStateFile` and `LoadStateFile` tie a tree to a file, and saved
 * geometry is checked against the screen before it is used.
 */
#include "core/file.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/control.h"
#include "gui/window/window_system.h"
#include "module/module.h"
#include "xml/xml_item.h"

namespace {
/// A name as XML can hold it; a blank in one would cost the window its whole file.
RString KeyOf(const RString& name) {
    RString key;
    for (int i = 0; i < name.Length(); i++) {
        const char16_t c = name[i];
        // Latin letters and digits pass, with `-` and `.`; the rest becomes an underscore, so
        // "Main/Tab 1" gives "Main_Tab_1".
        const bool plain = (c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
        key += plain || c == u'-' || c == u'.' ? c : u'_';
    }
    return key;
}

/// Limited to what sums of a few of them can hold.
int ReadNumber(const RXmlItem& state, const RString& key, int missing) {
    const RString* text = state.FindAttribute(key);
    // Clamped as 64 bits before the cast to `int`. The limit is 268435456, so adding a corner and
    // a size stays far from overflow.
    return text ? static_cast<int>(std::clamp<int64_t>(text->ToInteger(), -(1 << 28), 1 << 28)) : missing;
}

/// One that is missing or damaged gives an empty element.
RXmlItem ReadStateFile(const RString& path) {
    RXmlItem state;
    if (RFile::Exists(path)) Guarded("ReadStateFile", [&] { state.LoadFromFile(path); });
    return state;
}
}  // namespace

bool RControl::StoreState(RXmlItem& state) const {
    bool stored = flags.collapsable;
    if (flags.collapsable) state.SetAttribute("collapsed", collapsed);
    for (const auto& button : captionButtons)
        if (button->isSwitch && !button->name.IsEmpty())
            state.SetAttribute(KeyOf(button->name), button->state.get());
    if (!parent) stored |= StoreWindowGeometry(state);
    if (!flags.saveSubControlState) return stored;
    for (const RControl& child : children) {
        // Numbered controls are left out here and in `LoadState`.
        if (!child.flags.enableSaveState || child.numbered) continue;
        const RXmlItem* earlier = state.FindSubItem(KeyOf(child.name));
        // Starts from the child's earlier element, so entries not written this time survive. If
        // the child reports nothing to store, the element in `state` stays as it was.
        RXmlItem own = earlier ? *earlier : RXmlItem(KeyOf(child.name));
        if (!child.StoreState(own)) continue;
        state.GetOrAddSubItem(KeyOf(child.name)) = std::move(own);
        stored = true;
    }
    return stored;
}

bool RControl::StoreWindowGeometry(RXmlItem& state) const {
    if (flags.saveWindowPos) {
        state.SetAttribute("windowposx", position.x);
        state.SetAttribute("windowposy", position.y);
    }
    if (flags.saveWindowSize && IsMaximized()) {
        // The size is not written while maximized, so one already in `state` is kept.
        state.SetAttribute("maximized", true);
    } else if (flags.saveWindowSize) {
        // `state` may come from an earlier file, and a leftover mark would make
        // `LoadWindowGeometry` maximize the window.
        state.RemoveAttribute("maximized");
        state.SetAttribute("windowsizex", size.x);
        state.SetAttribute("windowsizey", size.y);
    }
    return flags.saveWindowPos;
}

void RControl::LoadState(const RXmlItem& state) {
    // A missing entry expands the control, whatever it was before.
    if (flags.collapsable) SetCollapsed(ReadNumber(state, "collapsed", 0));
    for (const auto& button : captionButtons)
        if (flags.saveSubControlState && button->isSwitch && !button->state.IsGuarded() &&
            state.HasAttribute(KeyOf(button->name)))
            button->state.set(ReadNumber(state, KeyOf(button->name), 0) != 0);
    if (window && (flags.saveWindowPos || flags.saveWindowSize)) LoadWindowGeometry(state);
    // The count is read anew on each round, since loading a child's state can run code that
    // changes the list.
    for (int i = 0; flags.saveSubControlState && i < children.Count(); i++) {
        RControl& child = *children[i];
        if (!child.flags.enableSaveState || child.numbered) continue;
        if (const RXmlItem* own = state.FindSubItem(KeyOf(child.name))) child.LoadState(*own);
    }
}

void RControl::LoadWindowGeometry(const RXmlItem& state) {
    // A maximized window ignores the stored corner and size.
    if (ReadNumber(state, "maximized", 0)) {
        Maximize();
        positionRestored = true;
        return;
    }
    if (!state.HasAttribute("windowposx")) return;
    // The minimum has to be known before the size is limited by it below.
    if (!minimalSizeDetected) DetectMinimalSize();
    RPoint corner{ReadNumber(state, "windowposx", 0), ReadNumber(state, "windowposy", position.y)};
    const RPoint wanted{ReadNumber(state, "windowsizex", size.x), ReadNumber(state, "windowsizey", size.y)};
    // The middle of the stored window chooses the work area, so a window across two screens goes
    // to the one holding its centre.
    const RRect area = GetWindowSystem().GetWorkArea(corner + RPoint{wanted.x / 2, wanted.y / 2});
    // For an area of 1920 by 1080 both corners must lie between -1920 and 3839 across and -1080
    // and 2159 down. Otherwise the whole stored geometry is dropped.
    const RRect plausible{-area.Width(), -area.Height(), 2 * area.Width() - 1, 2 * area.Height() - 1};
    if (!plausible.Contains(corner) || !plausible.Contains(corner + wanted - RPoint{1, 1})) return;

    // Moves the window back so that its far edges fit. In an area that ends at 1919, a window 800
    // wide stored at 1500 goes to 1120. The upper left limit is applied last and wins when the
    // window is too large.
    corner = Max(Min(corner, RPoint{area.right + 1, area.bottom + 1} - wanted), Max(area.TopLeft(), {0, 0}));
    // The minimum is applied after the area, so a window may exceed the screen rather than fall
    // below its minimum.
    size = Max(Min(wanted, area.Size()), Max(minimalSize, {1, 1}));
    SetWindowRect(RRect::FromSize(corner, GetCurrentSize()));
    positionRestored = true;
}

RString RControl::GetStateFilePath() const {
    RString file = name;
    // A slash in the name would otherwise be read as a folder.
    file.ReplaceChar(u'/', "_");
    return RPath::Combine(GetModuleDataPath(), file + ".winstate");
}

bool RControl::KeepsStateFile() const {
    // A window that has no modal result counts as confirmed, so `savesStateOnlyOnConfirmation`
    // holds back the file just for results other than `kModalOk`.
    const bool confirmed = modalResult == kModalNone || modalResult == kModalOk;
    return !parent && flags.autoSaveState && !numbered && (confirmed || !flags.savesStateOnlyOnConfirmation);
}

void RControl::SaveStateFile(bool withControls) {
    Guarded("RControl::SaveStateFile", [&] {
        try {
            const RString path = GetStateFilePath();
            // Saving geometry alone starts from the existing file, so the stored state of the
            // controls is kept. A full save starts empty and drops entries of controls that are
            // gone.
            RXmlItem state = withControls ? RXmlItem() : ReadStateFile(path);
            state.SetName("ControlState");
            withControls ? StoreState(state) : StoreWindowGeometry(state);
            state.SaveToFile(path, true);
        } catch (const RException& failure) {
            RReportException(failure.GetMessage());
        }
    });
}

void RControl::LoadStateFile() {
    Guarded("RControl::LoadStateFile", [&] {
        const RXmlItem state = ReadStateFile(GetStateFilePath());
        // `SaveStateFile` names the element, so an empty name means that nothing was read, and the
        // window keeps its defaults.
        if (!state.GetName().IsEmpty()) LoadState(state);
    });
}
