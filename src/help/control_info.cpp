/*
 * Collects the help texts that controls give in `Describe`.
 */
#include "help/control_info.h"

#include "gui/controls/control.h"
#include "xml/xml_item.h"

void RControlInfo::Add(const RControl& control) {
    RXmlItem item;
    control.Describe(item);
    // The earlier text is the default, so a control that leaves an attribute out keeps what was
    // said before.
    help = item.GetAttribute("info", help);
    typeName = item.GetAttribute("controlname", typeName);
    typeDescription = item.GetAttribute("control", typeDescription);
    for (const RXmlItem& line : item.GetSubItems())
        if (line.GetName().EqualsNoCase("controlitem")) usage.Append(line.GetText());
}

bool IsHelpGroup(const RControl& control) {
    // An untyped control counts only when it has children.
    return control.flags.selfDocumented ||
           (control.GetControlType() == RControlType::Empty && !control.GetChildren().IsEmpty());
}
