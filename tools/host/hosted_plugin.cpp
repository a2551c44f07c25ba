/*
 * Reads a parameter value given as a plain number and throws, naming the parameter, for anything
 * else.
 */
#include "host/hosted_plugin.h"

#include <charconv>

#include "core/exception.h"
#include "core/string_format.h"

double HostedPlugin::ReadPlainValue(int index, const std::string& text) {
    // Text without a number leaves -1, which the range check refuses; its negated form also
    // refuses "nan".
    double value = -1;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data(), end, value).ptr != end || !(value >= 0 && value <= 1))
        throw RException(RStringFormat("Here {0} can only be a number from 0 to 1.")
                         << RString::FromUTF8(GetParameterName(index)));
    return value;
}
