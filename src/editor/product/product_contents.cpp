#include "editor/product/product_contents.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "editor/product/follower_equalizer_window.h"
#include "editor/product/midi_follow_panel.h"
#include "editor/shapes/midi_reset_panel.h"
#include "editor/shapes/signal_generator_editor.h"
#include "editor/shell/plugin_parameters.h"
#include "editor/show_beside.h"
#include "gui/controls/caption_button.h"
#include "gui/graphs/peak_meter.h"
#include "gui/layout/side_layout.h"
#include "plugin/parameters/parameter_base.h"
#include "product/effect.h"

namespace {

constexpr const char* kMIDIResetHelp =
    "<name>MIDI reset button</name> displays settings for MIDI reset feature, which can reset the LFO based "
    "on incoming MIDI notes.";
constexpr const char* kSetRateHelp =
    "<name>Set {0} button</name> sets the <reference>{0}</reference> parameter used when sync is disabled "
    "according to current sync speed. This is useful when you want to leave the oscillator nonsynced, "
    "however you want to start with current synced speed.";
constexpr const char* kMIDIFollowHelp =
    "<name>MIDI follow button</name> shows MIDI follow settings, which you can use to make the filter listen "
    "to input MIDI notes and adjust frequency accordingly.";
constexpr const char* kEqualizerHelp =
    "<name>Eq button</name> shows level follower input equalizer, which you can use to preprocess the "
    "follower signal and for example to make it react to bass spectrum only.";

constexpr RPoint kMeterGap{2, 2};

/// Keeps the effect's windows, one of each kind.
class RProductContents final : public REventTarget {
public:
    RProductContents(BrivokelAudioEffectPlugin& effect, RPluginParameters& panel);

private:
    /// To the caption of a group, if the panel shows that.
    void AddButton(int group, const RString& key, const RString& caption, const RString& help,
                   std::function<void()> action);
    void AddOscillatorControls();
    void AddMeters(RControl& area);
    void SetRateFromSync();
    void OnMIDIFollowButton(int filter);
    void OnEqualizerButton();

    BrivokelAudioEffectPlugin& effect;
    RPluginParameters& panel;
    ROwnedWindow<RMIDIResetProcessorEditor> midiResetWindow;
    ROwnedWindow<RFilterFollowMIDIProcessorEditor> midiFollowWindow;
    ROwnedWindow<FollowerEqSettings> equalizerWindow;
};

RProductContents::RProductContents(BrivokelAudioEffectPlugin& effect, RPluginParameters& panel)
    : effect(effect), panel(panel) {
    using namespace Parameters;
    AddOscillatorControls();
    for (int filter = 0; filter < kFilters; filter++)
        AddButton(PlaceOf(filter, FilterPanel), "MIDIFollow", RTranslate("MIDI follow"),
                  RTranslate(kMIDIFollowHelp), [this, filter] { OnMIDIFollowButton(filter); });
    AddButton(FollowerPanel, "Equalizer", RTranslate("Equalizer"), RTranslate(kEqualizerHelp),
              [this] { OnEqualizerButton(); });
    AddMeters(*panel.GetRightArea());
}

void RProductContents::AddButton(int group, const RString& key, const RString& caption, const RString& help,
                                 std::function<void()> action) {
    RControl* owner = panel.FindControl(group);
    if (!owner) return;
    RCaptionButton& button = owner->AddCaptionButton(key, caption);
    button.help = help;
    button.OnClick.Connect(this, [action](auto*, auto&) { action(); });
}

void RProductContents::AddOscillatorControls() {
    AddButton(Parameters::Sync, "MIDIReset", RTranslate("MIDI reset"), RTranslate(kMIDIResetHelp),
              [this] { ShowBeside(midiResetWindow.Create(nullptr, effect.GetMIDIReset()), panel); });
    const RString& rate = effect.description.parameters[Parameters::Rate].name;
    AddButton(Parameters::Sync, "SetAsRate", RTranslate("Set ") + rate,
              RStringFormat(RTranslate(kSetRateHelp)) << rate, [this] { SetRateFromSync(); });

    panel.GetUserArea()
        ->AddClient<RSignalGeneratorEditor>("signaleditor", &effect.shape, REditor::Current().GetMode(),
                                            RSignalGeneratorEditor::Rows::TwoSettings)
        .SetHelp(RTranslate("<name>Signal graph</name> defines low frequency oscillator shape."));
}

void RProductContents::AddMeters(RControl& area) {
    RLayout& row = area.AddLayout<RLayoutHorizontal>();
    row.Add<RPeakMeter::AxisdB>();
    row.Add<RPeakMeter::PeakMeter>("In", effect.meters, RMeterGroup::In);
    row.Add<RSpacer>("Spacer", kMeterGap);
    row.Add<RPeakMeter::PeakMeter>("Side", effect.meters, RMeterGroup::Side);
    row.Add<RSpacer>("Spacer", kMeterGap);
    row.Add<RPeakMeter::PeakMeter>("Out", effect.meters, RMeterGroup::Out);
}

void RProductContents::SetRateFromSync() {
    {
        const RSettingsLock lock;
        effect.SetRateFromSync();
    }
    effect.description.parameters[Parameters::Rate].adapter->SendAllAutomation();
}

void RProductContents::OnMIDIFollowButton(int filter) {
    RPluginParameterInfo& offset =
        effect.description.parameters[Parameters::PlaceOf(filter, Parameters::FollowMIDIOffset)];
    ShowBeside(midiFollowWindow.Create(nullptr, effect.GetNoteFollower(filter), offset), panel);
}

void RProductContents::OnEqualizerButton() {
    ShowBeside(equalizerWindow.Create(effect), panel);
}

}  // namespace

void CreateProductContents(BrivokelAudioEffectPlugin& effect, RPluginParameters& panel) {
    panel.AddOwnedObject<RProductContents>(effect, panel);
}
