/*
 * Joins the parts of the effect. For each block it follows the host's time, computes the control
 * signal, runs the filters one after the other, then the output section, and mixes in the dry
 * sound. The parts share one table of parameters. `SetProcessingFormat` gives them their sizes
 * before sound can run, and `Update` and `Process` exclude each other by one lock. What the table
 * does not hold, such as note followers and equalizer bands, is stored and loaded separately.
 */
#include "product/effect.h"

#include "core/translate.h"
#include "dsp/levels/block_gain.h"
#include "effect/settings/settings_presets.h"
#include "plugin/blocks/dry_wet_mix.h"

using namespace Parameters;

// A view into the table that begins at the filter's panel, so that indices such as `Frequency`
// count from there. The parameters of a filter have to lie in a row.
RFilterSlot::Records BrivokelAudioEffectPlugin::GetFilter(int filter) {
    return RFilterSlot::Records(&table[PlaceOf(filter, FilterPanel)], kFilterParameters);
}

// The callback keeps `this`, so it must not be called after the effect is gone. It reports the
// frequency by its place in the whole table.
RFilterFollowMIDIProcessor BrivokelAudioEffectPlugin::MakeNoteFollower(int filter) {
    return {GetFilter(filter)[Frequency], GetFilter(filter)[FollowMIDIOffset],
            [this, filter] { ReportParameter(PlaceOf(filter, Frequency)); }};
}

// `table` is declared before the members that refer to its entries, so it exists when they are
// made. Its contents are filled in only in the body.
BrivokelAudioEffectPlugin::BrivokelAudioEffectPlugin()
    : filters{RFilterSlot(GetFilter(0)), RFilterSlot(GetFilter(1))},
      output({table[Saturation], table[Gain], table[Clipping]}, 5),
      noteFollowers{MakeNoteFollower(0), MakeNoteFollower(1)} {
    filters[0].enabled = true;
    Fill(table, {&filters[0].enabled, &filters[1].enabled}, control.followerOn);
    // The span takes three entries from `Sync` on, so these must stay together in the table.
    SetupRateParameter(table[Rate], 0.01, 100, 4, std::span<RPluginParameterInfo, 3>(&table[Sync], 3));
    table[Rate].key = "LFORate";
    table[Sync].layout.newColumn.fill(true);
    table[Sync].layout.columns[0] = 1;  // beside a slider, "1 / 16 triplets" would be cut to "16 tripl"

    for (int filter = 0; filter < kFilters; filter++) {
        const int panel = PlaceOf(filter, FilterPanel);
        // Both filters use the same preset name but have their own panel and their own current
        // preset.
        table[panel].presets = std::make_shared<RPresetManagerPluginGroup>("BrivokelFilter", *this, panel,
                                                                           &filterPresets[filter]);
    }

    specialParameters[0] = {.object = &shape,
                            .name = RTranslate("Shape"),
                            .presets = std::make_shared<RSignalGeneratorPresets>(shape),
                            .divisor = 4};
    constexpr int kBehindOlderOnes = 780;
    specialParameters[1] = {.object = &equalizerAutomation,
                            .name = RTranslate("Bands"),
                            .group = RTranslate("Follower Eq"),
                            .orderKey = kBehindOlderOnes};

    description.parameters = table;
    description.specialParameters = specialParameters;
    // The second bus is the side chain; `Update` tells whether it is used.
    description.inputBusCount = 2;
    description.fillPanel = description.customAreas = description.fixedRightArea = true;
    for (RFilterFollowMIDIProcessor& follower : noteFollowers) midiReset.subProcessors.Append(&follower);
}

void BrivokelAudioEffectPlugin::SetProcessingFormat(int newChannelCount, double newSampleRate) {
    // The side chain begins `kBusStride` places into the inputs, so more main channels than that
    // would overlap it. The parts below get the members, not the arguments, and so the limited
    // count.
    RModulationPluginBaseSyncSimple::SetProcessingFormat(
        std::clamp(newChannelCount, 0, RAudioPlugin::kBusStride), newSampleRate);
    control.SetProcessingFormat(channelCount, sampleRate, kLongestBlock);
    for (RFilterSlot& filter : filters) filter.SetProcessingFormat(channelCount, sampleRate, kLongestBlock);
    output.SetProcessingFormat(channelCount, sampleRate);
    meters.Setup(channelCount, sampleRate);
}

void BrivokelAudioEffectPlugin::Update() {
    // Without a sample rate no format has been set, and nothing can be computed from one.
    if (sampleRate <= 0) return;
    bool changed = false;
    {
        const RLocker lock(lockInUse);
        changed = UpdateRate();
        control.Update();
        description.usedInputBusCount = table[FollowerSideChain].IsOn() ? 2 : 1;
        // `|=` calls `UpdateUses` for each filter even when something has changed already; `||`
        // would skip it.
        for (RFilterSlot& filter : filters) changed |= filter.UpdateUses();
    }
    // Reported after the lock is released, so that a listener that calls back does not find it
    // held.
    if (changed) ReportAllParameters();
}

// --- Sound ---

void BrivokelAudioEffectPlugin::Process(const RTimeInfo& time, const float* const* inputs,
                                        float* const* outputs, int count) {
    if (count <= 0 || channelCount <= 0) return;
    const RLocker lock(lockInUse);
    FollowHost(time);
    // Has to come before the control signal, which reads the shape and must know whether to blend
    // in a new one.
    const bool shapeChanged = shape.UpdateIfNeeded();
    const auto controls = control.Process({shape, phase, increment, shapeChanged}, inputs, count);

    // From here on the filters and the output section work in place on the outputs, while the
    // inputs still serve the dry share and the meters.
    CopyInputToOutput(inputs, outputs, channelCount, count);
    for (RFilterSlot& filter : filters) filter.Process(outputs, controls, count);
    output.Process(outputs, count);
    MixDryWet(table[Depth], inputs, outputs, channelCount, count);
    // Only now, because the control signal needs the phase at the start of the block.
    AdvancePhase(count);
    if (meters.IsActive()) {
        const bool usesSide = table[FollowerSideChain].IsOn();
        meters.FeedSound(inputs, usesSide ? inputs + RAudioPlugin::kBusStride : nullptr, outputs, count);
    }
}

void BrivokelAudioEffectPlugin::Restart() {
    for (RFilterSlot& filter : filters) filter.Restart();
    output.Restart();
}

// --- Settings that are no parameters ---

void BrivokelAudioEffectPlugin::StoreSettings(const RXmlContext& xml) {
    RModulationPluginBaseSyncSimple::StoreSettings(xml);
    for (int filter = 0; filter < kFilters; filter++) {
        // Numbered from 1, so filter 0 uses "MIDIFollow1". The note follower and the current
        // preset share this item.
        const RXmlContext item = xml.Sub("MIDIFollow" + RString::FromInteger(filter + 1));
        noteFollowers[filter].ReadWriteXML(item);
        // Set before reading, so that a missing entry does not leave the preset of the previous
        // song.
        if (!xml.IsSaving()) filterPresets[filter].Set({-1});  // older songs do not tell
        filterPresets[filter].ReadWriteXML(item);
    }
    xml.Keep("FollowerEqEnabled", control.equalizerOn);
    control.equalizer.ReadWriteXML(xml.Sub("FollowerEq"));
    if (xml.IsSaving()) return;
    // Loading changes the bands themselves. The equalizer then has to be updated from them, and
    // the automation has to renew the values that the host reads.
    control.equalizer.Update();
    equalizerAutomation.Refresh();
}

RFilterFollowMIDIProcessor* BrivokelAudioEffectPlugin::FindNoteFollower(int group) {
    for (int filter = 0; filter < kFilters; filter++)
        if (group == PlaceOf(filter, FilterPanel)) return &noteFollowers[filter];
    return nullptr;
}

// The item has no filter number here, unlike in `StoreSettings`, so a group stored from one filter
// can be loaded into the other. `LoadGroupXml` has to use the same name.
void BrivokelAudioEffectPlugin::StoreGroupXml(int index, RXmlItem& item) {
    if (auto* follower = FindNoteFollower(index))
        follower->ReadWriteXML(RXmlContext::Store(item).Sub("MIDIFollow"));
    RModulationPluginBaseSyncSimple::StoreGroupXml(index, item);
}

void BrivokelAudioEffectPlugin::LoadGroupXml(int index, RXmlItem& item) {
    if (auto* follower = FindNoteFollower(index))
        follower->ReadWriteXML(RXmlContext::Load(item).Sub("MIDIFollow"));
    RModulationPluginBaseSyncSimple::LoadGroupXml(index, item);
}
