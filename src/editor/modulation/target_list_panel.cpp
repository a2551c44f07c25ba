/*
 * Edits the targets of one modulator or multiparameter: a list with ticks, and beside it the
 * parameter, range and shape of the selected target. The parts share `selected` and mostly look a
 * target up by index at each use, under the modulation lock, instead of keeping a pointer to it.
 * Commands change the container inside an edit that the host is told of, then UpdateParameterList
 * brings rows, selection and graph into line. AddList has to come before anything that leads to
 * UpdateParameterList, which uses the list box unchecked; the graph may be added later or not at
 * all.
 */
#include "editor/modulation/target_list_panel.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/parameter_chooser.h"
#include "editor/setting_rows.h"
#include "editor/shapes/envelope_editor.h"
#include "gui/controls/button.h"
#include "gui/controls/static.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/list_box.h"
#include "plugin/parameters/parameter_base.h"

using Target = RTargetParameter;

const char* const kRangeModeHelp =
    "<name>Range mode</name> defines how the parameter range is deduced. <p><value>Up and down</value> mode "
    "makes the values go above and below selected <reference>Value</reference>, which is considered the "
    "center. The interval is compressed if necessary. For example, when value is 10% and range 100%, "
    "possible outputs are going from 0% to 20%, thus maximal interval around 10%.<p><value>Full range "
    "mode</value> is similar, except the interval is never compressed, so the selected value may not be the "
    "center anymore. For example, when value is 10% and range 50%, possible outputs are going from 0% to "
    "50%. But if value is 50%, then the interval is from 25% to 75%.<p><value>Up/down only modes</value> "
    "goes from the selected value up/down only. For example, when value is 10% and range 50%, possible "
    "outputs are going from 10% to 60% in up only mode.<p><value>Interval mode</value> is the most simple "
    "and goes between specified value and maximal value.";

namespace {

// The values of a target that have automatable records; OnParameterChanged compares a changed
// parameter with these.
constexpr Target::Record kRecords[] = {Target::Value, Target::MaxValue, Target::Range};

RString NameOf(RTargetListPanel::Owner kind) {
    return kind == RTargetListPanel::Owner::Modulator ? "modulator" : "multiparameter";
}

}  // namespace

// A row knows only its index and asks the panel for name and tick each time. Row 2 therefore shows
// whatever target is third at the moment, and rows need no reordering when targets are inserted or
// removed.
class RTargetListPanel::Row final : public RListItem {
public:
    Row(RTargetListPanel& panel, int index) : panel(panel), index(index) {}

    RContentDataPtr GetContent() const override { return panel.GetNameOf(index); }
    RCheckState GetCheck() const override {
        // Stays false when the target has gone meanwhile, so such a row shows as unticked.
        bool on = false;
        panel.WithTarget(index, [&](Target& target) { on = target.enabled; });
        return on ? RCheckState::On : RCheckState::Off;
    }
    void SetCheck(RCheckState state) override { panel.SetTargetEnabled(index, state == RCheckState::On); }

private:
    RTargetListPanel& panel;
    const int index;
};

RTargetListPanel::RTargetListPanel(RControl* parent, const RString& key, RParameterToEditContainer& targets,
                                   Owner kind)
    : RPanel(parent, key), targets(targets), kind(kind) {
    SetCaption(RTranslate("Parameters"));
    SetHelp(RTranslate("<name>Parameters panel</name> configures how the " + NameOf(kind) +
                       " assignes values to the target parameters."));
    REditor& editor = REditor::Current();
    editor.OnTargetsReplaced.Connect(this, &RTargetListPanel::OnTargetsReplaced);
    editor.OnParameterChanged.Connect(this, &RTargetListPanel::OnParameterChanged);
    // Done at once, so that the controls added later start from the automated values.
    TakeHostValues();
}

// --- Reaching a target ---

void RTargetListPanel::WithTarget(int index, const std::function<void(Target&)>& use) const {
    // kSelected is resolved at the time of the call, so callers that pass it follow the selection.
    // When the index lies past the end, `use` is not called and the caller's default stands. `use`
    // runs with the lock held, and the reference it gets must not be kept, as the targets may
    // change once the lock is released.
    if (index == kSelected) index = selected;
    const RLocker locker(targets.plugin.modulationLock);
    if (index < targets.GetCount()) use(targets.Get(index));
}

int RTargetListPanel::GetTargetCount() const {
    const RLocker locker(targets.plugin.modulationLock);
    return targets.GetCount();
}

int RTargetListPanel::GetParameterOf(int index) const {
    // 0 is also the result for a target that has gone, so it does not prove that the first
    // parameter is chosen.
    int parameter = 0;
    WithTarget(index, [&](Target& target) { parameter = target.parameterIndex; });
    return parameter;
}

RString RTargetListPanel::GetNameOf(int index) const {
    RString name;
    WithTarget(index, [&](Target& target) {
        // The stored name wins; a target without one shows the id of the parameter its index
        // points to.
        name = target.parameterName.IsEmpty() ? targets.plugin.GetParameterID(target.parameterIndex)
                                              : target.parameterName;
    });
    return name;
}

RSetting RTargetListPanel::MakeSetting(int index, std::function<double(Target&)> get,
                                       std::function<void(Target&, double)> set) const {
    // The three functions read, write and tell whether the target exists. They capture copies,
    // since the setting is used long after this call. If kSelected is passed while `selected` is 2
    // and only two targets are left, reading gives 0, writing does nothing and the setting counts
    // as absent.
    return {[=, this] {
                double value = 0;
                WithTarget(index, [&](Target& target) { value = get(target); });
                return value;
            },
            [=, this](double value) { WithTarget(index, [&](Target& target) { set(target, value); }); },
            [=, this] { return (index == kSelected ? selected : index) < GetTargetCount(); }};
}

RSetting RTargetListPanel::MakeRangeSetting(Target::Record record) const {
    const RSetting own =
        SettingOf([record](Target & target) -> auto& { return target.records[record].value; });
    // The target's own value is written first and then copied to the automated record, which only
    // the first kAutomatedTargets targets have. The check for presence keeps a target that has
    // just gone from writing a meaningless value into that record.
    return own.Afterwards([=, this] {
        if (selected < targets.kAutomatedTargets && own.IsPresent())
            RSetting(targets.GetRecord(selected, record)).Set(own.Get());
    });
}

void RTargetListPanel::SetTargetEnabled(int index, bool on) {
    // Held from the check of the index to the last write, so that both concern the same target.
    const RSettingsLock lock;
    if (index >= targets.GetCount()) return;
    Target& target = targets.Get(index);
    // The row shows a parameter for a target that nobody has chosen one for; stored settings need its name.
    if (target.parameterName.IsEmpty()) targets.AssignParameter(index, target.parameterIndex);
    target.enabled = on;
}

// --- The parts ---

RListBox& RTargetListPanel::AddList(RLayout& layout) {
    list = &layout.Add<RListBox>("List");
    list->minimalClientSize.x = 250;
    list->itemChecks = true;
    list->OnSelectionChange.Connect(this, &RTargetListPanel::OnTargetSelected);
    list->OnDoubleClick.Connect(this, &RTargetListPanel::OnListDoubleClick);

    RLayout& buttons = list->AddLayout<RLayoutTop>();
    RButton& add = buttons.Add<RButton>("add", RStdIcon::Add);
    add.SetHelp(RTranslate(
        "<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. "
        "Alternativelly you can use the learn feature available by right clicking the " +
        NameOf(kind) + " button for example."));
    add.OnClick.Connect(this, &RTargetListPanel::OnAddParameter);
    RButton& remove = buttons.Add<RButton>("delete", RStdIcon::Delete);
    remove.SetHelp(
        RTranslate("<name><img icon=delete> button</name> deletes the selected parameter from the list of "
                   "controlled parameters."));
    remove.OnClick.Connect(this, &RTargetListPanel::OnDeleteParameter);
    // Makes the first rows. It works through `list`, so it cannot come before the box is stored
    // there.
    UpdateParameterList();
    return *list;
}

void RTargetListPanel::AddParameterButton(RControl& holder) {
    RButton& button = AddLabeled<RButton>(holder, RTranslate("Parameter"), "Parameter");
    button.SetHelp(RTranslate(RString("<name>Parameter</name> defines target parameter being ") +
                              (kind == Owner::Modulator ? "modulated" : "controlled") +
                              ". The set contains all automatable parameters."));
    button.OnClick.Connect(this, &RTargetListPanel::OnChooseParameter);
    // The index is what is watched, and the name is fetched only to renew the caption. Selecting a
    // target with another parameter therefore changes the button as well.
    Follow(
        button, [this] { return GetParameterOf(kSelected); },
        [this, &button] { button.SetContent(GetNameOf(kSelected)); });
}

void RTargetListPanel::AddRange(RControl& holder) {
    const RSetting mode = SettingOf([](Target & target) -> auto& { return target.rangeMode; });
    const RSetting invert = SettingOf([](Target & target) -> auto& { return target.invert; });
    const RSetting useFirst = SettingOf([](Target & target) -> auto& { return target.useFirstRange; });
    // The first target has its own range whatever its flag says, as there is nothing before it to
    // borrow from. With target 2 selected and the flag set, the mode and all three values are
    // disabled.
    const auto hasOwnRange = [=, this] { return selected == 0 || useFirst.Get() == 0; };
    // Decides between the two ways of giving the far end: interval mode enables the maximal value
    // and disables the depth, the other modes do the reverse. The two are never enabled together.
    const auto isInterval = [=] { return mode.Get() == static_cast<int>(RRangeMode::Interval); };
    // Asks for the selected target's parameter at each use, so the same two rows can show hertz
    // for one target and decibels for the next.
    const RValueMaker position = AsPositionOf([this] { return GetParameterOf(kSelected); });

    AddRow(holder,
           {"RangeMode", "Range mode", kRangeModeHelp, mode.EnabledIf(hasOwnRange), AsChoice(kRangeModes)});
    if (REditor::Current().GetMode() != RValueControlKind::Tracker) holder.AddLayout<RLayoutGrid>(6);
    AddRows(holder,
            {
                {"Value", "Value", "<name>Value</name> defines center value of the modulation.",
                 MakeRangeSetting(Target::Value).EnabledIf(hasOwnRange), position},
                {"MaxValue", "Maximal value",
                 "<name>Maximal value</name> defines limit when <reference>interval mode</reference> is "
                 "being used.",
                 MakeRangeSetting(Target::MaxValue).EnabledIf([=] { return hasOwnRange() && isInterval(); }),
                 position},
                {"Depth", "Depth",
                 "<name>Depth</name> defines modulation range, size of the interval from which the values "
                 "are used. Higher depth causes higher modulation and more audible effect.",
                 MakeRangeSetting(Target::Range).EnabledIf([=] { return hasOwnRange() && !isInterval(); }),
                 AsNumber<RValuePercents>(0, 1, 1)},
            });
    // A fresh layout for the checkboxes, so that they do not continue the grid that may have been
    // added above.
    holder.AddLayout<RLayoutTop>();
    AddRows(holder,
            {
                {"Invert",
                 "Invert",
                 "<name>Invert</name> checkbox inverts the modulator shape, so minimum becomes maximum etc.",
                 invert,
                 {},
                 RRowControl::CheckBox},
                {"UseFirstRange",
                 "Use first parameter's range",
                 "<name>Use first parameter's range</name> makes the parameter use the same range as the "
                 "first parameter in the list. This is often useful if want to control the range somehow and "
                 "apply the range to multiple parameters.",
                 useFirst.EnabledIf([this] { return selected > 0; }),
                 {},
                 RRowControl::CheckBox},
            });
}

REnvelopeEditorControl& RTargetListPanel::AddShape(RLayout& layout) {
    // The editor labels its axes by the curve that it is made with.
    RControlPointList* first = nullptr;
    // This curve only serves to make the control. ShowSelected, called at the end, replaces it by
    // a look-up that follows the selection, and for that `shape` must already be set.
    WithTarget(0, [&](Target& target) { first = &target.shape; });
    shape = &layout.Add<REnvelopeEditorControl>("Shape", first);
    shape->SetControlType(RControlType::Panel);
    shape->SetCaption(RTranslate("Shape"), RCaptionType::Small);
    shape->SetHelp(RTranslate(
        "<name>Shape graph</name> lets you tweak the shape of the curve used to control selected parameter. "
        "X axis shows the original values, Y axis defines the results. Note that this takes some CPU, "
        "therefore you have to enable it using the <img icon=enable> button in the caption."));
    shape->OnNotify.Connect(this, &RTargetListPanel::OnShapeChanged);
    AddCaptionSwitch(*shape, SettingOf([](Target & target) -> auto& { return target.shapeEnabled; }),
                     "ShapeEnabled");
    ShowSelected();
    return *shape;
}

// --- Following the list ---

void RTargetListPanel::UpdateParameterList() {
    // Rows are added and removed at the end only, because each shows the target of its index. With
    // five rows and three targets, rows 4 and 3 go and the rest stay.
    const int count = GetTargetCount();
    while (list->GetCount() > count) list->RemoveItem(list->GetItem(list->GetCount() - 1));
    while (list->GetCount() < count) list->AddItem<Row>(*this, list->GetCount());
    // Pulls the selection back when the list has shrunk: 4 becomes 2 with three targets left.
    // There must be at least one target, or the bounds would be reversed; OnDeleteParameter keeps
    // to that.
    selected = std::clamp(selected, 0, count - 1);
    list->SetCurrentItem(selected);
    list->EnsureVisible(selected);
    // Needed even when no row came or went, since the rows that stayed may now stand for other
    // targets.
    list->Update();
    ShowSelected();
}

// Also runs before the graph exists, when AddList fills the list, and then only the other settings
// are refreshed. The look-up reads `selected` whenever the graph asks, and gives null for a target
// that has gone.
void RTargetListPanel::ShowSelected() {
    // The graph holds the list's lock when it asks.
    if (shape)
        shape->SetList(
            [this] { return selected < targets.GetCount() ? &targets.Get(selected).shape : nullptr; });
    REditor::Current().ShowSettingsSoon();
}

/// The targets behind the first take automation over only while they move something.
void RTargetListPanel::TakeHostValues() {
    // This takes the processing lock, unlike the look-ups above, which take the modulation lock.
    const RLocker processing(targets.plugin.processingLock);
    targets.SyncTargetParameterValues();
}

void RTargetListPanel::OnTargetsReplaced(const ROnItemParams<const RParameterToEditContainer*>& replaced) {
    // The signal comes with the container that was replaced; containers of other modulators and
    // multiparameters are ignored by comparing addresses.
    if (replaced.item == &targets) UpdateParameterList();
}

void RTargetListPanel::OnParameterChanged(const ROnItemParams<RAudioPlugin::AutomationAdapter*>& changed) {
    // Starts at 1 because the first target needs no taking over here. If the limit were 4, nine
    // adapters would be compared, three for each of targets 1 to 3. One match is enough, as the
    // call brings the whole container up to date.
    for (int target = 1; target < targets.kAutomatedTargets; target++)
        for (Target::Record record : kRecords)
            if (targets.GetRecord(target, record).adapter == changed.item) return TakeHostValues();
}

// --- Commands ---

void RTargetListPanel::ReleaseSelected() {
    // What nothing moves has been set by hand since it was backed up.
    const RModulation& modulation = REditor::Current().plugin.modulation;
    // A modulator is matched by the address of its container, so for the targets of a
    // multiparameter nothing matches and nothing is restored. For a running modulator the
    // parameter gets its backed-up value, or it would stay wherever the modulation last put it.
    // Callers must do this before they reassign or remove the target, since the value is found
    // through the index.
    const auto isMover = [this](const RLFO& modulator) {
        return &modulator.targets == &targets && modulator.IsRunning();
    };
    if (modulation.modulatorsEnabled && std::ranges::any_of(modulation.modulators, isMover))
        targets.RestoreValue(selected);
}

void RTargetListPanel::OnTargetSelected(const ROnNotifyParams&) {
    // This alone switches the settings made for kSelected to the new target, as they read
    // `selected` at each use; ShowSelected then has them shown again.
    selected = list->GetCurrentIndex();
    ShowSelected();
}

void RTargetListPanel::OnListDoubleClick(const ROnClickParams& click) {
    // Whoever ticks a row twice, or is quick with the buttons above the rows, wants no other parameter.
    const RPoint point = list->ToOwn({click.x, click.y});
    // A double-click on the empty space below the rows lies outside the selected row and is
    // ignored too.
    if (list->GetVisibleItemRect(selected).Contains(point) &&
        !list->GetCheckBoxRect(selected).Contains(point))
        OnChooseParameter(click);
}

void RTargetListPanel::OnChooseParameter(const ROnClickParams&) {
    // Waits for the user, and the panel itself may go meanwhile. The result is then empty, so the
    // return below has to come before any member is touched.
    const std::optional<int> parameter = ChooseParameter(*this, GetParameterOf(kSelected));
    if (!parameter) return;
    EditAndTellHost([&] {
        // The list may have shrunk while the chooser was open, so the index is checked again
        // inside the edit. The old parameter is released before the new one takes its place.
        if (selected >= targets.GetCount()) return;
        ReleaseSelected();
        targets.AssignParameter(selected, *parameter);
    });
    UpdateParameterList();
}

void RTargetListPanel::OnAddParameter(const ROnClickParams&) {
    const std::optional<int> parameter = ChooseParameter(*this, 0);
    if (!parameter) return;
    // Prepared in full before the edit, so that the container receives a target that already has
    // its parameter.
    Target added;
    added.AssignParameter(targets.plugin, *parameter);
    bool isAdded = false;
    // The new target goes right behind the selected one: with 1 selected it becomes 2, and the old
    // 2 moves to 3.
    EditAndTellHost([&] { isAdded = targets.InsertTarget(selected + 1, added); });
    if (!isAdded)
        return RMessageDialog::ShowInformation(RTranslate("No more parameters can be added."), this);
    // Reached only after a successful insertion, so a full list keeps its selection.
    selected++;
    UpdateParameterList();
}

void RTargetListPanel::OnDeleteParameter(const ROnClickParams&) {
    // The last target must stay, because UpdateParameterList clamps the selection to the range
    // from 0 to count - 1.
    if (GetTargetCount() < 2)
        return RMessageDialog::ShowInformation(
            RTranslate("There must be at least one parameter for each modulator."), this);
    EditAndTellHost([&] {
        if (selected >= targets.GetCount()) return;
        ReleaseSelected();
        // `selected` is left as it is and so names the target that followed. Removing the last of
        // three leaves it at 2, which UpdateParameterList turns into 1.
        targets.RemoveTarget(selected);
    });
    UpdateParameterList();
}

void RTargetListPanel::OnShapeChanged(const ROnNotifyParams&) {
    // Taken before the modulation lock inside WithTarget. The graph edits the target's own curve
    // in place, so no points need copying here and the target only has to be told to update.
    const RSettingsLock lock;
    WithTarget(kSelected, [](Target& target) { target.UpdateShape(); });
}
