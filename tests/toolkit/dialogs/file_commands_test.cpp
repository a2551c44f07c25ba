/*
 * Drives the rename, delete and create commands of the file list and the directory tree by clicks
 * and keys, then compares what is on the disk with what the controls show. Make fills the
 * temporary folder, AskOnDisk opens a dialog rooted there, and a command puts another window in
 * front. Enter then types into that window's editor, or CloseBox reads a message box and presses
 * its button. Two tests build a directory tree without a dialog, to look at roots and at the
 * captions of folders.
 */
#include "file_dialog_fixture.h"
#include "gui/raster/image_files.h"
#include "streams/file_stream.h"

using FileCommandsTest = FileDialogFixture;

TEST_F(FileCommandsTest, RenamesAFileButNeverOverAnother) {
    Make({"a.htm", "m.htm"});
    AskOnDisk(Open, {{"Pages", "htm"}});
    Click("FileList/rename");
    // With a single filter extension the editor shows the bare name and the command puts the
    // extension back: "m" becomes "m.htm", which already exists, so the rename is refused.
    EXPECT_EQ(Field("Editor"), "a");
    Enter("Editor", "m");
    EXPECT_TRUE(CloseBox().starts_with("Could not rename file"));
    Click("FileList/rename");
    // A name of blanks counts as no name, and both files stay as they were.
    Enter("Editor", "  ");
    EXPECT_EQ(OnDisk(), (Names{"a.htm", "m.htm"}));

    Click("FileList/rename");
    // Outer blanks are cut off, so the file becomes "z.htm". It sorts behind "m", and the
    // selection has to follow it from row 0 to row 1.
    Enter("Editor", " z ");
    EXPECT_EQ(OnDisk(), (Names{"m.htm", "z.htm"}));
    EXPECT_EQ(Rows(), (Names{"m", "z"}));
    EXPECT_EQ(List().GetCurrentIndex(), 1);
}

TEST_F(FileCommandsTest, DeletesAFileOnlyAfterYes) {
    Make({"a", "keep/b"});
    AskOnDisk(Open);
    Click("FileList/delete");
    PressKey(RKey::Enter);  // No is the default
    EXPECT_EQ(Rows(), Names{"a"});
    Click("FileList/delete");
    // Here "Button" is the yes button, so reading the question also confirms it.
    EXPECT_EQ(CloseBox(), "Are you sure you want to delete file \"a\"?");
    EXPECT_TRUE(Rows().empty());
    // In an empty list both commands must do nothing. The one window counted is the dialog itself.
    for (const char* onNothing : {"FileList/delete", "FileList/rename"}) {
        Click(onNothing);
        ASSERT_EQ(CountShownWindows(), 1);
    }
    EXPECT_EQ(OnDisk(), (Names{"keep", "keep/b"}));
}

TEST_F(FileCommandsTest, AFailedDeletionIsReportedAndTakesNothingElse) {
    Make({"a"});
    AskOnDisk(Open);
    Click("FileList/delete");
    // While the question is open, the file gives way to a folder of the same name that has
    // content. The confirmed deletion must fail on it and must not clear the folder. The first
    // CloseBox says yes, the second reads the error.
    std::filesystem::remove(disk / "a");
    Make({"a/precious"});
    CloseBox();
    EXPECT_TRUE(CloseBox().starts_with("Could not delete file"));
    EXPECT_EQ(OnDisk(), (Names{"a", "a/precious"}));
}

TEST_F(FileCommandsTest, CreatesRenamesAndDeletesExactlyTheSelectedFolder) {
    // "Music" and the later "music" differ only in case, so a lookup that ignores case would hit
    // the wrong folder. This needs a disk that tells the two apart.
    Make({"Music/keep"});
    AskOnDisk(Open);
    Click("DirectoryTree/create");
    // Both levels are created in one go, and the new inner folder becomes the selected one.
    Enter("Editor", " music/inner ");
    EXPECT_EQ(Field("path"), "music/inner");

    Make({"music/inner/song"});
    Click("DirectoryTree/rename");
    Enter("Editor", "live");
    EXPECT_EQ(Field("path"), "music/live");
    // The list has to read the folder again under its new name, or the path of the selected song
    // would still contain "inner".
    EXPECT_EQ(List().GetSelectedPath().ToUTF8(), disk / "music/live/song");

    Enter("path", "music");
    Click("DirectoryTree/rename");
    Enter("Editor", "Music");
    EXPECT_TRUE(CloseBox().starts_with("Could not rename file"));
    Click("DirectoryTree/delete");
    EXPECT_EQ(CloseBox(), "Are you sure you want to delete directory \"music\" and all subdirectories?");
    EXPECT_EQ(OnDisk(), (Names{"Music", "Music/keep"}));
    // With "music" gone the selection moves to the folder that is left, so its file is listed.
    EXPECT_EQ(Rows(), Names{"keep"});
}

TEST_F(FileCommandsTest, DeletingNeverFollowsALink) {
    // One link lies inside a folder that is deleted and the other is selected itself. In both
    // cases the link goes and the file behind it stays.
    Make({"folder/", "target/keep"});
    for (const char* link : {"folder/link", "link"})
        std::filesystem::create_directory_symlink(disk / "target", disk / link);
    AskOnDisk(Open);
    for (const char* path : {"folder", "link"}) {
        Enter("path", path);
        Click("DirectoryTree/delete");
        CloseBox();
    }
    EXPECT_EQ(OnDisk(), (Names{"target", "target/keep"}));
}

// No question is ever answered here, so even a fault deletes nothing.
TEST_F(FileCommandsTest, RootsAndDrivesAreLeftAlone) {
    // The cases are a root folder itself, the empty path above the drives, and the top of the file
    // system.
    const std::pair<std::string, const char*> places[] = {{disk.Path(), ""}, {"", ""}, {"", "/"}};
    for (const auto& [root, path] : places) {
        RDirectoryTreeControl tree(nullptr, {}, Text(root));
        tree.CreateButtons();
        tree.SelectPath(path, false);
        ASSERT_EQ(tree.GetCurrentPath().ToUTF8(), root + path);
        EXPECT_FALSE(Find(tree, "delete").IsEnabled() || Find(tree, "rename").IsEnabled());
        EXPECT_EQ(FindOrNull(tree, "drives") != nullptr, root.empty());
        // The buttons are disabled, so the methods are called directly to show that they refuse by
        // themselves too.
        Run([&] { tree.DeleteDirectory(); });
        Run([&] { tree.RenameDirectory(); });
        // Creating is tried just where there is no current folder that could hold a new one.
        if (tree.GetCurrentPath().IsEmpty()) Run([&] { tree.CreateDirectory(); });
        const int boxes = CountShownWindows();
        // ASSERT_EQ leaves the test at once, so waiting boxes are ended first, while the tree
        // still exists.
        if (boxes > 0) EndWaits();
        ASSERT_EQ(boxes, 0);
    }
}

TEST_F(FileCommandsTest, AQuestionThatTheEditorEndsDeletesNothing) {
    Make({"folder/keep"});
    AskOnDisk(Open);
    Enter("path", "folder");
    Click("DirectoryTree/delete");
    // This ends the question and the dialog below it, so the dialog returns no path and the folder
    // stays.
    EndWaits();
    EXPECT_EQ(answer, "none");
    EXPECT_EQ(OnDisk(), (Names{"folder", "folder/keep"}));
}

TEST_F(FileCommandsTest, PlacesAndDrivesBecomeTheRoot) {
    Ask([](RControl& owner) { return RFileDialog("Files", Open, "Files").Ask(owner); });
    // Pairs the name of a button with the root it sets. The empty root comes last because the
    // "drives" button used afterwards exists only with an empty root.
    const std::pair<const char*, std::string> places[] = {
        {"4", home / "Documents"}, {"2", home.Path()}, {"12", home / "Desktop"}, {"-1", ""}};
    for (const auto& [button, root] : places) {
        Click(RString("DirectoryTree/") + button);
        EXPECT_EQ(List().GetDirectory().ToUTF8(), root);
    }
    Click("drives");
    Click(Top());
    EXPECT_EQ(List().GetDirectory().ToUTF8(), "/");
}

TEST_F(FileCommandsTest, FoldersChooseTheirFontAndPicture) {
    // Make writes the name of a file as its content, so this .dirsettings is no XML and this
    // .directoryicon is no PNG.
    Make({"broken/.dirsettings", "large/damaged/.directoryicon", "poster/", "unknown/"});
    std::ofstream(disk / "large/.dirsettings") << R"(<any font="large2"/>)";
    std::ofstream(disk / "unknown/.dirsettings") << R"(<any font="what"/>)";
    // The 64 by 32 picture is accepted and shown 8 high. The one that is 1025 wide is not shown.
    for (const auto& [path, size] : {std::pair{"large", RPoint{64, 32}}, {"poster", {1025, 1}}}) {
        RStdFileStream file(Text(disk / path) + "/.directoryicon", RStdFileStream::Mode::Create);
        SavePNG(RBitmap(size.x, size.y), file);
    }
    RDirectoryTreeControl tree(nullptr, {}, Text(disk.Path()));
    // Settings that cannot be parsed leave the control's font, while an unknown font name gives
    // the normal one. "large/damaged" has no usable picture of its own and still shows one, yet it
    // does not take over the large font.
    const std::tuple<const char*, RStdFont, bool> folders[] = {{"broken", RStdFont::OfControl, false},
                                                               {"large", RStdFont::Large2, true},
                                                               {"large/damaged", RStdFont::OfControl, true},
                                                               {"poster", RStdFont::OfControl, false},
                                                               {"unknown", RStdFont::Normal, false}};
    for (const auto& [path, font, hasPicture] : folders) {
        const RContentDataPtr caption = tree.FindPath(path, false)->GetContent();
        EXPECT_EQ(caption->font, font) << path;
        const auto* picture = std::get_if<const RBitmap*>(&caption->image);
        EXPECT_EQ(picture ? (*picture)->GetHeight() : 0, hasPicture ? 8 : 0) << path;
    }
    EXPECT_TRUE(tree.FindPath("large", false)->HasChildren());
    // The settings file inside does not count as a child, since the tree holds folders.
    EXPECT_FALSE(tree.FindPath("unknown", false)->HasChildren());
}
