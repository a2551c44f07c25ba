#pragma once
#include <optional>

#include "core/color.h"
#include "core/object.h"
#include "core/weak_ptr.h"
#include "gui/controls/control_types.h"
#include "gui/graphs/graph_mapping.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RDrawer;
class RGraphEditor;
class RXmlItem;
struct RSystemEvent;

enum RGraphFlag : uint32_t {
    GraphEditable = 1,  ///< gets events and chooses cursors while it is visible
    GraphVisible = 2,
    GraphOwnOverlay = 4,  ///< is painted on a layer of its own; counts when the graph is added
    GraphForeground = 8,  ///< is painted over all graphs without it
    GraphDragging = 16,
    GraphEmphasis = 32,  ///< a wider line, or the area under a curve
};

/// Something that a graph editor shows and lets the user change. It belongs to whoever has its data, and may
/// end before or after its editor. It paints, and is asked for cursors, in the editor's coordinates.
class RGraph : public RObject, public RWatched {
public:
    class ROverlayPainter;

    bool HasFlag(RGraphFlag flag) const { return flags & flag; }
    void SetFlag(RGraphFlag flag, bool on = true) { flags = on ? flags | flag : flags & ~flag; }

    /// Its own colour or the style's, at its opacity; never wholly clear.
    virtual RColor GetColor(const RDrawer& drawer) const;
    virtual RGraphArea GetRange() const { return {}; }
    /// The plot or the view of the editor has changed.
    virtual void UpdateMapping(RGraphEditor& /*editor*/) {}
    virtual void Paint(RGraphEditor& /*editor*/, RDrawer& /*drawer*/) {}

    /// Gets keys too. Positions are the window's: see `RControl::ToOwn`. True for what it has used.
    virtual bool OnMouseEvent(RGraphEditor& /*editor*/, const RSystemEvent& /*event*/) { return false; }
    /// No release of the mouse will come.
    virtual void OnCaptureLost(RGraphEditor& /*editor*/) { SetFlag(GraphDragging, false); }
    virtual std::optional<RStdCursor> GetCursor(const RGraphEditor& /*editor*/, RPoint /*point*/) const {
        return {};
    }

    /// Adds lines to its editor's help; see `RGraphEditor::AddUsage`.
    virtual void Describe(RXmlItem& /*info*/) const {}
    /// Its share of the editor's state; false when there is nothing to keep.
    virtual bool StoreXML(RXmlItem& /*item*/) const { return false; }
    virtual void LoadXML(const RXmlItem& /*item*/) {}

    RStdColor colorIndex = RStdColor::Shape;
    RColor color{0, 0, 0, 0};  ///< holds over `colorIndex` unless it is clear
    float opacity = 1;
    ROverlayPainter* overlay = nullptr;  ///< set by the editor, and good while that lives

private:
    uint32_t flags = GraphEditable | GraphVisible;
};

/// A graph that knows where its values lie in the editor that arranged it last.
class RGraphWithRanges : public RGraph {
public:
    void UpdateMapping(RGraphEditor& editor) override;

    RPointF ToPixel(RPointF value) const { return {mappingX.ToPixel(value.x), mappingY.ToPixel(value.y)}; }
    RPoint ToPaintedPixel(RPointF value) const {
        return {mappingX.ToPaintedPixel(value.x), mappingY.ToPaintedPixel(value.y)};
    }
    RPoint ToHitPixel(RPointF value) const {
        return {mappingX.ToHitPixel(value.x), mappingY.ToHitPixel(value.y)};
    }
    RPointF ToValue(RPoint pixel) const { return {mappingX.ToValue(pixel.x), mappingY.ToValue(pixel.y)}; }

protected:
    RGraphMapping mappingX, mappingY;
    RGraphArea mappedRange;  ///< what `GetRange` said then
};
