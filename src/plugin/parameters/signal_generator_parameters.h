#pragma once
#include "dsp/shapes/signal_generator.h"
#include "plugin/parameters/special_parameter.h"

/// One part of a signal generator's settings. A generator's adapters share its name.
class ParameterSignalGenerator : public ParameterSpecial {
public:
    enum Part { Main, StepLevels, StepTypes, Transformations, ShapeHarmonics, Harmonics };
    /// Of the part `Harmonics`: the settings in front of the levels and phases that they generate.
    static constexpr int kGeneratorFields = 10;

    ParameterSignalGenerator(RSignalGenerator& generator, Part part);
    /// Null when hosts do not see that part of the generator.
    static AutomationAdapter* Find(const RAudioPlugin& plugin, const RSignalGenerator& generator, Part part);
    void Randomize(double amount) override;

protected:
    bool Apply(int index) override;

private:
    void RandomizeMain(double amount);

    RSignalGenerator& generator;
    const Part part;
};
