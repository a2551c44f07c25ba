/*
 * Edits a table of MIDI assignments through a list of rows and a single set of controls for the
 * selected row. Those controls are not rebound on a selection change: OfSelected and AsPosition
 * look up the selected row at each access, and the change merely asks the editor to refresh. The
 * assignments mostly refer to state outside the panel, and parameter names are read and assigned
 * under the plug-in's state lock. The list has to be built before anything that asks for the
 * selection.
 */
#include "editor/modulation/midi_assignment_panel.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/modulation/parameter_chooser.h"
#include "editor/shapes/note_range_rows.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/list_box.h"

void AddEnableSwitch(RControl& panel, const RSetting& onOff) {
    RCaptionButton& button = AddCaptionSwitch(panel, onOff, "Enable");
    button.content = RTranslate("Enable");
    button.separated = true;
}

void AddLearnSwitch(RControl& panel, const RSetting& learns) {
    RCaptionButton& button = panel.AddCaptionButton("Learn", RTranslate("Learn"));
    button.help = RTranslate("<name>Learn</name> enables or disables MIDI learn.");
    Tie(panel, button, learns);
}

RSettingRow MakeChannelRow(const RSetting& channel) {
    return {"Channel", "Channel", "<name>Channel</name> defines controller MIDI channel.", channel,
            AsMIDIChannel()};
}

// Draws its name and check from the table whenever asked and keeps no copy. Its index stays valid
// because the table keeps its size after construction.
class RMIDIAssignmentPanel::Row final : public RListItem {
public:
    Row(const RMIDIAssignmentPanel& panel, int index)
        : panel(panel), index(index), onOff(panel.assignments[index].enabled) {}

    RContentDataPtr GetContent() const override { return panel.GetNameOf(index); }
    RCheckState GetCheck() const override { return onOff.Get() != 0 ? RCheckState::On : RCheckState::Off; }
    void SetCheck(RCheckState state) override { onOff.Set(state != RCheckState::Off); }

private:
    const RMIDIAssignmentPanel& panel;
    const int index;
    const RSetting onOff;
};

RMIDIAssignmentPanel::RMIDIAssignmentPanel(RControl* parent, const RPanelTitle& title, const RString& listKey,
                                           const RSetting& onOff, std::vector<Assignment> table)
    : RPanel(parent, title.key), plugin(REditor::Current().plugin), assignments(std::move(table)) {
    SetCaption(RTranslate(title.caption));
    SetHelp(RTranslate(title.help));
    AddEnableSwitch(*this, onOff);
    // Comes before the list is built, so that its rows have names from the start. Replaced
    // settings may again hold rows without one, hence the handler below.
    NameUnusedRows();
    REditor::Current().OnSettingsReplaced.Connect(
        this, [](RMIDIAssignmentPanel* self, auto&) { self->NameUnusedRows(); });
    AddList(listKey);
    AddParameterButton();

    midi = &AddPanel(*this, {"MIDI", "MIDI", {}});
    // The switch shows and changes the learning state of whichever row is selected, so several
    // rows can be learning while just one is visible here.
    AddLearnSwitch(*midi, OfSelected([this](int row) { return RSetting(assignments[row].learns); }));
    midi->AddLayout<RLayoutGrid>(4);
    AddRow(*midi, MakeChannelRow(OfSelected([this](int row) { return RSetting(assignments[row].channel); })));
    values = &AddPanel(*this, {"Values", "Values", {}});
}

void RMIDIAssignmentPanel::AddList(const RString& key) {
    list = &AddLayout<RLayoutLeft>().Add<RListBox>(key);
    list->minimalClientSize.x = 150;
    list->itemChecks = true;
    for (int row = 0; row < std::ssize(assignments); row++) list->AddItem<Row>(*this, row);
    list->OnSelectionChange.Connect(this, [](auto*, auto&) { REditor::Current().ShowSettingsSoon(); });

    const auto checksAsBits = [this] {
        double bits = 0;
        // Packs the checks into one number to compare: three rows that are on, off and on give 1,
        // 2 and then 5. Any single switch changes the result, and the list is redrawn.
        for (const Assignment& assignment : assignments) bits = 2 * bits + assignment.enabled.IsOn();
        return bits;
    };
    Follow(*list, checksAsBits, [this] { list->Invalidate(); });
}

void RMIDIAssignmentPanel::AddParameterButton() {
    auto& button = AddLayout<RLayoutTop>().Add<RButton>("Parameter");
    button.SetHelp(
        RTranslate("<name>Parameter button</name> lets you choose the parameter being controlled. The set "
                   "contains all automatable parameters."));
    button.OnClick.Connect(this, &RMIDIAssignmentPanel::OnChooseParameter);
    Follow(
        button, [this] { return GetSelected(); },
        [this, &button] { button.SetContent(GetNameOf(GetSelected())); });
}

// --- Rows ---

int RMIDIAssignmentPanel::GetSelected() const {
    return list->GetCurrentIndex();
}

RString RMIDIAssignmentPanel::GetNameOf(int row) const {
    // Assign runs under the same lock, so a name is not read while it is being replaced. The
    // returned string is complete before the lock is released.
    const RLocker state(plugin.stateLock);
    return assignments[row].parameter.GetName();
}

/// A row can be switched on as it is, and then stored settings need its parameter's name.
void RMIDIAssignmentPanel::NameUnusedRows() {
    // Assigns the parameter that the row already has, which fills in the name without changing the
    // target. Rows with a name are left alone.
    const RLocker state(plugin.stateLock);
    for (const Assignment& assignment : assignments)
        if (RAssignedParameter& parameter = assignment.parameter; parameter.GetName().IsEmpty())
            parameter.Assign(plugin, plugin.GetParameterID(parameter.GetIndex()));
}

RSetting RMIDIAssignmentPanel::OfSelected(std::function<RSetting(int row)> settingOf) const {
    // The function is copied into both lambdas, so the setting stays usable after this call.
    // Reading and writing each find the row anew.
    return RSetting([=, this] { return settingOf(GetSelected()).Get(); },
                    [=, this](double value) { settingOf(GetSelected()).Set(value); })
        .Unlocked();
}

RValueMaker RMIDIAssignmentPanel::AsPosition(double standard) const {
    return AsPositionOf([this] { return assignments[GetSelected()].parameter.GetIndex(); }, standard);
}

// --- Commands ---

void RMIDIAssignmentPanel::OnChooseParameter(const ROnClickParams&) {
    // Taken before the chooser opens, so the choice goes to the row that was selected at the
    // click.
    RAssignedParameter& parameter = assignments[GetSelected()].parameter;
    const std::optional<int> chosen = ChooseParameter(*this, parameter.GetIndex());
    if (!chosen) return;
    // Locked only now, so the lock is not held while the user is choosing.
    const RLocker state(plugin.stateLock);
    parameter.Assign(plugin, plugin.GetParameterID(*chosen));
    REditor::Current().ShowSettingsSoon();
}

void RMIDIAssignmentPanel::SelectAndLearn(int row) {
    list->SetCurrentItem(row);
    list->EnsureVisible(row);
    // Other rows that are learning go on doing so; this one joins them.
    assignments[row].learns = true;
    REditor::Current().ShowSettingsSoon();
}

void RMIDIAssignmentPanel::Learn(int channel, int number) {
    for (const Assignment& assignment : assignments) {
        if (!assignment.learns) continue;
        // The row is const, but channel and number are references, so this writes to the values
        // they refer to. The learning state stays on, and the next message overwrites these
        // values.
        assignment.channel = channel;
        assignment.number = number;
        REditor::Current().ShowSettingsSoon();
    }
}
