// How many stereo instances of the whole plug-in one core carries, beside the cost of its filters alone.
#include <cmath>
#include <cstdio>
#include <vector>

#include "bench.h"
#include "dsp/generalizedfilter/generalized_filter.h"
#include "host/hosted_plugin.h"
#include "hosts/vst2/adapter.h"
#include "product/effect_factory.h"

namespace {

using namespace RGeneralizedFilter;

constexpr int kBlock = 256;
// The time that a block lasts when played, in microseconds: 256 / 48000 s is about 5333.
constexpr double kRate = 48000, kTimeOfBlock = 1e6 * kBlock / kRate;

struct Setting {
    const char* name;
    const char* value;
};

/// Microseconds for one block of the filter bank.
double MeasureFilters(int type, int interval, int filters, int upsampling, double range) {
    const int length = kBlock * upsampling;
    std::vector<float> sounds[2], control(length);
    // A ramp from 0 to just below 1 over the block.
    for (int i = 0; i < length; i++) control[i] = static_cast<float>(i) / length;
    float* channels[2];
    FilterHolder holders[2];
    FilterChannelState states[2][2];
    for (int c = 0; c < 2; c++) {
        sounds[c].assign(length, 0.1f);
        channels[c] = sounds[c].data();
        // States are ordered by filter, then channel, so this resets one channel in both filters.
        for (auto& filter : states) filter[c].Reset(kRate * upsampling);
    }
    FilterBlockJob job;
    // Working in place makes the second filter take the output of the first.
    job.input = job.output = channels;
    job.length = length;
    job.channels = 2;
    job.sampleRate = kRate * upsampling;
    job.type = type;
    job.interval = interval;
    job.control = control.data();
    // A range of 0 makes both ends equal, so the filter stands still; 0.75 lets it run from 2.15
    // to 3.65.
    job.frequency = {2.9 - range, 0, 2.9 + range, 0};
    job.resonance = {0.4, 0, 0.4, 0};
    return Microseconds([&] {
        for (int filter = 0; filter < filters; filter++) {
            job.filter = &holders[filter];
            job.channelStates = states[filter];
            ProcessBlock(job);
        }
    });
}

// OpenVst2 takes a plain function pointer, so the lambda given to it can capture nothing and
// passes the plug-in out through this variable. The pointer owns nothing and holds only while the
// hosted instance lives.
RAudioPlugin* created;  // by the last call

/// Through a host interface, which has its costs, too.
double MeasurePlugin(const std::vector<Setting>& settings, int upsampling) {
    const auto hosted = OpenVst2([](vst2::Callback host) {
        return RAudioPluginVSTAdapter::Create(host, [] {
            auto plugin = CreateBrivokelPlugin();
            created = plugin.get();
            return plugin;
        });
    });
    for (const Setting& setting : settings) {
        const int index = created->FindParameterByNameExact(setting.name);
        // The plug-in itself turns the text into a value, and the value then goes in through the
        // host interface.
        hosted->SetParameter(index, created->ParseParameterValueName(index, setting.value));
    }
    created->SetUpsamplingFactor(upsampling);
    hosted->Start(kRate, kBlock);
    std::vector<float> input(kBlock), left(kBlock), right(kBlock);
    // The phase step grows by 0.2 radians with each sample and passes half the sample rate after
    // about 16 samples, then folds back again and again. This spreads the sound over the whole
    // band.
    for (int i = 0; i < kBlock; i++) input[i] = static_cast<float>(0.1 * std::sin(i * i * 0.1));
    SoundBlock block;
    block.frames = kBlock;
    block.inputs = {{input.data(), input.data()}};
    block.outputs = {{left.data(), right.data()}};
    return Microseconds([&] { hosted->Process(block); });
}

void Product() {
    std::printf("%-16s %10s %14s %16s\n", "settings", "instances", "us for a block", "filters alone");
    const auto row = [](const char* name, const std::vector<Setting>& settings, int upsampling,
                        double filters) {
        const double time = MeasurePlugin(settings, upsampling);
        // Instances are the block's playing time divided by its computing time: 100 us of 5333
        // gives 53.
        std::printf("%-16s %10.0f %14.2f %16.2f\n", name, kTimeOfBlock / time, time, filters);
    };
    const int plain = kGeneralizedFilterTypes.Find("LP 12", 0);
    const int steepest = kGeneralizedFilterTypes.Find("LP 120", 0);
    constexpr Setting kMoving = {"Filter 1 - Frequency range", "50%"};
    // The arguments of MeasureFilters have to follow the settings of the same row by hand: type,
    // filter count, upsampling and whether the frequency moves.
    row("default", {}, 1, MeasureFilters(plain, 4, 1, 1, 0));
    row("default, moving", {kMoving}, 1, MeasureFilters(plain, 4, 1, 1, 0.75));
    std::vector<Setting> heavy = {{"Filter 2 - Filter 2", "On"},
                                  {"Filter 1 - Type", "LP 120"},
                                  {"Filter 2 - Type", "LP 120"},
                                  {"Filter 1 - Quality", "Ultra"},
                                  {"Filter 2 - Quality", "Ultra"}};
    row("heavy", heavy, 4, MeasureFilters(steepest, 1, 2, 4, 0));
    // Extends the same list, so the row without movement has to come before this.
    heavy.insert(heavy.end(), {kMoving, {"Filter 2 - Frequency range", "50%"}});
    row("heavy, moving", heavy, 4, MeasureFilters(steepest, 1, 2, 4, 0.75));
}

const Topic product{"product", &Product};

}  // namespace
