#include "gui/controls/content_data.h"

#include <gtest/gtest.h>

#include "failure_message.h"
#include "geometry_printing.h"
#include "gui/raster/alpha_mask.h"
#include "pixel_drawer.h"
#include "xml/xml_item.h"

namespace {
class Caption : public testing::Test, public PixelDrawer {};

RContentDataPtr WithIcon(RImagePosition position) {
    return RContentDataPtr::CreateWithText("aa bbb", RStdIcon::Ok, position);
}

TEST_F(Caption, MeasuresEveryKindWithItsBorders) {
    // For "aa bbb c" the full width is 20 + 4 + 30 + 4 + 10 + 6 = 74 and the minimum is its
    // longest word, 30 + 6. At 56 there is room for 50, so it breaks into two lines: 24 + 6 = 30
    // high. The plain "aa bbb" does not wrap and stays 60 wide. A picture beside the text adds 16
    // and a gap of 3.
    const struct {
        RContentDataPtr content;
        RPoint size;
        int minimalWidth, heightAt56, widthAt30;
    } cases[] = {
        {{}, {0, 6}, 6, 6, 6},
        {"", {0, 18}, 6, 6, 6},
        {"aa bbb", {60, 18}, 60, 18, 60},
        {RContent::CreateText("aa bbb c", RTextFlags::Left), {74, 18}, 36, 30, 50},
        {RStdIcon::Ok, {22, 22}, 22, 22, 22},
        {RContent::CreateReference(nullptr), {0, 6}, 6, 6, 6},
        {RContentDataPtr::CreateWithText("", RStdIcon::Ok), {22, 22}, 22, 22, 22},
        {WithIcon(RImagePosition::Left), {79, 22}, 55, 30, 55},
        {WithIcon(RImagePosition::Above), {60, 37}, 36, 49, 60},
        {RContentDataPtr::CreateWithSTML("<b>a</b><p>aa bbb"), {60, 38}, 36, 50, 60},
        {RContentDataPtr::CreateWithSTML("<img bitmap=yes>"), {46, 46}, 46, 46, 46},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        EXPECT_EQ(row.content->GetSize(*this), row.size);
        EXPECT_EQ(row.content->GetMinimalWidth(*this), row.minimalWidth);
        EXPECT_EQ(row.content->GetHeightForWidth(*this, 56), row.heightAt56);
        EXPECT_EQ(row.content->GetWidthForHeight(*this, 30), row.widthAt30);
    }
}

TEST_F(Caption, PlacesPictureAndText) {
    constexpr RAlignment kCorner = RAlignment::Left | RAlignment::Top;
    // The area is 200 by 100. In the centred row the block is 79 by 22, so it starts at 60, 39 and
    // its icon at 63, 42; the text follows 16 + 3 further right.
    const struct {
        RImagePosition position;
        RAlignment alignment;
        RPoint icon, text;
    } cases[] = {
        {RImagePosition::Left, kCorner, {3, 42}, {22, 44}},
        {RImagePosition::Right, kCorner, {181, 42}, {3, 44}},
        {RImagePosition::Above, kCorner, {92, 3}, {3, 53}},
        {RImagePosition::Below, kCorner, {92, 81}, {3, 34}},
        {RImagePosition::Left, RAlignment::Center, {63, 42}, {82, 44}},
        {RImagePosition::Left, RAlignment::Right | RAlignment::Bottom, {124, 81}, {143, 83}},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        RContentDataPtr content = WithIcon(row.position);
        content.Edit().alignment = row.alignment;
        // Otherwise the search would also find the pixels of the row before.
        Erase();
        content->Paint(*this, GetRect());
        EXPECT_EQ(Find(kGreen), RRect::FromSize(row.icon, {16, 16}));
        EXPECT_EQ(Find(kWhite).TopLeft(), Word(row.text, 1).TopLeft());
    }
}

TEST_F(Caption, StaysInItsRectangleAndLeavesTheClipAsItWas) {
    // Edges are inclusive, so this is 20 by 18: high enough for one line with its borders, but too
    // narrow for a text that needs 60.
    RContentDataPtr("aaaaaa")->Paint(*this, {10, 0, 29, 17});
    EXPECT_EQ(Find(kWhite), Word({13, 3}, 2));
    EXPECT_EQ(GetClipRect(), GetRect());
}

TEST_F(Caption, PaintsAMaskInAColourOfTheStyle) {
    RAlphaMask mask;
    mask.Create(4, 4);
    mask.At(1, 2) = 255;
    RContentDataPtr content =
        RContent::CreateBitmap(&mask, RStdColor::Red, RImageFlags::Left | RImageFlags::Top);
    // Replaces the default border, which puts the mask's only set pixel at 5 + 1, 7 + 2.
    content.Edit().SetExtent({5, 7});
    content->Paint(*this, GetRect());
    EXPECT_EQ(Find(kRed), (RRect{6, 9, 6, 9}));
}

TEST_F(Caption, APainterHoldsOverTheTextAndGetsTheBoxInsideTheBorders) {
    struct Painter : RContentPainter {
        RPoint GetSize(const RContentData&, const RDrawer&) const override { return {20, 10}; }
        void Paint(const RContentData&, RDrawer& drawer, const RRect& rect) const override {
            drawer.FillRectangle(rect, kRed);
        }
    };
    RContentDataPtr content = "aaaaaa";
    content.Edit().painter = std::make_shared<Painter>();
    content.Edit().alignment = RAlignment::Center;
    content->Paint(*this, GetRect());
    // With borders the painter's 20 by 10 takes 26 by 16, centred at 87, 42; the painter receives
    // the part inside, from 90, 45.
    EXPECT_EQ(Find(kRed), (RRect{90, 45, 109, 54}));
    EXPECT_TRUE(Find(kWhite).IsEmpty());
}

TEST_F(Caption, EditingLeavesOtherHoldersAlone) {
    const RContentDataPtr first = "first", empty;
    // Copies share their data until Edit is called on one of them, and that includes the data of
    // an empty caption. A text provider goes before the stored text until SetText replaces it.
    RContentDataPtr second = first, third = empty;
    second.Edit().textProvider = [] { return RString("provided"); };
    third.Edit().SetText("third");
    EXPECT_EQ(first.GetText(), "first");
    EXPECT_EQ(second.GetText(), "provided");
    EXPECT_TRUE(empty->IsEmpty());
    second.Edit().SetText("second");
    EXPECT_EQ(second.GetText(), "second");
}

TEST_F(Caption, ReadsADescription) {
    RXmlItem element;
    element.SetAttributes({{"text", "ab"},
                           {"bitmap", "yes"},
                           {"icon", "ok"},
                           {"font", "Bold"},
                           {"spacebetweentextandbitmap", "10"},
                           {"borderx", "50"}});
    RContentDataPtr content = "single";
    content.Edit().LoadAttributes(element);
    // 16 for the icon, 10 for the gap, 20 for the text and 6 for the borders make 52. So the icon
    // is used and not the bitmap, and borderx has no effect here.
    EXPECT_EQ(content->GetSize(*this), (RPoint{52, 26}));

    element.SetAttribute("stml", "a b");
    content.Edit().LoadAttributes(element);
    // The markup takes the place of both text and icon: 10 + 4 + 10 + 6 = 30.
    EXPECT_EQ(content->GetSize(*this), (RPoint{30, 26}));
    EXPECT_FALSE(content->IsWrapping());

    element.SetAttribute("alignment", "middle");
    EXPECT_EQ(FailureMessage([&] { content.Edit().LoadAttributes(element); }),
              "Invalid RAlignment identifier to parse (middle).");
}
}  // namespace
