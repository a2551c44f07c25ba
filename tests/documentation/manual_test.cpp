#include <set>

#include "gui/controls/edit.h"
#include "gui/raster/image_files.h"
#include "help/documentation_generator.h"
#include "help_fixture.h"
#include "module/module.h"
#include "streams/file_stream.h"

namespace {

class Manual : public HelpFixture {
public:
    std::string Generate(const char* name = "manual.htm", bool isEditor = false) {
        RHelp::WriteManual(window, RString::FromUTF8(folder / name), isEditor);
        return Read(folder / name);
    }
    std::set<std::string> ListFiles() const {
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path()))
            if (entry.is_regular_file()) files.insert(entry.path().lexically_relative(folder.Path()));
        return files;
    }
    static void ExpectInOrder(const std::string& text, std::initializer_list<const char*> pieces) {
        size_t place = 0;
        for (const char* piece : pieces) {
            place = text.find(piece, place);
            ASSERT_NE(place++, std::string::npos) << piece << " in\n" << text;
        }
    }
    void ExpectPictureOf(RControl& control, const std::string& file) {
        RStdFileStream stream(RString::FromUTF8(folder / file), RStdFileStream::Mode::Read);
        RBitmap picture;
        LoadPNG(picture, stream);
        ASSERT_EQ(picture.GetSize(), control.GetCurrentSize()) << file;
        const RBitmap whole = Picture(control);
        const RPoint origin = control.GetWindowOrigin();
        for (int y = 0; y < control.GetHeight(); y++)
            for (int x = 0; x < control.GetWidth(); x++)
                ASSERT_TRUE(picture.At(x, y) == whole.At(origin.x + x, origin.y + y)) << file;
    }

    TempFolder folder;
};

}  // namespace

TEST_F(Manual, ShowsEachControlWithItsPicture) {
    panel.SetHelp("<name>Filter panel</name> filters.");
    panel.AddCaptionButton("next", RStdIcon::Right).help = "<name><img icon=right> button</name> goes on.";
    panel.AddCaptionButton("nameless", "X").help = "Unsaid.";
    Add("same #1", u"<name>Gr\u00FCn</name> is first.").SetContent("One");
    RButton& second = Add("same #1", "<name>Blue</name> is second.");
    second.SetContent("Two");
    Add("hidden", "Unsaid.").SetVisible(false);
    RControl& copy = Add<RPanel>("copy", "Unsaid.");
    copy.flags.documented = false;
    copy.Add<RButton>("within").SetHelp("Unsaid.");
    Show();

    const std::string html = Generate();
    ExpectInOrder(html, {"charset=\"utf-8\"", "href=\"styles.css\"", "<h1>Sundrel Test</h1>",
                         "<h2>Filter panel</h2>\n<img src=\"images/SundrelTest_Filter.png\"",
                         "<h3><img src=\"images/SundrelTest_Filter_next.png\" /> button</h3>",
                         "<span class=\"name\">the button</span> goes on.",
                         "_same1.png\" />\nGr\xC3\xBCn</h3>", "_same10.png\" />\nBlue</h3>", "</body>"});
    EXPECT_EQ(html.find("Unsaid"), std::string::npos);
    ExpectPictureOf(second, "images/SundrelTest_Filter_same10.png");
    ExpectPictureOf(Find(panel, "Button0"), "images/SundrelTest_Filter_next.png");
    EXPECT_NE(Read(folder / "styles.css").find(".controltypeinfo"), std::string::npos);
}

TEST_F(Manual, GoesOnPastAControlWithoutSizeAndABrokenIcon) {
    RButton& empty = Add("empty", "<name>Empty</name> has <img icon=left");
    Add("after", "<name>After</name>");
    Show();
    empty.size = {};
    ExpectInOrder(Generate(), {"<h3>\nEmpty</h3>", "_after.png", "</body>"});
}

TEST_F(Manual, ExplainsEachKindOfControlOnceAndOnlyForMainWindows) {
    REdit& first = Add<REdit>("a", "");
    first.SetText("first");
    Add<REdit>("b", "");
    Show();
    const std::string html = Generate();
    ExpectInOrder(html, {"Control specification", "<h2>Edit</h2>", "controltypeinfo\">Edit control",
                         "<li><span class=\"control\">Ctrl+C</span>"});
    EXPECT_EQ(html.find("<h2>Edit</h2>"), html.rfind("<h2>Edit</h2>"));
    ExpectPictureOf(first, "images/controls/Edit.png");

    RWindow owner(nullptr, "", "Owner");
    window.SetOwner(&owner);
    EXPECT_EQ(Generate().find("Control specification"), std::string::npos);
}

TEST_F(Manual, TakesInTheTextsOfTheDocumentationFolder) {
    const std::string texts = RModule::GetDocumentationPath().ToUTF8() + "/";
    for (const std::string name : {"DTAGS", "DBEGIN", "DBEGINMAIN", "DEND", "GENDOC_INTRO", "GENDOC_OUTRO",
                                   "GENDOC_2", "GENDOC_9", "listed"})
        Write(texts + name + ".txt", "[" + name + "]");
    RHelp::GetDocumentationFiles() = {"/missing", RString::FromUTF8(texts + "listed.txt")};
    Add<REdit>("edit", "");
    Show();

    ExpectInOrder(
        Generate("editor.htm", true),
        {"[DTAGS]", "<body>", "[GENDOC_INTRO]", "[DBEGIN]", "[DBEGINMAIN]", "<h1>Sundrel Brivokel</h1>",
         "[listed]", "[GENDOC_2]", "[GENDOC_9]", "Control specification", "[DEND]", "[GENDOC_OUTRO]"});
    EXPECT_EQ(Generate().find("[DBEGINMAIN]"), std::string::npos);
    RHelp::GetDocumentationFiles().Clear();
}

TEST_F(Manual, ReplacesItsOwnPicturesAndNothingElse) {
    const std::string own[] = {"images/SundrelTest.png", "images/holiday.jpg", "styles.css", "cover.png"};
    for (const std::string& file : own) Write(folder / file, "mine");
    Write(folder / "images/manual.htm.pictures", "../cover.png\nholiday.jpg\ncontrols/../../cover.png\n");
    RButton& button = Add("gone", "Help.");
    Add<REdit>("edit", "");
    Show();

    Generate("other.htm");
    Generate();
    std::set<std::string> expected = ListFiles();
    EXPECT_EQ(expected.erase("images/SundrelTest_Filter_gone0.png"), 1u);
    panel.DeleteChild(button);
    Generate();
    EXPECT_EQ(ListFiles(), expected);
    for (const std::string& file : own) EXPECT_EQ(Read(folder / file), "mine") << file;
}
