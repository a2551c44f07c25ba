// Turns the records of an effect into the controls of an `RPluginParameters`.
#include <numeric>

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/group_presets.h"
#include "editor/setting_rows.h"
#include "editor/shell/parameter_control.h"
#include "editor/shell/plugin_parameters.h"
#include "effect/settings/settings_presets.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/static.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr int kCellsOfAParameter = 2;  // a label and its control
constexpr int kNarrowestGroup = 195;
constexpr int kGapBeforeUnframedGroup = 8;
constexpr int kLabelBorder = 2;

/// The indices of the records in the order in which they are shown. Each moves once at most.
std::vector<int> Reorder(std::span<const RPluginParameterInfo> records, int mode) {
    const int count = static_cast<int>(records.size());
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    std::vector<bool> moved(count);
    // Takes the record at this place out and puts it back shifted. With four records and a shift
    // of 2 on record 0, the order 0 1 2 3 becomes 1 2 0 3; place stays 0 so that record 1 gets its
    // turn, and record 0 is passed over when place reaches it. With a shift of -2 on record 3
    // instead, the result is 0 3 1 2.
    for (int place = 0; place < count;) {
        const int index = order[place];
        const int shift = moved[index] ? 0 : records[index].layout.shift[mode];
        moved[index] = true;
        order.erase(order.begin() + place);
        // The clamp keeps the target inside the list: at place 1 of 4 the shift can run from -1 to
        // 2.
        order.insert(order.begin() + place + std::clamp(shift, -place, count - 1 - place), index);
        // This ends even for a last record with a positive shift: it goes back to its own place,
        // and in the next round it counts as moved and has the shift 0.
        if (shift <= 0) place++;  // else the next one has moved up to here
    }
    return order;
}

/// Calls `show` whenever the record gains or loses its meaning.
void FollowMeaning(RControl& control, const RPluginParameterInfo& record, std::function<void(bool)> show) {
    // The record is captured by reference, so it must outlive the control.
    Follow(
        control, [&record] { return record.enabled.Get(); }, [&record, show] { show(record.enabled); });
}

}  // namespace

// Walks once through the records in display order and keeps a cursor: the row that takes groups,
// the container that takes parameters and the grid inside that container. A group record moves the
// cursor into a new panel; other records are placed where it stands. The builder lives only for
// one BuildControls call, so handlers that stay behind must capture the panel, controls or records
// and not the builder.
class RPluginParameters::Builder {
public:
    Builder(RPluginParameters& panel, RControl& main, bool advanced)
        : panel(panel), main(main), advanced(advanced), records(panel.plugin->description.parameters) {}
    void Build();

private:
    bool IsShown(const RPluginParameterInfo& record) const;
    void StartGrid(const RPluginParameterInfo& record);
    void StartFirstRow(const std::vector<int>& order);
    void AddRecord(int index, int place);
    void AddWithLabel(RControl& control, const RPluginParameterInfo& record);
    void AddWithoutLabel(RControl& control);
    void AddSwitchToCaption(int index);
    void AddAction(int index, int place);
    void AddGroup(int index, int place);
    void AddAdvancedButton();

    RPluginParameters& panel;
    RControl& main;
    const bool advanced;
    const std::span<RPluginParameterInfo> records;
    const RValueControlKind kind = REditor::Current().GetMode();
    const int mode = static_cast<int>(kind);

    int defaultColumns = 1;
    RLayout* row = nullptr;       // of groups
    RControl* current = &main;    // takes the next parameter,
    RLayoutGrid* grid = nullptr;  // in this
    // Stays on the last framed group while unframed ones follow, since a switch meant for a
    // caption needs a frame to sit in.
    RControl* lastFramedGroup = nullptr;
};

void RPluginParameters::BuildControls(bool advanced) {
    Builder(*this, BuildAreas(), advanced).Build();
}

void RPluginParameters::Builder::Build() {
    if (records.empty()) return;
    const std::vector<int> order = Reorder(records, mode);
    // Comes before the first grid, because it may move current into a container of its own and the
    // grid is made inside current.
    StartFirstRow(order);
    // The first record in display order sets the default for the whole panel, even if that record
    // is not shown itself. Without a number of its own it counts as 1.
    defaultColumns = std::max(records[order[0]].layout.columns[mode], 1);
    StartGrid(records[order[0]]);
    for (int place = 0; place < std::ssize(order); place++)
        if (IsShown(records[order[place]])) AddRecord(order[place], place);

    const auto isAdvanced = [](const RPluginParameterInfo& record) { return record.layout.advanced; };
    if (!advanced && std::ranges::any_of(records, isAdvanced)) AddAdvancedButton();
}

bool RPluginParameters::Builder::IsShown(const RPluginParameterInfo& record) const {
    const RPluginParameterInfo::Layout& layout = record.layout;
    // With equal flags a record appears in both the panel and the advanced window. With mainPanel
    // alone it appears only in the panel, with advanced alone only in the window. Hidden overrides
    // both.
    return !layout.hidden && (layout.mainPanel == layout.advanced || layout.advanced == advanced);
}

void RPluginParameters::Builder::StartGrid(const RPluginParameterInfo& record) {
    const int columns = record.layout.columns[mode];
    // A column is a pair of cells, so 2 columns make a grid 4 cells wide.
    grid = &current->AddLayout<RLayoutGrid>(kCellsOfAParameter * (columns > 0 ? columns : defaultColumns));
}

/// The first group may want to stand beside the parameters that belong to none.
void RPluginParameters::Builder::StartFirstRow(const std::vector<int>& order) {
    const auto first = std::ranges::find_if(order, [this](int index) {
        return records[index].kind == RParameterKind::Group && IsShown(records[index]);
    });
    // If that group starts a column, the loose parameters get a container in the same row, which
    // AddGroup then finds and joins. Otherwise they go straight into main.
    if (first == order.end() || !records[*first].layout.newColumn[mode]) return;
    row = &main.AddLayout<RLayoutTop>();
    current = &row->Add<RContainer>("MainContainer");
}

void RPluginParameters::Builder::AddRecord(int index, int place) {
    const RPluginParameterInfo& record = records[index];
    if (record.kind == RParameterKind::Group) return AddGroup(index, place);
    // A number of columns on a plain record starts a new grid below the previous one. For place 0
    // Build has made the grid already.
    if (place > 0 && record.layout.columns[mode] > 0) StartGrid(record);
    if (record.kind == RParameterKind::Action) return AddAction(index, place);
    // As long as no framed group has come, such a switch falls through and becomes an ordinary
    // control.
    if (record.kind == RParameterKind::Switch && record.layout.inCaption && lastFramedGroup)
        return AddSwitchToCaption(index);

    const auto [control, needsCaption] = CreateParameterControl(panel.GetSetting(index), *current, kind);
    // A record without a control is skipped, so FindControl returns null for it.
    if (!control) return;
    panel.controls[index] = control;
    if (needsCaption)
        AddWithLabel(*control, record);
    else
        AddWithoutLabel(*control);
}

void RPluginParameters::Builder::AddWithLabel(RControl& control, const RPluginParameterInfo& record) {
    const RTextFlags textFlags = kind == RValueControlKind::Tracker ? kCaptionText : kCenteredCaptionText;
    RStatic& label = grid->Add<RStatic>(record.key + "Label", RContent::CreateText(record.name, textFlags));
    label.layoutBorder.x = kLabelBorder;
    if (record.layout.bold) label.SetFont(RStdFont::Bold);
    if (kind == RValueControlKind::Knob) label.layoutPlacement = RAlignment::Center;
    label.SetEnabled(control.IsEnabledItself());
    control.partner = &label;
    // The label was added first and holds the left cell, so the control lands in the cell to its
    // right.
    grid->Insert(control);
}

void RPluginParameters::Builder::AddWithoutLabel(RControl& control) {
    grid->Insert(control);
    // Takes both cells of the pair, so that the parameters after it stay aligned with their
    // columns.
    grid->SetHSpan(control, kCellsOfAParameter);
}

void RPluginParameters::Builder::AddSwitchToCaption(int index) {
    const RPluginParameterInfo& record = records[index];
    RControl& group = *lastFramedGroup;
    RCaptionButton& button = group.AddCaptionButton(record.key, record.name);
    button.help = record.help;
    Tie(group, button, panel.GetSetting(index));
    FollowMeaning(group, record, [&](bool on) {
        // Redraws the group only if the state has really changed.
        if (std::exchange(button.enabled, on) != on) group.Refresh();
    });
}

void RPluginParameters::Builder::AddAction(int index, int place) {
    const RPluginParameterInfo& record = records[index];
    RButton& button = current->Add<RButton>("Button" + RString::FromInteger(place), record.name);
    button.SetHelp(record.help);
    button.OnClick.Connect(&button, [&record, index](auto*, auto&) {
        // The action is looked up at the click, and a record without one makes a button that does
        // nothing.
        if (record.action) record.action(index);
    });
    FollowMeaning(button, record, [&button](bool on) { button.SetEnabled(on); });
    panel.controls[index] = &button;
    AddWithoutLabel(button);
}

void RPluginParameters::Builder::AddGroup(int index, int place) {
    const RPluginParameterInfo& record = records[index];
    // A group joins the row of its predecessor only if it asks for a new column in this mode; any
    // other group opens a row of its own below.
    const bool joinsRow = row && record.layout.newColumn[mode];
    if (!joinsRow) row = &main.AddLayout<RLayoutTop>();

    RPanel& group = row->Add<RPanel>("Group" + RString::FromInteger(place), record.layout.framed);
    group.minimalClientSize.x = kNarrowestGroup;
    group.SetCaption(record.name);
    group.SetHelp(record.help);
    // Without a help text the caption offers no help.
    if (record.help.IsEmpty()) group.SetShowHelp(group.GetShowHelp() & ~kCaptionHelp);
    group.flags.collapsable = panel.everyGroupCollapsible || record.layout.collapsible;
    if (joinsRow) {
        // The last group of a row collapses all of it.
        current->flags.collapsable = false;
        // Here current is still the left neighbour, either the previous group or the container of
        // the loose parameters. In a row A, B, C this links C to B and B to A, and only C can keep
        // its collapse button.
        group.collapseGroup = current;
        if (!record.layout.framed) group.AddLayout<RLayoutOccupyBorder>(kGapBeforeUnframedGroup);
    }
    if (record.layout.icon)
        group.AddLayout<RLayoutRight>().Add<RStatic>("icon", RContent::CreateReference(record.layout.icon));

    // The cast gives null for a group without presets as well as for presets of another type, and
    // both go without the preset controls.
    if (auto* presets = dynamic_cast<RPresetManagerPluginGroup*>(record.presets.get()))
        AddGroupPresets(group, *presets);
    if (record.flag) AddCaptionSwitch(group, panel.GetSetting(index), "enable");
    FollowMeaning(group, record, [&group](bool on) { group.SetEnabled(on); });

    // From here on parameters go into this group. The grid must be started after this, since
    // StartGrid uses current.
    panel.controls[index] = current = &group;
    if (record.layout.framed) lastFramedGroup = &group;
    StartGrid(record);
}

void RPluginParameters::Builder::AddAdvancedButton() {
    RButton& button =
        main.AddLayout<RLayoutTop>().Add<RButton>("AdvancedButton", RTranslate("Advanced settings"));
    button.SetFont(RStdFont::Large3);
    button.OnClick.Connect(&panel, &RPluginParameters::OnAdvancedButton);
}
