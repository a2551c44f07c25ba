/*
 * Shows the bands of an equalizer and carries changes both ways. An edit in the graph or in the
 * band's window reaches `OnBandChanged`, which updates the equalizer, then tells the host and the
 * editor. In the other direction, a new revision of the equalizer leads to `ShowEqualizer`, which
 * copies what the graphs need and refreshes the owner's controls. Settings are copied under
 * `settingsLock`, and controls are touched after it is released.
 */
#include "editor/shapes/equalizer_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/setting.h"
#include "editor/shapes/ending_drags.h"
#include "editor/shapes/equalizer_band_window.h"
#include "editor/show_beside.h"
#include "gui/controls/content_control.h"
#include "gui/graphs/equalizer_pictures.h"
#include "product/equalizer_automation.h"

namespace {
constexpr int kDecibelsBetweenLabels = 6;
constexpr RColor kFirstResponseColor{.blue = 120, .green = 60}, kSecondResponseColor{.green = 160};
}  // namespace

REqualizerEditor::REqualizerEditor(RControl* parent, REqualizerProcessor& equalizer, const Options& options)
    : RGraphEditor(parent, "EqEditor"),
      bandGraph(equalizer),
      equalizer(equalizer),
      automation(options.automation) {
    // The bands are the plug-in's, and never come from a window's state file.
    flags.enableSaveState = false;
    SetHelp(RTranslate(
        "<name>Equalizer shape graph</name> defines the frequency response. You can use it to edit each eq "
        "band or you can use the separate editors underneath. Double-click on a band point to enable or "
        "disable it. Click using the right mouse button on a band point to edit additional settings."));
    AddGraphs(options);
    decibels.SetRange(-kMaxBandGain, kMaxBandGain, kDecibelsBetweenLabels, true);
    axisX.renderer = &frequencies;
    axisY.renderer = &decibels;
    SetFormatX(FrequencyText);
    SetFormatY(DecibelText);

    bandGraph.OnBandChanged.Connect(this, [this](auto*, auto& band) { OnBandChanged(band.item); });
    bandGraph.OnBandRightClick.Connect(this, [this](auto*, auto& band) { OpenBandWindow(band.item); });
    EndDragsWithNewSettings(*this);
    Follow(
        *this, [&equalizer] { return equalizer.GetRevision(); }, [this] { ShowEqualizer(); });
}

REqualizerEditor::~REqualizerEditor() {
    bandGraph.EndDrag();  // or its band might stay the only one that is heard
}

void REqualizerEditor::AddPassFilterLine(PassFilterLine& line, REqualizerProcessor::PassFilter& filter) {
    // The graph drags the line's own copy of the frequency. The handler below carries it to the
    // filter under the lock, and `ShowEqualizer` brings it back when the equalizer changes.
    line.graph.value = &line.logFrequency;
    line.graph.SetFlag(GraphForeground);
    // `line` and `filter` are captured by reference, so they have to be members of the editor and
    // the equalizer, never locals of a caller.
    line.graph.OnChange.Connect(this, [this, &line, &filter](auto*, auto&) {
        const RLocker lock(equalizer.settingsLock);
        filter.logFrequency = line.logFrequency;
        equalizer.Update();
    });
    AddGraph(line.graph, false);
}

void REqualizerEditor::AddGraphs(const Options& options) {
    for (RGraph* graph :
         std::initializer_list<RGraph*>{&bandGraph, &listenGraph, &response, &secondResponse, &areasGraph}) {
        // The second argument is the flag's value: every graph here is in the foreground except
        // `listenGraph`.
        graph->SetFlag(GraphForeground, graph != &listenGraph);
        AddGraph(*graph);
    }
    if (options.showsPassFilters) {
        AddPassFilterLine(highPassLine, equalizer.highPass);
        AddPassFilterLine(lowPassLine, equalizer.lowPass);
    }
    response.SetFlag(GraphVisible, options.showsResponse);
    secondResponse.SetFlag(GraphVisible, options.showsResponse && options.showsSecondResponse);
    // A single response keeps the graph's own colour; only a pair needs two to be told apart.
    if (!options.showsSecondResponse) return;
    response.color = kFirstResponseColor;
    secondResponse.color = kSecondResponseColor;
}

void REqualizerEditor::ShowEqualizer() {
    {
        const RLocker lock(equalizer.settingsLock);
        // The cast assigns only the areas, the base part of the graph, and leaves the rest of the
        // graph as it is.
        static_cast<RFrequencyAreas&>(areasGraph) = equalizer.areas;
        highPassLine.logFrequency = equalizer.highPass.logFrequency;
        lowPassLine.logFrequency = equalizer.lowPass.logFrequency;
    }
    // Outside the block above, as each call takes the lock again for its own band.
    for (int band = 0; band < REqualizerProcessor::kBands; band++) UpdateSlotControls(band);
    Invalidate();
}

void REqualizerEditor::SetSlotControls(int band, const SlotControls& controls) {
    // `at` throws for a band out of range, before the unchecked indexing in `UpdateSlotControls`
    // is reached.
    slots.at(band) = controls;
    UpdateSlotControls(band);
}

void REqualizerEditor::UpdateSlotControls(int index) {
    // The lambda is called on the spot, so the lock lasts only for the copy and is not held while
    // controls are updated.
    const RBandPoint band = [&] {
        const RLocker lock(equalizer.settingsLock);
        return equalizer.bands[index];
    }();
    const SlotControls& slot = slots[index];
    if (slot.imageButton)
        slot.imageButton->SetContent(RContent::CreateReference(&GetBandTypeImage(band.type)));
    if (slot.enableLink) slot.enableLink->SetEnabled(band.enabled);
    // For a disabled band the gain and Q controls keep the state they had; the picture and the
    // link are already up to date.
    if (!band.enabled) return;
    const RBandTypeInfo& type = BandTypeInfo(band.type);
    for (const auto& [control, isUsed] : {std::pair(slot.gain, type.hasGain), {slot.q, type.hasQ}}) {
        if (control) control->SetEnabled(isUsed);
        if (control) control->Update();
    }
}

void REqualizerEditor::OnBandChanged(int band) {
    // The equalizer comes first, so the host and the editor are told of a change that it has
    // already taken in.
    equalizer.Update();
    if (automation) automation->SendChangedBand(band);
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
}

void REqualizerEditor::OpenBandWindow(int band) {
    ShowBeside(bandWindow.Create(equalizer, band, [this, band] { OnBandChanged(band); }), *this);
}
