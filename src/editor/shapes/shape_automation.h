#pragma once
#include <array>
#include <vector>

#include "core/event.h"
#include "plugin/parameters/signal_generator_parameters.h"

class REditor;
class RSignalGeneratorEditor;

/// Sends what is done in a shape editor to the host, as far as the generator has parameters.
class RShapeAutomation final : public REventTarget {
public:
    RShapeAutomation(RSignalGeneratorEditor& shapeEditor, REditor& editor);

    /// After an edit that may have changed anything, such as a preset: sends what the host does not know.
    void SendChanges();
    /// The same for the steps alone, unless the edit was one step that was drawn, and so is sent.
    void SendStepChanges();

private:
    using Part = ParameterSignalGenerator::Part;
    struct Parameters {
        RAudioPlugin::AutomationAdapter* adapter = nullptr;
        std::vector<double> known;  // to the host
    };

    /// Those of them that the part has.
    void Send(Part part, int first, int count = 1);
    void SendChanges(Part part);
    static void Remember(Parameters& parameters);

    std::array<Parameters, Part::Harmonics + 1> parts;
    bool wasStepDrawn = false;
};
