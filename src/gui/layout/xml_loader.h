#pragma once
#include "gui/controls/control.h"

class RValue;

/// Builds controls, layouts and values from the elements of a description. Names ignore letter case.
class RXmlLoader {
public:
    /// Adds a control without a name to `parent`.
    using Creator = RControl& (*)(RControl& parent);

    /// One control or layout for each sub-item of a known name; the others are left to `parent` to read. With
    /// `addToLayout` the controls join its newest layout. A control that fails to load goes again, with all
    /// that is in it, and the failure passes on.
    static void CreateChildren(RControl& parent, const RXmlItem& element, bool addToLayout);
    /// The value of the kind that the attribute "type" names, which is required; null for an unknown kind.
    static std::unique_ptr<RValue> CreateValue(const RXmlItem& element);
    /// The elements "item" within the element "items", for controls that list things.
    static std::vector<const RXmlItem*> GetItems(const RXmlItem& element);
    /// For the controls of layers above the toolkit, which it cannot know. A name is taken only once.
    static void Register(const char* element, Creator creator);

    /// The creator of a class whose constructor needs no more than these arguments behind parent and name.
    template <class T, auto... arguments>
    static RControl& Control(RControl& parent) {
        return parent.Add<T>(RString(), arguments...);
    }
};
