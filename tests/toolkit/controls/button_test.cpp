/*
 * Drives buttons, repeater buttons and check boxes with simulated mouse, key and timer input and
 * compares what reaches the program: clicks, notices, bound variables and modal results. The
 * fixture owns one window with a vertical layout; Make adds a control to it and routes its events
 * to two shared counters, and Show brings the window up. The counters add up over the controls
 * made in a test, so a test that needs a fresh count resets them itself.
 */
#include "gui/controls/button.h"

#include "control_fixture.h"
#include "gui/controls/check_box.h"
#include "gui/layout/side_layout.h"
#include "xml/xml_item.h"

namespace {
class Buttons : public ControlFixture, public REventTarget {
public:
    // Connects the handlers after creation, so nothing raised during construction is counted.
    // Forwarding lets a bool or int variable arrive as a reference that the control can be bound
    // to.
    template <class T, class... Arguments>
    T& Make(Arguments&&... arguments) {
        T& control = column.Add<T>(std::forward<Arguments>(arguments)...);
        control.OnClick.Connect(this, &Buttons::OnClick);
        control.OnNotify.Connect(this, &Buttons::OnNotify);
        return control;
    }
    void Show() {
        window.Show();
        Pump();
    }
    void OnClick(const ROnClickParams&) { clicks++; }
    void OnNotify(const ROnNotifyParams&) { notices++; }

    int clicks = 0, notices = 0;
    RWindow window{nullptr, {}, "Buttons", {200, 200}};
    // Must stay below window: members are initialised in the order of their declaration, and this
    // one is taken from the window.
    RLayout& column = window.AddLayout<RLayoutVertical>();
};

TEST_F(Buttons, ClickOnceAndOnlyWhenLetGoOnThem) {
    RButton& button = Make<RButton>("go", "Go");
    Show();
    Press(button, Middle(button));
    EXPECT_TRUE(button.IsPressed());
    Release();
    EXPECT_EQ(clicks, 1);

    Drag(button, Middle(button), {-4, -4});
    EXPECT_FALSE(button.IsPressed());
    window.DispatchEvent({.kind = RSystemEvent::KeyUp, .code = RKey::Enter});
    Pump();
    EXPECT_EQ(clicks, 1) << "neither a release beside it, nor the end of an Enter that began elsewhere";

    PressKey(RKey::Enter);
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(notices, 0);
}

TEST_F(Buttons, TheDefaultOneEndsItsDialogUnlessItIsDisabled) {
    column.Add<RControl>("field");
    RButton& yes = Make<RButton>("yes", RStdButtonKind::Yes);
    yes.SetDefault();
    yes.SetEnabled(false);
    // Stays -1 until ShowModal returns, which tells whether an Enter has ended the dialog.
    int result = -1;
    Run([&] { result = window.ShowModal(); });
    PressKey(RKey::Enter);
    EXPECT_EQ(result, -1);
    yes.SetEnabled(true);
    PressKey(RKey::Enter);
    EXPECT_EQ(result, kModalYes);
    EndWaits();
}

TEST_F(Buttons, RepeatEverFasterUntilThePressEndsInAnyWay) {
    RButton& button = Make<RRepeaterButton>("more", "More");
    Show();
    Press(button, Middle(button));
    // Each pause is nine tenths of the one before. Looking one unit early and then on time pins
    // the moment exactly; three repeats and the click on the press make four.
    for (const int pause : {200, 180, 162}) {
        const int earlier = clicks;
        Advance(pause - 1);
        EXPECT_EQ(clicks, earlier);
        Advance(1);
        EXPECT_EQ(clicks, earlier + 1);
    }
    Release();
    EXPECT_EQ(clicks, 4) << "one on the press, none on the release";

    const std::function<void()> endings[] = {[&] { button.SetEnabled(false); },
                                             [&] { button.SetVisible(false); },
                                             [&] { window.OnCaptureLost(); }};
    // 1000 units would be enough for several repeats, so a count of 1 is the click of the press
    // alone. The button is enabled and shown again for the next round.
    for (const auto& end : endings) {
        clicks = 0;
        Press(button, Middle(button));
        end();
        Advance(1000);
        EXPECT_EQ(clicks, 1);
        EXPECT_FALSE(button.IsPressed());
        Release();
        button.SetEnabled(true);
        button.SetVisible(true);
    }

    clicks = 0;
    button.SetFocus();
    window.DispatchEvent({.kind = RSystemEvent::KeyDown, .code = RKey::Enter});
    ClickOutside();
    Advance(1000);
    EXPECT_EQ(clicks, 1) << "the key comes up in another program";
}

TEST_F(Buttons, SwitchTheirFlagOrShareAnInteger) {
    bool solo = false;
    int tool = 0;
    RButton& toggle = Make<RButton>("solo", "Off", solo);
    toggle.SetSwitchedContent("On");
    RButton &pen = Make<RButton>("pen", "Pen"), &eraser = Make<RButton>("eraser", "Eraser");
    pen.SetRadioRef(tool, 0);
    eraser.JoinRadio(pen, 1);
    Show();

    Click(toggle);
    EXPECT_TRUE(solo);
    EXPECT_EQ(toggle.GetDisplayContent().GetText(), "On");
    EXPECT_EQ(notices, 1);

    // Taken while tool is 0 and the pen is on. Clicking the eraser must change the pen's look too,
    // though the pen itself is not touched.
    const RColor on = PixelAt(pen, {8, 8});
    Click(eraser);
    // A second click leaves tool at 1, because a radio button goes off by its own click (tool
    // becomes -1) only once unswitchable is set.
    Click(eraser);
    EXPECT_EQ(tool, 1);
    EXPECT_NE(PixelAt(pen, {8, 8}), on);

    RXmlItem state;
    window.StoreState(state);
    eraser.unswitchable = true;
    Click(eraser);
    EXPECT_EQ(tool, -1);
    toggle.SetSwitchedRef(false);
    EXPECT_FALSE(solo) << "a plain value goes to the bound flag";
    // The second load meets a state that is already restored, so loading has to set the values and
    // not toggle them.
    for (int twice = 0; twice < 2; twice++) window.LoadState(state);
    EXPECT_EQ(tool, 1);
    EXPECT_TRUE(solo);
}

TEST_F(Buttons, TakeTheirDescription) {
    RXmlItem element;
    for (const auto& [key, text] : {std::pair{"text", "Stop"},
                                    {"switchable", "1"},
                                    {"switched", "1"},
                                    {"modalvalue", "Cancel"},
                                    {"showbackground", "0"}})
        element.SetAttribute(key, text);
    RButton& button = Make<RButton>("stop");
    button.Load(element);
    EXPECT_EQ(button.GetContent().GetText(), "Stop");
    EXPECT_TRUE(button.switchable && button.IsSwitched());
    EXPECT_EQ(button.modalValue, kModalCancel);
    EXPECT_EQ(button.GetControlType(), RControlType::NoBackground);
}

TEST_F(Buttons, CheckBoxesCycleAndKeepToTheirThreeStates) {
    int state = 5;
    RCheckBox& box = Make<RCheckBox>("box", "Box", state);
    Show();
    // The 5 is out of range and has been brought down to 2, the highest state. Without threeState
    // a click then leads from 2 to 0.
    EXPECT_EQ(state, 2);
    Click(box);
    EXPECT_EQ(state, 0);
    box.threeState = true;
    for (const int next : {1, 2, 0}) {
        PressKey(RKey::Enter);
        EXPECT_EQ(state, next);
    }
    EXPECT_EQ(notices, 4);

    RXmlItem stored;
    box.LoadState(stored);
    EXPECT_EQ(state, 2) << "the state it was built with";
    stored.SetAttribute("check", -7);
    box.LoadState(stored);
    EXPECT_EQ(state, 0);
}

TEST_F(Buttons, AGroupKeepsOneCheckBoxOn) {
    bool first = true, second = true;
    RCheckBoxGroup group;
    group.Add(Make<RCheckBox>("a", "A", first));
    group.Add(Make<RCheckBoxWithInfo>("b", "B", "The other one", second));
    Show();
    EXPECT_TRUE(first && !second);
    // The second click hits a box that is already on and must not leave the group without one.
    for (int twice = 0; twice < 2; twice++) {
        Click("b");
        EXPECT_TRUE(!first && second);
    }
    window.DeleteChild(Find("b"));
    Click("a");
    EXPECT_EQ(group.GetSelectedIndex(), 0);
}
}  // namespace
