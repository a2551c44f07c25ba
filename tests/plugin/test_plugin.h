#pragma once
#include <map>
#include <random>
#include <vector>

#include "dsp/delay_line.h"
#include "plugin/automation_adapter.h"

/// One value that the host sees, gliding like the real ones.
class TestParameter : public RAudioPlugin::AutomationAdapter {
public:
    TestParameter(const char* name, double value) : name(name), value(value) {}
    void SetParameter(int, double newValue, bool) override { (interpolating ? gliding : value) = newValue; }
    double GetParameter(int) const override { return value; }
    RString GetParameterName(int) const override { return name; }
    bool IsInterpolated(int) const override { return true; }
    void SetInterpolating(int, bool on) override { interpolating = on; }
    double GetSoundingValue() const { return interpolating ? gliding : value; }

private:
    const char* name;
    RAtomicValue<double> value, gliding = 0.0;
    bool interpolating = false;
};

/// A small effect as a full plug-in object: a delay, which is its latency, a gain and a switch that lets the
/// side-chain through instead of the input.
class TestPlugin : public RAudioPlugin {
public:
    explicit TestPlugin(int buses = 2, int channels = 2) {
        name = "Test effect";
        channelsPerBus = channels;
        for (int i = 0; i < buses * channels; i++) inputChannelNames.Append("In");
        for (int i = 0; i < channels; i++) outputChannelNames.Append("Out");
        AddAutomationAdapter(gain);
        AddAutomationAdapter(sideChain);
        RebuildAutomationMap();
    }
    ~TestPlugin() override { ClearAutomationAdapters(); }

    void InitProcessing() override {
        const RLocker setup(pluginLock), editor(editorLock), processing(processingLock);
        RAudioPlugin::InitProcessing();
        for (auto& line : lines) {
            line.Clear();
            if (delay) line.SetLength(delay);
        }
    }
    int GetEffectLatency() override { return delay; }
    void Process(const float* const* inputs, float* const* outputs, int count) override {
        blocks.push_back(count);
        if (fails) throw RException("It fails.");
        const float factor = static_cast<float>(gain.GetSoundingValue());
        for (int c = 0; c < GetChannelCounts().processedOutputs; c++) {
            lines[c].Process(inputs[sideChain.GetParameter(0) >= 0.5 ? kBusStride + c : c], outputs[c],
                             count);
            for (int i = 0; i < count; i++) outputs[c][i] *= factor;
        }
    }
    void Store(const RXmlContext& xml) override {
        const RLocker state(stateLock);
        double level = GetParameter(0);
        xml.Value("Gain", level, 1, 0, 1);
        if (!xml.IsSaving()) SetParameter(0, level, false);
    }

    TestParameter gain{"Gain", 1}, sideChain{"Side-chain", 0};
    int delay = 0;  // at the rate of processing
    bool fails = false;
    std::vector<int> blocks;  // as the effect saw them

private:
    std::array<RAudioFilters::Delay, 8> lines;
};

using Signal = std::vector<float>;

inline Signal Noise(int length, unsigned seed = 1) {
    std::minstd_rand random(seed);
    Signal signal(length);
    for (float& sample : signal) sample = std::uniform_real_distribution<float>(-0.5f, 0.5f)(random);
    return signal;
}

/// Passes signals through a plug-in in blocks of the given sizes, over and over. The inputs are numbered as
/// the plug-in wants them; the result has an output for each channel of its main bus.
inline std::vector<Signal> PlayThrough(RAudioPlugin& plugin, const std::map<int, Signal>& inputs, int length,
                                       const std::vector<int>& blocks = {512}, bool inPlace = false) {
    std::vector<Signal> outputs(plugin.channelsPerBus, Signal(length, 99));
    if (inPlace)
        for (const auto& [place, signal] : inputs)
            if (place < plugin.channelsPerBus) outputs[place] = signal;
    for (size_t start = 0, block = 0; start < size_t(length); block++) {
        const int count = std::min<int>(blocks[block % blocks.size()], length - start);
        const float* in[RAudioPlugin::kMaxChannels] = {};
        float* out[RAudioPlugin::kMaxChannels] = {};
        for (const auto& [place, signal] : inputs) in[place] = signal.data() + start;
        for (size_t c = 0; c < outputs.size(); c++) out[c] = outputs[c].data() + start;
        if (inPlace)
            for (size_t c = 0; c < outputs.size(); c++) in[c] = out[c];
        plugin.ProcessBlock(in, out, count, true);
        start += count;
    }
    return outputs;
}
