/*
 * Checks how a style definition becomes pictures, fonts, sizes and colors. Each test edits the
 * fixture's copy of the built-in definition and calls Load, which writes it to a stream, reads it
 * into the style and initializes it; expectations then query the style. Calling Initialize without
 * Load gives the built-in look, which serves as the known state before a failing load.
 */
#include "comma_locale.h"
#include "failure_message.h"
#include "gui/controls/panel.h"
#include "style_fixture.h"
#include "values/identifiers.h"

using StyleDefinition = StyleFixture;

TEST_F(StyleDefinition, TheBuiltInOneHasEveryPictureAndFont) {
    style.Initialize();
    for (int i = 0; i < kStdIcons.Count(); i++)
        EXPECT_EQ(style.GetIcon(RStdIcon(i))->GetSize(), (RPoint{16, 16})) << kStdIcons.NameOf(i).ToUTF8();
    for (int i = 0; i < kStdBitmaps.Count(); i++)
        EXPECT_EQ(style.GetBitmap(RStdBitmap(i))->GetSize(), (RPoint{40, 40})) << i;
    for (int i = 0; i < kStdFonts.Count(); i++)
        EXPECT_GT(style.GetFont(RStdFont(i)).GetTextWidth("Gain"), 16);
}

TEST_F(StyleDefinition, FactorsScaleDefaultSizesFontsAndSomeMetricsInAnyLocale) {
    // Stays in force to the end of the test, so "1.5" has to be read with a point although the
    // locale uses a comma.
    const CommaLocale locale;
    Replace(R"(<defaultcontrolsizes x="30" y="31" buttonx="101"/>)");
    Replace(R"(<minimalcontrolsizes x="40" y="9" editx="70"/>)");
    definition.GetRequiredSubItem("fonts").RemoveSubItems("large4");
    SetFactors("1.5", "0.5");
    Load();

    // The width is 101 * 1.5 = 151.5, cut to 151.
    EXPECT_EQ(style.GetDefaultSize(RControlType::Button), (RPoint{151, 31}));  // the minimal height holds
    // The default width of 30 lies below the minimum of 40, and the minimum is scaled as well: 40
    // * 1.5 = 60. In the same way the edit field gets 70 * 1.5 = 105.
    EXPECT_EQ(style.GetDefaultSize(RControlType::Static).x, 60);
    EXPECT_EQ(style.GetDefaultSize(RControlType::Edit).x, 105);
    EXPECT_EQ(style.GetDefaultSize(RControlType::Empty), RPoint{});
    EXPECT_EQ(style.GetMetric(RStdMetric::VSplitterSize), 7);
    EXPECT_EQ(style.GetMetric(RStdMetric::HSplitterSize), 2);
    EXPECT_EQ(style.GetMetric(RStdMetric::WindowBorderSizeY), 7);
    EXPECT_EQ(style.GetCaptionHeight(RControlType::Panel, RCaptionType::Normal, false), 14);
    // The font's element has been removed, but its fallback follows the vertical factor too: 66 *
    // 0.5 = 33.
    EXPECT_EQ(style.GetFont(RStdFont::Large4).GetRequestedHeight(), 3 * 22 * 0.5);
}

TEST_F(StyleDefinition, IconsAreScaledOnlyWhereItPays) {
    const struct {
        const char *x, *y;
        // Enlarging starts at 1.5, so 1.25 and 1.49 leave 16 pixels. Once one axis shrinks, both
        // are scaled: 16 * 0.9 = 14.4 gives 14 and 16 * 1.2 = 19.2 gives 19. Zero, negative
        // factors and nan count as 1.
        RPoint size;
    } cases[] = {{"1.25", "1.49", {16, 16}},
                 {"1.5", "1", {24, 16}},
                 {"0.9", "1.2", {14, 19}},
                 {"0", "nan", {16, 16}},
                 {"-2", "2", {16, 32}}};
    for (const auto& [x, y, size] : cases) {
        SetFactors(x, y);
        Load();
        EXPECT_EQ(style.GetIcon(RStdIcon::Ok)->GetSize(), size) << x << " " << y;
    }
}

TEST_F(StyleDefinition, AFaceThatIsNotInstalledGivesWayToTheEmbeddedFont) {
    // The face asks for a height of 30, but since it isn't found, both the embedded font and its
    // own height of 9 apply.
    definition.GetRequiredSubItem("fonts").GetRequiredSubItem("small") =
        Parse(R"(<small id="Inter-Italic" height="9"><face name="No such face" height="30"/></small>)");
    Load();
    EXPECT_TRUE(style.GetFont(RStdFont::Small).GetDescriptor().italic);
    EXPECT_EQ(style.GetFont(RStdFont::Small).GetRequestedHeight(), 9);
}

TEST_F(StyleDefinition, ColorsFollowStateAndInversion) {
    Replace(R"(<colors text="000000C8" shape="FFFFFF" highlight="0" light="0" dark="0" red="FF0000" green="0"
                       blue="0" disabledalpha="0.5" clickedalpha="2"/>)");
    Replace(R"(<contentrendering><panel invert="1"/><button invert="0"/></contentrendering>)");
    Load();
    RControl root(nullptr, "root");
    RControl& panel = root.Add<RPanel>();
    RControl& inherits = panel.Add<RControl>("", RControlType::Static);
    RControl& refuses = panel.Add<RControl>("", RControlType::Button);
    // The panel itself is left out: its child has to learn of the inversion from its parent, not
    // from an earlier call.
    for (RControl* control : {&root, &inherits, &refuses}) style.UpdateContentInversion(*control);

    EXPECT_EQ(Hex(style.GetColor(RStdColor::Text, nullptr, 0)), "000000C8");
    // Without kDrawEnabled the control is drawn disabled, and C8 (200) * 0.5 gives 64 (100).
    // Clicked would give 400 and is capped at FF. The line before passes no control, so no state
    // applies.
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Text, &root, 0)), "00000064");
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Text, &root, kDrawEnabled | kDrawClicked)), "000000FF");
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Red, &root, kDrawEnabled)), "AA0000FF");
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Red, &inherits, kDrawEnabled)), "FF0000FF");
    // The panel inverts its contents, so white turns black here. The button's own invert="0" ends
    // that for itself and keeps white.
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Shape, &inherits, kDrawEnabled)), "000000FF");
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Shape, &refuses, kDrawEnabled)), "FFFFFFFF");
    // Over a selection the inversion is lifted, and the color is the defined one again.
    inherits.flags.paintedOverSelection = true;
    EXPECT_EQ(Hex(style.GetColor(RStdColor::Shape, &inherits, kDrawEnabled)), "FFFFFFFF");
}

TEST_F(StyleDefinition, AnIncompleteOneSaysWhatIsWrongAndLeavesTheStyle) {
    style.Initialize();
    SetFactors("2", "2");
    const std::pair<const char*, const char*> cases[] = {
        {"<colors/>", "Could not find required attribute (text)."},
        {"<fonts><normal id='lost'/></fonts>", "Cannot find requested resource (lost)."},
        {"<splitter/>", "Could not find required subitem (vimage)."},
        {"<button><image/></button>", "Could not find required subitem (normal)."},
        {"<button><image><normal><image/></normal></image></button>",
         "Could not find required attribute (id)."},
        {"<button><image fill='Tile'/></button>", "Invalid RBitmapFill identifier to parse (Tile)."},
    };
    for (const auto& [xml, message] : cases) {
        RXmlItem& element = definition.GetRequiredSubItem(Parse(xml).GetName());
        // The broken element is swapped in and the sound one kept, so that each case has a single
        // fault.
        const RXmlItem sound = std::exchange(element, Parse(xml));
        EXPECT_EQ(FailureMessage([&] { Load(); }), message);
        element = sound;
        style.Initialize();
        // The definition asks for a factor of 2. A result of 10 shows that the failed load has
        // taken over nothing, not even the values it could read.
        EXPECT_EQ(style.ScaleX(10), 10) << xml;
    }

    // These three may be missing or wrong.
    definition.RemoveSubItems("radiobutton");
    definition.RemoveSubItems("rotator");
    Replace("<knob><image/></knob>");
    Load();
    EXPECT_EQ(style.ScaleX(10), 20);
}
