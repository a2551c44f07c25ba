/*
 * Checks the behaviour that the stream classes share and the points where they differ: line
 * reading, sharing of buffers, compression, and the moment at which errors are reported. Most
 * tests write through one stream and look at the result in a memory stream or a temporary folder.
 * Errors are compared by their text. Several tests depend on when a stream object is destroyed, so
 * the scopes and temporaries in them are part of the test.
 */
#include <gtest/gtest.h>

#include <functional>

#include "core/exception.h"
#include "streams/console_stream.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"
#include "streams/text_stream.h"
#include "streams/zlib_stream.h"
#include "temp_folder.h"

namespace {
// Catches RException only. Anything else passes through and fails the test.
RString MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const RException& exception) {
        return exception.GetMessage();
    }
    return "no exception";
}
}  // namespace

TEST(Stream, NamesMissingServices) {
    // Offers a position and nothing more, so other calls reach the defaults of the base class.
    // From position 5, a seek to 4 would have to go backward.
    struct : RStream {
        int64_t GetPosition() const override { return 5; }
    } stream;
    EXPECT_EQ(MessageOf([&] { stream.GetSize(); }), "Service \"stream size detection\" is not implemented.");
    EXPECT_EQ(MessageOf([&] { stream.Seek(4); }),
              "Service \"backward seek in a stream\" is not implemented.");
}

TEST(Stream, ReadsLinesIntoABuffer) {
    // Marks a finished line with a bar and a full buffer with a plus. The buffer of 4 holds three
    // characters and the terminating zero, so "bcdef" comes back as "bcd+ef|".
    const auto linesOf = [](RStream&& stream) {
        std::string lines;
        char buffer[4];
        for (RLineStatus status; (status = stream.ReadLine(buffer, 4)) != RLineStatus::NothingLeft;)
            lines += std::string(buffer) + (status == RLineStatus::BufferFull ? "+" : "|");
        return lines;
    };
    const char text[] = "a\r\nbcdef\n\ng\0h";
    const TempFolder folder;
    const RString path = RString::FromUTF8(folder / "lines");
    // The temporary stream is gone at the end of this statement, before the file is opened for
    // reading.
    RStdFileStream(path, RStdFileStream::Mode::Create).Write(text, 13);
    EXPECT_EQ(linesOf(RStdFileStream(path, RStdFileStream::Mode::Read)), "a|bcd+ef||g|h|");
    // Twelve bytes leave out the final h, and the zero byte still ends the line of g.
    EXPECT_EQ(linesOf(RMemoryStream(text, 12)), "a|bcd+ef||g|");
    // A zero followed by a newline ends one line, not two, or an empty line would stand between g
    // and i.
    EXPECT_EQ(linesOf(RMemoryStream("g\0\ni", 4)), "g|i|");
    ASSERT_TRUE(std::freopen((folder / "lines").c_str(), "r", stdin));
    // The console differs in two ways: a full buffer is reported like a finished line, and the h
    // after the zero byte does not arrive.
    EXPECT_EQ(linesOf(RConsoleStream()), "a|bcd|ef||g|");
}

TEST(Stream, FillsAndNamesWhatItWraps) {
    RMemoryStream memory;
    memory.WriteFill(2500);
    EXPECT_EQ(memory.GetBytes(), std::string(2500, 0));
    EXPECT_EQ(RZLibStream(memory, false).GetSubstream(), &memory);
    EXPECT_EQ(MessageOf([&] { memory.GetSubstream(); }), "Service \"return substream\" is not implemented.");
}

TEST(Stream, ReadsTextLines) {
    RMemoryStream stream("ab\r\n\ncd", 7);
    RString line;
    // The last line counts although no newline follows it, and the empty line in the middle is not
    // taken for the end.
    for (const char* expected : {"ab", "", "cd"}) {
        EXPECT_TRUE(stream.ReadLine(line));
        EXPECT_EQ(line, expected);
    }
    EXPECT_FALSE(stream.ReadLine(line));
    RMemoryStream text("a\r\n\0b\x01", 6);
    // The carriage return and newline give one line break, the zero byte gives another, and the
    // byte 1 is dropped.
    EXPECT_EQ(text.ReadAllText(), "a\n\nb");
}

TEST(MemoryStream, CopiesSharedAndBorrowedBytesBeforeItChangesThem) {
    RMemoryStream first, second;
    first.Write("abcd", 4);
    // Both streams now refer to the same bytes, so the write that follows must give the second
    // stream its own copy first.
    second.AttachShared(first.GetBuffer());
    second.Write("X", 1);
    EXPECT_EQ(first.GetBytes(), "abcd");
    EXPECT_EQ(second.GetBytes(), "Xbcd");
    char own[] = "1234";
    RMemoryStream attached;
    attached.Attach(own, 4);
    // This write fits into the four attached bytes and changes the caller's array directly.
    attached.Write("A", 1);
    // Four bytes from position 1 need room for five. The stream moves to memory of its own, and
    // the array keeps "A234".
    attached.Write("BCDE", 4);
    EXPECT_EQ(attached.GetBytes(), "ABCDE");
    EXPECT_STREQ(own, "A234");
    // Ten back from position 5 would be negative, and the position stops at 0.
    attached.Seek(-10, RSeekOrigin::Current);
    EXPECT_EQ(attached.GetPosition(), 0);
}

TEST(MemoryStream, KeepsItsPositionInsideItsBytes) {
    RMemoryStream stream;
    stream.WriteText("abcdef");
    stream.Reserve(100);
    EXPECT_EQ(stream.GetBytes(), "abcdef");
    // Cuts the content to "ab" and draws the position back from 6 to 2, so the next write
    // continues there.
    stream.Reserve(2);
    stream.WriteText("x");
    EXPECT_EQ(stream.GetBytes(), "abx");
    EXPECT_THROW(stream.Seek(0, RSeekOrigin(3)), RException);
}

TEST(ZLibStream, ReturnsEveryLength) {
    for (int length : {0, 1, 4095, 4096, 8192, 100000}) {
        std::string data;
        // The index is unsigned because its square leaves the range of int from 46341 on, where
        // only unsigned arithmetic wraps in a defined way.
        for (unsigned i = 0; i < unsigned(length); i++) data += static_cast<char>(i * i >> 7);
        RMemoryStream plain(data.data(), length), compressed, back;
        RZLibStream deflating(compressed, true);
        plain.CopyTo(deflating);
        EXPECT_EQ(deflating.GetPosition(), length);
        // Closing is refused while the compressed data has no end; Terminate has to come first.
        EXPECT_THROW(deflating.Close(), RException);
        deflating.Terminate();
        // These two bytes are the zlib header for the strongest compression level.
        EXPECT_EQ(compressed.GetBytes().substr(0, 2), "\x78\xDA");

        compressed.Seek(0);
        RZLibStream inflating(compressed, false);
        inflating.CopyTo(back);
        EXPECT_TRUE(back.GetBytes() == data) << length;

        // The missing byte belongs to the checksum at the end of the zlib format. All the data may
        // still come out, but the stream must not count as complete.
        RMemoryStream cut(compressed.GetData(), static_cast<int>(compressed.GetSize()) - 1);
        inflating.Init(cut, false);
        EXPECT_EQ(MessageOf([&] {
                      while (!inflating.IsComplete()) inflating.CopyTo(back);
                  }),
                  "Source compressed stream has invalid content.");
    }
}

TEST(StreamWriter, ReportsOnlyWhenClosed) {
    struct : RStream {
        void Write(const void*, int) override { throw RException("Disk full."); }
    } full;
    // The temporary writer is destroyed with its text undelivered, and its destructor must keep
    // the error to itself.
    EXPECT_EQ(MessageOf([&] { RStreamWriter(full).WriteText(RString("lost")); }), "no exception");
    RStreamWriter writer(full);
    writer.WriteText(RString("reported"));
    EXPECT_EQ(MessageOf([&] { writer.Close(); }), "Disk full.");
}

TEST(FileStream, ReportsWhatIsMissing) {
    const TempFolder folder;
    const RString path = RString::FromUTF8(folder / "file\xC3\xA9.bin");
    RStdFileStream file(path, RStdFileStream::Mode::Create);
    file.Write("0123456789", 10);
    EXPECT_EQ(file.GetSize(), 10);
    file.Open("", RStdFileStream::Mode::Read);
    char bytes[100];
    EXPECT_EQ(file.Read(bytes, 100), 10);
    EXPECT_EQ(file.Read(bytes, 100), 0);
    EXPECT_TRUE(file.IsEnd());
    file.Close();
    EXPECT_EQ(MessageOf([&] { file.Read(bytes, 1); }), "File stream is not initialized.");
    platform::DeleteFile(path.ToUTF8());
    EXPECT_EQ(MessageOf([&] { file.Open("", RStdFileStream::Mode::Read); }),
              "File \"" + path + "\" could not be open. Make sure it exists.");
    file.Open("/dev/full", RStdFileStream::Mode::Update);
    // The device /dev/full refuses all written data for lack of space. Four bytes still wait in
    // the buffer, so the error appears only when Close writes them out.
    file.Write("lost", 4);
    EXPECT_EQ(MessageOf([&] { file.Close(); }), "Error writing to file \"/dev/full\". Probably disk full.");
}

TEST(FileStream, ReplacesAFileOnlyWhenTheNewOneIsComplete) {
    const TempFolder folder;
    const std::string path = folder / "settings";
    const auto content = [&] {
        return RStdFileStream(RString::FromUTF8(path), RStdFileStream::Mode::Read).ReadAllText();
    };
    const auto save = [&](const char* text, bool complete) {
        RReplacingFileStream file(RString::FromUTF8(path));
        file.WriteText(text);
        // Without Commit, the stream is destroyed at the end of the lambda and the old file must
        // remain as it was.
        if (complete) file.Commit();
    };
    save("first", true);
    save("broken off", false);
    EXPECT_EQ(content(), "first");
    save("second", true);
    EXPECT_EQ(content(), "second");
    // A single entry shows that neither the broken nor the completed saves left a temporary file
    // behind.
    EXPECT_EQ(platform::ListFolder(folder.Path())->size(), 1u);

    const std::string shared = folder / "shared";
    std::filesystem::rename(path, shared);
    // The link's target is relative, so it is looked up in the folder of the link. Saving must
    // change the file behind the link and leave the link in place.
    std::filesystem::create_symlink("shared", path);
    save("third", true);
    EXPECT_TRUE(platform::IsLink(path));
    EXPECT_EQ(content(), "third");
}
