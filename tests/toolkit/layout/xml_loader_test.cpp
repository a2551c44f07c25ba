#include "gui/layout/xml_loader.h"

#include "../controls/described_window.h"
#include "gui/controls/panel.h"
#include "gui/layout/side_layout.h"

using XmlLoaderTest = DescribedWindow;

TEST_F(XmlLoaderTest, EveryElementMakesAControlOfItsKindThatShowsAndStoresItself) {
    using enum RControlType;
    const std::pair<std::string, RControlType> kinds[] = {
        {"control", Control},
        {"PANEL", Panel},
        {"container", Empty},
        {"static", Static},
        {"multilinestatic", Static},
        {"button", Button},
        {"repeaterbutton", Button},
        {"checkbox", CheckBox},
        {"edit", Edit},
        {"comboedit", Edit},
        {"multilineedit", Edit},
        {"tabset", TabSet},
        {"progressbar", ProgressBar},
        {"scrollbar", VScrollBar},
        {"tracker", Tracker},
        {"rotator", Rotator},
        {"knob", Knob},
        {"zoomer", Empty},
        {"splitter", NoBackground},
        {"switcher", Switcher},
        {"vector2deditor", Control},
        {"listbox", ListBox},
        {"menubar", MenuBar},
        {"treecontrol", TreeControl},
        {"directorytree", TreeControl},
        {"filelistbox", ListBox},
        {"fileselector", Empty},
        {"coloreditor", Panel},
        {"colorselectbutton", Button},
    };
    std::string elements;
    for (const auto& [name, type] : kinds) elements += "<" + name + " id='" + name + "'/>";
    Load("<vertical>" + elements + "</vertical>");
    Show(window);
    for (const auto& [name, type] : kinds)
        EXPECT_EQ(Find(RString::FromUTF8(name)).GetControlType(), type) << name;
    RXmlItem state;
    EXPECT_TRUE(window.StoreState(state));
    window.LoadState(state);
}

TEST_F(XmlLoaderTest, ControlsJoinTheNewestLayoutOfTheirParent) {
    Load(R"(<panel id='free'><unknown><panel id='skipped'/></unknown></panel>
            <left deflayoutborderx='4'>
              <panel id='left' layoutborderx='9'/> <panel id='client' clientlayout='1'/> <top/> <panel id='top'/>
            </left>)");
    const auto layoutOf = [&](const char* name) { return Find(window, name).GetPlacingLayout(); };
    EXPECT_FALSE(layoutOf("free") || layoutOf("client") || FindOrNull(window, "skipped"));
    EXPECT_TRUE(dynamic_cast<RLayoutLeft*>(layoutOf("left")));
    EXPECT_TRUE(dynamic_cast<RLayoutTop*>(layoutOf("top")));
    EXPECT_EQ(Find(window, "left").layoutBorder.x, 4);
    EXPECT_EQ(window.GetClientControl(), &Find(window, "client"));
}

TEST_F(XmlLoaderTest, AFailureLeavesNothingHalfBuilt) {
    const std::pair<std::string, const char*> faults[] = {
        {"<top><edit layoutplacement='top'/></top>", "Invalid RAlignment identifier to parse (top)."},
        {"<corner><edit/></corner>", "Could not find required attribute (target)."},
        {"<knob><value/></knob>", "Could not find required attribute (type)."},
        {"<occupyborder><edit/></occupyborder>",
         "Service \"add control to occupy-space layout\" is not implemented."},
    };
    for (const auto& [inner, message] : faults) {
        try {
            Load("<panel clientlayout='1'><button/>" + inner + "</panel>");
            ADD_FAILURE() << inner;
        } catch (const RException& failure) {
            EXPECT_EQ(failure.GetMessage().ToUTF8(), message);
        }
        EXPECT_TRUE(window.GetChildren().IsEmpty());
        EXPECT_FALSE(window.GetClientControl());
    }
}

TEST_F(XmlLoaderTest, HigherLayersAddTheirElements) {
    RXmlLoader::Register("barepanel", RXmlLoader::Control<RPanel, false>);
    Load("<BarePanel id='it'/>");
    EXPECT_EQ(Find<RPanel>(window, "it").GetControlType(), RControlType::Empty);
}
