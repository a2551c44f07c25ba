/*
 * Runs ProcessBlock on a filter slot and compares the result with lists of analogue sections, with
 * delay taps or with another run. Slot holds the job with its settings, the filter and the channel
 * states, and cuts signals into blocks; filter and states live on between blocks, so the sound
 * does too. Frequency, gain and character are four numbers each: the value at a control of 0 and
 * its change per sample, then the same for a control of 1.
 */
#include "dsp/generalizedfilter/generalized_filter.h"

#include <gtest/gtest.h>

#include "core/random.h"
#include "response.h"

using namespace RGeneralizedFilter;

constexpr double kRate = 44100;

/// One filter slot with settings that hold still unless a test moves them.
struct Slot {
    explicit Slot(const char* type, double frequency = 1000, double q = std::sqrt(0.5), double gain = 0,
                  double character = 0.5) {
        job.type = kGeneralizedFilterTypes.Find(type, -1);
        SetFrequency(frequency);
        // With both ends of the range equal, the resonance cannot move the Q.
        job.qMin = job.qMax = q;
        job.gain = {gain, 0, gain, 0};
        job.character = {character, 0, character, 0};
        for (FilterChannelState& state : states) state.Reset(kRate);
    }
    void SetFrequency(double frequency) {
        // The job takes powers of ten, so 1000 Hz is 3. Equal ends keep the control from moving
        // it.
        const double power = std::log10(frequency);
        job.frequency = {power, 0, power, 0};
    }

    /// Filters channels in place, in blocks of a given length.
    void Process(std::vector<std::vector<float>> channels, const std::vector<float>& control, int block) {
        // The first channel sets the length, so the others and the control need at least as many
        // samples. There are states for eight channels at the most.
        const int length = int(channels[0].size());
        for (int at = 0; at < length; at += block) {
            std::vector<float*> places;
            for (auto& channel : channels) places.push_back(&channel[at]);
            job.input = job.output = places.data();
            job.channels = int(places.size());
            // The last block takes what is left: 4096 samples in blocks of 37 end with one of 26.
            job.length = std::min(block, length - at);
            job.control = &control[at];
            job.filter = &holder;
            job.channelStates = states;
            ProcessBlock(job);
        }
        out = channels;
    }
    // The control stays at 0, so this measures the first end of a sweep. States are kept, so a
    // slot that was used before would add its old tail.
    std::vector<float> Response(int count = 1 << 15) {
        std::vector<float> impulse(count);
        impulse[0] = 0.01f;  // far from the limits inside
        Process({impulse}, std::vector<float>(count), 512);
        // Scales the result as if the impulse had been 1.
        for (float& value : out[0]) value *= 100;
        return out[0];
    }

    FilterBlockJob job;
    FilterHolder holder;
    FilterChannelState states[8];
    std::vector<std::vector<float>> out;
};

/// One section of a filter as its description lists it.
struct Section {
    FilterType kind;
    double frequency, q, gain = 0;
};

/// Compares a type's response with that of a list of sections.
static void ExpectSections(Slot& slot, const std::vector<Section>& sections, const char* name) {
    // The sections run one after the other, so their decibels add up. An empty list expects 0 dB
    // throughout.
    const auto response = slot.Response();
    for (double frequency : {60.0, 333.0, 500.0, 1000.0, 1500.0, 3000.0, 7000.0, 15000.0}) {
        double expected = 0;
        for (const Section& section : sections) {
            const std::complex<double> s(0, Warped(frequency, section.frequency, kRate));
            expected += Decibels(std::abs(AnalogueModel(section.kind, s, section.q, section.gain)));
        }
        if (expected < -100) continue;  // lost in the rounding of the samples
        EXPECT_NEAR(Decibels(std::abs(ResponseAt(response, frequency, kRate))), expected, 0.05)
            << name << " at " << frequency;
    }
}

/// Songs hold the names, and what hosts recorded for a type counts on its place. More may follow.
TEST(GeneralizedFilter, KeepsTheNamesAndPlacesOfItsTypes) {
    const std::string stored =
        "LP 6, LP 12, LP 24, LP 36, LP 48, LP 60, LP 72, LP 84, LP 96, LP 108, LP 120, HP 6, HP 12, HP 24, "
        "HP 36, HP 48, HP 60, HP 72, HP 84, HP 96, HP 108, HP 120, BP 12, BP 24, BP 36, BP 48, BP 60, "
        "BP 72, BP 84, BP 96, BP 108, BP 120, Notch 12, Notch 24, Notch 36, Notch 48, Notch 60, Notch 72, "
        "Notch 84, Notch 96, Notch 108, Notch 120, Peak, Low shelf, High shelf, Harmonics, "
        "Harmonics (swap), Harmonics linear, Harmonics linear (swap), Sub-X 12, Sub-X 24, Sub-X 36, "
        "Sub-X 48, Sub-X 12 linear, Sub-X 24 linear, Sub-X 36 linear, Sub-X 48 linear, Over-X 12, "
        "Over-X 24, Over-X 36, Over-X 48, Over-X 12 linear, Over-X 24 linear, Over-X 36 linear, "
        "Over-X 48 linear, Band-X 12, Band-X 24, Band-X 36, Band-X 48, Band-X 12 linear, Band-X 24 linear, "
        "Band-X 36 linear, Band-X 48 linear, Formant A, Formant E, Formant I, Formant O, Formant U, "
        "Comb 1, Comb 2, Comb 3, Comb 4, Comb 5, Comb 6, Comb 7, Comb 8, Diffuser 1, Diffuser 2, "
        "Diffuser 3, Diffuser 4, Diffuser 5, Diffuser 6, Diffuser 7, Diffuser 8, Polymorph 1, Polymorph 2, "
        "Polymorph 3, Polymorph 4, ";
    std::string names;
    for (int i = 0; i < kGeneralizedFilterTypes.Count(); i++)
        names += kGeneralizedFilterTypes.NameOf(i).ToUTF8() + ", ";
    // Looks at the start alone, which leaves room for types after the last. The comma that ends
    // the stored text makes a longer name in the last place fail.
    EXPECT_EQ(names.substr(0, stored.size()), stored);
}

TEST(GeneralizedFilter, SteepFiltersFollowTheirFormula) {
    for (int order = 1; order <= 10; order++)
        for (bool low : {true, false}) {
            const std::string name = (low ? "LP " : "HP ") + std::to_string(order * 12);
            // With the default Q the sections form a Butterworth filter. LP 24 has order 2 and
            // lets about 0.11 of the power through at 1300 Hz.
            const auto response = Slot(name.c_str()).Response();
            for (double frequency : {700.0, 1000.0, 1300.0}) {
                const double ratio = Warped(frequency, 1000, kRate);
                const double power = 1 / (1 + std::pow(low ? ratio : 1 / ratio, 4 * order));
                EXPECT_NEAR(std::norm(ResponseAt(response, frequency, kRate)), power, 1e-4)
                    << name << " at " << frequency;
            }
        }
}

TEST(GeneralizedFilter, SectionTypesAreWhatTheirDescriptionsList) {
    using enum FilterType;
    constexpr double kLimit = 0.499 * kRate;
    // The peaks of the scream filters at a character of a half.
    auto octaves = [&](std::vector<Section> sections, double first, double q, double gain, double ratio) {
        // Adds peaks until there are ten sections, counting those given. The first peak has the
        // given Q, later ones 2. Harmonics at 1000 Hz gets 12, 6, 3, 1.5 and 0.75 dB up to 16000
        // Hz; the next would lie at 32000, above the limit of 22005.9, and becomes a flat one.
        for (; sections.size() < 10; first *= 2, q = 2, gain *= ratio)
            sections.push_back(first < kLimit ? Section{Peak, first, q, gain} : Section{Peak, kLimit, q, 0});
        return sections;
    };
    // In LP 24 and Notch 36 the sharpest section alone takes the Q. For LP 24 it is 1.306563 *
    // sqrt(2) * 2.60872 = 4.820286, while 0.5411961 stays as in a Butterworth filter.
    const struct {
        const char* name;
        double frequency, q, gain, character;
        // Harmonics linear (swap) has peaks at multiples of its frequency, with changing signs and
        // a Q that grows by q * 0.9 + 2: 0.7, 2.63, 4.367. Sub-X 24 linear does the same with its
        // Q, but goes on from the fourth multiple of 333.3 Hz, with 0.85 of the decibels from peak
        // to peak.
        std::vector<Section> sections;
    } cases[] = {
        {"Peak", 1000, 3, 12, 0, {{Peak, 1000, 3, 12}}},
        {"Low shelf", 1000, 0.7, 12, 0, {{LowShelf, 1000, 0.7, 12}}},
        {"High shelf", 1000, 0.7, 12, 0, {{HighShelf, 1000, 0.7, 12}}},
        {"BP 12", 1000, 3, 0, 0, {{BandPass, 1000, 3}}},
        {"LP 24", 1000, 2.60872, 0, 0, {{LowPass, 1000, 4.820286}, {LowPass, 1000, 0.5411961}}},
        {"Notch 36",
         1000,
         1,
         0,
         0,
         {{Notch, 1000, 2.732051}, {Notch, 1000, 0.7071068}, {Notch, 1000, 0.5176381}}},
        {"Harmonics", 1000, 0.7, 12, 0.25, octaves({}, 1000, 0.7, 12, 0.5)},
        {"Harmonics (swap)", 1000, 0.7, 12, 0.25, octaves({}, 1000, 0.7, 12, -0.5)},
        {"Harmonics linear (swap)",
         3000,
         0.7,
         12,
         0.25,
         {{Peak, 3000, 0.7, 12},
          {Peak, 6000, 2.63, -6},
          {Peak, 9000, 4.367, 3},
          {Peak, 12000, 5.9303, -1.5},
          {Peak, 15000, 7.33727, 0.75},
          {Peak, 18000, 8.603543, -0.375},
          {Peak, 21000, 9.7431887, 0.1875}}},
        {"Sub-X 24", 1000, 1, 12, 0.5,
         octaves({{LowPass, 1000, 1.847759}, {LowPass, 1000, 0.5411961}}, 1000 / 3., 1, 12, 0.85)},
        {"Sub-X 24 linear",
         1000,
         1,
         12,
         0.5,
         {{LowPass, 1000, 1.847759},
          {LowPass, 1000, 0.5411961},
          {Peak, 333.3333, 1, 12},
          {Peak, 1333.333, 2.9, 10.2},
          {Peak, 1666.667, 4.61, 8.67},
          {Peak, 2000, 6.149, 7.3695},
          {Peak, 2333.333, 7.5341, 6.264075},
          {Peak, 2666.667, 8.78069, 5.324464},
          {Peak, 3000, 9.902621, 4.525794},
          {Peak, 3333.333, 10.912359, 3.846925}}},
        {"Over-X 12 linear", 1000, 1, 12, 0.5, octaves({{HighPass, 1000, 1}}, 1000 / 3., 1, 12, 0.85)},
        {"Band-X 24", 1000, 1, 12, 0.5,
         octaves({{LowPass, 1000, 1.847759}, {LowPass, 1000, 0.5411961}, {HighPass, 500, 1}}, 1000 / 3., 1,
                 12, 0.85)},
        // The draws of the first and the last of all chance filters.
        {"Polymorph 1", 1000, 1, 12, 0,
         octaves({{LowPass, 1000, 1.847759},
                  {LowPass, 1000, 0.5411961},
                  {Peak, 1000 / (1 + 7311 / 32767.), 1, -12 * 7528 / 16384.}},
                 1000 / (1 + 3 * 32285 / 32767.), 1, 12, 1 - 0.3 * 8365 / 32767)},
        {"Polymorph 1", 20000, 1, 0, 1, {{LowPass, 20000, 1}}},
        {"Polymorph 1", 1000, 1, 12, 199.5 / 32767, {}},
    };
    for (const auto& c : cases) {
        Slot slot(c.name, c.frequency, c.q, c.gain, c.character);
        ExpectSections(slot, c.sections, c.name);
    }
}

TEST(GeneralizedFilter, EveryTypeHasAResponseOfItsOwn) {
    std::vector<std::vector<double>> curves;
    for (int type = 0; type < kGeneralizedFilterTypes.Count(); type++) {
        const auto response =
            Slot(kGeneralizedFilterTypes.NameOf(type).ToUTF8().c_str(), 1000, 2, 12, 0.3).Response();
        std::vector<double>& curve = curves.emplace_back();
        for (double frequency = 100; frequency < 20000; frequency *= 1.3)
            curve.push_back(Decibels(std::abs(ResponseAt(response, frequency, kRate))));
    }
    // Takes each pair once and goes by the largest distance between the two curves.
    for (int a = 0; a < int(curves.size()); a++)
        for (int b = 0; b < a; b++) {
            double difference = 0;
            for (size_t i = 0; i < curves[a].size(); i++)
                difference = std::max(difference, std::abs(curves[a][i] - curves[b][i]));
            // Stored names keep eight linear twins that were never different.
            const bool twins = b == a - 4 && ((b >= 57 && b <= 60) || (b >= 65 && b <= 68));
            // Checked both ways: 57 to 60 are Over-X and 65 to 68 Band-X, and their linear forms
            // four places on must match them, while any other pair must differ by 0.5 dB or more
            // somewhere.
            EXPECT_EQ(difference < 0.5, twins) << a << " and " << b;
        }
}

TEST(GeneralizedFilter, FormantsMoveThroughTheirVowel) {
    // Both formants at the highest frequency.
    const std::tuple<const char*, double, double> vowels[] = {{"Formant A", 1980, 5100},
                                                              {"Formant E", 1590, 5550},
                                                              {"Formant I", 1200, 6000},
                                                              {"Formant O", 900, 2610},
                                                              {"Formant U", 1600, 3000}};
    auto gain = [](Slot slot, double frequency) {
        return std::abs(ResponseAt(slot.Response(), frequency, kRate));
    };
    for (auto [name, first, second] : vowels) {
        // At its centre the first formant has a gain of its Q, doubled by 6.0206 dB: 50 * 2 = 100.
        // The second is half as loud at this character of a half.
        EXPECT_NEAR(gain(Slot(name, 20000, 50, 6.0206), first), 100, 1) << name;
        EXPECT_NEAR(gain(Slot(name, 20000, 50, 6.0206), second), 50, 1) << name;
    }
    // 632.4555 Hz lies midway between 20 and 20000 Hz in octaves, so the formant is caught on its
    // way, at 660 Hz.
    EXPECT_NEAR(gain(Slot("Formant A", 632.4555, 50), 660), 50, 0.5);
    // A character of 1 has the second formant at 1700 * 1.2 = 2040 Hz, with the full gain of 50.
    EXPECT_NEAR(gain(Slot("Formant A", 632.4555, 50, 0, 1), 1700 * 1.2), 50, 0.5);
}

TEST(GeneralizedFilter, CombsRepeatAnImpulseAtTheirTaps) {
    const struct {
        const char* name;
        std::vector<std::pair<double, double>> taps;  // delay in periods, gain
    } cases[] = {
        {"Comb 1", {{1, 1}}},
        {"Comb 2", {{1, -1}}},
        {"Comb 3", {{2 / 3., -1}, {1.5, 0.9}}},
        {"Comb 6", {{1, 1}, {5 / 3., -0.9}}},
        {"Comb 7", {{0.8, -0.8}, {1, -1}, {4 / 3., 0.9}}},
        {"Diffuser 1",
         {{1, 1}, {1.4, 0.9}, {19 / 7., -1}, {37 / 13., -0.9}, {59 / 17., -0.8}, {89 / 19., 0.8}}},
        {"Diffuser 8", {{1, -1}, {13 / 5., -0.9}, {31 / 13., -1}, {113 / 23., 1}, {211 / 31., -1}}},
    };
    constexpr double kFrequency = 50;
    for (const auto& c : cases) {
        Slot slot(c.name, kFrequency, 1, 6.0206);
        const auto response = slot.Response();
        // The dry impulse passes without delay, and the gain leaves it alone.
        EXPECT_NEAR(response[0], 1, 1e-6);
        // The table lists five of the twelve taps of Diffuser 8, but the gain is divided by the
        // root of the full count.
        const double count = c.name == std::string("Diffuser 8") ? 12 : c.taps.size();
        for (auto [periods, gain] : c.taps) {
            // A tap between two samples spreads over its neighbours, which share its weight and keep its
            // place.
            const double place = periods * kRate / kFrequency + 3;
            // The taps come 3 samples late. With a period of 882 samples, 1.4 periods lie at
            // 1234.8 + 3 = 1237.8, so samples 1235 to 1240 are summed. The moment divided by the
            // weight gives the place between samples.
            double weight = 0, moment = 0;
            for (int i = int(place) - 2; i <= int(place) + 3; i++) {
                weight += response[i];
                moment += response[i] * i;
            }
            // The gain of 6.0206 dB doubles the taps: the second of Comb 3 weighs 2 * 0.9 /
            // sqrt(2) = 1.273.
            EXPECT_NEAR(weight, 2 * gain / std::sqrt(count), 1e-4) << c.name << " " << periods;
            EXPECT_NEAR(moment / weight, place, 0.01) << c.name;
        }
    }
    // The character feeds the line back: half of each repetition returns.
    const auto fed = Slot("Comb 1", kRate / 97, 1, 0, 0.5 + 0.5 / 1.99).Response();
    // A period of 97 samples and the 3 extra ones put the repetitions at 100, 200, 300 and 400,
    // with 1, 0.5, 0.25 and 0.125.
    for (int i = 1; i < 5; i++) EXPECT_NEAR(fed[100 * i], std::pow(0.5, i - 1), 1e-5);
}

/// A signal and a control that both move.
static std::vector<float> Noise(int count, uint32_t seed, double scale = 1) {
    // The same seed gives the same noise, so separate runs can be compared sample by sample.
    RRandomState random{seed};
    std::vector<float> noise(count);
    for (float& value : noise) value = float((random.NextUnit() * 2 - 1) * scale);
    return noise;
}
static std::vector<float> Wave(int count) {
    std::vector<float> wave(count);
    // Stays between 0 and 1, with a period of about 628 samples.
    for (int i = 0; i < count; i++) wave[i] = float(0.5 + 0.5 * std::sin(i * 0.01));
    return wave;
}

static void SweepEverything(FilterBlockJob& job) {
    job.frequency = {2, 0, 4, 0};
    job.resonance = {0.1, 0, 0.5, 0};
    job.qMin = 0.05;
    job.qMax = 100;
    job.gain = {-6, 0, 12, 0};
    job.character = {0.2, 0, 0.9, 0};
}

TEST(GeneralizedFilter, SoundsTheSameInBlocksOfAnyLengthAndForAnyChannels) {
    const auto control = Wave(4096), left = Noise(4096, 1), right = Noise(4096, 2);
    for (const char* name : {"LP 12", "HP 48", "Harmonics linear", "Formant E", "Diffuser 3", "Polymorph 3"})
        for (int interval : {1, 3, 16}) {
            auto filtered = [&](std::vector<std::vector<float>> channels, int block) {
                Slot slot(name);
                SweepEverything(slot.job);
                slot.job.interval = interval;
                slot.Process(std::move(channels), control, block);
                return slot.out;
            };
            const auto together = filtered({left, right}, 4096);
            // The samples must be equal to the bit. 37 is no multiple of 3 or 16, so an interval
            // cut by the end of a block has to go on in the next one.
            EXPECT_EQ(filtered({left, right}, 37), together) << name << " " << interval;
            // A channel filtered alone must sound as it does beside another, so nothing may leak
            // between channels or depend on their number.
            EXPECT_EQ(filtered({left}, 256)[0], together[0]) << name << " " << interval;
            EXPECT_EQ(filtered({right}, 1000)[0], together[1]) << name << " " << interval;
        }
}

TEST(GeneralizedFilter, FollowsItsControlAtEveryInterval) {
    // The control stands at the end of the sweep, which itself moves: both ways of getting there sound alike.
    Slot still("LP 24", 2000), swept("LP 24"), moving("LP 24");
    const auto noise = Noise(2048, 3);
    const std::vector<float> control(2048, 1.0f);
    const double from = 2, to = std::log10(2000);
    swept.job.frequency = {from, 0, to, 0};
    // The end starts at a tenth of 2000 Hz and climbs by 1/1024 of a decade per sample, so it
    // arrives after 1024 samples.
    moving.job.frequency = {from, 0, to - 1, 1 / 1024.};
    still.Process({noise}, control, 1024);
    swept.Process({noise}, control, 1024);
    for (int i = 0; i < 2048; i++) ASSERT_NEAR(swept.out[0][i], still.out[0][i], 1e-5);

    // After one block the moving end has arrived.
    moving.Process({std::vector<float>(noise.begin(), noise.begin() + 1024)}, control, 1024);
    // The job describes values at the start of a block, so the place where the move ended is
    // written in before the second one.
    moving.job.frequency = swept.job.frequency;
    moving.Process({std::vector<float>(noise.begin() + 1024, noise.end())}, control, 1024);
    // The output holds the second block alone, which is set against the second half of the other
    // run. Traces of the move still fade in the first 900 samples.
    for (int i = 900; i < 1024; i++) ASSERT_NEAR(moving.out[0][i], still.out[0][1024 + i], 1e-4);
}

TEST(GeneralizedFilter, StaysFiniteWhateverChanges) {
    // Types, quality, channels that move together or apart, and controls that no oscillator should give.
    for (double rate : {8000.0, 22050.0, 48000.0, 768000.0}) {
        RRandomState random{7};
        // These outlive the blocks, so a new type has to cope with the memory the last one left.
        FilterHolder holders[2];
        FilterChannelState states[2];
        for (FilterChannelState& state : states) state.Reset(rate);
        const auto signal = Noise(300, 4);
        for (int block = 0; block < 2000; block++) {
            FilterBlockJob job;
            std::vector<float> channels[2] = {signal, signal}, control(300);
            const int shape = random.Next() % 4;
            for (float& value : control)
                value = shape == 0   ? float(random.NextUnit() * 4 - 2)
                        : shape == 1 ? std::nanf("")
                        : shape == 2 ? 0
                                     : 1;
            job.type = random.Next() % kGeneralizedFilterTypes.Count();
            // The remainder binds before the shift, so this gives 1, 2, 4, 8 or 16.
            job.interval = 1 << random.Next() % 5;
            job.sampleRate = rate;
            job.control = control.data();
            // Spans 20 Hz to 20 kHz, which is above half of the two lowest rates, and at times the
            // upper end falls by up to a decade within the block.
            job.frequency = {1.30103, 0, 4.30103, random.Next() % 2 ? -1 / 300. : 0};
            job.resonance = {1, 0, 0, 0};
            job.gain = {48, 0, -48, 0};
            job.character = {random.NextUnit(), 0, 0, 0};
            job.length = 1 + random.Next() % 300;
            const bool apart = random.Next() % 2;
            // Apart, the channels have a call, a holder and a state each. Together, one call
            // filters both with the first holder and goes on from the first state to the second.
            for (int call = 0; call < (apart ? 2 : 1); call++) {
                float* places[2] = {channels[call].data(), channels[1].data()};
                job.input = job.output = places;
                job.channels = apart ? 1 : 2;
                job.filter = &holders[call];
                job.channelStates = &states[call];
                ProcessBlock(job);
            }
            // A NaN fails the comparison below too, so the bound also proves the samples finite.
            for (const auto& channel : channels)
                for (float value : channel)
                    ASSERT_LT(std::abs(value), 1e5) << kGeneralizedFilterTypes.NameOf(job.type).ToUTF8();
        }
    }
}

TEST(GeneralizedFilter, FiltersWholeBuffersLikeSamples) {
    const auto noise = Noise(4096, 5, 0.1);
    for (int type = 0; type < kGeneralizedFilterTypes.Count(); type += 3) {
        FilterHolder holder;
        // Without ProcessBlock the steps are taken one by one: create the filter, set its
        // parameters, bring them to the channel with UpdateChannel, and then filter.
        holder.CreateFilter(type);
        FilterChannelState state;
        state.Reset(kRate);
        holder.GetFilter().SetParameters({800, kRate, 2, 3, 0.4});
        holder.GetFilter().UpdateChannel(state);
        std::vector<float> samples(4096), buffer(4096);
        holder.GetFilter().ProcessSamples(state, noise.data(), samples.data(), 4096, false);
        // The second run needs an empty delay line, or it would start with the tail of the first.
        state.delay.Clear();
        holder.GetFilter().UpdateChannel(state);
        if (UsesOf(type).steadyCharacter) state.sections.fill({});
        holder.GetFilter().ProcessBuffer(state, noise.data(), buffer.data(), 4096);
        for (int i = 0; i < 4096; i++) ASSERT_NEAR(buffer[i], samples[i], 1e-4) << type;
    }
}
