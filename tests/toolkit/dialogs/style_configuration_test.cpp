/*
 * Changes a style through its configuration windows and checks the effect on real windows by their
 * pixels and sizes. The fixture loads a style and opens a StyledWindow with it. Configure then
 * opens the configuration over that window and stores in changed whether anything was altered.
 * Style files written by Install or by hand, some of them damaged, test how styles are chosen,
 * restored, saved and loaded.
 */
#include "gui/dialogs/style_configuration.h"

#include <fstream>

#include "../style/style_fixture.h"
#include "core/file.h"
#include "gui/controls/edit.h"
#include "gui/controls/panel.h"
#include "gui/controls/static.h"
#include "gui/controls/tracker.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/list_box.h"
#include "streams/file_stream.h"

namespace {
/// A window of a size that the style decides.
struct StyledWindow : RWindow {
    explicit StyledWindow(RStyle& style) : RWindow(nullptr, "", "") {
        SetStyle(&style);
        // The window gets no size of its own. It follows from this minimum and the style's
        // measures, so a changed resize factor shows in the window's size.
        AddClient<RPanel>("panel").minimalClientSize = {200, 100};
        Show();
    }
};

class StyleConfigurationTest : public StyleFixture {
public:
    StyleConfigurationTest() {
        // The folder is set and the style loaded before the window is made, since the window takes
        // its looks and its size from the style.
        style.stylesFolder = folder;
        RFile::CreatePath(folder);
        Load();
        window.emplace(style);
    }

    void Configure() {
        changed.reset();
        Run([this] { changed = style.ShowConfiguration(&*window); });
    }
    /// A style is known by its spacing; the built-in one has 3.
    void Install(const RString& name, int spacing) {
        // The spacing is the mark by which Spacing later tells which file was loaded.
        definition.SetAttribute("deflayoutspace", spacing);
        RStdFileStream file(RPath::Combine(folder, name), RStdFileStream::Mode::Create);
        definition.SaveToStream(file);
    }
    int Spacing() const { return style.GetMetric(RStdMetric::DefLayoutSpace); }
    void MakeSurfacesRed() {
        Click("maincoloreditor0");
        Click("hex");
        // Selects the old value, so that the typed one replaces it.
        PressKey('A', RModifier::Ctrl);
        Type("FF0000");
        Click("buttonok");
    }
    RColor Surface() { return PixelAt(*window, Middle(*window)); }

    const RString folder = RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), "styles");
    std::optional<StyledWindow> window;
    std::optional<bool> changed;
};

TEST_F(StyleConfigurationTest, ChangesShowAtOnceAndOnlyCancelTakesThemBack) {
    const RColor surface = Surface();
    const RPoint size = window->size;
    Configure();
    // Confirming without a change reports false.
    Click("ok");
    EXPECT_EQ(changed, false);

    // Cancel comes first because it restores the state that both rounds compare with. Escape keeps
    // the changes, as the stored values below confirm.
    for (const bool cancels : {true, false}) {
        Configure();
        MakeSurfacesRed();
        EXPECT_GT(Surface().red, 2 * Surface().blue);
        Find<RTracker>("resizex").SetNormalizedValue(1);
        Pump();
        // The far end of the tracker is factor 2, so the panel's minimum of 200 adds at least
        // another 200.
        EXPECT_GE(window->GetWidth(), size.x + 200);
        cancels ? Click("cancel") : PressKey(RKey::Escape);
        EXPECT_EQ(changed, true);
        EXPECT_EQ(Surface() == surface, cancels);
        EXPECT_EQ(window->size == size, cancels);
    }
    RXmlItem stored;
    style.StoreConfiguration(stored);
    EXPECT_EQ(stored.GetAttribute("maincolor0"), "FF0000FF");
    EXPECT_EQ(stored.GetAttribute("ResizeX"), "2");
}

TEST_F(StyleConfigurationTest, EachMainColorReachesWhatItsLabelNames) {
    RControl& panel = Find(*window, "panel");
    panel.SetCaption("Title", RCaptionType::Normal);
    RControl& edit = panel.AddLayout<RLayoutTop>().Add<REdit>("edit");
    window->Refresh();
    // The index of a place is the number of the main color it tests: the panel's surface, its
    // caption 12 pixels from the top, and the edit field.
    const std::pair<RControl&, RPoint> places[] = {
        {panel, Middle(panel)}, {panel, {Middle(panel).x, 12}}, {edit, Middle(edit)}};
    for (int i = 0; i < std::ssize(places); i++) {
        const auto redness = [&](RColor mainColor) {
            style.SetMainColor(i, mainColor);
            style.Initialize();
            style.RefreshWindows();
            const RColor pixel = PixelAt(places[i].first, places[i].second);
            // Red minus green measures the tint and not the brightness, so a lighter or darker
            // surface alone does not count.
            return pixel.red - pixel.green;
        };
        const RColor usual = style.GetMainColor(i);
        // The tinted value is taken first, and measuring the usual color afterwards also restores
        // it for the next place.
        const int tinted = redness(RColor::FromHexString("FF0000FF"));
        EXPECT_GT(tinted, redness(usual) + 2) << i;
    }
}

TEST_F(StyleConfigurationTest, AnotherEditorFollowsAtItsNextTick) {
    RWindowSystem other(std::make_unique<RBitmapDisplay>());
    std::optional<StyledWindow> far;
    // This window belongs to the other system, so it is created and later destroyed inside that
    // system's Run.
    other.Run([&] { far.emplace(style); });
    Configure();
    Find<RTracker>("resizey").SetNormalizedValue(1);
    Pump();
    // The change has reached the window of this system, while the other one still has its old
    // height until it ticks.
    EXPECT_LT(far->GetHeight(), window->GetHeight());
    other.Tick();
    EXPECT_EQ(far->GetHeight(), window->GetHeight());
    other.Run([&] { far.reset(); });
}

TEST_F(StyleConfigurationTest, AStyleIsChosenFromTheListUnlessItIsDamaged) {
    Install("dark.rrf", 5);
    Install("Light.rrf", 6);
    // An unclosed tag makes the file unreadable, yet it is still offered in the list.
    std::ofstream(RPath::Combine(folder, "Worn.rrf").ToUTF8()) << "<style";
    // The stored name "Dark" must find "dark.rrf", whatever its case.
    style.Start(Parse("<c Style='Dark' maincolor1='123456FF'/>"));
    Configure();
    auto& list = Find<RListBox>("styles");
    EXPECT_EQ(list.GetFocusedText(), "dark");
    // The rows are "dark", "Light" and "Worn". Row 1 loads, row 2 fails, and the focus goes back
    // to the last style that worked.
    for (const int row : {1, 2}) Click(list, list.GetVisibleItemRect(row).TopLeft() + RPoint{5, 5});
    EXPECT_EQ(Top().GetCaption(), "Error");
    Click("Button");
    EXPECT_EQ(list.GetFocusedText(), "Light");
    EXPECT_EQ(Spacing(), 6);
    // Choosing another style leaves the user's main color alone.
    EXPECT_EQ(Hex(style.GetMainColor(1)), "123456FF");
    // Cancel goes back to the style in use when the window opened, which has spacing 5, and not
    // just to the one before the last click.
    Click("cancel");
    EXPECT_EQ(Spacing(), 5);
}

TEST_F(StyleConfigurationTest, CancelSucceedsAlthoughAnotherStyleIsDamaged) {
    // The damaged file is in the list but not in use. Cancel has to bring back the built-in style
    // with its spacing of 3, whether or not another was tried.
    std::ofstream(RPath::Combine(folder, "Mine.rrf").ToUTF8()) << "<style";
    for (const bool choosesAnother : {false, true}) {
        if (choosesAnother) Install("Other.rrf", 6);
        Configure();
        // Row 0 is "Mine", so "Other" is row 1.
        if (choosesAnother) Find<RListBox>("styles").SetCurrentItem(1, true);
        Find<RTracker>("resizex").SetNormalizedValue(1);
        Pump();
        EXPECT_EQ(style.GetResizeX(), 2);
        EXPECT_EQ(Spacing(), choosesAnother ? 6 : 3);
        Click("cancel");
        EXPECT_EQ(changed, true);
        EXPECT_EQ(style.GetResizeX(), 1);
        EXPECT_EQ(Spacing(), 3);
    }
}

TEST_F(StyleConfigurationTest, APresetHoldsTheFourMainColors) {
    RTexturedStyleConfiguration configuration(&*window, style);
    const RString second = style.GetMainColor(1).ToHexString();
    // Two of the four colors are missing. Reading such a preset leaves those as they are, and
    // writing gives the full set.
    const RXmlItem partial = Parse("<preset value0='FF0000FF' value3='00FF0080'/>");
    configuration.ReadPreset(partial);
    EXPECT_GT(Surface().red, 2 * Surface().blue);
    RXmlItem written;
    configuration.WritePreset(written);
    EXPECT_EQ(written.GetAttribute("value1"), second);
    EXPECT_EQ(written.GetAttribute("value3"), "00FF0080");

    const RContentDataPtr swatch = configuration.MakeSwatchContent(partial);
    const RBitmap& picture = *std::get<const RBitmap*>(swatch->image);
    // The swatch has four stripes, each 24 pixels wide: x 23 ends the first, x 24 begins the
    // second and x 95 ends the last. A missing color is drawn as opaque black.
    EXPECT_EQ(Hex(picture.At(23, 0)) + Hex(picture.At(24, 0)) + Hex(picture.At(95, 23)),
              "FF0000FF000000FF00FF0080");
}

TEST_F(StyleConfigurationTest, ThePlainWindowSavesAndLoadsDefinitions) {
    const auto useFile = [&](const char* button, const char* name) {
        Click(button);
        // SetText alone does not change the folder. The field needs the focus and Enter to confirm
        // it.
        Find<REdit>("path").SetText(folder);
        Click("path");
        PressKey(RKey::Enter);
        // Only the dialog for saving has a name field. When loading, the file is picked in the
        // list.
        if (FindOrNull(Top(), "filename")) {
            Find<REdit>("filename").SetText(name);
        } else {
            auto& files = Find<RListBox>("FileList");
            files.SetCurrentItem(files.FindItemByText(name), true);
        }
        Click("ok");
    };
    Install("wide.rrf", 9);
    std::ofstream(RPath::Combine(folder, "worn.rrf").ToUTF8()) << "<style";
    // The qualified name bypasses the override and opens the plain window of the base class.
    Run([this] { changed = style.RBaseStyle::ShowConfiguration(&*window); });
    // Saved before anything is loaded, so this file keeps spacing 3, and loading it at the end
    // must bring that back. The dialog adds the extension.
    useFile("savedef", "saved");
    useFile("loaddef", "wide.rrf");
    EXPECT_EQ(Spacing(), 9);
    useFile("loaddef", "worn.rrf");
    EXPECT_EQ(Find<RStatic>("Info").GetContent().GetText(), "Error loading specified style definition.");
    Click("Button");
    // A failed load must leave the style that was loaded before in force.
    EXPECT_EQ(Spacing(), 9);
    useFile("loaddef", "saved.rrf");
    EXPECT_EQ(Spacing(), 3);
    Click("ok");
    EXPECT_EQ(changed, true);
}
}  // namespace
