/*
 * Prepares a plug-in at a fixed sample rate and gives tests short ways to aim modulators, play
 * sound or notes and read parameters by name. The plug-in is created first, the references to its
 * first modulator and first multiparameter are bound to it, and the constructor then makes it
 * ready to process. Targets, settings and sound given later all act on this one plug-in.
 */
#pragma once
#include "play_through.h"
#include "shell_fixture.h"

/// A plug-in whose modulators move the small effect's parameters.
class ModulationTest : public ShellTest {
protected:
    using Settings = RModulatorSettings;
    static constexpr double kRate = 48000;

    ModulationTest() {
        plugin->SetHostSampleRate(kRate);
        plugin->InitProcessing();
    }
    // An unknown name fails the test but does not stop it, so the caller still gets the negative
    // index.
    static int Find(RAudioPlugin& plugin, const char* id) {
        const int index = plugin.FindParameterByNameExact(id);
        EXPECT_GE(index, 0) << id;
        return index;
    }
    int Find(const char* id) { return Find(*plugin, id); }
    double Get(const char* id) { return plugin->GetParameter(Find(id)); }
    void Set(const char* id, double value) { plugin->SetParameter(Find(id), value, false); }

    /// Adds a target that covers the parameter's whole range.
    static RTargetParameter& Aim(RParameterToEditContainer& targets, const char* id) {
        RTargetParameter target;
        target.AssignParameter(targets.plugin, Find(targets.plugin, id));
        target.records[RTargetParameter::Value].value = 0;
        target.records[RTargetParameter::MaxValue].value = 1;
        target.rangeMode = RRangeMode::Interval;
        // A container that was not used yet holds a single disabled target. The new one is put in
        // front of it and the old one, now at place 1, is removed, so the list is never empty in
        // between.
        const bool isFirst = targets.GetCount() == 1 && !targets.Get(0).enabled;
        const int place = isFirst ? 0 : targets.GetCount();
        targets.InsertTarget(place, target);
        if (isFirst) targets.RemoveTarget(1);
        return targets.Get(place);
    }
    // Plays the same constant level on the first two channels, as one block of the full length.
    void Play(int count, float level = 0) {
        const Signal signal(count, level);
        PlayThrough(*plugin, {{0, signal}, {1, signal}}, count, {count});
    }
    void PlayNote(uint8_t note, bool on, uint8_t channel = 0) {
        const uint8_t message[] = {static_cast<uint8_t>((on ? 0x90 : 0x80) | channel), note, 100};
        plugin->ProcessMIDIEvent(0, message);
    }
    /// Takes ' for ".
    static RXmlItem Parse(std::string text) {
        std::replace(text.begin(), text.end(), '\'', '"');
        RXmlItem item;
        RMemoryStream stream(text.data(), static_cast<int>(text.size()));
        item.LoadFromStream(stream);
        return item;
    }

    // Must stay above the two references, since members are initialised in the order of their
    // declaration.
    std::unique_ptr<Plugin> plugin = Create();
    RLFO& lfo = plugin->modulation.modulators[0];
    RMultiParameter& knob = plugin->modulation.multiParameters[0];
};
