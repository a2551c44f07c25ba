/*
 * Puts a button into the editor's caption that opens a popup of commands for the whole plug-in.
 * The editor owns the menu object, which fills a fresh popup at each click, so check marks and
 * available items match the editor's state at that moment. Commands are functions or lambdas that
 * take the editor, and the chosen one runs inside a shared error display. The settings and MIDI
 * windows are held by the menu object and not by the popup, so they can stay open after it is
 * gone.
 */
#include "editor/shell/plugin_menu.h"

#include "core/file.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "editor/editor_settings.h"
#include "editor/modulation/midi_settings_window.h"
#include "editor/owned_window.h"
#include "editor/presets/web_commands.h"
#include "editor/shell/maker_links.h"
#include "editor/shell/settings_window.h"
#include "gui/controls/caption_button.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/lists/menu.h"
#include "gui/style/shared_style.h"
#include "gui/style/style.h"
#include "module/module.h"
#include "values/identifiers.h"

namespace {

void OnEditStyle(REditor& editor) {
    editor.GetStyle().ShowConfiguration(&editor);
    // Saving follows as soon as the configuration returns, whatever the user did there, since no
    // result is checked.
    SaveStyleConfiguration();
}

void SetDefaultSize(REditor& editor) {
    SetDefaultSizeToCurrent(editor);
    RMessageDialog::ShowInformation(RTranslate("Default editor size has successfuly been set."), &editor);
}

void ResetDefaultSizeAndStyle(REditor& editor) {
    // A refusal leaves both size and style as they are.
    if (!RMessageDialog::AskQuestion(
            RTranslate("Are you sure you want to reset the default editor size and style?"), &editor))
        return;
    editor.plugin.ResetDefaultSize();
    // Deleting the stored file is all that resets the style. The style already loaded stays in
    // use, hence the request to restart.
    if (const RString style = GetStyleConfigurationPath(); RFile::Exists(style)) RFile::Delete(style);
    RMessageDialog::ShowInformation(
        RTranslate("Default editor size and style has successfuly been reverted to original settings. Please "
                   "restart your host for the changes to take effect."),
        &editor);
}

void SetDefaultSettings(REditor& editor) {
    editor.plugin.SetDefaultSettingsToCurrent();
    RMessageDialog::ShowInformation(RTranslate("Default settings have successfuly been set."), &editor);
}

class RPluginMenu final : public REventTarget {
public:
    RPluginMenu(REditor& editor, RCaptionButton& button) : editor(editor) {
        button.OnClick.Connect(this, [](RPluginMenu* menu, auto&) { menu->ShowPluginMenu(); });
    }

private:
    void ShowPluginMenu();

    REditor& editor;
    ROwnedWindow<RSettingsWindow> settingsWindow;
    ROwnedWindow<ControllerEditor> midiSettings;
};

void RPluginMenu::ShowPluginMenu() {
    RMenu menu(nullptr, "MixerModeMenu");
    std::vector<std::function<void(REditor&)>> commands;
    const auto add = [&](const RString& caption, const char* help, RStdIcon icon,
                         std::function<void(REditor&)> command) {
        // The item's number is the length of the list before its command is appended, so the first
        // item gets 0 and runs commands[0]. The two lines must keep this order; separators take no
        // number.
        menu.AddItem(RTranslate(caption), RTranslate(help), icon, std::ssize(commands));
        commands.push_back(std::move(command));
    };
    using enum RStdIcon;

    // Captures the menu object because the window must outlast the popup and its list of commands.
    add("Settings", "Displays plugin processing settings defining mostly audio quality and performance.",
        Process, [this](REditor& editor) { settingsWindow.Create(editor).ShowModeless(); });
    add("MIDI settings", "Displays a setup for external MIDI controllers.", Process,
        [this](REditor&) { ShowControllerEditor(midiSettings); });
    add("Style", "Shows a style configuration, which defines appearance and size of the plugin.", Eye,
        OnEditStyle);

    menu.AddSeparator();
    // With a size fixed in both directions there is nothing to store, so the item is left out. The
    // numbers of the later items follow from the list and need no care.
    if (editor.flags.resizableX || editor.flags.resizableY)
        add("Set default editor size",
            "Sets current size of the GUI as default for all new instances of this plugin.", Process,
            SetDefaultSize);
    add("Reset default editor size and style", "Reverts to original style and default size of the GUI.",
        Process, ResetDefaultSizeAndStyle);
    add("Set default settings",
        "Sets current settings as defaults which will be used everytime the plugin is open.", Process,
        SetDefaultSettings);

    menu.AddSeparator();
    // The command captures the mode by value, as the loop variable is gone by the time it runs.
    for (int mode = 0; mode < kEditorModes.Count(); mode++)
        add(kEditorModes.NameOf(mode),
            "Changes the editor mode for all instances of the plugin, the change may need restart of your "
            "host.",
            mode == static_cast<int>(editor.GetMode()) ? CheckBoxOn : CheckBoxOff, [mode](REditor& editor) {
                // The mode has to be set before the rebuild, because the controls are made to suit
                // the mode in force.
                editor.plugin.SetEditorMode(mode);
                editor.RebuildContents();
            });

    menu.AddSeparator();
    add("Check for updates", "Checks Sundrel server for potential updates.", Process, RunUpdateCheck);
    add("Home", "Opens Sundrel web site.", Www, OpenProductPage);
    add("Audio tutorials", "Opens Sundrel audio processing tutorials page.", Www, OpenTutorialsPage);
    add("Contact support", "Lets you write a message to Sundrel.", Pencil, AskAndSendNote);
    add("Mail support", "Opens Sundrel support address in your mail client.", Mail, SendMail);
    add("Submit preset", "Lets you send current settings to Sundrel as a preset.", Pencil,
        [](REditor& editor) { AskAndSubmitPreset(editor, editor.plugin); });

    // Closing the popup without a choice runs nothing. The chosen number is the index into the
    // list filled above.
    if (const auto chosen = menu.Ask(editor))
        RMessageDialog::RunOrShowError(&editor, [&] { commands[*chosen](editor); });
}

}  // namespace

void AddPluginMenuButton(REditor& editor) {
    RCaptionButton& button = editor.AddCaptionButton("settings", RTranslate("Settings"));
    button.help = RModule::GetInstance().LoadDocumentation("FPluginSettings");
    editor.AddOwnedObject<RPluginMenu>(editor, button);
}
