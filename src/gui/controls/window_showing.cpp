/*
 * Runs the life of a window from its creation through showing, modal loops, closing and hiding to
 * its end. ShowModal and ShowModeless both go through ShowFor, Show and PrepareForDisplay; on the
 * way out, EndModal ends a loop if there is one and otherwise closes. `owner` and `ownedWindows`
 * mirror each other and must change together. Handlers run along the way may delete the window, so
 * methods hold a weak pointer to themselves and look at it before they touch members again.
 */
#include "core/translate.h"
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/raster/alpha_mask.h"
#include "gui/style/style.h"
#include "gui/window/window_system.h"

namespace {
/// Each of them may close or delete any other.
template <class Operation>
void ForEach(const std::vector<RControl*>& windows, Operation operation) {
    // The list is copied because closing a window can erase it from the very vector that was
    // passed in. Windows deleted meanwhile turn null in the copy and are skipped.
    for (const RWeakPtr<RControl>& window : std::vector<RWeakPtr<RControl>>(windows.begin(), windows.end()))
        if (window) std::invoke(operation, *window);
}
}  // namespace

void RControl::InitializeWindow(RControl* newOwner, const RString& title, bool inTaskbar, RPoint newPosition,
                                RPoint newSize) {
    AdoptStyle(newOwner);
    flags.resizableX = flags.resizableY = true;
    flags.tabStop = false;
    // Only the general types become a plain window; a more specific type set earlier stays.
    if (controlType == RControlType::Empty || controlType == RControlType::NoBackground ||
        controlType == RControlType::Control)
        controlType = RControlType::Window;
    if (captionType == RCaptionType::None) captionType = RCaptionType::Large;
    position = newPosition;
    // With the default size of zero the window starts as one pixel and grows when it is laid out.
    size = Max({1, 1}, GetStyle().Scale(newSize));
    caption = title;
    // Must exist before SetOwner, which hands the native parent to it.
    window = std::make_unique<RControlWindow>(*this, title, inTaskbar);
    SetOwner(newOwner);
    AddUnhandledEventReceiver();
}

/// The end of a window, without a word to its children.
void RControl::RetireWindow() {
    // The list is emptied and each owned window loses its owner before it is closed, so none of
    // them reaches back into this window or activates it.
    ForEach(std::exchange(ownedWindows, {}), [](RControl& owned) {
        owned.owner = nullptr;
        owned.CloseWindow();
    });
    // Also from an owner that is just ending, and that no weak pointer finds any more.
    if (owner) std::erase(owner->ownedWindows, this);
    const RWeakPtr<RControl> formerOwner = std::exchange(owner, nullptr);
    // Asked before `window` is reset, for without it the answer would be false and neither the
    // state would be saved nor OnClosed called.
    const bool wasVisible = IsWindowVisible();
    if (wasVisible && KeepsStateFile()) SaveStateFile(false);
    laidOut = false;
    window.reset();
    if (!wasVisible) return;
    if (formerOwner) formerOwner->ActivateWindow();
    OnClosed();
}

RNativeWindow* RControl::GetNativeWindow() const {
    return root->window ? &root->window->native : nullptr;
}

RWindowSystem& RControl::GetWindowSystem() const {
    return root->window ? root->window->native.GetSystem() : RWindowSystem::Current();
}

bool RControl::IsWindowVisible() const {
    return root->window && root->window->native.IsVisible();
}

void RControl::SetOwner(RControl* newOwner) {
    // Owners are whole windows, so a control inside one stands for its root.
    if (newOwner) newOwner = newOwner->root;
    if (newOwner == owner) return;
    for (const RControl* above = newOwner; above; above = above->owner)
        if (above == this) return;  // no walk along a ring of owners would end
    if (owner) std::erase(owner->ownedWindows, this);
    owner = newOwner;
    if (owner) owner->ownedWindows.push_back(this);
    AdoptStyle(owner);
    if (window && flags.childWindow)
        window->native.SetNativeParent(owner ? owner->GetNativeWindow() : nullptr);
}

void RControl::AttachNativeWindow(uintptr_t hostWindow) {
    attachedToHost = hostWindow != 0;
    window->native.AttachToParentWindow(hostWindow);
}

// Lays the window out for its next appearance. The state file is read before measuring, since it
// can change what is measured, and the position comes last because it depends on the final size.
// Loading, adapting and detecting the minimal size happen once; the rest is repeated with every
// showing.
void RControl::PrepareForDisplay() {
    root->laidOut = false;
    const bool loadsState = flags.autoSaveState && !numbered && !stateLoaded;
    if (loadsState) {
        // Set before loading, so a file that fails to load is not tried again.
        stateLoaded = true;
        LoadStateFile();
    }
    if (collapsed) collapsedSize = GetStyle().GetCollapsedSize(*this);
    if (!std::exchange(flags.childrenSizesAdapted, true)) AdaptSizeRecursive();
    if (flags.autoDetectMinimalSize && !minimalSizeDetected) {
        ApplyStyleSizesRecursive();
        DetectMinimalSize();
        minimalSizeDetected = true;
        // Replaces the free resizing that InitializeWindow allowed by what the contents can really
        // stretch to.
        flags.resizableX = GetResizableDirections() & kStretchX;
        flags.resizableY = GetResizableDirections() & kStretchY;
    }
    root->laidOut = true;
    if (window && !backgroundBitmap) {
        RAlphaMask shape;
        GetStyle().PrepareControl(*this, shape);
        if (!shape.IsEmpty()) window->native.SetShape(shape);
    }
    RelayoutTree();

    // Centring is asked for once. The request is used up even if a restored position takes its
    // place.
    const bool centers = std::exchange(flags.moveToScreenCenter, false);
    if (loadsState && positionRestored)
        MoveOnScreen(position);  // it may have grown since
    else if (centers && !attachedToHost)
        CenterOnOwner();
    Invalidate();
    UpdateMouseCursor();
}

void RControl::Show() {
    const RWeakPtr<RControl> self = this;
    shownAsWindow = visible = true;
    PrepareForDisplay();
    if (!focusedControl) (IsFocusable() ? *this : NextFocusable()).SetFocus();
    if (!self || !window) return;
    // The native window gets the size found by the layout before it appears.
    window->native.SetSize(GetCurrentSize());
    window->native.Show();
    if (!self) return;
    // Brings back the windows that went away with this one: HideWindow leaves their
    // `shownAsWindow` set, while Close clears it.
    ForEach(ownedWindows, [](RControl& owned) {
        if (owned.shownAsWindow && !owned.IsWindowVisible()) owned.Show();
    });
}

void RControl::ShowFor(RControl* newOwner, bool withoutLoop) {
    const RWeakPtr<RControl> self = this;
    SetOwner(newOwner);
    // Set before Show, so that a modal window already counts as waiting while it appears, and a
    // handler that closes it then goes the way of EndModal.
    runsAsWindow = true;
    modeless = withoutLoop;
    modalResult = kModalNone;
    window->appearing = true;
    try {
        Show();
    } catch (...) {
        // Or a window that nobody sees would block its owner for good.
        if (self) runsAsWindow = shownAsWindow = window->appearing = false;
        throw;
    }
    if (self) ActivateWindow();
    if (self) window->appearing = false;
}

int RControl::ShowModal(RControl* newOwner) {
    // A window already in its loop cannot start a second one; the inner call returns at once as
    // cancelled.
    if (window->looping || GetWindowSystem().IsClosing()) return kModalCancel;
    const RWeakPtr<RControl> self = this;
    const RCursorOverrideScope ownCursors;
    ShowFor(newOwner, false);
    if (!self) return kModalCancel;
    window->looping = true;
    const int result = window->native.RunModalLoop();
    if (!self) return kModalCancel;
    // Cleared before hiding, so that nothing called from there takes the window for one that still
    // waits.
    window->looping = runsAsWindow = shownAsWindow = false;
    modalResult = result;
    HideWindow();
    if (self && owner) owner->ActivateWindow();
    return result;
}

void RControl::ShowModeless(RControl* newOwner) {
    if (!GetWindowSystem().IsClosing()) ShowFor(newOwner, true);
}

// True in the loop, and also between ShowFor and the loop of a modal window. A modeless one never
// waits.
bool RControl::WaitsForResult() const {
    return window && (window->looping || (runsAsWindow && !modeless));
}

// A call from a child goes to its root. A window that waits only has its loop ended here, and
// ShowModal hides it afterwards; a modeless one keeps the result and closes; any other just
// closes.
void RControl::EndModal(int result) {
    if (parent) return root->EndModal(result);
    if (!WaitsForResult()) {
        if (runsAsWindow) modalResult = result;
        return Close();
    }
    if (modalResult == kModalNone) modalResult = result;
    window->native.EndModal(result);
}

void RControl::CloseWindow() {
    const RWeakPtr<RControl> self = this;
    ForEach(ownedWindows, &RControl::CloseWindow);
    if (self) EndModal(kModalCancel);
}

void RControl::Close() {
    const RWeakPtr<RControl> self = this;
    ForEach(ownedWindows, &RControl::Close);
    if (!self) return;
    if (WaitsForResult()) EndModal(kModalCancel);  // or its caller would wait for a window that nobody sees
    if (!visible) return;
    // HideWindow makes this false, so it is read first. The owner is activated only if the window
    // was really on screen.
    const bool wasOnScreen = IsWindowVisible();
    HideWindow();
    if (!self) return;
    shownAsWindow = false;
    if (owner && wasOnScreen) owner->ActivateWindow();
    if (self) OnClosed();
}

void RControl::TryClose() {
    const RWeakPtr<RControl> self = this;
    // The question runs a dialog, during which this window may be deleted, so `self` is tested
    // after it.
    if (QueryClose() && self) CloseWindow();
}

void RControl::HideWindow() {
    const RWeakPtr<RControl> self = this;
    // From here on FindModalWindow passes this window over, and its owner can be activated again.
    runsAsWindow = false;
    if (IsWindowVisible() && KeepsStateFile()) SaveStateFile();
    ForEach(ownedWindows, [](RControl& owned) {
        // Ends the loop first, so that the caller of an owned dialog gets its cancel.
        if (owned.WaitsForResult()) owned.EndModal(kModalCancel);
        if (owned.IsWindowVisible()) owned.HideWindow();
    });
    if (self) EndCaptureWithin();
    if (!self) return;
    const bool wasVisible = std::exchange(visible, false);
    if (IsWindowVisible()) root->window->native.Hide();
    if (self && wasVisible) ReleaseRendering();
}

bool RControl::QueryClose() {
    return !flags.confirmClose ||
           RMessageDialog::AskQuestion(RTranslate("Are you sure you want to close the application?"), this);
}

void RControl::OnClosed() {
    OnClose.Fire({this});
}

// Looks at the windows owned directly, then below them. Modeless windows count too while they are
// shown, as only `runsAsWindow` is asked.
RControl* RControl::FindModalWindow() const {
    for (RControl* owned : ownedWindows)
        if (owned->runsAsWindow && owned->IsShown()) return owned;
    for (RControl* owned : ownedWindows)
        if (RControl* modal = owned->FindModalWindow()) return modal;
    return nullptr;
}

// Climbs to the nearest window that was run for an owner, or to the topmost one, then goes down to
// the innermost that is run above it. If a main window runs A and A runs B, the main window gets
// B, and B itself gets null.
RControl* RControl::GetBlockingModal() const {
    const RControl* start = root;
    while (!start->runsAsWindow && start->owner) start = start->owner;
    RControl* blocking = nullptr;
    for (RControl* next = start->FindModalWindow(); next; next = next->FindModalWindow()) blocking = next;
    return blocking;
}

// Activating a blocked window brings the one that blocks it to the front instead.
void RControl::ActivateWindow() {
    RControl* blocking = GetBlockingModal();
    const RControl& front = blocking ? *blocking : *root;
    if (front.IsWindowVisible()) front.window->native.Activate();
}
