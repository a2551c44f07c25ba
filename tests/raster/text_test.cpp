/*
 * Tests text from line breaking to painted pixels. PixelFont has simple widths, so layouts can be
 * checked by hand: the tables imply 10 pixels for a letter, 4 for a blank and 12 for a line. Lines
 * turns a layout into a string and PixelsOf a bitmap into points, so whole results compare at
 * once. Rendering and glyph sharing use an outline font from the module's resources, and the last
 * test searches a temporary home folder.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "failure_message.h"
#include "gui/raster/bitmap_drawer.h"
#include "gui/raster/text_layout.h"
#include "module/module.h"
#include "pixel_reference.h"
#include "temp_folder.h"
#include "test_fonts.h"

namespace {

using enum RTextFlags;

// The font is an attachment of the XML document in the resource. Without an attachment of that
// name the string comes back empty.
std::string OutlineFontFile() {
    RMemoryStream packed, file;
    RModule::GetInstance().LoadResource("rstyle").CopyTo(packed);
    // Rewinds after the copy, so that the document is read from its first byte.
    packed.Seek(0);
    RXmlDocument style;
    style.LoadFromMemoryStream(packed);
    for (const RXmlAttachment& attachment : style.GetAttachments())
        if (attachment.GetId() == "Inter-Regular") attachment.CopyTo(file);
    return std::string(file.GetBytes());
}

RFont OutlineFont(double height) {
    const std::string file = OutlineFontFile();
    RFont font;
    font.LoadFromMemory(file.data(), file.size());
    font.SetSize(height);
    return font;
}

/// "text@x,y/width" for each line.
std::string Lines(const std::string& text, const RRect& rect, RTextFlags flags) {
    const RFont font = PixelFont();
    std::ostringstream lines;
    for (RTextLayout layout(font, RString::FromUTF8(text), rect, flags); !layout.IsDone();
         layout.NextLine()) {
        const RTextLayout::Line& line = layout.GetLine();
        // `start` and `glyphs` are used as byte positions in the UTF-8 text, which is right only
        // where each character is one byte, so the cases keep to ASCII.
        lines << '[' << text.substr(line.start, line.glyphs) << '@' << line.pen.x << ',' << line.pen.y << '/'
              << line.width << ']';
    }
    return lines.str();
}

std::vector<RPoint> PixelsOf(const RBitmap& bitmap, RColor color) {
    std::vector<RPoint> found;
    for (int y = 0; y < bitmap.GetHeight(); y++)
        for (int x = 0; x < bitmap.GetWidth(); x++)
            if (bitmap.At(x, y) == color) found.push_back({x, y});
    return found;
}

TEST(TextLayout, BreaksAndPlacesLines) {
    // "abc def" needs 30 + 4 + 30 = 64, so in a room of 54 it breaks at the blank, which then
    // belongs to neither line. A word that is too long is cut between letters, and a room narrower
    // than one letter gives no line at all. A break at the end of the text starts no further line.
    const struct {
        const char* text;
        RPoint room;
        RTextFlags flags;
        const char* lines;
    } cases[] = {
        {"", {99, 99}, Left, ""},
        {"abc\n", {99, 99}, Left, "[abc@0,0/30]"},
        {"\n\n", {99, 99}, Left, "[@0,0/0][@0,12/0]"},
        {"abc def", {54, 99}, Left, "[abc@0,0/30][def@0,12/30]"},
        {"abc def", {30, 99}, Left, "[abc@0,0/30][def@0,12/30]"},
        {"abc def", {64, 99}, Left, "[abc def@0,0/64]"},
        {"ab\rcd", {35, 99}, Left, "[ab@0,0/20][cd@0,12/20]"},
        {"abcde", {25, 99}, Left, "[ab@0,0/20][cd@0,12/20][e@0,24/10]"},
        {"abc", {9, 99}, Left, ""},
        {"ab  ", {33, 99}, Center, "[ab  @3,0/28]"},
        {"a\tb", {40, 17}, Right | Middle, "[a\tb@12,2/28]"},
        {"a\nb", {40, 30}, Bottom, "[a@0,6/10][b@0,18/10]"},
        {"a\nb", {40, 20}, Bottom, "[a@0,0/10][b@0,12/10]"},
        {"a", {40, 30}, Bottom | Middle, "[a@0,9/10]"},
        {"abc\ndef", {27, 99}, SingleLine | Center, "[abc@-1,0/30]"},
        {"ab ", {99, 99}, SingleLine, "[ab@0,0/24]"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Lines(c.text, RRect::FromSize({}, c.room), c.flags), c.lines) << c.text;
    // The width of this rectangle does not fit in an int. Its middle must still be found, with the
    // letter set back by half its size, 10 / 2 and 12 / 2.
    EXPECT_EQ(Lines("a", {INT_MIN, INT_MIN, INT_MAX, INT_MAX}, Center | Middle), "[a@-5,-6/10]");
    EXPECT_EQ(MeasureTextSize(PixelFont(), "ab\ncdef"), (RPoint{40, 24}));
}

TEST(TextLayout, JustifiesAllButTheLastLine) {
    // 19 pixels to spare over 7 steps: 2 each, and the blanks share 5.
    const RFont font = PixelFont();
    std::vector<int> places;
    RTextLayout(font, "ab c de ff f", {0, 0, 76, 99}, Justify)
        .ForEachItem([&](int, const RTextItem& item, RPoint pen) {
            if (!item.IsGap()) places.push_back(pen.x);
        });
    // b stands at 10 + 2 = 12. The first blank takes 4 + 2 + 2 = 8, which puts c at 24 + 8 = 32,
    // and the second 4 + 2 + 3 = 9, which puts d at 44 + 9 = 53. The last line keeps its natural
    // places.
    EXPECT_EQ(places, (std::vector{0, 12, 32, 53, 65, 0, 10, 24}));
}

TEST(Font, MeasuresWithLetterSpacing) {
    RFont font = PixelFont();
    font.SetLetterSpacing(1);
    int width = 0;
    // The spacing follows each character, the last one included: 11 + 5 + 11 = 27.
    EXPECT_EQ(font.GetTextWidth("a b"), 27);
    EXPECT_EQ(MeasureTextSize(font, "a b").x, 27);
    EXPECT_EQ(font.MeasureText("ab cd", 40, &width), 4);
    EXPECT_EQ(width, 38);
    // The blank is used up with the word, hence 3 characters, but the width of 22 leaves it out.
    EXPECT_EQ(font.FitWordsToWidth("ab cd", 40, &width), 3);
    EXPECT_EQ(width, 22);
    // The line break ends the measuring, and the width is that of `a` alone.
    EXPECT_EQ(font.MeasureText("a\r\nb", 99, &width), 2);
    EXPECT_EQ(width, 11);
}

TEST(Text, PaintsLinesThatBeginInTheRectangle) {
    RBitmap bitmap(40, 60);
    const RColor red{0, 0, 255, 255};
    // Lines start at 1, 13 and 25. The second still begins on the last row of the rectangle, so it
    // is painted whole, down to row 22, while the third is dropped. The carriage return takes no
    // width: b starts at 2 + 10 + 4 = 16.
    RDrawerToRBitmap(bitmap).AlignedTextOut(PixelFont(), {2, 1, 39, 13}, "a\r b\nc\nd", Left, red,
                                            RColorOp::Copy);
    EXPECT_EQ(PixelsOf(bitmap, red),
              (std::vector<RPoint>{{3, 10}, {5, 10}, {17, 10}, {19, 10}, {3, 22}, {5, 22}}));
    EXPECT_EQ(PixelsOf(bitmap, {0, 0, 0, 0}).size(), 40 * 60 - 6u);
}

TEST(Text, HasAShadowUnlessItIsTiny) {
    for (const int lineHeight : {10, 11}) {
        RBitmap bitmap(20, 20);
        RDrawerToRBitmap drawer(bitmap);
        drawer.SetTextShadowOpacity(128);
        drawer.AlignedTextOut(PixelFont(lineHeight), bitmap.GetRect(), "a", Left, {255, 255, 0, 255},
                              RColorOp::Copy);
        const std::vector<RPoint> shadow{{2, 9}, {4, 9}};
        // The shadow has the complement of the text color, {0, 0, 255} for {255, 255, 0}, and
        // under Copy its alpha is 256 * 128 / 256 = 128.
        EXPECT_EQ(PixelsOf(bitmap, {0, 0, 255, 128}), lineHeight == 11 ? shadow : std::vector<RPoint>());
    }
}

TEST(Font, RendersOutlinesAtEachSizeAndStyle) {
    RFont font = OutlineFont(20);
    EXPECT_EQ(font.GetDescriptor().faceName, "Inter");
    EXPECT_TRUE(font.GetGlyph(u' ').mask.IsEmpty());
    // Kept as a copy, because the font is resized below while these measures are still needed.
    const RGlyph small = font.GetGlyph(u'H');
    // H stands on the baseline, so its lower edge must meet the ascent.
    EXPECT_EQ(small.offset.y + small.mask.GetHeight(), font.GetAscent());

    font.SetSize(40);
    const RGlyph upright = font.GetGlyph(u'H');
    EXPECT_NEAR(upright.advanceX, 2 * small.advanceX, 2);
    font.SetSyntheticStyle(false, true);
    font.SetSyntheticStyle(true, false);
    // The later calls pass false for the second flag, yet the expected glyph is both 1.25 times as
    // wide and slanted by a quarter of its height.
    font.SetSyntheticStyle(true, false);
    const RGlyph& distorted = font.GetGlyph(u'H');
    EXPECT_NEAR(distorted.advanceX, upright.advanceX * 1.25, 1);
    EXPECT_NEAR(distorted.mask.GetWidth(), upright.mask.GetWidth() * 1.25 + upright.mask.GetHeight() * 0.25,
                2);
}

TEST(Font, ThreadsShareEachGlyph) {
    const RFont font = OutlineFont(12);
    // Declared before the threads, so that these are joined before the vectors go if the test
    // leaves early.
    std::vector<const RGlyph*> seen[4];
    std::vector<std::jthread> threads;
    for (auto& glyphs : seen)
        threads.emplace_back([&] {
            // Each thread fills its own vector, so only the font is shared.
            for (char16_t character = 0; character < 600; character++)
                glyphs.push_back(&font.GetGlyph(character));
        });
    // Destroying the jthreads joins them; the vectors may not be read before that. Equal addresses
    // then show that the threads got the same glyph objects.
    threads.clear();
    for (const auto& glyphs : seen) EXPECT_EQ(glyphs, seen[0]);
}

TEST(Font, ReportsWhatItCannotOpenOrSize) {
    RFont font = PixelFont();
    for (const double height : {-13.0, 1e30, std::nan("")})
        EXPECT_EQ(FailureMessage([&] { font.SetSize(height); }), "Unable to accept required font size.");
    const std::string words(500, 'x'), whole = OutlineFontFile();
    EXPECT_EQ(FailureMessage([&] { font.LoadFromMemory(words.data(), words.size()); }),
              "Invalid file contents. Unknown font file format.");
    EXPECT_EQ(FailureMessage([&] { font.LoadFromFile("no such file"); }),
              "Invalid file contents. Invalid font file format.");
    // A real font cut off after 1000 bytes; only the start of the message is compared.
    EXPECT_TRUE(FailureMessage([&] {
                    font.LoadFromMemory(whole.data(), 1000);
                }).starts_with("Invalid file contents."));
    // The font was open at first, so the failed loads must have closed it, and text then measures
    // 0.
    EXPECT_FALSE(font.IsOpen());
    EXPECT_EQ(font.GetTextWidth("abc"), 0);
}

TEST(Font, IsFoundByNameAndStyleUntilTheModuleEnds) {
    TempFolder home;
    setenv("HOME", home.Path().c_str(), 1);
    // Keeps the search from following a data folder set outside the test.
    unsetenv("XDG_DATA_HOME");
    std::filesystem::create_directories(home / ".fonts/deep");
    // Each temporary stream closes at the end of its statement, so the files are complete before
    // the search starts.
    std::ofstream(home / ".fonts/a") << PixelFontFile(12, "Bold");
    std::ofstream(home / ".fonts/deep/b") << PixelFontFile();
    std::ofstream(home / ".fonts/notes") << "no font";
    const auto fileOf = [&](bool bold, bool italic, bool anyStyle) {
        // The name differs in case from the font's own, so the match must ignore case.
        return RFont::FindSystemFont("test pixels", bold, italic, anyStyle)
            .path.ToUTF8()
            .substr(home.Path().size());
    };
    EXPECT_EQ(fileOf(true, false, false), "/.fonts/a");
    // No italic exists yet, and with `anyStyle` the plain font is accepted instead.
    EXPECT_EQ(fileOf(false, true, true), "/.fonts/deep/b");
    std::ofstream(home / ".fonts/c") << PixelFontFile(12, "Medium", "I");
    // Fails although the italic file is now there, because the fonts found by the first search are
    // still in use.
    EXPECT_EQ(FailureMessage([&] { fileOf(false, true, false); }),
              "Font test pixels was not found in the system with correct styles.");
    // Part of a name is no match, and the message differs from the one for a missing style.
    EXPECT_EQ(FailureMessage([] { RFont::FindSystemFont("Test", false, false, true); }),
              "Font Test was not found in the system.");

    // Drops the known fonts, so the next load searches again and finds `c`.
    RLibraryShutdown();
    RFont font;
    font.LoadSystemFont("Test Pixels", false, true, false);
    EXPECT_EQ(font.GetDescriptor().path.ToUTF8(), home / ".fonts/c");
    // Drops them once more, so later searches do not meet files from the folder that goes with
    // `home`.
    RLibraryShutdown();
}

}  // namespace
