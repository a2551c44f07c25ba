/*
 * Checks selection, scrolling, the menu and the geometry of a row of tabs. Most tests build the
 * row from a description with tabs of growing width, then click at places taken from the tab
 * rectangles. The selected index may live outside the control, so the tests compare that variable,
 * the visible page and the number of notifications together. Changes made by code are not
 * announced, while those made by the user are.
 */
#include "gui/controls/tab_set.h"

#include "described_window.h"
#include "gui/layout/switch_layout.h"
#include "gui/style/textured_style.h"

namespace {
class TabSetTest : public DescribedWindow {
protected:
    // Tab i asks for 60 + 10 * i pixels, so three tabs ask for 210 and six for 510 in a row of
    // about 200. The separator at the end is not counted as an item.
    RTabSet& ShowTabs(const std::string& attributes, int count) {
        std::string items;
        for (int i = 0; i < count; i++)
            items +=
                "<item text='Tab " + std::to_string(i) + "' size='" + std::to_string(60 + i * 10) + "'/>";
        return Show<RTabSet>("<top><tabset id='it' minclientsizex='200' " + attributes + "><items>" + items +
                             "<separator/></items></tabset></top>");
    }
    static bool IsInView(const RTabSet& tabs, int index) {
        // Clipping to the frame leaves a rectangle unchanged if no part of it lies outside, so a
        // half visible tab does not count.
        return tabs.GetTabRect(index).Intersection(tabs.GetFrameRect()) == tabs.GetTabRect(index);
    }
    static RPoint On(const RTabSet& tabs, int index) {
        // Near the left end, away from the switch that a tab can have at its right end.
        return tabs.GetTabRect(index).TopLeft() + RPoint{8, 8};
    }
};
}  // namespace

TEST_F(TabSetTest, StoredStateLeavesSomebodyElsesSettingAlone) {
    RTabSet& tabs = ShowTabs("", 3);
    int setting = 1;
    // A selection bound through functions belongs to someone else: loading must not call the
    // setter, and storing must not write the index.
    tabs.BindSelected({[&] { return setting; }, [&](int index) { setting = index; }});
    tabs.LoadState(Parse("<state selected='2'/>"));
    EXPECT_EQ(setting, 1);
    RXmlItem stored;
    EXPECT_FALSE(tabs.StoreState(stored) && stored.HasAttribute("selected"));
    // The functions refer to a local variable, while the window lives on in the fixture, so the
    // binding is replaced before the test ends.
    tabs.BindSelected(0);
}

TEST_F(TabSetTest, ShowsThePageOfTheSelectedTabAndKeepsItsIndexOutside) {
    Load("<top><tabset id='it' fitallbuttons='1'/></top><overlay><panel id='a'/><panel id='b'/></overlay>");
    auto& tabs = Find<RTabSet>(window, "it");
    // Out of range on purpose: binding and showing must correct the outside variable to the last
    // tab, 1, without a notification.
    int index = 7;
    bool switched = false;
    tabs.AddItem("The first tab", &Find(window, "a")).enableFlag = &switched;
    tabs.AddItem("Second", &Find(window, "b"));
    tabs.BindSelected(index);
    Show(tabs);
    const auto state = [&] {
        return std::tuple(index, Find("a").IsShown(), Find("b").IsShown(), notifications);
    };
    EXPECT_EQ(state(), std::tuple(1, false, true, 0));

    // Hits the switch at the right end of the first tab. It flips the flag but does not select the
    // tab.
    Click(tabs, {tabs.GetTabRect(0).right - 5, tabs.GetTabRect(0).top + 5});
    EXPECT_TRUE(switched);
    // The last tab is already selected, so the key neither wraps around nor notifies.
    PressKey(RKey::Right);
    EXPECT_EQ(state(), std::tuple(1, false, true, 0));
    Click(tabs, On(tabs, 0));
    EXPECT_EQ(state(), std::tuple(0, true, false, 1));
    // The variable has already changed when the control is told, and the page must follow all the
    // same.
    index = 1;
    tabs.SetSelected(1);
    EXPECT_EQ(state(), std::tuple(1, false, true, 1));
    // An index bound as a plain variable is restored from the state, unlike one bound through
    // functions, and -1 is raised to 0.
    tabs.LoadState(Parse("<s selected='-1'/>"));
    EXPECT_EQ(state(), std::tuple(0, true, false, 1));
}

TEST_F(TabSetTest, FittedTabsFillTheRow) {
    auto& tabs = ShowTabs("fitallbuttons='1'", 3);
    EXPECT_FALSE(Find("Up").IsVisible());
    const auto widening = [&] { return tabs.GetTabRect(2).Width() - tabs.GetTabRect(0).Width(); };
    EXPECT_NEAR(widening(), 0, 1);
    EXPECT_EQ(tabs.GetTabRect(2).right, tabs.GetFrameRect().right);
    tabs.equalWidths = false;
    // Each tab keeps its own width and gets an equal part of the difference, so the third stays 80
    // - 60 = 20 pixels wider than the first. Rounding three widths explains the larger tolerance
    // at the right edge.
    EXPECT_NEAR(widening(), 20, 1);
    EXPECT_NEAR(tabs.GetTabRect(2).right, tabs.GetFrameRect().right, 3);
}

TEST_F(TabSetTest, ALongRowScrollsByItsButtonsAndToTheSelectedTab) {
    auto& tabs = ShowTabs("", 6);
    ASSERT_EQ(tabs.GetItemCount(), 6);
    EXPECT_FALSE(Find("Down").IsEnabled());
    // The bound ends the loop if the button never becomes disabled.
    for (int i = 0; i < 5 && Find("Up").IsEnabled(); i++) Click("Up");
    EXPECT_TRUE(IsInView(tabs, 5));
    EXPECT_FALSE(Find("Up").IsEnabled());
    // Scrolling moves the view, not the selection.
    EXPECT_EQ(tabs.GetSelected(), 0);
    Click("Down");
    EXPECT_FALSE(IsInView(tabs, 5));
    tabs.SetSelected(1);
    EXPECT_TRUE(IsInView(tabs, 1));
    // All 510 pixels fit now, so the scroll offset has to go back to zero.
    window.Resize({900, 100});
    EXPECT_EQ(tabs.GetTabRect(0).left, tabs.GetFrameRect().left);
}

TEST_F(TabSetTest, ItsMenuSelectsATabUnlessItIsCancelled) {
    auto& tabs = ShowTabs("", 6);
    RightClick(tabs);
    Choose(4);
    RightClick(tabs);
    PressKey(RKey::Escape);
    // One notification in all: the choice counts, the cancelled menu does not.
    EXPECT_EQ(std::pair(tabs.GetSelected(), notifications), std::pair(4, 1));
    EXPECT_TRUE(IsInView(tabs, 4));
    // A fitted row shows all of its tabs and opens no menu, so the main window stays the only one.
    tabs.SetFitAllButtons(true);
    RightClick(tabs);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(TabSetTest, TabsWithMarginsOverlap) {
    // Declared before the root control, so that it is destroyed after the controls that were given
    // its address. An overlap of 4 and a value of 8 for the other metrics make the edges below
    // computable.
    struct : RTexturedStyle {
        int GetMetric(RStdMetric metric) const override {
            return metric == RStdMetric::TabSetOverlapSize ? 4 : 8;
        }
    } style;
    style.Initialize();
    RControl root(nullptr, "root");
    root.SetStyle(&style);
    auto& tabs = root.Add<RTabSet>("tabs", true);
    for (const int width : {40, 60, 50}) tabs.AddItem({}, nullptr, width);
    tabs.size = {300, 20};
    // There is no window here to do the layout.
    tabs.Arrange();
    const auto edges = [&] {
        std::vector<int> found;
        for (int i = 0; i < 3; i++)
            found.insert(found.end(), {tabs.GetTabRect(i).left, tabs.GetTabRect(i).right});
        return found;
    };
    // Fitted to 300 pixels, the tabs run from 0 to the last pixel, 299.
    EXPECT_EQ(edges(), (std::vector{0, 102, 98, 200, 196, 299}));
    tabs.SetFitAllButtons(false);
    // Each tab gets a margin of 8 on both sides: 40 + 16 = 56 pixels, thus 0 to 55. The next
    // begins 4 pixels before that end, at 52, and is 60 + 16 = 76 wide.
    EXPECT_EQ(edges(), (std::vector{0, 55, 52, 127, 124, 189}));
    // Pixel 53 belongs to both of the first two tabs, and the first one gets it.
    EXPECT_EQ(tabs.FindTabAt({53, 5}), 0);
}
