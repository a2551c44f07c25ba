/*
 * Stores and loads all settings with the same functions, where the direction of the context
 * decides whether values are written or read. Store handles the host's state and StoreSettings
 * what presets hold; both end in StoreParts. Saving needs only the state lock. Loading goes
 * through ChangeSettings, which takes a backup, locks out everyone else, and brings the backup
 * back when the change throws. Locks are taken in the order state, plug-in, editor, processing.
 */
#include "effect/effect_layer.h"
#include "values/identifiers.h"

void RAudioEffectPluginToAudioPluginAdapter::Store(const RXmlContext& xml) {
    Guarded("RAudioEffectPluginToAudioPluginAdapter::Store", [&] {
        if (xml.IsSaving()) {
            const RLocker state(stateLock);
            StoreState(xml);
        } else {
            loadedStates++;
            ChangeSettings([&](RXmlItem& before) {
                AddInitialSettings(xml.GetItem(), before);
                // This inner guard keeps a failure from ChangeSettings, which would otherwise
                // bring the old settings back and lose what could be read.
                Guarded("RAudioEffectPluginToAudioPluginAdapter::Store", [&] { StoreState(xml); });
            });
        }
    });
}

bool RAudioEffectPluginToAudioPluginAdapter::StoreSettings(const RXmlContext& xml) {
    // Loading takes its locks in ChangeSettings, so the unlocked version is enough here.
    if (!xml.IsSaving()) return ChangeSettings([&](RXmlItem&) { StoreSettingsUnlocked(xml); });
    return Guarded("RAudioEffectPluginToAudioPluginAdapter::StoreSettings", false, [&] {
        const RLocker state(stateLock);
        StoreSettingsUnlocked(xml);
        return true;
    });
}

RXmlItem RAudioEffectPluginToAudioPluginAdapter::BackUpSettings() {
    const RLocker state(stateLock);
    RXmlItem backup;
    StoreSettingsUnlocked(RXmlContext::Store(backup));
    StoreUnused(backup);
    return backup;
}

void RAudioEffectPluginToAudioPluginAdapter::RestoreSettings(RXmlItem backup) {
    if (ChangeSettings([&](RXmlItem& before) { LoadBackup(backup, before); })) ResendAllAutomation();
}

void RAudioEffectPluginToAudioPluginAdapter::LoadBackup(RXmlItem& backup, const RXmlItem& before) {
    AddInitialSettings(backup, before);
    // The reset also clears the targets of the multiparameters, so the backup must be read after
    // it.
    ResetParameters();
    StoreSettingsUnlocked(RXmlContext::Load(backup));
}

bool RAudioEffectPluginToAudioPluginAdapter::ChangeSettings(
    const std::function<void(RXmlItem& before)>& change) {
    const auto attempt = [](auto&& step) {
        return Guarded("RAudioEffectPluginToAudioPluginAdapter::ChangeSettings", false, [&] {
            step();
            return true;
        });
    };
    bool done = false, isInner = false;
    // The outer attempt also covers the backup. If that fails, nothing has been changed yet and
    // the result stays false.
    attempt([&] {
        const RLocker state(stateLock);
        // Made before the processing lock is taken, so blocks go on sounding meanwhile.
        // BackUpSettings takes the state lock a second time, so that lock has to be recursive.
        RXmlItem before = BackUpSettings();

        const RLocker setup(pluginLock), editor(editorLock), processing(processingLock);
        // Changes can be nested. The flag was already set for an inner one, which leaves
        // preparing, latency and editor to the outermost, so that these happen once.
        isInner = std::exchange(isChangingSettings, true);
        const int loadedBefore = loadedSettings;
        done = attempt([&] { change(before); });
        if (!done) {
            // With the initial settings in the place of those from before, everything they list
            // that the backup lacks is added. Whatever the failed change did to such items is
            // undone with it.
            attempt([&] { LoadBackup(before, initialSettings); });
            loadedSettings = loadedBefore;  // nothing was replaced
        }
        isChangingSettings = isInner;
        if (isInner) return;
        ResetInterpolation();
        InitProcessing_LockedPart();
    });
    if (isInner) return done;
    // The host may answer from another thread, which must not find a lock taken.
    UpdateLatency();
    // Also after a failure, since the editor may have seen part of the change.
    RefreshEditor();
    return done;
}

// --- The keys ---

void RAudioEffectPluginToAudioPluginAdapter::StoreState(const RXmlContext& xml) {
    xml.Value("Version", stateVersion, 0x050300);
    StoreChannelMode(xml);
    assignments.StoreSwitches(xml);
    xml.Sparse("Bypass", bypass, false);
    xml.Sparse("MaxLFOBlockSize", maxLFOBlockSize, 256, 1);
    // The reset has to come before anything is read, or it would wipe out the values just loaded.
    xml.IsSaving() ? modulation.SyncTargets() : ResetParameters();
    previousPreset.ReadWriteXML(xml, "PreviousPresetTrigger");
    nextPreset.ReadWriteXML(xml, "NextPresetTrigger");
    // What is damaged in a song costs nothing else.
    StoreParts(xml,
               [](auto&& store) { Guarded("RAudioEffectPluginToAudioPluginAdapter::StoreState", store); });
    // Unlike a preset, a song holds what nothing uses yet: it may automate that, or the user return to it.
    if (xml.IsSaving()) StoreUnused(xml.GetItem());
}

void RAudioEffectPluginToAudioPluginAdapter::PresetTrigger::ReadWriteXML(const RXmlContext& xml,
                                                                         const RString& key) {
    // When loading, the present value serves as the default, so a state without the key leaves the
    // trigger where it is. When saving, the default is 0.
    xml.Sparse(key, parameter.value, xml.IsSaving() ? 0 : parameter.value.Get(), 0, 1);
    // The host sends what it has again. That is a rise only if a block has seen the trigger down before.
    if (!xml.IsSaving()) parameter.previousValue = 1;
}

void RAudioEffectPluginToAudioPluginAdapter::StoreUnused(RXmlItem& item) {
    GetEffect().StoreUnusedXml(item);
    modulation.StoreUnused(item, initialSettings);
    assignments.StoreUnused(item, initialSettings);
}

void RAudioEffectPluginToAudioPluginAdapter::AddInitialSettings(RXmlItem& settings,
                                                                const RXmlItem& before) const {
    // Suppose a new instance lists an item A. If the settings from before list A and the new ones
    // do not, A is added in its initial form, so that loading replaces the old one. An A in the
    // new settings stays as it is.
    for (const RXmlItem& list : initialSettings.GetSubItems()) {
        RXmlItem& stored = settings.GetOrAddSubItem(list.GetName());
        const RXmlItem& changed = before.GetRequiredSubItem(list.GetName());
        for (const RXmlItem& item : list.GetSubItems())
            if (changed.FindSubItem(item.GetName()) && !stored.FindSubItem(item.GetName()))
                stored.AddSubItem(item.GetName()) = item;
    }
}

void RAudioEffectPluginToAudioPluginAdapter::ResetParameters() {
    // These would move their targets away again.
    for (RMultiParameter& multiParameter : modulation.multiParameters) multiParameter.targets.Clear();
    // A trigger that fell here would rise with the host's next value, and replace the song by a preset.
    const double previous = previousPreset.parameter.value, next = nextPreset.parameter.value;
    RestoreInitialValues();
    previousPreset.parameter.value = previous;
    nextPreset.parameter.value = next;
}

void RAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const RXmlContext& xml) {
    xml.KeepName("ChannelMode", channelMode, kChannelModes, RChannelMode::LeftRight);
    if (channelMode == RChannelMode::Surround) {
        // Starts from the present switches, is written or replaced depending on the direction, and
        // is then read back in both. A loaded "101" sets the first three channels and leaves the
        // others alone.
        RString flags;
        for (bool enabled : surroundChannels) flags += enabled ? u'1' : u'0';
        xml.Keep("SurroundChannelsEnable", flags);
        const int count = std::min<int>(flags.Length(), surroundChannels.size());
        for (int c = 0; c < count; c++) surroundChannels[c] = flags[c] != u'0';
    }
    if (xml.IsSaving()) return;

    // Older states knew only whether there is surround.
    if (const RString* surround = xml.GetItem().FindAttribute("EnableSurroundProcessing"))
        channelMode = surround->ToInteger() ? RChannelMode::Surround : RChannelMode::LeftRight;
    // An instance whose buses were set up with two channels has no room for surround, even if the
    // state was made with it.
    if (channelMode == RChannelMode::Surround && channelsPerBus <= 2) channelMode = RChannelMode::LeftRight;
}

void RAudioEffectPluginToAudioPluginAdapter::StoreSettingsUnlocked(const RXmlContext& xml) {
    if (xml.IsSaving()) modulation.SyncTargets();
    // The parts run without a guard of their own, so the first failure leaves this function and
    // ChangeSettings can undo the whole load. StoreState guards each part instead.
    StoreParts(xml, [](auto&& store) { store(); });
}

void RAudioEffectPluginToAudioPluginAdapter::StoreParts(
    const RXmlContext& xml, const std::function<void(const std::function<void()>& store)>& run) {
    // Restoring a backup counts here as well, which is why ChangeSettings puts the old count back
    // after a failure.
    if (!xml.IsSaving()) loadedSettings++;
    run([&] { xml.IsSaving() ? GetEffect().StoreXml(xml.GetItem()) : GetEffect().LoadXml(xml.GetItem()); });
    run([&] { modulation.StoreLFO(xml.Sub("LFOs")); });
    run([&] { assignments.StoreControllers(xml); });
    run([&] { modulation.StoreMultiParameters(xml.Sub("MultiParameters")); });
    activePresets.StoreActivePresets(xml);
    presets->StoreCurrentPresetIndex(xml);
}
