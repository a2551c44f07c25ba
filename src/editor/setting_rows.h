#pragma once
#include "editor/setting.h"
#include "gui/controls/panel.h"

class RLayoutGrid;

/// What a row's setting is shown in.
enum class RRowControl {
    Fitting,   ///< a check box for a flag, a switcher for names, else the editor mode's kind of control
    NoKnob,    ///< the same, with a tracker in place of a knob
    Tracker,   ///< in every mode
    Switcher,  //
    Selector,
    CheckBox,
    SwitchButton,
};

/// One line of a panel. Caption and help are translated when it is built.
///
///     RPanel& panel = AddPanel(page, {"Project", "Project onto the LFO shape", kHelp}, settings.project);
///     AddGrid(panel, 2, 4);
///     AddRows(panel, {
///         {"Phase", "Phase", kPhaseHelp, settings.parameters[Phase]},
///         {"Depth", "Depth", kDepthHelp, settings.depth, AsNumber<RValuePercents>(0, 1, 0.5)},
///         {"Mode", "Mode", kModeHelp, settings.mode, AsChoice(kModes)},
///     });
struct RSettingRow {
    RString key, caption, help;
    RSetting setting;
    RValueMaker value = {};
    RRowControl control = RRowControl::Fitting;
};

/// The editor mode in which panels are built; sliders where there is no editor.
RValueControlKind GetMode();
/// Into the panel's last layout, or a new grid of two columns. A row takes two cells; without a caption, one.
RControl& AddRow(RControl& panel, const RSettingRow& row);
void AddRows(RControl& panel, std::initializer_list<RSettingRow> rows);
/// A grid with so many cells in a line: in the editor mode "Sliders", and in the other two.
RLayoutGrid& AddGrid(RControl& panel, int withSliders, int otherwise);

struct RPanelTitle {
    RString key, caption, help;
    RCaptionType type = RCaptionType::Small;
};
/// A panel with a caption bar, in a new strip at the top of what the parent's layouts leave.
RPanel& AddPanel(RControl& parent, const RPanelTitle& title);
RPanel& AddPanel(RControl& parent, const RPanelTitle& title, const RSetting& onOff);
/// The panel's contents are disabled while the setting is off; its caption buttons are not.
void EnableContentsBy(RControl& panel, const RSetting& onOff);
/// The on/off switch of a caption bar. While it is off, the panel's contents are disabled.
RCaptionButton& AddCaptionSwitch(RControl& panel, const RSetting& onOff, const RString& key = "enabled",
                                 const RString& help = {});
