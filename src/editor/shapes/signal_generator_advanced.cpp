/*
 * Builds the window for the less common shape settings: three panels stacked in a container and a
 * row with two curve editors below them. The controls are bound directly to the generator's
 * settings, and their edits run through the editor's Rebuilding or RebuildShape, so the shape
 * follows at once. Where an event is given as well, listeners such as the automation learn which
 * group or item was edited.
 */
#include "editor/shapes/signal_generator_advanced.h"

#include "audiofile/audio_loader.h"
#include "core/translate.h"
#include "dsp/shapes/signal_generator.h"
#include "editor/editor.h"
#include "editor/setting_rows.h"
#include "editor/shapes/ending_drags.h"
#include "editor/shapes/envelope_editor.h"
#include "editor/shapes/signal_generator_editor.h"
#include "gui/controls/caption_button.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr const char* kCustomSampleHelp =
    "<name>Custom sample panel</name> contains paramters of the custom sample you can load and mix with the "
    "other sources.";
constexpr const char* kShapeHelp =
    "<name>Shape panel</name> contains paramters modifying shape of the signal.";
constexpr const char* kHarmonicsHelp =
    "<name>Harmonics panel</name> lets you add separate harmonics of the original signal.";
constexpr const char* kTransformHelp =
    "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph shape. Y "
    "axis represents position in the source signal attached to position in the target signal.";
constexpr const char* kAmplitudeHelp =
    "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the graph "
    "amplitude. X axis represents original values, Y axis defines resulting values.";

constexpr int kLeastWidth = 300;

// The trackers here have no help of their own; the panel around them carries the explanation.
void AddTracker(RControl& panel, const RString& key, const RString& caption, const RSetting& setting,
                const RValueMaker& value) {
    AddRow(panel, {key, caption, {}, setting, value, RRowControl::Tracker});
}

}  // namespace

RSignalGeneratorEditorAdvanced::RSignalGeneratorEditorAdvanced(RSignalGeneratorEditor& editor)
    : RWindow(&editor.GetRoot(), "AdvancedShapeEditor", RTranslate("Advanced settings")),
      editor(editor),
      generator(editor.GetGenerator()) {
    minimalClientSize.x = kLeastWidth;
    AddOkCancel(false);
    RControl& container = AddLayout<RLayoutTop>().Add<RContainer>("Container");
    AddCustomSamplePanel(container);
    AddShapePanel(container);
    AddHarmonicsPanel(container);
    AddTransformations();
    EndDragsWithNewSettings(*this);
}

void RSignalGeneratorEditorAdvanced::AddCustomSamplePanel(RControl& parent) {
    RPanel& panel =
        AddPanel(parent, {"CustomSample", "Custom sample", kCustomSampleHelp, RCaptionType::Normal});
    // A reference into the generator's settings. The controls keep writing there after this method
    // has returned, so the generator must outlive the window.
    RShapeSettings::Custom& custom = generator.settings.custom;
    AddTracker(panel, "Depth", "Depth", editor.Rebuilding(custom.depth), AsNumber<RValuePercents>(0, 1, 0));
    panel.AddCaptionButton("Load", RTranslate("Load sample"))
        .OnClick.Connect(this, &RSignalGeneratorEditorAdvanced::OnLoadSample);
    EnableContentsBy(panel, custom.inUse);
}

void RSignalGeneratorEditorAdvanced::AddShapePanel(RControl& parent) {
    RPanel& panel = AddPanel(parent, {"Shape", "Shape", kShapeHelp, RCaptionType::Normal});
    RShapeSettings::Operations& operations = generator.settings.operations;
    // All four operations report through the same event, which doesn't say which one was edited;
    // the automation answers it by sending its whole transformations part.
    const auto operation = [this](double& variable) {
        return editor.Rebuilding(variable, &editor.OnOperationsChanged);
    };
    const RValueMaker percents = AsNumber<RValuePercents>(-1, 1, 0);
    AddTracker(panel, "Phase", "Phase", operation(operations.phase), AsNumber<RValueDegreesFrom01>(-1, 1, 0));
    AddTracker(panel, "Skew", "Skew", operation(operations.skew), percents);
    AddTracker(panel, "FullSkew", "Full skew", operation(operations.fullSkew), percents);
    AddTracker(panel, "Halve", "Halve", operation(operations.halve), percents);
}

void RSignalGeneratorEditorAdvanced::AddHarmonicsPanel(RControl& parent) {
    RPanel& panel = AddPanel(parent, {"Harmonics", "Harmonics", kHarmonicsHelp, RCaptionType::Normal});
    panel.AddLayout<RLayoutGrid>(3);
    RShapeSettings::Operations& operations = generator.settings.operations;
    for (int row = 0; row < operations.kHarmonics; row++) {
        // Rebuilds first and then fires the event with the row, so that the automation can send
        // one parameter instead of a whole part. The row is captured by value because the loop has
        // moved on when an edit comes, while the event is a member of the editor and can be held
        // by reference.
        const auto ofRow = [&](double& variable, REvent<ROnItemParams<int>>& event) {
            return editor.Rebuilding(variable).Afterwards([this, row, &event] {
                event.Fire({&editor, row});
            });
        };
        // The original signal counts as the first harmonic, so the rows begin at the second: row 0
        // has the keys "2" and "2phase", row 1 "3" and "3phase". The phase tracker has no caption,
        // as the level beside it already shows the number.
        const RString number = RString::FromInteger(row + 2);
        AddTracker(panel, number, number, ofRow(operations.harmonics[row], editor.OnAddedLevelChanged),
                   AsNumber<RValuePercents>(-1, 1, 0));
        AddTracker(panel, number + "phase", {},
                   ofRow(operations.harmonicPhases[row], editor.OnAddedPhaseChanged),
                   AsNumber<RValueDegreesFrom01>(0, 1, 0));
    }
}

void RSignalGeneratorEditorAdvanced::AddTransformations() {
    RLayout& row = AddLayout<RLayoutHorizontal>();
    // The curve is passed by address and edited in place, so a notification from its control means
    // that the settings have changed already and just the shape is left to rebuild. The switch in
    // the caption has its own path through Rebuilding.
    const auto add = [&](const RPanelTitle& title, RControlPointList& curve, bool& enabled) {
        auto& control = row.Add<REnvelopeEditorControl>(title.key, &curve);
        control.SetCaption(RTranslate(title.caption), title.type);
        control.SetHelp(RTranslate(title.help));
        control.OnNotify.Connect(this, [this](auto*, auto&) { editor.RebuildShape(); });
        AddCaptionSwitch(control, editor.Rebuilding(enabled), "Enabled");
    };
    RShapeSettings& settings = generator.settings;
    add({"Transform", "Shape transformation", kTransformHelp}, settings.transform,
        settings.operations.transformEnable);
    add({"AmplitudeTransform", "Amplitude transformation", kAmplitudeHelp}, settings.amplitudeTransform,
        settings.operations.amplitudeTransformEnable);
}

void RSignalGeneratorEditorAdvanced::OnLoadSample(const ROnItemParams<RCaptionButton*>&) {
    // An empty result means that the user chose no file, and the settings stay as they are.
    const std::optional<RString> path = AskCustomSampleFile(*this);
    if (!path) return;
    // The file is read completely before the generator gets it. If reading throws, the message is
    // shown and the earlier sample and shape remain.
    RMessageDialog::RunOrShowError(this, [&] {
        RAudioSampleBuffer sample;
        LoadAudioFile(sample, *path);
        generator.SetCustomSample(sample);
        editor.RebuildShape();
        // The window can also be used without a main editor, so that is tested before it is asked
        // to show the settings again.
        if (REditor* main = REditor::CurrentOrNull()) main->ShowSettingsSoon();
    });
}
