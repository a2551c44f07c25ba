/*
 * Carries out the editor's commands that replace or pass on the whole settings: randomizing with
 * one step of undo, copying, pasting and stepping back to a snapshot. The plugin does the work and
 * holds the backup, while these functions read the keys and choose the variant.
 */
#include "editor/shell/shell_commands.h"

#include "core/clipboard.h"
#include "core/random.h"
#include "editor/editor.h"
#include "platform/keys.h"

namespace {
constexpr const char* kSettingsFormat = "RAudioPluginSettings";
constexpr double kSlightAmount = 0.1, kFullAmount = 1;
}  // namespace

void OnRandomClicked(REditor& editor) {
    RSundrelAudioEffectPlugin& plugin = editor.plugin;
    const uint8_t keys = editor.GetMouseKeyState();
    if (keys & RModifier::Shift) {
        // The exchange empties the backup, so a second Shift click does nothing until settings are
        // randomized again.
        if (auto backup = std::exchange(plugin.randomBackup, {})) plugin.RestoreSettings(std::move(*backup));
        return;
    }

    plugin.randomBackup = plugin.BackUpSettings();
    const double amount = keys & RModifier::Ctrl ? kSlightAmount : kFullAmount;
    if (plugin.activePresets.GetCount() > 0 && !plugin.activePresets.isEditing)
        return plugin.GenerateRandomSettingsForMultiParameters(amount);

    // The fewer presets there are to mix, the more often chance has to help out.
    const int choices = keys & (RModifier::Ctrl | RModifier::Alt) ? 0 : plugin.GenerateRandomSettingsSmart();
    // With 1 choice the plain randomizing always follows, with 4 about one time in four.
    if (choices == 0 || RRandom::NextBelow(choices) == 0) plugin.GenerateRandomSettings(amount);
    plugin.ResendAllAutomation();
}

void CopySettings(REditor& editor) {
    Guarded("CopySettings", [&] {
        RXmlItem settings(kSettingsFormat);
        // If storing fails, the clipboard keeps its old content.
        if (editor.plugin.StoreSettings(RXmlContext::Store(settings)))
            settings.SaveToClipboard(RClipboard::RegisterFormat(kSettingsFormat));
    });
}

void PasteSettings(REditor& editor) {
    Guarded("PasteSettings", [&] {
        RXmlItem settings;
        settings.LoadFromClipboard(RClipboard::RegisterFormat(kSettingsFormat));
        editor.plugin.LoadPreset(std::move(settings));
    });
}

void SelectPreviousSnapshot(REditor& editor) {
    const int previous = editor.plugin.GetPreviousSnapshot();
    // A negative result means there is no previous snapshot, and 1 is taken instead; 0 is a valid
    // snapshot.
    editor.plugin.SwitchSnapshot(previous < 0 ? 1 : previous);
    editor.ShowSettingsSoon();
}
