/*
 * Shortens parameter IDs to a given length, changing them only as far as look-alikes demand. A
 * first pass counts how many IDs become equal when cut and when abbreviated; the second needs the
 * finished counts to choose between the cut form, the abbreviated one and the one without its
 * middle.
 */
#include "plugin/parameters/short_names.h"

#include <map>

#include "plugin/audio_plugin.h"

namespace {

/// Songs hold the results, so these stay as they are.
constexpr std::pair<std::u16string_view, std::u16string_view> kAbbreviations[] = {
    {u"Shape - Step sequencer - ", u"Step "},
    {u"Shape - Step sequencer", u"Step sequencer"},
    {u"Shape - Transformations - ", u"Shape "},
    {u"Shape - Shape harmonics", u"Shape harmonics"},
    {u"Envelope - ", u"Env "},
    {u"Follower - Bandpass", u"Foll Bandpass"},
    {u"Pitch - Auto-tune", u"Auto-tune"},
    {u"MultiParameter ", u"Multi "},
    {u"Parameter ", u"Param "},
    {u"MIDI controllers - ", u""},
    {u"MIDI note controllers - Note controller", u"Note ctrl"},
    {u" - ", u" "},
};

// The table's order matters: " - " comes last because it would break up the longer phrases, and
// "MultiParameter " precedes "Parameter ", which it contains. No replacement may contain its own
// phrase, or the inner loop would not end.
std::u16string Abbreviate(std::u16string id, size_t length) {
    for (const auto& [words, brief] : kAbbreviations)
        for (size_t at; (at = id.find(words)) != id.npos;) id.replace(at, words.size(), brief);
    return id.substr(0, length);
}

/// The end of the ID, behind as many of its first words as fit.
std::u16string DropMiddle(const std::u16string& id, size_t length) {
    constexpr std::u16string_view kDash = u" - ";
    // "Filter - Band 1 - Gain" becomes "Filter Gain" for a length of 11, and "Gain" for a length
    // of 8.
    const size_t dash = id.rfind(kDash);
    if (dash == id.npos) return id.substr(0, length);
    // The blank at the end lets the loop below remove the last word too; the name alone never
    // exceeds the length, so the loop ends.
    std::u16string front = id.substr(0, id.find(kDash)) + u' ';
    const std::u16string name = id.substr(dash + kDash.size(), length);
    while (front.size() + name.size() > length) front.erase(0, front.find(u' ') + 1);
    return front + name;
}

}  // namespace

RArray<RString> MakeShortParameterNames(const RAudioPlugin& plugin, int length) {
    std::vector<std::u16string> ids;
    std::map<std::u16string, int> cutAlike, abbreviatedAlike;
    for (int i = 0; i < plugin.GetParameterCount(); i++) {
        const std::u16string& id = ids.emplace_back(plugin.GetParameterID(i).ToWide());
        cutAlike[id.substr(0, length)]++;
        abbreviatedAlike[Abbreviate(id, length)]++;
    }
    RArray<RString> names;
    for (const std::u16string& id : ids) {
        std::u16string name = id.substr(0, length);
        if (cutAlike[name] > 1) {
            name = Abbreviate(id, length);
            if (abbreviatedAlike[name] > 1) name = DropMiddle(id, length);
        }
        names.Append(RString::FromWide(name));
    }
    return names;
}
