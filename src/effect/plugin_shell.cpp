/*
 * Switches between the snapshots by swapping settings in and out of the live plug-in.
 * SelectSnapshot only notes the wanted number and wakes a background task, which runs
 * OnChangePreset; SwitchSnapshot runs it on the caller's thread. The requested and the current
 * number differ while a switch is due, and agree again once it is done or has failed. The slot of
 * the current snapshot is stale until it is left, so code that reads the slots must skip it.
 */
#include "effect/plugin_shell.h"

#include "plugin/plugin_settings.h"

// The caller gets either an initialised plug-in or null: when `created` is false, a half-built
// instance is destroyed.
std::unique_ptr<RSundrelAudioEffectPlugin> RSundrelAudioEffectPlugin::Create(RDispatchEntry effectFactory) {
    std::unique_ptr<RSundrelAudioEffectPlugin> plugin;
    const bool created = Guarded("RSundrelAudioEffectPlugin::Create", false, [&] {
        plugin.reset(new RSundrelAudioEffectPlugin(effectFactory, kAutomationCompatibilityMode.Get()));
        plugin->Initialize();
        return true;
    });
    if (!created) plugin.reset();
    return plugin;
}

std::unique_ptr<RSundrelAudioEffectPlugin> RSundrelAudioEffectPlugin::CreateTwin() const {
    // Takes this instance's `sortAdapters` and not the setting that Create reads, so the parameter
    // numbers agree even if the setting has changed since.
    std::unique_ptr<RSundrelAudioEffectPlugin> twin(
        new RSundrelAudioEffectPlugin(effectFactory, sortAdapters));
    twin->Initialize();
    return twin;
}

RSundrelAudioEffectPlugin::RSundrelAudioEffectPlugin(RDispatchEntry effectFactory, bool sortsParameters)
    : effectFactory(effectFactory) {
    sortAdapters = sortsParameters;
}

RSundrelAudioEffectPlugin::~RSundrelAudioEffectPlugin() {
    StopBackgroundWork();
    // OnChangePreset works on this object, so the task has to end while the members and the
    // overrides of this class still exist.
    snapshotSwitching.Stop();
}

void RSundrelAudioEffectPlugin::Initialize() {
    RAudioEffectPluginToAudioPluginAdapter::Initialize(kProduct.name, kProduct.maker, effectFactory,
                                                       {750, 500});
    currentSnapshot = requestedSnapshot = 0;
    // Needs the initialised base. All slots start alike, so a snapshot that was never used holds
    // the initial settings.
    snapshots.fill(BackUpSettings());
}

// --- Snapshots ---

void RSundrelAudioEffectPlugin::ProcessProgramChange(int delta, double time, uint8_t channel,
                                                     uint8_t program) {
    RAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(delta, time, channel, program);
    // Higher programs wrap around: program 10 selects snapshot 2.
    SelectSnapshot(program % kSnapshots);
}

void RSundrelAudioEffectPlugin::SelectSnapshot(int index) {
    requestedSnapshot = std::clamp(index, 0, kSnapshots - 1);
    snapshotSwitching.Request();
}

void RSundrelAudioEffectPlugin::SwitchSnapshot(int index) {
    requestedSnapshot = std::clamp(index, 0, kSnapshots - 1);
    OnChangePreset();
}

void RSundrelAudioEffectPlugin::MoveToSnapshot(int index, RXmlItem left) {
    const RLocker state(stateLock);
    // Nothing is loaded here, as the live settings already belong to the new snapshot. The slot is
    // filled before the number changes, and setting both numbers leaves OnChangePreset nothing to
    // do.
    snapshots[currentSnapshot] = std::move(left);
    currentSnapshot = requestedSnapshot = std::clamp(index, 0, kSnapshots - 1);
}

void RSundrelAudioEffectPlugin::FinishRequests() {
    snapshotSwitching.Finish();
    RAudioEffectPluginToAudioPluginAdapter::FinishRequests();
}

void RSundrelAudioEffectPlugin::OnChangePreset() {
    if (requestedSnapshot == currentSnapshot) return;
    // Going from 0 to 3 loads slot 3 and puts the old live settings into slot 0. Slots and numbers
    // change only after LoadBackup returns, so if it throws they stay as they were. When
    // ChangeSettings reports false, the request is taken back, or IsChangingProgram would stay
    // true.
    const bool changed = ChangeSettings([&](RXmlItem& before) {
        const int next = requestedSnapshot, last = currentSnapshot;
        if (next == last) return;  // a state came in between
        LoadBackup(snapshots[next], before);
        snapshots[last] = std::move(before);
        previousSnapshot = last;
        currentSnapshot = next;
    });
    if (changed)
        ResendAllAutomation();
    else
        requestedSnapshot = currentSnapshot;
}

// --- The shell's part of the host's state ---

void RSundrelAudioEffectPlugin::StoreState(const RXmlContext& xml) {
    int factor = GetUpsamplingFactor();
    xml.Keep("upsampling", factor, 1, 16);
    xml.Value("hqupsampling", highQualityUpsampling, true);
    xml.Keep("AGC", gainCompensation);
    // Must come before the loop, which skips the current snapshot when loading as well.
    xml.Keep("PresetIndex", currentSnapshot, 0, kSnapshots - 1);
    if (!xml.IsSaving()) {
        SetUpsamplingFactor(factor);
        // Drops a switch that was requested before this state came.
        requestedSnapshot = currentSnapshot;
    }
    for (int i = 0; i < kSnapshots; i++) {
        if (i == currentSnapshot) continue;
        const RString name = "Preset" + RString::FromInteger(i);
        if (xml.IsSaving()) {
            RXmlItem& item = xml.GetItem().GetOrAddSubItem(name);
            item = snapshots[i];
            // The assignment also copied the snapshot's own name, and loading looks for this one.
            item.SetName(name);
        } else if (const RXmlItem* item = xml.GetItem().FindSubItem(name)) {
            snapshots[i] = *item;
        }
    }
    RAudioEffectPluginToAudioPluginAdapter::StoreState(xml);
}
