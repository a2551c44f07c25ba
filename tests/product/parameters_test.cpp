#include <fstream>
#include <sstream>

#include "effect/plugin_shell.h"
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
    for (std::string line, expected; std::getline(now, line);) {
        std::getline(stored, expected);
        if (line == expected) continue;
        std::ofstream("build/parameters.txt") << listing.str();
        FAIL() << line << "\nwas\n" << expected << "\nThe new list is in build/parameters.txt.";
    }
    EXPECT_EQ(stored.peek(), EOF) << "parameters are missing";
}

TEST_F(ParameterList, HelpTextsAreWhole) {
    for (const auto& parameter :
         static_cast<RSundrelAudioEffectPlugin&>(*plugin).GetEffect().description.parameters) {
        const std::string help = parameter.help.ToUTF8();
        for (const char* gap : {"  ", "<name> ", "{"}) EXPECT_EQ(help.find(gap), std::string::npos) << help;
    }
}

}  // namespace
