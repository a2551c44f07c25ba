/*
 * Composes the MIDI reset settings: the feature switch in the caption, then the note-on and
 * note-off rows, then the note range rows with the phase among them. The controls are bound to the
 * processor's own fields, so the processor has to outlive the panel.
 */
#include "editor/shapes/midi_reset_panel.h"

#include "core/translate.h"
#include "editor/shapes/note_range_rows.h"
#include "gui/layout/side_layout.h"
#include "plugin/midi/midi_reset_processor.h"

RMIDIResetProcessorEditor::RMIDIResetProcessorEditor(RControl* parent, RMIDIResetProcessor& processor)
    : RPanel(parent, "MIDIResetEditor") {
    SetCaption(RTranslate("MIDI reset"), RCaptionType::Small);
    // Without a parent there is nothing to sit in, so the panel turns itself into a window before
    // any rows are added.
    if (!parent) {
        SetControlType(RControlType::Window);
        InitializeWindow(nullptr, RTranslate("MIDI reset settings"));
    }
    SetHelp(RTranslate(
        "<name>MIDI reset panel</name> configures MIDI reset feature, which will reset the oscillator when a "
        "MIDI note is received. This way you can make the oscillator \"in-sync\" with your playing. Note "
        "that once you enable it, the oscillator will not be in phase-sync with the host."));
    minimalClientSize.x = 200;
    layoutRatio.y = 0;
    flags.saveSubControlState = false;
    AddFeatureSwitch(*this, processor.isOn);

    AddLayout<RLayoutTop>();
    AddRows(*this,
            {
                {"NoteOn", "Note-on",
                 "<name>Note-on</name> controls if the MIDI reset should occur when a note is pressed.",
                 processor.noteOn},
                MakeOnlyFirstRow(processor.noteOnOnlyFirst),
                {"NoteOff", "Note-off",
                 "<name>Note-off</name> controls if the MIDI reset should occur when a note is released.",
                 processor.noteOff},
                {"NoteOffOnlyLast", "Note-off only last",
                 "<name>Note-off only last</name> controls if the MIDI reset should occur when a note is "
                 "released only if it is the last note (thus no other note is being held afterwards).",
                 processor.noteOffOnlyLast},
            });
    // The purpose completes the help of the limits, as in "defines the minimum velocity to reset
    // the oscillator". The phase is handed in as the own row and is placed between the limits and
    // the channel.
    AddNoteRangeRows(*this, processor, "reset the oscillator",
                     {"Phase", "Phase", "<name>Phase</name> defines initial oscillator phase after reset.",
                      processor.phase, AsNumber<RValueDegreesFrom01>(0, 1, 0)});
}
