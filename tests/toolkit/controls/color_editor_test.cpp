/*
 * Checks that a colour editor keeps its hex field, channel sliders, picking field and bound colour
 * in step, whichever of them is changed. ShowEditor builds the editor from a description and
 * remembers it; the tests then type, step, click or paste and read the result back as hex text or
 * as the numbers on the three HSV sliders. These run from 0 to 255, hue included.
 */
#include "gui/controls/color_editor.h"

#include "described_window.h"
#include "gui/controls/color_button.h"
#include "gui/controls/edit.h"
#include "gui/controls/tracker.h"

namespace {
class ColorEditorTest : public DescribedWindow {
public:
    void ShowEditor(const std::string& color) {
        editor = &Show<RColorEditor>("<vertical><coloreditor id='it' caption='Colour' color='" + color +
                                     "'/></vertical>");
    }
    std::string Color() const { return Hex(editor->GetColorValue()); }
    static std::string Hex(RColor color) { return color.ToHexString().ToUTF8(); }
    std::string Hsv() {
        std::string numbers;
        for (const char* name : {"Hue", "Saturation", "Value"})
            numbers += " " + Find<RTracker>(name).GetContent().GetText().ToUTF8();
        // Each number was added with a blank before it, so the first character is dropped.
        return numbers.substr(1);
    }
    void TypeHex(const RString& text) {
        Click("hex");
        // Selects the old text so that the typed one replaces it.
        PressKey('A', RModifier::Ctrl);
        Type(text);
    }

    RColorEditor* editor = nullptr;
};

TEST_F(ColorEditorTest, ATypedColorShowsInAllChannelsAndBlackAndGreyKeepWhatTheyLack) {
    ShowEditor("FF0000");
    // Five digits are filled up with a zero on the left, and a missing alpha becomes FF: 12345
    // gives 012345FF.
    for (const auto& [typed, color] : {std::pair{"FF000080", "FF000080"}, {"12345", "012345FF"}}) {
        TypeHex(typed);
        EXPECT_EQ(Color(), color);
    }
    EXPECT_GT(notifications, 0);
    // Blue has a hue of 240 degrees, which is 170 of 255. Black has neither hue nor saturation and
    // grey has no hue, so the sliders keep the earlier values for these.
    for (const auto& [color, hsv] :
         {std::pair{"0000FF", "170 255 255"}, {"000000", "170 255 0"}, {"808080", "170 0 128"}}) {
        editor->SetColor(RColor::FromHexString(color));
        EXPECT_EQ(Hsv(), hsv);
        EXPECT_EQ(Find<REdit>("hex").GetText(), RString(color) + "FF");
    }
}

TEST_F(ColorEditorTest, SlidersStepEvenWhereTheColorCannotTell) {
    ShowEditor("20101040");
    // With red at 32 and the others at 16, one hue step would raise green by only about 0.4. The
    // RGB value stays the same, so a hue worked out from it would fall back to 0 and the second
    // step would not reach 2.
    for (int i = 0; i < 2; i++) Find<RTracker>("Hue").StepValue(1);
    EXPECT_EQ(Hsv(), "2 127 32");
    Find<RTracker>("Blue").SetNormalizedValue(1);
    Pump();
    EXPECT_EQ(Color().substr(4), "FF40");
    EXPECT_EQ(notifications, 3);
}

TEST_F(ColorEditorTest, TheFieldPicksWhatItShows) {
    ShowEditor("FF000040");
    RControl& field = Find("field");
    struct Case {
        const char* mode;
        RPoint point;
        const char* hsv;
    };
    // Each pick starts from the values the previous one left. The chosen label's channel is on the
    // bar, from x = 264, and the other two span the field. Upwards means more: y = 55 gives 255 -
    // 55 = 200. In the second case x = 263 still belongs to the field and is limited to 255.
    for (const Case& pick : {Case{"Huelabel", {10, 55}, "0 10 200"},
                             {"Huelabel", {263, 5}, "0 255 250"},
                             {"Huelabel", {264, 170}, "85 255 250"},
                             {"Saturationlabel", {40, 155}, "40 255 100"},
                             {"Valuelabel", {170, 55}, "170 200 100"},
                             {"Valuelabel", {280, 25}, "170 200 230"}}) {
        Click(pick.mode);
        Click(field, pick.point);
        EXPECT_EQ(Hsv(), pick.hsv);
    }
    RColor shown = PixelAt(field, {170, 55});
    EXPECT_EQ(PixelAt(field, {280, 25}), shown);
    // The screen shows the colour opaque, while the editor keeps the alpha it was given.
    shown.alpha = 0x40;
    EXPECT_EQ(Color(), Hex(shown));
    MoveTo(field, {5, 5});
    EXPECT_EQ(Color(), Hex(shown));
}

TEST_F(ColorEditorTest, ColorsTravelByClipboardAndPreset) {
    ShowEditor("11223344");
    const auto paste = [&] { Click("it/CaptionPanel/Button1"); };
    // Nothing has been copied from the editor yet, so this paste must leave the colour alone.
    paste();
    EXPECT_EQ(Color(), "11223344");
    Click("it/CaptionPanel/Button0");
    RXmlItem preset;
    editor->WritePreset(preset);
    EXPECT_EQ(preset.GetAttribute("value"), "11223344");

    for (const std::function<void()>& restore :
         std::initializer_list<std::function<void()>>{paste, [&] { editor->ReadPreset(preset); }}) {
        // Without another colour in between, a restore that did nothing would pass.
        editor->SetColor({});
        notifications = 0;
        restore();
        Pump();
        EXPECT_EQ(Color(), "11223344");
        EXPECT_EQ(notifications, 1);
    }
}

TEST_F(ColorEditorTest, ASelectButtonFollowsItsEditorAndKeepsOnlyWhatIsConfirmed) {
    RColor bound = RColor::FromHexString("102030");
    auto& button = Show(window.AddClient<RColorSelectButton>("pick", bound));
    // The confirmed ending comes last because it changes the bound colour, and each round expects
    // to begin with 102030FF.
    const std::pair<std::function<void()>, const char*> endings[] = {
        {[&] { Click("buttoncancel"); }, "102030FF"},
        {[&] { EndWaits(); }, "102030FF"},
        {[&] { PressKey(RKey::Enter); }, "00FF00FF"}};
    for (const auto& [end, expected] : endings) {
        window.Show();
        Click(button);
        EXPECT_EQ(Find<REdit>("hex").GetText(), "102030FF");
        TypeHex("00FF00");
        EXPECT_EQ(Hex(bound), "00FF00FF");
        notifications = 0;
        end();
        EXPECT_EQ(Hex(bound), expected);
        EXPECT_EQ(notifications, 1);
    }
    EXPECT_EQ(PixelAt(button, Middle(button)), bound);
}
}  // namespace
