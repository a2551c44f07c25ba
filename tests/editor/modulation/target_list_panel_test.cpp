#include "editor/shapes/envelope_editor.h"
#include "gui/controls/static.h"
#include "gui/graphs/graph_editor.h"
#include "gui/lists/grouped_selector.h"
#include "modulator_fixture.h"

class TargetListPanel : public ModulatorFixture {
public:
    RControlValue& Value(const char* key) { return Find<RControlValue>(panel, key); }
    std::string EnabledControls() {
        std::string keys;
        for (const char* key : {"RangeMode", "Value", "MaxValue", "Depth", "UseFirstRange"})
            if (Find(panel, key).IsEnabled()) keys += std::string(key) + " ";
        return keys;
    }
    std::string ShownParameter() { return Find<RButton>(panel, "Parameter").GetContent().GetText().ToUTF8(); }

    RControl& panel = Find(OpenWindow(), "LFOParameters");
    RListBox& list = Find<RListBox>(panel, "List");
};

TEST_F(TargetListPanel, AddsBehindTheSelectionAndGivesBackWhatItLetsGo) {
    Automate("LFO - Rate", 0.25);
    Automate("Saturation", 0.75);
    Aim({"LFO - Rate", "Gain"});
    lfo.SetEnabled(true);
    Click("add");
    PressKey(RKey::Escape);
    EXPECT_EQ(list.GetCount(), 2);
    Click("add");
    Pick("Saturation");
    EXPECT_EQ(NamesOf(lfo), "LFO - Rate, Saturation, Gain");
    EXPECT_EQ(list.GetCurrentIndex(), 1);

    Automate("Saturation", 0);
    DoubleClick(list, CenterOf(list.GetVisibleItemRect(1)));
    EXPECT_EQ(dynamic_cast<RStringListBoxWithTreeWindow&>(Top()).selector.GetValue(), IndexOf("Saturation"));
    Pick("LFO 2 - Frequency");
    EXPECT_EQ(Get("Saturation"), 0.75);
    EXPECT_EQ(ShownParameter(), "LFO 2 - Frequency");

    Automate("LFO - Rate", 1);
    ClickRow(list, 0);
    Click("delete");
    EXPECT_NEAR(Get("LFO - Rate"), 0.25, 1e-9);
    ClickRow(list, 1);
    Click("delete");
    EXPECT_EQ(ShownParameter(), "LFO 2 - Frequency");
    Click("delete");
    EXPECT_EQ(Find<RStatic>("Info").GetContent().GetText(),
              "There must be at least one parameter for each modulator.");
    EXPECT_EQ(NamesOf(lfo), "LFO 2 - Frequency");
}

TEST_F(TargetListPanel, KeepsWhatWasSetWhileNothingMovedIt) {
    const std::function<void(bool)> switches[] = {
        [&](bool on) { lfo.SetEnabled(on); },
        [&](bool on) { plugin.modulation.SetModulatorsEnabled(on); },
    };
    for (const auto& turn : switches) {
        Automate("Saturation", 0.25);
        Aim({"Saturation", "Saturation", "Gain"});
        lfo.SetEnabled(true);
        turn(false);
        Automate("Saturation", 0.75);
        ClickRow(list, 0);
        Click("delete");
        EXPECT_EQ(Get("Saturation"), 0.75);
        Click("Parameter");
        Pick("LFO - Rate");
        EXPECT_EQ(Get("Saturation"), 0.75);
        turn(true);
    }
}

// The desktop would take the host's window along, and no task bar brings either back.
TEST_F(TargetListPanel, NeitherItsWindowNorTheChooserCanBeMinimized) {
    EXPECT_FALSE(Top().IsFreeWindow());
    Click("add");
    EXPECT_FALSE(Top().IsFreeWindow());
    PressKey(RKey::Escape);
}

TEST_F(TargetListPanel, TheTargetOfANewModulatorStandsForNothingUntilItIsTicked) {
    lfo.SetEnabled(true);
    plugin.SetParameter(0, 0.25, false);
    Click("Parameter");
    Pick("LFO - Rate");
    EXPECT_EQ(plugin.GetParameter(0), 0.25);

    lfo.SetDefaults();
    Idle();
    Click(list, CenterOf(list.GetCheckBoxRect(0)));
    LoadState(SaveState());
    EXPECT_TRUE(lfo.targets.GetFirst().enabled);
    EXPECT_EQ(lfo.targets.GetFirst().parameterName, plugin.GetParameterID(0));
}

TEST_F(TargetListPanel, EnablesWhatTheRangeUses) {
    Aim({"LFO - Rate", "Gain"});
    EXPECT_EQ(EnabledControls(), "RangeMode Value Depth ");
    ClickRow(list, 1);
    Run([&] { Value("RangeMode").SetNormalizedValue(1); });
    EXPECT_EQ(EnabledControls(), "RangeMode Value MaxValue UseFirstRange ");
    Click("UseFirstRange");
    EXPECT_EQ(EnabledControls(), "UseFirstRange ");
    EXPECT_EQ(lfo.targets.GetFirst().rangeMode, RRangeMode::UpAndDown);
}

TEST_F(TargetListPanel, TheFirstFourRangesAreTheHostsToo) {
    Aim({"LFO - Rate", "Gain", "LFO - Rate", "LFO - Rate", "LFO - Rate"});
    const char* const known[] = {"LFO 1 - Range", "LFO 1 - Parameter 2 Range", "LFO 1 - Parameter 3 Range",
                                 "LFO 1 - Parameter 4 Range"};
    for (int i = 0; i < 5; i++) {
        const double depth = (i + 1) / 8.0;
        ClickRow(list, i);
        Run([&] { Value("Depth").SetNormalizedValue(depth); });
        EXPECT_EQ(lfo.targets.Get(i).records[RTargetParameter::Range].value, depth);
        if (i == 4) break;
        EXPECT_EQ(host.ValuesOf(IndexOf(known[i])), std::vector{depth});
    }
    EXPECT_EQ(host.Count(RecordingHost::Call::Value), 4);

    // Values are in the terms of the selected target, not of the first.
    ClickRow(list, 1);
    Automate("LFO 1 - Parameter 2 Value", 0.75);
    EXPECT_EQ(Value("Value").GetContent().GetText(),
              plugin.GetParameterValueNameFrom01(IndexOf("Gain"), 0.75));
    Run([&] { Value("Value").GetValue()->Parse("-1000 dB"); });
    EXPECT_EQ(Get("LFO 1 - Parameter 2 Value"), 0);
}

TEST_F(TargetListPanel, ADrawnShapeIsHeardInTheSelectedTarget) {
    Aim({"LFO - Rate", "Gain"});
    ClickRow(list, 1);
    auto& shape = Find<REnvelopeEditorControl>(panel, "Shape");
    RControl& graph = shape.parts.graphEditor;
    EXPECT_FALSE(graph.IsEnabled());
    Click(CaptionButton(shape, "ShapeEnabled"));
    DoubleClick(graph, {graph.GetWidth() / 2, graph.GetHeight() / 6});
    const RTargetParameter& first = lfo.targets.GetFirst();
    EXPECT_GT(lfo.targets.Get(1).Map(0.5, first), 0.7);
    EXPECT_EQ(first.Map(0.5, first), 0.5);
    ClickRow(list, 0);
    EXPECT_FALSE(graph.IsEnabled());
}

TEST_F(TargetListPanel, OutlivesItsTargets) {
    Aim({"Saturation"});
    RXmlItem state = SaveState();
    Aim({"LFO - Rate", "LFO - Rate", "Gain"});
    ClickRow(list, 2);
    Press(Value("Depth"), {20, 8});

    // The window is used and painted before it has heard of the change.
    plugin.Store(RXmlContext::Load(state));
    MoveBy({20, 0});
    Release();
    Run([&] { panel.Refresh(); });
    Picture(panel);
    Idle();
    EXPECT_EQ(list.GetCount(), 1);
    EXPECT_EQ(ShownParameter(), "Saturation");
    EXPECT_EQ(Value("Depth").GetShownRange().high, 1);
}

TEST_F(TargetListPanel, MakesNoMoreTargetsThanAStateBringsBack) {
    RTargetParameter target;
    target.AssignParameter(plugin, IndexOf("LFO - Rate"));
    while (lfo.targets.InsertTarget(INT_MAX, target)) ASSERT_LE(lfo.targets.GetCount(), 2048);
    Idle();
    Click("add");
    Pick("Saturation");
    Click("Button");
    lfo.targets.StartLearning(false);
    plugin.SendAutomation(IndexOf("Saturation"), 0.5);
    EXPECT_EQ(lfo.targets.GetCount(), 2048);
    LoadState(SaveState());
    EXPECT_EQ(list.GetCount(), 2048);
}
