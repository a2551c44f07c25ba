/*
 * Holds the parts of a value that are the same for every kind: loading, taking over a typed text,
 * and converting between positions and indexes. The kinds supply parsing, limiting and the
 * normalized position through virtual methods.
 */
#include "values/value.h"

#include <algorithm>

#include "values/units.h"

void RValue::LoadFromXml(const RXmlItem& item) {
    if (const RString* text = item.FindAttribute(storageName))
        FromString(*text);
    else
        SetDefault();
}

void RValue::ReadDescription(const RXmlItem& item) {
    storageName = item.GetAttribute("id", storageName);
}

bool RValue::SetFromText(const RString& text) {
    bool changed = true;
    // A text handed to the convertor counts as a change, whatever the convertor does with it.
    if (text == GetText())
        changed = false;  // a text that is confirmed as it was shown must not round the value
    else if (textConvertor)
        textConvertor(text);
    else
        changed = Parse(ReadDecimalComma(text));
    Clamp();
    return changed;
}

int RValue::GetIndex() const {
    const int last = GetStepCount() - 1;
    const double position = GetNormalized();
    // Rounds to the nearest entry: with 4 entries, 0.4 gives 1.2 and so index 1. Positions outside
    // 0 to 1 end at the first or last entry.
    return last > 0 && position > 0 ? static_cast<int>(std::min(position, 1.0) * last + 0.5) : 0;
}

double RValue::PositionOf(int index) const {
    const int last = GetStepCount() - 1;
    return last > 0 ? static_cast<double>(index) / last : 0;
}
