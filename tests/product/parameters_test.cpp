/*
 * Compares the plug-in's parameter list with a stored one, and checks the default values,
 * shortened names and help texts that hosts see. The tests share nothing but the fixture, which
 * builds a new instance for each. They read through the host's interface, except for the help
 * texts, which come from the effect's own description.
 */
#include <fstream>
#include <set>
#include <sstream>

#include "effect/plugin_shell.h"
#include "plugin/parameters/short_names.h"
#include "product_fixture.h"

namespace {

using ParameterList = ProductTest;

/// What every host and every song relies on: a line "place <tab> name <tab> first value" for each parameter.
/// What comes later may only stand where it moves no line, or songs play other parameters than they recorded.
TEST_F(ParameterList, StaysAsStored) {
    std::ostringstream listing;
    for (int i = 0; i < plugin->GetParameterCount(); i++)
        listing << i << '\t' << plugin->GetParameterID(i).ToUTF8() << '\t'
                << plugin->GetParameterValueName(i).ToUTF8() << '\n';
    std::istringstream now(listing.str());
    std::ifstream stored(TEST_DATA "/parameters.txt");
    // A parameter added at the end fails too: the stored list has run out, so expected is empty.
    // The whole new list is written before the failure is reported.
    for (std::string line, expected; std::getline(now, line);) {
        std::getline(stored, expected);
        if (line == expected) continue;
        std::ofstream("build/parameters.txt") << listing.str();
        FAIL() << line << "\nwas\n" << expected << "\nThe new list is in build/parameters.txt.";
    }
    // The loop ends with the current list, so lines left in the stored one belong to parameters
    // that are gone.
    EXPECT_EQ(stored.peek(), EOF) << "parameters are missing";
}

TEST_F(ParameterList, TheHostGoesBackToTheValuesOfANewInstance) {
    // Taken before anything moves; afterwards the current values would no longer be those of a new
    // instance.
    std::vector<double> values;
    for (int i = 0; i < plugin->GetParameterCount(); i++) values.push_back(plugin->GetParameter(i));
    plugin->RandomizeParameters(1);
    for (int i = 0; i < plugin->GetParameterCount(); i++)
        EXPECT_DOUBLE_EQ(plugin->GetParameterDefaultValue(i), values[i])
            << plugin->GetParameterID(i).ToUTF8();
}

TEST_F(ParameterList, ShortNamesTellAllApart) {
    const RArray<RString> names = MakeShortParameterNames(*plugin, 24);
    std::set<std::string> seen;
    for (const RString& name : names) {
        EXPECT_LE(name.Length(), 24);
        // The insertion reports false for a name that is already in the set.
        EXPECT_TRUE(seen.insert(name.ToUTF8()).second) << name.ToUTF8();
    }
    // The first is merely cut: "Filter 1 - Frequency ran" has exactly 24 characters. The others
    // lose or shorten whole words instead.
    const std::pair<const char*, const char*> cases[] = {
        {"Filter 1 - Frequency range", "Filter 1 - Frequency ran"},
        {"LFO 2 - Shape - Step sequencer - Value 32", "LFO 2 Step Value 32"},
        {"MultiParameter 1 - Parameter 2 MaxValue", "Multi 1 Param 2 MaxValue"},
        {"MIDI note controllers - Note controller 12 MaxValue", "Note ctrl 12 MaxValue"},
        {"Follower Eq - Equalizer band 3 - Harmonics semitones 3", "Eq Harmonics semitones 3"},
    };
    for (const auto& [id, name] : cases) EXPECT_EQ(names[IndexOf(id)].ToUTF8(), name);
}

TEST_F(ParameterList, HelpTextsAreWhole) {
    for (const auto& parameter :
         static_cast<RSundrelAudioEffectPlugin&>(*plugin).GetEffect().description.parameters) {
        const std::string help = parameter.help.ToUTF8();
        for (const char* gap : {"  ", "<name> ", "{"}) EXPECT_EQ(help.find(gap), std::string::npos) << help;
    }
}

}  // namespace
