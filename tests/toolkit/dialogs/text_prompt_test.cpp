/*
 * Tests the text prompt with the real keyboard and with the keys it draws on the screen. Ask runs
 * the modal prompt and keeps its result in answer. Prompts of several lines opened without waiting
 * report through an event instead, which is why the fixture is also an event target. The last test
 * uses the keyboard that a field opens for itself and that writes the text back on closing.
 */
#include "gui/dialogs/text_prompt.h"

#include "control_fixture.h"
#include "gui/controls/edit.h"

namespace {
class TextPromptTest : public ControlFixture, public REventTarget {
public:
    TextPromptTest() { window.Show(); }
    void Ask(const RString& text, const RTextPromptOptions& options = {}) {
        answer = "waiting";
        Run([=, this] {
            // A refused prompt gives "nothing", so that it differs from an empty text that was
            // confirmed.
            answer = REditTextDialog::AskText(&window, "Enter a name", text, options).value_or("nothing");
        });
    }
    void ClickKeys(std::initializer_list<const char*> keys) {
        for (const char* key : keys) Click(key);
    }
    std::string Typed() { return Find<REdit>("Editor").GetText().ToUTF8(); }
    void OnText(const ROnStringParams& params) { answer = params.text; }
    void OnNotify(const ROnNotifyParams&) { notices++; }

    RWindow window{nullptr, "", "Main", {200, 100}};
    RString answer;
    int notices = 0;
};

TEST_F(TextPromptTest, GivesTheTextOnlyWhenItIsConfirmed) {
    Ask("old");
    // The old text starts out selected, so typing replaces it and Delete below empties it.
    Type("new");
    PressKey(RKey::Enter);
    EXPECT_EQ(answer, "new");
    Ask("old");
    PressKey(RKey::Delete);
    Click("Ok");
    EXPECT_EQ(answer, "");

    const std::function<void()> refusals[] = {[&] { PressKey(RKey::Escape); }, [&] { Click("Cancel"); },
                                              [&] { EndWaits(); }};
    for (const auto& refuse : refusals) {
        Ask("old");
        refuse();
        EXPECT_EQ(answer, "nothing");
    }
}

TEST_F(TextPromptTest, SeveralLinesArriveByTheEvent) {
    // Cancel comes first, while answer is still empty, to show that no event arrives. After "Ok"
    // it would hold the text.
    for (const auto& [button, expected] : {std::pair{"Cancel", ""}, {"Ok", "A\n\tb\n"}}) {
        const auto dialog = REditTextDialog::OpenMultiLine(&window, "", "");
        dialog->OnText.Connect(this, &TextPromptTest::OnText);
        EXPECT_EQ(FindOrNull(*dialog, "Info"), nullptr);
        ClickKeys({"A", "Enter", "Tab", "B"});
        // With several lines, Enter adds a line break instead of confirming, which gives the last
        // "\n".
        PressKey(RKey::Enter);
        Click(button);
        EXPECT_EQ(answer, expected);
    }
}

TEST_F(TextPromptTest, APasswordIsNeitherShownNorCopied) {
    for (const bool multiLine : {false, true}) {
        Ask("abc", {.password = true, .multiLine = multiLine});
        EXPECT_EQ(Find<REdit>("Editor").GetDisplayText().ToUTF8(), "●●●");
        PressKey('A', RModifier::Ctrl);
        PressKey('C', RModifier::Ctrl);
        // Select all and copy must leave the clipboard empty, although the prompt still returns
        // the real text.
        EXPECT_TRUE(display.clipboard.empty());
        Click("Ok");
        EXPECT_EQ(answer, "abc");
    }
}

TEST_F(TextPromptTest, TheKeysOnTheScreenChooseTheCaseByTheirMode) {
    Ask("old");
    // Letters start large at the beginning and after "? ", and are small otherwise. BackSpace then
    // takes the "z" away again.
    ClickKeys({"H", "I", "Spacebar", "X", "?", "Spacebar", "Y", "Z", "BackSpace"});
    EXPECT_EQ(Typed(), "Hi x? Y");
    PressKey(RKey::Left);
    // The caret stands before "Y": "A" goes in front of it and Delete removes it. CapsLock keeps
    // "B" large within the word, and after NoCapsLock "c" is small.
    ClickKeys({"A", "Delete", "CapsLock", "B", "!", "NoCapsLock", "C"});
    EXPECT_EQ(Typed(), "Hi x? AB!c");
}

TEST_F(TextPromptTest, TheKeysOnTheScreenFollowTheFilter) {
    // The marks stand for the keys F, G, 7, point, minus and question mark: "+" is enabled, "-"
    // disabled, and a blank means that there is no such key. The integer filter, for example, has
    // no letters, allows 7 and minus and disables the point.
    const std::pair<const RCharFilter*, const char*> cases[] = {{&RCharFilter::AllFilter, "++++++"},
                                                                {&RCharFilter::IntegerFilter, "  +-+ "},
                                                                {&RCharFilter::FloatFilter, "  +++ "},
                                                                {&RCharFilter::LettersFilter, "++    "},
                                                                {&RCharFilter::IntegerHexaFilter, "+-+-- "}};
    for (const auto& [filter, expected] : cases) {
        Ask("", {.filter = filter});
        std::string marks;
        for (const char* name : {"F", "G", "7", ".", "-", "?"}) {
            const RControl* key = FindOrNull(Top(), name);
            marks += !key ? ' ' : key->IsEnabled() ? '+' : '-';
        }
        EXPECT_EQ(marks, expected);
        Click("Cancel");
    }
}

TEST_F(TextPromptTest, TheKeyboardOfAFieldHandsTheTextBackWhenItCloses) {
    auto& field = window.AddClient<REdit>("number", "1", true);
    field.SetFilter(RCharFilter::IntegerFilter);
    // Places the caret behind the "1", where the typed digits have to continue.
    field.SetCaret(1);
    field.OnNotify.Connect(this, &TextPromptTest::OnNotify);
    window.ResetMinimalSize();
    Click("Key");
    Click("7");
    // The keyboard takes over the field's filter, so "x" is dropped and "1" grows to "178". The
    // field itself keeps "1" until the keyboard closes.
    Type("x8");
    EXPECT_EQ(field.GetText(), "1");
    Click("Close");
    EXPECT_EQ(field.GetText(), "178");
    EXPECT_EQ(&field.GetFilter(), &RCharFilter::IntegerFilter);
    // The field reports once, when it gets the text back, and not for each key.
    EXPECT_EQ(notices, 1);

    Click("Key");
    // Deleting the field must take its open keyboard along, which leaves the main window alone.
    window.DeleteChild(field);
    EXPECT_EQ(CountShownWindows(), 1);
}
}  // namespace
