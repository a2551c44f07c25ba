/*
 * Checks that static controls follow a change of their content, in size and in paint. One test
 * loads a longer, wrapping text into a narrow window and measures its height; the other swaps a
 * text for content that paints itself and reads a pixel back.
 */
#include "gui/controls/static.h"

#include "control_fixture.h"
#include "gui/layout/side_layout.h"
#include "gui/raster/drawer.h"
#include "xml/xml_item.h"

namespace {
using Statics = ControlFixture;

TEST_F(Statics, APlasticTextFromADescriptionGetsTheLinesThatItsWidthNeeds) {
    RWindow window(nullptr, {}, "Note");
    window.minimalClientSize = {150, 0};
    auto& text = window.AddLayout<RLayoutTop>().Add<RStaticMultiLine>("text", "one", kCaptionText);
    // Has to be measured before the description replaces the single word.
    const int oneLine = text.GetContentSize().y;
    RXmlItem element;
    element.SetAttributes(
        {{"plastic", "1"}, {"text", "Many more words than one line of this window can ever hold."}});
    text.Load(element);
    window.Show();
    // The window must not widen to hold the text on one line; the text has to grow in height
    // instead.
    EXPECT_LT(text.GetWidth(), 200);
    EXPECT_GT(text.GetHeight(), 2 * oneLine);
    EXPECT_GE(text.GetHeight(), MeasureContentHeight(text.GetContent(), text, text.GetWidth()));
}

TEST_F(Statics, ANewContentIsPainted) {
    RWindow window(nullptr, {}, "Note", {200, 100});
    auto& text = window.AddClient<RStatic>("text", "before", true);
    window.Show();
    // Lets the first content appear, so that the second one really replaces something on the
    // screen.
    Pump();
    const RColor red{.red = 255};
    RContentDataPtr painted;
    // The callback refers to the colour instead of copying it, so the colour must still exist when
    // the control is painted.
    painted.Edit().paintCallback = [&](const RContentData&, RDrawer& drawer, const RRect& rect) {
        drawer.FillRectangle(rect, red);
    };
    text.SetContent(painted);
    Pump();
    EXPECT_TRUE(PixelAt(text, Middle(text)) == red);
}
}  // namespace
