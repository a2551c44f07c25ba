/*
 * Edits a row of steps in a window, either those of a signal generator, with a curve type for each
 * step, or the plain levels of an envelope. Edits act on the live settings at once. Drawing,
 * random values and presets all end in Changed, which records the new state, redraws and notifies.
 * Larger edits take a copy with Read, alter it and put it back with Write. Two copies are kept
 * beside the live steps: the state to go back to, and the state this window last knew, which tells
 * its own edits from replacements made elsewhere.
 */
#include "editor/shapes/step_sequencer_editor.h"

#include "core/random.h"
#include "core/translate.h"
#include "dsp/shapes/indexed_values.h"
#include "dsp/shapes/signal_generator.h"
#include "editor/editor.h"
#include "editor/presets/preset_bar.h"
#include "editor/setting_rows.h"
#include "editor/shapes/ending_drags.h"
#include "gui/controls/button.h"
#include "gui/graphs/graph_editor.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/bitmap_drawer.h"

namespace {
constexpr int kFewestSteps = 2, kMostSteps = RShapeSettings::Steps::kCapacity;
constexpr int kTypeCount = RShapeTables::kStepTypeCount, kFlatType = 0;
constexpr int kIconSize = 32, kIconColumns = 4;
constexpr int kFirstHeight = 460;  // room for every label
constexpr uint8_t kFillOpacity = 100;

// Values from 0 to 1 go from the bottom row to the top. The flat step's 0.5 gives 31 - 16 = row
// 15, while a value of 1 gives 31 - 32 = -1, which the clamp brings back to row 0.
RBitmap DrawTypeIcon(int type, RColor color) {
    RBitmap icon(kIconSize, kIconSize);
    std::array<RPoint, kIconSize> points;
    for (int x = 0; x < kIconSize; x++) {
        // At its full height the flat step would look like the rim of its button.
        const float value =
            type == kFlatType
                ? 0.5f
                : RShapeTables::Get().stepTypes[type][x * RShapeTables::kStepTypeLength / kIconSize];
        points[x] = {x, std::clamp(kIconSize - 1 - static_cast<int>(kIconSize * value), 0, kIconSize - 1)};
    }
    RDrawerToRBitmap(icon).PolyLine(points, color, RColorOp::Copy);
    return icon;
}

/// Another number whenever automation has moved a step.
double Fingerprint(RShapeSettings::Steps& steps) {
    // Each step has its own weight, so opposite moves don't cancel: +0.1 on step 0 and -0.1 on
    // step 1 change the sum by about 0.1 * (1.225 - 1.581) = -0.036. Types are scaled by pi
    // because a level between -1 and 1 can move by 2 at most and so can't make up for a change of
    // type.
    double sum = 0;
    for (int i = 0; i < kMostSteps; i++)
        sum += (RSetting(steps.levels[i]).Get() + std::numbers::pi * RSetting(steps.types[i]).Get()) *
               std::sqrt(i + 1.5);
    return sum;
}
}  // namespace

RStepSequencerEditor::RStepSequencerEditor(RSignalGenerator& generator)
    : RStepSequencerEditor("StepSequencerEditor", generator.settings.steps.count,
                           generator.settings.steps.levels, {-1, 1}, 0, &generator) {}

RStepSequencerEditor::RStepSequencerEditor(REnvelopeGraph::Steps& steps)
    : RStepSequencerEditor("EnvelopeStepSequencerEditor", steps.count, steps.levels, steps.range, steps.base,
                           nullptr) {}

// `count` and `levels` stay references to the caller's data, which must outlive the window.
// `generator` is null for an envelope, and then there are no types and no choice of base.
RStepSequencerEditor::RStepSequencerEditor(const RString& key, int& count, Levels& levels, RGraphRange range,
                                           double base, RSignalGenerator* generator)
    : RWindow(nullptr, key, RTranslate("Step sequencer"), {0, kFirstHeight}),
      count(count),
      levels(levels),
      generator(generator) {
    flags.saveSubControlState = false;
    {
        // Brings a count outside the limits into range before the graph is bound to it; 1 becomes
        // 2. The block ends before Read, which takes this lock itself.
        const RSettingsLock lock;
        WriteWhole(count, std::clamp(count, kFewestSteps, kMostSteps));
    }
    // Has to come after the clamp, so that the copies hold a valid count, and before the row
    // below, which uses backup.count.
    backup = edited = Read();

    graph.Bind(levels, count);
    graph.valueRange = range;
    graph.baseValue = base;
    graph.generator = generator;
    if (generator) graph.lock = generator->GetLock();
    graph.OnItemChange.Connect(this, &RStepSequencerEditor::OnStepDrawn);
    graph.OnStepTypeChange.Connect(this, &RStepSequencerEditor::OnStepTypeSet);

    const auto changed = [this] { Changed(); };
    AddRow(*this, {"Count",
                   "Number of steps",
                   {},
                   RSetting(count).Afterwards(changed),
                   AsNumber<RValueNumber<int>>(kFewestSteps, kMostSteps, backup.count),
                   RRowControl::Tracker});
    if (generator)
        Tie(*this, AddCaptionButton("StepBaseLowest", RTranslate("Base on 0%")),
            RSetting(generator->settings.steps.baseLowest).Afterwards(changed));

    // Update uses this pointer, so the graph editor must exist before anything can call Changed or
    // Update.
    graphEditor = &AddClient<RGraphEditor>("graph");
    graphEditor->AddGraph(graph);
    graphEditor->minimalClientSize = {300, 200};
    graphEditor->ShowZoomers(false, false);
    graphEditor->axisX.renderer = &stepLabels;
    graphEditor->axisY.renderer = &levelLabels;

    AddOkCancel().second->OnClick.Connect(this, &RStepSequencerEditor::OnCancel);
    CreatePresetBar(*this, presets, {.random = true});
    if (generator) AddShapeControls();
    EndDragsWithNewSettings(*this);
    // There may be no current editor, and then no replacement is reported and the backup stays as
    // it was.
    if (REditor* editor = REditor::CurrentOrNull())
        editor->OnSettingsReplaced.Connect(this, [this](auto*, auto&) { RenewBackup(); });
    // Automation changes steps without going through Changed, so the window watches the
    // fingerprint. For an envelope it is a constant 0 and never causes an update.
    Follow(
        *this, [generator] { return generator ? Fingerprint(generator->settings.steps) : 0; },
        [this] { Update(); });
}

void RStepSequencerEditor::AddShapeControls() {
    RContainer& panel = AddLayout<RLayoutLeft>().Add<RContainer>("Types");
    RLayout& first = panel.AddLayout<RLayoutTop>();
    RLayout& others = panel.AddLayout<RLayoutGrid>(kIconColumns);
    RButton* plain = nullptr;
    // `plain` is null only in the first pass, so type 0, the flat step, gets the row above the
    // grid and heads the radio group. The other types join it, and all of them set graph.stepType.
    for (int type = 0; type < kTypeCount; type++) {
        // The button's content only refers to the icon, so the window has to own it.
        const RBitmap& icon = AddOwnedObject<RBitmap>(DrawTypeIcon(type, GetColor(RStdColor::Shape)));
        RButton& button =
            (plain ? others : first)
                .Add<RButton>("Type" + RString::FromInteger(type), RContent::CreateReference(&icon));
        if (plain)
            button.JoinRadio(*plain, type);
        else
            (plain = &button)->SetRadioRef(graph.stepType, type);
        button.unswitchable = true;
        button.OnClick.Connect(this, &RStepSequencerEditor::OnTypeChosen);
    }

    RLayout& row = AddLayout<RLayoutTop>();
    row.Add<RButton>("RandomValues", RTranslate("Random values"))
        .OnClick.Connect(this, &RStepSequencerEditor::OnRandomValues);
    row.Add<RButton>("RandomShapes", RTranslate("Random shapes"))
        .OnClick.Connect(this, &RStepSequencerEditor::OnRandomShapes);
}

void RStepSequencerEditor::Update() {
    RGraphRange& shown = graphEditor->axisY.range;
    // Starts from the full range each time, or the minimum of 0 would remain after the base is
    // switched back. With the base at the bottom the labels run from 0 to 100 instead of -100 to
    // 100, while the levels themselves stay between -1 and 1.
    shown = graph.valueRange;
    if (generator) {
        const bool fromBottom = RSetting(generator->settings.steps.baseLowest).Get();
        graph.baseValue = fromBottom ? -1 : 0;
        if (fromBottom) shown.minimum = 0;
    }
    stepLabels.SetRange(0, graph.GetCount(), 1);
    levelLabels.SetRange(RoundToPixel(100 * shown.minimum), RoundToPixel(100 * shown.maximum), 20);
    graphEditor->Refresh();
}

// An envelope's steps are painted as bars. A generator's are rendered first, so that the picture
// shows the curve of each step's type and not just its level.
void RStepSequencerEditor::Graph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    if (!generator) return RBarGraph::Paint(editor, drawer);
    const auto rendered = std::make_unique<RShape>();
    {
        // Held for the rendering only; the painting below works on the finished copy.
        const RLocker lock(generator->GetLock());
        generator->RenderSteps(*rendered, 1);
    }
    const RRect& plot = editor.GetPlotRect();
    const RClipScope clip(drawer, plot);
    const RGraphMapping rows = editor.MapY(valueRange);
    const RColor line = GetColor(drawer);
    for (int x = plot.left; x <= plot.right; x++) {
        const int y =
            rows.ToPaintedPixel(valueRange.Clamp((*rendered)[(x - plot.left) * kShapeLength / plot.Width()]));
        drawer.FillRectangle({x, y, x, plot.bottom}, line.Faded(kFillOpacity));
        if (x == plot.left)
            drawer.MoveTo({x, y});
        else
            drawer.LineTo({x, y}, line);
    }
}

// --- Edits ---

RStepSequencerEditor::Steps RStepSequencerEditor::Read() const {
    const RSettingsLock lock;
    // An envelope has only a count and levels; the other fields keep their defaults.
    return generator ? generator->settings.steps : Steps{.count = count, .levels = levels};
}

// Writes field by field into the live settings, including the steps beyond the count. The depth is
// left alone, as it is not edited in this window. The lock is released before Changed, which calls
// Read and runs the listeners.
void RStepSequencerEditor::Write(const Steps& steps) {
    Steps* own = generator ? &generator->settings.steps : nullptr;
    {
        const RSettingsLock lock;
        WriteWhole(count, steps.count);
        if (own) WriteWhole(own->baseLowest, steps.baseLowest);
        for (int i = 0; i < kMostSteps; i++) {
            WriteWhole(levels[i], steps.levels[i]);
            if (own) WriteWhole(own->types[i], steps.types[i]);
        }
    }
    Changed();
}

void RStepSequencerEditor::RenewBackup() {
    // The depth is left out, so a change of it alone doesn't count as a replacement.
    const auto shown = [](const Steps& steps) {
        return std::tie(steps.count, steps.levels, steps.types, steps.baseLowest);
    };
    // Say the window opened with 8 steps and the user made it 12: backup has 8 and edited 12. A
    // replacement that leaves 12 keeps the backup, but one that brings 16 makes 16 the state to go
    // back to.
    if (const Steps now = Read(); shown(now) != shown(edited)) backup = edited = now;
}

void RStepSequencerEditor::Changed() {
    // Must follow every edit made here, or RenewBackup would take it for a replacement and lose
    // the backup.
    edited = Read();
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
    Update();
    // At once: after Cancel the window may be gone before a posted event is delivered.
    Notify();
}

void RStepSequencerEditor::OnStepDrawn(const ROnItemParams<int>& step) {
    OnLevelDrawn.Fire({this, step.item});
    Changed();
}

void RStepSequencerEditor::OnRandomValues(const ROnClickParams&) {
    Steps steps = Read();
    // Only the steps in use get new levels. Those beyond the count keep theirs and reappear when
    // the count is raised.
    std::generate_n(steps.levels.begin(), graph.GetCount(),
                    [] { return static_cast<float>(RRandom::NextNoise()); });
    Write(steps);
}

void RStepSequencerEditor::OnRandomShapes(const ROnClickParams&) {
    Steps steps = Read();
    std::generate_n(steps.types.begin(), graph.GetCount(),
                    [] { return static_cast<int8_t>(RRandom::NextBelow(kTypeCount)); });
    Write(steps);
}

// --- Presets ---

namespace {
// Serves both storing and loading, so the two can't drift apart. The count goes first because it
// sets how many types are handled, whereas levels are handled up to the full capacity.
void ReadWritePreset(const RXmlContext& xml, RShapeSettings::Steps& steps, const RGraphRange& range,
                     bool withTypes) {
    xml.Keep("Count", steps.count, kFewestSteps, kMostSteps);
    ReadWriteIndexedFloats(xml, steps.levels.data(), kMostSteps, "Item", static_cast<float>(range.minimum),
                           static_cast<float>(range.maximum));
    if (withTypes) ReadWriteIndexedBytes(xml, steps.types.data(), steps.count, "Types", kTypeCount - 1);
}
}  // namespace

void RStepSequencerEditor::StorePreset(RXmlItem& preset) {
    Steps steps = Read();
    ReadWritePreset(RXmlContext::Store(preset), steps, graph.valueRange, generator);
}

bool RStepSequencerEditor::LoadPreset(RXmlItem preset) {
    // Loading starts from the current steps, so what a preset doesn't hold, such as baseLowest or
    // the types beyond its count, stays as it is.
    Steps steps = Read();
    ReadWritePreset(RXmlContext::Load(preset), steps, graph.valueRange, generator);
    Write(steps);
    return true;
}
