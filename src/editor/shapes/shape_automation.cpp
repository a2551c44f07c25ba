/*
 * Keeps, for each part of the generator, the parameter values last exchanged with the host, and
 * reports edits against them. Editor events name what was edited and are sent at once through
 * Send. Edits of unknown extent go through SendChanges, which compares. Values that come from
 * replaced settings or from the host are just remembered, so they are not sent back.
 */
#include "editor/shapes/shape_automation.h"

#include "editor/editor.h"
#include "editor/shapes/signal_generator_editor.h"

RShapeAutomation::RShapeAutomation(RSignalGeneratorEditor& shapeEditor, REditor& editor) {
    for (size_t part = 0; part < parts.size(); part++) {
        // A part without an adapter gets an empty list in Remember, so the loops in Send and
        // SendChanges don't run for it and need no null test.
        parts[part].adapter = ParameterSignalGenerator::Find(editor.plugin, shapeEditor.GetGenerator(),
                                                             static_cast<Part>(part));
        Remember(parts[part]);
    }
    editor.OnSettingsReplaced.Connect(this, [this](auto*, auto&) { std::ranges::for_each(parts, Remember); });
    editor.OnParameterChanged.Connect(this, [this](auto*, auto& changed) {
        for (Parameters& part : parts)
            if (part.adapter == changed.item) Remember(part);
    });

    const auto sendFirst = [this](REvent<ROnNotifyParams>& event, Part part, int count) {
        event.Connect(this, [=, this](auto*, auto&) { Send(part, 0, count); });
    };
    sendFirst(shapeEditor.OnMainSettingsChanged, Part::Main, INT_MAX);
    sendFirst(shapeEditor.OnPhaseChanged, Part::Transformations, 1);
    sendFirst(shapeEditor.OnOperationsChanged, Part::Transformations, INT_MAX);
    constexpr int kFirstHarmonic = ParameterSignalGenerator::kGeneratorFields;
    sendFirst(shapeEditor.OnHarmonicsGeneratorChanged, Part::Harmonics, kFirstHarmonic);

    // The parameter is first + item * stride. For item 2 of the added harmonics, the level is 0 +
    // 2 * 2 = 4 and the phase 1 + 2 * 2 = 5.
    const auto sendItem = [this](REvent<ROnItemParams<int>>& event, Part part, int first, int stride) {
        event.Connect(this, [=, this](auto*, auto& edited) { Send(part, first + edited.item * stride); });
    };
    sendItem(shapeEditor.OnStepLevelChanged, Part::StepLevels, 0, 1);
    sendItem(shapeEditor.OnStepTypeChanged, Part::StepTypes, 0, 1);
    shapeEditor.OnStepLevelChanged.Connect(this, [this](auto*, auto&) { wasStepDrawn = true; });
    // Levels and phases take turns.
    sendItem(shapeEditor.OnAddedLevelChanged, Part::ShapeHarmonics, 0, 2);
    sendItem(shapeEditor.OnAddedPhaseChanged, Part::ShapeHarmonics, 1, 2);
    sendItem(shapeEditor.OnMagnitudeChanged, Part::Harmonics, kFirstHarmonic, 2);
    sendItem(shapeEditor.OnHarmonicPhaseChanged, Part::Harmonics, kFirstHarmonic + 1, 2);
}

void RShapeAutomation::Remember(Parameters& parameters) {
    parameters.known.resize(parameters.adapter ? parameters.adapter->count : 0);
    for (int i = 0; i < std::ssize(parameters.known); i++)
        parameters.known[i] = parameters.adapter->GetParameter(i);
}

void RShapeAutomation::Send(Part part, int first, int count) {
    auto& [adapter, known] = parts[part];
    // Counts with i - first, because first + count could overflow when count is INT_MAX, which
    // here means up to the end.
    for (int i = first; i < std::ssize(known) && i - first < count; i++) {
        known[i] = adapter->GetParameter(i);
        // A step is often drawn with the type that it has, and the host is to record that too.
        if (part == Part::StepTypes)
            adapter->SendAutomationValueWithChange(i, known[i]);
        else
            adapter->SendAutomation(i);
    }
}

void RShapeAutomation::SendChanges(Part part) {
    const auto& [adapter, known] = parts[part];
    for (int i = 0; i < std::ssize(known); i++)
        if (adapter->GetParameter(i) != known[i]) Send(part, i);
}

void RShapeAutomation::SendChanges() {
    for (size_t part = 0; part < parts.size(); part++) SendChanges(static_cast<Part>(part));
}

void RShapeAutomation::SendStepChanges() {
    // Reading the flag also clears it, so one drawn step skips one comparison.
    if (std::exchange(wasStepDrawn, false)) return;
    SendChanges(Part::StepLevels);
    SendChanges(Part::StepTypes);
}
