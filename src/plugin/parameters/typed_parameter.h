/*
 * Joins a parameter record to the host's interface: positions become values through the record,
 * and values go back as positions or text. A record with a flag keeps its value there; otherwise a
 * set value goes to alternativeValue while the record interpolates, and to value at other times.
 */
#pragma once
#include "plugin/parameters/parameter_base.h"

/// The host's view of one parameter record, whatever its kind. `Base` is `ParameterBase` or
/// `ParameterBaseCustom`, which differ in whom they tell about a change.
template <class Base>
class ParameterT : public Base {
public:
    using Base::record;

    void SetParameter(int, double position, bool silent) override {
        const double value = record->ValueAt(position);
        if (record->flag)
            *record->flag = value != 0;
        else if (record->interpolating)
            record->alternativeValue = value;
        else
            record->value = value;
        this->Changed(silent);
    }
    double GetParameter(int) const override { return record->PositionOf(GetValue()); }
    RString GetParameterValueName(int) const override { return record->GetText(GetValue()); }
    RString GetParameterValueNameFrom01(int, double position) const override {
        return record->GetText(record->ValueAt(position));
    }
    double ParseParameterValueName(int, const RString& text) const override {
        // Unreadable text gives the present position.
        return record->PositionOf(record->ReadText(text).value_or(GetValue()));
    }
    int GetParameterType(int) const override {
        // Kinds numbered above Switch are reported as Switch.
        return std::min(static_cast<int>(record->kind), static_cast<int>(RParameterKind::Switch));
    }

    bool IsInterpolated(int) const override { return record->interpolated; }
    void SetInterpolating(int, bool on) override {
        // Both values start equal, so interpolation has nowhere to go until a new value is set.
        record->alternativeValue = record->value;
        record->interpolating = on;
    }

private:
    // Without a flag the host reads value, even while set values go to alternativeValue.
    double GetValue() const { return record->flag ? record->flag->Get() : record->value.Get(); }
};
