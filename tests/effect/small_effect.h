/*
 * Implements a small stereo effect for the tests, driven by the shell through Entry. Update turns
 * the parameters into a phase step and a number of used buses, and Process applies them sample by
 * sample. Filter state and phase carry over from block to block until the processing format is
 * set, so the output depends on what was played before.
 */
#pragma once
#include <cmath>

#include "plugin/effects/effect_interface.h"
#include "plugin/midi/midi_processor.h"

/// A tremolo behind a low-pass: parameters that glide, sound that depends on what came before, notes that
/// restart the tremolo, and a setting that is no parameter.
class SmallEffect : public RAudioEffectPlugin {
public:
    enum Parameter { Gain, Rate, Smooth, SideChain, kCount };

    SmallEffect() {
        records[Gain].SetFloat("Output gain", "Gain", "", -24, 24, 0, "{+0.2} dB");
        records[Gain].interpolated = records[Gain].outputGain = true;
        // Process reads the gain itself and Update uses nothing of it, so a change needs no full
        // update.
        records[Gain].fullUpdate = false;
        records[Rate].SetFloat("Rate", "Rate", "", 1, 200, 5, kFrequency);
        records[Smooth].SetFloat("Smoothness", "Smooth", "", 0, 0.75, 0.5, kPercentsFrom01);
        records[Smooth].orderKey = 80;
        records[SideChain].SetSwitch("Side-chain", "SideChain", "", false);
        description.parameters = records;
        description.inputBusCount = 2;
        // The description and the processor point into this object, so it has to stay where it was
        // built.
        description.midiProcessor = &notes;
        notes.effect = this;
        alive++;
    }
    ~SmallEffect() override { alive--; }

    void SetProcessingFormat(int, double newRate) override {
        sampleRate = newRate;
        phase = 0;
        state = {};
    }
    void Update() override {
        // In turns per sample: 5 Hz at 44100 is about 0.000113.
        step = records[Rate].GetSoundingValue() / sampleRate;
        description.usedInputBusCount = records[SideChain].IsOn() ? 2 : 1;
    }
    void Process(const RTimeInfo& time, const float* const* inputs, float* const* outputs,
                 int count) override {
        longestBlock = std::max(longestBlock, count);
        lastTime = time;
        // Decibels to a factor: 0 gives 1, and 24 gives about 15.8.
        const double gain = std::pow(10, records[Gain].GetSoundingValue() / 20);
        const double smooth = records[Smooth].GetSoundingValue();
        const int first = records[SideChain].IsOn() ? RAudioPlugin::kBusStride : 0;
        for (int i = 0; i < count; i++, phase += step)
            for (int c = 0; c < 2; c++) {
                // The stored part is at most 0.75, so a quarter of the new input gets through even
                // then; at 1 the output would be stuck.
                state[c] = inputs[first + c][i] * (1 - smooth) + state[c] * smooth;
                // The phase counts whole turns and 6.283 is about two pi. A depth of 0.5 swings
                // the level between 0.5 and 1.5.
                outputs[c][i] = static_cast<float>(state[c] * gain * (1 + depth * std::sin(phase * 6.283)));
            }
    }
    int GetMaxBlockSize() override { return 500; }
    void StoreSettings(const RXmlContext& xml) override {
        xml.Value("Depth", depth, 0.5, 0, 1);
        // Thrown after Depth has been read, so a load that fails here has already changed
        // something and the caller has to undo it.
        if (!xml.IsSaving() && xml.GetItem().HasAttribute("Damaged")) throw RException("Damaged.");
    }

    static int64_t Entry(void* object, int64_t operation, RDispatchArguments* arguments) {
        // A call without an object creates the effect; later calls pass it back in.
        auto* effect = object ? static_cast<SmallEffect*>(object) : new SmallEffect;
        return effect->Dispatch(operation, *arguments);
    }

    static inline int alive = 0;
    // Atomic because a state can be loaded or saved while a block is processed.
    RAtomicValue<double> depth = 0.5;
    int longestBlock = 0;
    RTimeInfo lastTime;

private:
    struct Notes : RMIDIProcessorBase {
        void ProcessNote(const RMIDINoteEvent& event) override {
            if (event.on) effect->phase = 0;
        }
        SmallEffect* effect = nullptr;
    };

    RPluginParameterInfo records[kCount];
    Notes notes;
    double sampleRate = 44100, phase = 0;
    RAtomicValue<double> step = 0.0;
    std::array<double, 2> state{};
};
