/*
 * Turns incoming controllers, notes and pitch bends into parameter moves and preset steps. Pitch
 * bend and note velocity are treated as controllers with numbers above 127, so they share the
 * matching and mapping of ordinary ones. Note controllers have a pass of their own, in which a
 * note either sets a parameter by its pitch or works as a switch. Events are also posted to the
 * queue that learning reads. The last note and the last preset value are carried from one event to
 * the next.
 */
#include <cmath>

#include "effect/midi/midi_assignments.h"
#include "effect/modulation/target_parameter.h"
#include "values/formatters.h"

template <class IsMeant>
void RMIDIAssignments::ApplyControllerAssignments(int channel, double value, IsMeant&& isMeant) {
    // This switch stops only the assignments. Learning and preset steps go on without it.
    if (!controllersEnabled) return;
    // Several records may listen to the same event, and all that match move their parameters, in
    // table order. `2 * value - 1` turns 0 to 1 into -1 to 1 for the mapping, so 0.75 becomes 0.5.
    for (const RController& c : controllers)
        if (c.enabled.IsOn() && AcceptsChannel(c.channel, channel) && isMeant(c.controller))
            c.parameter.Move(
                plugin,
                MapModulationValue(2 * value - 1, c.value.GetSoundingValue(), c.maxValue.GetSoundingValue(),
                                   c.range.GetSoundingValue(), c.rangeMode, c.invert.IsOn()));
}

void RMIDIAssignments::ProcessController(int channel, int controller, double value) {
    received.Post(RMIDILearnQueue::Message::Controller, channel, controller);
    ApplyControllerAssignments(channel, value, [&](int wanted) { return wanted == controller; });
    if (!presetController.enabled || presetController.controller != controller ||
        !AcceptsChannel(presetController.channel, channel))
        return;
    // Between the thresholds nothing happens, so a controller that rests near one steps only once.
    constexpr double kDown = 1.0 / 3, kUp = 2.0 / 3;
    // Updated only by the controller that steps through presets, so others don't disturb the
    // comparison. It starts at 0.5, between the thresholds: a first value of 0.7 steps forward,
    // and going on to 0.9 does nothing more, because `before` is then 0.7.
    const double before = std::exchange(lastPresetValue, value);
    if (before >= kDown && value < kDown)
        stepPreset(-1);
    else if (before < kUp && value >= kUp)
        stepPreset(1);
}

void RMIDIAssignments::ProcessNote(const RMIDINoteEvent& event) {
    // Velocity listens to note-on and note-off alike, NoteOnVelocity to note-on alone.
    const auto isMeantByNumber = [&](int controller) {
        return controller == RController::Velocity || (controller == RController::NoteOnVelocity && event.on);
    };
    ApplyControllerAssignments(event.channel, event.velocity, isMeantByNumber);
    if (presetController.enabled && AcceptsChannel(presetController.channel, event.channel) &&
        isMeantByNumber(presetController.controller))
        stepPreset(1);
    received.Post(RMIDILearnQueue::Message::Controller, event.channel, RController::NoteOnVelocity);
    if (!noteControllersEnabled) return;
    received.Post(RMIDILearnQueue::Message::Note, event.channel, event.note);

    constexpr int kOctave = 12;
    for (const RNoteController& c : noteControllers) {
        if (!c.enabled.IsOn() || !AcceptsChannel(c.channel, event.channel)) continue;
        const RNoteControllerMode mode = c.mode;
        const bool anyOctave =
            mode == RNoteControllerMode::OnOffAllOctaves || mode == RNoteControllerMode::SwitchAllOctaves;
        // The remainder by 12 drops the octave, so a record set to note 48 also answers to 60, as
        // both leave 0.
        const bool isMeant = anyOctave ? event.note % kOctave == c.note % kOctave : event.note == c.note;
        const double low = c.value.GetSoundingValue(), high = c.maxValue.GetSoundingValue();
        switch (mode) {
            case RNoteControllerMode::Linear:
            case RNoteControllerMode::Logarithmic:
                if (!event.on) break;
                // Kept for later pitch bends, which call FollowPitch without a note of their own.
                // It has to be set before the call below, which reads it.
                lastNote = event.note;
                FollowPitch(c);
                break;
            case RNoteControllerMode::OnOff:
            case RNoteControllerMode::OnOffAllOctaves:
                if (isMeant) c.parameter.Move(plugin, event.on ? high : low);
                break;
            case RNoteControllerMode::Switch:
            case RNoteControllerMode::SwitchAllOctaves:
                // The parameter's present position decides, not a state kept here, so the switch
                // also takes account of changes made elsewhere. Note-offs are ignored.
                if (isMeant && event.on) c.parameter.Move(plugin, c.parameter.Get(plugin) < 0.5 ? high : low);
                break;
        }
    }
}

// Maps the frequency to a place from 0 at 20 Hz to 1 at 20 kHz, then to the range between the two
// values. On the logarithmic scale 200 Hz gives log10(10) / log10(1000) = 1/3, and on the linear
// one 10010 Hz gives 0.5. If `high` is below `low`, the parameter falls as the pitch rises.
void RMIDIAssignments::FollowPitch(const RNoteController& assignment) const {
    constexpr double kLowest = 20, kHighest = 20000;
    const double frequency = FrequencyOfNote(lastNote + plugin.lastBend);
    const double place = assignment.mode == RNoteControllerMode::Linear
                             ? (frequency - kLowest) / (kHighest - kLowest)
                             : std::log10(frequency / kLowest) / std::log10(kHighest / kLowest);
    const double low = assignment.value.GetSoundingValue(), high = assignment.maxValue.GetSoundingValue();
    assignment.parameter.Move(plugin, low + (high - low) * place);
}

// As a controller, a bend of 0 arrives as 0.5. FollowPitch takes the bend from plugin.lastBend and
// not from the argument, so that has to be up to date before this call.
void RMIDIAssignments::ProcessPitchBend(int channel, double bend) {
    ProcessController(channel, RController::PitchBend, (bend + 1) / 2);
    if (!noteControllersEnabled || !plugin.IsAnyNoteHeld()) return;
    for (const RNoteController& c : noteControllers)
        if (c.enabled.IsOn() && AcceptsChannel(c.channel, channel) &&
            (c.mode == RNoteControllerMode::Linear || c.mode == RNoteControllerMode::Logarithmic))
            FollowPitch(c);
}
