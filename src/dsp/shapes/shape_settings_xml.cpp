/*
 * Stores and loads shape settings through one set of functions, in which the context decides the
 * direction, so names and ranges stand in one place. `ReadWriteXML` settles the mode first and
 * then handles the layers or the harmonics. `StoreUnused` adds the rest to an item that `Store`
 * has already written; the sections it leaves there tell a later `Load` that the other mode's
 * settings are present too.
 */
#include <cmath>
#include <optional>

#include "dsp/shapes/indexed_values.h"
#include "dsp/shapes/shape_settings.h"
#include "values/identifiers.h"
#include "xml/xml_binary.h"

namespace {

constexpr const char* kSections[] = {"Envelope", "Step", "CustomSample", "Operations", "Harmonics"};

/// A section that is stored, or nothing when the loaded item lacks it.
std::optional<RXmlContext> Section(const RXmlContext& xml, const RString& name) {
    if (!xml.IsSaving() && !xml.GetItem().FindSubItem(name)) return {};
    return xml.Sub(name);
}

/// Floats as compressed text. They are read aside: a damaged text changes nothing.
template <size_t Capacity>
void ReadWriteFloats(const RXmlContext& xml, std::array<float, Capacity>& values, int count, float lowest) {
    // `count` must not exceed `Capacity`. Values from `count` on are neither stored nor changed.
    const int bytes = count * static_cast<int>(sizeof(float));
    if (xml.IsSaving()) return BinaryToCompressedHexString(xml.GetItem(), values.data(), bytes, true);
    std::array<float, Capacity> read;
    CompressedHexStringToBinary(xml.GetItem(), read.data(), bytes, true);
    for (int i = 0; i < count; ++i)
        values[i] = std::isfinite(read[i]) ? std::clamp(read[i], lowest, 1.0f) : 0;
}

void ReadWriteStepRows(const RXmlContext& xml, RShapeSettings::Steps& steps, int count) {
    ReadWriteIndexedFloats(xml, steps.levels.data(), count, "Item", -1, 1);
    ReadWriteIndexedBytes(xml, steps.types.data(), count, "Types", RShapeTables::kStepTypeCount - 1);
}

void ReadWriteSteps(const RXmlContext& xml, RShapeSettings::Steps& steps) {
    // Comes first, as it tells how many rows follow.
    xml.Keep("StepItemCount", steps.count, 1, RShapeSettings::Steps::kCapacity);
    xml.Keep("StepDepth", steps.depth, 0, 1);
    xml.Sparse("StepBaseLowest", steps.baseLowest, true);
    // Loading also takes the rows that `StoreUnused` added: with 8 steps in use and entries up to
    // "Item31", 32 rows are read while `steps.count` stays 8.
    int count = steps.count;
    while (!xml.IsSaving() && count < RShapeSettings::Steps::kCapacity &&
           xml.GetItem().HasAttribute("Item" + RString::FromInteger(count)))
        count++;  // unused ones
    ReadWriteStepRows(xml, steps, count);
}

void ReadWriteOperations(const RXmlContext& xml, RShapeSettings::Operations& operations) {
    xml.Sparse("Phase", operations.phase, 0, -1, 1);
    xml.Sparse("Skew", operations.skew, 0, -1, 1);
    xml.Sparse("FullSkew", operations.fullSkew, 0, -1, 1);
    xml.Sparse("Halve", operations.halve, 0, -1, 1);
    for (int n = 0; n < RShapeSettings::Operations::kHarmonics; ++n) {
        // Named by the multiple of the frequency, so index 0 is "Harmonic2".
        const RString number = RString::FromInteger(n + 2);
        xml.Sparse(RString("Harmonic") + number, operations.harmonics[n], 0, -1, 1);
        xml.Sparse(RString("HarmonicPhase") + number, operations.harmonicPhases[n], 0, -1, 1);
    }
    xml.Sparse("TransformEnable", operations.transformEnable, false);
    xml.Sparse("AmplitudeTransformEnable", operations.amplitudeTransformEnable, false);
}

void ReadWriteHarmonics(const RXmlContext& xml, RHarmonics& harmonics) {
    xml.Keep("Count", harmonics.count, 0, RHarmonics::kCount);
    // Saving takes the compressed form. An item without that section holds single entries instead,
    // "X0" for a magnitude and "Y0" for a phase.
    if (const auto magnitudes = Section(xml, "Magnitudes")) {
        ReadWriteFloats(*magnitudes, harmonics.magnitudes, harmonics.count, 0);
        ReadWriteFloats(xml.Sub("Phases"), harmonics.phases, harmonics.count, -1);
    } else {
        ReadWriteIndexedFloats(xml, harmonics.magnitudes.data(), harmonics.count, "X", 0, 1);
        ReadWriteIndexedFloats(xml, harmonics.phases.data(), harmonics.count, "Y", -1, 1);
    }
    xml.Keep("Harmonicity", harmonics.harmonicity, -1, 1);
    xml.Keep("Slope", harmonics.slope, -1, 1);
    xml.Keep("Fullness", harmonics.fullness, 0, 1);
    xml.Keep("FundamentalMinimum", harmonics.fundamentalMinimum, 0, 1);
    xml.Keep("Seed", harmonics.seed);
    xml.Keep("SampleRatio", harmonics.sampleRatio, 0, 1);
    xml.Keep("SamplePosition", harmonics.samplePosition, 0, 1);
    xml.Keep("SampleFilePath", harmonics.sampleFilePath);
    xml.Sparse("PostProcess.Sharpen", harmonics.sharpen, 0, -1, 1);
    xml.Sparse("PostProcess.Noise", harmonics.noise, 0, 0, 1);
    xml.Sparse("PostProcess.Clean", harmonics.clean, 0, 0, 1);
    xml.Sparse("PostProcess.Compress", harmonics.compress, 0, 0, 1);
    xml.Sparse("PostProcess.Harmonize", harmonics.harmonize, 0, 0, 1);
}

}  // namespace

void RShapeSettings::ReadWriteXML(const RXmlContext& xml) {
    // Sections of an earlier save would otherwise survive a change of mode, and loading would take
    // them for current ones.
    if (xml.IsSaving())
        for (const char* section : kSections) xml.GetItem().RemoveSubItems(section);

    xml.Name("Mode", mode, kSignalGeneratorModes, Normal);
    // In mode `Harmonics` a "Step" section is the sign that `StoreUnused` has added the layers.
    // While saving it was removed just above, so the layers are left out.
    if (mode != Harmonics || xml.GetItem().FindSubItem("Step")) ReadWriteLayers(xml);
    if (mode == Harmonics) return ReadWriteHarmonics(xml.Sub("Harmonics"), harmonics);
    // Only loading gets in here, since saving has removed the section; hence the fixed `Load`
    // context.
    if (RXmlItem* unused = xml.GetItem().FindSubItem("Harmonics")) {
        // An item without "Count" stands for untouched harmonics, so the defaults have to be in
        // place before anything is read.
        harmonics.Clear();
        if (unused->HasAttribute("Count")) ReadWriteHarmonics(RXmlContext::Load(*unused), harmonics);
    }
}

// Call it after `Store` on the same item: `Store` removes these sections before it writes.
void RShapeSettings::StoreUnused(RXmlItem& item) {
    const RXmlContext xml = RXmlContext::Store(item);
    if (mode == Harmonics) {
        ReadWriteLayers(xml);
    } else {
        // Those that nobody has touched are an empty item, for their seed is another one each time.
        const RXmlContext section = xml.Sub("Harmonics");
        if (!harmonics.IsClear()) ReadWriteHarmonics(section, harmonics);
    }
    // Writes all 32 rows, including those in use, and makes sure that the section exists in either
    // mode.
    ReadWriteStepRows(xml.Sub("Step"), steps, Steps::kCapacity);
}

void RShapeSettings::ReadWriteLayers(const RXmlContext& xml) {
    xml.Keep("Smoothness", smoothness, 0, 1);
    xml.Keep("value", shape, 0, RShapeTables::kShapeCount - 1);
    xml.Value("EnvelopeDepth", envelopeDepth, 0, 0, 1);
    // A missing envelope or step section leaves the present settings as they are.
    if (const auto section = Section(xml, "Envelope")) envelope.ReadWriteXML(*section);
    if (const auto section = Section(xml, "Step")) ReadWriteSteps(*section, steps);

    // The presence of the section is itself the stored flag.
    if (!xml.IsSaving()) custom.inUse = xml.GetItem().FindSubItem("CustomSample") != nullptr;
    if (custom.inUse) {
        const RXmlContext section = xml.Sub("CustomSample");
        section.Keep("Depth", custom.depth, 0, 1);
        ReadWriteFloats(section, custom.shape, kShapeLength, -1);
    } else {
        // Happens on saving as well; the shape itself stays in memory.
        custom.depth = 0;
    }

    const RXmlContext section = xml.Sub("Operations");
    ReadWriteOperations(section, operations);
    // Both curves lie inside "Operations", and a missing one leaves its curve unchanged.
    if (const auto curve = Section(section, "Transform")) transform.ReadWriteXML(*curve);
    if (const auto curve = Section(section, "AmplitudeTransform")) amplitudeTransform.ReadWriteXML(*curve);
}
