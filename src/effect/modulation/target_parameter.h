#pragma once
#include <array>

#include "dsp/envelopes/envelope_computer.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameter_info.h"
#include "values/effect_enums.h"

/// Where a modulation from -1 to 1 puts a parameter. All other numbers are positions of that parameter.
double MapModulationValue(double modulation, double value, double maxValue, double range, RRangeMode mode,
                          bool invert);
/// As a number, always.
void StoreRangeMode(const RXmlContext& xml, RAtomicValue<RRangeMode>& setting, RRangeMode missing);

/// What makes a target, besides its automated range.
struct RTargetSettings {
    static constexpr int kMaxBanks = 32;

    RAtomicValue<int> parameterIndex = 0;
    RString parameterName;  // finds the parameter again when the list of parameters is another one
    RAtomicValue<RRangeMode> rangeMode = RRangeMode::UpAndDown;
    RAtomicValue<bool> enabled = true, invert = false, useFirstRange = false, shapeEnabled = false;
    RControlPointList shape;  // bends the control value
    REnvelopeComputer curve;  // the shape as it is heard

    RAtomicValue<double> valueBackup = -1;  // before a modulator took over; -1 for none

    /// Of a multiparameter. The place behind the last bank is read with a weight of 0.
    std::array<RAtomicValue<float>, kMaxBanks + 1> bankValues;
    RAtomicValue<bool> interpolate = true;

    /// What learning has seen so far; -1 for nothing.
    double learnedMinimum = -1, learnedMaximum = -1;
    bool isPlaceholder = false;  // stays after learning only when it was moved
};

/// A parameter that a modulator or a multiparameter moves, and over which range.
///
/// Numbers and switches may change while others read them. Name and shape belong to the list that holds the
/// target, and change only with its locks.
class RTargetParameter : public RTargetSettings {
public:
    /// What hosts can automate. For the mode "Interval", value and maximum are the ends; for the others the
    /// value is the centre or an end, and the range says how far it goes.
    enum Record { Value, MaxValue, Range, kRecords };

    RTargetParameter();
    RTargetParameter(const RTargetParameter&) = delete;
    /// Takes over the settings. The records stay what they are to hosts.
    RTargetParameter& operator=(const RTargetParameter& other);

    /// The parameter's position for a control value from 0 to 1. `first` lends its range when this target
    /// wants it.
    double Map(double control, const RTargetParameter& first) const;
    /// The same from the stored banks, over which the control value moves.
    double MapBanks(double control, int bankCount) const;
    /// Makes changes of the shape heard.
    void UpdateShape() { curve.BuildItems(shape); }

    void AssignParameter(const RAudioPlugin& plugin, int index);
    /// One that moves nothing else; -1 when there is none.
    static int PickRandomParameter(RAudioPlugin& plugin);

    void Store(const RXmlContext& xml, RAudioPlugin& plugin);
    void StoreWithBackup(const RXmlContext& xml, RAudioPlugin& plugin);
    void StoreWithInterpolate(const RXmlContext& xml, RAudioPlugin& plugin, int bankCount);

    std::array<RPluginParameterInfo, kRecords> records;
};
