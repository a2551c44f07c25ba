/*
 * Checks which style file is used when the wanted one is present, missing or damaged, and how the
 * user's configuration is kept. Install writes variants of the built-in definition that differ in
 * one spacing value, and GetChoice returns the style's name together with that value, so a test
 * sees at once whether name and look belong together. Choose reports a damaged file by an
 * exception, while Start moves on to the next usable style.
 */
#include <fstream>

#include "core/file.h"
#include "failure_message.h"
#include "gui/style/shared_style.h"
#include "style_fixture.h"

namespace {
class StyleFiles : public StyleFixture {
public:
    StyleFiles() { RFile::CreatePath(folder); }

    std::string PathOf(const RString& name) const { return RPath::Combine(folder, name + ".rrf").ToUTF8(); }
    /// A style is known by its spacing; the built-in one has 3.
    void Install(const RString& name, int spacing) {
        definition.SetAttribute("deflayoutspace", spacing);
        RMemoryStream bytes;
        definition.SaveToStream(bytes);
        // The stream is a temporary, so the file is flushed and closed at the end of the
        // statement, before anything reads it.
        std::ofstream(PathOf(name), std::ios::binary) << bytes.GetBytes();
    }
    // Cuts the file short, so that reading runs into its end.
    void Damage(const RString& name) { std::filesystem::resize_file(PathOf(name), 5000); }

    using Choice = std::pair<std::string, int>;
    Choice GetChoice() const {
        RXmlItem stored;
        style.StoreConfiguration(stored);
        return {stored.GetAttribute("Style").ToUTF8(), style.GetMetric(RStdMetric::DefLayoutSpace)};
    }
    Choice Choose(const std::string& name) {
        style.ApplyConfiguration(Parse("<c Style='" + name + "'/>"));
        style.Initialize();
        return GetChoice();
    }

    const RString folder =
        RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::userdata), "RTexturedStyles");
};
}  // namespace

TEST_F(StyleFiles, TheNamedFileComesFirstThenDefaultThenAnyThenTheBuiltInStyle) {
    EXPECT_EQ(Choose("Light"), Choice("Default", 3));
    Install("Light", 5);
    Install("dark", 6);
    // Lands beside the folder. The file exists, but its name leads out of the folder and must not
    // be accepted.
    Install("../outside", 7);
    std::ofstream(RPath::Combine(folder, "a.txt").ToUTF8()) << "no style";
    EXPECT_EQ(Choose("light"), Choice("Light", 5));
    // There is no Default yet, so the first file in an order that ignores case is taken: dark
    // comes before Light.
    EXPECT_EQ(Choose("../outside"), Choice("dark", 6));
    Install("Default", 8);
    EXPECT_EQ(Choose("gone"), Choice("Default", 8));
    EXPECT_EQ(Choose(""), Choice("Default", 8));

    RString names;
    for (const RString& name : style.ListStyles()) names += name + " ";
    EXPECT_EQ(names.ToUTF8(), "dark Default Light ");
}

TEST_F(StyleFiles, ChoosingADamagedFileChangesNeitherNameNorLook) {
    Install("Light", 5);
    Install("Broken", 6);
    Damage("Broken");
    Choose("Light");
    EXPECT_EQ(FailureMessage([&] { Choose("Broken"); }), "Could not read required data from stream.");
    // A further Initialize must not try the damaged file again; the name and the spacing both stay
    // with Light.
    style.Initialize();
    EXPECT_EQ(GetChoice(), Choice("Light", 5));
}

TEST_F(StyleFiles, AtTheStartWhatCannotBeUsedIsPassedOver) {
    Install("Broken", 5);
    Install("Default", 6);
    Damage("Broken");
    const RXmlItem wanted = Parse("<c Style='Broken' maincolor2='11223344' ResizeY='1.5'/>");
    style.Start(wanted);
    // Broken is passed over and Default is next. Once that is damaged as well, the built-in style
    // is left with its spacing of 3.
    EXPECT_EQ(GetChoice(), Choice("Default", 6));

    Damage("Default");
    style.Start(wanted);
    EXPECT_EQ(GetChoice(), Choice("Default", 3));
    // Colors and factors from the configuration hold even when its style file can't be used. Color
    // 1 isn't given and keeps its default.
    EXPECT_EQ(Hex(style.GetMainColor(2)), "11223344");
    EXPECT_EQ(Hex(style.GetMainColor(1)), "008ADDFF");
    EXPECT_EQ(style.Scale({10, 10}), (RPoint{10, 15}));

    // Each of these is outside the accepted range and counts as 1, so 10 stays 10. A factor of
    // exactly 4 is still accepted and gives 40.
    for (const char* factor : {"1e9", "150", "4.01", "0.49", "0", "-1"}) {
        style.Start(Parse("<c ResizeX='" + std::string(factor) + "' ResizeY='4'/>"));
        EXPECT_EQ(style.Scale({10, 10}), (RPoint{10, 40})) << factor;
    }
}

TEST_F(StyleFiles, TheUsersChoiceIsKeptUntilItsFileIsDeleted) {
    RTexturedStyle& shared = GetSharedStyle();
    shared.ApplyConfiguration(Parse("<c ResizeX='1.25'/>"));
    shared.SetMainColor(1, RColor::FromHexString("FF8000FF"));
    shared.Initialize();
    SaveStyleConfiguration();
    // Puts the shared style back to its defaults, so that loading has something to restore.
    shared.Start({});

    EXPECT_TRUE(LoadStyleConfiguration());
    EXPECT_EQ(Hex(shared.GetMainColor(1)), "FF8000FF");
    EXPECT_EQ(shared.GetResizeX(), 1.25);
    // The result tells whether anything has changed; a second load of the same file answers false.
    EXPECT_FALSE(LoadStyleConfiguration());

    RFile::Delete(GetStyleConfigurationPath());
    // A deleted file means the defaults, and going back to them counts as a change. It also leaves
    // the shared style as other tests expect it.
    EXPECT_TRUE(LoadStyleConfiguration());
    EXPECT_EQ(Hex(shared.GetMainColor(1)), "008ADDFF");
    EXPECT_EQ(shared.GetResizeX(), 1);
}
