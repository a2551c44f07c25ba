#pragma once
#include <cstdlib>

#include "gui/controls/control_types.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

// What the bodies of lists, trees and menus share.

/// Gives a drawer the look of a control's row for as long as it lives.
class RRowStateScope {
public:
    RRowStateScope(RDrawer& drawer, uint8_t controlState, bool rowEnabled)
        : drawer(drawer), before(drawer.GetDrawState()) {
        drawer.SetDrawState(rowEnabled ? controlState : controlState & ~kDrawEnabled);
    }
    RRowStateScope(const RRowStateScope&) = delete;
    ~RRowStateScope() { drawer.SetDrawState(before); }

private:
    RDrawer& drawer;
    uint8_t before;
};

/// A stored check may be a fourth value, which looks like a tick.
inline RCheckState ShownCheck(RCheckState state) {
    return state > RCheckState::Grayed ? RCheckState::On : state;
}

/// An option of a description is the lowest bit of its number.
inline void ReadOption(const RXmlItem& element, const RString& key, bool& option) {
    option = AttributeOr(element, key, int{option}) & 1;
}

template <class Visit>
void ForEachItemElement(const RXmlItem& element, Visit visit) {
    for (const RXmlItem& child : element.GetSubItems())
        if (child.GetName().EqualsNoCase("item")) visit(child);
}
