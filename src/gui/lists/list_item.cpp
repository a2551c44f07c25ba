#include "gui/lists/list_item.h"

#include "xml/xml_attributes.h"

void RListItem::LoadFeatures(const RXmlItem& element) {
    if (int number = 0; ReadAttribute(element, "check", number)) SetCheck(CheckStateOf(number));
    ReadAttribute(element, "hascheckbox", hasCheckBox);
    ReadAttribute(element, "enabled", enabled);
    ReadAttribute(element, "selected", selected);
}

void RListBoxItem::Load(const RXmlItem& element) {
    content.Edit().LoadAttributes(element);
    LoadFeatures(element);
}
