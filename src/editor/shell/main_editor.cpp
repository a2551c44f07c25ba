/*
 * Builds what surrounds the editor's contents: the title with the version, the caption buttons and
 * a column of controls at the right edge. The controls are tied to settings of the plugin, some of
 * them through a pair of functions, so that a change passes through the plugin's own setters. The
 * column's remaining buttons call commands that take the editor as their one argument.
 */
#include "editor/shell/main_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/setting.h"
#include "editor/shell/abcd_editor.h"
#include "editor/shell/channel_modes.h"
#include "editor/shell/gain_compensation_run.h"
#include "editor/shell/plugin_menu.h"
#include "editor/shell/shell_commands.h"
#include "effect/update_check.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/panel.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "gui/layout/side_layout.h"
#include "module/module.h"
#include "plugin/plugin_settings.h"

namespace {

constexpr int kMostUpsampling = 16;

constexpr const char* kSetHelp =
    "<name>Set button</name> uses AGC (automatic gain compensation) processor to calculate ideal output gain "
    "to make the output audio loudness equal to the input level. If AGC is turned on, you can turn it off "
    "afterwards. If AGC is turned off, clicking this button will temporarily enable it. To ensure correct "
    "results, you should feed the plugin some \"universal\" signal, white noise in most cases. Note however "
    "that the resulting output gain will probably not fix all cases, and in many cases (e.g. tremolo) this "
    "is even not desired.";
constexpr const char* kPreviousSnapshotHelp =
    "<name>A/B button</name> switches between this and previous preset. You can do the same thing by "
    "clicking on particular preset, but this makes it easier letting you close your eyes and listen, hence "
    "avoiding prejudice.";
constexpr const char* kCopyHelp =
    "<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other presets and "
    "upsampling settings are not copied.";
constexpr const char* kPasteHelp =
    "<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current preset.";

RString Documentation(const RString& name) {
    return RModule::GetInstance().LoadDocumentation(name);
}

RContentDataPtr Centered(const RString& text) {
    return RContent::CreateText(text, kCenteredCaptionText);
}

void AddRandomButton(REditor& editor) {
    RCaptionButton& button =
        editor.AddCaptionButton(std::make_unique<RCaptionButton>("random", RTranslate("Random")), 0);
    button.help = Documentation("FPluginRandom");
    button.separated = true;
    button.OnClick.Connect(&editor, [](REditor* editor, auto&) { OnRandomClicked(*editor); });
}

void AddUpsampling(RControl& container, RAudioPlugin& plugin) {
    auto& switcher = container.AddLayout<RLayoutBottom>().Add<RSwitcher>("upsampling");
    switcher.SetControlType(RControlType::Button);
    switcher.ShowButtons(false);
    switcher.SetHelp(Documentation("FUpsampling"));
    // Goes through the plugin's functions and not through a field, so the setter sees each change
    // made with the switcher.
    const RSetting factor([&plugin] { return plugin.GetUpsamplingFactor(); },
                          [&plugin](double value) { plugin.SetUpsamplingFactor(static_cast<int>(value)); });
    // Whole numbers from 1 to 16 in steps of 1, where 4 reads as 4x.
    Tie(switcher, factor.Unlocked(), AsNumber<RValueNumber<int>>(1, kMostUpsampling, 1, {}, "{0}x"));
}

void AddGainCompensation(RLayout& column, RAudioPlugin& plugin) {
    auto& button = column.Add<RButton>("AGC", "AGC");
    button.SetHelp(Documentation("FAGC"));
    // Processing is prepared again after the switch has its new value.
    Tie(button, RSetting(plugin.gainCompensation).Afterwards([&plugin] { plugin.InitProcessing(); }));
}

void AddSnapshots(RLayout& column, RSundrelAudioEffectPlugin& plugin) {
    auto& selector = column.Add<RSelector>("presets");
    selector.vertical = true;
    // The selector is one item of the column but holds eight letters, so it asks for eight times
    // the usual share of the height.
    selector.layoutRatio.y *= plugin.kSnapshots;  // each letter as high as a button
    selector.SetFont(RStdFont::Bold);
    selector.SetHelp(Documentation("FAHPresets"));
    // The position of a letter is the index of its snapshot: E is item 4 and calls
    // SwitchSnapshot(4). The list therefore has to keep this order and match kSnapshots in length.
    for (const char* letter : {"A", "B", "C", "D", "E", "F", "G", "H"}) selector.AddItem(Centered(letter));
    // Selecting a letter runs SwitchSnapshot, and a switch made elsewhere, such as by the A/B
    // button, is shown through the getter.
    const RSetting snapshot([&plugin] { return plugin.GetCurrentSnapshot(); },
                            [&plugin](double index) { plugin.SwitchSnapshot(static_cast<int>(index)); });
    Tie(selector, snapshot.Unlocked());
}

void AddColumn(REditor& editor) {
    auto& container = editor.AddLayout<RLayoutRight>().Add<RContainer>("container");
    // The column's layout was added last and goes to the first place, ahead of those the editor
    // already has.
    editor.MoveLastLayoutTo(0);
    AddUpsampling(container, editor.plugin);

    RLayout& column = container.AddLayout<RLayoutVertical>();
    // Captures the column by reference, which is enough because it is called just while the column
    // is built. What stays behind in OnClick is a copy of the function pointer, and the editor
    // arrives as an argument.
    const auto addCommand = [&](const char* key, const RContentDataPtr& content, const RString& help,
                                void (*command)(REditor&)) {
        auto& button = column.Add<RButton>(key, content);
        button.SetHelp(help);
        button.OnClick.Connect(&editor, [command](REditor* editor, auto&) { command(*editor); });
    };
    AddGainCompensation(column, editor.plugin);
    // Without an output gain there is nothing to set and the button is left out.
    // ApplyGainCompensation relies on this, as it dereferences the same pointer.
    if (editor.plugin.FindOutputGain())
        addCommand("SetAGC", RTranslate("Set"), RTranslate(kSetHelp), OnSetAGC);
    // The calls from here on fix the order of the items in the column, so moving one moves its
    // button.
    AddSnapshots(column, editor.plugin);
    addCommand("AH", "A/B", RTranslate(kPreviousSnapshotHelp), SelectPreviousSnapshot);
    addCommand("Morph", RStdIcon::Arrow, Documentation("FAHMorphing"), EditABCDMorphing);
    addCommand("copy", RStdIcon::ClipboardCopy, RTranslate(kCopyHelp), CopySettings);
    addCommand("paste", RStdIcon::ClipboardPaste, RTranslate(kPasteHelp), PasteSettings);
}

}  // namespace

void BuildEditorFrame(REditor& editor) {
    // So that whoever reads the file finds the switch. A folder that takes nothing keeps no editor shut.
    Guarded("BuildEditorFrame", [] {
        // Written just when no value is stored, so that a choice the user has made survives the
        // next opening of an editor.
        if (!kOnlinePresetExchange.IsStored()) kOnlinePresetExchange.Set(false);
    });

    const RString& product = editor.plugin.name;
    // The title is markup: the name in the caption's own style, followed by the version in the
    // normal one, kept on a single line.
    editor.ReplaceContentHolder(RContentDataPtr::CreateWithSTML("<p singleline=1>" + product + " <normal>(" +
                                                                kProduct.version + ")"));
    // The help is looked up under the name of the product itself.
    editor.SetHelp(Documentation(product));

    AddChannelModeButton(editor);
    AddPluginMenuButton(editor);
    AddRandomButton(editor);
    AddColumn(editor);
}
