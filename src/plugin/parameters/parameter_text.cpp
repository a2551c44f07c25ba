/*
 * Translates between the host's position from 0 to 1, a parameter's value and its text. The custom
 * functions show and read, where set, replace the rules by kind.
 */
#include <algorithm>
#include <cmath>

#include "core/string_format.h"
#include "plugin/parameters/parameter_info.h"

double RPluginParameterInfo::ValueAt(double position) const {
    const RRange range{minimum, maximum, taper};
    switch (kind) {
        case RParameterKind::Integer:
            return std::floor(range.At(position) + 0.5);
        // With four items and a maximum of 3, positions from 0.5 to below 0.75 give item 2;
        // position 1 gives 4, which the clamp brings back to 3.
        case RParameterKind::Enumeration:
            // Every item gets an equal share of the host's knob.
            return std::clamp(std::floor(position * names.Count()), minimum, maximum);
        case RParameterKind::Switch:
        case RParameterKind::Group:
            return position >= 0.5;
        default:
            return range.At(position);
    }
}

double RPluginParameterInfo::PositionOf(double newValue) const {
    return RRange{minimum, maximum, taper}.PositionOf(newValue);
}

RString RPluginParameterInfo::GetText(double shown) const {
    if (show) return show(shown);
    switch (kind) {
        case RParameterKind::Integer:
            return RStringFormat(format.IsEmpty() ? "{0}" : format) << static_cast<int64_t>(shown);
        case RParameterKind::Enumeration:
            return names.NameOf(static_cast<int>(shown));
        case RParameterKind::Switch:
        case RParameterKind::Group:
            return shown != 0 ? "On" : "Off";
        default:
            return RStringFormat(format.IsEmpty() ? "{0;.6}" : format) << shown;
    }
}

std::optional<double> RPluginParameterInfo::ReadText(const RString& shown) const {
    // Empty text never reaches a custom reader; the caller gets no value and can keep the present
    // one.
    if (read) return shown.IsEmpty() ? std::nullopt : read(shown);
    switch (kind) {
        case RParameterKind::Integer:
            // Cuts towards zero, so "2.9" reads as 2, whereas ValueAt rounds.
            return std::trunc(shown.ToDouble());
        case RParameterKind::Enumeration:
            // An unknown name reads as item 0.
            return names.Find(shown, 0);
        case RParameterKind::Switch:
        case RParameterKind::Group:
            return shown.EqualsNoCase("On") || shown.ToDouble() >= 0.5;
        default:
            return shown.ToDouble();
    }
}
