#pragma once
#include "core/color.h"
#include "xml/xml_item.h"

// How a style definition's attributes are read. Each leaves the value alone when its attribute is missing, so
// defaults and inherited values are simply what was there.

/// Lengths and counts, limited so that no sum of them overflows.
void ReadValue(const RXmlItem& item, const RString& name, int& value);
/// The low eight bits of the number.
void ReadValue(const RXmlItem& item, const RString& name, uint8_t& value);
void ReadValue(const RXmlItem& item, const RString& name, bool& value);
void ReadValue(const RXmlItem& item, const RString& name, double& value);
void ReadValue(const RXmlItem& item, const RString& name, float& value);
void ReadValue(const RXmlItem& item, const RString& name, RColor& value);

template <class T>
T ValueOr(const RXmlItem& item, const RString& name, T missing) {
    ReadValue(item, name, missing);
    return missing;
}

template <class T>
T RequiredValue(const RXmlItem& item, const RString& name) {
    item.GetRequiredAttribute(name);
    return ValueOr(item, name, T{});
}

/// "ResizeX" or "ResizeY"; what is missing, no factor, or beyond 0.5 to 4 counts as 1.
double ReadSizeFactor(const RXmlItem& item, const RString& name);
/// Truncated.
int ScaleLength(int length, double factor);
