/*
 * Checks the whole editor window against the plugin and a recording host. The tests switch between
 * the three kinds of value control, go through the parameter records of the effect, and ask
 * whether controls are fully visible, enabled when they should be, and tied to the host in both
 * directions. Automation plays the part of the host, while clicks and wheel turns play the user;
 * the list of host calls is cleared before an edit whose messages are to be counted. The shared
 * style outlives a single test, so whoever alters it has to set it back.
 */
#include "../editor_fixture.h"
#include "gui/controls/button.h"
#include "gui/graphs/graph_editor.h"
#include "gui/lists/list_box.h"
#include "gui/raster/text_layout.h"
#include "gui/style/shared_style.h"
#include "gui/style/style_drawer.h"
#include "gui/style/textured_style.h"
#include "plugin/parameters/parameter_base.h"
#include "product/effect.h"

namespace {

class EditorContentsTest : public EditorFixture {
protected:
    RControl& Parameter(const RString& key) { return Find("MainPluginParameters/standard/" + key); }
};

TEST_F(EditorContentsTest, InEveryModeEachParameterIsSeenAndReachesTheHost) {
    for (const auto mode : {RValueControlKind::Tracker, RValueControlKind::Knob, RValueControlKind::Button}) {
        SetMode(mode);
        EXPECT_LE(Editor().GetWidth(), 1920);
        EXPECT_LE(Editor().GetHeight(), 1000);  // the host adds bars of its own
        for (const char* group : {"Filter 2 - Filter 2", "Follower - Follower"}) Automate(group, 1);

        for (const RPluginParameterInfo& record : plugin.GetEffect().description.parameters) {
            if (record.kind == RParameterKind::Group || record.layout.hidden) continue;
            SCOPED_TRACE(record.key.ToUTF8());
            // Settings with which all have a meaning.
            for (const char* type : {"Filter 1 - Type", "Filter 2 - Type"}) Automate(type, 0.5);
            // The rate has a meaning only while synchronization is off, so it is switched off for
            // that record and on for the others.
            Automate("Synchronization - Synchronization", record.key != "LFORate");
            const int index = record.adapter->firstIndex;
            // Starting at 0 leaves room upwards, so a single click, step or notch must give a
            // value above it.
            plugin.SetParameter(index, 0, false);
            Idle();

            RControl& control = Parameter(record.key);
            EXPECT_EQ(control.GetVisibleRect(), control.GetOwnRect());
            // Drops what the preparation sent, so that the calls counted below stem from this one
            // edit.
            host.calls.clear();
            if (record.kind == RParameterKind::Switch)
                Click(control);
            else if (record.kind == RParameterKind::Enumeration)
                Click(Find(control, "Up"));
            else
                Wheel(control, 1);
            EXPECT_GT(plugin.GetParameter(index), 0);
            // Exactly one message with the final value, for this parameter and for no other.
            EXPECT_EQ(host.ValuesOf(index), std::vector{plugin.GetParameter(index)});
            EXPECT_EQ(host.Count(RecordingHost::Call::Value), 1);
        }
    }
}

// Goes down the whole tree of controls. Hidden and empty ones are skipped with all their children,
// since they have nothing to show.
void ExpectNothingCutOff(const RControl& control) {
    for (const RControl& child : control.GetChildren()) {
        if (!child.IsVisible() || child.GetOwnRect().IsEmpty()) continue;
        EXPECT_EQ(child.GetVisibleRect(), child.GetOwnRect()) << child.GetName().ToUTF8();
        ExpectNothingCutOff(child);
    }
}

TEST_F(EditorContentsTest, AtTwiceTheSizeNothingIsCutOffAndRowsAreTwiceAsHigh) {
    const auto rowHeight = [&] {
        int height = 0;
        // The list box exists only for this measurement and takes its row height from the style in
        // force at the time.
        Run([&] { height = RListBox(nullptr, "list").GetItemHeight(); });
        return height;
    };
    const int usualRow = rowHeight();
    RXmlItem doubled;
    for (const char* factor : {"ResizeX", "ResizeY"}) doubled.SetAttribute(factor, 2);
    GetSharedStyle().Start(doubled);

    EXPECT_EQ(rowHeight(), 2 * usualRow);
    for (const auto mode : {RValueControlKind::Tracker, RValueControlKind::Knob, RValueControlKind::Button}) {
        SetMode(mode);
        Run([&] { ExpectNothingCutOff(Editor()); });
    }

    Click(CaptionButton(PanelOf(Parameters::FollowerPanel), "Equalizer"));
    const auto& graph = Find<RGraphEditor>("EqEditor");
    const RPoint label = MeasureTextSize(GetSharedStyle().GetFont(RStdFont::Small), "-24 dB");
    // The margins between frame and plot hold the axis labels, so they must be as wide and as high
    // as the longest text in the doubled font.
    EXPECT_GE(graph.GetPlotRect().left - graph.GetFrameRect().left, label.x);
    EXPECT_GE(graph.GetFrameRect().bottom - graph.GetPlotRect().bottom, label.y);
    Run([&] { Top().CloseWindow(); });
    // Without this, later tests in the same process would run at double size.
    GetSharedStyle().Start({});
}

TEST_F(EditorContentsTest, EveryMixOfTwoShapesCanBeReadWhole) {
    for (const auto mode : {RValueControlKind::Tracker, RValueControlKind::Knob, RValueControlKind::Button}) {
        SetMode(mode);
        auto& shape = Find<RControlValue>(Find(Editor(), "signaleditor"), "Shape");
        Run([&] {
            // Small steps also reach the positions between two shapes, where the text names a mix
            // and is longer than for one shape.
            for (double position = 0; position < 1; position += 0.01) {
                shape.SetNormalizedValue(position);
                EXPECT_LE(shape.GetContent()->GetSize(RStyleDrawer(shape)).x, shape.GetWidth())
                    << shape.GetContent().GetText().ToUTF8();
            }
        });
    }
}

TEST_F(EditorContentsTest, ASliderStandsWhereTheHostHasItsParameter) {
    Automate("Follower - Attack", 0.25);
    EXPECT_NEAR(Find<RControlValue>("FollowerAttack").GetShownRange().high, 0.25, 1e-9);
}

TEST_F(EditorContentsTest, WhatHasNoMeaningIsDisabledWithItsLabel) {
    EXPECT_FALSE(Parameter("Gain1Label").IsEnabled());
    Automate("Filter 1 - Type", 0.5);
    EXPECT_TRUE(Parameter("Gain1").IsEnabled());
    EXPECT_TRUE(Parameter("Gain1Label").IsEnabled());

    EXPECT_FALSE(Parameter("F2").IsEnabled());
    // Index 1 is the second filter, as the host value checked below shows.
    Click(CaptionButton(PanelOfFilter(1), "enable"));
    EXPECT_TRUE(Parameter("F2").IsEnabled());
    EXPECT_EQ(host.ValuesOf(IndexOf("Filter 2 - Filter 2")), std::vector{1.0});

    Click(CaptionButton(PanelOf(Parameters::Sync), "enable"));
    // The controls follow the switch only once the editor has had its idle turn.
    Idle();
    EXPECT_FALSE(Parameter("LFORate").IsEnabled());
}

TEST_F(EditorContentsTest, BypassGoesToTheHostAndComesFromIt) {
    auto& button = dynamic_cast<RButton&>(CaptionButton(Editor(), "Bypass"));
    for (const bool on : {true, false}) {
        host.calls.clear();
        Click(button);
        EXPECT_EQ(plugin.bypass, on);
        ASSERT_EQ(host.Count(RecordingHost::Call::Bypass), 1);
        EXPECT_EQ(host.calls[0].value, on);
    }
    // The pointer still rests on the button after the clicks, and its highlight could alter the
    // colours compared below.
    MoveOutside();
    const RPoint spot{4, button.GetHeight() / 2};
    const RColor off = PixelAt(button, spot);
    plugin.bypass = true;
    Idle();
    EXPECT_NE(PixelAt(button, spot), off);
    // Still the one call from the last click: a change that came from the plugin is shown but not
    // reported.
    EXPECT_EQ(host.Count(RecordingHost::Call::Bypass), 1);
}

TEST_F(EditorContentsTest, PanicEndsWhatStillRings) {
    const auto loudestOfTail = [&] { return std::ranges::max(Play(Signal(256))[0]); };
    Automate("Filter 1 - Resonance", 1);
    Play();
    // Makes sure that there is a tail at all, or the check after the click would prove nothing.
    EXPECT_GT(loudestOfTail(), 0.01);
    Click(CaptionButton(Editor(), "Panic"));
    EXPECT_LT(loudestOfTail(), 1e-6);
}

}  // namespace
