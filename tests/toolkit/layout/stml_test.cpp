#include "gui/layout/stml/stml.h"

#include <gtest/gtest.h>

#include "failure_message.h"
#include "geometry_printing.h"
#include "gui/controls/content_data.h"
#include "pixel_drawer.h"

namespace {
class StyledText : public testing::Test, public PixelDrawer {
protected:
    RPoint SizeAt(const RSTML& text, int width) {
        RPoint size;
        size.y = text.GetHeightForWidth(*this, width, &size.x);
        return size;
    }
    RPoint SizeAt(const RString& markup, int width = 200) { return SizeAt(RSTML(markup), width); }
    void Paint(const RString& markup, RPoint size = {200, 100}) {
        Erase();
        RSTML(markup).Render(*this, RRect::FromSize({}, size));
    }
};

TEST_F(StyledText, MeasuresParagraphsObjectsAndTables) {
    const struct {
        const char* markup;
        int width;
        RPoint size;
    } cases[] = {
        {"", 200, {0, 0}},
        {"<p/>", 200, {0, 12}},
        {"  abc   def", 200, {64, 12}},
        {"abc def", 63, {30, 24}},
        {"abcdef", 45, {40, 24}},
        {"a&#10;&#10;bc", 200, {20, 36}},
        {"a<p>bb</p> <p>c", 200, {20, 48}},
        {"a<B>b</i> c</b></b>", 200, {34, 20}},
        {"<b>a</b> bbb", 30, {30, 32}},
        {"<p singleline=1>abc def&#10;a", 20, {64, 12}},
        {"<img icon=Save> a", 200, {30, 16}},
        {"<img icon=save bitmap=yes><img bitmap=yes><img number=7 icon=save>", 200, {56, 40}},
        {"a<hline>b<hline size=3 vspace=0 hspace=20>", 200, {41, 40}},
        {"a<unknown x=1>b<!-- c --></img></tr></td>", 200, {20, 12}},
        {"<li>aa bb</li>", 200, {24 + 48, 20}},
        {"<tr>dropped<td>a<td>bb</td>dropped<td>c</tr>d", 200, {73, 28}},
        {"<tr cellspaces=5 border=1 padding=2><td width=30 padding=0>a<td autosize=1>b", 200, {59, 22}},
        {"<tr height=MaxStdIconSizeX><td width=xspaceinrcontent>", 200, {7, 3}},
        {"<tr><td width=100%>a<td>b</tr>", 200, {14, 16}},
        {"<tr><td padding=0><tr><td>a</tr>b</tr>c", 200, {14, 40}},
    };
    for (const auto& [markup, width, size] : cases) EXPECT_EQ(SizeAt(markup, width), size) << markup;
}

TEST_F(StyledText, FindsTheNarrowestWidthForAHeight) {
    const RSTML text("aa bbb <img icon=ok>cc d");
    EXPECT_EQ(text.GetMinimalWidth(*this), 36);
    EXPECT_EQ(text.GetMinimalHeight(*this), 16);
    EXPECT_EQ(text.GetWidthForHeight(*this, 5), 108);
    EXPECT_EQ(text.GetWidthForHeight(*this, 28), 54);
    EXPECT_TRUE(text.IsWrapping());
    EXPECT_FALSE(RSTML("<tr><td>a b", true).IsWrapping());
}

TEST_F(StyledText, PaintsWhereItsAlignmentSays) {
    const struct {
        const char* markup;
        RColor color;
        RRect place;
    } cases[] = {
        {"ab", kWhite, Word({0, 0}, 2)},
        {"<center>ab</center>", kWhite, Word({90, 0}, 2)},
        {"<right>a</right><cred>b", kRed, Word({190, 12}, 1)},
        {"<b>a</b><cred>b", kRed, Word({10, 8}, 1)},
        {"<cred>a<cblue>b</cblue>c</cred>d", kBlue, Word({10, 0}, 1)},
        {"<alpha value=0>a</alpha>b", kWhite, Word({10, 0}, 1)},
        {"a<img icon=ok>", kGreen, {10, 0, 25, 15}},
        {"<b>a</b><img icon=ok valign=bottom>", kGreen, {10, 4, 25, 19}},
        {"<hline alpha=255>", kBlue, {6, 5, 193, 5}},
        {"a<rectangle width=50% height=10 align=right bordercolor=0000FF>", kRed, {101, 13, 198, 20}},
        {"<indicator width=101 height=9 value=0.75 middle=0.5 bordercolor=00000000>", kRed, {50, 1, 75, 7}},
        {"<indicator width=101 height=9 min=1 max=1 bordercolor=00000000>", kRed, {0, 1, 0, 7}},
        {"<tr><td><td fill=FF0000><td>a", kRed, {66, 0, 131, 15}},
        {"<tr><td width=100 padding=0><td width=50% fill=FF0000>a", kRed, {100, 0, 149, 15}},
        {"<tr height=100%><td valign=bottom>a", kWhite, Word({2, 86}, 1)},
        {"a<tr height=50%><td valign=center><cred>a", kRed, Word({2, 28}, 1)},
        {"a<ci>b</ci>", kWhite, {1, 0, 19, 11}},
        {"<p invert=1>ab", kWhite, {0, 0, 199, 11}},
    };
    for (const auto& [markup, color, place] : cases) {
        Paint(markup);
        EXPECT_EQ(Find(color), place) << markup;
    }
}

TEST_F(StyledText, MarkedAndInvertedTextShowsAgainstItsBox) {
    for (const char* markup : {"<ci>a", "<p invert=1>a"}) {
        Paint(markup);
        EXPECT_LT(picture.At(1, 9).red, 10) << markup;
        EXPECT_GT(picture.At(2, 9).red, 200) << markup;
    }
    Paint("<tr><td invert=1 padding=0><p invert=1>a");
    EXPECT_GT(picture.At(1, 9).red, 200);
    EXPECT_LT(picture.At(2, 9).red, 20);
}

TEST_F(StyledText, JustifiesAllButTheLastLine) {
    Paint("a <cred>b</cred> cc <cblue>d", {44, 100});
    EXPECT_EQ(Find(kRed), Word({28, 0}, 1));
    EXPECT_EQ(Find(kBlue), Word({24, 12}, 1));
}

TEST_F(StyledText, TagSetsStandForTheirTagsAndEndWhenTheyNameThemselves) {
    Paint(
        "<tagset name=\"name\"><b><warm></tagset><tagset name=warm><cred><NAME></tagset><name>a</name><p>b");
    EXPECT_EQ(Find(kRed), Word({0, 8}, 1));
    EXPECT_EQ(Find(kWhite), Word({0, 20}, 1));
}

TEST_F(StyledText, ShowsTheImagesOfItsOwner) {
    const RBitmap wide(30, 5), high(5, 30);
    RSTML text("<img number=64><img id=logo>");
    const RSTML before = text;
    text.AddImage(64, &wide);
    text.AddImage(0x6F676F6C, &high);
    EXPECT_EQ(SizeAt(text, 200), (RPoint{35, 30}));
    EXPECT_EQ(SizeAt(before, 200).x, 0);
}

TEST_F(StyledText, BrokenMarkupShowsUpToTheFault) {
    RString deep = "ab";
    for (int i = 0; i < 100000; i++) deep += "<li>";
    for (const RString& markup : {RString("ab<p singleline>cccc"), RString("ab</li>cccc"), deep}) {
        EXPECT_NE(FailureMessage([&] { RSTML().SetText(markup); }), "no failure");
        Paint(markup);
        EXPECT_EQ(Find(kWhite), Word({0, 0}, 2));
    }
}

TEST_F(StyledText, AnEscapedTextIsNoMarkup) {
    const RString text = "a<b>c</li> &lt; <";
    EXPECT_EQ(SizeAt(EscapeMarkup(text), 1000), (RPoint{GetFont(RStdFont::Normal).GetTextWidth(text), 12}));
}
}  // namespace
