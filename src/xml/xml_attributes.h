#pragma once
#include <algorithm>
#include <limits>

#include "xml/xml_item.h"

/// Reads a text, a flag or a number if the item has the attribute, and tells whether it has. What is no
/// number counts as 0; integers stop at the ends of their type.
template <class T>
bool ReadAttribute(const RXmlItem& item, const RString& key, T& value) {
    const RString* text = item.FindAttribute(key);
    if (!text) return false;
    if constexpr (std::is_same_v<T, RString>)
        value = *text;
    else if constexpr (std::is_same_v<T, bool>)
        value = text->ToInteger() != 0;
    else if constexpr (std::is_floating_point_v<T>)
        value = static_cast<T>(text->ToDouble());
    else
        value = static_cast<T>(std::clamp<int64_t>(text->ToInteger(), std::numeric_limits<T>::min(),
                                                   std::numeric_limits<T>::max()));
    return true;
}

/// The same for a setter: `SetReadOnly(AttributeOr(element, "readonly", readOnly))`.
template <class T>
T AttributeOr(const RXmlItem& item, const RString& key, T missing) {
    ReadAttribute(item, key, missing);
    return missing;
}
