/*
 * Carries host positions into the fields of a modulation object and back. SetParameter writes the
 * value, lets Apply make it count and then, unless Apply declines, has Changed tell the effect,
 * the editor and the callbacks.
 */
#include "plugin/parameters/special_parameter.h"

#include <algorithm>
#include <cmath>

#include "plugin/effects/effect_interface.h"

double RSpecialField::At(double position) const {
    const double value = range.At(position);
    // Rounds to a whole number below choices, as a range may reach further than the choices do.
    return choices ? std::min(std::floor(value + 0.5), choices - 1.0) : value;
}

ParameterSpecial::ParameterSpecial(std::vector<RSpecialField> fields, const RString& part)
    : AutomationAdapter(static_cast<int>(fields.size())), fields(std::move(fields)), part(part) {}

void ParameterSpecial::SetParameter(int index, double position, bool silent) {
    if (!Exists(index)) return;
    Write(index, fields[index].At(position));
    if (Apply(index)) Changed(silent);
}

double ParameterSpecial::GetParameter(int index) const {
    return Exists(index) ? fields[index].range.PositionOf(Read(index)) : 0;
}

RString ParameterSpecial::GetParameterValueName(int index) const {
    return Exists(index) ? fields[index].unit->show(Read(index)) : RString();
}

RString ParameterSpecial::GetParameterValueNameFrom01(int index, double position) const {
    return fields[index].unit->show(fields[index].At(position));
}

double ParameterSpecial::ParseParameterValueName(int index, const RString& text) const {
    const std::optional<double> value = fields[index].unit->read(text);
    // Text that the unit cannot read gives the present position.
    return value ? fields[index].range.PositionOf(*value) : GetParameter(index);
}

double ParameterSpecial::Read(int index) const {
    return std::visit([](auto* variable) -> double { return ReadWhole(*variable); }, fields[index].variable);
}

void ParameterSpecial::Write(int index, double value) {
    // The cast cuts off decimals for an int8_t, so At has to round before.
    std::visit([value]<class T>(T* variable) { WriteWhole(*variable, static_cast<T>(value)); },
               fields[index].variable);
}

void ParameterSpecial::Changed(bool silent) {
    constexpr int severalParameters = -1;
    if (effect) effect->ParameterChanged(severalParameters);
    // Silent spares only the editor; the effect and the callbacks are told regardless.
    if (!silent) plugin->NeedUpdateEditor(*this);
    for (const auto& callback : callbacks) callback();
}
