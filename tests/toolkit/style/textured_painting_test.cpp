/*
 * Paints single style elements and whole controls into bitmaps and checks the pixels, with no
 * window on the screen. Read turns a piece of XML into an element, and the two Paint functions
 * draw an element or a control into a fresh picture; Bounds then measures the area of the pixels
 * that pass a test. Controls hang below a root that carries the fixture's style, which each test
 * may scale or recolor before it paints.
 */
#include "failure_message.h"
#include "gui/controls/check_box.h"
#include "gui/controls/knob.h"
#include "gui/controls/tracker.h"
#include "gui/style/style_drawer.h"
#include "gui/style/textured_element.h"
#include "style_fixture.h"
#include "values/unit_values.h"

namespace {
class TexturedPainting : public StyleFixture {
public:
    TexturedPainting() {
        style.Initialize();
        // Controls added to root are drawn with this style. It belongs to the base class, so it is
        // destroyed after root and stays valid for it.
        root.SetStyle(&style);
    }

    RTexturedStyleElement Read(const std::string& xml) {
        RTexturedStyleElement element;
        element.Read(Parse(xml), {definition, RStyleTables(definition)});
        return element;
    }
    static RBitmap Paint(const RTexturedStyleElement& element, RPoint size, uint8_t state = kDrawEnabled) {
        RBitmap picture(size.x, size.y);
        RDrawerToRBitmap drawer(picture);
        element.Draw(drawer, picture.GetRect(), state);
        return picture;
    }
    RBitmap Paint(RControl& control, RPoint size) {
        // The size is set directly, as no layout runs here.
        control.size = size;
        RBitmap picture(size.x, size.y);
        RStyleDrawer drawer(control, &picture);
        style.DrawFrame(control, drawer);
        return picture;
    }
    static RValueHolder At(double position) { return std::make_unique<RValuePercents>(+position, 0, 1); }
    /// Around the pixels that pass the test.
    static RRect Bounds(const RBitmap& picture, bool (*test)(RColor)) {
        RRect bounds;
        for (int y = 0; y < picture.GetHeight(); y++)
            for (int x = 0; x < picture.GetWidth(); x++)
                if (test(picture.At(x, y))) bounds = bounds.Union({x, y, x, y});
        return bounds;
    }
    static bool IsAccent(RColor color) { return color.red < 10 && color.blue > 240; }

    RControl root{nullptr, "root"};
};
}  // namespace

TEST_F(TexturedPainting, AStateTakesTheNearestImageButItsOwnAlpha) {
    const RTexturedStyleElement element = Read(R"(
        <e op="Copy" normalalpha="1" Focusedalpha="2" HLalpha="3" FocusedHLalpha="4" Clickedalpha="5"
           ClickedHLalpha="6" Disabledalpha="7">
          <normal color="110000" Gradient="0"/><focused color="220000" Gradient="0"/>
          <hl color="330000" Gradient="0"/><clickedhl color="440000" Gradient="0"/>
        </e>)");
    // There is no image for clicked, focused and highlighted together with focused, or disabled.
    // Clicked and focused, for example, falls back to the focused image (22) but keeps the alpha
    // of clicked (5).
    const std::pair<int, const char*> cases[] = {
        {0, "11000001"},
        {kDrawFocused | kDrawHighlighted, "22000004"},
        {kDrawHighlighted, "33000003"},
        {kDrawClicked, "11000005"},
        {kDrawClicked | kDrawFocused, "22000005"},
        {kDrawClicked | kDrawFocused | kDrawHighlighted, "44000006"},
    };
    for (const auto& [state, color] : cases)
        EXPECT_EQ(Hex(Paint(element, {1, 1}, kDrawEnabled | state).At(0, 0)), color) << state;
    // Without kDrawEnabled the other flags no longer count: normal image, alpha of disabled.
    EXPECT_EQ(Hex(Paint(element, {1, 1}, kDrawClicked | kDrawHighlighted).At(0, 0)), "11000007");
}

TEST_F(TexturedPainting, AGradientIsNotInheritedAndTurnsInTheMiddle) {
    const RBitmap picture =
        Paint(Read(R"(<e Gradient="0" color="000000" rectangleborderx="1"><normal/></e>)"), {3, 40});
    EXPECT_EQ(picture.At(0, 0).alpha, 0);
    EXPECT_EQ(picture.At(1, 0).green, 0);
    EXPECT_NEAR(picture.At(1, 20).green, 16, 2);
    EXPECT_NEAR(picture.At(1, 39).green, 0, 1);
}

TEST_F(TexturedPainting, CornersStayAndEachOtherPartFillsInItsOwnWay) {
    RBitmap source(4, 4), picture(8, 6);
    // The pixels carry the letters a to p, row by row, so the picture can be read as text.
    for (int i = 0; i < 16; i++) source.GetPixels()[i] = {.red = static_cast<uint8_t>('a' + i)};
    RDrawerToRBitmap drawer(picture);
    DrawNinePart(drawer, picture.GetRect(), source,
                 {.corner = {1, 1},
                  .fill = RBitmapFill::Pattern,
                  .hfill = RBitmapFill::HPattern,
                  .vfill = RBitmapFill::VPattern},
                 255, RColorOp::Alphablend);
    std::string letters;
    for (const RColor pixel : picture.GetPixels()) letters += static_cast<char>(pixel.red);
    // The corners a, d, m and p stay single. The width of 8 leaves 6 columns for the repeated pair
    // "bc", and the height of 6 leaves 4 rows for the two middle rows in turn.
    EXPECT_EQ(letters,
              "abcbcbcd"
              "efgfgfgh"
              "ijkjkjkl"
              "efgfgfgh"
              "ijkjkjkl"
              "mnononop");
}

TEST_F(TexturedPainting, TheFirstFrameThatFitsIsDrawnAfterItsColorChanges) {
    const RTexturedStyleElement element = Read(R"(
        <e><normal>
          <image id="windowtitle" minw="30" changebrightness="0.5"/>
          <image id="windowtitle" hcorner="5" changecontrast="0"/>
        </normal></e>)");
    // At a width of 30 the first frame fits. At 29 its minimum rules it out and the second is
    // used, where a contrast of 0 turns everything to middle gray. At 10 the two corners of 5
    // leave nothing between them, so neither is drawn.
    EXPECT_EQ(Hex(Paint(element, {30, 4}).At(5, 2)), "C1C1C1FF");
    EXPECT_EQ(Hex(Paint(element, {29, 4}).At(5, 2)), "7F7F7FFF");
    EXPECT_EQ(Paint(element, {10, 4}).At(5, 2).alpha, 0);
}

TEST_F(TexturedPainting, AMissingPictureShowsNothingAndFillNoneFailsOnlyWhenDrawn) {
    const auto lost =
        Read(R"(<e hcorner="9" vcorner="9" fill="Pattern"><normal><image id="x"/></normal></e>)");
    // The corners of 9 are dropped along with the picture they would have cut up, and painting
    // goes through without an exception.
    EXPECT_EQ(lost.GetNormal().frames[0].geometry.layout.corner, RPoint{});
    EXPECT_TRUE(Bounds(Paint(lost, {40, 40}), [](RColor color) { return color.alpha > 0; }).IsEmpty());

    // Reading accepts this fill; the error comes with the first attempt to draw.
    const auto none = Read(R"(<e fill="None"><normal><image id="card"/></normal></e>)");
    EXPECT_EQ(FailureMessage([&] {
                  Paint(none, {40, 40});
              }),
              "Invalid bitmap layout flags specified for processing.");
}

TEST_F(TexturedPainting, MainColorsTintPicturesAndRectangles) {
    RControl& window = root.Add<RControl>("", RControlType::Window);
    RControl& panel = root.Add<RControl>("", RControlType::Panel);
    EXPECT_EQ(Hex(Paint(window, {60, 60}).At(30, 30)), "1B1E21FF");
    EXPECT_EQ(Hex(Paint(panel, {60, 60}).At(30, 30)), "282C31FF");

    style.SetMainColor(0, RColor::FromHexString("FF0000FF"));
    // The new color shows after Initialize. Pure red leaves no green or blue in either result.
    style.Initialize();
    EXPECT_EQ(Hex(Paint(window, {60, 60}).At(30, 30)), "210000FF");
    EXPECT_EQ(Hex(Paint(panel, {60, 60}).At(30, 30)), "310000FF");
}

TEST_F(TexturedPainting, ATrackerFillsUpToWhereAClickGivesItsValue) {
    RTracker& tracker = root.Add<RTracker>("", At(0.25), At(0.75));
    // 119 and 120 lie on both sides of the width from which the tracker makes room for its value
    // button.
    for (const int width : {119, 120, 300}) {
        const RRect filled = Bounds(Paint(tracker, {width, 16}), IsAccent);
        // The value at x = 1 is what one pixel stands for, so the filled part may be off by two
        // pixels at either end.
        const double pixel = style.GetTrackerValueAt(tracker, 1);
        EXPECT_NEAR(style.GetTrackerValueAt(tracker, filled.left), 0.25, 2 * pixel);
        EXPECT_NEAR(style.GetTrackerValueAt(tracker, filled.right), 0.75, 2 * pixel);
        EXPECT_EQ(style.GetTrackerValueButtonRect(tracker).Width(), width < 120 ? 0 : 92);
    }
}

TEST_F(TexturedPainting, ACheckMarkGrowsWithTheSizeFactorAndStaysWhole) {
    for (const char* factor : {"1", "2"}) {
        SetFactors(factor, factor);
        Load();
        RCheckBox& box = root.Add<RCheckBox>("");
        // Counting pixels above half alpha leaves out the soft edges, so the mark can be compared
        // exactly: 14 pixels at factor 1 and 28 at factor 2.
        const RRect mark =
            Bounds(Paint(box, style.GetDefaultSize(box)), [](RColor color) { return color.alpha > 128; });
        EXPECT_EQ(mark.Size(), style.Scale({14, 14}));
    }
}

TEST_F(TexturedPainting, AKnobsDialStaysRoundAndClearOfItsText) {
    for (const char* factor : {"1", "2"}) {
        // Just the vertical factor changes. The dial takes its width from it too, or it would turn
        // into an ellipse.
        SetFactors("1", factor);
        Load();
        RKnob& knob = root.Add<RKnob>("", At(0));
        // The extra 20 pixels of height must not enlarge the dial, which stays near 24 pixels
        // times the factor.
        const RBitmap picture = Paint(knob, style.GetDefaultSize(knob) + RPoint{0, 20});
        // Takes the opaque pixels with little blue, which keeps the blue pointer out of the
        // measure.
        const RRect disc = Bounds(picture, [](RColor color) { return color.alpha > 240 && color.blue < 30; });
        EXPECT_NEAR(disc.Width(), style.ScaleY(24), 4);
        EXPECT_NEAR(disc.Height(), disc.Width(), 1);

        const RRect pointer = Bounds(picture, IsAccent);  // at the lower left
        EXPECT_LT(pointer.right, (disc.left + disc.right) / 2);
        // y grows downwards, so a larger value means lower.
        EXPECT_GT(pointer.top, (disc.top + disc.bottom) / 2);

        // The way there and back: the size worked out for a client area of 150 by 30 must give
        // exactly that area again, beginning to the right of the dial.
        knob.size = style.GetSizeForClientSize(knob, {150, 30}, true);
        RRect frame, content;
        style.GetClientRects(knob, frame, content);
        EXPECT_EQ(content.Size(), (RPoint{150, 30}));
        EXPECT_GE(content.left, style.ScaleY(36));
    }
}
