/*
 * Offers a signal generator's settings to the host as lists of fields, one list for each part.
 * MakeFields fills a list with pointers into the generator's own settings, so the generator must
 * outlive its adapters. A change from the host goes through ParameterSpecial, which writes the
 * field and calls Apply to request an update; Randomize takes the processing lock and updates the
 * generator itself.
 */
#include "plugin/parameters/signal_generator_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"

namespace {
constexpr RRange signedRange{-1, 1};
// The top of the continuous "Shape" field, as shapes count from 0.
constexpr double lastShape = RShapeTables::kShapeCount - 1;

/// Some types share a name; reading it gives the first of them.
constexpr RUnit stepType = {
    [](double type) { return kStepTypeNames.NameOf(static_cast<int>(type)); },
    [](const RString& text) -> std::optional<double> {
        // Text that names no type is read as the type's number.
        const int type = kStepTypeNames.Find(text, -1);
        return type < 0 ? text.ToInteger() : type;
    },
};

RString Numbered(const char* name, int index) {
    return name + RString::FromInteger(index + 1);
}

// A field's place in its list is its parameter index, so inserting or moving one would shift
// others.
std::vector<RSpecialField> MakeFields(RShapeSettings& s, ParameterSignalGenerator::Part part) {
    std::vector<RSpecialField> fields;
    switch (part) {
        case ParameterSignalGenerator::Main:
            return {{"Shape", &s.shape, {0, lastShape}, &kShapeMix},
                    {"Custom morph", &s.envelopeDepth, {}},
                    {"Step sequencer", &s.steps.depth, {}},
                    {"Smoothness", &s.smoothness, {}}};
        case ParameterSignalGenerator::StepLevels:
            for (int i = 0; i < RShapeSettings::Steps::kCapacity; i++)
                fields.push_back({Numbered("Value ", i), &s.steps.levels[i], signedRange});
            return fields;
        // With 8 types the range would run from 0 to 8; position 1 gives 8, which
        // RSpecialField::At lowers to 7, the last type.
        case ParameterSignalGenerator::StepTypes:
            // The host's range has a place more than there are types; stored automation counts on it.
            for (int i = 0; i < RShapeSettings::Steps::kCapacity; i++)
                fields.push_back({Numbered("Shape ", i),
                                  &s.steps.types[i],
                                  {0, RShapeTables::kStepTypeCount},
                                  &stepType,
                                  RShapeTables::kStepTypeCount});
            return fields;
        case ParameterSignalGenerator::Transformations:
            return {{"Phase", &s.operations.phase, signedRange},
                    {"Skew", &s.operations.skew, signedRange},
                    {"Full skew", &s.operations.fullSkew, signedRange},
                    {"Halve", &s.operations.halve, signedRange}};
        case ParameterSignalGenerator::ShapeHarmonics:
            // Levels and phases alternate: harmonic i has its level at index 2 * i and its phase
            // right behind.
            for (int i = 0; i < RShapeSettings::Operations::kHarmonics; i++) {
                fields.push_back({Numbered("Level ", i), &s.operations.harmonics[i], signedRange});
                fields.push_back({Numbered("Phase ", i), &s.operations.harmonicPhases[i], {}});
            }
            return fields;
        case ParameterSignalGenerator::Harmonics:
            // The number of these fields must agree with kGeneratorFields, by which Apply tells
            // them from the levels and phases behind them.
            fields = {{"Generator - Harmonicity", &s.harmonics.harmonicity, signedRange},
                      {"Generator - Slope", &s.harmonics.slope, signedRange},
                      {"Generator - Fullness", &s.harmonics.fullness, {}},
                      {"Generator - Fundamental minimum", &s.harmonics.fundamentalMinimum, {}},
                      {"Generator - Sample ratio", &s.harmonics.sampleRatio, {}},
                      {"Post-processor - Sharpen", &s.harmonics.sharpen, signedRange},
                      {"Post-processor - Noise", &s.harmonics.noise, {}},
                      {"Post-processor - Clean", &s.harmonics.clean, {}},
                      {"Post-processor - Compress", &s.harmonics.compress, {}},
                      {"Post-processor - Harmonize", &s.harmonics.harmonize, {}}};
            // Level i has index 10 + 2 * i: "Harmonics - Level 3" is i = 2 and stands at 14, its
            // phase at 15.
            for (int i = 0; i < 64; i++) {
                fields.push_back({Numbered("Harmonics - Level ", i), &s.harmonics.magnitudes[i], {}});
                fields.push_back({Numbered("Harmonics - Phase ", i), &s.harmonics.phases[i], {}});
            }
            return fields;
    }
    return fields;
}

// Indexed by Part, so the order must follow the enumeration. Both step parts share a name; their
// fields, "Value" and "Shape", tell them apart.
constexpr const char* partNames[] = {
    "", "Step sequencer", "Step sequencer", "Transformations", "Shape harmonics", ""};
}  // namespace

ParameterSignalGenerator::ParameterSignalGenerator(RSignalGenerator& generator, Part part)
    : ParameterSpecial(MakeFields(generator.settings, part), partNames[part]),
      generator(generator),
      part(part) {}

RAudioPlugin::AutomationAdapter* ParameterSignalGenerator::Find(const RAudioPlugin& plugin,
                                                                const RSignalGenerator& generator,
                                                                Part part) {
    return plugin.FindAutomationAdapter([&](const AutomationAdapter& adapter) {
        const auto* own = dynamic_cast<const ParameterSignalGenerator*>(&adapter);
        // The address identifies the generator, so another one with equal settings does not match.
        return own && &own->generator == &generator && own->part == part;
    });
}

bool ParameterSignalGenerator::Apply(int index) {
    // Passes true only for a field from which the levels and phases are generated; a change to a
    // level or phase itself passes false.
    generator.RequestUpdate(part == Harmonics && index < kGeneratorFields);
    return true;
}

void ParameterSignalGenerator::Randomize(double amount) {
    if (part == StepLevels || part == StepTypes || part == ShapeHarmonics) return;
    const RLocker processing(plugin->processingLock);
    if (part == Main) RandomizeMain(amount);
    if (part == Harmonics) {
        generator.settings.harmonics.Randomize(amount);
        generator.AnalyzeSamplePitch();
    }
    // One update after all the writes, with the lock still held, as the callbacks that Changed
    // calls count on it.
    generator.Update();
    Changed(false);
}

// The lambda shifts a position by at most amount * share either way: 0.5 with an amount of 0.4 and
// a share of 0.25 ends between 0.4 and 0.6. From an amount of 1 on, steps.depth is drawn anew as a
// 20th power, where 0.9 gives about 0.12.
void ParameterSignalGenerator::RandomizeMain(double amount) {
    const auto move = [amount](double position, double share) {
        return std::clamp(position + (RRandom::NextUnit() - 0.5) * 2 * amount * share, 0.0, 1.0);
    };
    RShapeSettings& settings = generator.settings;
    // The move works on positions from 0 to 1, so the shape is scaled down for it and back up.
    WriteWhole(settings.shape, move(settings.shape / lastShape, 1) * lastShape);
    // Drawn anew however small the amount is.
    WriteWhole(settings.envelopeDepth, RRandom::NextUnit());
    // Most shapes are better off with few steps.
    WriteWhole(settings.steps.depth,
               amount < 1 ? move(settings.steps.depth, 0.25) : std::pow(RRandom::NextUnit(), 20));
}
