/*
 * Saves and loads a modulator through one function for both directions, which differ mainly at the
 * end. The settings come before the follower, which takes them along. Saving writes a copy of the
 * envelope, while loading fills the envelope itself and then configures the follower again.
 */
#include "effect/modulation/modulator.h"

namespace {
// `StoreUnused` writes under this key and loading reads it back, so another spelling would lose
// the value from stored songs.
constexpr const char* kAutomatedValue = "AutomatedValue";
}

void RLFO::ReadWriteXML(const RXmlContext& xml, bool withTargets) {
    // Without targets, loading leaves the list as it is and only ends learning.
    if (withTargets)
        targets.ReadWriteTargetsXML(xml, [this](RTargetParameter& target, const RXmlContext& item) {
            target.StoreWithBackup(item, plugin);
        });
    else if (!xml.IsSaving())
        targets.CancelLearning();
    // The settings are spread over most sections, which have a fixed order in files.
    for (const char* section :
         {"MIDIReset", "Envelope", "MIDIEnvelope", "AudioEnvelope", "Random", "Pitch", "Signal", "Sync"})
        xml.Sub(section);
    settings.ReadWriteXML(xml, withTargets);
    presets.StoreCurrentPresetIndex(xml);
    RMIDIResetProcessor::ReadWriteXML(xml.Sub("MIDIReset"));
    follower.ReadWriteXML(xml.Sub("Envelope"), settings);
    hostSync.ReadWriteXML(xml.Sub("Sync"));

    RXmlItem& signal = xml.GetItem().GetOrAddSubItem("Signal");
    if (!xml.IsSaving()) {
        xml.Keep(kAutomatedValue, settings.parameters[RModulatorSettings::AutomatedValue].value, 0, 1);
        envelope.adsr.ReadWriteXML(xml.Sub("MIDIEnvelope"));
        shape.Load(signal);
        follower.Configure(settings);  // all sources go on: notes may be held
        wasEnabled = false;
        plugin.ResetInterpolation();
        return;
    }
    shape.Store(signal);
    CopyEnvelope().ReadWriteXML(xml.Sub("MIDIEnvelope"));
}

void RLFO::StoreUnused(RXmlItem& item) {
    targets.StoreUnused(item);
    item.SetAttribute(kAutomatedValue, settings.parameters[RModulatorSettings::AutomatedValue].value.Get());
    shape.StoreUnused(item.GetOrAddSubItem("Signal"));
    CopyEnvelope().StoreUnused(item.GetOrAddSubItem("MIDIEnvelope"));
}

RADSR RLFO::CopyEnvelope() const {
    // The lock lasts for the copy alone, so it is free again while the XML is written.
    const RLocker processing(plugin.processingLock);
    return envelope.adsr;
}
