/*
 * Checks how a parameter is found by a name that may differ in case, word order or brackets from
 * the current one. The exact search reports -1 when it finds nothing, while the tolerant one falls
 * back to index 0 and gives the name it settled on. Both need the map to be rebuilt after records
 * are added.
 */
#include <gtest/gtest.h>

#include <list>
#include <thread>

#include "test_plugin.h"

namespace {

TEST(ParameterLookup, FindsNamesOfOlderVersions) {
    RAudioPlugin plugin;
    // Elements of a list do not move when more are appended, so references handed out earlier stay
    // valid.
    std::list<RPluginParameterInfo> records;
    for (const char* name : {"Dry/wet", "Band 1 Gain", "Band 2 Gain", "LFO - Shape - Shape",
                             "Filter 1 - Frequency", "Output level", "Frequency range of filter 2"}) {
        records.emplace_back().name = name;
        AddRecord(plugin, records.back());
    }
    plugin.RebuildAutomationMap();

    const struct {
        const char* wanted;
        int exact, index;
        const char* found;
    } kCases[] = {
        {"dry/WET", 0, 0, "-"},
        {"Gain", 1, 1, "-"},
        {"Gain (Band 2)", -1, 2, "Band 2 Gain"},
        {"Band Gain (2)", -1, 2, "Band 2 Gain"},
        {"LFO Shape", -1, 3, "LFO - Shape - Shape"},
        {"Frequency (Filter 1)", -1, 4, "Filter 1 - Frequency"},
        {"level", -1, 5, "Output level"},
        {"Unheard", -1, 0, "Dry/wet"},
        {"(level", -1, 5, "Output level"},
        {"(Output) level", -1, 5, "Output level"},
        {"", 0, 0, "-"},
    };
    for (const auto& row : kCases) {
        // An exact hit leaves this text untouched, which tells it apart from a tolerant match.
        RString found = "-";
        EXPECT_EQ(plugin.FindParameterByNameExact(row.wanted), row.exact) << row.wanted;
        EXPECT_EQ(plugin.FindParameterByName(row.wanted, &found), row.index) << row.wanted;
        EXPECT_EQ(found.ToUTF8(), row.found) << row.wanted;
    }
    std::string brackets = "level";
    while (brackets.size() < 50000) brackets += "()";
    // A few brackets around "level" still lead to index 5; past the length limit the search gives
    // up and returns 0.
    EXPECT_EQ(plugin.FindParameterByName(RString::FromUTF8(brackets)), 0) << "no name is that long";
    for (int i = 0; i < 300; i++) {
        plugin.RebuildAutomationMap();  // the next search sorts the names anew
        std::atomic<bool> started = false;
        std::thread other([&] {
            started = true;
            EXPECT_EQ(plugin.FindParameterByName("LFO Shape"), 3);
        });
        while (!started) std::this_thread::yield();
        EXPECT_EQ(plugin.FindParameterByName("Gain (Band 2)"), 2);
        other.join();
    }
    plugin.ClearAutomationAdapters();
    EXPECT_EQ(plugin.FindParameterByNameExact("Gain"), -1);
    // 0 comes back even with no parameters, so it does not prove that one was found.
    EXPECT_EQ(plugin.FindParameterByName("Gain"), 0);
}

}  // namespace
