/*
 * Keeps the phase and speed of an effect's own oscillator. UpdateRate takes the speed from the
 * rate parameter, and FollowHost then overrides it at the start of a block if the host's tempo is
 * in charge. Notes set the phase through ResetPhase, which the nested MIDI processor calls.
 * SetupRateParameter has to run before the rate is used, since it stores the record that the other
 * methods read.
 */
#include "plugin/effects/modulation_plugin_base.h"

#include <cmath>

#include "core/translate.h"

// Rounds down, so negative input also lands in 0 to 1: -0.25 becomes 0.75.
static double Fraction(double turns) {
    return turns - std::floor(turns);
}

RModulationPluginBaseSyncSimple::RModulationPluginBaseSyncSimple() {
    description.midiProcessor = &midiReset;
}

void RModulationPluginBaseSyncSimple::SetupRateParameter(RPluginParameterInfo& rate, double minimum,
                                                         double maximum, double standard,
                                                         std::span<RPluginParameterInfo, 3> sync) {
    rateRecord = &rate;
    rate.SetFloat(RTranslate("Rate"), "rate",
                  RTranslate("<name>Rate</name> defines speed of the low frequency oscillator. This is "
                             "available only when synchronization to host is disabled."),
                  std::log10(minimum), std::log10(maximum), std::log10(standard), kFrequencyLog);
    // The three records are the switch, the note length and the phase, in this order.
    hostSync.InitializeParameters(sync[0], sync[1], sync[2]);
}

void RModulationPluginBaseSyncSimple::SetProcessingFormat(int newChannelCount, double newSampleRate) {
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    // The oscillator stands still until the Update that follows a format change calls UpdateRate.
    phase = increment = 0;
    // A rebuild within a block then never waits: the block holds this lock already. Savers may be using it,
    // so it is set once only.
    if (shape.GetLock() != lockInUse) shape.SetLock(lockInUse);
}

bool RModulationPluginBaseSyncSimple::UpdateRate() {
    const RLocker lock(lockInUse);
    // The parameter holds the decimal logarithm of the rate: a value of 1 is 10 Hz, which at 48000
    // Hz gives about 0.00021 turns a sample.
    increment = std::pow(10.0, rateRecord->GetSoundingValue()) / sampleRate;
    const bool isFree = !hostSync.enabled;
    const bool changed = rateRecord->enabled != isFree;
    rateRecord->enabled = isFree;
    return changed;
}

void RModulationPluginBaseSyncSimple::FollowHost(const RTimeInfo& time) {
    // Starts from the present phase because Apply leaves it untouched when synchronisation is off
    // or the song position is unknown.
    double songPhase = phase;
    hostSync.Apply(time, sampleRate, increment, songPhase);
    // The increment has followed the tempo in either case; only the position is left to the notes.
    if (!midiReset.isOn) phase = songPhase;
}

void RModulationPluginBaseSyncSimple::AdvancePhase(int samples) {
    const RLocker lock(lockInUse);
    // Wraps after the whole step: 0.9 turns plus 480 samples of 0.001 make 1.38, which leaves
    // 0.38.
    phase = Fraction(phase + samples * increment);
}

void RModulationPluginBaseSyncSimple::ResetPhase() {
    const RLocker lock(lockInUse);
    phase = midiReset.phase;
}

void RModulationPluginBaseSyncSimple::SetRateFromSync() {
    {
        const RLocker lock(lockInUse);
        // Undoes the formula in UpdateRate, so the free oscillator goes on at the speed it had.
        rateRecord->value = std::log10(increment * sampleRate);
        rateRecord->ClampDefault();
    }
    // Sent after the lock is released, as the host's receiver runs within this call. The index is
    // the record's distance from the start of the table, so the rate must be an entry of that
    // table.
    ReportParameter(static_cast<int>(rateRecord - description.parameters.data()));
}

void RModulationPluginBaseSyncSimple::StoreXml(RXmlItem& item) {
    RAudioEffectPlugin::StoreXml(item);
    shape.Store(item.GetOrAddSubItem("shape"));
}

void RModulationPluginBaseSyncSimple::StoreUnusedXml(RXmlItem& item) {
    shape.StoreUnused(item.GetOrAddSubItem("shape"));
}

void RModulationPluginBaseSyncSimple::LoadXml(RXmlItem& item) {
    // The shape comes last: a damaged one throws, and the rest is worth having.
    RAudioEffectPlugin::LoadXml(item);
    const RLocker lock(lockInUse);
    if (RXmlItem* stored = item.FindSubItem("shape")) {
        shape.Load(*stored);
    } else {
        // Older settings know only the built-in shapes.
        shape.settings.mode = RShapeSettings::Normal;
        RXmlContext::Load(item).Keep("shape", shape.settings.shape, 0, RShapeTables::kShapeCount - 1);
        shape.Update();
    }
}

void RModulationPluginBaseSyncSimple::StoreSettings(const RXmlContext& xml) {
    midiReset.ReadWriteXML(xml.Sub("MIDIReset"));
}
