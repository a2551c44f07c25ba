#pragma once
#include <limits>
#include <vector>

#include "gui/window/system_event.h"

class RBitmap;
class RNativeWindow;
class RString;

/// How a top-level window wants to be treated. Asked for anew whenever it matters.
struct RWindowTraits {
    /// A menu or the like, which goes when it loses the focus. It appears at once and exactly where it is
    /// put, and a click anywhere else takes its focus. Must already be true when the window is shown.
    bool popup = false;
    bool mouseWhileInactive = false;  ///< a move of the mouse is enough to activate it
    bool acceptsFiles = false;
    /// Somebody types here. Only then does a window inside the host's take the keyboard from the host.
    bool needsKeyboard = false;
    bool resizableX = false, resizableY = false;
    RPoint minimalSize;
    RPoint maximalSize{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
    RNativeWindow* owner = nullptr;  ///< the window that it stays in front of
};

/// What the window system needs of a top-level control. It may be destroyed inside any of these calls.
class RWindowClient {
public:
    virtual RWindowTraits GetWindowTraits() = 0;
    /// Whether a modal window keeps the input from this one.
    virtual bool IsBlocked() = 0;
    /// Whether the control at this point has a popup open, and so gets the mouse without an activation.
    virtual bool HasPopupAt(RPoint point) = 0;

    /// True when the event was used. Keys that were not go to the host.
    virtual bool DispatchEvent(const RSystemEvent& event) = 0;
    /// Brings what has changed into the window's picture; all of it when the picture is new.
    virtual void PaintWindow(RBitmap& picture, bool isNew) = 0;
    /// Activates the window that blocks this one, or else this one.
    virtual void ActivateWindow() = 0;
    virtual void UpdateMouseCursor() = 0;
    virtual void OnMouseLeave() = 0;
    /// The capture ended other than by this window's `SetCapture(false)`.
    virtual void OnCaptureLost() = 0;
    /// The native window has another place on the screen or another size, whoever asked for it.
    virtual void OnNativeMoved(RPoint position) = 0;
    virtual void OnNativeResized(RPoint size) = 0;
    /// The user closes the window through the desktop, or the editor goes. Not called while the window runs a
    /// modal loop: that ends instead.
    virtual void CloseWindow() = 0;
    virtual bool DropFiles(const std::vector<RString>& paths) = 0;

protected:
    ~RWindowClient() = default;
};
