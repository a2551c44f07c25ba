/*
 * Runs knobs, trackers, value buttons, switchers and selectors against values that live outside
 * them. The fixture holds plain numbers, wraps them in value objects and lends these to one
 * control at a time. Input goes through the simulated display, the control edits the value, and
 * the value's variable is compared directly. Each notification is recorded as a letter, so the
 * recorded string tells how many changes were announced since the last look. Prompts and menus are
 * recognised by the number of shown windows and by the topmost one.
 */
#include "control_fixture.h"
#include "gui/controls/button.h"
#include "gui/controls/knob.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "gui/style/style.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {
// A place inside the controls that are pressed here. Where the pointer can be moved back during a
// drag, it must return to exactly this point.
constexpr RPoint kOnDial{10, 10};

/// A step of `level` and of `top` is 1.
class ValueControls : public ControlFixture, public REventTarget {
public:
    /// In place of the one before.
    template <class T, class... Arguments>
    T& Show(Arguments&&... arguments) {
        // Destroys the control of the last call, so a reference from that call must not be used
        // any more.
        window.DeleteChildren();
        T& control = window.AddLayout<RLayoutTop>().Add<T>("control", std::forward<Arguments>(arguments)...);
        control.OnNotify.Connect(this, &ValueControls::Note<'n'>);
        // Forgets the size that the previous control needed.
        window.ResetMinimalSize();
        window.Show();
        Pump();
        return control;
    }
    // The letter is a template argument, so the handler needs no state to tell what it was
    // connected to.
    template <char letter>
    void Note(const ROnNotifyParams&) {
        heard += letter;
    }
    std::string Heard() {
        // Events still waiting are handled first, and the record is then emptied. A call therefore
        // also starts the next count at zero.
        Pump();
        return std::exchange(heard, {});
    }
    /// Where a tracker holds a position.
    static RPoint At(const RTracker& tracker, double position) {
        // Walks right to the first pixel whose value reaches the position, and so does not repeat
        // the style's geometry. The position must be one that the track can reach, or the loop
        // would not end.
        RPoint point{0, 5};
        while (tracker.GetStyle().GetTrackerValueAt(tracker, point.x) < position) point.x++;
        return point;
    }

    // The order of these members matters. The value objects refer to the numbers and must come
    // after them, and the window comes last so that its controls are destroyed before the values
    // that they use.
    double level = 200, top = 800;
    int choice = 0;
    RValueNumber<double> levelValue{level, 0, 1000}, topValue{top, 0, 1000};
    RValueList choices{choice, {"Sine", "Saw", "Noise"}};
    std::string heard;
    RWindow window{nullptr, {}, "Values", {400, 200}};
};

TEST_F(ValueControls, AHundredPixelsAreWorthTheSameWhetherOrNotThePointerGoesBack) {
    const auto check = [&](RControlValue& control, uint8_t keys, uint8_t button, double expected) {
        for (const bool warps : {true, false}) {
            display.allowsWarps = warps;
            level = 200;
            Hold(keys);
            Press(control, kOnDial, button);
            // Together 100 pixels up and 20 to the right; the sideways part adds nothing. An
            // ordinary drag is worth 4 per pixel, 200 + 400 = 600, and a fine one 1 per pixel, 200
            // + 100 = 300.
            for (int i = 0; i < 20; i++) MoveBy({1, -5});
            // If the display lets the pointer be moved, it is back at its start after each move.
            // Otherwise it has really travelled, and the value must come out the same.
            EXPECT_EQ(control.GetMousePositionInControl() == kOnDial, warps);
            EXPECT_TRUE(control.IsDragging());
            Release(button);
            EXPECT_FALSE(control.IsDragging());
            // After the release a move must change nothing.
            MoveBy({0, 7});
            EXPECT_EQ(level, expected) << control.GetName().ToUTF8() << int{keys} << warps;
            // One for each move; press and release add none.
            EXPECT_EQ(Heard(), std::string(20, 'n'));
        }
    };
    check(Show<RKnob>(levelValue), 0, RModifier::LeftButton, 600);
    check(Show<RRotator>(levelValue), RModifier::Ctrl, RModifier::LeftButton, 300);
    check(Show<RValueButton>(levelValue), 0, RModifier::LeftButton, 600);
    check(Show<RValueButton>(levelValue), 0, RModifier::MiddleButton, 300);
    check(Show<RTracker>(levelValue), RModifier::Ctrl, RModifier::LeftButton, 300);
    check(Show<RTracker>(levelValue), RModifier::Ctrl, RModifier::RightButton, 300);
}

TEST_F(ValueControls, WheelKeysAndRightButtonEditAndAnnounceOnlyChanges) {
    RKnob& knob = Show<RKnob>(levelValue);
    // A full wheel step is 120 and moves the knob by 1. Smaller turns still count as one step: 60
    // gives +1 and -1 gives -1. 240 gives +2 and -360 gives -3.
    for (const auto& [delta, expected] : {std::pair{60, 201}, {240, 203}, {-360, 200}, {-1, 199}}) {
        const RPoint point = knob.GetWindowOrigin() + kOnDial;
        window.DispatchEvent(
            {.kind = RSystemEvent::MouseWheel, .x = point.x, .y = point.y, .wheelDelta = delta});
        EXPECT_EQ(level, expected);
    }
    EXPECT_EQ(Heard(), "nnnn");
    // Five keys but four changes, since Up at the maximum does nothing and stays silent.
    for (const auto& [key, expected] : {std::pair{RKey::End, 1000},
                                        {RKey::Up, 1000},
                                        {RKey::Left, 999},
                                        {RKey::Home, 0},
                                        {RKey::Right, 1}}) {
        PressKey(key);
        EXPECT_EQ(level, expected);
    }
    EXPECT_EQ(Heard(), "nnnn");
    RightClick(knob);
    // The right button returns to the default, the number that the variable held when the value
    // was made.
    EXPECT_EQ(level, 200);
    EXPECT_EQ(knob.GetContent().GetText(), levelValue.GetText());

    Wheel(Show<RTracker>(levelValue), 2);
    // A tracker moves by 4 for a wheel step: 200 + 2 * 4.
    EXPECT_EQ(level, 208);
}

TEST_F(ValueControls, ADragOutlastsRefreshAndEscapeButNotTheLossOfTheMouse) {
    RKnob& knob = Show<RKnob>(levelValue);
    Press(knob, kOnDial);
    // Changed from outside in the middle of a drag. The control shows the new value, announces
    // nothing, and the drag goes on from there: 500 + 4 = 504.
    level = 500;
    knob.Update();
    EXPECT_EQ(knob.GetShownRange().high, 0.5);
    EXPECT_EQ(Heard(), "");
    MoveBy({0, -1});
    EXPECT_EQ(level, 504);
    // Goes back to the value at the time of the press, not to the 500 set since. The drag is still
    // alive, so the next pixel gives 204.
    PressKey(RKey::Escape);
    EXPECT_DOUBLE_EQ(level, 200);
    MoveBy({0, -1});
    EXPECT_DOUBLE_EQ(level, 204);
    EXPECT_EQ(Heard(), "nnn");

    // Disabling takes the mouse away and ends the drag. Enabling must not bring it back, although
    // the button is still down.
    knob.SetEnabled(false);
    knob.SetEnabled(true);
    EXPECT_FALSE(knob.IsDragging());
    MoveBy({0, -1});
    Release();
    EXPECT_EQ(Heard(), "");
}

TEST_F(ValueControls, TheArrowOfASwitcherIsStillSeenWhileItIsPressed) {
    RControl& arrow = Find(Show<RSwitcher>(choices), "Up");
    Press(arrow, Middle(arrow));
    // Compares pixels across the middle row. A pressed arrow drawn in nearly the colour of its
    // ground would leave a small difference.
    int darkest = 255, brightest = 0;
    for (int x = 0; x < arrow.GetWidth(); x++) {
        const int green = PixelAt(arrow, {x, Middle(arrow).y}).green;
        darkest = std::min(darkest, green);
        brightest = std::max(brightest, green);
    }
    EXPECT_GT(brightest - darkest, 100);
    Release();
}

TEST_F(ValueControls, ATrackerFollowsThePointerWithEitherEnd) {
    RTracker& tracker = Show<RTracker>(levelValue, topValue);
    // The left button moves the lower end and the right button the upper one. Both follow the
    // pointer, so the tolerance of 5 covers the value of a pixel.
    Drag(tracker, At(tracker, 0.1), At(tracker, 0.4));
    Drag(tracker, At(tracker, 0.6), {2000, 5}, RModifier::RightButton);
    EXPECT_NEAR(level, 400, 5);
    EXPECT_EQ(top, 1000);
    // With Alt the key acts on the upper end and sends it to 0, below the lower end at about 400.
    // The two are then exchanged to keep them in order.
    PressKey(RKey::Home, RModifier::Alt);
    EXPECT_EQ(level, 0);
    EXPECT_NEAR(top, 400, 5) << "the ends change places";
    EXPECT_EQ(tracker.GetContent().GetText(), levelValue.GetText() + " .. " + topValue.GetText());

    RXmlItem state;
    tracker.StoreState(state);
    // Moves the upper end away from the stored value, so that loading has something to restore.
    tracker.ResetToDefault();
    EXPECT_EQ(top, 800);
    tracker.LoadState(state);
    EXPECT_EQ(level, 0);
    EXPECT_NEAR(top, 400, 5);
}

TEST_F(ValueControls, WhatIsGoneIsNeitherShownNorEdited) {
    struct Point {
        double y;
    };
    std::vector<Point> points{{0.5}};
    // The function finds the owner anew and may return null once it has gone; the member pointer
    // then picks the field.
    RValueButton& button = Show<RValueButton>(std::make_unique<RValuePercents>(
        RValueRef<double>([&] { return points.empty() ? nullptr : &points[0]; }, &Point::y), 0, 1));
    RXmlItem state;
    EXPECT_FALSE(button.StoreState(state)) << "the setting is not the window's to keep";
    state.SetAttribute("value", 1);
    button.LoadState(state);
    EXPECT_EQ(button.GetContent().GetText(), "50.0%");

    Press(button, kOnDial);
    // The value disappears while it is being dragged. The rest of the drag must edit nothing and
    // the text becomes empty.
    points.clear();
    button.Update();
    MoveBy({0, -10});
    Release();
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(button.GetContent().GetText(), "");

    auto borrowed = std::make_unique<RValuePercents>(0.5, 0, 1);
    // The control borrows this value without owning it. Once it is destroyed, the wheel must find
    // nothing to edit.
    button.SetValue(*borrowed);
    borrowed.reset();
    Wheel(button, 1);
    EXPECT_EQ(Heard(), "");
}

TEST_F(ValueControls, ChoicesAreSteppedAndCycled) {
    RSwitcher& switcher = Show<RSwitcher>(choices);
    // The third click finds the last choice and stays there without a notification, so four are
    // heard for five steps.
    for (int i = 0; i < 3; i++) Click("Up");
    EXPECT_EQ(choice, 2);
    Click("Down");
    EXPECT_EQ(choice, 1);
    switcher.SetFocus();
    PressKey(RKey::Down);
    EXPECT_EQ(choice, 0);
    EXPECT_EQ(Heard(), "nnnn");

    RValueButton& button = Show<RValueButton>(choices);
    // Now the ends are joined: the right button steps back from 0 to 2, the left one forward from
    // 2 to 0.
    button.cycleMode = true;
    RightClick(button);
    EXPECT_EQ(choice, 2);
    Click(button);
    EXPECT_EQ(choice, 0);
}

TEST_F(ValueControls, APromptTakesATypedValueAndLeavesAnUntouchedOne) {
    const auto answer = [&](const RString& text, uint32_t key = RKey::Enter) {
        // A failed ASSERT returns from this function alone, which therefore has to return nothing.
        ASSERT_EQ(CountShownWindows(), 2);
        // Lets go of a modifier that the test may still hold, so that it does not alter the typed
        // keys.
        Hold(0);
        Type(text);
        PressKey(key);
        EXPECT_EQ(CountShownWindows(), 1);
    };
    // The unit in the format belongs to the text that the prompt shows. Confirming it untouched
    // must keep the full 123.456789 and not read back a shortened text.
    levelValue.format = "{0} m";
    RKnob& knob = Show<RKnob>(levelValue);
    Click(knob);
    level = 123.456789;  // from outside, while the prompt is open
    answer("");
    Click(knob);
    answer("5", RKey::Escape);
    EXPECT_EQ(level, 123.456789);
    EXPECT_EQ(Heard(), "");

    levelValue.format = "{0}";
    Click(knob);
    answer("5000");
    // A typed number is cut to the range like any other edit.
    EXPECT_EQ(level, 1000);
    EXPECT_EQ(Heard(), "n");

    DoubleClick(Show<RValueButton>(levelValue), kOnDial);
    answer("7");
    EXPECT_EQ(level, 7);

    RTracker& tracker = Show<RTracker>(levelValue, topValue);
    Hold(RModifier::Shift);
    // Shift asks for a typed value, and the right button selects the upper end for it. 42 stays
    // above the lower end, 7, so the ends are not exchanged.
    Click(tracker, kOnDial, RModifier::RightButton);
    answer("42");
    EXPECT_EQ(top, 42);

    Drag(tracker, kOnDial, {tracker.GetWidth() - 5, 5});
    EXPECT_EQ(CountShownWindows(), 1) << "a drag that ends on the text asks nothing";
}

TEST_F(ValueControls, AMenuOffersTheChoicesAndACancelTakesNone) {
    choice = 2;
    // Expects the choice to be 2 and sets it back at the end, so that the next control starts
    // alike.
    const auto check = [&](RControlValue& control) {
        Click(control);
        ASSERT_TRUE(dynamic_cast<RMenu*>(&Top()));
        PressKey(RKey::Escape);
        EXPECT_EQ(choice, 2);
        EXPECT_EQ(Heard(), "");

        Click(control);
        PressKey(RKey::Enter);
        EXPECT_EQ(choice, 2) << "the menu starts on the present choice";
        // Picking the present entry is announced although the value stays the same, unlike a step
        // that changes nothing.
        EXPECT_EQ(Heard(), "n");

        Click(control);
        // A click on a menu of three hits the second entry, index 1.
        Click(Top());
        EXPECT_EQ(control.GetContent().GetText(), "Saw") << "the one in the middle";
        EXPECT_EQ(Heard(), "n");
        EXPECT_EQ(CountShownWindows(), 1);
        choice = 2;
    };
    check(Show<RSwitcher>(choices));
    check(Show<RValueButton>(choices));

    Click("control");
    window.DeleteChildren();
    EXPECT_EQ(CountShownWindows(), 1) << "the menu goes with its control";
}

TEST_F(ValueControls, ADialLooksHeldOnlyWhileItIs) {
    RKnob& knob = Show<RKnob>(levelValue);
    const auto differences = [&](const RBitmap& before) {
        Pump();
        const RBitmap& now = knob.GetNativeWindow()->GetPicture();  // as it stands, not painted anew
        int count = 0;
        for (int y = 0; y < now.GetHeight(); y++)
            for (int x = 0; x < now.GetWidth(); x++) count += now.At(x, y) != before.At(x, y);
        return count;
    };
    // A first press and release leaves behind whatever lasting change a click brings, such as the
    // focus. The pictures compared below then differ only by the button being held.
    Press(knob, kOnDial);
    Release();
    RBitmap atRest;
    Picture(knob);
    // The window's picture changes with later painting, so a copy is needed.
    atRest.Assign(knob.GetNativeWindow()->GetPicture());
    Press(knob, kOnDial);
    EXPECT_GT(differences(atRest), 0);
    Release();
    // Not a single pixel may differ, which also shows that the release caused a repaint.
    EXPECT_EQ(differences(atRest), 0);
}

TEST_F(ValueControls, ManyChoicesStandInColumnsByTheirFirstWord) {
    // Each letter stands for a first word.
    const auto columnsOf = [&](const RString& letters) {
        RArray<RString> names;
        // The number makes each name unique and is also the index of the choice.
        for (int i = 0; i < letters.Length(); i++)
            names.Append(letters.Mid(i, 1) + " " + RString::FromInteger(i));
        Click(Show<RSwitcher>(std::make_unique<RValueList>(choice, names)));
        std::vector<size_t> columns;
        // A plain menu gives an empty list and is closed here. A panel of columns stays open for
        // the caller, who can click in it.
        if (!dynamic_cast<RMenu*>(&Top()))
            for (const auto& column : Top().GetLayouts()) columns.push_back(column->GetControls().size());
        if (columns.empty()) PressKey(RKey::Escape);
        return columns;
    };
    using Counts = std::vector<size_t>;
    EXPECT_EQ(columnsOf("aaaaaaaaaaaaaaaaaaa"), Counts{}) << "too few";
    // The eight names that begin with a digit do not count as a family.
    EXPECT_EQ(columnsOf("aaaabbbb11111111cccc"), Counts{}) << "no family of five";
    // In order: o and x alone, five a with the capital among them, then b, c and d together, seven
    // e, and f, g and h together. The sum is 20.
    EXPECT_EQ(columnsOf("oxaaAaabcdeeeeeeefgh"), (Counts{1, 1, 5, 3, 7, 3}));
    // Entries are found by their index; number 7 is the name with b.
    Click("7");
    EXPECT_EQ(choice, 7);
    EXPECT_EQ(Heard(), "n");
    Click("control");
    PressKey(RKey::Enter);
    EXPECT_EQ(choice, 7) << "the focus starts on the present choice";
    EXPECT_EQ(Heard(), "n");

    Click("control");
    // Here the panel stays when its control goes, unlike the plain menu, and a click in it must
    // not write to the value.
    window.DeleteChildren();
    Click("3");
    EXPECT_EQ(choice, 7) << "its control went meanwhile";
}

TEST_F(ValueControls, ADescriptionBringsItsValuesAndTheHelpFollows) {
    RXmlItem element;
    for (const auto& [name, value] : {std::pair{"value", 3}, {"maxvalue", 7}}) {
        RXmlItem& item = element.AddSubItem(name);
        item.SetAttribute("type", "int");
        item.SetAttribute("value", value);
    }
    RTracker& tracker = Show<RTracker>();
    tracker.Load(element);
    EXPECT_EQ(tracker.GetContent().GetText(), "3 .. 7");

    const auto check = [](RControlValue& control, const char* type, int lines, int linesWithoutTyping) {
        RXmlItem with, without;
        // The first description has to be taken before typing is switched off. The difference is
        // the lines about typing: two for an interval, which has two ends to type, and one for the
        // others.
        control.Describe(with);
        control.textEditEnabled = false;
        control.Describe(without);
        EXPECT_EQ(with.GetAttribute("controlname"), type);
        EXPECT_EQ(with.GetSubItems().Count(), lines) << type;
        EXPECT_EQ(without.GetSubItems().Count(), linesWithoutTyping) << type;
    };
    // Must come first, since the next call to Show destroys this tracker.
    check(tracker, "Interval tracker", 7, 5);
    check(Show<RTracker>(), "Tracker", 6, 5);
    check(Show<RRotator>(), "Knob", 6, 5);
    check(Show<RValueButton>(), "Value button", 5, 4);
}

TEST_F(ValueControls, RowsOfEveryKindTakeTwoCells) {
    using enum RValueControlKind;
    RControl& knob = RControlValue::CreateValueControl(window, Knob, "Level", "a", levelValue);
    // A knob is asked for, but this function makes a tracker.
    RControl& tracker = RControlValue::CreateTrackerOrButton(window, Knob, "Top", "b", topValue);
    RControl& button = RControlValue::CreateValueControl(window, Button, "Wave", "c", choices);
    window.Show();
    EXPECT_TRUE(dynamic_cast<RTracker*>(&tracker));
    // The knob starts where the label of the next row starts and ends where the tracker ends, so
    // it fills both cells. Tracker and button share the second column.
    EXPECT_EQ(knob.GetRect().left, Find("bLabel").GetRect().left);
    EXPECT_EQ(knob.GetRect().right, tracker.GetRect().right);
    EXPECT_GT(tracker.GetRect().top, knob.GetRect().bottom);
    EXPECT_EQ(button.GetRect().left, tracker.GetRect().left);
}

TEST_F(ValueControls, ASelectorAndItsValueFollowEachOther) {
    RSelector& selector = Show<RSelector>(choices);
    selector.vertical = true;
    // 101 pixels cannot be divided by three: the items get 33, 34 and 34, with inclusive bottoms
    // at 32, 66 and 100.
    selector.minimalClientSize.y = 101;
    window.ResetMinimalSize();
    EXPECT_EQ(selector.GetItemRect(0).bottom, 32);
    EXPECT_EQ(selector.GetItemRect(1).bottom, 66);
    EXPECT_EQ(selector.GetItemRect(2).bottom, 100);

    // Pixel 67 is the first row of the last item. The key that follows cannot go further, so the
    // click and the later step back make two notifications.
    Click(selector, {5, 67});
    PressKey(RKey::Right);
    EXPECT_EQ(choice, 2);
    PressKey(RKey::Left);
    EXPECT_EQ(choice, 1);
    EXPECT_EQ(Heard(), "nn");

    // Taken while item 1 is selected, so this is the first item's ordinary colour.
    const RColor unselected = PixelAt(selector, {5, 5});
    choice = 0;
    selector.Update();
    EXPECT_NE(PixelAt(selector, {5, 5}), unselected);
    RXmlItem state;
    // Beyond the last choice, so loading cuts it to 2, and it does so silently.
    state.SetAttribute("selected", 7);
    selector.LoadState(state);
    EXPECT_EQ(choice, 2);
    EXPECT_EQ(Heard(), "");
}
}  // namespace
