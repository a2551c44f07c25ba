#pragma once
#include "gui/controls/control.h"
#include "gui/window/native_window.h"

/// What a control has only as a window: its native window, which it answers, and a drag of its frame.
class RControlWindow final : public RWindowClient {
public:
    RControlWindow(RControl& control, const RString& title, bool inTaskbar);
    ~RControlWindow();

    RControl& GetControl() const { return control; }
    /// The window behind a client of the window system; null for null.
    static RControl* ControlOf(RWindowClient* client);

    bool IsDragging() const { return moving || draggedEdges; }
    void EndDrag() {
        moving = false;
        draggedEdges = 0;
    }

private:
    RWindowTraits GetWindowTraits() override;
    bool IsBlocked() override { return control.GetBlockingModal() != nullptr; }
    bool HasPopupAt(RPoint point) override { return control.FindDeepestChildAt(point).flags.popupOpen; }
    bool DispatchEvent(const RSystemEvent& event) override { return control.DispatchEvent(event); }
    void PaintWindow(RBitmap& picture, bool isNew) override;
    void ActivateWindow() override { control.ActivateWindow(); }
    void UpdateMouseCursor() override { control.UpdateMouseCursor(); }
    void OnMouseLeave() override;
    void OnCaptureLost() override { control.OnCaptureLost(); }
    void OnNativeMoved(RPoint position) override { control.position = position; }
    void OnNativeResized(RPoint size) override;
    void CloseWindow() override { control.CloseWindow(); }
    bool DropFiles(const std::vector<RString>& paths) override;

    RControl& control;

public:
    bool focused = false;
    bool appearing = false;  ///< the focus that comes and goes meanwhile closes no popup
    bool looping = false;
    bool moving = false;
    uint8_t draggedEdges = 0;
    RPoint grabPoint;
    RRect trackingRect;
    RNativeWindow native;
};
