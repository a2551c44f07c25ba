/*
 * Stores and loads a list of coloured frequency areas together with the options for showing them.
 * Loading replaces the whole list.
 */
#include "dsp/equalizer/frequency_areas.h"

#include "xml/xml_context.h"

static void ReadWriteArea(const RXmlContext& xml, RFrequencyAreas::Area& area) {
    constexpr int kStateBits = 3;
    xml.Sub("Min").Keep("value", area.start);
    xml.Sub("Max").Keep("value", area.end);
    if (xml.IsSaving())
        xml.GetItem().SetAttribute("Color", area.color.ToHexString());
    else
        area.color = RColor::FromHexString(xml.GetItem().GetAttribute("Color"));
    xml.Value("Enabled", area.state, 1);
    // Keeps the two lowest bits, so a stored 6 becomes 2.
    if (!xml.IsSaving()) area.state &= kStateBits;
    xml.Keep("Row", area.row);
    xml.Keep("Height", area.rowSpan);
    xml.Keep("Name", area.text);
}

void RFrequencyAreas::ReadWriteXML(const RXmlContext& xml) {
    RXmlItem& list = xml.GetItem();
    if (xml.IsSaving()) {
        // Items from an earlier saving would otherwise stay beside the new ones.
        list.RemoveSubItems("Item");
        for (Area& area : areas) ReadWriteArea(RXmlContext::Store(list.AddSubItem("Item")), area);
    } else {
        areas.clear();
        // Each new area is filled before the next is added, since growing the list may move its
        // elements and end the reference.
        for (RXmlItem& item : list.GetSubItems())
            if (item.GetName().EqualsNoCase("Item"))
                ReadWriteArea(RXmlContext::Load(item), areas.emplace_back(Area{.text = "Undefined"}));
    }
    xml.Sparse("RowHeight", rowHeight, 20);
    xml.Sparse("FromTop", fromTop, false);
    xml.Sparse("InvertRows", reversed, false);
    xml.Sparse("MaximizeRows", fitRows, false);
    xml.Sparse("Alpha", areaOpacity, 0.5);
}
