/*
 * Gives the tests a plug-in whose output is easy to predict: the chosen input, delayed and
 * multiplied by the gain. Its two records are members, and the adapters that show them to the host
 * refer to them, so values set by host, test or XML are the ones Process reads. The delay has to
 * be set before InitProcessing, which gives the delay lines their length. Public fields let a test
 * cause a failure or a slow request and see which blocks arrived.
 */
#pragma once
#include <thread>

#include "dsp/filters/delay_line.h"
#include "play_through.h"
#include "plugin/parameters/typed_parameter.h"

/// Shows a record to the host.
inline void AddRecord(RAudioPlugin& plugin, RPluginParameterInfo& record) {
    auto parameter = std::make_unique<ParameterT<ParameterBaseCustom>>();
    parameter->record = &record;
    // The plug-in takes over the adapter, while the record stays with the caller and has to live
    // as long as the adapter is used.
    plugin.AddAutomationAdapter(std::move(parameter));
}

/// A small effect as a full plug-in object: a delay, which is its latency, a gain and a switch that lets the
/// side-chain through instead of the input.
class TestPlugin : public RAudioPlugin {
public:
    explicit TestPlugin(int buses = 2, int channels = 2) {
        name = "Test effect";
        channelsPerBus = channels;
        for (int i = 0; i < buses * channels; i++) inputChannelNames.Append("In");
        for (int i = 0; i < channels; i++) outputChannelNames.Append("Out");
        gain.SetFloat("Gain", "Gain", "", 0, 1, 1, kPercentsFrom01);
        gain.interpolated = true;
        sideChain.SetSwitch("Side-chain", "SideChain", "", false);
        // The order decides the index for the host: the gain is 0 and the side-chain switch 1. The
        // map is rebuilt once both are added.
        AddRecord(*this, gain);
        AddRecord(*this, sideChain);
        RebuildAutomationMap();
    }

    void InitProcessing() override {
        // The order matters: pluginLock has to come before processingLock, or a thread that takes
        // them the other way round could wait forever.
        const RLocker setup(pluginLock), editor(editorLock), processing(processingLock);
        RAudioPlugin::InitProcessing();
        for (auto& line : lines) {
            line.Clear();
            if (delay) line.SetLength(delay);
        }
    }
    int GetInputBusCount() const override {
        // The side-chain bus counts while the switch is on, and then only if the plug-in was built
        // with two buses.
        return std::min(RAudioPlugin::GetInputBusCount(), sideChain.IsOn() ? 2 : 1);
    }
    int GetEffectLatency() override { return delay; }
    void Process(const float* const* inputs, float* const* outputs, int count) override {
        // Noted before the failure below, so a block that ends in an exception is listed too.
        blocks.push_back(count);
        if (fails) throw RException("It fails.");
        const float factor = static_cast<float>(gain.GetSoundingValue());
        for (int c = 0; c < GetChannelCounts().processedOutputs; c++) {
            // Channels of the second bus lie kBusStride places further on. The result goes to the
            // output first and is multiplied there, so the gain acts on the delayed signal.
            lines[c].Process(inputs[sideChain.IsOn() ? kBusStride + c : c], outputs[c], count);
            for (int i = 0; i < count; i++) outputs[c][i] *= factor;
        }
    }
    void FinishRequests() override {
        std::this_thread::sleep_for(timeForRequests);
        // Set after the sleep, so a test that finds it true knows that the wait ran to its end.
        hasWaited = true;
    }
    void Store(const RXmlContext& xml) override {
        const RLocker state(stateLock);
        gain.ReadWriteXML(xml, false);
        sideChain.ReadWriteXML(xml, false);
    }

    RPluginParameterInfo gain, sideChain;
    int delay = 0;  // at the rate of processing
    bool fails = false;
    std::chrono::milliseconds timeForRequests{0};
    std::atomic<bool> hasWaited = false;
    std::vector<int> blocks;  // as the effect saw them

private:
    // One line for each output channel, which limits the plug-in to eight.
    std::array<RAudioFilters::Delay, 8> lines;
};
