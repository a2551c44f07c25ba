/*
 * Loads and saves curves with the same calls, so that both directions share names and defaults.
 * The order of the calls counts, as later attributes depend on earlier ones: the curvature decides
 * which type is usual, and the flags decide whether the right side has a smoothing of its own.
 */
#include "dsp/envelopes/control_points.h"
#include "values/identifiers.h"

void RGraphPoint::ReadWriteXML(const RXmlContext& xml) {
    // Position and value have no limits here, as only the list knows its ranges; `ValidatePoints`
    // clamps them after loading.
    xml.Sparse("x", x, 0);
    xml.Sparse("y", y, 0);
    xml.Sparse("c", c, 0, -1, 1);
    xml.Sparse("cx", cx, 0, -1, 1);

    // The type that is left out depends on whether the segment is bent.
    const int usual = std::abs(c) < 1e-50 ? GraphMode2 : GraphMode3;
    // With a curvature of 0.3, `GraphMode3` is left out and `GraphMode2` is written.
    if (xml.IsSaving() && type == usual)
        xml.GetItem().RemoveAttribute("Type");
    else if (xml.IsSaving() || xml.GetItem().HasAttribute("Type"))
        xml.Name("Type", type, kGraphPointTypes, 0);
    else
        type = usual;

    // The older form only knew whether a point is fixed.
    uint8_t older = 0;
    if (!xml.IsSaving()) xml.Value("fixed", older, 0);
    // A `fixed` of 1 has the bit of `XLocked` and so becomes part of the default flags.
    xml.Value("Flags", flags, older | OneSmoothing | SymmetricWindow);

    if (xml.IsSaving() && smoothingType == 0)
        xml.GetItem().RemoveAttribute("SmoothingType");
    else
        xml.Name("SmoothingType", smoothingType, kGraphSmoothingTypes, 0);
    xml.Sparse("SmoothX1", smoothX1, 0, 0, 1);
    if (!(flags & OneSmoothing))
        xml.Sparse("SmoothX2", smoothX2, 0, 0, 1);
    else if (smoothX2 != smoothX1)  // a block may read the point while it is saved
        smoothX2 = smoothX1;
}

void RControlPointList::ReadWriteXML(const RXmlContext& xml) {
    xml.Sparse("DrawingMode", drawingMode, 0);
    xml.Sparse("SnapToGridX", snapToGridX, 0);
    xml.Sparse("SnapToGridY", snapToGridY, 0);
    xml.Sparse("OverrideUnitsX", overrideUnitsX, 0);
    xml.Sparse("OverrideUnitsY", overrideUnitsY, 0);
    // `rangeStored` is not stored itself, so it has to be set before loading as it was for saving.
    if (rangeStored) {
        xml.Sparse("MinX", minX, 0);
        xml.Sparse("MinY", minY, 0);
        xml.Sparse("MaxX", maxX, 1);
        xml.Sparse("MaxY", maxY, 1);
    }
    if (xml.IsSaving()) {
        // Without this, saving into the same item again would add the points a second time.
        xml.GetItem().RemoveSubItems("Point");
        for (RGraphPoint& point : points)
            point.ReadWriteXML(RXmlContext::Store(xml.GetItem().AddSubItem("Point")));
        return;
    }
    points.Clear();
    for (RXmlItem& item : xml.GetItem().GetSubItems())
        if (item.GetName().EqualsNoCase("Point") && points.Count() < kMostPoints)
            points.Append({}).ReadWriteXML(RXmlContext::Load(item));
    ValidatePoints();
}
