/*
 * Shows an envelope in a panel with two views: controls for the stages with a fixed preview, or
 * attack and release as curves to be drawn. Settings edited here pass through `Heard`, which
 * recalculates the envelope under the settings lock and then calls `Announce` to send automation,
 * refresh and notify. `Update` chooses the view and gives its graph a curve; it also runs when
 * `Fingerprint` has changed. Drawn curves take another way: the graph edits them in place and
 * `OnCurveDrawn` recalculates.
 */
#include "editor/shapes/adsr_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/setting.h"
#include "editor/shapes/ending_drags.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/selector.h"
#include "gui/graphs/graph_editor.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "plugin/parameters/envelope_parameters.h"

namespace {
constexpr int kSmallestWidth = 250;

constexpr const char* kCustomShapeHelp =
    "<name><img icon=pencil> button</name> enables custom shape mode, which lets you draw your own attack "
    "and release stages using the envelope system. Both parts are then automatically connected to form the "
    "resulting envelope.";
constexpr const char* kSelectorHelp =
    "<name>Selector</name> lets you select current part of the custom envelope. <value>Preview</value> "
    "displays the resulting envelope. <value>Attack</value> lets you edit attack part of the envelope and "
    "<value>Release</value> lets you edit the release part.";

enum class Unit { Time, Level, Shape, Amount };

// One row of the table below. `setting` points to a member and not to a variable, so the same
// constant rows serve any envelope, as `adsr.*stage.setting`. `unit` selects the range and the
// kind of value in `ValueOf`.
struct Stage {
    const char *key, *caption;
    double RADSR::*setting;
    Unit unit;
    double standard;
    bool isMain = false, standsAlone = false;
};
constexpr Stage kAttack{"Attack", "Attack", &RADSR::attack, Unit::Time, 0.01, true};
constexpr Stage kRelease{"Release", "Release", &RADSR::release, Unit::Time, 0.05, true};
constexpr Stage kStages[] = {
    {"Delay", "Delay", &RADSR::delay, Unit::Time, 0, false, true},
    kAttack,
    {"AttackShape", "Attack shape", &RADSR::attackShape, Unit::Shape, 0},
    {"Hold", "Hold", &RADSR::hold, Unit::Time, 0, false, true},
    {"Decay", "Decay", &RADSR::decay, Unit::Time, 0.01, true},
    {"DecayShape", "Decay shape", &RADSR::decayShape, Unit::Shape, 0},
    {"Sustain", "Sustain", &RADSR::sustain, Unit::Level, 0.5, true, true},
    kRelease,
    {"ReleaseShape", "Release shape", &RADSR::releaseShape, Unit::Shape, 0},
    {"Smoothing", "Smoothing", &RADSR::smoothing, Unit::Amount, 0},
};

RValueMaker ValueOf(const Stage& stage) {
    if (stage.unit == Unit::Time) return AsNumber<RValueTimeMS>(0, 10, stage.standard, RScale::FourthPower);
    if (stage.unit == Unit::Level) return AsNumber<RValueVolume>(0, 1, stage.standard);
    return AsNumber<RValuePercents>(stage.unit == Unit::Shape ? -1 : 0, 1, stage.standard);
}

RControl& AddStage(RControl& view, const Stage& stage, const RSetting& setting,
                   const RADSREditorOptions& options) {
    const auto kind = options.kind == RValueControlKind::Tracker ? options.kind : RValueControlKind::Button;
    // In the wide grid a shape stands beside its stage, so the short caption is enough; in the
    // narrow one it has a line of its own and needs the full name.
    const char* caption = stage.unit == Unit::Shape && !options.narrow ? "Shape" : stage.caption;
    RControlValue& control =
        RControlValue::CreateValueControl(view, kind, RTranslate(caption), stage.key, {});
    Tie(control, setting, ValueOf(stage));
    return control;
}

RGraphEditor& AddGraphEditor(RControl& view, RCurveGraph& graph) {
    RGraphEditor& editor = view.Add<RGraphEditor>("envelope");
    editor.SetControlType(RControlType::NoBackground);
    editor.layoutRatio.y = 100;
    editor.minimalClientSize.x = kSmallestWidth;
    editor.ShowZoomers(false, false);
    editor.axisX.showsLabels = editor.axisY.showsLabels = editor.showsAxisLines = false;
    graph.ShowIn(editor);
    return editor;
}

// The envelope is matched by address, so an equal copy doesn't count. Callers must expect null, as
// there may be no editor.
REditor::Parameter* FindParameter(const RADSR& adsr) {
    REditor* editor = REditor::CurrentOrNull();
    if (!editor) return nullptr;
    return editor->plugin.FindAutomationAdapter([&](const REditor::Parameter& parameter) {
        const auto* stages = dynamic_cast<const ParameterADSR*>(&parameter);
        return stages && &stages->GetADSR() == &adsr;
    });
}

/// Another number whenever automation has moved a setting.
double Fingerprint(RADSR& adsr) {
    double sum = 0;
    // The factor makes the place of a number count. For two stages, 0.1 and 0.2 give 0.1 * 1.414 +
    // 0.2 = 0.341, but swapped 0.2 * 1.414 + 0.1 = 0.383; a plain sum would be 0.3 both times and
    // hide the change.
    for (const Stage& stage : kStages) sum = sum * std::numbers::sqrt2 + RSetting(adsr.*stage.setting).Get();
    return sum;
}
}  // namespace

RADSREditor::RADSREditor(RControl* parent, const RString& key, RADSR& adsr, const RADSREditorOptions& options)
    : RPanel(parent, key),
      adsr(adsr),
      views(AddLayout<RLayoutSwitch>()),
      normalView(views.Add<RContainer>("EditorNormal")),
      customView(views.Add<RContainer>("EditorCustom")) {
    RControl& captionOwner = options.captionOwner ? *options.captionOwner : *this;
    RCaptionButton& pencil = captionOwner.AddCaptionButton("CustomShape", RStdIcon::Pencil);
    pencil.help = RTranslate(kCustomShapeHelp);
    Tie(captionOwner, pencil, Heard(adsr.customShape));

    if (!options.narrow) minimalClientSize.x = kSmallestWidth;
    AddNormalView(options);
    AddCustomView(options);
    EndDragsWithNewSettings(*this);
    // Has to come after both views are filled: `Follow` calls `Update` at once, and that needs the
    // selector and the graphs.
    Follow(
        *this, [&adsr] { return Fingerprint(adsr); }, [this] { Update(); });
}

RADSREditor::RADSREditor(RControl* parent, const RString& key, std::unique_ptr<RADSR> newOwn,
                         const RADSREditorOptions& options)
    : RADSREditor(parent, key, *newOwn, options) {
    // The envelope stays where it is on the heap when the pointer moves, so the reference `adsr`,
    // bound by the other constructor, remains valid. The pointer passed in must not be null.
    own = std::move(newOwn);
}

void RADSREditor::AddNormalView(const RADSREditorOptions& options) {
    normalGraph.SetFlag(GraphEditable, false);
    RGraphEditor& editor = AddGraphEditor(normalView, normalGraph);
    if (options.graphBeside)
        normalView.AddLayout<RLayoutRight>().Insert(editor);
    else
        normalView.SetClientControl(&editor);

    RLayoutGrid& grid = normalView.AddLayout<RLayoutGrid>(options.narrow ? 2 : 4);
    for (const Stage& stage : kStages) {
        RControl& control = AddStage(normalView, stage, Heard(adsr.*stage.setting), options);
        if (stage.isMain) control.partner->SetFont(RStdFont::Bold);
        // A setting takes two cells. Delay therefore leaves the other two of its line empty, and
        // Attack starts the next line with its shape beside it.
        if (stage.standsAlone && !options.narrow) grid.SkipCells(2);
    }
}

void RADSREditor::AddCustomView(const RADSREditorOptions& options) {
    RControl* settings = &customView;
    if (options.graphBeside) {
        settings = &customView.AddLayout<RLayoutLeft>().Add<RContainer>("editorcustomcontainer");
        settings->minimalClientSize.x = 150;
    }
    settings->AddLayout<RLayoutGrid>(options.graphBeside ? 2 : 4);
    for (const Stage& stage : {kAttack, kRelease})
        AddStage(*settings, stage, Heard(adsr.*stage.setting), options);

    selector = &settings->AddLayout<RLayoutTop>().Add<RSelector>("Selector");
    // The order has to match `Part`, as `Update` casts the selected index to it: 0 is Preview, 1
    // Attack, 2 Release.
    for (const char* part : {"Preview", "Attack", "Release"})
        selector->AddItem(RContent::CreateText(RTranslate(part), kCenteredCaptionText));
    selector->SetHelp(RTranslate(kSelectorHelp));
    selector->vertical = options.graphBeside;
    selector->flags.enableSaveState = false;
    selector->OnNotify.Connect(this, &RADSREditor::OnPartChosen);

    customView.SetClientControl(&AddGraphEditor(customView, customGraph));
    customGraph.OnNotify.Connect(this, &RADSREditor::OnCurveDrawn);
}

// The weak pointer is needed because the setting may live longer than the editor, for instance in
// the pencil of a caption owner.
RSetting RADSREditor::Heard(const RSetting& setting) {
    return setting.Then([&adsr = adsr] { adsr.Update(); }).Afterwards([self = RWeakPtr<RADSREditor>(this)] {
        if (self) self->Announce();
    });
}

RControlPointList RADSREditor::MakePreview() const {
    RControlPointList curve;
    {
        const RSettingsLock lock;
        curve = adsr.GetCurve();
    }
    // Scales the curve to end at 1: with a `maxX` of 4, a point at 1 moves to 0.25. `maxX` is the
    // divisor, so it must not be zero and is itself set last.
    for (RGraphPoint& point : curve.points) point.x /= curve.maxX;
    curve.minX /= curve.maxX;
    curve.maxX = 1;
    return curve;
}

void RADSREditor::Update() {
    const bool custom = RSetting(adsr.customShape).Get();
    if (customView.IsVisible() != custom || normalView.IsVisible() == custom)
        views.ShowOnly(custom ? &customView : &normalView);
    if (!custom) return normalGraph.CreateOwnList(MakePreview());

    const auto part = static_cast<Part>(selector->GetSelected());
    customGraph.SetFlag(GraphEditable, part != Preview);
    // Attaching the same curve again would end the drag that has brought us here.
    if (part == Preview)
        customGraph.CreateOwnList(MakePreview());
    else if (part != attachedPart)
        customGraph.Edit(part == Attack ? &adsr.customAttack : &adsr.customRelease);
    // Preview is recorded too: its list has taken the place of the curve in the graph, so going
    // from Attack to Preview and back must attach the curve again.
    attachedPart = part;
}

void RADSREditor::Announce() {
    if (REditor::Parameter* parameter = FindParameter(adsr)) parameter->SendAllAutomation();
    Update();
    Notify();
}

void RADSREditor::OnPartChosen(const ROnNotifyParams&) {
    Update();
    Notify();
}

// The graph has changed the curve in the envelope directly, without an `RSetting`, so the lock and
// the recalculation are done here. The lock ends before `Notify`, so that listeners don't run
// under it.
void RADSREditor::OnCurveDrawn(const ROnNotifyParams&) {
    {
        const RSettingsLock lock;
        adsr.Update();
    }
    Notify();
}
