/*
 * Checks presets for parts of the settings and how a song finds its current preset again once the
 * stored ones have changed. Instances made within a test share one user's folder, so a preset
 * added through one is found by another. The later tests gather three managers in a struct, write
 * the names of their current presets as one string and compare saved songs as text.
 */
#include "effect/settings/settings_presets.h"

#include "shell_fixture.h"

namespace {

using SettingsPresets = ShellTest;

TEST_F(SettingsPresets, RandomGroupsComeFromTheStoredOnes) {
    const auto plugin = Create();
    RPresetManagerPluginGroup presets("Group", plugin->GetEffect(), 0);
    for (double position : {0.25, 0.5}) {
        plugin->SetParameter(0, position, false);
        presets.manager.AddPreset("any");
    }
    for (int i = 0; i < 10; i++) {
        // Starts above both stored positions, so a draw that left the parameter alone would show
        // as 1. Whatever is mixed from 0.25 and 0.5 stays at or below 0.5.
        plugin->SetParameter(0, 1, false);
        presets.RandomizePreset();
        EXPECT_LE(plugin->GetParameter(0), 0.5);
    }
}

TEST_F(SettingsPresets, ShapesComeBack) {
    RSignalGenerator first, second;
    first.settings.shape = 0.5;
    RSignalGeneratorPresets presets(first), others(second);
    presets.manager.AddPreset("half");
    presets.manager.AddPreset("half again");
    // The second object loads what was added through the first, so both work on the same library.
    EXPECT_TRUE(others.manager.LoadPresetAt(1));
    EXPECT_EQ(second.settings.shape, 0.5);
    RXmlItem song;
    second.Store(song);
    EXPECT_EQ(song.GetAttribute("CurrentPresetIndex"), "1");
    others.RandomizePreset();
    EXPECT_EQ(others.manager.currentPreset.Get().index, 1) << "presets hold an index, which is not meant";
}

/// The managers whose current preset a song remembers; each one's presets hold those behind it.
struct Managers {
    explicit Managers(RAudioEffectPluginToAudioPluginAdapter& plugin)
        : shapes(plugin.modulation.modulators[1].shape),
          all{&plugin.GetPresets(), &plugin.modulation.modulators[1].presets, &shapes.manager} {}
    std::string GetCurrentNames() const {
        std::string names;
        for (RPresetManager* manager : all) {
            // The collected pointers lead into this item, so it has to live as long as they are
            // used.
            const RXmlItem root = manager->GetLibrary().Read();
            const RArray<RXmlItem*> presets = CollectPresets(root);
            const int index = manager->FindCurrentPreset(presets);
            // A negative index means that no preset was found. The space follows each name, the
            // last one too, hence the trailing space in the expected strings.
            names += (index < 0 ? "none" : presets[index]->GetAttribute("name").ToUTF8()) + " ";
        }
        return names;
    }
    RSignalGeneratorPresets shapes;
    // The last pointer leads to the manager inside this object's own shapes, so a copy would still
    // refer to the original.
    std::array<RPresetManager*, 3> all;
};

/// As songs were before they knew more than the index.
void MakeOlder(RXmlItem& item) {
    for (const char* key : {"CurrentPresetName", "CurrentPresetCheckSum"}) item.RemoveAttribute(key);
    // Modulators and generators store their current presets in nested items, so these have to be
    // stripped as well.
    for (RXmlItem& subItem : item.GetSubItems()) MakeOlder(subItem);
}

TEST_F(SettingsPresets, SongsAndSnapshotsFindTheirPresetOrNone) {
    const auto plugin = Create();
    const Managers managers(*plugin);
    for (RPresetManager* manager : managers.all) {
        for (const char* name : {"Alpha", "Beta", "Gamma", "Delta"}) manager->AddPreset(RString(name));
        manager->LoadPresetAt(1);
    }
    const RXmlItem song = Save(*plugin);
    EXPECT_EQ(Text(Save(*plugin)), Text(song));
    RXmlItem older = song;
    MakeOlder(older);

    const auto reopen = [](const RXmlItem& saved) {
        const auto reopened = Create();
        Load(*reopened, saved);
        // Compared before anything asks for the current preset, since a load and a save alone must
        // not alter the song.
        EXPECT_EQ(Text(Save(*reopened)), Text(saved));
        return Managers(*reopened).GetCurrentNames();
    };
    // Without Alpha, index 1 is Gamma, yet the stored name still leads to Beta. Without Beta too,
    // index 1 is Delta, but nothing matches, and none is better than a wrong preset.
    for (const auto& [deleted, current] :
         {std::pair{"Alpha", "Beta Beta Beta "}, {"Beta", "none none none "}}) {
        // Snapshot 0 is left before the deletion and entered again after it, so it has to find its
        // presets in a changed library.
        plugin->SwitchSnapshot(1);
        managers.GetCurrentNames();  // as a presets window does
        for (RPresetManager* manager : managers.all) manager->GetLibrary().DeletePreset({}, {0, deleted});
        plugin->SwitchSnapshot(0);
        EXPECT_EQ(managers.GetCurrentNames(), current);
        EXPECT_EQ(reopen(song), current);
    }
    // With just the index 1 to go by, the third of the names left, Gamma and Delta, cannot be told
    // from Beta, so the second in the list is taken.
    EXPECT_EQ(reopen(older), "Delta Delta Delta ");
    const auto reopened = Create();
    Load(*reopened, older);
    // The names are ignored; the call is there for the search it causes.
    Managers(*reopened).GetCurrentNames();
    EXPECT_EQ(Text(Save(*reopened)), Text(older)) << "looking for a preset changes no song";
}

}  // namespace
