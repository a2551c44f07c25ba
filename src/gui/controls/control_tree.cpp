/*
 * Carries out what concerns a control as a node in a tree: owning children, telling whether it is
 * shown or enabled, and passing layout down. Questions about state climb the parent chain, while
 * hit tests and layout descend. The setters leave when nothing changes, store the value, then do
 * work that may run other code. As that work can destroy the control, they test a weak pointer to
 * it before going on.
 */
#include "gui/controls/control.h"
#include "gui/controls/control_window.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"

RControl& RControl::Adopt(std::unique_ptr<RControl> child) {
    return *children.Append(std::move(child));
}

void RControl::DeleteChild(RControl& child) {
    // The area must be invalidated first, because it is read from the child that the next line
    // destroys.
    InvalidateRect(child.GetRect());
    children.RemoveAt(children.Find(&child));
}

// Tells whether the deletion took the focus away. Starting at 0 removes every child; from a later
// start those flagged as kept stay. The index moves on past these alone, since a removal brings
// the next child into the same place.
bool RControl::DeleteChildren(int start) {
    const bool hadFocus = GetFocusedControl() != nullptr;
    clientControl = nullptr;
    DeleteLayouts();
    if (start == 0 && styleData) GetStyle().ReleaseControl(*this);
    for (int i = start; i < children.Count();) {
        if (start > 0 && children[i]->flags.kept)
            i++;
        else
            children.RemoveAt(i);
    }
    scrollOffset = {};
    Invalidate();
    return hadFocus && !GetFocusedControl();
}

// The limit applies to each name and not to the whole path: with 2, "Main" above "Open" gives
// "Ma_Op". A negative limit keeps names whole, and an empty name adds no underscore.
RString RControl::GetPathName(int maximalLength) const {
    const RString above = parent ? parent->GetPathName(maximalLength) : RString();
    const RString own = maximalLength < 0 ? name : name.Mid(0, maximalLength);
    return above.IsEmpty() || own.IsEmpty() ? above + own : above + "_" + own;
}

bool RControl::Contains(const RControl* other) const {
    while (other && other != this) other = other->parent;
    return other != nullptr;
}

RControl* RControl::FindChildAt(RPoint point) const {
    for (RControl& child : children)
        if (child.visible && child.HitTest(point)) return &child;
    return nullptr;
}

RControl& RControl::FindDeepestChildAt(RPoint point) {
    RControl* child = FindChildAt(point);
    return child ? child->FindDeepestChildAt(point) : *this;
}

bool RControl::IsShown() const {
    for (const RControl* control = this; control; control = control->parent)
        if (!control->visible) return false;
    return GetWidth() >= 1 && GetHeight() >= 1;
}

void RControl::SetVisible(bool show) {
    if (show == visible) return;
    const RWeakPtr<RControl> self = this;
    // Both answers are taken before `visible` changes, because IsShown depends on it and the old
    // state decides whether rendering is released.
    const bool wasShown = IsShown();
    const bool inUse = IsLaidOut() || IsWindowVisible();  // also within `WithoutLayout`
    visible = show;
    if (wasShown && inUse) {
        EndCaptureWithin();
        if (self) ReleaseRendering();
    }
    if (self && partner) partner->SetVisible(show);
    if (self && !show && inUse) GiveFocusAway();
    if (!self || !IsLaidOut()) return;
    if (!parent) return Invalidate();
    if (!parent->IsShown()) return;
    if (layoutManaged) return parent->Refresh();
    if (show) RelayoutTree();  // hidden controls are not arranged
    parent->InvalidateRect(GetRect());
}

// An exemption covers one step of the climb. A control flagged as enabledInDisabledParent in a
// disabled panel is still disabled if the panel's own parent is disabled and the panel lacks the
// flag.
bool RControl::IsEnabled() const {
    if (!enabled) return false;
    for (const RControl* inner = this; inner->parent; inner = inner->parent) {
        const RControl& outer = *inner->parent;
        if (!outer.enabled && !inner->flags.enabledInDisabledParent) return false;
        if (!outer.flags.enablesChildren && !inner->flags.ignoresChildrenSetting) return false;
    }
    return true;
}

void RControl::SetEnabled(bool enable) {
    if (enable == enabled) return;
    const RWeakPtr<RControl> self = this;
    enabled = enable;
    Invalidate();
    if (partner) partner->SetEnabled(enable);
    if (self && !enable) EndCaptureWithin();
    if (self && !enable) GiveFocusAway();
}

void RControl::EnableChildren(bool enable) {
    if (std::exchange(flags.enablesChildren, enable) == enable) return;
    const RWeakPtr<RControl> self = this, focused = GetFocusedControl();
    if (focused && !focused->IsEnabled()) focused->EndCaptureWithin();
    if (focused && !focused->IsEnabled()) focused->GiveFocusAway();
    if (self) Refresh();
}

void RControl::SetCollapsed(bool collapse) {
    if (collapse == collapsed) return;
    const RWeakPtr<RControl> self = this;
    collapsed = collapse;
    OnCollapse();
    if (collapseGroup) collapseGroup->SetCollapsed(collapse);  // goes round until it is back here
    if (!self || !IsLaidOut()) return;
    DispatchEvent({.kind = RSystemEvent::Resized});
    if (!self) return;
    if (parent) return parent->Refresh();
    Refresh();
    if (!window) return;
    window->native.SetSize(GetCurrentSize());
    OnWindowResized(GetCurrentSize(), GetCurrentSize());
}

void RControl::Refresh() {
    if (!IsLaidOut()) return;
    if (!parent) return PrepareForDisplay();
    if (!visible) return;
    RelayoutTree();
    Invalidate();
}

void RControl::RelayoutTree() {
    if (!IsLaidOut()) return;
    Arrange();
    for (int i = 0; i < children.Count(); i++)
        if (children[i]->visible) children[i]->RelayoutTree();
}

void RControl::WithoutLayout(const std::function<void()>& changes) {
    // Puts the earlier value back even if `changes` throws. In nested calls the inner one saves
    // and restores false, so layout resumes with the outermost. No refresh follows here.
    struct Restore {
        RWeakPtr<RControl> root;
        bool laidOut;
        ~Restore() {
            if (root) root->laidOut = laidOut;
        }
    } const restore{root, std::exchange(root->laidOut, false)};
    changes();
}
