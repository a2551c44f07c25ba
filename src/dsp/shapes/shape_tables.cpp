/*
 * Computes the built-in cycles and step curves once, on the first call of `Get`, and hands out the
 * same constant object from then on. `FillShapes` and `FillStepTypes` do not depend on each other,
 * but inside each the order counts: shape 7 is made from shape 6, and step curves go to a running
 * index that mirrors and complements refer back to. Entries are chosen by index, and a morph
 * blends neighbouring shapes, so moving an entry changes the sound of existing settings.
 */
#include "dsp/shapes/shape_tables.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/random.h"

namespace {

using std::numbers::pi;

/// One quarter decides all four: it is mirrored, then both are turned upside down.
template <class Quarter>
void FillSymmetric(RShape& shape, Quarter quarter) {
    constexpr int n = kShapeLength / 4;
    for (int i = 0; i <= n; ++i) {
        const float value = static_cast<float>(quarter(static_cast<double>(i) / n));
        shape[i] = value;
        // Index 0 would put its lower copy at 4 * n = 8192, one past the end, so it only sets the
        // zero crossing in the middle. For i = 1 the four places are 1, 4095, 4097 and 8191.
        if (i == 0) {
            shape[2 * n] = value;
            continue;
        }
        shape[2 * n - i] = value;
        shape[2 * n + i] = shape[4 * n - i] = -value;
    }
}

template <class Value>
void Fill(RShape& shape, Value value) {
    for (int i = 0; i < kShapeLength; ++i) shape[i] = static_cast<float>(value(i));
}

// Only a whole `harmonic` closes the cycle; 1.1 ends a tenth of a period away from where it began.
double Sine(double harmonic, int i) {
    return std::sin(2 * pi * harmonic * i / kShapeLength);
}

void FillShapes(std::array<RShape, RShapeTables::kShapeCount>& shapes) {
    const auto sinePower = [](double power) {
        return [power](double u) { return std::pow(std::sin(u * pi / 2), power); };
    };
    FillSymmetric(shapes[0], [](double u) { return u * u * u * u; });
    FillSymmetric(shapes[1], [](double u) { return u; });
    FillSymmetric(shapes[2], sinePower(8));
    FillSymmetric(shapes[3], sinePower(4));
    FillSymmetric(shapes[4], sinePower(2));
    FillSymmetric(shapes[5], sinePower(1));
    Fill(shapes[6], [](int i) { return 0.5 * Sine(1, i) + 0.3 * Sine(2, i) + 0.1 * Sine(4, i); });
    // Reads shape 6, which must be filled by now.
    Fill(shapes[7], [&](int i) { return shapes[6][i] + 0.05 * Sine(8, i) + 0.02 * Sine(16, i); });

    Fill(shapes[8], [](int i) {
        return 0.3 * Sine(1, i) + 0.2 * Sine(1.1, i) + 0.2 * Sine(1.2, i) + 0.2 * Sine(1.3, i) +
               0.1 * Sine(1.4, i);
    });
    // The fractional harmonics above do not meet at the ends of the cycle. Fading 1024 values on
    // either side down to 0 removes the jump.
    for (int i = 0; i < 1024; ++i) {
        const float fade = static_cast<float>(i / 1023.0);
        shapes[8][i] *= fade;
        shapes[8][kShapeLength - 1 - i] *= fade;
    }

    FillSymmetric(shapes[9], sinePower(0.5));
    FillSymmetric(shapes[10], sinePower(0.2));

    shapes[11].fill(1);
    std::fill(shapes[11].begin() + kShapeLength / 2, shapes[11].end(), -1.0f);
    // Each edge of the square gets a ramp of 16 values, from 0 at the edge to full level at the
    // 16th, so the sign changes through 0 and not in one jump.
    for (int i = 0; i < 16; ++i) {
        const float ramp = static_cast<float>(i / 15.0);
        shapes[11][i] = shapes[11][4095 - i] = ramp;
        shapes[11][4096 + i] = shapes[11][8191 - i] = -ramp;
    }

    Fill(shapes[12], [](int i) { return 1 - i / 8192.0; });
    Fill(shapes[13], [](int i) { return 1 - i / 4096.0; });
    RRandomState noise;
    Fill(shapes[14], [&](int) { return (noise.Next() & 0x7FFF) * 2 / 32767.0 - 1; });
    Fill(shapes[15], [](int i) {
        // Unsigned arithmetic wraps, so the result depends on i alone and is the same in every
        // run. For i = 0 the remainder is 39906, which gives -0.920188.
        const uint32_t scattered = static_cast<uint32_t>(i) * 0x4246859Au ^ 0xCCDD1122u;
        return scattered % 1000000 * 0.000002 - 1;
    });
}

void FillStepTypes(
    std::array<std::array<float, RShapeTables::kStepTypeLength>, RShapeTables::kStepTypeCount>& types) {
    constexpr double last = RShapeTables::kStepTypeLength - 1;
    int next = 0;
    // Appends a curve sampled at 1024 places from 0 to 1, both ends included.
    const auto add = [&](auto curve) {
        auto& type = types[next++];
        for (int k = 0; k <= last; ++k) type[k] = static_cast<float>(curve(k / last));
    };
    const auto addMirror = [&](int of) {
        std::reverse_copy(types[of].begin(), types[of].end(), types[next++].begin());
    };
    // For curves that are symmetric in time, where a mirror would only repeat them. It reads the
    // entry added last, so it has to follow its `add` directly.
    const auto addComplement = [&] {
        std::transform(types[next - 1].begin(), types[next - 1].end(), types[next].begin(),
                       [](float value) { return 1.0f - value; });
        ++next;
    };

    add([](double) { return 1; });
    for (double power : {1.0, 2.0, 4.0, 0.5, 0.25}) {
        add([&](double r) { return std::pow(r, power); });
        addMirror(next - 1);
    }
    add([](double r) { return 0.5 + 0.5 * std::sin(pi * r - pi / 2); });
    addMirror(next - 1);
    add([](double r) { return std::pow(0.5 + 0.5 * std::cos(pi * r - pi / 2), 8); });
    addMirror(next - 1);
    add([](double r) { return r > 0.5 ? 1 : 0; });
    addMirror(next - 1);
    add([](double r) { return 1 - std::abs(2 * r - 1); });
    addComplement();
    add([](double r) { return 0.5 + 0.5 * std::sin(2 * pi * r - pi / 2); });
    addComplement();

    // Eight curves follow, four per exponent: a plain one, then 2, 3 and 4 ramps whose height
    // grows from 0.8 to 1. With two ramps the first climbs to nearly 0.9. Their mirrors come after
    // all eight, which fills the table to exactly 37.
    const int firstWobble = next;
    for (double power : {1.6, 0.625}) {
        add([&](double r) { return std::pow(r, power); });
        for (int n : {2, 3, 4})
            add([&](double r) { return std::pow(std::fmod(n * r, 1), power) * (0.8 + 0.2 * r); });
    }
    for (int i = 0; i < 8; ++i) addMirror(firstWobble + i);
}

constexpr const char* stepTypeNames[] = {
    "Default",         "Linear up",        "Linear down",
    "Sqr up",          "Sqr down",         "4th up",
    "4th down",        "SqrRoot up",       "SqrRoot down",
    "1/4th up",        "1/4th down",       "Sine up",
    "Sine down",       "Step left smooth", "Step right smooth",
    "Step left",       "Step right",       "Saw",
    "Saw down",        "Sine saw",         "Sine saw down",
    "Wobble 1",        "Wobble 2",         "Wobble 3",
    "Wobble 4",        "Wobble 1",         "Wobble 2",
    "Wobble 3",        "Wobble 4",         "Wobble 1 mirror",
    "Wobble 2 mirror", "Wobble 3 mirror",  "Wobble 4 mirror",
    "Wobble 1 mirror", "Wobble 2 mirror",  "Wobble 3 mirror",
    "Wobble 4 mirror",
};

}  // namespace

// A name belongs to the curve at the same index, so both lists must change together.
constinit const RNameTable kStepTypeNames = stepTypeNames;

RShapeTables::RShapeTables() {
    FillShapes(shapes);
    FillStepTypes(stepTypes);
}

const RShapeTables& RShapeTables::Get() {
    static const RShapeTables tables;
    return tables;
}
