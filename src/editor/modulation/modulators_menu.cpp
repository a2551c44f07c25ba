/*
 * Offers the commands for all modulators in a pop-up menu and carries out the chosen one. Show
 * does not wait; the choice comes later through OnChoice as the number of the command, and after
 * randomizing, switching or a preset change the host is told of the new values.
 */
#include "editor/modulation/modulators_menu.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/presets/preset_bar.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/lists/menu.h"

RModulatorsMenu::RModulatorsMenu(REditor& editor)
    : editor(editor),
      presets(CreatePresetBar(editor, editor.plugin.modulation.presets, {.buttons = RPresetButtons::None})) {
    editor.plugin.modulation.presets.onChange.Connect(this,
                                                      [](RModulatorsMenu* self, auto&) { self->TellHost(); });
}

// Defined here, where RMenu is complete: the header only declares it, and deleting the menu needs
// the full type.
RModulatorsMenu::~RModulatorsMenu() = default;

void RModulatorsMenu::Show() {
    // Held as a member because the menu stays open after this function returns. A menu left from
    // an earlier call is deleted here.
    menu = std::make_unique<RMenu>();
    const auto add = [this](const char* title, const char* description, RStdIcon icon, Command command) {
        menu->AddItem(RTranslate(title), RTranslate(description), icon, command);
    };
    add("Enable modulators", "Enables or disables the modulators.",
        editor.plugin.modulation.modulatorsEnabled ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff, SwitchAll);
    add("Randomize", "Generates random settings for the modulators using full randomization.",
        RStdIcon::Process, Randomize);
    add("Randomize (only enabled)", "Generates random settings, but only for enabled modulators.",
        RStdIcon::Process, RandomizeEnabled);
    add("Presets", "Shows modulator presets.", RStdIcon::Load, Presets);
    menu->OnChoice.Connect(this, &RModulatorsMenu::OnModulatorsMenu);
    menu->ShowModeless(&editor);
}

void RModulatorsMenu::OnModulatorsMenu(const ROnItemParams<int64_t>& choice) {
    RModulation& modulation = editor.plugin.modulation;
    // Comes first because each case below returns.
    editor.ShowSettingsSoon();
    switch (choice.item) {
        case Presets:
            return presets.OpenPresetWindow();
        case SwitchAll:
            return EditAndTellHost([&] { modulation.SetModulatorsEnabled(!modulation.modulatorsEnabled); });
        case Randomize:
            RMessageDialog::RunOrShowError(&editor, [&] { modulation.RandomizeAll(); });
            // Sent even if the randomization failed, since some modulators may have new settings
            // by then.
            return TellHost();
        case RandomizeEnabled:
            RMessageDialog::RunOrShowError(&editor, [&] { modulation.RandomizeEnabled(); });
            return TellHost();
    }
}

void RModulatorsMenu::TellHost() {
    for (RLFO& modulator : editor.plugin.modulation.modulators) SendOwnParameters(modulator);
}
