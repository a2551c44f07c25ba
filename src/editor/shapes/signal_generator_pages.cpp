// The controls of the shape editor: its mode buttons, and a page for each mode.
#include "core/translate.h"
#include "dsp/shapes/signal_generator.h"
#include "editor/setting_rows.h"
#include "editor/shapes/harmonics_graphs.h"
#include "editor/shapes/signal_generator_editor.h"
#include "gui/controls/built_in_mask.h"
#include "gui/controls/button.h"
#include "gui/controls/tracker.h"
#include "gui/graphs/signal_generator_viewer.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr const char* kShapeHelp =
    "<name>Shape button</name> lets you edit shape of the oscillator. This is especially advantageous for "
    "low-frequency oscillators, where the shape matters despite it doesn't have any physical meaning.";
constexpr const char* kConvertHelp =
    "<name><img icon=down> button</name> converts current shape into harmonic-based representation. Note "
    "that since the number of harmonics is limited, the result will not perfectly resemble the original "
    "shape.";
constexpr const char* kHarmonicsHelp =
    "<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is "
    "especially advantageous for high-frequency oscillators, hence sound generators.";
constexpr const char* kGeneratorHelp =
    "<name><img icon=process> button</name> shows a powerful harmonics generator, which can create unlimited "
    "number of various timbres and even analyze a sample and extract harmonics from it.";
constexpr const char* kRandomizeHelp =
    "<name>Randomize button</name> selects random parameters for the harmonics generator, so you can use it "
    "to instantly get a random sound character. Hold <control>Ctrl</ctrl> to slightly modify existing "
    "generator settings instead of completely changing them.";

// Columns of the settings grid: caption, control and Edit button for a depth, caption and control
// for a plain setting. Two settings to a row need 2 + 3 = 5 columns; one to a row needs 3, and a
// plain setting fills them by letting its control span 2.
constexpr int kCellsOfADepth = 3, kCellsOfAPlainSetting = 2;
constexpr int kGeneratorButtonWidth = 32;
constexpr int kWidthOfADepth = 96;
constexpr int kWidthOfAMix = 252;  // of two shapes with the longest names

// The main shape is a number from 0 to kShapeCount - 1 on a grid of 0.01. A whole number is one
// built-in shape, and a value such as 2.25 lies between shapes 2 and 3.
std::unique_ptr<RValue> MakeShapeValue(const RSetting& setting) {
    constexpr double kGrid = 0.01;
    auto value = std::make_unique<RValueStepDouble>(setting.As<double>(), 0, RShapeTables::kShapeCount - 1,
                                                    kGrid, &kShapeMix);
    value->standard = RShapeSettings::kSine;
    RUnitMotion{kGrid, 10 * kGrid}.ApplyTo(*value);
    return value;
}

}  // namespace

// The shape and harmonics buttons are a radio pair over the generator's mode. The convert button
// between them stays outside the pair and acts through its click alone, so pressing it doesn't
// write the mode through the radio setting.
void RSignalGeneratorEditor::AddModeButtons() {
    RLayout& column = AddLayout<RLayoutLeft>();
    const auto add = [&](const RContentDataPtr& picture, const char* help) -> RButton& {
        RButton& button = column.Add<RButton>("ModeNormal", picture);
        button.SetHelp(RTranslate(help));
        return button;
    };
    RButton& shape = add(CreateBuiltInMaskContent("maskshape"), kShapeHelp);
    convertButton = &add(RStdIcon::Down, kConvertHelp);
    RButton& harmonics = add(CreateBuiltInMaskContent("maskharmonics"), kHarmonicsHelp);

    // It takes no share of the spare height, which is left to the two mode buttons.
    convertButton->layoutRatio.y = 0;
    convertButton->OnClick.Connect(this, &RSignalGeneratorEditor::OnConvertToHarmonics);
    // The pair writes straight into the generator's settings, as an integer. Writing the mode
    // computes no shape, so both buttons also need the rebuild connected below.
    shape.SetRadioRef(RSetting(generator.settings.mode).As<int>(), RShapeSettings::Normal);
    harmonics.JoinRadio(shape, RShapeSettings::Harmonics);
    for (RButton* button : {&shape, &harmonics})
        button->OnNotify.Connect(this, [this](auto*, auto&) { RebuildShape(); });
}

// `variable` is tied by reference, so it must be a field that outlives the control, as the
// generator's settings do. After an edit the shape is rebuilt first and OnMainSettingsChanged
// fires second, so a listener finds the generator up to date.
RControlValue& RSignalGeneratorEditor::AddMainControl(RLayoutGrid& grid, RValueControlKind kind,
                                                      const char* key, const char* caption, double& variable,
                                                      const RValueMaker& value) {
    RControlValue& control =
        RControlValue::CreateTrackerOrButton(grid.GetOwner(), kind, RTranslate(caption), key, {});
    Tie(control, Rebuilding(variable, &OnMainSettingsChanged), value);
    mainControls.push_back(&control);
    return control;
}

// The button takes the cell after the last one filled, so this has to be called right after the
// depth's control has been added.
void RSignalGeneratorEditor::AddEditButton(RLayoutGrid& grid, Handler handler) {
    RButton& button = grid.Add<RButton>("edit", RTranslate("Edit"));
    button.layoutRatio.x = 0;
    button.OnClick.Connect(this, handler);
}

// The grid fills its cells in the order of the calls, so that order makes the rows. With one
// setting to a row they are shape, custom shape, step sequencer and smoothness. With two, shape
// stands beside custom shape and smoothness beside step sequencer, which is why smoothness is
// added at a different point in each case.
void RSignalGeneratorEditor::FillNormalPage(RValueControlKind kind, Rows rows) {
    RControl& trackers = normalPage->AddLayout<RLayoutTop>().Add<RContainer>("Trackers");
    RLayout& right = trackers.AddLayout<RLayoutRight>();
    const bool inPairs = rows == Rows::TwoSettings;
    auto& grid = trackers.AddLayout<RLayoutGrid>(kCellsOfADepth + (inPairs ? kCellsOfAPlainSetting : 0));

    RShapeSettings& settings = generator.settings;
    // Settings are kept as fractions from 0 to 1 and shown as percentages: 0.25 reads 25%.
    const RValueMaker percents = AsNumber<RValuePercents>(0, 1, 0);
    const auto addPlain = [&](const char* key, const char* caption, double& variable,
                              const RValueMaker& value) {
        RControlValue& control = AddMainControl(grid, kind, key, caption, variable, value);
        control.minimalClientSize.x = kWidthOfAMix;
        if (inPairs)
            control.layoutRatio.x = 0;  // or the depths beside it would have to be as wide
        else
            grid.SetHSpan(control, 2);  // it has no button behind it
        return &control;
    };
    const auto addSmoothness = [&] { addPlain("Smoothness", "Smoothness", settings.smoothness, percents); };
    // `kind` may have produced something other than a tracker. The cast then gives null and the
    // control stays as it is.
    const auto putTextOnTrack = [](RControlValue& control) {
        if (auto* tracker = dynamic_cast<RTracker*>(&control)) tracker->hasValueButton = false;
    };
    const auto addDepth = [&](const char* key, const char* caption, double& variable, Handler edit) {
        RControlValue& control = AddMainControl(grid, kind, key, caption, variable, percents);
        if (inPairs) putTextOnTrack(control);  // or little would be left of the track
        control.minimalClientSize.x = kWidthOfADepth;
        AddEditButton(grid, edit);
    };

    // The name of a mix is too long to stand beside its track.
    putTextOnTrack(*addPlain("Shape", "Main shape", settings.shape, MakeShapeValue));
    addDepth("EnvelopeDepth", "Custom shape", settings.envelopeDepth,
             &RSignalGeneratorEditor::OnEditSignalShape);
    if (inPairs) addSmoothness();
    addDepth("StepDepth", "Step sequencer", settings.steps.depth, &RSignalGeneratorEditor::OnStepSequencer);
    if (!inPairs) addSmoothness();
    right.Add<RButton>("Advanced", RTranslate("Advanced"))
        .OnClick.Connect(this, &RSignalGeneratorEditor::OnAdvanced);

    // The viewer is handed the address of the phase, so a change made on the picture is already in
    // the settings when the handler runs. The handler rebuilds before it fires, and names the
    // editor rather than the viewer as the source.
    auto& viewer = normalPage->AddClient<RSignalGeneratorViewer>("Viewer", generator);
    viewer.phase = &settings.operations.phase;
    viewer.OnPhaseChanged.Connect(this, [this](auto*, auto&) {
        RebuildShape();
        OnPhaseChanged.Fire({this});
    });
    viewer.OnRightClick.Connect(this, &RSignalGeneratorEditor::ShowSignalTypeMenu);
}

// The bars change the generator's harmonics in place and rebuild the shape at once, while the two
// buttons go through handlers of their own.
void RSignalGeneratorEditor::FillHarmonicsPage() {
    RHarmonics& harmonics = generator.settings.harmonics;
    // The lower limit of 1 means that the user can't take away the last harmonic.
    const RValueMaker count = [](const RSetting& setting) {
        auto value = std::make_unique<RValueNumber<int>>(setting.As<int>(), 1, RHarmonics::kCount);
        value->standard = 32;
        value->maximumStep = 10;
        return value;
    };
    // Rebuilding gets no event here, so a new count rebuilds the shape without firing
    // OnMainSettingsChanged. The control still joins those of the normal page in mainControls.
    mainControls.push_back(&AddRow(
        *harmonicsPage, {"Count", "Count", {}, Rebuilding(harmonics.count), count, RRowControl::Tracker}));

    RLayout& column = harmonicsPage->AddLayout<RLayoutLeft>();
    RButton& generate = column.Add<RButton>("Generator", RStdIcon::Process);
    generate.minimalClientSize.x = kGeneratorButtonWidth;
    generate.SetHelp(RTranslate(kGeneratorHelp));
    generate.OnClick.Connect(this, &RSignalGeneratorEditor::OnHarmonicsGenerator);
    RButton& random = column.Add<RButton>("Random", RTranslate("Randomize"));
    random.SetHelp(RTranslate(kRandomizeHelp));
    random.OnClick.Connect(this, &RSignalGeneratorEditor::OnRandomize);

    harmonicsGraphs = std::make_unique<RHarmonicsGraphs>(*harmonicsPage, harmonics);
    // The graphs and the generator work on the same harmonics, so the bars have to use the
    // generator's lock and not one of their own.
    harmonicsGraphs->magnitudes.lock = harmonicsGraphs->phases.lock = generator.GetLock();
    // `event` is a member of the editor, so the reference held by the handler stays valid after
    // this call. Moving bar 3 of the magnitudes, for example, rebuilds the shape and then fires
    // OnMagnitudeChanged with 3.
    const auto connect = [this](RBarGraph& graph, REvent<ROnItemParams<int>>& event) {
        graph.OnItemChange.Connect(this, [this, &event](auto*, const ROnItemParams<int>& bar) {
            RebuildShape();
            event.Fire({this, bar.item});
        });
    };
    connect(harmonicsGraphs->magnitudes, OnMagnitudeChanged);
    connect(harmonicsGraphs->phases, OnHarmonicPhaseChanged);
}
