/*
 * Cuts a host block into pieces and takes each through copying, optional upsampling, the effect
 * and the way back. ProcessBlock fills the input and dry buffers with TakeInput, lets ProcessPiece
 * make the wet output, and has GiveOutput choose between dry and wet. ProcessPiece works at the
 * host's rate, while ProcessSubBlocks and RunEffect below it count samples at the rate of
 * processing. The channel buffers carry the sound between these steps, so their order is fixed.
 * InitProcessing must have sized them before the first block.
 */
#include "plugin/blocks/block_pipeline.h"

#include <algorithm>

#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"
#include "plugin/blocks/clean_copy.h"
#include "plugin/parameters/automation_registry.h"

namespace {

/// Ends what a block began with the parameters, also when the effect fails.
class ParameterGlide {
public:
    // InterpolationPrepare is asked only when the block is longer than one interpolation step. If
    // it declines, the block runs with fixed parameters and the destructor just calls Remember.
    ParameterGlide(RAudioPlugin& plugin, RAutomationRegistry& parameters, int count)
        : plugin(plugin), parameters(parameters) {
        active = plugin.interpolationSubBlockSize < count && parameters.InterpolationPrepare(count);
        if (active) plugin.ParametersChanged();
    }
    ~ParameterGlide() {
        // An exception must not leave a destructor, least of all while another one is unwinding
        // the stack.
        Guarded("ParameterGlide::~ParameterGlide", [&] {
            if (!active) return parameters.Remember();
            parameters.InterpolationFinish();
            plugin.ParametersChanged();
        });
    }
    bool IsActive() const { return active; }
    void Process(int count) {
        if (!active) return;
        parameters.InterpolationProcess(count);
        plugin.ParametersChanged();
    }

private:
    RAudioPlugin& plugin;
    RAutomationRegistry& parameters;
    bool active;
};

}  // namespace

// The half belongs to encoding alone, so decoding is a plain sum and difference. Left 0.8 and
// right 0.4 give mid 0.6 and side 0.2, and then 0.8 and 0.4 again. Both samples are read before
// either is written, because the buffers may be the same.
void MidSideEncode(float* mid, float* side, const float* left, const float* right, int count) {
    for (int i = 0; i < count; i++) {
        const float l = left[i], r = right[i];
        mid[i] = (l + r) * 0.5f;
        side[i] = (l - r) * 0.5f;
    }
}

void MidSideDecode(float* left, float* right, const float* mid, const float* side, int count) {
    for (int i = 0; i < count; i++) {
        const float m = mid[i], s = side[i];
        left[i] = m + s;
        right[i] = m - s;
    }
}

// Without upsampling the effect works directly in the host-rate buffers, and the internal ones are
// empty.
float* RBlockPipeline::GetInput(int place) {
    Channel& channel = channels[place];
    return (factor > 1 ? channel.internalInput : channel.input).data();
}
float* RBlockPipeline::GetOutput(int place) {
    Channel& channel = channels[place];
    return (factor > 1 ? channel.internalOutput : channel.output).data();
}

void RBlockPipeline::ProcessBlock(const float* const* inputs, float* const* outputs, int count,
                                  bool replacing) {
    // Read once, so that all pieces of a block agree even if the switch moves meanwhile.
    const bool isBypassed = plugin.bypass;
    for (int start = 0; start < count; start += kLongestPiece) {
        // A block of 5000 samples becomes pieces of 2048, 2048 and 904.
        const int piece = std::min(count - start, kLongestPiece);
        // Runs during a bypass too: it keeps the dry delay filled, so the bypassed sound stays as
        // late as the processed one.
        TakeInput(inputs, start, piece);
        if (isBypassed) {
            wasBypassed = true;
            GiveOutput(outputs, start, piece, piece, replacing);
            continue;
        }
        if (std::exchange(wasBypassed, false)) RestartPaths();
        // The effect already runs while the dry signal is still heard, which is what fills its
        // filters with new sound. The countdown may span pieces: with 3000 samples left, the first
        // piece of 2048 is all dry and the next one dry for 952.
        ProcessPiece(piece);
        const int dryCount = std::min(dryLeft, piece);
        dryLeft -= dryCount;
        GiveOutput(outputs, start, piece, dryCount, replacing);
    }
}

/// The filters on the road still hold sound from before the bypass. Until new sound has passed them, the dry
/// signal goes on. Parameters have their new values at once: a gain that was turned down must not start loud.
void RBlockPipeline::RestartPaths() {
    constexpr int kSettling = 64;  // samples after which an upsampler has forgotten its start
    // A latency of 384 samples with upsampling keeps the dry signal for 448 samples.
    dryLeft = latency + (factor > 1 ? kSettling : 0);
    plugin.parameters->Remember();
    plugin.RestartEffect();
    upsampler.Restart();
    // The length is read before clearing and set again afterwards, so the delay starts empty but
    // just as long. Channels without such a delay are left alone.
    for (Channel& channel : channels)
        if (const int length = channel.aroundEffect.Length()) {
            channel.aroundEffect.Clear();
            channel.aroundEffect.SetLength(length);
        }
}

// Fills the first `count` samples of each channel's buffers from position `start` of the host's.
// Channels are visited in rising order because a missing one borrows the source already chosen for
// an earlier one. With one supplied channel and pairs, channel 1 takes the source of channel 0; on
// a side-chain bus, channels 2 and 3 can take those of 0 and 1. If nothing can be borrowed, the
// buffer gets the tiny guard value instead of old sound.
void RBlockPipeline::TakeInput(const float* const* inputs, int start, int count) {
    const int supplied = plugin.configuredInputs;  // in each bus; negative when the host never said
    for (int bus = 0; bus < inputBuses; bus++) {
        std::array<const float*, kStride> sources{};
        for (int c = 0; c < channelsPerBus; c++) {
            const int place = bus * kStride + c;
            const bool isSupplied = inputs && (supplied < 0 || c < supplied);
            // A missing neighbour repeats the channel before it, and a mono input feeds both of a pair.
            // Behind a side-chain of two its pair is repeated, so that a follower hears both sides alike.
            const float*& source = sources[c];
            if (isSupplied && inputs[place])
                source = inputs[place];
            else if (c > 0 && (isSupplied || (supplied == 1 && channelsPerBus == 2)))
                source = sources[bus > 0 && c > 1 ? c - 2 : c - 1];

            Channel& channel = channels[place];
            if (source)
                CopyClean(channel.input.data(), source + start, count);
            else
                std::fill_n(channel.input.begin(), count, RAudioFilters::kDenormalGuard);
            // Buses without an output need no dry signal, since GiveOutput would not read it.
            if (bus < outputBuses) channel.dryDelay.Process(channel.input.data(), channel.dry.data(), count);
        }
    }
}

// Writes samples 0 to `dryCount` from the dry signal and the rest from the wet one. Channels that
// the host takes beyond the effect's outputs get the dry signal throughout, and buses without an
// input use silence for it. A null output is skipped.
void RBlockPipeline::GiveOutput(float* const* outputs, int start, int count, int dryCount,
                                bool replacing) const {
    const int taken = plugin.configuredOutputs;
    const int wanted = taken < 0 ? channelsPerBus : std::min(taken, channelsPerBus);
    for (int bus = 0; bus < outputBuses; bus++)
        for (int c = 0; c < wanted; c++) {
            const int place = bus * kStride + c;
            if (!outputs[place]) continue;
            const Channel& channel = channels[place];
            const float* dry = bus < inputBuses ? channel.dry.data() : silence.data();
            const float* wet = c < outputChannels ? channel.output.data() : dry;
            const auto give = [&](const float* source, int from, int to) {
                float* target = outputs[place] + start;
                if (replacing)
                    std::copy(source + from, source + to, target + from);
                else
                    VecAddInPlace_F32(source + from, target + from, to - from);
            };
            give(dry, 0, dryCount);
            give(wet, dryCount, count);
        }
}

void RBlockPipeline::ProcessPiece(int count) {
    plugin.UpdateSubBlockSize();
    // The plug-in's count is limited to the buses that have buffers. The old count is kept to
    // recognise a side-chain that was idle in the piece before.
    const int usedBefore =
        std::exchange(usedInputBuses, std::clamp(plugin.GetInputBusCount(), 0, inputBuses));

    std::array<float*, kStride> outputs{};
    for (int c = 0; c < outputChannels; c++) outputs[c] = channels[c].output.data();

    // Only the first bus is compared. This must come before Apply, which divides this input level
    // by the output's.
    if (compensatesGain && inputChannels > 0) {
        std::array<const float*, kStride> dry{};
        for (int c = 0; c < inputChannels; c++) dry[c] = channels[c].dry.data();
        gainCompensation.Measure(dry.data(), count, inputChannels);
    } else if (compensatesGain) {
        gainCompensation.AssumeInput();
    }

    if (factor > 1)
        ForEachChannel(usedInputBuses, inputChannels, [&](int place, int index) {
            // A side-chain that comes back must not bring the sound of last time.
            if (place >= usedBefore * kStride) upsampler.Restart(index);
            upsampler.Up(index, channels[place].input.data(), GetInput(place), count);
        });
    // From here to the way down, a piece of 2048 samples counts 8192 at a factor of 4.
    ProcessSubBlocks(count * factor);
    if (factor > 1)
        ForEachChannel(outputBuses, outputChannels, [&](int place, int index) {
            upsampler.Down(index, GetOutput(place), channels[place].output.data(), count);
        });

    // A negative level turns clipping off. The compensation comes after it, so it measures the
    // clipped sound and its gain may lift peaks above the level again.
    if (const float level = static_cast<float>(plugin.GetOutputClipLevel()); level >= 0)
        for (int c = 0; c < outputChannels; c++) SseClip(outputs[c], count, -level, level);
    if (compensatesGain) gainCompensation.Apply(outputs.data(), count, outputChannels);
    plugin.FinishBlock();
}

void RBlockPipeline::ProcessSubBlocks(int count) {
    plugin.PrepareForProcessingOnce();
    for (int bus = 0; bus < usedInputBuses; bus++) {
        float *left = GetInput(bus * kStride), *right = GetInput(bus * kStride + 1);
        // Changes the effect's input in place. The dry signal is a separate copy made earlier and
        // stays left and right.
        if (midSide) MidSideEncode(left, right, left, right, count);
        if (invertRight) VecMulCInPlace_F32(-1, right, count);
    }
    ForEachChannel(outputBuses, outputChannels, [&](int place, int) {
        // An effect that adds to its output needs zeros to start from. Channels that bypass the
        // effect need them too: on a bus without input nothing else would overwrite the last
        // piece.
        if (plugin.accumulatingProcessing || !processed[place % kStride])
            std::fill_n(GetOutput(place), count, 0.0f);
    });

    if (anyProcessed)
        RunEffect(count);
    else
        plugin.parameters->Remember();

    for (int bus = 0; bus < outputBuses; bus++) {
        for (int c = 0; c < outputChannels; c++) {
            const int place = bus * kStride + c;
            // Channels that the effect leaves out are delayed by its latency, so they stay in line
            // with the processed ones.
            if (processed[c] || bus >= usedInputBuses) continue;
            channels[place].aroundEffect.Process(GetInput(place), GetOutput(place), count);
            plugin.ProcessChannelBuffer(GetOutput(place), count);
        }
        // Subtracts the effect's input from its output. This has to precede decoding: the input
        // buffers still hold mid and side, so the output must be in the same form.
        if (plugin.differenceOutput && bus < usedInputBuses)
            for (int place = bus * kStride; place < bus * kStride + std::min(inputChannels, outputChannels);
                 place++) {
                float* output = GetOutput(place);
                std::transform(output, output + count, GetInput(place), output, std::minus());
            }
        float *left = GetOutput(bus * kStride), *right = GetOutput(bus * kStride + 1);
        if (midSide) MidSideDecode(left, right, left, right, count);
    }
}

void RBlockPipeline::RunEffect(int count) {
    // The processed channels stand first in their bus. The rest of the tables can be read and written safely.
    std::array<const float*, RAudioPlugin::kMaxChannels> inputs;
    std::array<float*, RAudioPlugin::kMaxChannels> outputs;
    inputs.fill(silence.data());
    outputs.fill(discarded.data());
    std::array<int, RAudioPlugin::kMaxChannels> inputPlaces, outputPlaces;
    int usedInputs = 0, usedOutputs = 0;
    // Packs the processed channels of each bus to its front. If only channel 1 is processed, it
    // stands at the bus's first place in the tables. `next` moves on even when a channel lacks an
    // input or output, which keeps both tables aligned.
    for (int bus = 0; bus < std::max(usedInputBuses, outputBuses); bus++)
        for (int c = 0, next = bus * kStride; c < kStride; c++) {
            if (!processed[c]) continue;
            if (bus < usedInputBuses && c < inputChannels) {
                inputs[next] = GetInput(bus * kStride + c);
                inputPlaces[usedInputs++] = next;
            }
            if (bus < outputBuses && c < outputChannels) {
                outputs[next] = GetOutput(bus * kStride + c);
                outputPlaces[usedOutputs++] = next;
            }
            next++;
        }

    // Lives until the function ends, so the parameters are finished after the last part, or when
    // the effect throws.
    ParameterGlide glide(plugin, *plugin.parameters, count);
    // While parameters glide, parts are no longer than one interpolation step. A size below 1
    // would never use up the block, so 256 takes its place; 600 samples then run as 256, 256 and
    // 88.
    int length = plugin.maxSubBlockSize;
    if (glide.IsActive()) length = std::min(length, plugin.interpolationSubBlockSize);
    if (length < 1) length = 256;
    // Quarter notes per sample at the rate of processing: a tempo of 120 at 48000 Hz gives
    // 1/24000, so 24000 samples make one quarter.
    const double quarters = plugin.hostTimeWanted ? plugin.transport.tempo / (plugin.sampleRate * 60) : 0;
    if (!plugin.hostTimeWanted) plugin.transport.songPosition = 0;

    for (int left = count; left > 0;) {
        const int part = std::min(length, left);
        plugin.Process(inputs.data(), outputs.data(), part);
        left -= part;
        plugin.transport.songPosition += part * quarters;
        // Leaves before the next glide step, because the destructor brings the parameters to their
        // end.
        if (left == 0) break;
        glide.Process(part);
        // Only real channels move on. The shared silent and discarded buffers are used from their
        // start for each part.
        for (int i = 0; i < usedInputs; i++) inputs[inputPlaces[i]] += part;
        for (int i = 0; i < usedOutputs; i++) outputs[outputPlaces[i]] += part;
    }
}
