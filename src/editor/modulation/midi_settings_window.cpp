/*
 * Builds the window in which the user edits the plugin's MIDI assignments: a panel for
 * controllers, one for notes and one for the controller that switches presets. Its rows are tied
 * to the plugin's own assignment tables. While the window is open, each idle call of the editor
 * drains the queue of received MIDI messages and offers them to the panels and the preset switch,
 * which is how learning works. Both panels have to exist before the idle event is connected,
 * because the handler uses them without a check.
 */
#include "editor/modulation/midi_settings_window.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/modulation/midi_assignment_panel.h"
#include "editor/modulation/target_list_panel.h"
#include "editor/presets/preset_bar.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "values/value_list.h"

namespace {

constexpr const char* kWindowHelp =
    "<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI messages. "
    "You can use MIDI controllers, MIDI notes and you can also configure a controller to switch between "
    "presets, which is especially useful for realtime performances.";
constexpr const char* kNoteModeHelp =
    "<name>Mode</name> controls how the controller works. <value>Logarithmic</value> scale is useful for "
    "oscillator frequencies, however may not be useful for general parameters. <value>On/off</value> modes "
    "react only to single notes and can be used for triggers. <value>Switch</value> modes are similar, but "
    "only recognize when a note is pressed. In all octaves mode it doesn't matter which octave is used. So "
    "this is useful, when you for example want use any note C to switch something on and off.";
constexpr const char* kPresetSwitchHelp =
    "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch presets. "
    "It provides the same action as clicking the arrows next to the main preset button. When the controller "
    "value gets below 33%, previous preset is loaded. When the controller value gets above 66%, next preset "
    "is loaded.";

constexpr int kHighestNote = 127, kUsualNote = 48;

// The number is an index into the names that MakeControllerRow builds, so the order here is free,
// but a number may appear only once or its caption would get two names. Controllers left out keep
// their bare number.
constexpr std::pair<int, const char*> kNamedControllers[] = {
    {0, "Bank select"},
    {1, "Modulation wheel"},
    {2, "Breath controller"},
    {4, "Foot controller"},
    {5, "Portamento time"},
    {6, "Data entry MSB"},
    {7, "Main volume"},
    {8, "Balance"},
    {10, "Pan"},
    {12, "Effect control 1"},
    {13, "Effect control 2"},
    {16, "General purpose 1"},
    {17, "General purpose 2"},
    {18, "General purpose 3"},
    {19, "General purpose 4"},
    {64, "Damper pedal"},
    {65, "Portamento"},
    {66, "Sostenuto"},
    {67, "Soft pedal"},
    {68, "Legato footswitch"},
    {69, "Hold 2"},
    {70, "Sound variation"},
    {71, "Timbre/harmonic content"},
    {72, "Release time"},
    {73, "Attack time"},
    {74, "Brightness"},
    {80, "General purpose 5"},
    {81, "General purpose 6"},
    {82, "General purpose 7"},
    {83, "General purpose 8"},
    {84, "Portamento control"},
    {91, "Effects 1 depth"},
    {92, "Effects 2 depth"},
    {93, "Effects 3 depth"},
    {94, "Effects 4 depth"},
    {95, "Effects 5 depth"},
    {96, "Data increment"},
    {97, "Data decrement"},
    {121, "Reset controllers"},
    {122, "Local control"},
    {123, "All notes off"},
    {124, "Omni off"},
    {125, "Omni on"},
    {126, "Mono on"},
    {127, "Poly on"},
};

// An entry's place in the list stands for the controller's number, so the plain numbers come first
// and the four other sources follow from RController::Aftertouch on. Number 7 reads "7 - Main
// volume", while 3, which the table does not name, stays "3".
RSettingRow MakeControllerRow(const RSetting& controller) {
    RArray<RString> names;
    for (int number = 0; number < RController::Aftertouch; number++)
        names.Append(RString::FromInteger(number));
    // The table goes up to 127, so RController::Aftertouch has to be at least 128 for this index
    // to stay inside the list.
    for (const auto& [number, name] : kNamedControllers) names[number] += RString(" - ") + name;
    // The order matters: the first of these gets the index RController::Aftertouch, the next one
    // more, and so on.
    for (const char* name : {"Aftertouch", "Pitch-bend", "Velocity (on & off)", "Velocity (on)"})
        names.Append(RTranslate(name));
    return {
        "Controller", "Controller", "<name>Controller</name> defines source controller.", controller,
        [names](const RSetting& setting) { return std::make_unique<RValueList>(setting.As<int>(), names); }};
}

// Works for both tables because the caller passes the member that holds the number, such as
// &RController::controller. The result keeps the order of the table, so the place of an entry can
// serve as its row index.
template <class Table, class Number>
auto ListAssignments(Table& table, Number number) {
    std::vector<RMIDIAssignmentPanel::Assignment> list;
    for (auto& row : table) list.push_back({row.enabled, row.parameter, row.channel, row.*number});
    return list;
}

/// Gives a function from a member of the table's rows to that setting of the selected one.
template <class Table>
auto FieldsOf(const RMIDIAssignmentPanel& panel, Table& table) {
    // The member is chosen now and the row later: the inner function gets a row index and builds
    // the setting on that row, so one control can serve whichever row is selected. It copies the
    // member pointer, a parameter of the outer call, but refers to the table, which has to outlive
    // the controls.
    return [&](auto field) {
        return panel.OfSelected([&table, field](int row) { return RSetting(table[row].*field); });
    };
}

}  // namespace

// The order of the members matters: assignments is declared before presets and position, which are
// both made from it. Reading starts at the current end of the queue, so messages that came before
// the window opened teach nothing.
ControllerEditor::ControllerEditor(REditor& editor)
    : RWindow(&editor, "MIDISettings", RTranslate("MIDI settings")),
      assignments(editor.plugin.assignments),
      presets(editor.plugin.GetPresets().GetName() + "Controllers", assignments),
      position(assignments.received.GetEnd()) {
    SetHelp(RTranslate(kWindowHelp));
    minimalClientSize.x = 600;
    CreatePresetBar(*this, presets);
    AddControllers();
    AddNotes();
    AddPresetSwitch();
    AddLayout<RLayoutOccupyBorder>(0, 3, 0, 0);
    AddOkCancel(false);
    // Connected last, since the handler goes through controllers and notes, which have no value
    // until AddControllers and AddNotes have run.
    editor.OnIdle.Connect(this, &ControllerEditor::LearnFromMessages);
}

void ControllerEditor::AddControllers() {
    controllers = &AddLayout<RLayoutTop>().Add<RMIDIAssignmentPanel>(
        RPanelTitle{"Controllers", "Controllers",
                    "<name>Controllers panel</name> contains settings of MIDI controllers."},
        "Controllers", assignments.controllersEnabled,
        ListAssignments(assignments.controllers, &RController::controller));
    const auto field = FieldsOf(*controllers, assignments.controllers);
    AddRow(controllers->GetMIDIPanel(), MakeControllerRow(field(&RController::controller)));

    RPanel& values = controllers->GetValuesPanel();
    AddRows(values, {
                        {"Value", "Value",
                         "<name>Value</name> defines center value (or minimum in case <reference>interval "
                         "mode</reference> is used).",
                         field(&RController::value), controllers->AsPosition(0), RRowControl::Tracker},
                        {"MaxValue", "Max value",
                         "<name>Max value</name> defines maximum value in case <reference>interval "
                         "mode</reference> is used.",
                         field(&RController::maxValue), controllers->AsPosition(1), RRowControl::Tracker},
                        {"Depth", "Depth",
                         "<name>Depth</name> defines the value range, size of the interval from which the "
                         "values are used.",
                         field(&RController::range), AsNumber<RValuePercents>(0, 1, 1), RRowControl::Tracker},
                        {"Range mode", "Range mode", kRangeModeHelp, field(&RController::rangeMode),
                         AsChoice(kRangeModes)},
                    });
    values.AddLayout<RLayoutTop>();
    AddRow(values,
           {"Invert",
            "Invert",
            "<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum etc.",
            field(&RController::invert),
            {},
            RRowControl::CheckBox});
}

void ControllerEditor::AddNotes() {
    notes = &AddLayout<RLayoutTop>().Add<RMIDIAssignmentPanel>(
        RPanelTitle{"Notes", "Notes",
                    "<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want "
                    "to control parameters using MIDI keys."},
        "NoteControllers", assignments.noteControllersEnabled,
        ListAssignments(assignments.noteControllers, &RNoteController::note));
    const auto field = FieldsOf(*notes, assignments.noteControllers);
    AddRow(notes->GetMIDIPanel(),
           {"Note", "Note",
            "<name>Note</name> defines controller's target MIDI note. It is used only in On/off mode.",
            field(&RNoteController::note), AsNumber<RValueMIDINote>(0, kHighestNote, kUsualNote),
            RRowControl::Switcher});
    AddRows(
        notes->GetValuesPanel(),
        {
            {"Mode", "Mode", kNoteModeHelp, field(&RNoteController::mode), AsChoice(kNoteControllerModes)},
            {"MinValue", "Min value",
             "<name>Min value</name> defines minimum value for the target parameter.",
             field(&RNoteController::value), notes->AsPosition(0), RRowControl::Tracker},
            {"MaxValue", "Max value",
             "<name>Max value</name> defines maximum value for the target parameter.",
             field(&RNoteController::maxValue), notes->AsPosition(1), RRowControl::Tracker},
        });
}

// This panel edits the single presetController, so its rows are tied to it directly instead of
// through FieldsOf. The learn switch sets presetSwitchLearns, which LearnFromMessages reads for
// each controller message.
void ControllerEditor::AddPresetSwitch() {
    auto& trigger = assignments.presetController;
    RPanel& panel = AddPanel(
        *this, {"PresetSwitchTrigger", "Preset switch trigger", kPresetSwitchHelp, RCaptionType::Normal});
    AddEnableSwitch(panel, trigger.enabled);
    AddLearnSwitch(panel, presetSwitchLearns);
    AddRows(panel, {MakeChannelRow(trigger.channel), MakeControllerRow(trigger.controller)});
}

void ControllerEditor::LearnController(int row) {
    controllers->SelectAndLearn(row);
}

// Empties the queue in one call, however many messages have gathered. The kind of a message
// decides which of the two panels gets it. A controller message also goes to the preset switch if
// that is learning, so one turn of a knob can teach both. When several controllers arrive, the
// preset switch keeps the last.
void ControllerEditor::LearnFromMessages(const ROnNotifyParams&) {
    while (const auto message = assignments.received.Read(position)) {
        const bool isNote = message->kind == RMIDILearnQueue::Message::Note;
        (isNote ? notes : controllers)->Learn(message->channel, message->number);
        // Presets are switched by controllers, so a note ends here even while the preset switch
        // learns.
        if (isNote || !presetSwitchLearns) continue;
        RSetting(assignments.presetController.channel).Unlocked().Set(message->channel);
        RSetting(assignments.presetController.controller).Unlocked().Set(message->number);
    }
}

// The open window may be held by another place than the one given, so it is looked for among all
// windows of the editor and closed before a new one is made. The returned reference lets the
// caller go on with LearnController.
ControllerEditor& ShowControllerEditor(ROwnedWindow<ControllerEditor>& place) {
    REditor& editor = REditor::Current();
    // Goes through a copy of the list, since closing a window can change the editor's own list in
    // the middle of the loop.
    for (RControl* window : std::vector(editor.GetOwnedWindows()))
        if (dynamic_cast<ControllerEditor*>(window)) window->CloseWindow();
    ControllerEditor& window = place.Create(editor);
    window.Show();
    return window;
}
