#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "hosts/vst2/interface.h"
#include "hosts/vst3/interface.h"
#include "plugin/host_adapter.h"

struct MidiMessage {
    int frame = 0;
    uint8_t bytes[3] = {};
};

struct SongTime {
    double quarterNotes = 0, tempo = 120, barStart = 0;
    int beatsPerBar = 4, beatUnit = 4;
    double cycleStart = 0, cycleEnd = 0;
    bool playing = false;
};

/// The channels of one bus. A null channel is not connected; a bus without any brings no channels at all.
using BusChannels = std::vector<float*>;
struct SoundBlock {
    int frames = 0;  // 0: only parameters and notes
    std::vector<BusChannels> inputs, outputs;
    std::vector<MidiMessage> midi;
    SongTime song;
};

/// One instance of a plug-in as a music program holds it, the same whichever interface carries it. Works the
/// way real hosts do, with the liberties that they take. One thread plays; the others may ask, set, save and
/// load meanwhile.
class HostedPlugin {
public:
    virtual ~HostedPlugin() = default;

    std::string name, maker;
    std::vector<int> inputBuses, outputBuses;  // channels of each bus, the main bus first

    // --- Sound ---

    bool isOffline = false;  // the sound need not come in time; set before the start
    /// Whether the main buses may have so many channels.
    virtual bool SetChannels(int inputs, int outputs) = 0;
    virtual void Start(double sampleRate, int longestBlock) = 0;
    virtual void Stop() = 0;
    /// Gives back the notes that the plug-in played.
    virtual std::vector<MidiMessage> Process(const SoundBlock& block) = 0;
    virtual int GetLatency() = 0;

    // --- Parameters: values are 0 to 1 and arrive with the next block at the latest ---

    virtual int GetParameterCount() = 0;
    virtual std::string GetParameterName(int index) = 0;
    virtual std::string GetParameterText(int index) = 0;
    virtual double GetParameter(int index) = 0;
    virtual void SetParameter(int index, double value) = 0;
    /// The value that a text stands for. Throws when it stands for none; where there are no texts, only a
    /// number from 0 to 1 does.
    virtual double ParseParameter(int index, const std::string& text) = 0;

    // --- State ---

    /// Throws when the plug-in gives none.
    virtual std::string SaveState() = 0;
    /// Whether the plug-in took it, as far as the interface tells.
    virtual bool LoadState(const std::string& state) = 0;

    // --- The editor, all on one thread ---

    /// Nothing when there can be no editor.
    virtual std::optional<REditorSize> GetEditorSize() = 0;
    virtual bool OpenEditor(uintptr_t window) = 0;
    virtual void CloseEditor() = 0;
    /// Some dozen times a second.
    virtual void IdleEditor() = 0;
    /// A character or the number of another key, down and up. Whether the editor has used it.
    virtual bool SendKey(char16_t character, int keyCode) = 0;

    // --- What the plug-in tells on its own, on whichever thread it likes ---

    std::function<void(int index, double value)> onAutomation = [](int, double) {};
    std::function<void()> onLatency = [] {};
    std::function<void(int index, bool begins)> onGesture = [](int, bool) {};
    /// Answers whether the window has the size now.
    std::function<bool(REditorSize size)> onEditorSize = [](REditorSize) { return false; };

protected:
    double ReadPlainValue(int index, const std::string& text);
};

using Vst2Entry = vst2::Effect* (*)(vst2::Callback);
using Vst3Entry = vst3::PluginFactory* (*)();

// Both throw when there is no instance to be had.
std::unique_ptr<HostedPlugin> OpenVst2(Vst2Entry entry);
std::unique_ptr<HostedPlugin> OpenVst3(Vst3Entry entry);
