#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>

#include "comma_locale.h"
#include "core/exception.h"
#include "platform/clock.h"
#include "platform/file_lock.h"
#include "streams/memory_stream.h"
#include "streams/zlib_stream.h"
#include "temp_folder.h"
#include "xml/configuration.h"
#include "xml/xml_binary.h"
#include "xml/xml_file.h"

namespace {
RXmlItem Settings() {
    RXmlItem settings("settings");
    settings.SetAttribute("Version", 3);
    settings.SetAttribute("Name", u"Bass & \"Lead\" <\u010D\xD83D\xDE00>\n'2'");
    settings.SetAttribute("Gain", -0.25);
    settings.AddSubItem("LFOs");
    RXmlItem& info = settings.AddSubItem("Info");
    info.SetText("a \"b\"");
    for (int i = 0; i < 9; i++) info.AddSubItem("Point").SetAttribute("x", i / 7.0);
    return settings;
}

std::string Written(const RXmlItem& item, bool compact) {
    RMemoryStream stream;
    item.SaveToStream(stream, compact);
    return std::string(stream.GetBytes());
}

std::string Compressed(const RXmlItem& item) {
    RMemoryStream stream;
    item.SaveToCompressedStream(stream);
    return std::string(stream.GetBytes());
}

/// The message of the failure, or the document that was read, in the compact layout and without declaration.
std::string LoadText(const std::string& bytes, bool compressed = false) {
    RXmlItem item;
    RMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
    try {
        if (compressed)
            item.LoadFromCompressedStream(stream);
        else if (!item.LoadFromStream(stream))
            return "nothing";
    } catch (const RException& exception) {
        return exception.GetMessage().ToUTF8();
    }
    const std::string text = Written(item, true);
    return text.substr(text.find('\n') + 1);
}
}  // namespace

TEST(XmlStorage, WritesBothLayouts) {
    RXmlItem item("settings");
    item.SetAttribute("Version", 3);
    item.SetAttribute("Name", "Bass & Lead");
    item.AddSubItem("LFOs");
    item.AddSubItem("Info").SetText("a \"b\"");
    EXPECT_EQ(Written(item, false),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<settings Name=\"Bass &amp; Lead\" Version=\"3\">\n"
              "\t<LFOs/>\n"
              "\t<Info>\n"
              "\t\ta &quot;b&quot;\n"
              "\t</Info>\n"
              "</settings>\n");
    EXPECT_EQ(Written(item, true),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<settings Name=\"Bass &amp; Lead\" Version=\"3\"><LFOs/>\n"
              "<Info>a &quot;b&quot;</Info>\n"
              "</settings>\n");

    // Long texts break at blanks and come back whole.
    RString words("a");
    for (int i = 1; i < 70; i++) words += " a";
    RXmlItem text("t");
    text.SetText(words);
    const std::string lines = Written(text, false);
    EXPECT_EQ(lines.substr(lines.find("\t")), "\t" + words.Mid(0, 61).ToUTF8() + "\n\t" +
                                                  words.Mid(0, 61).ToUTF8() + "\n\t" +
                                                  words.Mid(0, 15).ToUTF8() + "\n</t>\n");
    EXPECT_EQ(LoadText(lines), LoadText(Written(text, true)));
}

TEST(XmlStorage, ATreeTravelsInsideTheTextOfAnother) {
    const CommaLocale host;
    const RXmlItem settings = Settings();
    RXmlItem outer("Configuration"), inner;
    SaveToItemText(outer.AddSubItem("DefaultSettings"), settings, true);
    for (bool compact : {false, true}) {
        const std::string file = Written(outer, compact);
        EXPECT_NE(file.find("78DA"), file.npos);
        RMemoryStream stream(file.data(), static_cast<int>(file.size()));
        RXmlItem read;
        ASSERT_TRUE(read.LoadFromStream(stream));
        LoadXmlFromCompressedText(*read.FindSubItem("DefaultSettings"), inner, true);
        EXPECT_EQ(Written(inner, true), Written(settings, true));
    }
    SaveToItemText(outer, settings, false);
    LoadXmlFromCompressedText(outer, inner = RXmlItem(), true);
    EXPECT_EQ(Written(inner, true), Written(settings, true)) << "text that is not compressed after all";
}

TEST(XmlStorage, PythonReadsAndWritesTheSameDocument) {
    const TempFolder folder;
    const std::string file = folder / "document.z";
    const RXmlItem settings = Settings();
    std::ofstream(file, std::ios::binary) << Compressed(settings);
    FILE* python = popen(("python3 " TEST_DATA "/reencode.py < " + file).c_str(), "r");
    std::string answer(100000, 0);
    answer.resize(fread(answer.data(), 1, answer.size(), python));
    ASSERT_EQ(pclose(python), 0);
    EXPECT_EQ(LoadText(answer, true), LoadText(Compressed(settings), true));
}

TEST(XmlStorage, ReadsTolerantly) {
    const struct {
        const char *input, *result;
    } cases[] = {
        {"", "nothing"},
        {" \r\n ", "nothing"},
        {"\xEF\xBB\xBF<a/>", "<a/>\n"},
        {"<!DOCTYPE a><!-- <b> --><a x = \"1\" y=2 />not read", "<a x=\"1\" y=\"2\"/>\n"},
        {"< a >  Hello\n   world  < / a >", "<a>Hello world</a>\n"},
        {"<a>x<b/>y<![CDATA[ <1>  &amp; ]]></a>", "<a>x y &lt;1&gt; &amp;amp;<b/>\n</a>\n"},
        {"<a x='1' t=\"1\n2\"/>", "<a t=\"12\" x=\"&apos;1&apos;\"/>\n"},
        {"<a x=\"&AMP;lt;&#10;&copy;&lt\"/>", "<a x=\"&amp;lt;&#10;&amp;copy;&amp;lt\"/>\n"},
        {"<a x=1 X=2/>", "<a X=\"2\" x=\"1\"/>\n"},
        {"<a><b>1", "<a><b>1</b>\n</a>\n"},  // a file that merely ends early
        {"<?xml version=\"1.0\"?>", "The XML does not contain any elements."},
        {"text", "Text outside of any element."},
        {"<?xml encoding=\"latin1\"?><a/>", "No codec found for encoding latin1."},
        {"<", "Invalid file contents. No element name found."},
        {"<a/b>", "Invalid file contents. Invalid element finishing sequence."},
        {"<a !>", "Invalid file contents. Special character found where attribute expected."},
        {"<a ? b>", "Invalid file contents. Invalid special element sequence."},
        {"<a b>", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a></a b>", "Invalid file contents. Invalid closing element syntax."},
        {"<a b=\"", "Invalid file contents. No ending delimiter found."},
        {"<a><!-- ", "Invalid file contents. No ending delimiter found."},
        {"<a><b></a>", "Invalid file contents. Invalid closing element name."},
    };
    for (const auto& c : cases) EXPECT_EQ(LoadText(c.input), c.result) << c.input;
}

TEST(XmlStorage, DamagedInputChangesNothing) {
    const std::string good = Compressed(Settings());
    RXmlItem item("before");
    const auto refuses = [&](const std::string& bytes, const char* message = nullptr) {
        RMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
        try {
            item.LoadFromCompressedStream(stream);
        } catch (const RException& exception) {
            return item.GetName() == "before" && (!message || exception.GetMessage() == message);
        }
        return false;
    };
    for (size_t length = 0; length < good.size(); length++)
        ASSERT_TRUE(refuses(good.substr(0, length), "Source compressed stream has invalid content."))
            << length;
    for (size_t bit = 0; bit < good.size() * 8; bit++) {
        std::string flipped = good;
        flipped[bit / 8] ^= 1 << bit % 8;
        // A few bits only fill up the last byte before the checksum.
        if (!refuses(flipped)) {
            ASSERT_EQ(Written(item, true), Written(Settings(), true)) << bit;
            item = RXmlItem("before");
        }
    }
    std::string deep;
    for (int i = 0; i < 100000; i++) deep += "<a>";
    EXPECT_TRUE(refuses(deep, "Invalid file contents. Too many elements inside each other."));

    // Plain text has no checksum: anything may come of it but a crash.
    const std::string plain = Written(Settings(), false).substr(0, 400);
    for (size_t i = 0; i < plain.size(); i++)
        for (char c : {'<', '"', '/', '!', '\0', '\xED'}) {
            std::string changed = plain;
            changed[i] = c;
            LoadText(changed);
        }
}

TEST(XmlStorage, NoMarkupHoldsTheReaderUp) {
    std::string comments;
    for (int i = 0; i < 40000; i++) comments += "<!---->";
    const uint64_t start = platform::Milliseconds();
    EXPECT_EQ(LoadText("<a>" + comments + "</a>"), "<a/>\n");
    EXPECT_LT(platform::Milliseconds() - start, 2000u);
}

TEST(XmlStorage, NoNameBreaksTheFile) {
    // A raw byte in disguise, and a half character that would take the next one along.
    for (const char16_t* name : {u"a\xDBFF\xDE22z", u"az\xD800", u"a\xDC00z"}) {
        RXmlItem item("preset");
        item.SetAttribute("name", name);
        EXPECT_EQ(LoadText(Written(item, true)), "<preset name=\"az\"/>\n");
    }
    for (const char* text :
         {"<a \xF4\x8F\xB8\xA2=\"1\"/>", "<\xF4\x8F\xB8\xA2?a/>", "<a><\xED\xA0\x80/></a>"})
        EXPECT_EQ(LoadText(text), "Invalid file contents. Invalid name.");
}

TEST(XmlStorage, WritesNothingTooDeepToBeRead) {
    RXmlItem root("a"), *deepest = &root;
    for (int i = 1; i < RXmlItem::kDeepest; i++) deepest = &deepest->AddSubItem("a");
    EXPECT_TRUE(LoadText(Written(root, false)).starts_with("<a><a>"));
    deepest->AddSubItem("a");
    EXPECT_THROW(Written(root, false), RException);
}

TEST(XmlStorage, AFailedSaveKeepsTheFile) {
    const TempFolder temporary;
    const RString folder = RString::FromUTF8(temporary.Path());
    RXmlItem item, read("x");
    LoadConfiguration(read, folder, "missing.xml");
    EXPECT_EQ(read.GetName(), "Configuration");
    item.SetAttribute("Surround", 1);
    SaveConfiguration(item, folder, kPluginConfiguration);
    item.SetAttribute("Surround", 2);
    item.AddSubItem("");
    EXPECT_THROW(SaveConfiguration(item, folder, kPluginConfiguration), RException);
    LoadConfiguration(read, folder, kPluginConfiguration);
    EXPECT_EQ(read.GetAttribute("Surround"), "1");
}

TEST(XmlStorage, AWriteProtectedFileStaysAsItIs) {
    const TempFolder folder;
    const std::string path = folder / "a.xml";
    std::ofstream(path) << "mine";
    std::filesystem::permissions(folder.Path(), std::filesystem::perms::all);
    std::filesystem::permissions(path, std::filesystem::perms(0444));
    const pid_t child = fork();
    if (child == 0) {
        constexpr uid_t kNobody = 65534;
        if (getuid() == 0 && setuid(kNobody) != 0) _exit(2);  // nothing is protected from root
        try {
            Settings().SaveToFile(RString::FromUTF8(path));
        } catch (const RException& exception) {
            _exit(exception.GetMessage().FindNoCase("write-protected") >= 0 ? 0 : 3);
        }
        _exit(1);
    }
    int status = 1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(std::filesystem::file_size(path), 4u);
}

TEST(XmlStorage, ACompressedDocumentCannotGrowWithoutEnd) {
    const struct {
        const char *start, *piece, *end;
        int thousands;
    } cases[] = {
        {"<x>", "<a/>", "</x>", 1001},
        {"<x", " a=\"\"", "/>", 101},
        {"<x/>", "                                                                      ", "", 1000},
    };
    for (const auto& c : cases) {
        std::string thousand;
        for (int i = 0; i < 1000; i++) thousand += c.piece;
        RMemoryStream compressed;
        RZLibStream deflating(compressed, true, 20);
        const auto write = [&](std::string_view text) {
            deflating.Write(text.data(), static_cast<int>(text.size()));
        };
        write(c.start);
        for (int i = 0; i < c.thousands; i++) write(thousand);
        write(c.end);
        deflating.Terminate();
        compressed.Seek(0);
        EXPECT_THROW(RXmlItem().LoadFromCompressedStream(compressed), RException) << c.piece;
    }
}

TEST(XmlStorage, ARawByteOfAFileNameBreaksNoDocument) {
    RXmlItem item("x");
    item.SetAttribute("path", u"caf\U0010FEE9");
    RMemoryStream stream;
    item.SaveToStream(stream);
    stream.Seek(0);
    item.LoadFromStream(stream);
    EXPECT_EQ(item.GetAttribute("path"), "caf");
}

TEST(SharedXmlFile, KeepsLinksRightsAndWhatItCannotRead) {
    namespace fs = std::filesystem;
    const TempFolder folder;
    const std::string link = folder / "link.xml", target = folder / "target.xml";
    const auto change = [&] {
        ChangeSharedXmlFile(RString::FromUTF8(link), [&](RXmlItem& root) {
            EXPECT_FALSE(platform::FileLock().Lock(target + ".lock", 0)) << "others reach it by its own path";
            root = Settings();
            return true;
        });
        EXPECT_TRUE(fs::is_symlink(link));
        EXPECT_EQ(ReadSharedXmlFile(RString::FromUTF8(target)).GetName(), "settings");
    };
    fs::create_symlink("target.xml", link);
    change();  // the target is away

    const fs::perms ownOnly = fs::perms::owner_read | fs::perms::owner_write;
    fs::permissions(target, ownOnly);
    change();
    EXPECT_EQ(fs::status(target).permissions(), ownOnly);

    std::ofstream(target) << "<a></b>";
    change();
    EXPECT_EQ(fs::file_size(target + ".damaged"), 7u);

    // The first opens and fails when it is read; the second cannot even be looked at.
    for (const char* unreadable : {"/proc/self/mem", "link.xml"}) {
        fs::remove(link);
        fs::create_symlink(unreadable, link);
        bool isAsked = false;
        EXPECT_THROW(ChangeSharedXmlFile(RString::FromUTF8(link), [&](RXmlItem&) { return isAsked = true; }),
                     RException);
        EXPECT_TRUE(!isAsked && fs::is_symlink(link)) << unreadable;
    }
}

TEST(XmlBinary, FillsFromShortAndLongTexts) {
    const unsigned char bytes[] = {0x00, 0xAB, 0xFF};
    RXmlItem item;
    BinaryToCompressedHexString(item, bytes, 3, false);
    EXPECT_EQ(item.GetText(), "00ABFF");
    item.SetText("00abff7");
    unsigned char read[4] = {1, 2, 3, 4};
    CompressedHexStringToBinary(item, read, 4, false);
    EXPECT_EQ(std::string(read, read + 4), std::string("\x00\xAB\xFF\x04", 4));
    BinaryToCompressedHexString(item, bytes, 0, true);
    EXPECT_EQ(item.GetText(), "78DA030000000001");
    BinaryToCompressedHexString(item, bytes, 3, true);
    EXPECT_THROW(CompressedHexStringToBinary(item, read, 4, true), RException);
    for (const char16_t* wrong : {u"0G", u"\u00E90"}) {
        item.SetText(wrong);
        EXPECT_THROW(CompressedHexStringToBinary(item, read, 1, false), RException);
    }
}
