/*
 * Puts a button into the editor's caption that shows the channel mode in short form and opens a
 * menu with the modes. One table, indexed by the number of the mode, supplies menu, help
 * paragraphs and caption. A choice is written to the setting, and the caption follows the setting,
 * so it also shows a change made elsewhere.
 */
#include "editor/shell/channel_modes.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/setting.h"
#include "gui/controls/caption_button.h"
#include "gui/lists/menu.h"
#include "module/module.h"
#include "plugin/plugin_settings.h"

namespace {

// The rows must stand in the order of RChannelMode, whose values serve as the index.
constexpr struct {
    const char *name, *shortName, *description;
} kModes[kChannelModeCount] = {
    {"Left + Right", "L+R", "Default setting for stereo (or mono) processing."},
    {"Left", "L", "Processes the left channel only."},
    {"Right", "R", "Processes the right channel only."},
    {"Mid", "M", "Processes mono content."},
    {"Side", "S", "Processes stereo content."},
    {"Mid + Side", "M+S", "Processes mono & stereo contents separately."},
    {"Left + Right (neg)", "L+R-", "Processes both channels, but inverts the right one."},
    {"Surround", "7.1", "Surround processing of up to 8 channels."},
};

constexpr int kButtonWidth = 36;  // so that its neighbours stay in place

void ShowChannelModeMenu(REditor& editor) {
    RMenu menu(nullptr, "ChannelModeMenu");
    for (int i = 0; i < kChannelModeCount; i++)
        menu.AddItem(RContentDataPtr::CreateWithSTML(BuildHelpParagraph(RChannelMode(i))), i);
    // Surround stays in the list, but is disabled while its global setting is off.
    menu.GetItem(static_cast<int>(RChannelMode::Surround))->enabled = kSurround.Get();
    menu.SetCurrentItem(static_cast<int>(RSetting(editor.plugin.channelMode).Get()));
    // The item ids are the mode numbers, so the answer converts straight back. A menu closed
    // without a choice leaves the mode alone.
    if (const auto mode = menu.Ask(editor)) SetChannelMode(editor.plugin, RChannelMode(*mode));
}

}  // namespace

RString BuildHelpParagraph(RChannelMode mode) {
    const auto& texts = kModes[static_cast<int>(mode)];
    return RString("<p><b>") + texts.name + "</b><p>" + RTranslate(texts.description);
}

void SetChannelMode(RAudioPlugin& plugin, RChannelMode mode) {
    RSetting(plugin.channelMode).Set(static_cast<int>(mode));
    // Comes after the new mode is set, so that processing is prepared for it.
    plugin.InitProcessing();
}

void AddChannelModeButton(REditor& editor) {
    RCaptionButton& button = editor.AddCaptionButton("ChannelMode", {});
    button.minimalClientSize = {kButtonWidth, 0};
    button.help = RModule::GetInstance().LoadDocumentation("FChannelMode");
    button.OnClick.Connect(&editor, [](REditor* editor, auto&) { ShowChannelModeMenu(*editor); });

    const RSetting mode = editor.plugin.channelMode;
    Follow(
        editor, [=] { return mode.Get(); },
        [=, &editor, &button] {
            const RString caption = kModes[static_cast<int>(mode.Get())].shortName;
            // An unchanged caption spares the editor a refresh.
            if (button.content.GetText() == caption) return;
            button.content = caption;
            editor.Refresh();
        });
}
