/*
 * Assembles the inner part of the editor from top to bottom. The caption and the preset bar come
 * first, then the panel of active presets, which may supply the control that holds the rest. Into
 * that control go a container for user controls and an area with the plugin's parameters, below
 * which the strips for multiparameters and modulators are laid.
 */
#include "editor/shell/editor_contents.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/modulation/active_preset_panel.h"
#include "editor/modulation/modulator_strip.h"
#include "editor/modulation/multiparameter_strip.h"
#include "editor/presets/preset_bar.h"
#include "editor/product/product_contents.h"
#include "editor/shell/plugin_parameters.h"
#include "gui/controls/caption_button.h"
#include "gui/layout/side_layout.h"
#include "module/module.h"

namespace {

constexpr const char* kPanicHelp =
    "<name>! button</name> resets the plugin state. You can use it to force to plugin to rereport latency to "
    "the host and to avoid any audio problems.<p>For example, some plugins having a look-ahead feature "
    "report the size of the look-ahead delay as latency, but this is unconvenient to be done everytime the "
    "look-ahead changes as it usually causes the playback to stop. So after you tweak the latency to a "
    "correct value, just click this button to make the track in time with other minimizing phasing artifacts "
    "caused by the look-ahead delay mixing with undelayed audio signal in your host.<p>Another example, if "
    "some malfunctioning plugin generates extremely high values for the input of this plugin, a potential "
    "filter in it may start generating very high values as well and as a result the playback will stop. You "
    "can just click this button to reset the plugin and the playback will start again.";

void AddPresets(REditor& editor) {
    RPresetBar& bar = CreatePresetBar(editor, editor.plugin.GetPresets(), {.exchangesOnline = true});
    const RString help = RModule::GetInstance().LoadDocumentation("FPresets");
    // Where the module has no such documentation, the button keeps the help it was made with.
    if (!help.IsEmpty()) bar.presetsButton->help = help;
}

void AddBypass(REditor& editor) {
    RAudioPlugin& plugin = editor.plugin;
    const auto tellHost = [&plugin] {
        // There may be no host adapter, in which case the bypass changes without an announcement.
        if (RAudioPluginAdapter* host = plugin.GetHost()) host->SendBypassAutomation(plugin.bypass);
    };
    // The host is told after the setting has its new value, because tellHost reads the value from
    // the plugin.
    Tie(editor, editor.AddCaptionButton("Bypass", RTranslate("Bypass")),
        RSetting(plugin.bypass).Unlocked().Afterwards(tellHost));
}

void AddPanic(REditor& editor) {
    RCaptionButton& button = editor.AddCaptionButton("Panic", "!");
    button.content.Edit().font = RStdFont::Bold;
    button.help = RTranslate(kPanicHelp);
    button.OnClick.Connect(&editor, [](REditor* editor, auto&) { editor->plugin.Panic(); });
}

/// Returns what takes the rest of the contents.
RControl& CreateTopBar(REditor& editor) {
    editor.SetCaption(editor.plugin.name);
    AddPresets(editor);
    // May return null. The editor itself then takes the remaining contents, so callers get a valid
    // control in both cases.
    RControl* fullView = BuildActivePresetsPanel(editor);
    AddBypass(editor);
    AddPanic(editor);
    return fullView ? *fullView : editor;
}

}  // namespace

void CreateEditorContents(REditor& editor) {
    RControl& contents = CreateTopBar(editor);
    // Made empty here and found by its key.
    contents.AddLayout<RLayoutTop>().Add<RContainer>("UserControls");
    RControl& area = contents.AddClient<RContainer>("PluginParametersContainer");

    auto& parameters = area.AddClient<RPluginParameters>("MainPluginParameters");
    // The group is set before the product adds its controls to the same parameters panel.
    parameters.SetGroup(&editor.plugin.GetEffect());
    CreateProductContents(editor.GetEffect(), parameters);

    // Both strips lie at the bottom of the area and not of the whole contents, so they share the
    // space with the parameters alone.
    BuildMultiParameterButtons(area.AddLayout<RLayoutBottom>().Add<RContainer>("MultiParameters"));
    CreateModulatorButtons(area.AddLayout<RLayoutBottom>().Add<RContainer>("LFOs"));
}
