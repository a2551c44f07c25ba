/*
 * Shrinks the area for later layouts by four margins and places no control. Margins wider than the
 * area can't turn the result inside out: its right and bottom stop at the top left corner.
 */
#include "gui/layout/border_layout.h"

#include "core/string_format.h"
#include "xml/xml_attributes.h"

void RLayoutOccupyBorder::Insert(RControl&) {
    throw RException(
        RStringFormat("Service \"{0}\" is not implemented.") << "add control to occupy-space layout", 1);
}

void RLayoutOccupyBorder::LoadFromXml(const RXmlItem& item) {
    RLayout::LoadFromXml(item);
    ReadAttribute(item, "x1", left);
    ReadAttribute(item, "y1", top);
    ReadAttribute(item, "x2", right);
    // Comes after y1, because without y2 the bottom margin equals the top one: y1 = 4 alone gives
    // 4 for both.
    bottom = AttributeOr(item, "y2", top);
}

RRect RLayoutOccupyBorder::Arrange(const RRect& area) {
    const RPoint corner = area.TopLeft() + RPoint{left, top};
    return {corner.x, corner.y, std::max(corner.x, area.right - right),
            std::max(corner.y, area.bottom - bottom)};
}

void RLayoutOccupyBorder::ComputeSize(RLayoutNeeds& needs, SizeComputer) const {
    const RPoint margins{left + right + GetSpacing(), top + bottom + GetSpacing()};
    needs.strips = needs.strips + margins;
    needs.rest = Max(needs.rest - margins, {0, std::max(top + bottom, 0)});
    needs.ClearGaps();
}
