#pragma once
#include <algorithm>

#include "values/value_number.h"

/// How a unit's values move. A step of 0 leaves a thousandth of the range.
struct RUnitMotion {
    double step = 0, maximumStep = 0;
    bool fitsRange = true;  // a step is at most a hundredth of the range
    RScale scale = RScale::Linear;

    template <class T>
    void ApplyTo(RValueNumber<T>& value) const {
        value.scale = scale;
        if (step == 0) return;
        value.step = step;
        value.maximumStep = maximumStep;
        const double hundredth = (value.maximum - value.minimum) * 0.01;
        if (!fitsRange || step <= hundredth) return;
        value.step = hundredth;
        value.maximumStep = hundredth * 10;
    }
};

/// A number that shows itself in a unit.
template <class T, const RUnit& unit, RUnitMotion motion = {}>
class RValueUnit : public RValueNumber<T> {
public:
    RValueUnit(RValueRef<T> variable, T minimum, T maximum)
        : RValueNumber<T>(std::move(variable), minimum, maximum, &unit) {
        motion.ApplyTo(*this);
    }
};

using RValuePercents = RValueUnit<double, kPercentsFrom01>;
using RValuePercentsF = RValueUnit<float, kPercentsFrom01>;
using RValueDegreesFrom01 = RValueUnit<double, kDegreesFrom01>;
using RValueFrequency = RValueUnit<double, kFrequency, RUnitMotion{1, 100, true, RScale::Logarithmic}>;
using RValueFrequencyLinear = RValueUnit<double, kFrequency>;
using RValueFrequencyLog = RValueUnit<double, kFrequencyLog>;
using RValueVolume = RValueUnit<double, kVolume, RUnitMotion{0.0004, 0.1}>;
using RValueTimeMS = RValueUnit<double, kMilliseconds, RUnitMotion{0.001, 0.01, false}>;
using RValuePan = RValueUnit<double, kPan, RUnitMotion{0.01, 0.1}>;
using RValueMIDINote = RValueUnit<int, kNote>;
using RValueSignalGeneratorShape = RValueUnit<double, kShapeMix>;

/// The factor by which a pitch changes.
class RValuePitch : public RValueNumber<double> {
public:
    RValuePitch(RValueRef<double> variable, double minimum, double maximum)
        : RValueNumber(std::move(variable), minimum, maximum) {
        format = "{0;+.02}";
        RUnitMotion{0.1, 1}.ApplyTo(*this);
    }
};

/// The width of an equalizer band, 0 to 1, shown as its Q.
class RValueQ : public RValueNumber<double> {
public:
    explicit RValueQ(RValueRef<double> variable) : RValueNumber(std::move(variable), 0, 1, &kFilterQ) {
        standard = 0.8746168546108518;  // a Q of 0.71
    }
};

/// A number that keeps to a grid.
class RValueStepDouble : public RValueNumber<double> {
public:
    RValueStepDouble(RValueRef<double> variable, double minimum, double maximum, double grid = 0.01,
                     const RUnit* unit = nullptr)
        : RValueNumber(std::move(variable), minimum, maximum, unit) {
        this->grid = grid;
        Settle();
        step = std::max(step, grid);  // a smaller one would never leave its place
        maximumStep = step * 10;
    }
};

class RValueStepPercents : public RValueStepDouble {
public:
    RValueStepPercents(RValueRef<double> variable, double minimum, double maximum, double grid = 0.01)
        : RValueStepDouble(std::move(variable), minimum, maximum, grid, &kPercentsFrom01) {}
};
