#pragma once
#include "core/color.h"
#include "core/event.h"
#include "gui/controls/control_types.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RAlphaMask;
class RBitmap;
class RButton;
class RCaptionButton;
class RControl;
class RCursor;
class RDrawer;
class RFont;
class RStream;
class RXmlItem;
struct RSystemEvent;

enum class RStdMetric {
    DefLayoutSpace,
    ScrollerLayoutSpace,
    XSpaceInRContent,
    YSpaceInRContent,
    XBorderInRContent,
    YBorderInRContent,
    DefaultListBoxItemHeight,
    ListBoxItemCheckBoxSize,
    DefaultTreeItemHeight,
    TreeItemCheckBoxSize,
    AlphaEnabled,
    AlphaDisabled,
    TabSetLeftSize,
    TabSetRightSize,
    TabSetOverlapSize,
    MenuBarLeftSize,
    MenuBarRightSize,
    MenuBarOverlapSize,
    CheckBoxIconSize,
    MaxStdIconSizeX,
    MaxStdIconSizeY,
    MaxStdBitmapSizeX,
    MaxStdBitmapSizeY,
    HSplitterSize,
    VSplitterSize,
    WindowBorderSizeX,
    WindowBorderSizeY,
};

struct RStyleInfo {
    int majorVersion = 0, minorVersion = 0;
    RString className, description, author;
};

/// The look of controls: they hold none themselves and ask whenever they measure or paint. A `state` is made
/// of `RDrawState` bits; points and rectangles are in the control's own coordinates.
class RStyle : public REventTarget {
public:
    // Definition and the user's settings.
    virtual RStyleInfo GetInfo() const = 0;
    virtual void LoadResources(RStream& stream) = 0;
    virtual void StoreResources(RStream& stream) const = 0;
    virtual RString GetStylesFolder() const;
    virtual void ApplyConfiguration(const RXmlItem& /*item*/) {}
    virtual void StoreConfiguration(RXmlItem& /*item*/) const {}
    /// Reads the definition, also again.
    virtual void Initialize() {}
    /// Runs the style's window; tells whether anything changed.
    virtual bool ShowConfiguration(RControl* /*parent*/) { return false; }
    /// After `Initialize`: measures and paints anew every window that has this style. Those of the current
    /// editor follow at once, the others at their editor's next tick.
    void RefreshWindows();

    // Standard things. They hold until the style is initialised again.
    virtual const RBitmap* GetIcon(RStdIcon icon) const = 0;
    virtual const RBitmap* GetBitmap(RStdBitmap bitmap) const = 0;
    virtual const RFont& GetFont(RStdFont font) const = 0;
    virtual const RCursor* GetCursor(RStdCursor cursor) const = 0;
    virtual RColor GetColor(RStdColor color, const RControl* control, uint8_t state) const = 0;
    virtual int GetMetric(RStdMetric metric) const = 0;
    virtual uint8_t GetTextShadowAlpha(const RControl& /*control*/) const { return 255; }
    virtual int ScaleX(int length) const { return length; }
    virtual int ScaleY(int length) const { return length; }
    RPoint Scale(RPoint size) const { return {ScaleX(size.x), ScaleY(size.y)}; }

    // Measuring.
    virtual void AdjustRectForCaption(const RControl& control, RRect& rect) const = 0;
    virtual int GetOuterSize(const RControl& control, bool vertical, int inner) const = 0;
    virtual int GetInnerSize(const RControl& control, bool vertical, int outer) const = 0;
    virtual void GetClientRects(const RControl& control, RRect& frame, RRect& content) const = 0;
    virtual RPoint GetMinimalClientSize(const RControl& control) const = 0;
    virtual RPoint GetDefaultSize(const RControl& control) const = 0;
    virtual RPoint GetCollapsedSize(const RControl& control) const = 0;
    virtual RPoint GetSizeForClientSize(const RControl& control, RPoint client, bool inner) const = 0;
    virtual bool HitTest(const RControl& control, RPoint point) const = 0;
    virtual bool HitTestCaption(const RControl& control, RPoint point) const = 0;
    /// Moves the content of a pressed button.
    virtual void AdjustContentRect(const RControl& control, RRect& rect) const = 0;
    /// The position from 0 to 1, not limited, at a distance from the tracker's left edge.
    virtual double GetTrackerValueAt(const RControl& tracker, int x) const = 0;
    virtual RRect GetTrackerValueButtonRect(const RControl& tracker) const = 0;
    /// The length of an arrow at the end of a scroll bar.
    virtual int GetScrollBarArrowSize(const RControl& bar) const = 0;

    // What the style keeps for a control, in its `styleData`.
    /// Called first whenever a control is arranged; also fills its caption bar.
    virtual void UpdateContentInversion(RControl& control) = 0;
    /// Called whenever a window is laid out; a `shape` that is not left empty cuts the window to it.
    virtual void PrepareControl(RControl& /*window*/, RAlphaMask& /*shape*/) {}
    virtual void ReleaseControl(RControl& /*control*/) {}
    /// The button in the control's caption bar that stands for one of its caption buttons.
    virtual RButton* GetCaptionButton(const RControl& /*control*/, const RCaptionButton& /*button*/) const {
        return nullptr;
    }
    /// Sees every event before the control does.
    virtual bool PreviewEvent(RControl& /*control*/, const RSystemEvent& /*event*/) { return false; }

    // Painting.
    virtual void DrawFrame(RControl& control, RDrawer& drawer) = 0;
    virtual void DrawCheckIcon(const RControl& control, RDrawer& drawer, RCheckState check,
                               const RRect& rect) = 0;
    virtual void DrawItemSelection(const RControl& control, RDrawer& drawer, const RRect& rect, bool enabled,
                                   bool selected, bool current) = 0;
    virtual void DrawTreeExpander(const RControl& control, RDrawer& drawer, const RRect& rect, RPoint center,
                                  bool expanded) = 0;
    virtual void DrawTreeLines(const RControl& control, RDrawer& drawer, RPoint from, RPoint to) = 0;
    virtual void DrawTabItem(const RControl& control, RDrawer& drawer, const RRect& rect, bool selected) = 0;
    virtual void DrawMenuBarItem(const RControl& control, RDrawer& drawer, const RRect& rect,
                                 bool selected) = 0;
    virtual void DrawSplitter(const RControl& control, RDrawer& drawer, const RRect& rect, bool vertical,
                              bool pressed) = 0;

    RString stylesFolder;  ///< holds over the usual one

private:
    std::shared_ptr<const void> latestRefresh;  // those that it has overtaken are skipped
};

/// The style of every window that has none of its own, shared by all editors. Made at the first call.
RStyle& GetDefaultStyle();
