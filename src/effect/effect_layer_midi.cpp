/*
 * Passes incoming notes and controller moves first to the base class and then to the assignments.
 * Each handler runs in a guard, so that a failure in one event does not reach the caller.
 * SendAutomation belongs to the other direction: it reports a moved parameter and then lets
 * modulation learn from it.
 */
#include "effect/effect_layer.h"

using Layer = RAudioEffectPluginToAudioPluginAdapter;

void Layer::ProcessNote(const RMIDINoteEvent& event) {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::ProcessNote", [&] {
        RAudioPlugin::ProcessNote(event);
        assignments.ProcessNote(event);
    });
}

void Layer::ProcessAftertouch(int delta, double time, uint8_t channel, uint8_t note, double pressure) {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch", [&] {
        RAudioPlugin::ProcessAftertouch(delta, time, channel, note, pressure);
        // Aftertouch is treated as one more controller of the channel. The note is not passed on,
        // so all notes of a channel act alike here.
        assignments.ProcessController(channel, RController::Aftertouch, pressure);
    });
}

void Layer::ProcessPitchBend(int delta, double time, uint8_t channel, double bend) {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend", [&] {
        RAudioPlugin::ProcessPitchBend(delta, time, channel, bend);
        assignments.ProcessPitchBend(channel, bend);
    });
}

bool Layer::ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller, double value) {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController", [&] {
        RAudioPlugin::ProcessMIDIController(delta, time, channel, controller, value);
        assignments.ProcessController(channel, controller, value);
    });
    // The answer is the same whether or not anything is assigned to the controller.
    return true;
}

void Layer::SendAutomation(int index, double value) {
    RAudioPlugin::SendAutomation(index, value);
    modulation.LearnParameterChange(index, value);
}
