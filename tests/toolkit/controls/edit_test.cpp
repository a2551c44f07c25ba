/*
 * Tests single-line, multi-line and combo edits through keys, mouse, clipboard, menu and stored
 * state. ShowEdit builds the control from a description with a fixed minimal width, which the
 * tests on scrolling and wrapping rely on. Most tests then press keys through Expect, which
 * compares the text after each one in the form Marked gives it, with the caret or selection
 * written into it. Positions and lengths count UTF-16 units, not visible characters.
 */
#include "gui/controls/edit.h"

#include "core/clipboard.h"
#include "described_window.h"
#include "gui/controls/button.h"
#include "gui/raster/font.h"

namespace {
constexpr uint8_t kShift = RModifier::Shift, kCtrl = RModifier::Ctrl;

class EditTest : public DescribedWindow {
protected:
    REdit& ShowEdit(const std::string& attributes, const std::string& element = "edit") {
        edit = &Show<REdit>("<" + element + " id='it' clientlayout='1' minclientsizex='150' " + attributes +
                            "/>");
        return *edit;
    }
    /// The text with "|" for the caret, or with its selection in brackets.
    std::string Marked() const {
        RString text = edit->GetText();
        const REdit::Span selection = edit->GetSelection();
        // The rear mark goes in first, because inserting at the front would shift the rear
        // position: 4 to 5 in "abcdef" gives "abcd[e]f".
        text.Insert(selection.to, selection.Length() ? "]" : "|");
        if (selection.Length()) text.Insert(selection.from, "[");
        return text.ToUTF8();
    }
    // Gives a point just behind the given start of a line, one pixel past its width and 5 below
    // the line's top. It does not allow for scrolling.
    RPoint Behind(const RString& start, int line = 0) const {
        const RFont& font = edit->GetFont();
        return edit->GetFrameRect().TopLeft() +
               RPoint{font.GetTextWidth(start) + 1, line * font.GetLineHeight() + 5};
    }
    struct Step {
        uint32_t key;
        uint8_t modifiers;
        const char* result;
    };
    void Expect(std::initializer_list<Step> steps) {
        for (const Step& step : steps) {
            PressKey(step.key, step.modifiers);
            // A failure leaves only this helper, as the later steps build on the failed one; the
            // calling test goes on.
            ASSERT_EQ(Marked(), step.result) << "step " << &step - steps.begin();
        }
    }

    REdit* edit = nullptr;
};
}  // namespace

TEST_F(EditTest, KeysMoveSelectAndChange) {
    ShowEdit("text='abcdef' cursorpos='5'");
    // Left and Right without Shift first drop a selection and put the caret at its near end, so
    // Right turns "abc[de]f" into "abcde|f" and does not pass the f.
    Expect({{RKey::Left, kShift, "abcd[e]f"},
            {RKey::Left, kShift, "abc[de]f"},
            {RKey::Right, 0, "abcde|f"},
            {RKey::Delete, 0, "abcde|"},
            {RKey::Delete, 0, "abcde|"},
            {RKey::Backspace, 0, "abcd|"},
            {RKey::Home, kShift, "[abcd]"},
            {RKey::Left, 0, "|abcd"},
            {RKey::Tab, kCtrl, "\t|abcd"},
            {'A', kCtrl, "[\tabcd]"},
            {'X', kCtrl, "[\tabcd]"},
            {'X', 0, "x|"}});
    // One each for the first Delete, the Backspace, the tab and the typed x. Moving, selecting and
    // the Delete at the end of the text change nothing and do not count.
    EXPECT_EQ(notifications, 4);
}

TEST_F(EditTest, TheMouseSetsTheCaretAndSelects) {
    ShowEdit("text='one Ärger-two'");
    Click(*edit, Behind("on"));
    EXPECT_EQ(Marked(), "on|e Ärger-two");
    // Ends left of the field, which selects back to the start of the text.
    Drag(*edit, Behind("one"), {-30, 5});
    EXPECT_EQ(Marked(), "[one] Ärger-two");
    DoubleClick(*edit, Behind(u"one Är"));
    EXPECT_EQ(Marked(), "one [Ärger]-two");

    // A click that slips selects nothing, also at the end.
    Drag(*edit, {130, 5}, {132, 5});
    Expect({{'S', 0, "one Ärger-twos|"}});
    Drag(*edit, {130, 5}, {132, 5});
    Expect({{RKey::Backspace, 0, "one Ärger-two|"}});
}

TEST_F(EditTest, FilterAndLengthLimitWhatIsTypedAndPasted) {
    ShowEdit("filter='Int' maxlength='5'");
    Type("1a2");
    RClipboard::SetText("x34y56");
    // The filter goes first and the limit second: of "x34y56" the digits 3456 remain, and after
    // "12" there is room for three. Once everything is selected the whole text makes way, so all
    // four fit.
    Expect({{'V', kCtrl, "12345|"}, {'7', 0, "12345|"}, {'A', kCtrl, "[12345]"}, {'V', kCtrl, "3456|"}});
    edit->SelectAll();
    edit->SetMaxLength(2);
    // Shortening the text also pulls in the selection, which reached to 4, and leaves a caret at
    // the new end.
    EXPECT_EQ(Marked(), "34|");
}

TEST_F(EditTest, ACharacterOfTwoUnitsStaysWhole) {
    ShowEdit("maxlength='5'");
    // Each of the two symbols takes two units, so this fills the limit of 5 exactly.
    Type(u"a🎵🎹");
    Expect({{RKey::Left, kShift, "a🎵[🎹]"},
            {RKey::Left, 0, "a🎵|🎹"},
            {RKey::Backspace, 0, "a|🎹"},
            {RKey::Right, 0, "a🎹|"},
            {'B', 0, "a🎹b|"}});
    Type(u"🎵");  // there is room for half of it
    RClipboard::SetText(u"🎵");
    Expect({{'V', kCtrl, "a🎹b|"}});
    // Position 2 is in the middle of the symbol that spans 1 to 3. Delete still has to remove both
    // halves, since one alone is no valid character.
    edit->SetCaret(2);
    Expect({{RKey::Delete, 0, "a|b"}});
    edit->SetText(u"a🎹");
    // A cut after two units would split the symbol, so it goes as a whole and only the a is left.
    edit->SetMaxLength(2);
    EXPECT_EQ(Marked(), "a|");
}

TEST_F(EditTest, CopiesAndPastesOneLine) {
    // The end of the selection is limited to the length of the text, so "bc" is copied.
    ShowEdit("text='abc' selectionstart='1' selectionend='999'");
    PressKey('C', kCtrl);
    Expect({{RKey::Home, 0, "|abc"}, {'V', kCtrl, "bc|abc"}});
    // Each of the two line break characters becomes a blank, hence two between 1 and 2.
    RClipboard::SetText("1\r\n2");
    Expect({{'V', kCtrl, "bc1  2|abc"}});
}

TEST_F(EditTest, ReadOnlyTextCanOnlyBeSelectedAndCopied) {
    ShowEdit("text='abc' readonly='1'");
    EXPECT_FALSE(Find("Key").IsVisible());
    // With something else on the clipboard, the "abc" found at the end can only come from the
    // copy.
    RClipboard::SetText("other");
    Expect({{'A', kCtrl, "[abc]"}, {'V', kCtrl, "[abc]"}, {'B', 0, "[abc]"}, {RKey::Delete, 0, "[abc]"}});
    PressKey('C', kCtrl);
    EXPECT_EQ(RClipboard::GetText().ToUTF8(), "abc");
}

TEST_F(EditTest, EnterGoesToTheDefaultButtonUnlessSomebodyListens) {
    auto& ok = window.Add<RButton>("ok", "Ok");
    ok.SetDefault();
    struct : REventTarget {
        int clicks = 0;
        void Count(const ROnClickParams&) { clicks++; }
    } listener;
    ok.OnClick.Connect(&listener, &decltype(listener)::Count);
    ShowEdit("").SetFocus();
    PressKey(RKey::Enter);
    edit->OnEnter.Connect(this, &EditTest::Count);
    PressKey(RKey::Enter);
    // The first Enter clicked the button and the second reached only the listener, so each count
    // is 1.
    EXPECT_EQ(std::pair(listener.clicks, notifications), std::pair(1, 1));
}

TEST_F(EditTest, ALongLineScrollsWithTheCaretAndBack) {
    ShowEdit("");
    const RPoint left = edit->GetFrameRect().TopLeft(), right{edit->GetFrameRect().right, left.y};
    Type("a text that is much too long for so narrow a field");
    // The view has moved along, so its left edge shows a later character and its right edge the
    // caret. Replacing the text with one letter must bring it back to 0.
    EXPECT_GT(edit->GetPositionAt(left), 10);
    EXPECT_EQ(edit->GetPositionAt(right), edit->GetCaret());
    Expect({{'A', kCtrl, "[a text that is much too long for so narrow a field]"}, {'B', 0, "b|"}});
    EXPECT_EQ(edit->GetPositionAt(left), 0);
}

TEST_F(EditTest, LinesWrapAtBlanksAndLoseNoCharacterOfALongWord) {
    ShowEdit("minclientsizey='100'", "multilineedit");
    const RString word = RString::FromWide(std::u16string(50, u'm'));
    edit->SetText("mmmmmmmm mmmmmmmm\n" + word + "\n");
    const std::vector<REdit::Span>& lines = edit->GetLines();
    ASSERT_GT(lines.size(), 5u);
    EXPECT_EQ(lines[0], (REdit::Span{0, 8}));
    EXPECT_EQ(lines[1], (REdit::Span{9, 17}));
    int shown = 0;
    for (const REdit::Span& line : lines) shown += line.Length();
    // 8 + 8 + 50: the blank at 8 and the two line breaks belong to no line, while the long word is
    // split without losing a letter. The break at 68 leaves an empty last line at 69.
    EXPECT_EQ(shown, 66);
    EXPECT_EQ(lines.back(), (REdit::Span{69, 69}));
    for (int line = 1; line < std::ssize(lines); line++) {
        PressKey(RKey::Down);
        ASSERT_EQ(edit->GetCaretLine(), line);
        // Inside the long word the end of one line and the start of the next are the same
        // position. The caret therefore has to remember its line, or End would show it one line
        // too low.
        PressKey(line % 2 ? RKey::End : RKey::Home);
        ASSERT_EQ(edit->GetCaretLine(), line);
    }
}

TEST_F(EditTest, SeveralLinesKeepTheColumnAndScroll) {
    ShowEdit("wraplines='0' minclientsizey='60'", "multilineedit");
    Type("abc");
    Expect({{RKey::Enter, 0, "abc\n|"},
            {'A', 0, "abc\na|"},
            {RKey::Up, kShift, "a[bc\na]"},
            {RKey::End, 0, "abc|\na"}});
    for (int i = 0; i < 20; i++) PressKey(RKey::Enter);
    Type("a line that is much too long for so narrow a field");
    EXPECT_GT(edit->GetPositionAt(Behind("", 9)), 40);
    Wheel(*edit, 100);
    PressKey(RKey::Home);
    PressKey(RKey::PageUp);
    Wheel(*edit, 100);
    Click(*edit, Behind("ab"));
    // The click gives 2 only if the view is back at its start both across and down.
    EXPECT_EQ(edit->GetCaret(), 2);

    RControl& bar = Find("VScrollBar");
    DoubleClick(bar, {Middle(bar).x, bar.GetHeight() - 3});
    EXPECT_EQ(edit->GetSelection().Length(), 0) << "two clicks on its arrow select no word";
    EXPECT_EQ(edit->GetCaret(), 2);
}

TEST_F(EditTest, TheCaretBlinksOnlyWithTheFocus) {
    ShowEdit("");
    const RPoint place = edit->GetFrameRect().TopLeft() + RPoint{0, 5};
    const RColor caret = PixelAt(*edit, place);
    // Half a blink: the caret's pixel changes after 200 and is back after another 200.
    Advance(200);
    EXPECT_NE(PixelAt(*edit, place), caret);
    Advance(200);
    EXPECT_EQ(PixelAt(*edit, place), caret);
    window.Add<RButton>("other").SetFocus();
    EXPECT_FALSE(edit->HasTimer());
}

TEST_F(EditTest, StoresItsTextButNoPassword) {
    ShowEdit("text='a long text' cursorpos='99'");
    RXmlItem state;
    edit->StoreState(state);
    EXPECT_EQ(state.GetAttribute("text").ToUTF8(), "a long text");
    edit->LoadState(Parse("<s text='ab'/>"));
    EXPECT_EQ(Marked(), "ab|");
    edit->passwordCharacter = u'*';
    // The item still holds the text from the first call, so storing a password has to remove the
    // attribute and not just skip it.
    edit->StoreState(state);
    EXPECT_FALSE(state.HasAttribute("text"));
    EXPECT_EQ(edit->GetDisplayText().ToUTF8(), "**");
}

TEST_F(EditTest, TheMenuOffersWhatIsPossibleAndCutsOntoTheClipboard) {
    ShowEdit("text='abc' selectionstart='1' selectionend='2'");
    const auto offered = [&] {
        RightClick(*edit);
        std::string marks;
        for (const RListItem& item : OpenMenu().GetItems()) marks += item.enabled ? '+' : '-';
        return marks;
    };
    // One mark for each menu entry. Entries 0 and 2 need a selection and entry 3 needs some text;
    // in a read-only field only entry 0 remains.
    EXPECT_EQ(offered(), "++++");
    Choose(2);
    EXPECT_EQ(Marked(), "a|c");
    EXPECT_EQ(offered(), "-+-+");
    Choose(3);
    EXPECT_EQ(offered(), "-+--");
    Choose(1);
    // Entry 1 pastes the b that entry 2 had cut. The three notifications are for cutting, clearing
    // and pasting.
    EXPECT_EQ(std::pair(Marked(), notifications), std::pair(std::string("b|"), 3));
    edit->SetReadOnly(true);
    edit->SelectAll();
    EXPECT_EQ(offered(), "+---");
}

TEST_F(EditTest, AComboEditTakesTheProposalThatIsChosen) {
    auto& combo = Show<REdit>(R"(<top><comboedit id='it' text='own'>
        <items><item text='one'/><separator/><item text='a &lt;b&gt;'/></items></comboedit></top>)");
    PressKey(RKey::Down);
    // The separator is not counted, so index 1 below is the second proposal.
    EXPECT_EQ(OpenMenu().GetCount(), 2);
    PressKey(RKey::Escape);
    EXPECT_EQ(combo.GetText().ToUTF8(), "own");
    Click("Menu");
    Choose(1);
    EXPECT_EQ(combo.GetText().ToUTF8(), "a <b>");
    // Only the choice notifies; opening the menu and leaving it with Escape do not.
    EXPECT_EQ(notifications, 1);

    RXmlItem help;
    combo.Describe(help);
    EXPECT_EQ(help.GetAttribute("controlname").ToUTF8(), "Combo-edit");
    EXPECT_EQ(help.GetSubItems().Count(), 6);
}
