/*
 * Builds parameter records, stores their values in XML and randomizes them. The setters all go
 * through the first SetFloat, which fills in texts, range and values, and then adjust what differs
 * for their kind. That kind later decides how storage and chance treat the record: most kinds work
 * on the value, a group on the flag it points to, and a text on its string.
 */
#include "plugin/parameters/parameter_info.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"

namespace {

// Halves go up for negative numbers too: 2.5 becomes 3 and -2.5 becomes -2, where std::round would
// give -3.
double RoundHalfUp(double value) {
    return std::floor(value + 0.5);
}

// In group mode trailing digits and blanks go, so the key "Cutoff 2" gives "parameterCutoff",
// while a digit in the middle stays. The fixed prefix ends in a letter, so the result is never
// empty.
RString GetAttributeName(const RString& key, bool groupMode) {
    RString name = "parameter" + key;
    if (!groupMode) return name;
    int length = name.Length();
    while (length > 0 && (name[length - 1] <= u' ' || (name[length - 1] >= u'0' && name[length - 1] <= u'9')))
        length--;
    return name.Mid(0, length);
}

}  // namespace

// --- Building ---

void RPluginParameterInfo::SetFloat(const RString& newName, const RString& newKey, const RString& newHelp,
                                    double newMinimum, double newMaximum, double newStandard,
                                    const RString& newFormat) {
    kind = RParameterKind::Continuous;
    name = newName, key = newKey, help = newHelp, format = newFormat;
    minimum = newMinimum, maximum = newMaximum, standard = newStandard;
    // Both start alike, so that a first ramp has no distance to cover.
    value = previousValue = standard;
}

void RPluginParameterInfo::SetFloat(const RString& newName, const RString& newKey, const RString& newHelp,
                                    double newMinimum, double newMaximum, double newStandard,
                                    const RUnit& unit) {
    SetFloat(newName, newKey, newHelp, newMinimum, newMaximum, newStandard);
    show = unit.show, read = unit.read;
}

void RPluginParameterInfo::SetInt(const RString& newName, const RString& newKey, const RString& newHelp,
                                  int newMinimum, int newMaximum, int newStandard) {
    SetFloat(newName, newKey, newHelp, newMinimum, newMaximum, newStandard);
    // Must follow SetFloat, which sets the kind to Continuous.
    kind = RParameterKind::Integer;
}

void RPluginParameterInfo::SetEnum(const RString& newName, const RString& newKey, const RString& newHelp,
                                   RNameTable newNames, int newStandard) {
    SetFloat(newName, newKey, newHelp, 0, newNames.Count() - 1, newStandard);
    kind = RParameterKind::Enumeration;
    names = newNames;
}

void RPluginParameterInfo::SetSwitch(const RString& newName, const RString& newKey, const RString& newHelp,
                                     bool newStandard) {
    SetFloat(newName, newKey, newHelp, 0, 1, newStandard);
    kind = RParameterKind::Switch;
}

void RPluginParameterInfo::SetBool(const RString& newName, const RString& newHelp, bool newColumn,
                                   const RString& newKey, RAtomicValue<bool>* newFlag) {
    // The standard is the flag's state at this moment, or off without a flag; ReadWriteXML later
    // passes it on as the default.
    SetFloat(newName, newKey, newHelp, 0, 1, newFlag && *newFlag);
    kind = RParameterKind::Group;
    flag = newFlag;
    layout.newColumn.fill(newColumn);
    layout.columns = {1, 2, 2};
    presets.reset();
}

void RPluginParameterInfo::ClampDefault() {
    // An enumeration without names has a maximum of -1, and std::clamp is undefined when the upper
    // limit lies below the lower. The value then becomes 0.
    value = std::clamp<double>(value, minimum, std::max(minimum, maximum));
}

void RPluginParameterInfo::CopyFrom(const RPluginParameterInfo& source) {
    kind = source.kind;
    name = source.name, key = source.key, format = source.format, text = source.text;
    show = source.show, read = source.read;
    value = source.value;
    // Copies the state and not the pointer, so each record goes on switching its own flag.
    if (flag && source.flag) *flag = *source.flag;
}

// --- Storage ---

void RPluginParameterInfo::ReadWriteXML(const RXmlContext& xml, bool groupMode) {
    const RString attribute = GetAttributeName(key, groupMode);
    switch (kind) {
        case RParameterKind::Continuous:
            xml.Value(attribute, value, standard.Get(), minimum, maximum);
            break;
        case RParameterKind::Enumeration:
            // By name, so that the order of the items may change. Older files hold the index.
            if (xml.IsSaving() || xml.GetItem().HasAttribute(attribute + "Enum")) {
                value.Edit([&](double& plain) {
                    int index = static_cast<int>(plain);
                    xml.Name(attribute + "Enum", index, names, static_cast<int>(standard));
                    plain = index;
                });
                break;
            }
            // Reached only when loading an item without the Enum attribute; the index is then read
            // under the plain name, with 0 and the last index as limits.
            [[fallthrough]];
        case RParameterKind::Integer:
        case RParameterKind::Switch:
            value.Edit([&](double& plain) {
                int whole = static_cast<int>(plain);
                xml.Value(attribute, whole, static_cast<int>(standard), static_cast<int>(minimum),
                          static_cast<int>(maximum));
                plain = whole;
            });
            break;
        case RParameterKind::Group:
            if (flag) xml.Value(attribute, *flag, standard != 0);
            break;
        case RParameterKind::Text:
            xml.Value(attribute, text, {});
            break;
        case RParameterKind::None:
        case RParameterKind::Action:
            break;
    }
}

// --- Chance ---

void RPluginParameterInfo::Randomize(double amount, bool forced) {
    if (!randomizable && !forced) return;
    // Doubles next to 1 lie about 1e-16 apart, so this is true for exactly 1 only.
    const bool anywhere = std::abs(amount - 1) < 1e-50;
    const double range = maximum - minimum;
    switch (kind) {
        case RParameterKind::Continuous: {
            // Polymorph filters tell as many values apart as can be drawn. One just on the border of two
            // would be the other one after a song has rounded it.
            double position = RRandom::NextUnit() + 0.4142 / 32767;
            // The shift is made in position, not in value: from 0.4 with an amount of 0.1, a
            // position of 0.9 leads to 0.4 + 0.18 - 0.1 = 0.48. The result may leave 0 to 1, which
            // ClampDefault corrects below.
            if (!anywhere) position = PositionOf(value) + position * 2 * amount - amount;
            value = wholeNumber ? RoundHalfUp(ValueAt(position)) : ValueAt(position);
            ClampDefault();
            // Otherwise a ramp would start from the value before the draw.
            previousValue = value;
            break;
        }
        case RParameterKind::Integer:
        case RParameterKind::Enumeration: {
            const bool isList = kind == RParameterKind::Enumeration;
            // A list counts its items, not its range: four names give a spread of 4, so that
            // truncating a draw of 0.9 reaches index 3.
            const double spread = (isList ? names.Count() : range) * amount;
            const double draw = RRandom::NextUnit();
            // An integer with a range of 10 and an amount of 0.2 has a spread of 2; a draw of 0.9
            // gives 3.6 - 2 = 1.6 and moves it up by 2.
            if (!anywhere)
                value = value + RoundHalfUp(draw * 2 * spread - spread);
            else
                value = isList ? std::trunc(draw * spread) : RoundHalfUp(draw * spread + minimum);
            ClampDefault();
            break;
        }
        case RParameterKind::Switch:
            // Two states allow no small move, so a lower amount leaves the switch alone.
            if (amount >= 0.5) value = RRandom::NextBit();
            break;
        case RParameterKind::Group:
            if (flag && amount >= 0.5) *flag = RRandom::NextBit();
            break;
        default:
            break;
    }
}
