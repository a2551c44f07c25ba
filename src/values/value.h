#pragma once
#include <functional>

#include "core/char_filter.h"
#include "core/object.h"
#include "core/string.h"
#include "core/weak_ptr.h"
#include "values/value_ref.h"
#include "xml/xml_item.h"

/// A setting as controls, control descriptions and stored files see it, whatever its kind: with a range, a
/// default, a text and a position from 0 to 1. Takes no lock; its owner serialises access.
class RValue : public RObject, public RWatched {
public:
    RValue() = default;
    RValue(const RValue&) = delete;
    RValue& operator=(const RValue&) = delete;

    // Storage, as one attribute of the storage name. A missing one restores the default.
    virtual RString ToString() const = 0;
    virtual void FromString(const RString& text) = 0;
    virtual void SaveToXml(RXmlItem& item) const { item.SetAttribute(storageName, ToString()); }
    virtual void LoadFromXml(const RXmlItem& item);
    /// Takes over what an element of a control description says about range, default and steps.
    virtual void ReadDescription(const RXmlItem& item);

    // Display.
    RString GetText() const { return textConvertor ? textConvertor({}) : FormatValue(); }
    bool SetFromText(const RString& text);
    /// The kind's own text and reading, without the convertor.
    virtual RString FormatValue() const = 0;
    virtual bool Parse(const RString& text) = 0;
    /// What may be typed into a text entry for this value.
    virtual const RCharFilter& GetValueType() const { return RCharFilter::AllFilter; }
    /// The texts of other positions; the value stays as it is.
    virtual RString GetContentAt(double position) const = 0;
    RString GetContentForIndex(int index) const { return GetContentAt(PositionOf(index)); }

    // Changes. They tell whether the value is another one now, and leave it within its range.
    virtual bool SetDefault() = 0;
    virtual bool SetNormalized(double position) = 0;
    bool SetIndex(int index) { return SetNormalized(PositionOf(index)); }
    /// Each unit of acceleration doubles the step.
    virtual bool Increment(int steps, int acceleration) = 0;
    virtual bool StepBy(int steps) = 0;
    virtual void Clamp() = 0;

    virtual double GetNormalized() const = 0;
    /// The nearest of the values to choose from.
    int GetIndex() const;
    /// How many values there are to choose from, 0 for a continuous one.
    virtual int GetStepCount() const { return 0; }
    /// Of a menu that offers them; 0 leaves it to the menu.
    virtual int GetMenuColumnCount() const { return 0; }
    /// False while the thing it belongs to is gone. Controls then show nothing and edit nothing.
    virtual bool IsPresent() const { return true; }
    /// See `RValueRef`.
    virtual bool IsGuarded() const { return false; }

    RString storageName = "value";
    /// Takes the place of the value's own text: with an empty text it returns what to show, otherwise it
    /// reads the text into the value.
    std::function<RString(const RString& text)> textConvertor;

private:
    double PositionOf(int index) const;
};
