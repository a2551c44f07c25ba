#pragma once
#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "core/atomic_value.h"
#include "core/name_table.h"
#include "core/object.h"
#include "core/string.h"
#include "values/range.h"
#include "values/units.h"
#include "xml/xml_context.h"

class ParameterMainBase;
class RBitmap;

enum class RParameterKind {
    None = 0,
    Continuous = 1,
    Integer = 2,
    Enumeration = 3,
    Switch = 4,
    Group = 5,   // heads the records up to the next group and may switch them
    Action = 6,  // a button of the editor
    Text = 7,
};

/// The presets of a group of parameters, or of one modulation object.
class RGroupPresets : public RObject {
public:
    virtual void RandomizePreset() = 0;
};

/// Everything there is to know about one parameter: host, editor, storage and sound all read this record.
/// The numbers may be read while another thread changes them; everything else stays as it was built.
class RPluginParameterInfo {
public:
    using Taper = RScale;

    void SetFloat(const RString& name, const RString& key, const RString& help, double minimum,
                  double maximum, double standard, const RString& format = {});
    void SetFloat(const RString& name, const RString& key, const RString& help, double minimum,
                  double maximum, double standard, const RUnit& unit);
    void SetInt(const RString& name, const RString& key, const RString& help, int minimum, int maximum,
                int standard);
    void SetEnum(const RString& name, const RString& key, const RString& help, RNameTable names,
                 int standard);
    void SetSwitch(const RString& name, const RString& key, const RString& help, bool standard);
    /// A group header; `flag` may be null. `newColumn` is for the editor.
    void SetBool(const RString& name, const RString& help, bool newColumn, const RString& key,
                 RAtomicValue<bool>* flag);

    /// Limits the value to the range.
    void ClampDefault();
    /// Takes over kind, name, key, texts and value of another record, but not its range.
    void CopyFrom(const RPluginParameterInfo& source);
    /// The value that sounds: during a block it may glide towards the one that the host sees.
    double GetSoundingValue() const { return interpolating ? alternativeValue : value; }
    int GetIndex() const { return static_cast<int>(value.Get()); }
    bool IsOn() const { return flag ? flag->Get() : value != 0; }

    // What hosts and controls see of a value (parameter_text.cpp).
    /// The value at a position from 0 to 1.
    double ValueAt(double position) const;
    double PositionOf(double value) const;
    RString GetText(double value) const;
    /// Understands what `GetText` writes. Nothing for a text that must leave the value alone.
    std::optional<double> ReadText(const RString& text) const;

    /// In group mode the key loses its trailing number, so that one filter's settings fit the other.
    void ReadWriteXML(const RXmlContext& xml, bool groupMode);
    /// Moves the value by up to `amount` of its range, or anywhere when that is 1. Changes nothing unless the
    /// record is randomizable or `forced` is set.
    void Randomize(double amount, bool forced = false);

    RParameterKind kind = RParameterKind::None;
    RString name, key, help;
    RString group, subGroup;  // path in front of the name in the host's list
    // How the value is shown and read back. Without them the format says how, or the names of an enumeration.
    std::function<RString(double value)> show;
    std::function<std::optional<double>(const RString& text)> read;
    RString format;
    int orderKey = 0;  // smaller ones come first in the host's list

    // The index of an enumeration and the 0 or 1 of a switch are values like any other.
    double minimum = 0, maximum = 1;
    RAtomicValue<double> standard = 0.0;
    Taper taper = Taper::Linear;
    RAtomicValue<double> value = 0.0;
    RAtomicValue<double> alternativeValue = 0.0;  // takes every change while `interpolating`
    RAtomicValue<double> previousValue = 0.0;     // of the block before, for ramps
    RNameTable names;                             // of an enumeration
    RAtomicValue<bool>* flag = nullptr;           // what a group switches
    RString text;                                 // of a text parameter
    std::function<void(int index)> action;        // of an action

    bool automatable = true;
    bool interpolated = false;  // glides within a block
    RAtomicValue<bool> interpolating = false;
    bool fullUpdate = true;  // a change needs the effect's `Update`
    bool randomizable = true;
    bool wholeNumber = false;           // chance gives a continuous value no fraction
    bool outsidePanel = false;          // belongs to no group, nor do those after it
    bool outputGain = false;            // what automatic gain corrects
    RAtomicValue<bool> enabled = true;  // has a meaning with the current settings

    /// For the editor; the arrays have an entry for each of its three layouts.
    struct Layout {
        bool bold = false, hidden = false;
        bool mainPanel = true, advanced = false;
        bool framed = true, collapsible = false;  // of a group
        bool button = false, inCaption = false;   // of a switch
        bool switcher = false;                    // of an integer
        bool selector = false;                    // of an enumeration
        std::array<bool, 3> newColumn{};          // a group stands beside the one before
        std::array<int, 3> columns{};             // starts a grid with so many parameters in a line
        std::array<int, 3> shift{};               // moves by so many places in the panel
        const RBitmap* icon = nullptr;            // of a group
    } layout;

    std::shared_ptr<RGroupPresets> presets;  // of a group
    ParameterMainBase* adapter = nullptr;    // shows the record to the host, if that knows it
};
