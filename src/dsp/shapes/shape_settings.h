#pragma once
#include "dsp/envelopes/control_points.h"
#include "dsp/shapes/harmonics.h"

/// Everything that decides how a signal generator's shape looks.
struct RShapeSettings {
    enum Mode { Normal, Harmonics };
    static constexpr int kSine = 5;  // among the built-in shapes

    /// A row of levels, each reached along a curve of its own.
    struct Steps {
        static constexpr int kCapacity = 32;

        int count = 8;
        double depth = 0;
        bool baseLowest = true;  // steps rise from -1 instead of 0
        std::array<float, kCapacity> levels;
        std::array<int8_t, kCapacity> types{};  // one of `RShapeTables::stepTypes`

        bool operator==(const Steps&) const = default;
    };
    /// One cycle taken from a file.
    struct Custom {
        bool inUse = false;
        double depth = 0;
        RShape shape{};
    };
    /// All from -1 to 1, 0 for no change; phases are in cycles.
    struct Operations {
        static constexpr int kHarmonics = 7;  // copies at 2 to 8 times the frequency

        double phase = 0;
        double skew = 0;
        double fullSkew = 0;
        double halve = 0;
        std::array<double, kHarmonics> harmonics{};
        std::array<double, kHarmonics> harmonicPhases{};
        bool transformEnable = false;
        bool amplitudeTransformEnable = false;

        bool operator==(const Operations&) const = default;
    };

    RShapeSettings();
    /// Back to the plain built-in shape. Drawn curves, levels and the custom shape stay for later use.
    void SetDefaults();

    int mode = Normal;

    // Mode `Normal`: built-in shapes, an envelope, steps and a custom shape in layers, depths from 0 to 1.
    double shape = kSine;  // 0 to 15; a fraction mixes two neighbours
    double smoothness = 0;
    double envelopeDepth = 0;
    RControlPointList envelope;
    Steps steps;
    Custom custom;
    Operations operations;
    RControlPointList transform;           // where in the cycle the shape is read
    RControlPointList amplitudeTransform;  // which value becomes which

    // Mode `Harmonics`.
    RHarmonics harmonics;

    // Each mode stores only what belongs to it, and loading leaves the other one's settings alone.
    void Store(RXmlItem& item) { ReadWriteXML(RXmlContext::Store(item)); }
    void Load(RXmlItem& item) { ReadWriteXML(RXmlContext::Load(item)); }
    /// Adds what `Store` left out: the other mode's settings, and the steps behind the last one. `Load` takes
    /// them where it finds them.
    void StoreUnused(RXmlItem& item);

private:
    void ReadWriteXML(const RXmlContext& xml);
    void ReadWriteLayers(const RXmlContext& xml);
};
