/*
 * Tests the way from a control's help text to what the user sees: the markup, the page put
 * together for a control, the window that shows it and the manual opened in the browser. Tests of
 * the page alone build it directly, while the others click and press keys in a shown window. A
 * script takes the place of the browser and writes down its argument, so a missing file means that
 * nothing was opened.
 */
#include "core/file.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "help/help_page.h"
#include "help/help_text.h"
#include "help_fixture.h"
#include "module/module.h"
#include "platform/keys.h"
#include "xml/xml_item.h"

namespace {

// The markup that comes before each control's own help text on a page.
const std::string kEntry = "<justify><s/></justify>";

/// Says how it is used, in few words.
class Pad : public RControl {
public:
    using RControl::RControl;
    void Describe(RXmlItem& info) const override {
        RControl::Describe(info);
        // Adds a sentence and one usage line, both with the control's name, so a page shows which
        // control each of them came from.
        DescribeType(info, "Pad", GetName() + " is a pad.", {"Hit " + GetName()});
    }
};

class Help : public HelpFixture {
public:
    Help() {
        // A browser that writes down what it is asked for, and the only program there is.
        Write(programs / "xdg-open", "#!/bin/sh\nprintf %s \"$1\" > " + (programs / "opened") + "\n");
        std::filesystem::permissions(programs / "xdg-open", std::filesystem::perms::owner_all);
        // Replaces the search path entirely, so removing the script later leaves no opener at all.
        // The script still runs because it names its shell by full path. The old value was saved
        // when the members were set up, before this body.
        setenv("PATH", programs.Path().c_str(), 1);
    }
    ~Help() override { setenv("PATH", path.c_str(), 1); }

    static std::string Body(RControl& control) { return RHelpPage(control).body.ToUTF8(); }
    // The mouse is moved first because the help asked for is that of the control under it.
    void PressF1Over(RControl& control, uint8_t modifiers = 0) {
        MoveTo(control, Middle(control));
        PressKey(RKey::F1, modifiers);
    }
    std::string ShownText(const RString& key) {
        return Find<RControlContent>(key).GetContent().GetText().ToUTF8();
    }
    std::string Data(const std::string& name) {
        return RFile::GetSystemPath(RFile::SystemPath::userdata).ToUTF8() + "/" + name;
    }

    TempFolder programs;
    const std::string path = getenv("PATH");
};

bool Holds(const std::string& text, const std::string& piece) {
    return text.find(piece) != std::string::npos;
}

}  // namespace

TEST(HelpText, BecomesHTML) {
    // Tag names are matched without regard to case, and a tag left open stays open. A plain p
    // becomes a line break and loses its end tag, but a p with attributes is kept. Other tags such
    // as img pass through unchanged.
    const std::pair<const char*, const char*> cases[] = {
        {"<Name>Gain</NAME> is <b>loud</b>", "<span class=\"name\">Gain</span> is <b>loud</b>"},
        {"<shortcutnop>a</shortcutnop><shortcut>b",
         "<span class=\"shortcutnop\">a</span><span class=\"shortcut\">b"},
        {"<p>a</p><p invert=1><img icon=left>", "<br />a<p invert=1><img icon=left>"},
        {"<l1>a</l1><l2>b</l2><l3>c</l3>", "<h2>a</h2><h1>b</h1><h1>c</h1>"},
    };
    for (const auto& [markup, html] : cases) {
        RString text = markup;
        RHelpText::ToHTML(text);
        EXPECT_EQ(text.ToUTF8(), html);
    }
    EXPECT_EQ(RHelpText::FindTitle("a <NAME>b</name> <name>c</name>"), "b");
    // A name counts only when it is opened and then closed. A closing tag that comes first spoils
    // the search even if a complete pair follows.
    for (const char* text : {"b", "<name>b", "</name><name>b</name>"})
        EXPECT_EQ(RHelpText::FindTitle(text), "");
}

TEST_F(Help, PageHasHeadingsOnlyForWhatThereIs) {
    const std::string usage =
        "<center invert=1 singleline=1><l2>General control usage</l2></center><tr><td><justify></justify>"
        "a is a pad.<li>Hit a</li></td></tr>";
    // Own help alone needs no heading and usage alone gets only its own. The heading for the
    // meaning appears when both are there.
    EXPECT_EQ(Body(Add("plain", "Own.")), kEntry + "Own.");
    EXPECT_EQ(Body(Add<Pad>("a", "")), usage);
    EXPECT_EQ(Body(Add<Pad>("a", "Own.")), "<center invert=1 singleline=1><l2>Control meaning</l2></center>" +
                                               kEntry + "Own.<p/>" + usage);
}

TEST_F(Help, PartLeavesItsHelpToTheWhole) {
    Pad& whole = Add<Pad>("whole", "");
    Pad& part = whole.Add<Pad>("part");
    part.SetHelp("Of the part.");
    part.flags.useParentHelp = true;
    part.flags.documented = false;

    // The page is about the whole, but as long as that has no help text the part's text fills in.
    // The usage lines of both are listed, the part's first.
    EXPECT_EQ(RHelpPage(part).described, &whole);
    EXPECT_TRUE(Holds(Body(part), "Of the part."));
    EXPECT_TRUE(Holds(Body(part), "whole is a pad.<li>Hit part</li><li>Hit whole</li>"));
    // Once the whole has a text of its own, it replaces the part's.
    whole.SetHelp("Of the whole.");
    EXPECT_FALSE(Holds(Body(part), "Of the part."));
}

TEST_F(Help, PageListsThePartsThatAreSeen) {
    Add("first", "First.");
    Add("hidden", "Hidden.").SetVisible(false);
    Add("copy", "Copy.").flags.documented = false;
    // A container is looked through, so its button is listed and its own text is not. A panel is
    // the opposite: its text is listed and its content left out.
    Add<RContainer>("group", "Group.").Add<RButton>("grouped").SetHelp("Grouped.");
    Add<RPanel>("inner", "Inner.").Add<RButton>("deep").SetHelp("Deep.");
    panel.AddCaptionButton("on", "On").help = "Switch.";
    RCaptionButton& absent = panel.AddCaptionButton("off", "Off");
    absent.help = "Absent.";
    absent.visible = false;
    Show();

    // Caption buttons come first, then the controls in the order they were added. The hidden, the
    // undocumented and the absent one are missing.
    const std::string parts =
        kEntry + "Switch." + kEntry + "First." + kEntry + "Grouped." + kEntry + "Inner.";
    EXPECT_TRUE(Body(panel).starts_with(parts + "<p/><p><i><cgreen>Move mouse cursor")) << Body(panel);
    panel.flags.helpListsItems = false;
    EXPECT_EQ(Body(panel), "");
}

TEST_F(Help, PanelKeepsItsButtonForHelpWithinAContainer) {
    // Only the button inside the container has help, and that has to be enough for the panel to
    // offer its help button.
    Add<RContainer>("group", "").Add<RButton>("grouped").SetHelp("Grouped.");
    Show();
    Click(Find(panel, "CaptionPanel/Help"));
    EXPECT_EQ(Top().GetName(), "help");
}

TEST_F(Help, WithoutHelpOnlyTheButtonAnswers) {
    RButton& button = Add("plain", "Soon gone.");
    Show();
    // The help goes only after the window is shown, when the panel already has its button. F1 then
    // opens nothing, while the button opens a page that says so and offers no manual.
    button.SetHelp("");
    PressF1Over(button);
    EXPECT_EQ(&Top(), &window);

    Click(Find(panel, "CaptionPanel/Help"));
    EXPECT_EQ(ShownText("viewer/static"), "Sorry, no help is defined for this control.");
    EXPECT_EQ(FindOrNull(Top(), "Generate"), nullptr);
}

TEST_F(Help, PageLeadsToTheManualInTheBrowser) {
    window.SetHelp("<name>Test</name> tests.");
    Show();
    Click(Find(window, "CaptionPanel/Help"));
    EXPECT_EQ(Top().GetCaption(), "Information");
    EXPECT_LT(Find("Generate").position.x, Find("okbutton").position.x);
    // Closing the page must not write anything, so the folder appears only after Generate.
    Click("okbutton");
    EXPECT_FALSE(std::filesystem::exists(Data("Documentations")));

    Click(Find(window, "CaptionPanel/Help"));
    Click("Generate");
    const std::string manual = Data("Documentations/Test/Test_documentation.htm");
    EXPECT_EQ(Read(programs / "opened"), manual);
    // The heading is the text of the name tag in the window's help.
    EXPECT_TRUE(Holds(Read(manual), "<h1>Test</h1>"));
    EXPECT_EQ(&Top(), &window);
    EXPECT_FALSE(std::filesystem::exists(Data("Sundrel Brivokel/help.winstate")));
}

TEST_F(Help, FailuresOnTheWayToTheBrowserAreShown) {
    RButton& button = Add("a/b", "Help.");
    Show();
    // Opens the page, asks for the manual, then reads and closes the message that appears, leaving
    // the window ready for another try.
    const auto failure = [&] {
        PressF1Over(button, RModifier::Ctrl);
        Click("Generate");
        const std::string message = ShownText("Info");
        Click("Button");
        return message;
    };

    // A file where the folder should be makes writing fail, so the browser must not be started.
    Write(Data("Documentations"), "in the way");
    EXPECT_TRUE(Holds(failure(), "Documentations"));
    EXPECT_FALSE(std::filesystem::exists(programs / "opened"));

    std::filesystem::remove(Data("Documentations"));
    // Now the manual can be written but there is no opener. The path in the message shows the
    // slash of "a/b" replaced by an underscore.
    std::filesystem::remove(programs / "xdg-open");
    EXPECT_EQ(failure(),
              "Could not execute file \"" + Data("Documentations/a_b/a_b_documentation.htm") + "\".");
}

TEST_F(Help, ANameDoesNotLeadOutOfTheManualsFolder) {
    RButton& button = Add("..", "Help.");
    Show();
    PressF1Over(button);
    Click("Generate");
    // Each dot becomes an underscore, so the folder is "__" and cannot mean the parent. The file
    // name has a third one from "_documentation".
    EXPECT_EQ(Read(programs / "opened"), Data("Documentations/__/___documentation.htm"));
}

TEST_F(Help, ControlMayGoWhileItsPageIsOpen) {
    RButton& button = Add("brief", "Help.");
    Show();
    PressF1Over(button);
    // The page is still open when its control goes. Generate then just closes it, and no manual is
    // opened.
    panel.DeleteChild(button);
    Click("Generate");
    EXPECT_EQ(&Top(), &window);
    EXPECT_FALSE(std::filesystem::exists(programs / "opened"));
}

TEST_F(Help, WithAllModifiersTheButtonSavesManualsAndScreenshots) {
    window.SetHelp("Help.");
    Show();
    // An earlier picture must not be overwritten, so the new one takes the next number, 01.
    Write(Data("Data/Doc/Brivokel00.png"), "earlier");
    Hold(RModifier::Keys);
    RightClick(Find(window, "CaptionPanel/Help"));
    EXPECT_EQ(Read(Data("Data/Doc/Brivokel00.png")), "earlier");
    // A PNG file starts with one binary byte followed by these three letters.
    EXPECT_EQ(Read(Data("Data/Doc/Brivokel01.png")).substr(1, 3), "PNG");

    Click(Find(window, "CaptionPanel/Help"));
    // Lets go of the modifiers so that the clicks and the Enter key below arrive without them.
    Hold(0);
    // The two questions come one after the other, first for the folder and then for the file name
    // without its extension. The manual is saved there and not opened.
    for (const auto& [field, text] : {std::pair{"path", home.Path()}, {"filename", "mine"}}) {
        Click(field);
        Find<REdit>(field).SetText(RString::FromUTF8(text));
        PressKey(RKey::Enter);
    }
    EXPECT_TRUE(Holds(Read(home / "mine.htm"), "<h1>Sundrel Test</h1>"));
    EXPECT_FALSE(std::filesystem::exists(programs / "opened"));
}
