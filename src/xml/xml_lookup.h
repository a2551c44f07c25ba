#pragma once
#include "xml/xml_item.h"

/// Asks an item for a name and remembers what it found. The item itself remembers nothing, so that several
/// threads may read one tree. What was found must stay until it is fetched.
class RXmlLookup {
public:
    explicit RXmlLookup(const RXmlItem& item) : item(item) {}

    bool HasAttribute(const RString& name) { return (attribute = item.FindAttribute(name)) != nullptr; }
    const RString& GetCachedAttribute() const {
        if (attribute) return *attribute;
        throw RException(
            "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    }

    bool HasSubItem(const RString& name) { return (subItem = item.FindSubItem(name)) != nullptr; }
    RXmlItem& GetCachedSubItem() const {
        if (subItem) return *subItem;
        throw RException(
            "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    }

private:
    const RXmlItem& item;
    const RString* attribute = nullptr;
    RXmlItem* subItem = nullptr;
};
