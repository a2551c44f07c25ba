/*
 * Fills a container with a row of modulator buttons, each with a checkbox that switches its
 * modulator, and ends the row with the button for the common menu. The editor owns the windows and
 * the menu, and the buttons reach them through references. The checkbox works through a setting
 * made of two functions, because switching may also have to save the targets' values and tell the
 * host.
 */
#include "editor/modulation/modulator_strip.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/learn_button.h"
#include "editor/modulation/modulator_editor.h"
#include "editor/modulation/modulators_menu.h"
#include "editor/owned_window.h"
#include "editor/setting.h"
#include "gui/controls/check_box.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr const char* kButtonHelp =
    "<name>Modulator button</name> displays settings of the modulator. It also contains checkbox which you "
    "can use to enable or disable the modulator. Click on it using your right mouse button or use the "
    "<reference><img icon=pencil> button</reference> to display additional menu with learning capabilities - "
    "<reference>Learn</reference> activates the learning mode, <reference>Clear & learn</reference> also "
    "deletes all associated parameters and then activates the learning mode. After that every parameter you "
    "touch will be associated to the modulator including the range you moved. Learning mode is then stopped "
    "by clicking the modulator button.";
constexpr const char* kPencilHelp =
    "<name><img icon=Pencil> button</name> shows <reference>smart learn</reference> menu. You can also use "
    "right mouse button. In smart learn mode the modulator does not work and rather records your actions. "
    "You can use every automatable parameter and use it normally. When you change a parameter, the plugin "
    "associates it with the modulator and also records the interval of values you set.<p><example>For "
    "example, to record a frequency slider and make a modulator control it from 1Hz to 10Hz, just enable the "
    "smart learn mode, click the slider the move it from 1Hz to 10Hz. Then disable the learning mode by "
    "clicking on the button.</example>";

// The functions refer to the modulator and the modulation, so both have to outlive the control
// that gets this setting.
RSetting MakeEnableSwitch(RLFO& modulator, const RModulation& modulation) {
    // Past learning, or a modulator that is switched meanwhile would go on to switch itself off. Its targets
    // may come back to other values than the host knows.
    return RSetting([&] { return modulator.IsEnabled(); },
                    [&](double on) {
                        // Saving the targets' values and switching belong to one edit, in this
                        // order.
                        EditAndTellHost([&] {
                            // While all are off, the targets' own values are those that they have now.
                            if (!modulation.modulatorsEnabled) modulator.targets.BackUpValues();
                            // The setting passes numbers: 0 is off and anything else is on.
                            modulator.SetEnabled(on != 0);
                        });
                    })
        .Unlocked();
}

// Makes the button, its window and its checkbox for one modulator. The three functions handed to
// the button can run after this one has returned, so they refer only to the owned window, the
// editor and the modulator, and to none of the local values.
void AddModulatorButton(RLayout& row, REditor& editor, RLFO& modulator) {
    auto& window = editor.AddOwnedObject<ROwnedWindow<LFOEditor>>();
    // Keys count from 0, unlike the title: the button "lfo0" is captioned "Modulator 1".
    const RString number = RString::FromInteger(modulator.index);
    auto& button = row.Add<RLearnButton>("lfo" + number, modulator.targets,
                                         RLearnButtonOwner{
                                             .getCaption = [&] { return LFOEditor::GetTitle(modulator); },
                                             .openEditor = [&] { window.Create(editor, modulator).Show(); },
                                             .closeEditor = [&] { window.Close(); },
                                             .help = kButtonHelp,
                                             .pencilHelp = kPencilHelp,
                                             .documented = modulator.index == 0,
                                         });

    RCheckBox& box = button.AddLayout<RLayoutLeft>().Add<RCheckBox>("enable" + number);
    box.layoutRatio = {0, 100};
    // Only the button of modulator 0 is marked as documented, and its checkbox has to agree with
    // it.
    box.flags.documented = button.flags.documented;
    Tie(box, MakeEnableSwitch(modulator, editor.plugin.modulation));
}

}  // namespace

// Has to be called while the editor that gets the buttons is the current one, since everything is
// taken from REditor::Current().
void CreateModulatorButtons(RControl& container) {
    REditor& editor = REditor::Current();
    RLayout& row = container.AddLayout<RLayoutTop>();
    for (RLFO& modulator : editor.plugin.modulation.modulators) AddModulatorButton(row, editor, modulator);

    RButton& button = row.Add<RButton>("LFOMenu", RStdIcon::Process);
    button.layoutRatio.x = 0;
    button.SetHelp(
        RTranslate("<name><img icon=process> button</name> displays additional menu containing features for "
                   "modulator presets and randomization."));
    // The editor owns the menu object, so it is still there when the button is clicked long after
    // this function has ended.
    button.OnClick.Connect(&editor.AddOwnedObject<RModulatorsMenu>(editor),
                           [](RModulatorsMenu* menu, auto&) { menu->Show(); });
}
