/*
 * Runs the file and folder functions on real entries in a temporary folder and checks contents,
 * error texts and refusals. Reading and writing share one file position, so the steps of the first
 * test build on each other. The folder test likewise depends on its order, as each rename or
 * deletion sets up what the next step finds.
 */
#include "platform/file.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>

#include "platform/error.h"
#include "temp_folder.h"

using platform::File;

TEST(File, ReadsAndWritesInAnyOrder) {
    TempFolder folder;
    const std::string path = folder / "caf\u00E9.bin";
    char text[8] = {};
    File file;
    EXPECT_FALSE(file.Open(path, File::Mode::Read));
    EXPECT_EQ(platform::LastErrorText(), "No such file or directory");
    // Linux itself lets a folder be opened for reading, so Open has to refuse it.
    EXPECT_FALSE(file.Open(folder.Path(), File::Mode::Read));

    ASSERT_TRUE(file.Open(path, File::Mode::Create));
    EXPECT_TRUE(file.Write("abcdef", 6));
    EXPECT_EQ(file.GetSize(), 6);
    // Moves to offset 1. Reading "bc" leads to 3, X replaces the d there, and the next read finds
    // "ef" with no seek in between.
    EXPECT_TRUE(file.Seek(-5, SEEK_END));
    EXPECT_EQ(file.Read(text, 2), 2u);
    EXPECT_TRUE(file.Write("X", 1));
    EXPECT_EQ(file.Read(text + 2, 6), 2u);
    EXPECT_STREQ(text, "bcef");
    // At the end of the file a read returns 0.
    EXPECT_EQ(file.Read(text, 1), 0u);
    EXPECT_TRUE(file.Truncate(4));
    EXPECT_TRUE(file.FlushToDisk());
    EXPECT_TRUE(file.Close());

    ASSERT_TRUE(file.Open(path, File::Mode::Read));
    EXPECT_EQ(file.Read(text, 8), 4u);
    EXPECT_EQ(std::string(text, 4), "abcX");
    EXPECT_FALSE(file.Write("no", 2));
}

TEST(File, ReadsNothingThatMayNeverEnd) {
    TempFolder folder;
    const std::string pipe = folder / "pipe", link = folder / "link";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // The link shows that the kind of its target counts, not that of the link.
    std::filesystem::create_symlink("/dev/zero", link);
    const int otherEnd = open(pipe.c_str(), O_RDWR);  // else opening it would wait
    for (const std::string& path : {pipe, link}) EXPECT_FALSE(File().Open(path, File::Mode::Read)) << path;
    close(otherEnd);
}

TEST(Folder, RenamesWithAndWithoutReplacing) {
    TempFolder folder;
    File().Open(folder / "a", File::Mode::Create);
    File().Open(folder / "b", File::Mode::Create);
    // The plain system call would silently replace b.
    EXPECT_FALSE(platform::Rename(folder / "a", folder / "b"));
    EXPECT_EQ(platform::LastErrorText(), "File exists");
    EXPECT_TRUE(platform::Rename(folder / "a", folder / "c"));
    EXPECT_TRUE(platform::Replace(folder / "c", folder / "b"));
    ASSERT_TRUE(platform::CreateFolder(folder / "d"));
    std::filesystem::create_symlink("d", folder / "link");

    auto entries = platform::ListFolder(folder.Path()).value();
    // The system lists entries in no particular order.
    std::sort(entries.begin(), entries.end(), [](auto& x, auto& y) { return x.name < y.name; });
    ASSERT_EQ(entries.size(), 3u);
    EXPECT_TRUE(entries[0].name == "b" && !entries[0].isFolder);
    EXPECT_TRUE(entries[1].isFolder && !entries[1].isLink);
    // A link to a folder counts as both.
    EXPECT_TRUE(entries[2].isFolder && entries[2].isLink);

    // Removes the link itself; its target d has to survive.
    EXPECT_TRUE(platform::DeleteFile(folder / "link"));
    EXPECT_EQ(platform::GetFileKind(folder / "d"), platform::FileKind::Folder);
    EXPECT_TRUE(platform::RemoveFolder(folder / "d"));
    EXPECT_FALSE(platform::ListFolder(folder / "d"));
}
