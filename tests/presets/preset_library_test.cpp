/*
 * Runs the preset library against real files in a folder that belongs to the test. Two managers
 * called "Knob" open the same library, so one can change the file behind the other's back, as a
 * second instance would. The settings of a Knob are one number, which goes into the file when a
 * preset is added or replaced and comes back when it is loaded, so the number tells which preset
 * was reached. Most tests change the library through a manager or its library object, then read
 * the file anew. The last ones cover merging and random mixtures.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <fstream>
#include <set>
#include <thread>

#include "presets/preset_batch.h"
#include "presets/preset_manager.h"
#include "presets/preset_merge.h"
#include "streams/memory_stream.h"
#include "temp_folder.h"

namespace {

/// An object with one setting.
struct Knob : RPresetTarget {
    void StorePreset(RXmlItem& preset) override {
        // The number also goes into a nested item, together with a preset index there, so the
        // tests cover settings that are more than one level deep.
        preset.SetAttribute("value", value);
        preset.GetOrAddSubItem("Deep").SetAttribute("value", value);
        preset.GetOrAddSubItem("Deep").SetAttribute("CurrentPresetIndex", value);
    }
    bool LoadPreset(RXmlItem preset) override {
        // The value is taken over before it is compared with `refused`, so a load that reports
        // failure has still changed the knob.
        value = static_cast<int>(preset.GetRequiredAttribute("value").ToInteger());
        current = preset.GetOrAddSubItem("Deep").GetAttribute("CurrentPresetIndex");
        return value != refused;
    }
    // The tests store no negative numbers in a knob, so -1 refuses nothing until a test sets it.
    int value = 0, refused = -1;
    RString current;  // preset of a part that has its own
};

/// The user's data lies in a folder of the test's own.
struct Presets : testing::Test {
    // Members are built before this body runs, so both managers exist before the variable is set.
    // The tests therefore rely on the data folder being looked up later, when a library is used.
    // The 1 replaces the value that the preceding test left.
    Presets() { setenv("XDG_DATA_HOME", home.Path().c_str(), 1); }
    std::string PathOf(const RPresetManager& manager) { return manager.GetLibrary().GetPath().ToUTF8(); }
    TempFolder home;
    Knob knob, otherKnob;
    // Both have the same name and so the same file, but separate knobs and separate current
    // presets.
    RPresetManager manager{"Knob", knob}, other{"Knob", otherKnob};
};

// A file that can't be opened gives an empty string, not an error.
std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

RString Names(const RPresetManager& manager) {
    // The collected pointers lead into this tree, so it has to stay alive while the names are
    // gathered.
    RXmlItem root = manager.GetLibrary().Read();
    RString names;
    for (const RXmlItem* preset : CollectPresets(root)) names += preset->GetAttribute("name") + " ";
    return names;
}

}  // namespace

TEST_F(Presets, TwoInstancesSeeEachOthersChanges) {
    knob.value = 1;
    manager.AddPreset("one");
    otherKnob.value = 2;
    other.AddPreset("two");
    const RPresetLibrary library = manager.GetLibrary(), otherLibrary = other.GetLibrary();
    library.AddFolder({}, "Bass");
    otherLibrary.AddFolder({{0, "Bass"}}, "Deep");
    otherKnob.value = 3;
    other.AddPreset("three", {{0, "Bass"}, {0, "Deep"}});
    EXPECT_EQ(Names(manager), "one two three ");
    // The index counts through the folders as well: "three" lies two folders deep and is the third
    // of the whole library.
    EXPECT_EQ(other.currentPreset.Get().index, 2);

    library.RenameFolder({{0, "Bass"}}, "Low");
    // There is still a folder at index 0, but its name is "Low" now. The name has to match too, or
    // the wrong folder would be deleted.
    EXPECT_THROW(otherLibrary.DeleteFolder({{0, "Bass"}}), RException) << "that folder is gone";
    // This manager still stands on "one", index 0, so a step back goes round to the last preset,
    // "three".
    EXPECT_TRUE(manager.LoadAdjacentPreset(-1));
    EXPECT_EQ(knob.value, 3);

    // Another instance deletes the first preset; what the window knew as number 1 is found by its name.
    otherLibrary.DeletePreset({}, {0, "one"});
    RXmlItem settings;
    knob.value = 20;
    knob.StorePreset(settings);
    library.ReplacePreset({}, {1, "two"}, settings);
    EXPECT_TRUE(other.LoadPresetAt(0));
    EXPECT_EQ(otherKnob.value, 20);
    // Index 0 is taken by "two" now. The call has to fail rather than delete whatever moved into
    // that place.
    EXPECT_THROW(library.DeletePreset({}, {0, "one"}), RException);
    // What lies inside goes with the folder, here "Deep" and the preset "three".
    library.DeleteFolder({{0, "Low"}});
    EXPECT_EQ(Names(other), "two ");
}

TEST_F(Presets, TheCurrentPresetStaysCurrentWhateverHappensAroundIt) {
    const RPresetLibrary library = other.GetLibrary();
    const RPresetFolder top, bass{{0, "Bass"}};
    // A place is an index within its folder and a name. The two leads share their name, so the
    // index has to tell them apart.
    const RPresetPlace alpha{0, "Alpha"}, beta{1, "Beta"}, lead{0, "Lead"}, otherLead{1, "Lead"};
    const struct {
        bool isBeta;  // or else the other lead
        std::function<void()> change;
        int value;  // of the preset that is current afterwards; -1 for none
    } cases[] = {
        {true, [&] { library.DeletePreset(top, alpha); }, 1},
        {true, [&] { other.AddPreset("New"); }, 1},
        {true, [&] { library.DeletePreset(top, beta); }, -1},
        {true, [&] { other.ReplacePreset(top, beta); }, 9},
        {false, [&] { library.DeletePreset(bass, lead); }, 4},
        {false, [&] { library.DeletePreset(bass, otherLead); }, -1},
    };
    for (const auto& c : cases) {
        // Importing an empty item replaces all that the library holds, so each case begins with
        // nothing.
        library.ImportFolder({}, RXmlItem());
        library.AddFolder({}, "Bass");
        knob.value = 0;
        for (const char* name : {"Alpha", "Beta", "Gamma"}) manager.AddPreset(RString(name)), knob.value++;
        // The values are Alpha 0, Beta 1, Gamma 2 and the two leads 3 and 4. The preset added last
        // is the current one, so without the load of Beta below it is the second lead, 4.
        for (; knob.value < 5; knob.value++) manager.AddPreset("Lead", bass);
        if (c.isBeta) manager.LoadPreset(top, beta);
        // Only the case that replaces Beta with the other knob's settings can bring a 9 into the
        // preset that is current.
        otherKnob.value = 9;
        c.change();

        const RXmlItem root = library.Read();
        const RArray<RXmlItem*> presets = CollectPresets(root);
        const int index = manager.FindCurrentPreset(presets);
        // The value is compared and not the index, since deleting a neighbour may move the index
        // while the preset stays current. A negative index must not reach the array.
        EXPECT_EQ(index < 0 ? -1 : ExpandPreset(*presets[index]).GetAttribute("value").ToInteger(), c.value);
    }
}

TEST_F(Presets, ACheckSumIsTheSameForEverSinceSongsHoldIt) {
    RXmlItem root("any");
    RXmlItem& preset = root.AddSubItem("preset");
    // A letter beyond ASCII, a fraction, a nested item and text with a markup character all go
    // into the sum. A change in how one of them is written would alter it, and songs stored before
    // would no longer find their preset.
    preset.SetAttribute("name", RString::FromUTF8("B\u00E4sse"));
    preset.SetAttribute("value", 0.5);
    preset.AddSubItem("Deep").SetText("1 < 2");
    constexpr uint32_t kSum = 321318317;
    const auto sum = [&] { return MarkPreset(CollectPresets(root), 0).checkSum; };
    EXPECT_EQ(sum(), kSum);
    // These two attributes may change without making it a different preset, so they have to stay
    // out of the sum.
    for (const char* key : {"ExchangeIndex", "CurrentPresetIndex"}) preset.SetAttribute(key, 7);
    EXPECT_EQ(sum(), kSum);
    // Compacting changes how the one preset is stored, not what it means, so the sum has to come
    // out the same.
    EXPECT_EQ(CompactPresets(root), 1);
    EXPECT_EQ(sum(), kSum);
}

TEST_F(Presets, ASongTakesNoLaterPresetOfTheSameNameForItsOwn) {
    RXmlItem song;
    const auto find = [&] {
        // The same method writes to the song or reads from it, depending on the context that it is
        // given.
        other.StoreCurrentPresetIndex(RXmlContext::Load(song));
        const RXmlItem root = manager.GetLibrary().Read();
        return other.FindCurrentPreset(CollectPresets(root));
    };
    for (const int value : {1, 2}) {
        knob.value = value;
        // In the second round the preset with value 1 is gone and one with value 2 bears its name
        // at the same index. The song still describes the first, so neither index nor name may be
        // enough for a match.
        manager.GetLibrary().ImportFolder({}, RXmlItem());
        manager.AddPreset("Preset 1");
        if (value == 1) manager.StoreCurrentPresetIndex(RXmlContext::Store(song));
        EXPECT_EQ(find(), value == 1 ? 0 : -1);
    }
}

TEST_F(Presets, AReplacedPresetKeepsItsNameOnly) {
    RXmlItem preset("preset"), settings;
    preset.SetAttribute("name", "Curve");
    preset.SetAttribute("SnapToGridX", 1);  // stored only when it is on
    settings.SetAttribute("value", 2);
    // The new settings say nothing of the snap to the grid, so it has to go. Merging the
    // attributes would leave it on, and the count below would be 3.
    ReplacePresetSettings(preset, settings);
    EXPECT_EQ(preset.GetAttribute("name"), "Curve");
    EXPECT_EQ(preset.GetAttribute("value"), "2");
    EXPECT_EQ(preset.GetAttributes().Count(), 2);
}

TEST_F(Presets, ManyWritersLoseNothing) {
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; t++)
        threads.emplace_back([t] {
            // Each thread has a knob and a manager of its own, so the file is all they share. The
            // names run from 0 to 39; if two threads read the same state and both wrote it back,
            // one addition would be lost and the count would fall short of 40.
            Knob knob;
            RPresetManager manager("Knob", knob);
            for (int i = 0; i < 10; i++) manager.AddPreset(RString::FromInteger(t * 10 + i));
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(manager.GetPresetNames().Count(), 40);
}

TEST_F(Presets, ALockFileOfAnotherUserStopsNobody) {
    // Root may write any file, so a folder stands for one that can only be read.
    std::filesystem::create_directories(PathOf(manager) + ".lock");
    // The lock can't be opened as a file here, and the preset has to be stored nevertheless.
    manager.AddPreset("one");
    EXPECT_EQ(Names(manager), "one ");
}

TEST_F(Presets, AFullDiskLeavesTheOldFile) {
    manager.AddPreset("one");
    const std::string path = PathOf(manager), before = ReadFile(path);
    // The limit on file sizes holds for the whole process, so it is set in a child and the test
    // program itself stays without it.
    const pid_t child = fork();
    if (child == 0) {
        // By default this signal ends the process. Once it is ignored, the write that goes beyond
        // the limit returns an error, which the library can report.
        signal(SIGXFSZ, SIG_IGN);
        const rlimit small{100, 100};  // no file may grow beyond this
        setrlimit(RLIMIT_FSIZE, &small);
        bool failed = false;
        try {
            manager.AddPreset("two");
        } catch (const RException&) {
            failed = true;
        }
        // Leaves without running destructors or the rest of the test program, since the child's
        // objects are copies of the parent's and the folder is still needed there.
        _exit(failed ? 0 : 1);
    }
    // Begins as a failure, so a wait that doesn't work can't pass for success.
    int status = 1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0) << "the failure was not reported";
    EXPECT_EQ(ReadFile(path), before);
}

TEST_F(Presets, AKilledProcessLeavesAWholeFile) {
    int known = 0;
    // The pauses grow by 3 ms a round, so the kill hits the writer at different moments. All 100
    // rounds would take 3 * 5050 = 15150 ms of waiting, but 20 presets end the loop earlier.
    for (int wait = 1; wait <= 100 && known < 20; wait++) {
        const pid_t child = fork();
        if (child == 0)
            for (;;) manager.AddPreset("again");
        std::this_thread::sleep_for(std::chrono::milliseconds(wait * 3));
        kill(child, SIGKILL);
        // The child has to be gone before the file is read, or it could still add to it.
        waitpid(child, nullptr, 0);
        // The number of presets may not fall, as it would if a half-written file replaced a whole
        // one. The next child goes on from what the dead one left, so nothing left behind may
        // block it.
        const int count = CollectPresets(manager.GetLibrary().Read()).Count();
        EXPECT_GE(count, known);
        known = count;
    }
    EXPECT_GE(known, 20);
}

TEST_F(Presets, ADamagedFileIsPutAside) {
    manager.AddPreset("one");
    const std::string path = PathOf(manager), damaged = "<Knobpresets><preset name=\"o\" <<<";
    // The stream is a temporary and closes at the end of the statement, so the text is in the file
    // before anything reads it.
    std::ofstream(path) << damaged;
    // Nothing can be read from this text, so the library counts as empty and there is no preset to
    // step to.
    EXPECT_FALSE(manager.LoadAdjacentPreset(1));
    EXPECT_EQ(ReadFile(path), damaged) << "reading changes nothing";
    // The first change sets the unreadable file aside under another name and begins a new one, so
    // "one" is gone from the library.
    manager.AddPreset("two");
    EXPECT_EQ(Names(manager), "two ");
    EXPECT_EQ(ReadFile(path + ".damaged"), damaged);
}

TEST_F(Presets, AFileThatEndsEarlyIsCopiedAside) {
    const std::string path = PathOf(manager), cut = "<Knobpresets><preset name=\"one\" value=\"1\"><Deep>";
    manager.AddPreset("old");
    std::ofstream(path) << cut;
    // The file on disk holds "one" now and no "old". The call that fails must not write the part
    // that could be read over the cut file.
    EXPECT_THROW(manager.GetLibrary().DeletePreset({}, {0, "old"}), RException);
    EXPECT_EQ(ReadFile(path), cut);
    manager.AddPreset("two");
    EXPECT_EQ(Names(manager), "one two ") << "what could be read stays";
    EXPECT_EQ(ReadFile(path + ".damaged"), cut);
}

TEST_F(Presets, AStaleListMistakesNoPresetOrFolderForItsNamesake) {
    const RPresetLibrary library = manager.GetLibrary();
    for (knob.value = 0; knob.value < 2; knob.value++) {
        manager.AddPreset("Lead");
        library.AddFolder({}, "Bass");
        // Afterwards there are two presets "Lead" and two folders "Bass", with "0" in the first
        // folder and "1" in the second.
        manager.AddPreset(RString::FromInteger(knob.value), {{knob.value, "Bass"}});
    }
    const RXmlItem listed = library.Read();
    const RPresetPlace preset = GetPresetPlace(*CollectPresets(listed)[0], 0);
    const RPresetFolder folder = BuildPresetFolderTree(listed).children[0].folder;
    library.DeletePreset({}, preset);
    library.DeleteFolder(folder);
    // The second lead and the second folder have moved to index 0, so index and name fit again. A
    // place taken from a list has to carry more than these two, or the repeated call would delete
    // the namesake.
    EXPECT_THROW(library.DeletePreset({}, preset), RException);
    EXPECT_THROW(library.DeleteFolder(folder), RException);
    EXPECT_EQ(Names(manager), "Lead 1 ");
}

TEST_F(Presets, StepsRoundAndRefusesWhatIsNotThere) {
    EXPECT_FALSE(manager.LoadAdjacentPreset(1));
    for (int i = 0; i < 3; i++) {
        knob.value = i;
        manager.AddPreset(RString::FromInteger(i));
    }
    struct Step {
        int current, delta, loaded;
    };
    // With three presets, a step back from 0 goes round to 2. Position 7 lies past the end, and a
    // step on from there loads the last one. A very long step back ends at the first, where a
    // remainder by 3 would give 2.
    for (const Step& step : {Step{0, -1, 2}, Step{0, 1, 1}, Step{7, 1, 2}, Step{0, -1000, 0}}) {
        manager.currentPreset.Set({step.current});
        EXPECT_TRUE(manager.LoadAdjacentPreset(step.delta));
        EXPECT_EQ(knob.value, step.loaded);
    }
    EXPECT_FALSE(manager.LoadPresetAt(3));
    EXPECT_FALSE(manager.LoadPresetAt(-1));
    // Position 9 has no entry in a list of three names, so there is nothing to store into.
    manager.currentPreset.Set({9});
    EXPECT_FALSE(manager.StoreCurrentPreset(manager.GetPresetNames()));
}

TEST_F(Presets, StepsFromADeletedPresetToItsNeighbours) {
    const RPresetLibrary library = manager.GetLibrary();
    // Replaces the whole library by presets whose name and value are the same number, in the given
    // order.
    const auto fill = [&](const std::vector<int>& values) {
        RXmlItem root;
        for (int value : values) {
            RXmlItem& preset = root.AddSubItem("preset");
            preset.SetAttribute("name", value);
            preset.SetAttribute("value", value);
        }
        library.ImportFolder({}, std::move(root));
    };
    // Preset 5 is the current one and missing from each list. If nothing is left before or after
    // it, the step goes round: with 6 to 9 left, the previous one is 9. In the reversed list its
    // place is right behind 4, its former predecessor, so the next one is 3.
    const struct {
        std::vector<int> left;
        int previous, next;
    } cases[] = {
        {{0, 1, 2, 3, 4, 6, 7, 8, 9}, 4, 6},
        {{1, 2, 3, 8, 9}, 3, 8},  // several were deleted
        {{6, 7, 8, 9}, 9, 6},
        {{0, 1, 2, 3, 4}, 4, 0},
        {{9, 8, 7, 6, 4, 3, 2, 1, 0}, 4, 3},  // sorted anew
    };
    for (const auto& c : cases)
        for (const bool wasShown : {false, true})
            for (const int delta : {-1, 1}) {
                fill({0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
                manager.LoadPresetAt(5);
                fill(c.left);
                const RXmlItem root = library.Read();
                // Looking for the current preset, as a window would do to show it, finds nothing
                // here. It must not spoil what the manager remembers for the step that follows.
                EXPECT_EQ(wasShown ? manager.FindCurrentPreset(CollectPresets(root)) : -1, -1);
                EXPECT_TRUE(manager.LoadAdjacentPreset(delta));
                EXPECT_EQ(knob.value, delta < 0 ? c.previous : c.next);
            }

    fill({0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
    manager.LoadPresetAt(5);
    RXmlItem song;
    manager.StoreCurrentPresetIndex(RXmlContext::Store(song));
    fill({0, 1, 2, 3, 4, 6, 7, 8, 9});
    for (const auto& [delta, value] : {std::pair{-1, 4}, {1, 6}}) {
        // A step moves the current preset, so the song is read again for each direction. The other
        // manager never loaded 5 itself, so the song has to hold enough to find the neighbours.
        other.StoreCurrentPresetIndex(RXmlContext::Load(song));
        other.LoadAdjacentPreset(delta);
        EXPECT_EQ(otherKnob.value, value) << "in a song that was opened later";
    }
}

TEST_F(Presets, StepsOnFromAPresetThatWasReplacedAfterTheSongWasStored) {
    // The place is read anew for each use, since one from before the replacement would describe
    // settings that are gone.
    const auto placeOfSecond = [&] {
        const RXmlItem root = manager.GetLibrary().Read();
        return GetPresetPlace(*CollectPresets(root)[1], 1);
    };
    for (knob.value = 0; knob.value < 4; knob.value++) manager.AddPreset("Preset");
    manager.LoadPresetAt(1);
    RXmlItem song;
    manager.StoreCurrentPresetIndex(RXmlContext::Store(song));
    knob.value = 9;
    manager.ReplacePreset({}, placeOfSecond());
    // The song describes the second preset with value 1, but 9 stands there now. The steps have to
    // go from that position, to 0 and to 2, although all four names are alike.
    for (const auto& [delta, value] : {std::pair{-1, 0}, {1, 2}}) {
        other.StoreCurrentPresetIndex(RXmlContext::Load(song));
        other.LoadAdjacentPreset(delta);
        EXPECT_EQ(otherKnob.value, value);
    }

    other.StoreCurrentPresetIndex(RXmlContext::Load(song));
    manager.LoadPresetAt(1);
    manager.GetLibrary().DeletePreset({}, placeOfSecond());
    // The values left are 0, 2 and 3. If the namesake that moved up to index 1 were taken for the
    // current preset, the step would skip it and load 3.
    for (RPresetManager* each : {&manager, &other}) each->LoadAdjacentPreset(1);
    for (const Knob& each : {knob, otherKnob})
        EXPECT_EQ(each.value, 2) << "it has the name of the one that was deleted";
}

TEST_F(Presets, ABatchStopsAtAPresetThatWillNotLoad) {
    for (int i = 0; i < 3; i++) {
        knob.value = i;
        manager.AddPreset(RString::FromInteger(i));
    }
    knob.refused = 1;
    // The first preset is loaded as 0 and stored as 10. The second refuses to load, which ends the
    // batch, so one is counted and the third is not touched.
    EXPECT_EQ(ProcessAllPresets(manager, [&](int, int) { return knob.value += 10, true; }), 1);
    knob.refused = -1;
    RXmlItem song;
    manager.StoreCurrentPresetIndex(RXmlContext::Store(song));
    other.StoreCurrentPresetIndex(RXmlContext::Load(song));
    const RXmlItem root = manager.GetLibrary().Read();
    EXPECT_EQ(other.FindCurrentPreset(CollectPresets(root)), 0) << "the last one that was stored";
    for (int i : {0, 1, 2}) {
        manager.LoadPresetAt(i);
        EXPECT_EQ(knob.value, i == 0 ? 10 : i);
    }

    // Another instance deletes a preset, and a different one takes its place.
    EXPECT_EQ(ProcessAllPresets(manager,
                                [&](int, int) {
                                    // The preset vanishes between being loaded and being stored.
                                    // Storing by index alone would write its settings over "1",
                                    // which has moved to index 0.
                                    other.GetLibrary().DeletePreset({}, {0, "0"});
                                    return true;
                                }),
              0);
    EXPECT_TRUE(manager.LoadPresetAt(0));
    EXPECT_EQ(knob.value, 1);
}

TEST_F(Presets, ExportsAndImportsAFolder) {
    const RPresetLibrary library = manager.GetLibrary();
    library.ExportFolder({}, RString::FromUTF8(home / "empty.rpresets"));  // before there is any file
    library.ImportFolder({}, library.ReadExportedFolder(RString::FromUTF8(home / "empty.rpresets")));
    library.AddFolder({}, "Bass");
    library.AddFolder({}, "Lead");
    manager.AddPreset("low", {{0, "Bass"}});
    manager.AddPreset("high", {{1, "Lead"}});
    const RString file = RString::FromUTF8(home / "bass.rpresets");
    library.ExportFolder({{0, "Bass"}}, file);
    // An import replaces what the folder held, so "high" is gone and "low" is there twice. The
    // folder keeps its own name, although the file says "Bass".
    library.ImportFolder({{1, "Lead"}}, library.ReadExportedFolder(file));
    EXPECT_EQ(Names(manager), "low low ");
    EXPECT_EQ(library.Read().GetSubItems()[1]->GetAttribute("Name"), "Lead");

    const RPresetLibrary filters = RPresetManager("Filter", knob).GetLibrary();
    filters.AddFolder({}, "Bass");
    filters.ExportFolder({{0, "Bass"}}, RString::FromUTF8(home / "filters.rpresets"));
    const std::string whole = ReadFile(home / "bass.rpresets");
    // These are input without usable presets, a file cut off inside its first preset, and files of
    // another kind. An import takes all or nothing, unlike the library's own file, from which the
    // readable part is kept.
    for (const std::string& bad :
         {std::string("<Directory><Directory/></Directory>"), std::string(), std::string(4096, '\0'),
          whole.substr(0, whole.find("</preset>")), std::string("<Filterpresets/>"),
          std::string("<svg><preset name=\"a\"/></svg>"), ReadFile(home / "filters.rpresets")}) {
        std::ofstream(home / "bad.rpresets") << bad;
        EXPECT_THROW(
            library.ImportFolder({}, library.ReadExportedFolder(RString::FromUTF8(home / "bad.rpresets"))),
            RException);
        EXPECT_EQ(Names(manager), "low low ");
    }
    // Folders that were exported earlier do not tell their kind, and some libraries tell it twice.
    for (const std::string& element :
         {std::string("Directory"), library.Read().GetName().ToUTF8() + "presets"}) {
        std::ofstream(home / "old.rpresets")
            << "<" << element << " Name=\"Bass\"><preset name=\"" << element << "\"/></" << element << ">";
        // The preset in the file bears the name of the element, so the check below tells this
        // round's import from the one before.
        library.ImportFolder({{1, "Lead"}},
                             library.ReadExportedFolder(RString::FromUTF8(home / "old.rpresets")));
        EXPECT_EQ(Names(manager).ToUTF8(), "low " + element + " ");
    }
}

TEST_F(Presets, ATreeShowsTheFolders) {
    const RPresetLibrary library = manager.GetLibrary();
    manager.AddPreset("one");
    for (const char* name : {"Bass", "Lead", "Bass"}) library.AddFolder({}, name);
    library.AddFolder({{2, "Bass"}}, "Deep");
    // The tree points into this item, so the item has to outlive it.
    const RXmlItem root = library.Read();
    const RPresetFolderTree tree = BuildPresetFolderTree(root);
    EXPECT_EQ(tree.item, &root);
    ASSERT_EQ(tree.children.size(), 3u);
    EXPECT_EQ(tree.children[1].item->GetAttribute("Name"), "Lead");
    ASSERT_EQ(tree.children[2].children.size(), 1u);

    // A folder's index counts folders only, so the second "Bass" is number 2. Among all sub-items
    // it is number 3, since the preset "one" stands before it.
    library.RenameFolder(tree.children[2].children[0].folder, "Low");
    EXPECT_EQ(library.Read().GetSubItems()[3]->GetSubItems()[0]->GetAttribute("Name"), "Low");
}

TEST_F(Presets, BringsOldPresetsAlong) {
    const std::string old = home / "Knobpresets.xml";
    std::ofstream(old) << R"(<x><preset name="Lead" value="5"/></x>)";
    EXPECT_TRUE(manager.LoadPresetAt(0)) << "the file is moved";
    EXPECT_EQ(knob.value, 5);
    // An earlier version that is still in use writes the file again and again.
    for (const char* kept : {".merged", ".merged2"}) {
        // "lead" differs from "Lead" in case only and is left out, although its value is another.
        // "New" is added.
        std::ofstream(old) << R"(<x><preset name="lead" value="6"/><preset name="New" value="7"/></x>)";
        EXPECT_EQ(Names(manager), "Lead New ");
        EXPECT_TRUE(std::filesystem::exists(old + kept)) << "one preset of it stands nowhere else";
        // The old file was renamed when it was merged, so reading the library again can't bring
        // this preset back. In the second round the file is written anew, and "New" returns once
        // more.
        manager.GetLibrary().DeletePreset({}, {1, "New"});
        EXPECT_EQ(Names(manager), "Lead ") << "deleted presets stay away";
    }
}

TEST_F(Presets, ChanceReachesEveryPreset) {
    EXPECT_FALSE(manager.LoadRandomPreset());
    manager.GetLibrary().AddFolder({}, "Bass");
    // Preset 0 lies at the top and the other two in the folder. Those at the top are counted
    // first, although the folder was added earlier, so index and value agree below.
    for (knob.value = 0; knob.value < 3; knob.value++)
        manager.AddPreset(RString::FromInteger(knob.value),
                          knob.value ? RPresetFolder{{0, "Bass"}} : RPresetFolder{});
    std::set<int> loaded;
    // If the draws are even and independent, the chance that 60 of them miss one of three presets
    // is about 3 * (2/3)^60, less than one in a billion.
    for (int i = 0; i < 60; i++) {
        EXPECT_TRUE(manager.LoadRandomPreset());
        EXPECT_EQ(manager.currentPreset.Get().index, knob.value);
        loaded.insert(knob.value);
    }
    EXPECT_EQ(loaded.size(), 3u);
}

TEST(PresetMerge, GoesIntoFoldersThatAreThere) {
    const auto parse = [](std::string_view text) {
        RMemoryStream stream(text.data(), static_cast<int>(text.size()));
        RXmlItem root;
        root.LoadFromStream(stream);
        return root;
    };
    RXmlItem target = parse(R"(<x><Directory Name="Bass"><preset name="Old"/></Directory></x>)");
    const RXmlItem source = parse(R"(<x><Directory Name="BASS"><preset name="OLD"/><preset name="New"/>
        <Directory Name="Deep"><preset name="Old" ExchangeIndex="1"/></Directory></Directory></x>)");
    // "BASS" is taken for "Bass", where "OLD" is there already and is skipped. "Deep" is new, so
    // the "Old" in it counts as added. The 7 marks the added presets and replaces the 1 that one
    // of them had.
    const RPresetMerge merged = MergePresetTrees(target, source, 7);
    EXPECT_TRUE(merged.added == 2 && merged.skipped == 1);
    RString found;
    for (const RXmlItem* preset : CollectPresets(*target.FindSubItem("Directory")))
        found += preset->GetAttribute("name") + preset->GetAttribute("ExchangeIndex") + " ";
    EXPECT_EQ(found, "Old New7 Old7 ");
}

TEST_F(Presets, RandomSettingsComeFromTheChosenFolder) {
    const RPresetLibrary library = manager.GetLibrary();
    library.AddFolder({}, "randomizer");
    for (int i = 0; i < 6; i++) {
        // The three at the top have 100, far from the 3, 4 and 5 in the folder, so a preset from
        // outside would be likely to push the mixture out of the range checked below.
        knob.value = i < 3 ? 100 : i;
        manager.AddPreset(RString::FromInteger(i),
                          i < 3 ? RPresetFolder{} : RPresetFolder{{0, "randomizer"}});
    }
    for (int i = 0; i < 20; i++) {
        // Zero lies outside the expected range, so a call that changes nothing fails the test.
        knob.value = 0;
        manager.Randomize();
        EXPECT_GE(knob.value, 3);
        EXPECT_LT(knob.value, 6);
        EXPECT_EQ(knob.current, "-1") << "a mixture is none of them";
    }
}
