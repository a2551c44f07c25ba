/*
 * Tells a host's new values from those it merely repeats after a state was loaded. Load marks each
 * parameter with its loaded value and starts a span of sound in which Take may refuse the first
 * value. Prepare must run before all else.
 */
#include "hosts/host_copies.h"

#include <cmath>

// In the state an item with a key "P…" for each parameter, by index.
static constexpr const char* kItem = "HostValues";

void RHostCopies::Prepare(const RAudioPlugin& newPlugin) {
    plugin = &newPlugin;
    // Assigned whole, as atomics cannot be moved when a vector grows.
    known = std::vector<Known>(plugin->GetParameterCount());
    for (int i = 0; i < plugin->GetParameterCount(); i++) known[i].copy = plugin->GetParameter(i);
}

bool RHostCopies::Take(int index, double value) {
    constexpr double kRounding = 1e-5;  // of hosts that keep values as text
    if (!Has(index)) return true;
    Known& mine = known[index];
    const double now = plugin->GetParameter(index);
    // Clears the mark in every call, so it must stay out of the condition below, which may stop
    // early.
    const bool isUnmoved = mine.loaded.exchange(kNone) == now;
    const bool isCopy = std::abs(value - mine.copy) <= kRounding;
    // With 0.7 loaded and a copy of 0.2, both 0.2 and 0.7 are repetitions, while 0.5 is news.
    const bool isRepeated =
        IsExpectingRepetitions() && !isOffline && isUnmoved && (isCopy || std::abs(value - now) <= kRounding);
    if (!isRepeated || !isCopy) mine.copy = value;
    return !isRepeated;
}

void RHostCopies::Store(RXmlItem& state) const {
    constexpr double kSmallest = 1e-6;
    RArray<RXmlItem::Attribute> copies;
    for (int i = 0; i < std::ssize(known); i++)
        if (const double copy = known[i].copy; std::abs(copy - plugin->GetParameter(i)) > kSmallest)
            copies.Append({"P" + RString::FromInteger(i), RString::FromDouble(copy, 9)});
    if (!copies.IsEmpty()) state.AddSubItem(kItem).SetAttributes(std::move(copies));
}

void RHostCopies::Load(const RXmlItem& state) {
    // Store leaves out copies that equal their parameter, so these values stand for them.
    for (int i = 0; i < std::ssize(known); i++) known[i].copy = known[i].loaded = plugin->GetParameter(i);
    if (const RXmlItem* copies = state.FindSubItem(kItem))
        for (const RXmlItem::Attribute& attribute : copies->GetAttributes()) {
            const int64_t index = attribute.name.Mid(1).ToInteger();
            const std::optional<double> copy = attribute.value.ParseDouble();
            if (Has(index) && copy) known[index].copy = *copy;
        }
    secondsLeft = kSecondsOfRepetitions;
}
