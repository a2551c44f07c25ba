/*
 * Turns the band settings into a flat run of filter sections and sends audio through it. `Update`
 * rebuilds `built` under the settings lock and then raises `changed`; the next filtered block that
 * gets the lock copies `built` to `playing` and works from that copy alone. Drawing the response
 * uses another copy, from `GetSections`. Settings changed or loaded without a following `Update`
 * are not heard.
 */
#include "dsp/equalizer/equalizer.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <optional>
#include <span>

#include "numeric/vector/sse_buffers.h"
#include "numeric/vector/vector.h"
#include "values/identifiers.h"
#include "values/units.h"

using RAudioFilters::Filter;
using RAudioFilters::FilterType;

void REqualizerProcessor::ChannelState::Prepare() {
    for (RIIRFilterSet& section : bands) section.Prepare();
    for (RIIRFilterSet& section : highPass) section.Prepare();
    for (RIIRFilterSet& section : lowPass) section.Prepare();
}

// Evaluates each section on the unit circle, with `delay` standing for one sample of delay, and
// multiplies the magnitudes. The feedback factors c1 and c2 are subtracted from 1 here, so a
// section adds them in its recursion.
double REqualizerProcessor::Sections::GainAt(double hertz) const {
    const std::complex<double> delay = std::polar(1.0, -2 * std::numbers::pi * hertz / sampleRate);
    double magnitude = 1;
    const auto pass = [&](const Filter* first, int length) {
        for (const Filter& section : std::span(first, length))
            magnitude *= std::sqrt(std::norm(section.b0 + (section.b1 + section.b2 * delay) * delay) /
                                   std::norm(1.0 - (section.c1 + section.c2 * delay) * delay));
    };
    pass(bands.data(), count);
    pass(highPass.sections.data(), highPass.count);
    pass(lowPass.sections.data(), lowPass.count);
    return 20 * std::log10(magnitude);
}

// Splits the three decades into seven equal parts and puts the bands on the six inner borders:
// band 0 lands at 1.3010 + 3/7 = 1.7296, about 54 Hz, and band 3 near 1036 Hz.
double REqualizerProcessor::DefaultFrequencyOf(int band) {
    return kMinLogFrequency + (kMaxLogFrequency - kMinLogFrequency) * (band + 1) / (kBands + 1);
}

void REqualizerProcessor::ResetBands() {
    for (int i = 0; i < kBands; i++) {
        bands[i] = RBandPoint();
        bands[i].x = DefaultFrequencyOf(i);
        bands[i].enabled = i == 3;
    }
    bands.front().type = FilterType::LowShelf;
    bands.back().type = FilterType::HighShelf;
}

void REqualizerProcessor::Update() {
    RLocker hold(settingsLock);
    built.count = 0;
    built.sampleRate = sampleRate;
    UpdatePassFilters();
    const bool alone = autoListen && bandUnderEdit >= 0;
    // Listening at the pointer replaces all bands by one band-pass. Otherwise a gain scale of 0
    // drops even the bands without gain, such as a low-pass; the separate high-pass and low-pass
    // stay.
    if (pointerListening) {
        AddSection(FilterType::BandPass, 0, listenFrequency, QOfWidth(listenWidth));
    } else if (bandGainScale > 1e-20) {
        for (int i = 0; i < kBands; i++) {
            if (!bands[i].enabled) continue;
            if (!alone)
                ExpandBand(bands[i]);
            else if (i == bandUnderEdit)
                ExpandBandAlone(bands[i]);
        }
    }
    // Raised while the lock is still held, so a block that sees the flag early cannot copy a
    // half-built list.
    changed = true;
    revision++;
}

REqualizerProcessor::Sections REqualizerProcessor::GetSections() {
    RLocker hold(settingsLock);
    return built;
}

void REqualizerProcessor::UpdatePassFilters() {
    built.highPass.count = built.lowPass.count = 0;
    if (pointerListening || (autoListen && bandUnderEdit >= 0)) return;
    const double high = std::pow(10.0, highPass.logFrequency), low = std::pow(10.0, lowPass.logFrequency);
    // The off positions are 20 Hz and 20 kHz. The limits lie slightly inside them, so rounding in
    // the power cannot switch a filter on.
    if (high >= 21) built.highPass.SetButterworthHighPass(high, sampleRate, highPass.order);
    if (low <= 19999) built.lowPass.SetButterworthLowPass(low, sampleRate, lowPass.order);
}

void REqualizerProcessor::AddSection(FilterType type, double gain, double frequency, double q) {
    // Sections beyond the array are dropped. Clamped settings stay below that: six bands of one
    // section and 16 harmonics need 102 of the 104 places.
    if (built.count == kMostSections) return;
    built.bands[built.count++].ComputeBand(type, gain, std::min(frequency, sampleRate * 0.499), sampleRate,
                                           q);
}

void REqualizerProcessor::ExpandBandAlone(const RBandPoint& band) {
    const double frequency = std::pow(10.0, band.x), q = QOfWidth(band.q), gain = bandGainScale * band.y;
    if (!BandTypeInfo(band.type).hasGain && band.type != FilterType::Notch) {
        for (int i = 0; i <= band.order; i++) AddSection(band.type, gain, frequency, q);
        return;
    }
    // A section minus the signal itself. One more in gain makes up for what that takes away at the centre.
    AddSection(band.type, 20 * std::log10(std::pow(10.0, gain / 20) + 1), frequency, q);
    // Only the band under edit gets here, so the list was empty and its last entry is the section
    // just added. Subtracting 1 means subtracting the denominator 1 - c1 - c2 from the numerator,
    // which is why c1 and c2 are added.
    Filter& section = built.bands[built.count - 1];
    section.b0 -= 1;
    section.b1 += section.c1;
    section.b2 += section.c2;
}

// A band with gain adds its harmonics after its own section, a band without gain adds `order`
// equal copies. A harmonic that is switched off still advances gain and frequency for the next
// one.
void REqualizerProcessor::ExpandBand(const RBandPoint& band) {
    const RBandPoint::Harmonics& harmonics = band.harmonics;
    const double first = std::pow(10.0, band.x);
    double frequency = first, gain = bandGainScale * band.y, q = QOfWidth(band.q);
    const bool hasGain = BandTypeInfo(band.type).hasGain;
    const int further = hasGain ? std::min(harmonics.maxCount, RBandPoint::kMostHarmonics) : band.order;
    for (int i = 0; i <= further; i++) {
        if (i == 0 || harmonics.enabled[i - 1]) AddSection(band.type, gain, frequency, q);
        if (!hasGain) continue;

        // With 12 dB and a depth of -0.5 the harmonics get -6, 3 and -1.5 dB. The default depth of
        // 0 ends the loop after the first section.
        gain *= harmonics.depth;
        if (std::abs(gain) < 0.001) return;
        const bool octaves = std::abs(harmonics.semitones - 12) < 1e-50;
        if (harmonics.linear) {
            const double number = i + 2;
            // Twelve semitones give the multiples 2, 3, 4; 24 semitones raise these to the power 4
            // - 1 = 3, giving 8, 27, 64.
            frequency =
                first * (octaves ? number : std::pow(number, std::exp2(harmonics.semitones / 12) - 1));
            // Multiples move closer together on a logarithmic scale, so each is made narrower by a
            // tenth of the way to a Q of 20: 0.707, 2.636, 4.373.
            q += (20 - q) * 0.1;
        } else {
            frequency *= octaves ? 2 : std::exp2(harmonics.semitones / 12);
        }
        // Frequencies only rise from here, and `AddSection` would pile the remaining harmonics up
        // at its upper limit.
        if (frequency >= sampleRate / 2) return;
    }
}

void REqualizerProcessor::FilterChannelInto(ChannelState& state, const float* input, float* output,
                                            int count) {
    // When the lock is taken, `changed` stays set and a later call tries again. It is cleared
    // under the lock, so no update gets lost in between.
    if (changed && settingsLock.Lock(0)) {
        playing = built;
        changed = false;
        settingsLock.Unlock();
    }
    const float* source = input;
    for (int i = 0; i < playing.count; i++, source = output) {
        state.bands[i].Process(playing.bands[i], source, output, count);
        // A hundred sections can raise a signal beyond all numbers, which would spoil their memory for good.
        SseClip(output, count, -1e15f, 1e15f);
    }
    for (auto [cascade, states] : {std::pair(&playing.highPass, state.highPass.data()),
                                   std::pair(&playing.lowPass, state.lowPass.data())}) {
        if (cascade->count == 0) continue;
        cascade->Process(states, source, output, count);
        source = output;
    }
    // Reached with `source` still at the input only if no section ran; in place there is nothing
    // to copy.
    if (source != output) VecCopy_F32(source, output, count);
}

void REqualizerProcessor::ReadWriteBands(const RXmlContext& xml) {
    RXmlItem& list = xml.GetItem();
    if (xml.IsSaving()) {
        // Writing takes long, and a block that moves a band waits for the lock.
        auto copy = [this] {
            const RLocker hold(settingsLock);
            return bands;
        }();
        list.RemoveSubItems("point");
        for (RBandPoint& band : copy) band.ReadWriteXML(RXmlContext::Store(list.AddSubItem("point")));
        return;
    }
    const RLocker hold(settingsLock);
    int next = 0;
    for (RXmlItem& point : list.GetSubItems())
        if (next < kBands && point.GetName().EqualsNoCase("point"))
            bands[next++].ReadWriteXML(RXmlContext::Load(point));
}

void REqualizerProcessor::ReadWriteXML(const RXmlContext& xml) {
    RLocker hold(xml.IsSaving() ? nullptr : &settingsLock);
    // Bands without a "point" of their own thus end up switched off at their default frequency.
    if (!xml.IsSaving()) {
        ResetBands();
        for (RBandPoint& band : bands) band.enabled = false;
    }
    ReadWriteBands(xml.Sub("Graph"));
    areas.ReadWriteXML(xml.Sub("Areas"));
    xml.Sparse("AutoListenEnabled", autoListen, false);
    auto passFilter = [&](PassFilter& pass, const RString& name, double off, const RNameTable& slopes) {
        xml.Sparse(name + "F", pass.logFrequency, off, kMinLogFrequency, kMaxLogFrequency);
        xml.KeepName(name + "Type", pass.order, slopes, 0);
    };
    passFilter(highPass, "HighPass", kMinLogFrequency, kHighPassSlopes);
    passFilter(lowPass, "LowPass", kMaxLogFrequency, kLowPassSlopes);
}
