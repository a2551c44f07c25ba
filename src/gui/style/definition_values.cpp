/*
 * Turns attribute texts into numbers, flags and colours, and keeps lengths, reals and size factors
 * within limits, so that later arithmetic still fits an int. The float overload goes through the
 * double one and shares its limits.
 */
#include "gui/style/definition_values.h"

#include "xml/xml_attributes.h"

namespace {
constexpr int kLongestLength = 32767;
constexpr double kLongestScaledLength = 1 << 28;
constexpr double kLargestReal = 1e6;                           // what is made of it still fits an int
constexpr double kLeastSizeFactor = 0.5, kMostSizeFactor = 4;  // beyond them no window can be used
}  // namespace

void ReadValue(const RXmlItem& item, const RString& name, int& value) {
    value = std::clamp(AttributeOr(item, name, value), -kLongestLength, kLongestLength);
}

void ReadValue(const RXmlItem& item, const RString& name, uint8_t& value) {
    // Read as 64 bits and then cut, not clamped: 256 becomes 0 and -1 becomes 255.
    value = static_cast<uint8_t>(AttributeOr<int64_t>(item, name, value));
}

void ReadValue(const RXmlItem& item, const RString& name, bool& value) {
    ReadAttribute(item, name, value);
}

void ReadValue(const RXmlItem& item, const RString& name, double& value) {
    value = std::clamp(AttributeOr(item, name, value), -kLargestReal, kLargestReal);
}

void ReadValue(const RXmlItem& item, const RString& name, float& value) {
    value = static_cast<float>(ValueOr<double>(item, name, value));
}

void ReadValue(const RXmlItem& item, const RString& name, RColor& value) {
    if (const RString* text = item.FindAttribute(name)) value = RColor::FromHexString(*text);
}

double ReadSizeFactor(const RXmlItem& item, const RString& name) {
    const double factor = ValueOr(item, name, 1.0);
    // A factor out of range is dropped, not clamped: 5 gives 1, not 4.
    return factor >= kLeastSizeFactor && factor <= kMostSizeFactor ? factor : 1;
}

int ScaleLength(int length, double factor) {
    // Clamped before the cast, as converting a double that does not fit an int is undefined. 15 at
    // 0.5 gives 7.
    return static_cast<int>(std::clamp(length * factor, -kLongestScaledLength, kLongestScaledLength));
}
