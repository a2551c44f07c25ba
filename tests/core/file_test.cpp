/*
 * Tests file and path functions against a real temporary folder that each test fills for itself.
 * Write and Read go through the standard library, so the functions under test are checked by
 * independent means, and Message turns a thrown RException into text that can be compared. The
 * path tests at the end mostly work on plain strings and touch no files.
 */
#include "core/file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "temp_folder.h"

namespace {
RString Text(const std::string& text) {
    return RString::FromUTF8(text);
}

// Returns the text of the RException that the action throws, or an empty string if it throws
// nothing. Exceptions of other types pass through.
std::string Message(const std::function<void()>& action) {
    try {
        action();
    } catch (const RException& exception) {
        return exception.GetMessage().ToUTF8();
    }
    return "";
}

struct FileTest : testing::Test {
    void Write(const std::string& name, const std::string& content = "") {
        // An ofstream does not create folders, so the parents have to exist first.
        std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
        std::ofstream(folder / name) << content;
    }
    std::string Read(const std::string& name) {
        std::string content;
        // With '\0' as the delimiter, getline reads across line ends to the end of the file.
        std::getline(std::ifstream(folder / name), content, '\0');
        return content;
    }
    RString Path(const std::string& name) { return Text(folder / name); }
    TempFolder folder;
};
}  // namespace

TEST_F(FileTest, ListsFolders) {
    for (const char* name :
         {"Bass/two.XML", "Bass/One.xml", "Bass/notes.txt", "Bass/deep/x.xml", "other/y.xml"})
        Write(name);
    std::filesystem::create_directory_symlink(folder / "other", folder / "Bass/link");

    const auto list = [&](const std::string& path, const RFile::Listing& wanted) {
        std::string joined;
        for (const RString& entry : RFile::GetFileList(Path(path), wanted)) joined += entry.ToUTF8() + " ";
        return joined;
    };
    const RString base = Text(folder.Path());
    const RArray<RFileTypeFilter> xml = {{{"xml"}}};
    // The filter ignores case, since two.XML matches "xml". With a base, the entries come out
    // relative to it.
    EXPECT_EQ(list("Bass", {.base = base, .filters = xml}), "Bass/One.xml Bass/two.XML ");
    // A link to a folder is listed as a folder.
    EXPECT_EQ(list("Bass", {.folders = true, .files = false, .base = base}), "Bass/deep Bass/link ");
    // A path that names a file lists just that file, provided the filter accepts it.
    EXPECT_EQ(list("Bass/One.xml", {.base = base, .filters = xml}), "Bass/One.xml ");
    EXPECT_EQ(list("Bass/notes.txt", {.base = base, .filters = xml}), "");
    // By default files are listed without folders, and without a base the paths are full. The
    // space at the end matches the one the helper adds after each entry.
    EXPECT_EQ(list("Bass/deep", {}), folder / "Bass/deep/x.xml ");

    // A folder comes before its contents, a link is not followed.
    const std::string all = list("Bass", {.folders = true, .recursive = true, .base = base, .filters = xml});
    EXPECT_NE(all.find("Bass/deep Bass/deep/x.xml"), std::string::npos);
    EXPECT_EQ(all.find("y.xml"), std::string::npos);
    // The top folder holds only folders, so when enter refuses them all no file is found.
    EXPECT_EQ(list("", {.recursive = true, .base = base, .enter = [](const RString&) { return false; }}), "");
    EXPECT_EQ(Message([&] { RFile::ReadDirectory("/no such", true, true); }),
              "Could not access path \"/no such\" to get file list. No such file or directory");
}

TEST_F(FileTest, AnyNameLeadsBackToItsFile) {
    // Linux file names are just bytes. These include a lone Latin-1 byte, a byte order mark, an
    // overlong sequence, an encoded surrogate, a valid letter followed by a stray byte, and a
    // backslash that must not be taken for a separator.
    for (const std::string name : {"caf\xE9", "\xEF\xBB\xBFmark", "\xC0\xAF", "\xF4\x8F\xB8\xAF",
                                   "\xED\xA0\x80", "\xC4\x8D\xFF", "back\\slash"}) {
        // The name serves as folder and as file, so it has to survive in the middle of a path as
        // well as at its end.
        const std::string file = "top/" + name + "/" + name;
        Write(file);
        const RArray<RString> found = RFile::GetFileList(Path("top"), {.recursive = true});
        ASSERT_EQ(found.Count(), 1) << name;
        EXPECT_EQ(RPath::MakeAbsolute(found[0]).ToUTF8(), folder / file);
        EXPECT_EQ(RPath::GetFileName(found[0]).ToUTF8(), name);
        // Clears the folder so that the next name is again the only file found.
        RFile::DeleteTree(Path("top"));
    }
}

TEST_F(FileTest, DeletesATreeButNotWhatItsLinksLeadTo) {
    Write("tree/a/.b");
    Write("tree/c");
    Write("kept/d");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "tree/a/link");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "link");
    int folders = 0, files = 0;
    RFile::FindFiles(
        Path("tree"), [&](const RString&, bool isFolder) { ++(isFolder ? folders : files); }, true);
    // The folder is a. The files are .b, c and the link, which is counted as a file and not
    // entered.
    EXPECT_EQ(std::pair(folders, files), std::pair(1, 3));
    RFile::DeleteTree(Path("tree"));
    // Deleting a link to a folder removes the link alone, so kept/d has to survive both calls.
    RFile::DeleteTree(Path("link"));
    EXPECT_FALSE(RFile::Exists(Path("tree")));
    EXPECT_FALSE(RFile::Exists(Path("link")));
    EXPECT_TRUE(RFile::Exists(Path("kept/d")));
    EXPECT_THROW(RFile::DeleteTree(""), RException);
}

TEST_F(FileTest, CreatesAndRenamesAndTellsWhyNot) {
    RFile::CreatePath(Path("a/b/c"));
    EXPECT_TRUE(RFile::IsAccessibleDirectory(Path("a/b/c")));
    // Creating a path that already exists is not an error.
    RFile::CreatePath(Path("a/b/c"));
    Write("a/file");
    Write("a/taken");
    const std::string file = folder / "a/file", taken = folder / "a/taken";
    // The message names the part that is in the way, not the whole path that was asked for.
    EXPECT_EQ(Message([&] { RFile::CreatePath(Text(file + "/x")); }),
              "Could not create path \"" + file + "\". File exists");
    // Rename refuses an existing target, which the POSIX rename call would silently replace.
    EXPECT_EQ(Message([&] { RFile::Rename(Text(file), Text(taken)); }),
              "Could not rename file \"" + file + "\" to \"" + taken + "\". File exists");
    // The same name on both sides is let through. The next rename takes the file away, which is
    // why the Delete after it finds nothing.
    RFile::Rename(Text(file), Text(file));
    RFile::Rename(Text(file), Path("a/new"));
    EXPECT_EQ(Message([&] { RFile::Delete(Text(file)); }),
              "Could not delete file \"" + file + "\". No such file or directory");
    EXPECT_EQ(Message([&] { RFile::RemoveDirectory(Path("a")); }),
              "Could not remove directory \"" + (folder / "a") + "\". Directory not empty");
}

TEST_F(FileTest, StartsProgramsAndOpensTheRest) {
    // With the last argument true, the call waits and returns the program's exit code.
    EXPECT_EQ(RFile::Execute("sh", {"-c", "exit 7"}, "", true), 7);

    // An opener that writes down what it was asked for.
    Write("xdg-open", "#!/bin/sh\nprintf %s \"$1\" > " + (folder / "opened") + "\n[ \"$1\" != bad:x ]\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string oldPath = getenv("PATH");
    // The folder goes in front so that this opener is found before a real one, while other
    // programs stay reachable.
    setenv("PATH", (folder.Path() + ":" + oldPath).c_str(), 1);
    EXPECT_TRUE(RFile::ExecuteWWW("example.org/a b"));
    EXPECT_EQ(Read("opened"), "http://example.org/a b");
    EXPECT_FALSE(RFile::ExecuteWWW("bad:x"));
    EXPECT_TRUE(RFile::ExecuteMail("me@example.org", "Preset & more"));
    EXPECT_EQ(Read("opened"), "mailto:me@example.org?subject=Preset%20%26%20more");
    Write("text.txt");
    // A file that is not a program is handed to the opener.
    EXPECT_EQ(RFile::Execute(Path("text.txt")), 0);
    EXPECT_EQ(Read("opened"), folder / "text.txt");
    EXPECT_THROW(RFile::Execute("bad:x"), RException);
    setenv("PATH", oldPath.c_str(), 1);
}

TEST(SystemPath, NamesTheMakersFolders) {
    setenv("XDG_DATA_HOME", "/data/", 1);
    EXPECT_EQ(RFile::GetSystemPath(RFile::SystemPath::userdata), "/data/Sundrel");
    unsetenv("XDG_DATA_HOME");
    EXPECT_THROW(RFile::GetSystemPath(RFile::SystemPath::startmenu), RException);
}

TEST(Path, TakesPathsApart) {
    // Both kinds of slash separate, and a dot in a folder name starts no extension. A leading dot
    // does start one, so ".cfg" is all extension. RemoveExtension keeps the dot of "name.", but
    // ReplaceExtension reuses it and gives "name.xml".
    struct Case {
        const char *path, *name, *directory, *base, *extension, *bare, *asXml;
    } cases[] = {
        {"/dir/archive.tar.gz", "archive.tar.gz", "/dir", "archive.tar", "gz", "/dir/archive.tar",
         "/dir/archive.tar.xml"},
        {"/file", "file", "/", "file", "", "/file", "/file.xml"},
        {"/", "", "", "", "", "/", "/.xml"},
        {"C:\\dir/sub.d\\file", "file", "C:\\dir/sub.d", "file", "", "C:\\dir/sub.d\\file",
         "C:\\dir/sub.d\\file.xml"},
        {".cfg", ".cfg", "", "", "cfg", "", ".xml"},
        {"dir.d/name.", "name.", "dir.d", "name", "", "dir.d/name.", "dir.d/name.xml"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(RPath::GetFileName(c.path), c.name) << c.path;
        EXPECT_EQ(RPath::GetDirectory(c.path), c.directory) << c.path;
        EXPECT_EQ(RPath::GetBaseName(c.path), c.base) << c.path;
        EXPECT_EQ(RPath::GetExtension(c.path), c.extension) << c.path;
        EXPECT_EQ(RPath::RemoveExtension(c.path), c.bare) << c.path;
        EXPECT_EQ(RPath::ReplaceExtension(c.path, "xml"), c.asXml) << c.path;
    }
}

TEST(Path, CombinesAndRelates) {
    // Only ".." at the front of the second path is resolved, each one taking a folder off the
    // first. Once none is left, a relative path keeps the rest, so "a" with "../../c" gives
    // "../c". The "./" stays, and "..c" is an ordinary name.
    struct Case {
        const char *first, *second, *result;
    } combined[] = {
        {"/dir", "file", "/dir/file"},
        {"/dir/", "/file", "/dir/file"},
        {"", "x", "x"},
        {"x", "", "x"},
        {"/a/b", "../c", "/a/c"},
        {"/a/b", "../../c", "/c"},
        {"/a", "..", "/"},
        {"a", "../../c", "../c"},
        {"..", "../y", "../../y"},
        {"../x", "../y", "../y"},
        {"/a/b", "./c", "/a/b/./c"},
        {"/a", "..c", "/a/..c"},
    };
    for (const Case& c : combined)
        EXPECT_EQ(RPath::Combine(c.first, c.second), c.result) << c.first << c.second;
    // Paths with no folder in common stay absolute, and case matters, so B and b are different
    // folders.
    const Case relative[] = {
        {"/a/b/c", "/a", "b/c"}, {"/a/x", "/a/b", "../x"}, {"/a/x/y", "/a/b/c", "../../x/y"},
        {"/x", "/a", "/x"},      {"/a", "/a", ""},         {"/a/B/x", "/a/b", "../B/x"},
    };
    for (const Case& c : relative) EXPECT_EQ(RPath::MakeRelative(c.first, c.second), c.result) << c.first;

    const RString here = Text(std::filesystem::current_path());
    // One trailing separator is dropped, except from the root, and backslashes become slashes. An
    // empty path stays empty and does not become the current folder.
    const std::pair<RString, RString> absolute[] = {
        {"", ""}, {"/", "/"}, {"/a//", "/a/"}, {"C:\\Dir\\", "C:/Dir"}, {"x\\y/", here + "/x/y"}};
    for (const auto& [path, result] : absolute) EXPECT_EQ(RPath::MakeAbsolute(path), result);
}
