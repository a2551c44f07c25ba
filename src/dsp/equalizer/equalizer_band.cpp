/*
 * Describes the kinds of band and moves one band's settings to and from XML. Loading ends with
 * `Clamp`, so stored numbers outside the editor's range do not reach the filters.
 */
#include "dsp/equalizer/equalizer_band.h"

#include "core/string_format.h"
#include "values/identifiers.h"
#include "values/units.h"

using RAudioFilters::FilterType;

const RBandTypeInfo& BandTypeInfo(FilterType type) {
    // Indexed by the value of `FilterType`, so the rows must keep the order of its enumerators,
    // and a new type needs a row here.
    static constexpr RBandTypeInfo kInfos[] = {
        {"Peak", 0, true, true, false},       {"Low-shelf", 0, true, true, false},
        {"High-shelf", 0, true, true, false}, {"Low-pass", 12, false, true, true},
        {"High-pass", 12, false, true, true}, {"Low-pass", 6, false, false, true},
        {"High-pass", 6, false, false, true}, {"Band-pass", 0, false, true, false},
        {"Notch", 0, false, true, false},     {"All-pass", 12, false, true, true},
        {"All-pass", 6, false, false, true},
    };
    return kInfos[static_cast<int>(type)];
}

RString FormatFilterTypeName(FilterType type, int sections, const RString& separator) {
    const RBandTypeInfo& info = BandTypeInfo(type);
    if (!info.hasSlope) return info.name;
    // The slopes of all sections add up: three sections of 6 dB show as 18 dB/oct. The separator
    // goes between the name and the bracket.
    return RStringFormat("{0}{2}({1} dB/oct)") << info.name << info.slope * sections << separator;
}

void RBandPoint::Clamp() {
    x = std::clamp(x, kMinLogFrequency, kMaxLogFrequency);
    y = std::clamp(y, -kMaxBandGain, kMaxBandGain);
    q = std::clamp(q, 0.0, 1.0);
    // The all-pass types lie above `Notch` and so become a notch.
    type = std::clamp(type, FilterType::Peak, FilterType::Notch);
    order = std::clamp(order, 0, kMostCopies);
    harmonics.depth = std::clamp(harmonics.depth, -1.0, 1.0);
    harmonics.maxCount = std::clamp(harmonics.maxCount, 0, kMostHarmonics);
    harmonics.semitones = std::clamp(harmonics.semitones, 1.0, 48.0);
}

/// An attribute "Item3" switches one off. Older settings hold sub-items with a "value" instead.
static void ReadWriteSwitches(const RXmlContext& xml,
                              std::array<bool, RBandPoint::kMostHarmonics>& switches) {
    for (int i = 0; i < RBandPoint::kMostHarmonics; i++) {
        const RString name = "Item" + RString::FromInteger(i);
        const RXmlItem* item = xml.IsSaving() ? nullptr : xml.GetItem().FindSubItem(name);
        if (item)
            switches[i] = item->GetRequiredAttribute("value").ToInteger() != 0;
        else
            xml.Sparse(name, switches[i], true);
    }
}

void RBandPoint::ReadWriteXML(const RXmlContext& xml) {
    RXmlItem& item = xml.GetItem();
    xml.Keep("x", x);
    xml.Keep("y", y);
    xml.Sparse("enabled", enabled, true);
    // The file holds the Q itself, while the band keeps a width from 0 to 1: the default width of
    // about 0.875 is stored as about 0.707. Both conversions must stay inverse to each other, or a
    // band would change with each saving and loading.
    if (xml.IsSaving())
        item.SetAttribute("q", RString::FromDouble(QOfWidth(q), 6));
    else
        q = WidthOfQ(item.GetAttribute("q").ToDouble());
    xml.KeepName("type", type, kFilterTypes, FilterType::Peak);
    xml.Sparse("Order", order, 0);
    xml.Sparse("Harmonics.Depth", harmonics.depth, 0);
    xml.Sparse("Harmonics.MaxCount", harmonics.maxCount, kMostHarmonics);
    xml.Sparse("Harmonics.Semitones", harmonics.semitones, 12);
    xml.Sparse("Harmonics.Linear", harmonics.linear, false);
    xml.Sparse("L", left, true);
    xml.Sparse("R", right, true);
    // Without a "Harmonics" sub-item, loading leaves the switches as they are.
    if (xml.IsSaving() || item.FindSubItem("Harmonics"))
        ReadWriteSwitches(xml.Sub("Harmonics"), harmonics.enabled);
    // Has to come last, after every field has been read.
    if (!xml.IsSaving()) Clamp();
}
