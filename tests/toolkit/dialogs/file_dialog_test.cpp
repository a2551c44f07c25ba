/*
 * Runs whole file dialogs, from the first click to the path they return. The fixture's answer is
 * "waiting" while a dialog is open, then the full path, or "none" when nothing was chosen. Several
 * tests open dialogs one after another, because a confirmed folder, file and filter are remembered
 * and decide where the next dialog starts. The order of the dialogs within such a test therefore
 * matters.
 */
#include <ctime>

#include "file_dialog_fixture.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/lists/menu.h"

using FileDialogTest = FileDialogFixture;

TEST_F(FileDialogTest, OpensAFileThatPassesTheFilter) {
    // The upper-case extension must pass the filter. The folder "inner.wav" must not be listed,
    // although its name would pass too.
    Make({"sounds/b.WAV", "sounds/a.flac", "sounds/notes.txt", "sounds/inner.wav/"});
    Ask(AskCustomSampleFile);
    Click("ok");
    EXPECT_EQ(CloseBox(), "You have to select a file.");
    Enter("path", disk / "sounds");
    EXPECT_EQ(Rows(), (Names{"a.flac", "b.WAV"}));
    EXPECT_EQ(Find<RButton>("filter").GetContent().GetText().ToUTF8(), "Audio files (flac;mp3;wav)");
    // There is no second filter to switch to, so the button merely shows the current one.
    EXPECT_FALSE(Find("filter").IsEnabled());

    // A missing folder, a file and a relative path are refused alike, and the list keeps showing
    // "sounds", as the double click below relies on.
    for (const std::string& nowhere : {disk / "gone", disk / "sounds/a.flac", std::string("src")}) {
        Enter("path", nowhere);
        EXPECT_EQ(CloseBox(), "Sorry, this directory is not accessible.") << nowhere;
    }
    DoubleClick(List(), PlaceOfRow(1));
    EXPECT_EQ(answer, disk / "sounds/b.WAV");
}

TEST_F(FileDialogTest, SavingAddsTheOnlyExtension) {
    // A single extension is added even when it was typed already, so "report.htm" is saved as
    // "report.htm.htm". With two extensions or none, the name stays as typed.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"htm", "report", "report.htm"},
        {"htm", "report.htm", "report.htm.htm"},
        {"htm;html", "report", "report"},
        {"", "report", "report"}};
    for (const auto& [extensions, typed, saved] : cases) {
        AskOnDisk(Save, {{"Pages", extensions}});
        Type(typed);  // the field has the focus, and a remembered name is selected
        PressKey(RKey::Enter);
        EXPECT_EQ(answer, disk / saved);
    }
}

TEST_F(FileDialogTest, SavingNeedsANameAndAFolder) {
    // Both names are traps: "folder" plus its extension is an existing folder, and ".htm" has
    // nothing left once the extension is taken off.
    Make({"folder.htm/", ".htm"});
    AskOnDisk(Save, {{"Pages", "htm"}});
    // Row 0 is ".htm", because folders appear in the tree and not in the list.
    DoubleClick(List(), PlaceOfRow(0));
    EXPECT_EQ(CloseBox(), "You have to select a file.");
    for (const char* name : {"", "  ", "folder"}) {
        Enter("filename", name);
        EXPECT_EQ(CloseBox(), "You have to select a file.") << name;
    }
    Click("cancel");
    EXPECT_EQ(answer, "none");

    Ask(AskPresetFolderToExport);
    // A question for a folder accepts no name that does not exist.
    Enter("filename", "nowhere");
    EXPECT_EQ(CloseBox(), "You have to select a file.");
    EndWaits();
    EXPECT_EQ(answer, "none");
}

TEST_F(FileDialogTest, AsksBeforeAFileIsReplaced) {
    // "old.HTM" is shown as "old", but the question must name the file as it is spelled on the
    // disk, not "old.htm".
    Make({"a.htm", "old.HTM"});
    AskOnDisk(Save, {{"Pages", "htm"}});
    ClickRow(0);
    EXPECT_EQ(Field("filename"), "a");
    PressKey(RKey::Down);
    EXPECT_EQ(Field("filename"), "old");
    Click("ok");
    // "Button2" says no, which returns to the open dialog. The CloseBox after the double click
    // says yes and ends it.
    EXPECT_EQ(CloseBox("Button2"), "Are you sure you want to rewrite file \"" + disk / "old.HTM" + "\"?");
    EXPECT_EQ(answer, "waiting");
    DoubleClick(List(), PlaceOfRow(0));
    CloseBox();
    EXPECT_EQ(answer, disk / "a.htm");
}

TEST_F(FileDialogTest, AnotherFilterKeepsTheSelectedFileAndIsRemembered) {
    Make({"a.txt", "b.htm", "c.htm"});
    const RArray<RFileFilter> filters = {{"Pages", "htm"}, {"All", ""}};
    AskOnDisk(Open, filters);
    EXPECT_EQ(Rows(), (Names{"b", "c"}));
    ClickRow(1);
    Click("filter");
    auto& menu = dynamic_cast<RMenu&>(Top());
    // Row 1 of the menu is "All". The list then grows from two files to three and "c.htm" moves
    // from row 1 to row 2, so the selection has to be kept by file and not by row.
    Click(menu, menu.GetVisibleItemRect(1).TopLeft() + RPoint{5, 5});
    Click("ok");
    EXPECT_EQ(answer, disk / "c.htm");

    AskOnDisk(Open, filters);
    EXPECT_EQ(Rows(), (Names{"a.txt", "b.htm", "c.htm"}));
    EXPECT_EQ(Find<RButton>("filter").GetContent().GetText().ToUTF8(), "All");
}

TEST_F(FileDialogTest, RemembersWhatWasConfirmedEvenBelowAPlace) {
    std::filesystem::create_directories(home / "Music/Other");
    for (const char* name : {"Music/a.wav", "Music/b.wav"}) std::ofstream(home / name) << name;
    Ask(AskAudioFileToAnalyse);
    Click("DirectoryTree/2");  // Home
    // With a place as the root, the field holds paths relative to it and the hint shows the place.
    // Hence the root itself appears as an empty field.
    EXPECT_EQ(Find<REdit>("path").hint.ToUTF8(), home.Path());
    Enter("path", home / "Music/Other");  // as the field shows the place itself
    EXPECT_EQ(Field("path"), "Music/Other");
    Enter("path", home.Path());
    EXPECT_EQ(Field("path"), "");
    Enter("path", "Music");
    ClickRow(1);
    Click("ok");
    EXPECT_EQ(answer, home / "Music/b.wav");

    Ask(AskCustomSampleFile);
    // Another question starts where the first one was confirmed, now with the full path in its
    // field.
    EXPECT_EQ(Field("path"), home / "Music");
    Enter("path", home / "Music/Other");
    // A cancelled dialog leaves no trace: the next one opens in "Music" again and not in "Other".
    PressKey(RKey::Escape);
    Ask(AskCustomSampleFile);
    Click("ok");
    EXPECT_EQ(answer, home / "Music/b.wav");

    std::filesystem::remove_all(home / "Music");
    Ask(AskCustomSampleFile);
    // The remembered folder is gone, so the dialog opens in its parent and shows no error box.
    EXPECT_EQ(CountShownWindows(), 1);
    EXPECT_EQ(Field("path"), home.Path());
}

TEST_F(FileDialogTest, WhatTheCallerFixesHoldsOverWhatWasRemembered) {
    Make({"one/a", "two/a", "two/b"});
    AskOnDisk(Open);
    Enter("path", "one");
    Click("ok");
    // "one/a" has just been confirmed. A path and name that are not fixed give way to it, while
    // fixed ones win and give "two/b".
    for (const bool fixed : {false, true}) {
        Ask([&](RControl& owner) {
            RFileDialog dialog("Files", Open, "Files", {}, Text(disk.Path()));
            dialog.SetPath("two", fixed);
            dialog.SetFileName("b", fixed);
            return dialog.Ask(owner);
        });
        Click("ok");
        EXPECT_EQ(answer, disk / (fixed ? "two/b" : "one/a"));
    }
}

TEST_F(FileDialogTest, OddNamesAreShownChosenAndRemembered) {
    // These cover markup, a placeholder, a backslash, two names that differ only in case, and a
    // byte that is not UTF-8. They stand in the order the dialog shows, so one index serves for
    // the folder and for the file.
    const Names names = {"<b>&{0}", "back\\slash", "Case", "case", "latin\xE9"};
    for (const std::string& folder : names)
        for (const std::string& file : names) Make({folder + "/" + file + ".x"});
    for (int i = 0; i < std::ssize(names); i++) {
        const std::string wanted = disk / (names[i] + "/" + names[i] + ".x");
        AskOnDisk(Open, {{"X", "x"}});
        // Item 0 is the root, so folder i is item i + 1.
        Click(Tree(), Tree().GetItemRect(Tree().GetItemAt(i + 1)).TopLeft() + RPoint{60, 5});
        EXPECT_EQ(Rows(), names);
        DoubleClick(List(), PlaceOfRow(i));
        EXPECT_EQ(answer, wanted);
        if (names[i] == names.back()) break;  // a state file cannot hold bytes that are no UTF-8
        // Reopening must find the same folder and file again from the remembered names.
        AskOnDisk(Open, {{"X", "x"}});
        Click("ok");
        EXPECT_EQ(answer, wanted);
    }
}

TEST_F(FileDialogTest, TheListFollowsTheTree) {
    Make({"top", "a/in a", "a/b/in b", "gone/x"});
    // The link leads back to the root, so the tree has no end and cannot be read in full.
    std::filesystem::create_directory_symlink(disk.Path(), disk / "a/circle");
    AskOnDisk(Open);
    // The dots are resolved and the link is kept: "a/./b/../b/" comes down to "a/b" below
    // "a/circle".
    Enter("path", "a/circle/a/./b/../b/");
    EXPECT_EQ(Field("path"), "a/circle/a/b");
    EXPECT_EQ(Rows(), Names{"in b"});

    // Item 1 is "a". Closing it hides the selected folder, so the selection moves up to "a" and
    // the list goes with it.
    Tree().ToggleOpen(Tree().GetItemAt(1));
    Pump();
    EXPECT_EQ(Field("path"), "a");
    EXPECT_EQ(Rows(), Names{"in a"});

    // The tree still shows "gone", its last item, which End selects. The list then has to become
    // empty and disabled.
    std::filesystem::remove_all(disk / "gone");
    Tree().SetFocus();
    PressKey(RKey::End);
    EXPECT_TRUE(Rows().empty());
    EXPECT_FALSE(List().IsEnabled());
    Enter("path", "..");  // no way out of the root
    EXPECT_EQ(Rows(), Names{"top"});
    EXPECT_TRUE(List().IsEnabled());
}

TEST_F(FileDialogTest, TenThousandFilesOpenInHalfASecond) {
    Make({"many/0.wav"});
    for (int i = 1; i < 10000; i++) std::ofstream(disk / ("many/" + std::to_string(i) + ".wav"));
    AskOnDisk(Open);
    Enter("path", "many");
    // A file far down is confirmed, so the timed dialog must also find it and scroll to it.
    List().SetCurrentItem(9000);
    Click("ok");

    // This clock counts processor time of the process, so waiting for other programs does not
    // spoil the result.
    const std::clock_t start = std::clock();
    AskOnDisk(Open);
    // Without the check below, which sanitizer builds leave out because they run much slower,
    // nothing reads this value.
    [[maybe_unused]] const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
    EXPECT_LT(seconds, 0.5);
#endif
    EXPECT_EQ(List().GetCount(), 10000);
    EXPECT_FALSE(List().GetVisibleItemRect(9000).IsEmpty());
}
