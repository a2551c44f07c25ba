#pragma once
#include "dsp/shapes/signal_generator.h"
#include "plugin/parameters/special_parameter.h"

/// One part of a signal generator's settings. A generator's adapters share its name.
class ParameterSignalGenerator : public ParameterSpecial {
public:
    enum Part { Main, StepLevels, StepTypes, Transformations, ShapeHarmonics, Harmonics };

    ParameterSignalGenerator(RSignalGenerator& generator, Part part);
    void Randomize(double amount) override;

protected:
    bool Apply(int index) override;

private:
    void RandomizeMain(double amount);

    RSignalGenerator& generator;
    const Part part;
};
