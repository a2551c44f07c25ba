/*
 * Stands between a host adapter and the block pipeline: it keeps the host's rate, channels and
 * upsampling factor, and turns the effect's latency and tail into host samples. A new channel
 * number or factor calls InitProcessing at once, and so do the start and end of a gain
 * measurement; a new sample rate waits for the caller to do it. Blocks take `pluginLock` without
 * waiting, then `processingLock`.
 */
#include "plugin/audio_plugin.h"

#include <algorithm>

#include "plugin/blocks/block_pipeline.h"
#include "plugin/parameters/automation_registry.h"
#include "plugin/parameters/parameter_lookup.h"

RAudioPlugin::RAudioPlugin()
    : parameters(std::make_unique<RAutomationRegistry>()),
      pipeline(std::make_unique<RBlockPipeline>(*this)),
      parameterNames(std::make_unique<RParameterNames>(*this)) {
    LoadBuiltInPresets();
}

RAudioPlugin::~RAudioPlugin() = default;

RString RAudioPlugin::GetNameWithoutBlanks() const {
    RString result;
    // Control characters go too, as they lie below the space.
    for (int i = 0; i < name.Length(); i++)
        if (name[i] > u' ') result += name[i];
    return result;
}

void RAudioPlugin::SendMIDIEvent(int delta, const uint8_t* message) {
    if (adapter) adapter->GenerateMIDIEvent(delta, message);
}

RAudioPluginAdapter* RAudioPlugin::GetHost() {
    // Loaded once, so that the test and the call see the same function even if another thread
    // changes it.
    const auto find = findStandIn.load();
    RAudioPluginAdapter* standIn = find ? find(*this) : nullptr;
    return standIn ? standIn : adapter;
}

// --- Channels ---

void RAudioPlugin::SetChannelConfiguration(int inputs, int outputs, std::optional<int> used) {
    configuredInputs = inputs;
    configuredOutputs = outputs;
    const int channels = used.value_or(std::max(inputs, outputs));
    // The bus counts above are in force already; only another number of channels is worth
    // preparing anew. With 2 inputs and 6 outputs it is 6, unless `used` says otherwise.
    if (channels == configuredChannels) return;
    configuredChannels = channels;
    InitProcessing();
}

int RAudioPlugin::GetInputBusCount() const {
    return inputChannelNames.Count() / channelsPerBus;
}
int RAudioPlugin::GetOutputBusCount() const {
    return outputChannelNames.Count() / channelsPerBus;
}

int RAudioPlugin::GetChannelCount() const {
    // Read once, so that a change between test and use cannot return a negative count.
    const int configured = configuredChannels;
    return configured < 0 ? channelsPerBus : configured;
}
int RAudioPlugin::GetInputChannelCount() const {
    return inputChannelNames.IsEmpty() ? 0 : std::min(GetChannelCount(), busChannels);
}
int RAudioPlugin::GetOutputChannelCount() const {
    return std::min(GetChannelCount(), busChannels);
}
int RAudioPlugin::GetProcessedInputCount() const {
    return inputChannelNames.IsEmpty() ? 0 : std::min(GetChannelCount(), processedChannels);
}
int RAudioPlugin::GetProcessedOutputCount() const {
    return std::min(GetChannelCount(), processedChannels);
}

RTimeInfo RAudioPlugin::GetTimeInfo() const {
    if (transport.playing) return transport;
    return {transport.tempo, -1, -1, -1, -1};
}

// --- Processing ---

void RAudioPlugin::SetHostSampleRate(double rate) {
    hostSampleRate = rate;
    sampleRate = upsamplingFactor * rate;
}

void RAudioPlugin::SetUpsamplingFactor(int factor) {
    // The factor is a divisor in GetLatency and must not be 0.
    factor = std::max(factor, 1);
    if (factor == upsamplingFactor) return;
    upsamplingFactor = factor;
    InitProcessing();  // blocks go on with the old factor until then
}

double RAudioPlugin::GetCompensationGain() const {
    return gainCompensation || IsMeasuringGain() ? pipeline->GetCompensationGain() : 0;
}

RAudioPlugin::GainMeasurement::GainMeasurement(RAudioPlugin& plugin) : plugin(plugin) {
    // A counter and not a switch, so measurements may overlap; it changes before InitProcessing,
    // which thus finds the new state.
    plugin.gainMeasurements++;
    plugin.InitProcessing();
}

RAudioPlugin::GainMeasurement::~GainMeasurement() {
    plugin.gainMeasurements--;
    plugin.InitProcessing();
}

void RAudioPlugin::UpdateLatency() {
    const int latency = GetLatency();
    // Exchange and comparison are one step, so of two threads that bring the same new latency only
    // one reports it.
    if (reportedLatency.exchange(latency) == latency) return;
    if (RAudioPluginAdapter* host = GetHost()) host->ReportLatency();
}

int RAudioPlugin::GetLatency() {
    const int factor = upsamplingFactor;
    // The effect counts at the raised rate: 256 samples at factor 4 are 64 of the host's, to which
    // the upsampler adds its own.
    return GetEffectLatency() / factor +
           RUpsampler::GetLatency(hostSampleRate, factor, highQualityUpsampling);
}

int RAudioPlugin::GetTail() {
    constexpr int kUpsamplerTail = 16384;
    const int factor = upsamplingFactor;
    const int tail = GetEffectTail();
    return (tail > 0 ? tail / factor : tail) + (factor > 1 ? kUpsamplerTail : 0);
}

void RAudioPlugin::ProcessBlock(const float* const* inputs, float* const* outputs, int count,
                                bool replacing) {
    if (!outputs || !outputs[0]) return;
    const bool done = Guarded("RAudioPlugin::ProcessBlock", false, [&] {
        // While somebody prepares processing, silence is better than waiting.
        const RTryLocker setup(pluginLock);
        if (!setup) return false;
        // Unlike the lock before it, this one is waited for; the two are taken in the order that
        // the header sets.
        const RLocker processing(processingLock);
        pipeline->ProcessBlock(inputs, outputs, count, replacing);
        return true;
    });
    // When the block would have been added to the outputs, leaving them alone is silence already.
    if (!done && replacing) SilenceOutputs(outputs, count);
}

void RAudioPlugin::SilenceOutputs(float* const* outputs, int count) const {
    // Negative while the host has not told its channels; then the whole bus is cleared. Entries
    // without a buffer are passed over, and channel 1 of bus 1 is entry 8 + 1 = 9.
    const int taken = configuredOutputs;
    for (int bus = 0; bus < GetOutputBusCount(); bus++)
        for (int c = 0; c < channelsPerBus && (taken < 0 || c < taken); c++)
            if (float* output = outputs[bus * kBusStride + c]) std::fill_n(output, count, 0.0f);
}
