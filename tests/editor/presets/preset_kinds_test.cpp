#include "gui/controls/value_control.h"
#include "preset_fixture.h"

namespace {

struct PresetKinds : PresetUser<EditorFixture> {
    /// Kinds with pictures ask for no name.
    void Store(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Command("listbox", "add");
        if (FindOrNull(Top(), "Editor") && FindOrNull(Top(), "Ok")) Answer("Mine");
    }
    void Load(RControl& owner) {
        ClickCaption(owner, "presetbutton");
        Command("listbox", "load");
        Click("closebutton");
        Idle();
    }
};

}  // namespace

TEST_F(PresetKinds, ThoseOfThePluginReachHostAndControls) {
    Automate("Filter 1 - Frequency", 0.25);
    const std::string stored = TextOf("Filter 1 - Frequency");
    Store(Editor());
    Store(Find("Group4"));
    Automate("Filter 1 - Frequency", 0.75);

    const auto expectLoaded = [&](const char* parameter, const char* control) {
        EXPECT_EQ(TextOf(parameter), stored);
        EXPECT_EQ(Find<RControlValue>(control).GetValue()->GetText().ToUTF8(), stored);
        const std::vector<double> sent = host.ValuesOf(IndexOf(parameter));
        EXPECT_NEAR(sent.empty() ? -1 : sent.back(), 0.25, 1e-6) << parameter;
    };
    Load(Find("Group22"));  // both filters have the same presets, also while one is off
    expectLoaded("Filter 2 - Frequency", "F2");
    ClickCaption(Editor(), "presetnext");
    Idle();
    expectLoaded("Filter 1 - Frequency", "F1");
}
