#include "editor/shapes/equalizer_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/setting.h"
#include "editor/shapes/equalizer_band_window.h"
#include "editor/show_beside.h"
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
    if (REditor* editor = REditor::CurrentOrNull())
        editor->OnSettingsReplaced.Connect(this, [this](auto*, auto&) { bandGraph.EndDrag(); });
    Follow(
        *this, [&equalizer] { return equalizer.GetRevision(); }, [this] { ShowEqualizer(); });
}

REqualizerEditor::~REqualizerEditor() {
    bandGraph.EndDrag();  // or its band might stay the only one that is heard
}

void REqualizerEditor::AddGraphs(const Options& options) {
    for (RGraph* graph :
         std::initializer_list<RGraph*>{&bandGraph, &listenGraph, &response, &secondResponse, &areasGraph}) {
        graph->SetFlag(GraphForeground, graph != &listenGraph);
        AddGraph(*graph);
    }
    response.SetFlag(GraphVisible, options.showsResponse);
    secondResponse.SetFlag(GraphVisible, options.showsResponse && options.showsSecondResponse);
    if (!options.showsSecondResponse) return;
    response.color = kFirstResponseColor;
    secondResponse.color = kSecondResponseColor;
}

void REqualizerEditor::ShowEqualizer() {
    {
        const RLocker lock(equalizer.settingsLock);
        static_cast<RFrequencyAreas&>(areasGraph) = equalizer.areas;
    }
    Invalidate();
}

void REqualizerEditor::OnBandChanged(int band) {
    equalizer.Update();
    if (automation) automation->SendChangedBand(band);
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
}

void REqualizerEditor::OpenBandWindow(int band) {
    ShowBeside(bandWindow.Create(equalizer, band, [this, band] { OnBandChanged(band); }), *this);
}
