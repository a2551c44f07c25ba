/*
 * Builds the window of one multiparameter: its texts, mode and switch time, and below them the
 * parameters that it moves, with one page for range and shape and another for banks. Most controls
 * are tied to settings, but the texts are plain strings that a load can replace, so they are
 * accessed under the state lock and compared with the last known text. When settings are replaced,
 * the window or its text dialog closes if what it was editing is gone. Copy and paste go through
 * XML, with a way back if reading fails.
 */
#include "editor/modulation/multiparameter_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/bank_panel.h"
#include "editor/modulation/multiparameter_controls.h"
#include "editor/modulation/target_list_panel.h"
#include "editor/setting_rows.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/dialogs/text_prompt.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "module/module.h"

namespace {

constexpr const char* kNameHelp =
    "<name>Name</name> specifies name of the parameter, which is shown on the multiparameter button. The "
    "name is also used for active presets - if the name is specified, then the multiparameter serves as a "
    "parameter for the active preset. However if the first character is *, then the parameter is hidden. "
    "This is useful if you need some internal multiparameters, which you don't want to show.";
constexpr const char* kGroupHelp =
    "<name>Group</name> can be used to put some multiparameters into the same group, which results in "
    "placing them in the same panel on the active preset editor.";
constexpr const char* kModeHelp =
    "<name>Mode</name> controls the behaviour of the multiparameter. <value>Normal</value> mode makes the "
    "multiparameter work like any other slider. <value>Switch</value> mode hides the slider and shows a "
    "button instead. The button has 2 states. By pushing the button the multiparameter, the multiparameter "
    "value goes from 0% to 100% over a specified time interval. By unpushing the button the value goes back "
    "to 0%. You could do the same thing having the multiparameter in normal mode and moving the slider from "
    "left to right and then back, but this performs that manually and maintains the time interval. "
    "<value>Trigger</value> mode is similar to switch mode, but the button has only a single state and when "
    "you push it, the value automatically goes from 0% to 100% and then back without any need to push the "
    "button again.";
constexpr const char* kValueModeHelp =
    "<name>Value mode</name> controls units displayed on the multiparameter. <value>Percents</value> mode "
    "lets the plugin display percents from 0% to 100%. <value>By first parameter</value> mode uses the "
    "current value of the first parameter controlled by the multiparameter. For example, if you want to "
    "control a plugin gain, but also in addition to the changed gain control other parameters, you may still "
    "want to call the multiparameter gain and the units should be decibels as usual, not percents which do "
    "not make much sense for that parameter.";
constexpr const char* kSwitchTimeHelp =
    "<name>Switch time</name> defines time needed to switch from the minimum value to the maximum one, or "
    "conversely. It is used only in <value>switch</value> and <value>trigger</value> modes.";
constexpr const char* kSetDefaultHelp =
    "<name>Set current value as defaut</name> stores current value as default one for the multiparameter.";
constexpr const char* kInterpolateHelp =
    "<name>Interpolate values</name> controls if the parameter value will be interpolated between banks or "
    "if it will take the value from the nearest bank. For example, when bank A contains value 0% for the "
    "parameter and bank B contains 100% and you set the multiparameter to 30%, then when interpolation is "
    "enabled, 30% is selected for that parameter, when the interpolation is disabled, the nearest value, 0%, "
    "is selected.";

}  // namespace

// Keeps loadedStates as it is now, which lets OnSettingsReplaced tell whether a state has been
// loaded since the window opened.
MultiParameterEditor::MultiParameterEditor(REditor& editor, RMultiParameter& multiParameter)
    : RWindow(&editor, "MultiParameterEditor" + RString::FromInteger(multiParameter.index + 1),
              GetMultiParameterTitle(multiParameter.index)),
      editor(editor),
      multiParameter(multiParameter),
      loadedStates(editor.plugin.loadedStates),
      clipboard({.name = "SundrelMultiParameter",
                 .readWrite = [this](const RXmlContext& xml) { ReadWriteClipboard(xml); },
                 .copyKey = "Copy",
                 .pasteKey = "Paste"}) {
    SetHelp(RModule::GetInstance().LoadDocumentation("FMultiParameter"));
    minimalClientSize.x = 700;
    flags.tabStop = true;  // or the first text field would take keys that are meant for the host
    clipboard.AttachButtons(*this, true, false);
    clipboard.OnChange.Connect(
        this, [](MultiParameterEditor* self, auto&) { SendOwnParameters(self->multiParameter); });
    AddGlobalSettings();
    AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
    AddTargets();
    editor.OnSettingsReplaced.Connect(this, &MultiParameterEditor::OnSettingsReplaced);
}

MultiParameterEditor::~MultiParameterEditor() = default;

void MultiParameterEditor::AddGlobalSettings() {
    RControl& panel = AddLayout<RLayoutTop>().Add<RContainer>("global");
    // Four columns: the two buttons at the end span two each and so fill a row together, and the
    // switch time spans three to use the room beside its label.
    auto& grid = panel.AddLayout<RLayoutGrid>(4);
    AddTextField(panel, "Name", kNameHelp, multiParameter.name);
    AddTextField(panel, "Group", kGroupHelp, multiParameter.group);
    AddRows(panel, {
                       {"Mode", "Mode", kModeHelp, multiParameter.mode, AsChoice(kMultiParameterModes)},
                       {"ValueMode", "Value mode", kValueModeHelp, multiParameter.valueMode,
                        AsChoice(kMultiParameterValueModes)},
                   });
    // The limits, the default and the taper come from the parameter itself, so a changed range
    // needs changing only there.
    const RPluginParameterInfo& time = multiParameter.switchTime;
    grid.SetHSpan(
        AddRow(panel,
               {"SwitchTime", "Switch time", kSwitchTimeHelp,
                RSetting(multiParameter.switchTime).EnabledIf([this] { return multiParameter.IsSwitch(); }),
                AsNumber<RValueTimeMS>(time.minimum, time.maximum, time.standard, time.taper),
                RRowControl::Tracker}),
        3);

    auto& setDefault = grid.Add<RButton>("SetDefault", RTranslate("Set current value as defaut"));
    grid.SetHSpan(setDefault, 2);
    setDefault.SetHelp(RTranslate(kSetDefaultHelp));
    setDefault.OnClick.Connect(this, &MultiParameterEditor::OnSetDefault);
    auto& info = grid.Add<RButton>("Info", RTranslate("Edit information about the multiparameter"));
    grid.SetHSpan(info, 2);
    info.OnClick.Connect(this, &MultiParameterEditor::OpenInfoEditor);
}

// A two-way link between a text field and a string setting. Here known holds the text that both
// last agreed on. Typing sets known and the setting together, so the later comparison finds no
// difference and leaves the field alone. If a preset turns "Gain" into "Width", known is still
// "Gain", and the field is rewritten.
void MultiParameterEditor::AddTextField(RControl& panel, const char* key, const char* help, RString& text) {
    auto& field = AddLabeled<REdit>(panel, RTranslate(key), key);
    field.SetHelp(RTranslate(help));
    // Only another's change is shown: what was typed may be ahead of the setting.
    RString& known = field.AddOwnedObject<RString>();
    field.OnNotify.Connect(this, [&](MultiParameterEditor* self, auto&) {
        const RLocker state(self->editor.plugin.stateLock);
        text = known = field.GetText();
        self->editor.ShowSettingsSoon();
    });
    // The watched value is a constant, because the comparison with known below decides whether
    // there is anything to show.
    Follow(
        field, [] { return 0; },
        [&, this] {
            {
                // The lock covers only the comparison and the copy into known; SetText then works
                // from known with the lock released.
                const RLocker state(editor.plugin.stateLock);
                if (std::exchange(known, text) == text) return;
            }
            field.SetText(known);
        });
}

void MultiParameterEditor::AddTargets() {
    auto& targets = AddClient<RTargetListPanel>("MultiParamParameters", multiParameter.targets,
                                                RTargetListPanel::Owner::MultiParameter);
    targets.minimalClientSize.x = 150;
    targets.AddList(targets.AddLayout<RLayoutLeft>());
    targets.AddLayout<RLayoutGrid>(2);
    targets.AddParameterButton(targets);
    // Both pages are built once and stay, so a change of mode only alters which one is visible.
    auto& pages = targets.AddLayout<RLayoutSwitch>();

    RControl& normal = pages.Add<RContainer>("Normal");
    targets.AddRange(normal);
    targets.AddShape(normal.AddLayout<RLayoutVertical>());

    RControl& banks = pages.Add<RContainer>("Bank");
    banks.AddLayout<RLayoutTop>();
    // The function has to return a reference, as its auto& says: plain auto would give a copy, and
    // the setting needs the target's own field to write to.
    AddRow(banks, {"Interpolate",
                   "Interpolate values",
                   kInterpolateHelp,
                   targets.SettingOf([](RTargetParameter & target) -> auto& { return target.interpolate; }),
                   {},
                   RRowControl::CheckBox});
    banks.AddLayout<RLayoutOccupyBorder>(0, 8, 0, 0);
    banks.AddClient<RBankPanel>("Banks", multiParameter, targets);

    const auto hasBanks = [this] { return multiParameter.mode == RMultiParameterMode::Banks; };
    // hasBanks is copied because it is a local value, and the function that shows the pages can
    // run again after this one has returned.
    Follow(targets, hasBanks, [&, hasBanks] {
        const bool shown = hasBanks();
        normal.SetVisible(!shown);
        banks.SetVisible(shown);
    });
}

// Serves both copy and paste. The present state is written out in either case: for a copy it is
// the result, for a paste it is what gets read back if the new data fails, after which the error
// goes on to the caller.
void MultiParameterEditor::ReadWriteClipboard(const RXmlContext& xml) {
    const RLocker state(editor.plugin.stateLock);
    RXmlItem before("MultiParameter");
    multiParameter.ReadWriteXML(RXmlContext::Store(before));
    if (xml.IsSaving()) {
        xml.GetItem() = std::move(before);
        return;
    }
    // Only a paste gets this far, so a copy does not take the processing lock. The state lock
    // comes first, as in LFOEditor::LoadModulator.
    const RLocker processing(editor.plugin.processingLock);
    // Asked for before reading, so that the controls are brought up to date after a failed paste
    // too.
    editor.ShowSettingsSoon();
    try {
        multiParameter.ReadWriteXML(xml);
    } catch (...) {
        multiParameter.ReadWriteXML(RXmlContext::Load(before));
        throw;
    }
}

void MultiParameterEditor::OnSetDefault(const ROnClickParams&) {
    // Controls tied by TieValue follow this default, so they need no call from here.
    RSetting(multiParameter.value.standard).Set(multiParameter.value.value);
}

// Notes what the dialog starts from before it opens, namely loadedSettings and the text, because
// IsInfoReplaced compares both with the present ones.
void MultiParameterEditor::OpenInfoEditor(const ROnClickParams&) {
    loadedSettings = editor.plugin.loadedSettings;
    editedInfo = RMultiParameterTexts(multiParameter).info;
    infoEditor = REditTextDialog::OpenMultiLine(this, {}, editedInfo,
                                                {.title = RTranslate("Specify multiparameter information")});
    infoEditor->OnText.Connect(this, &MultiParameterEditor::OnInfoChanged);
}

/// Many snapshots and presets have no text, so that it does not tell them apart.
bool MultiParameterEditor::IsInfoReplaced() const {
    // Either difference is enough. Comparing the texts also finds one that was changed by other
    // means than a load, such as a paste into this window.
    const RLocker state(editor.plugin.stateLock);
    return editor.plugin.loadedSettings != loadedSettings || multiParameter.info != editedInfo;
}

void MultiParameterEditor::OnInfoChanged(const ROnStringParams& params) {
    // Held from the check to the write, so that no load under the same lock can come between them
    // and have its text overwritten. IsInfoReplaced takes the lock again, which it has to allow.
    const RLocker state(editor.plugin.stateLock);
    if (IsInfoReplaced()) return;
    multiParameter.info = params.text;
    editor.ShowSettingsSoon();
}

void MultiParameterEditor::OnSettingsReplaced(const ROnNotifyParams&) {
    // A newly loaded state ends the whole window, while a change of settings alone can end only
    // the text dialog and leaves the window open.
    if (editor.plugin.loadedStates != loadedStates) return CloseWindow();
    // What is being written was meant for the text of another snapshot or preset.
    if (infoEditor && IsInfoReplaced()) infoEditor->CloseWindow();
}
