/*
 * Turns a stored parameter name into an index by ever looser matches: the ID itself, the ID in its
 * older spelling, then the ID with the best word score. The first two search sorted lists that are
 * built at first use; Forget empties them, and an empty list is the sign to build it again. Find
 * calls FindExact with the lock already held, so the lock must let the same thread in twice.
 */
#include "plugin/parameters/parameter_lookup.h"

#include <algorithm>

#include "plugin/audio_plugin.h"

namespace {

/// No parameter ever had a longer one, and taking it apart would keep the host waiting.
constexpr int kLongestName = 200;

/// Older names joined some parts without a dash, and named a shape once only.
RString Normalize(RString name) {
    // Must come before the dashes go: "LFO - Shape - Shape" becomes "LFO Shape", while the other
    // order would leave "LFO Shape Shape".
    name.ReplaceNoCase("- Shape - Shape", "Shape");
    name.ReplaceNoCase(" - ", " ");
    return name;
}

/// "Gain (Band 1)" becomes "Band 1 Gain": what stands in brackets moves in front of the word it belongs to.
RString MoveBracketsToFront(RString name) {
    for (;;) {
        const int open = name.Find(u'(');
        const int close = open < 0 ? -1 : name.Find(u')', open + 1);
        if (close < 0) return name;

        // Walks back to a capital letter behind a blank, or to the start: "Filter Gain (Band 1)"
        // becomes "Filter Band 1 Gain".
        int place = std::max(open - 1, 0);
        while (place > 0 && !(name[place] >= u'A' && name[place] <= u'Z' && name[place - 1] <= u' ')) place--;
        const RString inner = name.Mid(open + 1, close - open - 1);
        const int start = open > 0 && name[open - 1] <= u' ' ? open - 1 : open;
        name.Delete(start, close + 1 - start);
        name.Insert(std::min(place, name.Length()), inner + " ");
    }
}

}  // namespace

void RParameterNames::Build(Index& index, const std::function<RString(RString)>& change) const {
    index.clear();
    for (int i = 0; i < plugin.GetTotalParameterCount(); i++)
        index.push_back({change(plugin.GetParameterID(i)), i});
    // Of equal names the later parameter counts.
    std::sort(index.begin(), index.end(), [](const Entry& a, const Entry& b) {
        const int order = a.name.CompareNoCase(b.name);
        // The search stops at the first of equal names, so the higher index has to stand in front.
        return order != 0 ? order < 0 : a.index > b.index;
    });
}

int RParameterNames::Search(const Index& index, const RString& name) {
    // A name without a band can also mean the first one: "Gain" finds "Band 1 Gain" when nothing
    // is called "Gain" itself.
    for (const RString& wanted : {name, "Band 1 " + name}) {
        const auto entry =
            std::lower_bound(index.begin(), index.end(), wanted,
                             [](const Entry& e, const RString& n) { return e.name.CompareNoCase(n) < 0; });
        if (entry != index.end() && entry->name.EqualsNoCase(wanted)) return entry->index;
    }
    return -1;
}

void RParameterNames::Forget() {
    const RLocker locker(lock);
    exact.clear();
    normalized.clear();
}

int RParameterNames::FindExact(const RString& name) {
    const RLocker locker(lock);
    // An empty name counts as parameter 0, not as unknown.
    if (name.IsEmpty()) return 0;
    if (exact.empty()) Build(exact, [](RString id) { return id; });
    return Search(exact, name);
}

int RParameterNames::Find(const RString& name, RString* found) {
    const RLocker locker(lock);
    int index = FindExact(name);
    if (index >= 0) return index;

    // Parameter 0 is the answer at worst, so Find, unlike FindExact, never gives -1.
    index = name.Length() > kLongestName ? 0 : FindOlder(name);
    if (found) *found = plugin.GetParameterID(index);
    return index;
}

int RParameterNames::FindOlder(const RString& name) {
    if (normalized.empty()) Build(normalized, Normalize);
    const RString rewritten = MoveBracketsToFront(name);
    const int index = Search(normalized, rewritten);
    return index >= 0 ? index : FindSimilar(rewritten);
}

int RParameterNames::FindSimilar(const RString& name) const {
    int best = 0, bestScore = 0;
    // Parameter 0 wins when nothing scores, so it is not scored itself; of equal scores the first
    // stays.
    for (int i = 1; i < plugin.GetTotalParameterCount(); i++) {
        const int score = RString::GetWordMatchScore(name, plugin.GetParameterID(i));
        if (score > bestScore) best = i, bestScore = score;
    }
    return best;
}

int RAudioPlugin::FindParameterByNameExact(const RString& id) {
    return parameterNames->FindExact(id);
}
int RAudioPlugin::FindParameterByName(const RString& id, RString* found) {
    return parameterNames->Find(id, found);
}
