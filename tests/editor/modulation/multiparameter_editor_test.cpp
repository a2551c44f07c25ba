/*
 * Tests multiparameters from the strip, in their windows and with banks, where one slider runs
 * through several stored sets of target values. Each test prepares the plug-in's data directly or
 * by clicks, then compares texts on screen, parameter values and the calls that reached the host.
 * Several replace the settings under an open window or prompt, by a snapshot, preset or state, to
 * see that nothing is written to the wrong place. The Banks class starts its tests with two
 * targets, four banks and an open window.
 */
#include "core/clipboard.h"
#include "gui/controls/color_box.h"
#include "gui/controls/edit.h"
#include "multiparameter_fixture.h"

namespace {

using MultiParameterStrip = MultiParameterFixture;

TEST_F(MultiParameterStrip, ASliderMovesItsOwnTargetsAndTellsTheHost) {
    AddTarget(all[0], kFrequency);
    AddTarget(all[1], kMix);
    const double frequency = Get(kFrequency);
    Enter(Find(StripButton(1), "value"), "25");
    EXPECT_DOUBLE_EQ(Get(kMix), 0.25);
    // The target of the first multiparameter must not follow the slider of the second.
    EXPECT_EQ(Get(kFrequency), frequency);
    // The host is told of the slider that was moved, under the slider's own name.
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 2")), std::vector{0.25});
    EXPECT_EQ(CountShownWindows(), 1);

    Automate("MultiParameter 2", 0.75);
    EXPECT_EQ(TextIn(StripButton(1), "value"), "75.0%");
}

TEST_F(MultiParameterStrip, ASwitchStaysLitAndATriggerComesBack) {
    AddTarget(first, kMix);
    first.switchTime.value = 0.01;
    Automate("MultiParameter 1", 0);
    auto& button = Find<RButton>(StripButton(0), "switch");
    EXPECT_FALSE(button.IsShown());

    first.mode = RMultiParameterMode::Trigger;
    Idle();
    EXPECT_FALSE(Find(StripButton(0), "value").IsShown());
    Click(button);
    EXPECT_FALSE(button.IsSwitched());
    // Shorter than the whole movement, so the trigger is caught on its way. The longer Play()
    // after it lets the value come back to 0.
    Play(Noise(256));
    EXPECT_GT(Get(kMix), 0.4);
    Play();
    EXPECT_EQ(Get(kMix), 0);

    first.mode = RMultiParameterMode::Switch;
    Click(button);
    Play();
    EXPECT_TRUE(button.IsSwitched());
    EXPECT_EQ(Get(kMix), 1);
    // Exactly two values: the positions in between during a glide are not sent.
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 1")), (std::vector{0.0, 1.0}));

    // The host switches it off while no sound runs: a click still means "on".
    Automate("MultiParameter 1", 0);
    Click(button);
    EXPECT_TRUE(button.IsSwitched());
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(MultiParameterStrip, LearningClosesTheWindowAndAClickEndsIt) {
    OpenMultiParameter();
    ChooseFromPencil(0, 0);
    EXPECT_EQ(TextIn(Editor(), "multiparam0"), "REC");
    // Two values entered while learning become the ends of the range, hence 200 Hz when the slider
    // is at 0.
    for (const char* text : {"200", "2000"}) Enter(Find(Editor(), "F1"), text);
    // Ends learning here instead of opening a window, as the count below shows.
    OpenMultiParameter();
    EXPECT_EQ(CountShownWindows(), 1);
    Automate("MultiParameter 1", 0);
    EXPECT_EQ(TextOf(kFrequency), "200 Hz");
}

TEST_F(MultiParameterStrip, ReorderingMovesNamesAndOpenWindowsFollow) {
    // The brackets show that a name is displayed as it was typed and not read as markup.
    first.name = "<b>Air";
    AddTarget(first, kFrequency);
    Automate("MultiParameter 1", 0.25);
    RControl& window = OpenMultiParameter(2);
    // Moves the first multiparameter to the third place. The second moves up and brings its 0.5
    // along, and the fourth keeps its place, so the host hears nothing of it.
    ChooseFromPencil(0, 6);
    Idle();
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 1")), std::vector{0.5});
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 3")), std::vector{0.25});
    EXPECT_TRUE(host.ValuesOf(IndexOf("MultiParameter 4")).empty());
    EXPECT_EQ(TextIn(Editor(), "multiparam0"), "Multiparameter 1");
    EXPECT_EQ(TextIn(Editor(), "multiparam2"), "<b>Air");
    // The window belongs to the third place, so it now shows the multiparameter that was moved
    // there.
    EXPECT_EQ(Find<REdit>(window, "Name").GetText(), "<b>Air");
    EXPECT_EQ(TextIn(window, "Parameter"), kFrequency);
}

TEST_F(MultiParameterStrip, ANameOfAnyLengthLeavesTheEditorItsSize) {
    for (const auto mode : {RValueControlKind::Tracker, RValueControlKind::Knob, RValueControlKind::Button}) {
        // The name is reset before the mode changes, so that the size is first measured without
        // the long name.
        first.name = {};
        SetMode(mode);
        const RPoint size = Editor().minimalSize;
        first.name = RString::FromUTF8(std::string(2000, 'W'));
        Run([&] { Editor().RebuildContents(); });
        EXPECT_EQ(Editor().minimalSize, size);
    }
}

using MultiParameterWindow = MultiParameterFixture;

TEST_F(MultiParameterWindow, KeepsTheUsersWordsAndDefault) {
    RControl& window = OpenMultiParameter();
    // No field has the focus yet, so a space must not end up in the name.
    Type(" ");  // for the host
    EXPECT_EQ(first.name, "");
    for (const char* key : {"Name", "Group"}) {
        Click(key);
        Type(RString("My ") + key);
    }
    Click("Info");
    Type("Opens up");
    Click("Ok");
    EXPECT_EQ(TextIn(Editor(), "multiparam0"), "My Name");
    EXPECT_EQ(first.group, "My Group");
    EXPECT_EQ(first.info, "Opens up");

    Automate("MultiParameter 1", 0.2);
    // Takes the current 0.2 as default, and the right click on the slider returns to it from 0.9.
    Click(Find(window, "SetDefault"));
    Automate("MultiParameter 1", 0.9);
    RightClick(Find(StripButton(0), "value"));
    EXPECT_DOUBLE_EQ(first.value.value, 0.2);
}

TEST_F(MultiParameterWindow, ATextForAnotherSnapshotIsNotTakenOver) {
    first.info = "Of A";
    plugin.SelectSnapshot(1);
    Idle();
    first.info = "Of B";
    // Round one starts in snapshot 1 and switches to 0 with a click on "Ok" before the editor has
    // noticed. Round two switches back to 1, and Idle() lets the prompt notice and close by
    // itself.
    for (const bool notices : {false, true}) {
        RControl& window = OpenMultiParameter();
        Click("Info");
        plugin.SelectSnapshot(notices);
        plugin.FinishRequests();
        if (notices)
            Idle();
        else
            Click("Ok");
        EXPECT_EQ(first.info, notices ? "Of B" : "Of A");
        EXPECT_EQ(&Top(), &window);
    }
}

TEST_F(MultiParameterWindow, ATextIsNotTakenOverByOtherSettingsWithoutOne) {
    // The info is empty before and after each replacement, so comparing the texts alone could not
    // tell that the settings were exchanged.
    const std::function<void()> replacements[] = {
        [&] { plugin.SwitchSnapshot(1 - plugin.GetCurrentSnapshot()); },
        [&] { plugin.GetPresets().LoadAdjacentPreset(1); },
    };
    plugin.GetPresets().AddPreset("any");
    for (const auto& replace : replacements)
        for (const bool notices : {false, true}) {
            RControl& window = OpenMultiParameter();
            Click("Info");
            Type("Meant for other settings");
            replace();
            if (notices)
                Idle();
            else
                Click("Ok");
            EXPECT_EQ(first.info, "");
            EXPECT_EQ(&Top(), &window);
        }

    Click("Info");
    Type("Stays");
    // A refresh with the same settings behind it must not cost the user the open prompt.
    plugin.editorListener->Refresh();  // as the preset of a filter does
    Idle();
    Click("Ok");
    EXPECT_EQ(first.info, "Stays");
}

TEST_F(MultiParameterWindow, ShowsWhatItsModeNeeds) {
    OpenMultiParameter();
    // One pair for each mode in the order of the "Mode" control, which is stepped on at the end of
    // the round.
    for (const auto& [hasTime, hasBanks] :
         {std::pair{false, false}, {true, false}, {true, false}, {false, true}}) {
        EXPECT_EQ(Find("SwitchTime").IsEnabled(), hasTime);
        EXPECT_EQ(Find("Bank").IsShown(), hasBanks);
        EXPECT_EQ(Find("Normal").IsShown(), !hasBanks);
        Run([&] { Find<RControlValue>("Mode").StepChoice(1); });
    }
}

TEST_F(MultiParameterWindow, PastesACopyAndNothingElse) {
    first.name = "Air";
    first.mode = RMultiParameterMode::Banks;
    AddTarget(first, kMix, {1, 0, 0, 0});
    AddTarget(first, kFrequency);
    RControl& window = OpenMultiParameter(1);
    // Expects a message in front of the window and closes it. The ASSERT leaves just this lambda,
    // not the test.
    const auto pasteInVain = [&] {
        Click(CaptionButton(window, "Paste"));
        ASSERT_NE(&Top(), &window);
        Click("Button");
    };
    pasteInVain();

    Click(CaptionButton(OpenMultiParameter(0), "Copy"));
    Click(CaptionButton(window, "Paste"));
    Idle();
    EXPECT_EQ(Find<REdit>(window, "Name").GetText(), "Air");
    EXPECT_EQ(TextIn(window, "1/values/0"), "100.0%");
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 2 - Value")), std::vector{0.0});

    RXmlItem damaged("MultiParameter");
    // The mode can be read but the target cannot, so reading fails midway. The name and both
    // targets pasted before must survive that.
    damaged.SetAttribute("Mode", RString("Banks"));
    damaged.AddSubItem("Parameter").SetText("no numbers");
    Run([&] { damaged.SaveToClipboard(RClipboard::RegisterFormat("SundrelMultiParameter")); });
    pasteInVain();
    EXPECT_EQ(all[1].name, "Air");
    EXPECT_EQ(all[1].targets.GetCount(), 2);
}

// Opens a window for one multiparameter whose four banks hold, as pairs of mix and frequency,
// (0.25, 0), (1, 0.25), (0.5, 0.5) and (0, 1). The numbers differ within each target so that a
// changed order of the columns can be recognized. Of() returns a target's values for the banks in
// use and leaves out the rest of the array.
class Banks : public MultiParameterFixture {
public:
    Banks() {
        first.mode = RMultiParameterMode::Banks;
        AddTarget(first, kMix, {0.25, 1, 0.5, 0});
        AddTarget(first, kFrequency, {0, 0.25, 0.5, 1});
        OpenMultiParameter();
    }
    std::vector<float> Of(int target) const {
        const auto& banks = first.targets.Get(target).bankValues;
        return {banks.begin(), banks.begin() + first.bankCount};
    }
};

TEST_F(Banks, ColumnsShowTheValuesAndWhereTheSliderIs) {
    // Paths name the bank counted from 1 and the target counted from 0: this is the frequency in
    // the second bank.
    Enter(Find("2/values/1"), "440");
    Click("2/Load");
    EXPECT_EQ(TextOf(kFrequency), "440 Hz");
    Automate(kMix, 0.75);
    // Stores the current values in the bank: the mix that was just automated and the frequency
    // loaded from bank 2.
    Click("4/Save");
    EXPECT_EQ(TextIn(Top(), "4/values/0"), "75.0%");
    EXPECT_EQ(TextIn(Top(), "4/values/1"), "440 Hz");

    Automate("MultiParameter 1", 0.5);
    // Four banks have three gaps, so 0.5 lies at 1.5 gaps, midway between banks 2 and 3. They
    // share the light as 63 and 64, and the outer two stay dark.
    for (const auto& [key, light] : {std::pair{"1/1", 0}, {"2/2", 63}, {"3/3", 64}, {"4/4", 0}})
        EXPECT_EQ(Find<RColorBox>(RString("Scroller/") + key).GetOpacity(), light) << key;

    EXPECT_FALSE(Find("Scroller/5").IsVisible());
    Enter(Find("Banks/Banks"), "7");
    EXPECT_TRUE(Find("7/values/1").IsShown());
    EXPECT_FALSE(Find("Scroller/8").IsVisible());
}

TEST_F(Banks, AreOrderedAsWholeColumns) {
    // Sorts by the target selected in the list, here the mix: 1, 0.5, 0.25, 0. The frequencies
    // move along and become 0.25, 0.5, 0, 1.
    Click("SortDown");
    EXPECT_EQ(Of(1), (std::vector<float>{0.25, 0.5, 0, 1}));
    ClickRow(Find<RListBox>("List"), 1);
    Click("SortUp");
    // Sorting up by frequency gave the mix 0.25, 1, 0.5, 0, which is now turned round.
    Click("Reverse");
    EXPECT_EQ(Of(0), (std::vector<float>{0, 0.5, 1, 0.25}));
    Click("1/Process");
    EXPECT_FALSE(dynamic_cast<RMenu&>(Top()).GetItem(0)->enabled);
    // Puts the first column in third place: 0, 0.5, 1, 0.25 becomes 0.5, 1, 0, 0.25.
    Choose(2);
    EXPECT_EQ(Of(0), (std::vector<float>{0.5, 1, 0, 0.25}));
    EXPECT_EQ(TextIn(Top(), "2/values/0"), "100.0%");
}

TEST_F(Banks, ChanceFillsOneAndLeavesAllOtherParametersAlone) {
    std::vector<double> before;
    for (int i = 0; i < plugin.GetParameterCount(); i++) before.push_back(plugin.GetParameter(i));
    Click("4/Random");
    EXPECT_NE(Of(1)[3], 1);
    EXPECT_EQ(Of(1)[2], 0.5);
    EXPECT_NEAR(Get(kFrequency), Of(1)[3], 1e-6);
    // These three may move, so their new values are taken over before the whole list is compared.
    for (const char* moved : {kMix, kFrequency, "MultiParameter 1"}) before[IndexOf(moved)] = Get(moved);
    for (int i = 0; i < plugin.GetParameterCount(); i++)
        ASSERT_EQ(plugin.GetParameter(i), before[i]) << plugin.GetParameterID(i).ToUTF8();
    // The slider goes to the bank that was filled, and the last of four lies at 1.
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 1")), std::vector{1.0});
    EXPECT_EQ(host.Count(RecordingHost::Call::Value), 1) << "the targets follow by themselves";
}

TEST_F(Banks, FollowAPresetAndCloseWithAState) {
    RXmlItem preset;
    plugin.StorePreset(preset);
    AddTarget(first, "Filter 1 - Resonance");
    // Begins a drag on the third target, which the preset then takes away. The mouse moves before
    // Idle() gives the editor its turn.
    Press(Find("1/values/2"), {5, 5});
    plugin.LoadPreset(preset);
    MoveBy({0, -20});  // on a target that is gone
    Idle();
    Release();
    EXPECT_EQ(Find("Scroller/1/values").GetChildren().Count(), 2);
    LoadState(SaveState());
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(Banks, AutoGainLevelsThemAndEndsWithItsWindow) {
    first.bankCount = 2;
    first.targets.Clear();
    // The temporary string lives until the end of this statement, so the pointer is valid
    // throughout the call.
    AddTarget(first, plugin.FindOutputGain()->name.ToUTF8().c_str(), {0.3f, 0.7f});
    Click("Auto-gain");
    // Measuring needs sound and time. The limit of 100 rounds keeps the test from hanging if the
    // third window does not close.
    for (int i = 0; i < 100 && CountShownWindows() > 2; i++) {
        Play(Noise(4096));
        Advance(100);
    }
    EXPECT_EQ(CountShownWindows(), 2);
    EXPECT_NEAR(Of(0)[0], Of(0)[1], 0.02);

    Click("Auto-gain");
    ASSERT_TRUE(plugin.IsMeasuringGain());
    // Replaces the settings while a measurement runs, which has to end together with its window.
    LoadState(SaveState());
    Advance(300);
    EXPECT_FALSE(plugin.IsMeasuringGain());
    EXPECT_EQ(CountShownWindows(), 1);
}

}  // namespace
