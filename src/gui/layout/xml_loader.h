#pragma once
#include <memory>

class RControl;
class RString;
class RValue;
class RXmlItem;

/// Builds controls, layouts and values from the elements of a description. Names ignore letter case.
class RXmlLoader {
public:
    /// Makes a control without a name as a child of `parent`.
    using Creator = RControl* (*)(RControl* parent);

    /// One control or layout for each sub-item of a known name; the others are left to `parent` to read. With
    /// `addToLayout` the controls join its newest layout. A failure takes back all that the call has made.
    static void CreateChildren(RControl& parent, const RXmlItem& element, bool addToLayout);
    /// The value of the kind that the attribute "type" names, which is required; null for an unknown kind.
    static std::unique_ptr<RValue> CreateValue(const RXmlItem& element);
    /// For the controls of layers above the toolkit, which it cannot know. A name is taken only once.
    static void Register(const char* element, Creator creator);
};
