#pragma once
#include "gui/controls/control.h"
#include "gui/graphs/graph.h"
#include "gui/graphs/grid_snap.h"
#include "gui/window/control_invalidator.h"

class RAxisRenderer;
class RZoomer;

/// Shows graphs over one plot with axes and a grid. It zooms and scrolls the view; all other input is theirs.
///
///     auto& editor = panel.AddClient<RGraphEditor>("graph");
///     editor.ShowZoomers(false, false);
///     editor.axisY.renderer = &percents;
///     editor.AddGraph(curve);
class RGraphEditor : public RControl {
public:
    using Formatter = std::function<RString(double value)>;

    /// Owners set these before the next layout.
    struct Axis {
        RGraphRange range;
        bool showsLabels = true;
        /// Without one, or zoomed in far, the labels stand at even distances and come from the formatter.
        const RAxisRenderer* renderer = nullptr;
        const RAxisRenderer* overridingRenderer = nullptr;  ///< a graph's; holds over the owner's
        Formatter formatter{};                              ///< percents when there is none
        int labelSpacing = 30;                              ///< in pixels, without a renderer
        int subdivisions = 4;                               ///< of the grid, between two labels
    };

    explicit RGraphEditor(RControl* parent, const RString& name = {});
    /// Lets descriptions have "grapheditor" elements.
    static void RegisterCreator();

    /// The first one lies on top and is asked first; with `takeRange` it gives the axes their ranges.
    void AddGraph(RGraph& graph, bool takeRange = true);
    /// The view is zoomed only along these, and gestures with Alt need both.
    void ShowZoomers(bool x, bool y);
    RZoomer& GetZoomerX() const { return *zoomerX; }
    RZoomer& GetZoomerY() const { return *zoomerY; }

    // --- Places, in own coordinates ---

    const RRect& GetPlotRect() const { return plotRect; }
    RRect GetPlotFrameRect() const { return plotRect.Grown(1, 1); }
    /// The plot with the room around it into which handles may reach.
    RRect GetOverlayRect() const;
    /// The visible part of both ranges, as fractions.
    const RGraphArea& GetView() const { return view; }
    /// For values that span a whole axis; by default for its fractions.
    RGraphMapping MapX(const RGraphRange& range = {}) const;
    RGraphMapping MapY(const RGraphRange& range = {}) const;
    RPointF GetFractionsAt(RPoint point) const;

    /// A fraction of the range, moved to the nearest line that a renderer gave the grid when it was painted.
    double SnapX(double fraction) const { return gridX.Snap(fraction); }
    double SnapY(double fraction) const { return gridY.Snap(fraction); }
    const RGridSnap& GetGridX() const { return gridX; }
    const RGridSnap& GetGridY() const { return gridY; }

    void ZoomInAt(RPoint point);
    void ZoomOutAt(RPoint point);
    /// Takes the view from the zoomers.
    void OnZoomChanged(const ROnNotifyParams& = {});

    // --- Texts ---

    RString FormatX(double value) const;
    RString FormatY(double value) const;
    RString FormatY2(double value) const;
    RString FormatPoint(RPointF value) const;
    void SetFormatX(Formatter formatter) { axisX.formatter = std::move(formatter); }
    void SetFormatY(Formatter formatter) { axisY.formatter = std::move(formatter); }
    /// For a graph that is being painted: a label beside the mouse. A clear colour leaves the choice open.
    void SetHoverText(const RString& text, RColor color = {0, 0, 0, 0});
    static void DrawLabelBox(RDrawer& drawer, const RString& text, RColor textColor, RColor boxColor,
                             const RFont& font, const RRect& rect);
    using RControl::AddUsage;

    // --- As a control ---

    RPoint GetContentSize() const override;
    RPoint GetMinimalContentSize() const override;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    void Arrange() override;
    void Update() override { Refresh(); }
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    void OnCaptureLost() override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;
    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    Axis axisX{.range = {}, .labelSpacing = 60}, axisY;
    Axis axisY2{.range = {},
                .showsLabels = false};  ///< on the right; it has no grid and is spaced as `axisY`
    bool showsAxisLines = true;
    bool showsMousePosition = false;
    std::function<RString(RPointF value)> pointFormatter;  ///< x above y when there is none
    RSynchronizer* dataLock = nullptr;                     ///< held while the renderers are used
    RControlInvalidator invalidator;

private:
    enum class Gesture { None, ZoomRectangle, Pan };
    class AxisPainter;

    /// Room for labels grows with their font, whose size follows the vertical size factor.
    int ScaleForLabels(int length) const;
    RRect GetMargins() const;
    bool ZoomsX() const;
    bool ZoomsY() const;
    bool HandleViewGesture(const RSystemEvent& event);
    void ZoomToRectangle();
    bool OfferToGraphs(const RSystemEvent& event);
    bool HandleViewCommand(const RSystemEvent& event);
    void PaintAxes(RDrawer& drawer);
    void PaintGraphs(RDrawer& drawer, bool foreground);
    void DrawHoverLabel(RDrawer& drawer, const RString& text, RColor color) const;

    std::vector<RWeakPtr<RGraph>> graphs;
    std::vector<RControl*> overlays;
    RZoomer *zoomerX, *zoomerY;
    RRect plotRect;
    RGraphArea view;
    RGridSnap gridX, gridY;
    Gesture gesture = Gesture::None;
    RPointF zoomAnchor, zoomCorner;  // fractions
    RString hoverText;
    RColor hoverColor;
};

/// A tinted rectangle with an outline, between two corners in any order.
void DrawShadedRectangle(RDrawer& drawer, RPoint a, RPoint b, RStdColor color);

/// From any thread: has the graph's own layer painted again, or else the editor.
void RequestGraphRepaint(RGraphEditor& editor, const RGraph& graph);

// Formatters for axes.
RString DecibelText(double decibels);
RString FrequencyText(double log10Hertz);
