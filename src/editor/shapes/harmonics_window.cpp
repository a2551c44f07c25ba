/*
 * Builds a window that edits the harmonics settings of a shape's generator: a row for each
 * parameter, a seed button, and a sample whose marked position is analysed. Edits write straight
 * into the generator's settings and then go through the editor's RegenerateHarmonics, which
 * rebuilds the shape and posts a notification. That notification, or a new generator revision,
 * brings control back to ShowAnalysis, which copies the harmonics into the window and refreshes
 * the graphs and the log from that copy. ShowAnalysis uses controls that FillAnalyzer creates, so
 * the constructor connects it last.
 */
#include "editor/shapes/harmonics_window.h"

#include "audiofile/audio_loader.h"
#include "core/translate.h"
#include "dsp/shapes/signal_generator.h"
#include "editor/editor.h"
#include "editor/setting_rows.h"
#include "editor/shapes/ending_drags.h"
#include "editor/shapes/signal_generator_editor.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/graphs/graph_editor.h"
#include "gui/layout/side_layout.h"

namespace {

// The texts carry their own markup. The window, panel, button and graph texts go through
// RTranslate where they are set, while those in the parameter tables are handed to AddRow as they
// are.
constexpr const char* kWindowHelp =
    "<name>Harmonics generator</name> is a powerful tool, that can generate various harmonics-based timbres "
    "and even analyze a sample file and extract harmonics from it.";
constexpr const char* kGeneratorHelp =
    "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any of the "
    "parameters, the harmonics are changed, however only <reference>Random seed</reference> button changes "
    "the structure completely. Other parameters can be used to tweak the results.";
constexpr const char* kNewSeedHelp =
    "<name>Random seed button</name> generates a new series of harmonics. Pressing this button will create a "
    "whole new timbre.";
constexpr const char* kPostProcessorHelp =
    "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The generator "
    "and sample analyzer first create a series of harmonics, the timbre. These harmonics are mixed depending "
    "on the <reference>Sample ratio</reference> parameter. After that the post-processor is engaged, which "
    "can further transform the harmonics in several ways.";
constexpr const char* kAnalyzerHelp =
    "<name>Sample analyzer panel</name> contains paramters of the sample analyzer. If there is no sample "
    "loaded, the sample analyzer is turned off. Note that the samples are not stored with the plugin "
    "settings, only path to the target sample file is stored, so it can be used only on the same computer. "
    "However generated harmonics are not destroyed until you modify the settings somehow.";
constexpr const char* kFileHelp = "<name>Load file button</name> lets you select a sample file to analyzer.";
constexpr const char* kSampleHelp =
    "<name>Sample graph</name> shows the analyzed sample and contains a position mark which shows the "
    "position in the sample which is analyzed and the harmonics are extracted from. You can drag this "
    "vertical line to specify this position.";
constexpr const char* kPeriodHelp =
    "<name>Period graph</name> shows the image of one period of the analyzed signal.";

// One row of a panel. The pointer to member names a field without an instance, so the tables can
// be constexpr, and AddParameters binds them to the generator being edited. The range runs from
// lowest to 1, which AddParameters fixes as the upper end. Slope, for example, has -1 and -0.5: it
// spans -100% to 100% and has -50% as its standard.
struct Parameter {
    const char *key, *caption;
    double RHarmonicsSettings::*variable;
    double lowest, standard;
    const char* help;
};
using Settings = RHarmonicsSettings;

constexpr Parameter kGeneratorParameters[] = {
    {"Harmonicity", "Harmonicity", &Settings::harmonicity, -1, 0.5,
     "<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound "
     "disharmonically (despite the title \"harmonics\"). Assuming 1st harmonic is the fundamental, 2nd "
     "harmonic is 1 octave above, 4th is 2 octaves above, both can be considered very natural. 3rd harmonic "
     "is a 1 octave and 5th above the fundamental, and is still pretty harmonic, but less than octaves. 5th "
     "harmonic is 2 octaves and major 3rd above the fundamental. Such a tone may sound very disharmonic in "
     "minor scales for example. Higher harmonics are often very disharmonic and create a typical ringing "
     "timbres. <p>When harmonicity parameter is set to 100%, only octaves are allowed. By lowering the value "
     "more and more disharmonic harmonics are created and with 0% all frequencies are allowed. For values "
     "below 0% disharmonics are preferred, hence you can expect more ringing timbres."},
    {"Slope", "Slope", &Settings::slope, -1, -0.5,
     "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, the higher "
     "harmonics have the same levels as lower ones. Typically you use values below 0%, which attenuates the "
     "higher harmonics making the resulting sound darker. Similarly values above 0% make the sound "
     "brighter."},
    {"Fullness", "Fullness", &Settings::fullness, 0, 0.5,
     "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the resulting "
     "timbers will contain only a few harmonics making the sound clear. Higher values increase number of "
     "harmonics making the timbre rich."},
    {"FundamentalMinimum", "Fundamental minimum", &Settings::fundamentalMinimum, 0, 0.75,
     "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). Most "
     "sounds have the fundamental very strong as it carries the pitch."},
};
// Each row here has 0 as its standard. Sharpen alone reaches below it, so its standard lies in the
// middle of its range, while the others have theirs at the lowest value.
constexpr Parameter kPostProcessorParameters[] = {
    {"Sharpen", "Sharpen", &Settings::sharpen, -1, 0,
     "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase the level "
     "of silent harmonics, while values above 0% increase their level."},
    {"Noise", "Noise", &Settings::noise, 0, 0,
     "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results dirty "
     "providing much richer timbres."},
    {"Clean", "Clean", &Settings::clean, 0, 0,
     "<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes harmonics "
     "below this level making the output cleaner."},
    {"Compress", "Compress", &Settings::compress, 0, 0,
     "<name>Compress</name> smallers dynamic range of the harmonics by increasing levels of the silent ones, "
     "but keeping levels of the loud ones."},
    {"Harmonize", "Harmonize", &Settings::harmonize, 0, 0,
     "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is especially "
     "useful to transform rich dirty disharmonic timbres into similarly rich but more harmonic timbres."},
};
// The standard of 1 is the top of the range, which by the help text leaves the timbre to the
// sample and disables the generator.
constexpr Parameter kAnalyzerParameters[] = {
    {"SampleRatio", "Sample ratio", &Settings::sampleRatio, 0, 1,
     "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample analyzer. "
     "When this is 0% the sample analyzer is disabled. When this is 100% the harmonics generator is "
     "disabled."},
};

constexpr RPoint kPictureSize{250, 150};
constexpr int kPanelWidth = 340;  // leaves a usable track beside the longest caption
constexpr int kLogRows = 2;

// Turns a table into rows that write directly into the generator's settings. The table is read
// during the call, but the callbacks keep a reference to the editor, which therefore has to
// outlive the rows.
void AddParameters(RControl& panel, RSignalGeneratorEditor& editor, std::span<const Parameter> parameters) {
    for (const Parameter& parameter : parameters) {
        // After an edit the harmonics are regenerated first and the event is fired second, so its
        // listeners, such as the automation, meet a generator that is already up to date.
        const RSetting setting =
            RSetting(editor.GetGenerator().settings.harmonics.*parameter.variable).Afterwards([&editor] {
                editor.RegenerateHarmonics();
                editor.OnHarmonicsGeneratorChanged.Fire({&editor});
            });
        AddRow(panel, {parameter.key, parameter.caption, parameter.help, setting,
                       AsNumber<RValuePercents>(parameter.lowest, 1, parameter.standard)});
    }
}

// Each button gets a top layout of its own, so it takes its place below what the panel already
// holds. The button is returned for the caller to connect its click.
RButton& AddButton(RControl& panel, const char* key, const char* caption, const char* help) {
    RButton& button = panel.AddLayout<RLayoutTop>().Add<RButton>(key, RTranslate(caption));
    button.SetHelp(RTranslate(help));
    return button;
}

}  // namespace

RSignalGeneratorEditorHarmonicsGenerator::RSignalGeneratorEditorHarmonicsGenerator(
    RSignalGeneratorEditor& editor)
    : RWindow(&editor.GetRoot(), "RSignalGeneratorHarmonicsGenerator", RTranslate("Harmonics generator")),
      editor(editor),
      generator(editor.GetGenerator()) {
    SetHelp(RTranslate(kWindowHelp));
    AddClose();
    EndDragsWithNewSettings(*this);

    RLayout& row = AddLayout<RLayoutTop>();
    // Returns the panel it was given, so that a panel can be created, titled and filled in one
    // expression.
    const auto title = [](RPanel& panel, const char* caption, const char* help) -> RPanel& {
        panel.SetCaption(RTranslate(caption));
        panel.SetHelp(RTranslate(help));
        panel.minimalClientSize.x = kPanelWidth;
        return panel;
    };
    RPanel& series = title(row.Add<RPanel>("Generator"), "Generator", kGeneratorHelp);
    AddParameters(series, editor, kGeneratorParameters);
    AddButton(series, "NewSeed", "Random seed", kNewSeedHelp)
        .OnClick.Connect(this, &RSignalGeneratorEditorHarmonicsGenerator::OnNewSeed);
    AddParameters(title(row.Add<RPanel>("PostProcessor"), "Post-processor", kPostProcessorHelp), editor,
                  kPostProcessorParameters);
    // Sets log, sampleView and periodView, which are null until then and which ShowAnalysis uses
    // without a test.
    FillAnalyzer(title(AddClient<RPanel>("SampleAnalyzer"), "Sample analyzer", kAnalyzerHelp));

    ReloadSample();
    // Two paths lead to ShowAnalysis: the editor's notification after an edit, and the followed
    // revision, which also catches changes that were not made through the editor. Both may report
    // the same change, and the revision test in ShowAnalysis drops the second report.
    editor.OnNotify.Connect(this, [this](auto*, auto&) { ShowAnalysis(); });
    Follow(
        *this, [this] { return generator.GetRevision(); }, [this] { ShowAnalysis(); });
}

void RSignalGeneratorEditorHarmonicsGenerator::FillAnalyzer(RControl& panel) {
    AddParameters(panel, editor, kAnalyzerParameters);
    AddButton(panel, "File", "Load file", kFileHelp)
        .OnClick.Connect(this, &RSignalGeneratorEditorHarmonicsGenerator::OnLoadFile);
    // The bottom layout is made before the horizontal one for the graphs. ShowAnalysis later
    // writes the analysis message here, and the user can't edit it.
    log = &panel.AddLayout<RLayoutBottom>().Add<RMultiLineEdit>("Log");
    log->SetReadOnly(true);
    log->SetControlType(RControlType::Panel);
    log->layoutRatio.y = 0;
    log->rows = kLogRows;

    percents.SetRange(-100, 100, 50);
    // The mark works on the setting itself through a pointer, not on a copy, and so is also given
    // the generator's lock. Its OnChange has nothing left to store and just regenerates the
    // harmonics from the new position.
    positionMark.value = &generator.settings.harmonics.samplePosition;
    positionMark.lock = generator.GetLock();
    positionMark.colorIndex = RStdColor::Red;
    positionMark.OnChange.Connect(this, [this](auto*, auto&) { editor.RegenerateHarmonics(); });
    samplePicture.monoColor = periodPicture.monoColor = RStdColor::Shape;

    RLayout& row = panel.AddLayout<RLayoutHorizontal>();
    // Both views share the percents renderer and show graphs that are members of the window, so
    // these are passed by address or reference and not handed over. The vertical axis covers -1 to
    // 1, which goes with the renderer's range of -100 to 100.
    const auto add = [&](const char* key, const char* caption, const char* help,
                         std::initializer_list<RGraph*> graphs) {
        auto& view = row.Add<RGraphEditor>(key);
        view.SetCaption(RTranslate(caption), RCaptionType::Small);
        view.SetHelp(RTranslate(help));
        for (RGraph* graph : graphs) view.AddGraph(*graph);
        view.minimalClientSize = kPictureSize;
        view.axisX.showsLabels = false;
        view.axisY.range = {-1, 1};
        view.axisY.renderer = &percents;
        return &view;
    };
    sampleView = add("Sample", "Sample", kSampleHelp, {&positionMark, &samplePicture});
    periodView = add("SamplePeriod", "Period", kPeriodHelp, {&periodPicture});
}

// Reads into a local buffer first: if LoadAudioFile throws, the generator is not touched and keeps
// its earlier sample and path. Sample and path are then set together. The harmonics are not
// regenerated here, which is left to the caller; OnLoadFile does it, ReloadSample does not.
void RSignalGeneratorEditorHarmonicsGenerator::LoadSample(const RString& path) {
    RAudioSampleBuffer sample;
    LoadAudioFile(sample, path);
    generator.SetAnalysisSample(std::move(sample), path);
}

/// Settings hold only the path.
void RSignalGeneratorEditorHarmonicsGenerator::ReloadSample() {
    // Works on a copy of the settings, so the tests and the path below belong to one state even if
    // the generator changes meanwhile.
    const RHarmonics harmonics = generator.CopySettings().harmonics;
    // Nothing is to be done if the sample is already in memory, or if no path was stored.
    if (harmonics.GetSample().Length() > 0 || harmonics.sampleFilePath.IsEmpty()) return;
    try {
        LoadSample(harmonics.sampleFilePath);
    } catch (const RException&) {
        // The settings may come from another computer.
    }
}

// Brings the pictures and the log up to date with the generator, at most once for each revision in
// a row.
void RSignalGeneratorEditorHarmonicsGenerator::ShowAnalysis() {
    const unsigned revision = generator.GetRevision();
    // Stores the new revision and compares the earlier one in a single step. If 7 was shown and 7
    // is reported again, nothing is copied or painted; an 8 is remembered and shown.
    if (std::exchange(shownRevision, revision) == revision) return;
    RHarmonics now = generator.CopySettings().harmonics;
    // Compares addresses, not contents, and has to come before the move below, which replaces the
    // earlier copy. The sample picture is set again just for a different sample object, while the
    // period is set on each new revision, since moving the mark alone can change it.
    const bool isNewSample = &now.GetSample() != &shown.GetSample();
    shown = std::move(now);
    if (isNewSample) samplePicture.SetSamples(&shown.GetSample());
    periodPicture.SetSamples(&shown.GetPeriod());
    // The text is left alone while the message is the same, as when a drag gives many revisions
    // with one outcome.
    if (log->GetText() != shown.GetAnalysisMessage()) log->SetText(shown.GetAnalysisMessage());
    sampleView->Invalidate();
    periodView->Invalidate();
}

void RSignalGeneratorEditorHarmonicsGenerator::OnNewSeed(const ROnClickParams&) {
    {
        // The inner scope limits the lock to writing the seed; it is released before the longer
        // work of regenerating.
        const RSettingsLock lock;
        generator.settings.harmonics.seed = RRandom64::Next();
    }
    editor.RegenerateHarmonics();
}

void RSignalGeneratorEditorHarmonicsGenerator::OnLoadFile(const ROnClickParams&) {
    const std::optional<RString> path = AskAudioFileToAnalyse(*this);
    if (!path) return;
    // A file that can't be loaded ends in an error message. Since LoadSample throws before it sets
    // anything, RegenerateHarmonics is then skipped and the present timbre stays.
    RMessageDialog::RunOrShowError(this, [&] {
        LoadSample(*path);
        editor.RegenerateHarmonics();
    });
}
