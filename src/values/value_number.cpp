/*
 * Implements numbers within a range for real and integer types. Edits, steps and positions are
 * computed in the wider type and end in Write, which applies grid and range and sets the variable
 * only on a difference. Stored text and descriptions bypass Write and set the variable directly,
 * so they are not limited here. With a unit, showing and parsing go through its two functions;
 * without one, the format string serves both ways.
 */
#include "values/value_number.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/string_format.h"
#include "core/string_scan.h"

namespace {
/// The number at the front. Without one, a real number is 0 and an integer nothing.
template <class T>
std::optional<T> ReadNumber(const RString& text) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(text.ToDouble());
    } else {
        int used = 0;
        const int64_t number = text.ToInteger(10, &used);
        if (used == 0) return std::nullopt;
        // Limited before the cast, so 70000 becomes 32767 for a 16-bit type instead of wrapping
        // around.
        return static_cast<T>(
            std::clamp<int64_t>(number, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
}
}  // namespace

template <class T>
RValueNumber<T>::RValueNumber(RValueRef<T> variable, T minimum, T maximum, const RUnit* unit)
    : minimum(minimum), maximum(maximum), variable(std::move(variable)), unit(unit) {
    Settle();
    // The parameter of the same name has been moved from, hence this->variable. The default is
    // limited even where Settle leaves a guarded variable alone.
    standard = Limit(this->variable.get());
    // A range of 0 to 1 gets steps of 0.001, at most 0.01. For integers from 0 to 127 the 0.127 is
    // cut to 0, so the step becomes 1 and the maximum 10.
    step = static_cast<T>((Wide(maximum) - minimum) * 0.001);
    if (step <= 0) step = 1;
    maximumStep = step * 10;
}

template <class T>
T RValueNumber<T>::Limit(Wide value) const {
    // With a grid of 0.25, 0.6 becomes 0.5. The range is applied after the grid, so its ends win.
    // Integer types ignore the grid here.
    if constexpr (std::is_floating_point_v<T>)
        if (grid > 0) value = std::floor(value / grid + 0.5) * grid;
    return static_cast<T>(std::max<Wide>(std::min<Wide>(value, maximum), minimum));
}

template <class T>
bool RValueNumber<T>::Write(Wide value) {
    const T old = variable.get(), limited = Limit(value);
    if (limited != old) variable.set(limited);
    return limited != old;
}

template <class T>
typename RValueNumber<T>::Wide RValueNumber<T>::AtPosition(double position) const {
    const double value = GetRange().At(position);
    // A cast alone would cut towards zero and turn -2.7 into -2; floor gives -3.
    return static_cast<Wide>(std::is_integral_v<T> ? std::floor(value + 0.5) : value);
}

template <class T>
bool RValueNumber<T>::Increment(int steps, int acceleration) {
    double times = std::ldexp(1.0, acceleration);
    if (std::is_integral_v<T>) times = std::trunc(times);
    // With step 1 and maximum 10, an acceleration of 3 moves by 8 and one of 4 by 10 instead of
    // 16. The limit is applied before the cast, so a high acceleration cannot overflow an integer.
    return Write(variable.get() + steps * static_cast<Wide>(std::min<double>(times * step, maximumStep)));
}

template <class T>
bool RValueNumber<T>::StepBy(int steps) {
    // On other scales a step is a thousandth of the position, so that it covers an even distance
    // along the control.
    if (scale != RScale::Linear) return SetNormalized(GetNormalized() + steps * 0.001);
    // Whole numbers are few, so a fast gesture must not run through them at once.
    if (std::is_integral_v<T> && steps != 0) steps = steps / 4 != 0 ? steps / 4 : steps > 0 ? 1 : -1;
    return Write(variable.get() + steps * Wide(step));
}

template <class T>
int RValueNumber<T>::GetStepCount() const {
    // Both ends count, so 0 to 127 has 128 values.
    return std::is_integral_v<T> ? static_cast<int>(Wide(maximum) - minimum) + 1 : 0;
}

template <class T>
RString RValueNumber<T>::Show(Wide value) const {
    return unit ? unit->show(static_cast<double>(value)) : RString(RStringFormat(format) << value);
}

template <class T>
bool RValueNumber<T>::Parse(const RString& text) {
    if (unit) {
        const std::optional<double> read = unit->read(text);
        // An empty result leaves the variable untouched. For integer types the cast drops any
        // fraction that the unit has read.
        return read && Write(static_cast<Wide>(*read));
    }
    RString number = text;
    number.ReplaceChar(u'+', {});  // which the format may have added
    T read = 0;
    RStringScan scan(format, number);
    scan >> read;
    // Unless the scan reports exactly one field, the variable is left alone, so that the 0 preset
    // in read is not written.
    return scan.GetFieldCount() == 1 && Write(read);
}

template <class T>
const RCharFilter& RValueNumber<T>::GetValueType() const {
    if (unit) return RCharFilter::AllFilter;  // "kHz", "left"
    return std::is_integral_v<T> ? RCharFilter::IntegerFilter : RCharFilter::FloatFilter;
}

template <class T>
RString RValueNumber<T>::ToString() const {
    if constexpr (std::is_integral_v<T>) return RString::FromInteger(variable.get());
    return RString::FromDouble(variable.get(), 6);
}

template <class T>
void RValueNumber<T>::FromString(const RString& text) {
    // An integer text without a number stores 0 here, whereas LoadFromXml keeps the current value.
    variable.set(ReadNumber<T>(text).value_or(0));
}

template <class T>
void RValueNumber<T>::SaveToXml(RXmlItem& item) const {
    if constexpr (std::is_same_v<T, double>)
        item.SetAttribute(storageName, variable.get());  // more digits than the text
    else
        RValue::SaveToXml(item);
}

template <class T>
void RValueNumber<T>::LoadFromXml(const RXmlItem& item) {
    const RString* text = item.FindAttribute(storageName);
    // A missing attribute restores the default, while an empty one keeps the current value.
    if (!text)
        SetDefault();
    else if (!text->IsEmpty())
        variable.set(ReadNumber<T>(*text).value_or(variable.get()));
}

template <class T>
void RValueNumber<T>::ReadDescription(const RXmlItem& item) {
    RValue::ReadDescription(item);
    const auto read = [&](const char* attribute, T& number) {
        const RString* text = item.FindAttribute(attribute);
        if (text) number = ReadNumber<T>(*text).value_or(0);
        return text != nullptr;
    };
    read("min", minimum);
    read("max", maximum);
    const bool hasDefault = read("default", standard);
    // The default also serves as the value if only that is given, and the other way round. With
    // neither, the variable gets its own content back.
    T value = hasDefault ? standard : variable.get();
    if (read("value", value) && !hasDefault) standard = value;
    variable.set(value);
    read("inc", step);
    // Only a value whose owner has already set a grid takes one from the description.
    if (grid > 0) read("step", grid);
    step = std::max(step, grid);  // a smaller one would round back to where it started
    // Without a described maximum, the old one is raised to the new step, or Increment would cut
    // every step down to it.
    if (!read("maxinc", maximumStep)) maximumStep = std::max(maximumStep, step);
    maximumStep = std::max(maximumStep, grid);
    format = item.GetAttribute("format", format);
}

// The method bodies are in a source file, so another number type needs its own line here to link.
template class RValueNumber<double>;
template class RValueNumber<float>;
template class RValueNumber<int>;
template class RValueNumber<int64_t>;
template class RValueNumber<int16_t>;
