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
    EXPECT_TRUE(others.manager.LoadPresetAt(1));
    EXPECT_EQ(second.settings.shape, 0.5);
    RXmlItem song;
    second.Store(song);
    EXPECT_EQ(song.GetAttribute("CurrentPresetIndex"), "1");
}

}  // namespace
