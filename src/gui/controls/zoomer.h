#pragma once
#include "gui/controls/scroll_bar.h"

class RButton;

/// The visible part of a range of real numbers: a scroll bar moves it, and buttons zoom. Changes by the user
/// raise `OnNotify`, the others only when asked to.
class RZoomer : public RControl {
public:
    enum Buttons : uint8_t { kZoomIn = 1, kZoomOut = 2, kZoomDefault = 4, kAllButtons = 7 };

    /// Starts with the whole range.
    explicit RZoomer(RControl* parent, const RString& name = {},
                     ROrientation orientation = ROrientation::Vertical, double minimum = 0,
                     double maximum = 1, uint8_t buttons = kAllButtons, double minimalPageSize = 0.1);

    double GetMinimum() const { return minimum; }
    double GetMaximum() const { return maximum; }
    double GetPosition() const { return start; }
    double GetPageSize() const { return pageSize; }
    RScrollBar& GetScrollBar() const { return *scrollBar; }

    void SetRange(double newMinimum, double newMaximum, double newPosition, double newPageSize,
                  bool notify = false);
    void SetPosition(double newPosition, bool notify = false);
    void SetPageSize(double newPageSize, bool notify = false);
    /// Shows this part of the range, around the present centre.
    void SetZoom(double fraction, bool notify = false);
    void ZoomIn(bool notify = false) { ZoomInAt(GetCenter(), notify); }
    void ZoomOut(bool notify = false) { ZoomOutAt(GetCenter(), notify); }
    /// `fixed` keeps its place in the view.
    void ZoomInAt(double fixed, bool notify = false) { Scale(zoomFactor, fixed, notify); }
    void ZoomOutAt(double fixed, bool notify = false) { Scale(1 / zoomFactor, fixed, notify); }
    /// As the scroll bar's arrows: the view follows when the bar's notification arrives.
    void StepBack(bool notify) { scrollBar->LineUp(notify); }
    void StepForward(bool notify) { scrollBar->LineDown(notify); }
    /// Limits the view to the range, and shows it in the bar, the buttons and the bound variables.
    void UpdateScrollBar(bool notify = false);

    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    /// Receive both ends of the view with every update.
    double *boundStart = nullptr, *boundEnd = nullptr;
    RWeakPtr<RControl> view;  ///< repainted with every notification
    double zoomFactor = 0.8;
    double lineFraction = 0.15;  ///< an arrow's step, as a part of the page

private:
    double GetCenter() const { return start + pageSize / 2; }
    void Scale(double factor, double fixed, bool notify);
    void CreateParts(ROrientation orientation, uint8_t buttons);
    RButton* AddButton(const char* name, RStdIcon icon, void (RZoomer::*handler)(const ROnClickParams&));
    void OnZoomIn(const ROnClickParams&) { ZoomIn(true); }
    void OnZoomOut(const ROnClickParams&) { ZoomOut(true); }
    void OnZoomDefault(const ROnClickParams&) { SetZoom(1, true); }
    void OnScroll(const ROnNotifyParams&);

    RScrollBar* scrollBar = nullptr;
    RButton *zoomInButton = nullptr, *zoomOutButton = nullptr, *defaultButton = nullptr;
    double minimum, maximum, minimalPageSize, start, pageSize;
};
