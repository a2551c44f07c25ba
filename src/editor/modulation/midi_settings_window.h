#pragma once
#include "editor/owned_window.h"
#include "effect/midi/midi_learn_queue.h"
#include "gui/controls/window.h"
#include "presets/preset_manager.h"

class REditor;
class RMIDIAssignmentPanel;
class RMIDIAssignments;

/// The MIDI settings: which controllers and notes move which parameters, and which controller steps through
/// the presets. What learns takes over every message until it is switched off or the window goes.
class ControllerEditor final : public RWindow {
public:
    explicit ControllerEditor(REditor& editor);

    /// Selects a row of the controllers and lets it learn.
    void LearnController(int row);

private:
    void AddControllers();
    void AddNotes();
    void AddPresetSwitch();
    void LearnFromMessages(const ROnNotifyParams&);

    RMIDIAssignments& assignments;
    RPresetManager presets;
    RMIDIAssignmentPanel *controllers, *notes;
    bool presetSwitchLearns = false;
    RMIDILearnQueue::Position position;
};

/// Opens a new one in place of any other that the current editor has.
ControllerEditor& ShowControllerEditor(ROwnedWindow<ControllerEditor>& place);
