/*
 * Builds small effects from hand-written parameter records and checks the panel made from them:
 * which control a record gets, where it stands, and how edits travel back. A test first fills the
 * records and then calls Show, which makes a new window and hands the effect to its panel; records
 * changed later need another Show or a loaded state to become visible. Controls are found by
 * record key, while groups and actions are named by their record index. Edits are collected twice,
 * by the effect and by a listener on the panel, so the two lists can be compared.
 */
#include "editor/shell/plugin_parameters.h"

#include "../editor_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"

namespace {

constexpr const char* kNames[] = {"Low", "High"};

/// An effect whose records each test writes, and which no host knows.
struct Described : RPlugin {
    void ParameterChanged(int index) override { changed.push_back(index); }

    RPluginParameterInfo& Next() {
        // The description is only a view of the array and grows by one record. The array never
        // moves, so references handed out earlier stay valid; there is room for 12 records.
        description.parameters = {records.data(), description.parameters.size() + 1};
        return description.parameters.back();
    }
    RPluginParameterInfo& Number(const char* key) {
        RPluginParameterInfo& record = Next();
        record.SetFloat(key, key, "", 0, 1, 0);
        return record;
    }
    RPluginParameterInfo& Group(bool joinsRow = false) {
        RPluginParameterInfo& record = Next();
        record.SetBool("Group", "", joinsRow, "", nullptr);
        return record;
    }

    std::array<RPluginParameterInfo, 12> records;
    std::vector<int> changed;
};

class PluginParametersTest : public EditorFixture {
protected:
    ~PluginParametersTest() override {
        // The window goes first, while the effect and the listener that its panel is connected to
        // still exist.
        Run([this] { window.reset(); });
    }

    void Show() {
        Run([this] {
            // A repeated call builds the new window before the assignment destroys the previous
            // one.
            window = std::make_unique<RWindow>(&Editor(), "Parameters", "Parameters");
            window->flags.autoSaveState = false;
            panel = &window->AddClient<RPluginParameters>("Panel");
            panel->OnParameterEdited.Connect(&listener,
                                             [this](auto*, auto& edit) { edited.push_back(edit.item); });
            panel->SetGroup(&effect);
            window->Show();
        });
    }
    RPoint PlaceOf(const char* key) { return Find(key).GetWindowOrigin(); }
    /// Of one-letter keys, those that the window in front shows, from top to bottom.
    std::string ListShown() {
        // Sorted by height on the screen. Two keys at the same height would share an entry and
        // only the later would be listed, so this suits lists with one parameter a row.
        std::map<int, char> shown;
        for (char key = 'a'; key <= 'f'; key++)
            if (RControl* control = FindOrNull(Top(), RString(char16_t(key))))
                shown[control->GetWindowOrigin().y] = key;
        std::string keys;
        for (const auto& entry : shown) keys += entry.second;
        return keys;
    }

    Described effect;
    std::unique_ptr<RWindow> window;
    RPluginParameters* panel = nullptr;
    REventTarget listener;
    std::vector<int> edited;
};

TEST_F(PluginParametersTest, EachRecordGetsTheControlOfItsKindAndMode) {
    effect.Number("number");
    effect.Next().SetInt("Integer", "integer", "", 0, 9, 0);
    effect.Next().SetInt("Steps", "steps", "", 0, 9, 0);
    effect.records[2].layout.switcher = true;
    effect.Next().SetEnum("List", "list", "", kNames, 0);
    effect.Next().SetEnum("Cells", "cells", "", kNames, 0);
    effect.records[4].layout.selector = true;
    effect.Next().SetSwitch("Box", "box", "", false);
    effect.Next().SetSwitch("Button", "button", "", false);
    effect.records[6].layout.button = true;

    using Kind = RValueControlKind;
    // Only plain numbers follow the mode. Records with a layout wish or another kind must get the
    // same control in all three passes.
    for (const auto& [mode, number] : {std::pair{Kind::Tracker, &typeid(RTracker)},
                                       {Kind::Knob, &typeid(RKnob)},
                                       {Kind::Button, &typeid(RValueButton)}}) {
        SetMode(mode);
        Show();
        const auto expect = [&](const char* key, const std::type_info& type, bool hasLabel) {
            const RControl& control = Find(key);
            // Compares the exact type, so a derived control would not pass.
            EXPECT_EQ(typeid(control), type) << key;
            EXPECT_EQ(FindOrNull(Top(), key + RString("Label")) != nullptr, hasLabel) << key;
        };
        // Numbers have a separate label except in knob mode.
        expect("number", *number, mode != Kind::Knob);
        expect("integer", *number, mode != Kind::Knob);
        expect("steps", typeid(RSwitcher), true);
        expect("list", typeid(RSwitcher), true);
        expect("cells", typeid(RSelector), true);
        expect("box", typeid(RCheckBox), false);
        expect("button", typeid(RButton), false);
    }
}

TEST_F(PluginParametersTest, TheHelpOfANumberTellsItsRange) {
    effect.Next().SetInt("Shift", "shift", "Moves.", -12, 12, 3);
    effect.Number("silent");
    Show();
    EXPECT_EQ(Find("shift").GetHelp(), "Moves.<p><range>Range: -12 to 12, default 3</range>");
    // Without a help text the range is left out as well, although this record has one from 0 to 1.
    EXPECT_EQ(Find("silent").GetHelp(), "");
}

TEST_F(PluginParametersTest, ShiftsReorderWithinTheList) {
    for (const char* key : {"a", "b", "c", "d"}) effect.Number(key);
    // Shifts are applied in record order, each from the place the record has by then, and stop at
    // the ends. For 2, 2, 0, 0 the first makes abcd into bcad, and the second then takes b two
    // places on, to cabd.
    const std::pair<std::array<int, 4>, const char*> cases[] = {
        {{1, 0, 0, 0}, "bacd"}, {{0, 99, 0, 0}, "acdb"}, {{0, 0, -99, 0}, "cabd"},
        {{0, 0, 0, 5}, "abcd"}, {{2, 2, 0, 0}, "cabd"},
    };
    for (const auto& [shifts, order] : cases) {
        for (int i = 0; i < 4; i++) effect.records[i].layout.shift[0] = shifts[i];
        Show();
        EXPECT_EQ(ListShown(), order);
        // The index means the record and not the place on the screen, so b is found under 1 in
        // every order.
        EXPECT_EQ(panel->FindControl(1), &Find("b"));
    }
}

TEST_F(PluginParametersTest, GroupsShareRowsAndTheLastOfARowCollapsesIt) {
    effect.Number("a");
    // The rows become: a with Group1, then Group2 with Group3. Joining refers to the row before,
    // so Group2 starts a new one.
    effect.Group(true).layout.collapsible = true;
    effect.Group().layout.collapsible = true;
    effect.Group(true).layout.collapsible = true;
    effect.Number("b");
    Show();
    EXPECT_EQ(PlaceOf("MainContainer").y, PlaceOf("Group1").y);
    EXPECT_GT(PlaceOf("Group1").x, PlaceOf("MainContainer/a").x);
    EXPECT_GT(PlaceOf("Group2").y, PlaceOf("Group1").y);
    EXPECT_EQ(PlaceOf("Group2").y, PlaceOf("Group3").y);

    // Group2 asked to be collapsible too, but Group3 ends the row and carries the only button,
    // which folds its neighbour as well.
    EXPECT_FALSE(Find("Group2").flags.collapsable);
    Click("Group3/Collapse");
    EXPECT_TRUE(Find("Group2").IsCollapsed());
    EXPECT_FALSE(Find("Group1").IsCollapsed());
    EXPECT_TRUE(Find("Group1").flags.collapsable);
}

TEST_F(PluginParametersTest, CaptionSwitchesActionsAndTextsReachTheEffect) {
    effect.Group();
    // A group without a frame has no caption to hold a switch, so the one below ends up in the
    // caption of Group0.
    effect.Group().layout.framed = false;
    effect.Next().SetSwitch("Solo", "solo", "", false);
    effect.records[2].layout.inCaption = true;
    RPluginParameterInfo& action = effect.Next();
    action.kind = RParameterKind::Action;
    std::vector<int> actions;
    action.action = [&](int index) { actions.push_back(index); };
    RPluginParameterInfo& text = effect.Number("text");
    text.kind = RParameterKind::Text;
    Show();

    Click(CaptionButton(Find("Group0"), "solo"));
    EXPECT_TRUE(effect.records[2].IsOn());
    Click("Button3");
    EXPECT_EQ(actions, std::vector{3});
    Click(Find("text"), {5, 5});
    Type("x");
    EXPECT_EQ(text.text, "x");
    // The action has run but is missing here, since it changes no value; only the switch and the
    // text count as edits.
    EXPECT_EQ(effect.changed, (std::vector{2, 4}));
    EXPECT_EQ(edited, effect.changed);

    text.text = "loaded";
    action.enabled = effect.records[2].enabled = false;
    // The records were changed directly, which the controls do not notice. Loading the state just
    // saved makes them read the records again.
    LoadState(SaveState());
    EXPECT_EQ(Find<REdit>("text").GetText(), "loaded");
    EXPECT_FALSE(Find("Button3").IsEnabled());
    EXPECT_FALSE(CaptionButton(Find("Group0"), "solo").IsEnabled());
}

TEST_F(PluginParametersTest, AdvancedParametersHaveAWindowOfTheirOwn) {
    effect.Number("a");
    effect.Number("b").layout.advanced = true;
    // The combinations differ: b is in both windows, c only in the advanced one, d in both
    // although it is marked neither advanced nor for the main panel, and e in none because hidden
    // wins.
    effect.Number("c").layout = {.mainPanel = false, .advanced = true};
    effect.Number("d").layout.mainPanel = false;
    effect.Number("e").layout = {.hidden = true, .advanced = true};
    Show();
    EXPECT_EQ(ListShown(), "abd");

    Click("AdvancedButton");
    EXPECT_EQ(Top().GetCaption(), "Advanced settings");
    EXPECT_EQ(ListShown(), "bcd");
    EXPECT_FALSE(FindOrNull(Top(), "AdvancedButton"));
    Wheel(Find("b"), 1);
    // An edit in the second window is reported through the main panel, and the control of the same
    // record there follows.
    EXPECT_EQ(edited, std::vector{1});
    EXPECT_GT(Find<RControlValue>(*window, "b").GetShownRange().high, 0);

    // Taking the effect away also closes the advanced window, so the main one is in front again,
    // now empty.
    Run([&] { panel->SetGroup(nullptr); });
    EXPECT_EQ(&Top(), window.get());
    EXPECT_EQ(ListShown(), "");
}

TEST_F(PluginParametersTest, TheEffectGetsItsAreasBelowAndBesideTheParameters) {
    effect.Number("a");
    effect.description.customAreas = true;
    for (const int variant : {0, 1, 2, 3}) {
        // The two low bits cover all four combinations; 2, for example, is a fixed right area
        // without split areas.
        effect.description.splitAreas = variant & 1;
        effect.description.fixedRightArea = variant & 2;
        Show();
        Run([&] {
            // Gives both areas something to show before the window works out its smallest size.
            for (RControl* area : {panel->GetUserArea(), panel->GetRightArea()})
                area->AddClient<RButton>("own", "Own");
            window->ResetMinimalSize();
        });
        const RControl& control = Find("standard/a");
        const RPoint corner = control.GetWindowOrigin() + control.GetCurrentSize();
        EXPECT_GE(panel->GetUserArea()->GetWindowOrigin().y, corner.y) << variant;
        EXPECT_GE(panel->GetRightArea()->GetWindowOrigin().x, corner.x) << variant;
    }
}

}  // namespace
