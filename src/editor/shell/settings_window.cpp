/*
 * Builds a window with three panels of check boxes: general switches, channel modes and levels of
 * protection. Switches shared by all instances go through Keep, which stores a change at once and
 * puts the box back if that fails. Values of this instance are tied to the box as settings, so the
 * box reads and writes them directly. The two lists of choices use TieChoice, which makes one box
 * out of several stand for one value.
 */
#include "editor/shell/settings_window.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/editor_settings.h"
#include "editor/presets/web_commands.h"
#include "editor/setting.h"
#include "editor/shell/channel_modes.h"
#include "editor/shell/surround_window.h"
#include "gui/controls/button.h"
#include "gui/controls/panel.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "plugin/plugin_settings.h"

namespace {

// The block size is both what a choice writes and what tells which box is on, so the sizes must
// differ from each other. Smaller blocks cost more CPU.
constexpr struct {
    const char *title, *description;
    int blockSize;
} kProtectionLevels[] = {
    {"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
    {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
    {"High protection", "High quality, higher CPU hit.", 32},
    {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
    {"Extreme protection",
     "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

RCheckBox& AddBox(RControl& panel, const RString& key, const RString& markup) {
    // Each box gets a layout of its own, so right after this call the panel's last layout is the
    // row of this box. Callers rely on that to put a button beside it.
    return panel.AddLayout<RLayoutTop>().Add<RCheckBox>(key, RContentDataPtr::CreateWithSTML(markup));
}

RCheckBox& AddBox(RControl& panel, const RString& key, const char* title, const char* description) {
    return AddBox(panel, key, "<p><b>" + RTranslate(title) + "</b><p>" + RTranslate(description));
}

/// Makes the box the one of a group that is on while the setting has this value.
void TieChoice(RCheckBox& box, RCheckBoxGroup& group, const RSetting& setting, int value,
               const std::function<void()>& choose) {
    // Only switching on does something. The box that goes off because another was chosen must not
    // write, or it would disturb the new value.
    const auto write = [=](double on) {
        if (on) choose();
    };
    // The state is derived by comparison: with a block size of 32 only the box for 32 reads as on,
    // and with 64, which no level has, none does.
    Tie(box, RSetting([=] { return setting.Get() == value; }, write).Unlocked());
    group.Add(box);
}

/// For as long as the control lives.
template <class Params>
void On(RControl& control, REvent<Params>& event, std::function<void()> action) {
    event.Connect(&control, [action = std::move(action)](auto*, auto&) { action(); });
}

}  // namespace

RSettingsWindow::RSettingsWindow(REditor& editor)
    : RWindow(&editor, "Settings", RTranslate("Settings")), plugin(editor.plugin) {
    RLayout& column = AddLayout<RLayoutGrid>(1);
    const auto addPanel = [&](const char* key, const char* caption) -> RControl& {
        RPanel& panel = column.Add<RPanel>(key);
        panel.SetCaption(RTranslate(caption), RCaptionType::Small);
        return panel;
    };
    AddGeneralPanel(addPanel("general", "General settings"));
    AddChannelPanel(addPanel("Channel", "Channel mode"));
    AddProtectionPanel(addPanel("Modulator", "Modulator & automation protection"));
}

void RSettingsWindow::Keep(RCheckBox& box, const RStoredSwitch& stored, const char* notice) {
    // Set before the handler is connected, so that filling in the box cannot store anything.
    box.SetChecked(stored.Get());
    On(box, box.OnNotify, [=, this, &box] {
        // If storing fails, the error is shown and the box returns to what is really stored. The
        // notice comes only after success.
        if (!RMessageDialog::RunOrShowError(this, [&] { stored.Set(box.IsChecked()); }))
            box.SetChecked(stored.Get());
        else if (notice)
            RMessageDialog::ShowInformation(RTranslate(notice), this);
    });
}

void RSettingsWindow::AddGeneralPanel(RControl& panel) {
    Keep(AddBox(panel, "enableonlinepresetexchange", "Enable online preset exchange",
                "This feature shares your presets and receives presets from other users."),
         kOnlinePresetExchange);
    // Must directly follow its box, since it takes the row that was added last.
    auto& exchange =
        panel.GetLastLayout()->Add<RButton>("onlinepresetexchangenow", RTranslate("Exchange now!"));
    // Zero keeps the button at its own width and leaves the rest of the row to the box.
    exchange.layoutRatio.x = 0;
    On(exchange, exchange.OnClick, [this] { ExchangePresetsNow(*this, plugin.GetPresets()); });

    Keep(AddBox(panel, "showconfirmations", "Show confirmations for destructive actions",
                "Should a confirmation window be shown when reseting settings etc.?"),
         kConfirmationEnabled);
    // Processing is set up again after the change, because it depends on the upsampling.
    Tie(AddBox(panel, "hqupsampling", "High-quality upsampling",
               "Provides maximum quality when upsampling, but requires more CPU and induces latency."),
        RSetting(plugin.highQualityUpsampling).Afterwards([this] { plugin.InitProcessing(); }));
    // This instance keeps the numbers by which the host knows its parameters.
    Keep(
        AddBox(panel, "automationcompatibilitymode", "Automation compatibility mode",
               "Fixes host automation assignments. Note that it is a system global setting."),
        kAutomationCompatibilityMode,
        "The automation compatibility mode has been changed. You need to restart the plugin in order for the "
        "settings to change effect. Note that this setting should be disabled only if your host does not "
        "select "
        "correct parameters after updating the plugin.");

    RCheckBox& tablet =
        AddBox(panel, "TabletMode", "Tablet mode",
               "Enables better support for tablets at the expense of worse support for mouse.");
    Tie(tablet, RSetting(tabletMode).Unlocked());
    // The tie above changes the variable in memory, and this handler writes it to storage. A
    // failure shows the error but does not turn the box back.
    On(tablet, tablet.OnNotify, [this] { RMessageDialog::RunOrShowError(this, SaveTabletMode); });

    Keep(AddBox(panel, "SurroundActivated", "Activate surround",
                "You may disable surround for some older hosts, which do not support surround compliant "
                "plugins."),
         kSurround,
         "Please restart your host for the settings to take effect. You may also need to make your host "
         "rescan "
         "the plugins.");
}

void RSettingsWindow::AddChannelPanel(RControl& panel) {
    for (int i = 0; i < kChannelModeCount; i++)
        TieChoice(AddBox(panel, {}, BuildHelpParagraph(RChannelMode(i))), channelModes, plugin.channelMode, i,
                  [this, i] { SetChannelMode(plugin, RChannelMode(i)); });

    // The loop has just added the row of the last mode, which is taken to be surround. That mode
    // must therefore stay the last one.
    RLayout& surroundRow = *panel.GetLastLayout();
    // The front control of the row is the box itself, as nothing else has been added yet. The
    // switch is read once here, so a change in the general panel shows only when the window is
    // made again.
    if (!kSurround.Get()) return surroundRow.GetControls().front()->SetEnabled(false);
    auto& button = surroundRow.Add<RButton>("SurroundSettings", RTranslate("Surround settings"));
    button.layoutRatio.x = 0;
    // The window can live on the stack because ShowModal returns only when it is closed.
    On(button, button.OnClick, [this] { RSurroundSettingsWindow(this, plugin).ShowModal(); });
}

void RSettingsWindow::AddProtectionPanel(RControl& panel) {
    const RSetting blockSize = plugin.maxLFOBlockSize;
    // The handlers keep copies of the setting and the level, as both locals end with this
    // function.
    for (const auto& level : kProtectionLevels)
        TieChoice(AddBox(panel, {}, level.title, level.description), protectionLevels, blockSize,
                  level.blockSize, [=] { blockSize.Set(level.blockSize); });
}
