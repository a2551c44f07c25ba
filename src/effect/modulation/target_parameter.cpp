/*
 * Turns a control value from 0 to 1 into the position of a target's parameter, and reads or writes
 * the target's settings as XML. Map bends the control by the curve, chooses whose range applies
 * and leaves the arithmetic to MapModulationValue, while MapBanks works from stored positions
 * instead. Both longer store methods begin with Store, which rebuilds the curve after loading a
 * shape, since Map reads the curve and not the shape.
 */
#include "effect/modulation/target_parameter.h"

#include <cmath>

#include "xml/xml_binary.h"

namespace {

/// Parameters that move others make poor random targets.
const char* const kMovingParameters[] = {
    "LFO", "MultiParameter", "Shape", "Synchronization", "MIDI controllers", "MIDI note controllers"};

}  // namespace

double MapModulationValue(double modulation, double value, double maxValue, double range, RRangeMode mode,
                          bool invert) {
    const double swing = invert ? -modulation : modulation, up = (swing + 1) / 2;
    switch (mode) {
        case RRangeMode::UpAndDown:
            // The swing shrinks equally on both sides so that value stays the centre: value 0.8
            // with range 1 gives 0.6 to 1.
            return value + swing * std::min({range / 2, value, 1 - value});
        case RRangeMode::FullRange:
            // Here the width is kept and the centre gives way: value 0.8 with range 0.6 moves to
            // 0.7 and gives 0.4 to 1.
            return std::max(range / 2, std::min(value, 1 - range / 2)) + swing * range / 2;
        case RRangeMode::UpOnly:
            return value + up * std::min(range, 1 - value);
        case RRangeMode::DownOnly:
            return value - up * std::min(range, value);
        case RRangeMode::Interval:
            // The range plays no part, and a maxValue below value makes the parameter fall as the
            // modulation rises.
            return value + up * (maxValue - value);
    }
    return value;
}

void StoreRangeMode(const RXmlContext& xml, RAtomicValue<RRangeMode>& setting, RRangeMode missing) {
    int plain = static_cast<int>(setting.Get());
    xml.Value("FullRange", plain, static_cast<int>(missing), 0, static_cast<int>(RRangeMode::Interval));
    setting = static_cast<RRangeMode>(plain);
}

RTargetParameter::RTargetParameter() {
    records[Value].SetFloat("Value", "", "", 0, 1, 0.5, kPercentsFrom01);
    records[MaxValue].SetFloat("MaxValue", "", "", 0, 1, 0.5, kPercentsFrom01);
    records[Range].SetFloat("Range", "", "", 0, 1, 1, kPercentsFrom01);
    bankValues.fill(0.5f);
}

RTargetParameter& RTargetParameter::operator=(const RTargetParameter& other) {
    RTargetSettings::operator=(other);
    // Only the values are copied, because a record also holds the adapter that stands for it at
    // the host.
    for (int i = 0; i < kRecords; i++) records[i].value = other.records[i].value;
    return *this;
}

double RTargetParameter::Map(double control, const RTargetParameter& first) const {
    if (shapeEnabled) control = curve.ValueAt(control);
    // Range and mode are borrowed together, but shape and invert remain the target's own, so two
    // targets can share a range and move in opposite directions.
    const RTargetParameter& from = useFirstRange ? first : *this;
    return MapModulationValue(2 * control - 1, from.records[Value].GetSoundingValue(),
                              from.records[MaxValue].GetSoundingValue(),
                              from.records[Range].GetSoundingValue(), from.rangeMode, invert);
}

double RTargetParameter::MapBanks(double control, int bankCount) const {
    const double position = control * (bankCount - 1);
    const int lower = static_cast<int>(position);
    const double fraction = position - lower;
    // With 4 banks and control 0.5 the position is 1.5, so rounding picks bank 2 and interpolation
    // the mean of banks 1 and 2.
    if (!interpolate) return bankValues[static_cast<int>(position + 0.5)];
    return (1 - fraction) * bankValues[lower] + fraction * bankValues[lower + 1];
}

void RTargetParameter::AssignParameter(const RAudioPlugin& plugin, int index) {
    parameterIndex = index;
    parameterName = plugin.GetParameterID(index);
    valueBackup = plugin.GetParameter(index);
}

int RTargetParameter::PickRandomParameter(RAudioPlugin& plugin) {
    RArray<RString> excluded;
    for (const char* name : kMovingParameters) excluded.Append(name);
    return plugin.GetRandomParameter(excluded);
}

void RTargetParameter::Store(const RXmlContext& xml, RAudioPlugin& plugin) {
    xml.Sparse("ParameterEnabled", enabled, true);
    xml.Value("ParameterName", parameterName, {});
    // The index is not stored but found from the name, so enabled and name must be read first.
    if (!xml.IsSaving()) {
        const bool standsForNothing = !enabled && parameterName.IsEmpty();
        parameterIndex = standsForNothing ? 0 : plugin.FindParameterByName(parameterName, &parameterName);
    }

    constexpr struct {
        const char* key;
        double missing;
    } kKeys[kRecords] = {{"Value", 0.5}, {"MaxValue", 1}, {"Range", 1}};
    for (int i = 0; i < kRecords; i++) xml.Sparse(kKeys[i].key, records[i].value, kKeys[i].missing, 0, 1);
    StoreRangeMode(xml, rangeMode, RRangeMode::UpAndDown);
    xml.Sparse("Invert", invert, false);
    xml.Sparse("UseFirstRange", useFirstRange, false);

    // Loading an item without a shape ends here and leaves shape, shapeEnabled and curve as they
    // were.
    if (!xml.IsSaving() && !xml.GetItem().FindSubItem("Shape")) return;
    xml.Sparse("ShapeEnabled", shapeEnabled, false);
    shape.ReadWriteXML(xml.Sub("Shape"));
    if (!xml.IsSaving()) UpdateShape();
}

void RTargetParameter::StoreWithBackup(const RXmlContext& xml, RAudioPlugin& plugin) {
    Store(xml, plugin);
    xml.Sparse("ValueBackup", valueBackup, -1, -1, 1);
}

void RTargetParameter::StoreWithInterpolate(const RXmlContext& xml, RAudioPlugin& plugin, int bankCount) {
    Store(xml, plugin);
    xml.Sparse("Interpolate", interpolate, true);
    float banks[kMaxBanks];
    std::copy_n(bankValues.begin(), bankCount, banks);
    const int size = bankCount * static_cast<int>(sizeof(float));
    if (xml.IsSaving()) return BinaryToCompressedHexString(xml.GetItem(), banks, size, false);
    CompressedHexStringToBinary(xml.GetItem(), banks, size, false);
    // NaN is caught first, as it compares false with both limits and would pass through the clamp.
    for (int i = 0; i < bankCount; i++)
        bankValues[i] = std::isnan(banks[i]) ? 0.5f : std::clamp(banks[i], 0.0f, 1.0f);
}
