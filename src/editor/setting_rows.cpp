/*
 * Turns described rows into controls of a panel. `AddRow` lets `AddControl` choose the control
 * from the row's wish, the setting's kind and the editor mode, and tie it to the setting, so that
 * it writes the setting and shows changes from elsewhere. A panel's on/off setting is followed in
 * the same way, to enable or disable the contents.
 */
#include "editor/setting_rows.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/selector.h"
#include "gui/controls/static.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "values/value_list.h"

namespace {

constexpr int kCellsOfARow = 2;

// Only a panel without a layout gets the default grid. Otherwise rows go into the layout added
// last, so `AddGrid` has to come before the rows meant for it.
RLayout& GetLayout(RControl& panel) {
    return panel.GetLastLayout() ? *panel.GetLastLayout() : panel.AddLayout<RLayoutGrid>(kCellsOfARow);
}

/// It shows its caption itself.
template <class Switch>
RControl& AddSwitch(RControl& panel, const RSettingRow& row) {
    RLayout& layout = GetLayout(panel);
    Switch& control = layout.Add<Switch>(row.key, RTranslate(row.caption));
    // The last layout need not be a grid; then there is nothing to span. In a grid of four cells,
    // two switches with captions fill a line, while one without a caption takes a single cell.
    auto* grid = dynamic_cast<RLayoutGrid*>(&layout);
    if (grid && !row.caption.IsEmpty()) grid->SetHSpan(control, kCellsOfARow);
    Tie(control, row.setting);
    return control;
}

template <class Control>
Control& AddBesideLabel(RControl& panel, const RSettingRow& row) {
    if (row.caption.IsEmpty()) return GetLayout(panel).Add<Control>(row.key);
    return AddLabeled<Control>(panel, RTranslate(row.caption), row.key);
}

// The order of the tests decides: a wished tracker wins over names, and names win over the editor
// mode. `NoKnob` still gives a value button in mode Button; it makes a difference only in mode
// Knob, where it leads to a tracker.
RControlValue& AddValueControl(RControl& panel, const RSettingRow& row, bool hasNames) {
    const RValueControlKind mode = GetMode();
    if (row.control == RRowControl::Tracker) return AddBesideLabel<RTracker>(panel, row);
    if (row.control == RRowControl::Switcher || hasNames) return AddBesideLabel<RSwitcher>(panel, row);
    if (mode == RValueControlKind::Button) return AddBesideLabel<RValueButton>(panel, row);
    if (mode == RValueControlKind::Knob && row.control == RRowControl::Fitting)
        return RControlValue::CreateValueControl(panel, mode, RTranslate(row.caption), row.key, {});
    return AddBesideLabel<RTracker>(panel, row);
}

RControl& AddControl(RControl& panel, const RSettingRow& row) {
    if (row.control == RRowControl::SwitchButton) return AddSwitch<RButton>(panel, row);
    if (row.control == RRowControl::Selector) {
        RSelector& selector = AddBesideLabel<RSelector>(panel, row);
        Tie(selector, row.setting, row.value);
        return selector;
    }
    // A flag without a maker ends here even if the row asks for a tracker or switcher; a maker
    // lets it through to the value controls.
    if (row.control == RRowControl::CheckBox || (row.setting.IsFlag() && !row.value))
        return AddSwitch<RCheckBox>(panel, row);

    // Made before the control, since a value that is a choice calls for a switcher.
    std::unique_ptr<RValue> value = row.value ? row.value(row.setting) : MakeRecordValue(row.setting);
    RControlValue& control = AddValueControl(panel, row, dynamic_cast<RValueChoice*>(value.get()));
    control.SetValue(std::move(value));
    Follow(control, row.setting);
    return control;
}

}  // namespace

RValueControlKind GetMode() {
    const REditor* editor = REditor::CurrentOrNull();
    return editor ? editor->GetMode() : RValueControlKind::Tracker;
}

RControl& AddRow(RControl& panel, const RSettingRow& row) {
    RControl& control = AddControl(panel, row);
    control.SetHelp(RTranslate(row.help));
    return control;
}

void AddRows(RControl& panel, std::initializer_list<RSettingRow> rows) {
    for (const RSettingRow& row : rows) AddRow(panel, row);
}

RLayoutGrid& AddGrid(RControl& panel, int withSliders, int otherwise) {
    return panel.AddLayout<RLayoutGrid>(GetMode() == RValueControlKind::Tracker ? withSliders : otherwise);
}

RPanel& AddPanel(RControl& parent, const RPanelTitle& title) {
    RPanel& panel = parent.AddLayout<RLayoutTop>().Add<RPanel>(title.key);
    panel.SetCaption(RTranslate(title.caption), title.type);
    panel.SetHelp(RTranslate(title.help));
    return panel;
}

RPanel& AddPanel(RControl& parent, const RPanelTitle& title, const RSetting& onOff) {
    RPanel& panel = AddPanel(parent, title);
    AddCaptionSwitch(panel, onOff);
    return panel;
}

void EnableContentsBy(RControl& panel, const RSetting& onOff) {
    Follow(
        panel, [=] { return onOff.Get(); }, [=, &panel] { panel.EnableChildren(onOff.Get() != 0); });
}

// The panel gets two followers for this one setting: one refreshes it for the button's sake, the
// other enables its contents.
RCaptionButton& AddCaptionSwitch(RControl& panel, const RSetting& onOff, const RString& key,
                                 const RString& help) {
    RCaptionButton& button = panel.AddCaptionButton(key, RStdIcon::Enable);
    button.help = RTranslate(help);
    Tie(panel, button, onOff);
    EnableContentsBy(panel, onOff);
    return button;
}
