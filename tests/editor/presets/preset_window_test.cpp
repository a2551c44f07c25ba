/*
 * Drives the preset window, the preset bar and the clipboard buttons of a small window by
 * simulated clicks and keys. The one number of a Knob stands for a plug-in's state: storing writes
 * it into a preset and loading reads it back, so a test tells by the number which preset it got.
 * Most tests write a library, open the window, run a command and then answer or close the box it
 * raises. The results are compared as text, in which "|" ends an entry, brackets enclose the
 * chosen one and each slash before a folder is one level of depth.
 */
#include <sys/resource.h>

#include <csignal>
#include <ctime>

#include "editor/presets/clipboard_manager.h"
#include "gui/lists/menu.h"
#include "preset_fixture.h"

namespace {

/// A window with one number, and presets of it.
struct Knob final : RWindow, RPresetTarget {
    // The bar is made in the body, when the member manager is already built, and before the window
    // is shown.
    explicit Knob(RPresetOptions options = {.random = true}) : RWindow(nullptr, {}, "Knob", {500, 100}) {
        CreatePresetBar(*this, manager, std::move(options));
        Show();
    }
    void StorePreset(RXmlItem& preset) override { preset.SetAttribute("value", value); }
    // Accepts whatever it is given, so an error box in a test does not stem from a refusal by the
    // knob.
    bool LoadPreset(RXmlItem preset) override {
        value = static_cast<int>(preset.GetAttribute("value").ToInteger());
        return true;
    }

    int value = 0;
    RPresetManager manager{"Knob", *this};
};

// Presets are numbered through the whole file, folders included: a is 0, the unnamed one 1, b 2, c
// 3 and d 4. Open() and currentPreset take these numbers.
constexpr char kLibrary[] = R"(
    <preset name="a" value="1"/><preset name="" value="2"/>
    <Directory Name="Bass"><preset name="b" value="3"/><preset name="c" value="4"/>
        <Directory Name="Deep"><preset name="d" value="5"/></Directory></Directory>
    <Directory Name="Lead"/>)";

struct PresetWindow : PresetUser<ControlFixture> {
    void Open(Knob& owner) { ClickCaption(owner, "presetbutton"); }
    // The current preset has to be set before the click, since the window picks its folder and row
    // from it on opening. With -1 no preset is current.
    void Open(const std::string& library, int current = 0) {
        WriteLibrary(knob->manager, library);
        knob->manager.currentPreset.Set({current});
        Open(*knob);
    }
    // Gives the raw text, so that a test can show that a failed command changed nothing in the
    // file. It is empty if the file cannot be opened.
    std::string File() {
        std::ifstream file(knob->manager.GetLibrary().GetPath().ToUTF8());
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // A pointer, so that a test can put a knob with other options in its place or destroy it while
    // its window waits for an answer.
    std::unique_ptr<Knob> knob = std::make_unique<Knob>();
};

// Runs work while the process cannot write a file beyond 10 bytes, so that saving a library fails
// as it would without room. Limit and handler hold for the whole process and are put back
// afterwards.
void OnAFullDisk(const std::function<void()>& work) {
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered, because an ordinary process could not raise the hard one
    // again.
    const rlimit small{10, usual.rlim_max};
    // Crossing the limit raises SIGXFSZ, which by default ends the process. When it is ignored,
    // the write fails with an error instead.
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    work();
    setrlimit(RLIMIT_FSIZE, &usual);
    signal(SIGXFSZ, handler);
}

/// Shows a preset's value in place of a picture, and leaves the negative ones out.
const RPresetOptions kPictures{.makePicture = [](const RXmlItem& preset, const RControl&) {
    const RString value = preset.GetAttribute("value");
    return value.ToInteger() < 0 ? std::nullopt : std::optional<RContentDataPtr>(value);
}};

}  // namespace

TEST_F(PresetWindow, StoresLoadsReplacesAndDeletes) {
    Open(*knob);
    EXPECT_EQ(Folders(), "[Default]|");
    for (const char* key : {"load", "replace", "rename", "delete"})
        EXPECT_FALSE(Find(key).IsEnabled()) << key;
    // The cancelled question stores nothing, so the next one still proposes "Preset 1".
    Command("listbox", "add");
    Click("Cancel");
    knob->value = 7;
    Command("listbox", "add");
    EXPECT_EQ(Answer(""), "Preset 1");
    EXPECT_EQ(Answer("<b>one"), "") << "an empty name is asked for again";
    EXPECT_EQ(&Top(), knob.get()) << "storing closes the window";

    knob->value = 8;
    Open(*knob);
    Command("listbox", "add");
    EXPECT_EQ(Answer("two"), "Preset 2");
    Open(*knob);
    EXPECT_EQ(Rows(), "<b>one|[two]|");
    // A double click loads but leaves the window open, so the keys that follow still reach the
    // list: Down goes to "two" and Enter loads its 8.
    DoubleClick(List(), PlaceOfRow(0));
    EXPECT_EQ(knob->value, 7);
    PressKey(RKey::Down);
    PressKey(RKey::Enter);
    EXPECT_EQ(knob->value, 8);

    // Overwrites the 7 in the first preset; the load at the end of the test must give this 9.
    knob->value = 9;
    ClickRow(0);
    Command("listbox", "replace");
    CloseBox();
    Open(*knob);
    ClickRow(1);
    Command("listbox", "delete");
    // The second button declines, and both rows stay.
    CloseBox("Button2");
    EXPECT_EQ(Rows(), "<b>one|[two]|");
    Command("listbox", "delete");
    CloseBox();
    EXPECT_EQ(Rows(), "[<b>one]|");
    knob->value = 0;
    // The scroll bar lies within the list, but a double click on it must not count as one on a row
    // and load the chosen preset.
    DoubleClick(Find("listbox/VScrollBar"), {3, 3});
    EXPECT_EQ(knob->value, 0);
    Command("listbox", "load");
    EXPECT_EQ(knob->value, 9);
}

TEST_F(PresetWindow, AddsRenamesAndDeletesFolders) {
    Open(kLibrary);
    EXPECT_EQ(Rows(), "[a]|Unnamed preset|");
    DoubleClick(Tree(), PlaceOfFolder(1));  // closes it, and so it stays
    ClickFolder(0);
    Command("tree", "add");
    // Answer() returns the name that was proposed. A second "Lead" beside the first is allowed,
    // and the new folder is the chosen one.
    EXPECT_EQ(Answer("Lead"), "New folder ");
    EXPECT_EQ(Folders(), "Default|/Bass|/Lead|/[Lead]|");
    Command("listbox", "add");
    Answer("e");

    Open(*knob);
    Command("tree", "rename");
    EXPECT_EQ(Answer("Pads"), "Lead");
    EXPECT_EQ(Folders(), "Default|/Bass|/Lead|/[Pads]|");
    EXPECT_EQ(Rows(), "[e]|");
    ClickFolder(1);
    Command("tree", "delete");
    CloseBox();
    // The presets b, c and d went with their folder and its subfolder, and the choice falls back
    // to the top.
    EXPECT_EQ(Folders(), "[Default]|/Lead|/Pads|");
    EXPECT_EQ(Stored(knob->manager), "a||e|");
}

TEST_F(PresetWindow, IsFoundAsItWasLeftUnlessAPresetIsCurrent) {
    Open(kLibrary, -1);
    // Folder 2 is Deep, counted by visible lines. The click at x = 30 then closes Bass around it
    // instead of choosing a line.
    ClickFolder(2);
    Click(Tree(), {30, PlaceOfFolder(1).y});
    EXPECT_EQ(Rows(), "b|c|") << "closing a folder around the current one selects it";
    const RPoint size = Top().size + RPoint{60, 40};
    Top().Resize(size);
    Click("closebutton");

    Open(*knob);
    EXPECT_EQ(Folders() + Rows(), "Default|/[Bass]|/Lead|b|c|");
    EXPECT_EQ(Top().size, size);
    Click("closebutton");
    // The preset d lies in Deep, so opening must unfold Bass again although it was left closed.
    knob->manager.currentPreset.Set({4});
    Open(*knob);
    EXPECT_EQ(Folders() + Rows(), "Default|/Bass|//[Deep]|/Lead|[d]|");
}

TEST_F(PresetWindow, ReplaceTakesNoPresetThatNobodyChose) {
    Open(R"(<preset name="Alpha"/><preset name="Beta"/><preset name="Gamma"/>)");
    ClickRow(1);
    Command("listbox", "load");
    for (const auto& [deleted, left] : {std::pair{"Alpha", "[Beta]|Gamma|"}, {"Beta", "Gamma|"}}) {
        // Deletes behind the window's back, always at place 0: once Alpha is gone, Beta has moved
        // there. The current preset must be followed from place 1 to 0, and then be given up
        // rather than replaced by Gamma, which takes its place.
        knob->manager.GetLibrary().DeletePreset({}, {0, deleted});
        Click("closebutton");
        Open(*knob);
        EXPECT_EQ(Rows(), left);
    }
    Command("listbox", "replace");
    EXPECT_EQ(CountShownWindows(), 2) << "it asks nothing";
    PressKey(RKey::Down);
    EXPECT_EQ(Rows(), "[Gamma]|");
}

TEST_F(PresetWindow, FollowsWhatAnotherInstanceDoes) {
    // Both knobs use the name "Knob" and so work on the same library.
    Knob other;
    Open(kLibrary, 3);
    RControl& first = Top();
    Open(other);
    Command("listbox", "add");
    Answer("theirs");
    const RPresetFolder bass{{0, "Bass"}};
    // The place counts within the folder: c is number 3 in the file but number 1 in Bass.
    other.manager.GetLibrary().DeletePreset(bass, {1, "c"});

    first.ActivateWindow();
    Command("listbox", "delete");
    // Confirms the deletion of c, which the other instance has already removed. The next box
    // reports that, and only then does the list catch up.
    CloseBox();
    EXPECT_EQ(CloseBox(), "The preset does not exist anymore.");
    EXPECT_EQ(Rows(), "[b]|");
    other.manager.AddPreset("more");
    Command("listbox", "add");
    Answer("mine");
    EXPECT_EQ(Stored(knob->manager), "a||theirs|more|b|mine|d|");
}

TEST_F(PresetWindow, TellsPresetsWithoutNamesByTheirContents) {
    knob = std::make_unique<Knob>(kPictures);
    // Of these five the window shows 1, 2 and 3; the negative one and the one that cannot be read
    // get no row. Number 3 in the file is therefore the second row.
    Open(R"(<preset value="1"/><preset value="-1"/><preset compressed="1">?</preset><preset value="2"/>
            <preset value="3"/>)",
         3);
    EXPECT_EQ(Rows(), "1|[2]|3|");
    // Shifts the chosen preset from 3 to 2 in the file. As all names are empty, only its contents
    // can tell the delete command which one is meant.
    knob->manager.GetLibrary().DeletePreset({}, {0, ""});
    Command("listbox", "delete");
    CloseBox();
    EXPECT_EQ(Rows(), "[3]|");
    knob->value = 4;
    // No name is asked for here, and the file accordingly gets no name attribute.
    Command("listbox", "add");
    Open(*knob);
    EXPECT_EQ(Rows(), "3|[4]|");
    EXPECT_EQ(File().find("name="), std::string::npos);
}

TEST_F(PresetWindow, ExportsAndImportsFolders) {
    TempFolder disk;
    Open(kLibrary, 2);
    Command("tree", "export");
    // The name is given without an extension; the import below finds the file as bass.rpresets.
    ChooseFile(disk / "bass");
    ClickFolder(3);
    const std::string before = File();
    // The first text breaks off within a tag; the second is well-formed, but its folder has no
    // name. Neither may change anything.
    for (const char* damaged : {"<a><preset", "<a><Directory/></a>"}) {
        std::ofstream(disk / "bad.rpresets") << damaged;
        Command("tree", "import");
        ChooseFile(disk / "bad.rpresets");
        EXPECT_EQ(Top().GetCaption(), "Error");
        CloseBox();
        EXPECT_EQ(Folders(), "Default|/Bass|//Deep|/[Lead]|");
        EXPECT_EQ(File(), before);
    }
    Command("tree", "import");
    // The contents of the exported Bass go into the chosen folder Lead, without a new Bass around
    // them.
    ChooseFile(disk / "bass.rpresets");
    CloseBox();
    EXPECT_EQ(Folders(), "[Default]|/Bass|//Deep|/Lead|//Deep|");
    EXPECT_EQ(Stored(knob->manager), "a||b|c|d|b|c|d|");
}

TEST_F(PresetWindow, StaysAsItIsOnAFullDisk) {
    Open(kLibrary, 3);
    const std::string before = File(), view = Folders() + Rows();
    for (const auto& [part, key] :
         {std::pair{"tree", "delete"}, {"listbox", "delete"}, {"listbox", "replace"}}) {
        Command(part, key);
        // The question is raised before the limit and the error box closed after it, so only the
        // confirmed command meets the full disk.
        OnAFullDisk([&] { CloseBox(); });
        EXPECT_EQ(Top().GetCaption(), "Error");
        CloseBox();
        EXPECT_EQ(Folders() + Rows(), view);
    }
    EXPECT_EQ(File(), before);
}

TEST_F(PresetWindow, MayGoWhileItAsks) {
    for (const char* part : {"tree", "listbox"}) {
        for (const char* key : {"add", "delete"}) {
            Open(kLibrary, 3);
            const std::string before = File();
            Command(part, key);
            // The new knob is built before the old one is destroyed with its question still open.
            // One window left means that all of the old ones are gone, and the equal file that no
            // command was carried out.
            knob = std::make_unique<Knob>();
            Pump();
            EXPECT_EQ(CountShownWindows(), 1);
            EXPECT_EQ(File(), before);
        }
    }
}

TEST_F(PresetWindow, OpensALargeLibraryQuicklyAtItsCurrentPreset) {
    std::string library;
    for (int i = 0; i < 5000; i++)
        library += "<preset compressed=\"1\" name=\"Preset " + std::to_string(i) + "\">" +
                   std::string(400, 'A') + "</preset>";
    WriteLibrary(knob->manager, library);
    knob->manager.currentPreset.Set({4000});
    // Counts the processor time of the process, so waiting for other programs does not add to it.
    const std::clock_t start = std::clock();
    Open(*knob);
    // Multiplied before the division, which would otherwise cut off everything below a second.
    RecordProperty("milliseconds", static_cast<int>((std::clock() - start) * 1000 / CLOCKS_PER_SEC));
    EXPECT_LT(std::clock() - start, 3 * CLOCKS_PER_SEC)
        << "also with sanitizers; anything quadratic takes longer";
    EXPECT_EQ(List().GetFocusedText(), "Preset 4000");
    EXPECT_FALSE(List().GetVisibleItemRect(4000).IsEmpty());
}

TEST_F(PresetWindow, TheBarStepsPastADamagedPresetAndMixes) {
    WriteLibrary(knob->manager, R"(<preset name="a" value="1"/><preset name="b" compressed="1">?</preset>
                                   <Directory Name="Randomizer"><preset name="c" value="3"/><preset name="d" value="3"/></Directory>)");
    ClickCaption(*knob, "presetnext");
    EXPECT_EQ(Top().GetCaption(), "Error");
    CloseBox();
    // The failed step still moved on past b, so this one reaches c.
    ClickCaption(*knob, "presetnext");
    EXPECT_EQ(knob->value, 3);
    knob->manager.currentPreset.Set({1});
    ClickCaption(*knob, "presetprevious");
    EXPECT_EQ(knob->value, 1);
    // Both presets in the folder hold 3, so any mixture of them gives 3 and the result does not
    // depend on chance.
    ClickCaption(*knob, "Random");
    EXPECT_EQ(knob->value, 3);

    WriteLibrary(knob->manager, R"(<preset name="a" value="6"/>)");
    // With Ctrl the button loads a random preset instead of opening the window; with a single
    // preset the outcome is certain.
    Hold(RModifier::Ctrl);
    ClickCaption(*knob, "presetbutton");
    EXPECT_EQ(knob->value, 6);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(PresetWindow, TheBarLoadsNothingThatTheWindowLeavesOut) {
    knob = std::make_unique<Knob>(kPictures);
    WriteLibrary(knob->manager, R"(<preset value="1"/><preset value="-1"/><preset value="-2"/>
                                   <preset value="2"/><preset value="-3"/>)");
    // Forward from 1 comes 2, then past -3 and round the end 1 again; backward it wraps to 2 and
    // returns to 1.
    for (const auto& [key, value] :
         {std::pair{"presetnext", 2}, {"presetnext", 1}, {"presetprevious", 2}, {"presetprevious", 1}}) {
        ClickCaption(*knob, key);
        EXPECT_EQ(knob->value, value);
    }
    const auto loadAny = [&] {
        Hold(RModifier::Ctrl);
        ClickCaption(*knob, "presetbutton");
        Hold(0);
    };
    // If all five presets were equally likely, 20 draws would miss the three negative ones about
    // once in 90 million runs.
    for (int i = 0; i < 20; i++) {
        loadAny();
        EXPECT_GT(knob->value, 0);
    }
    // With nothing left to load, the knob must keep the positive value it has.
    WriteLibrary(knob->manager, R"(<preset value="-1"/>)");
    for (const char* key : {"presetnext", "presetprevious"}) ClickCaption(*knob, key);
    loadAny();
    EXPECT_GT(knob->value, 0);
}

TEST_F(PresetWindow, TheMenuOffersTheTopFolder) {
    knob = std::make_unique<Knob>(RPresetOptions{.opensMenu = true});
    const auto choose = [&](int row) {
        Open(*knob);
        // The cast to a reference throws if something other than a menu is on top, which fails the
        // test.
        auto& menu = dynamic_cast<RMenu&>(Top());
        Click(menu, menu.GetVisibleItemRect(row).TopLeft() + RPoint{5, 5});
    };
    Open(*knob);
    Click("closebutton");  // without a file there is no menu

    // The preset put in front has no name attribute and gets no row, so row 1 is the unnamed
    // preset with the value 2.
    WriteLibrary(knob->manager, std::string("<preset/>") + kLibrary);
    choose(1);
    EXPECT_EQ(knob->value, 2);
    choose(2);
    Answer("new");
    EXPECT_EQ(Stored(knob->manager), "|a||new|b|c|d|");
    EXPECT_EQ(knob->manager.currentPreset.Get().index, 0);
    // The stored preset takes row 2, so the entries behind the presets now begin at row 3.
    choose(5);
    EXPECT_EQ(CountShownWindows(), 1);
    choose(4);
    EXPECT_EQ(Rows(), "a|Unnamed preset|new|") << "the current preset has no row";
}

TEST_F(PresetWindow, SettingsTravelOverTheClipboardAndThroughFiles) {
    RClipboardManager clipboard(
        {.name = "Knob",
         .readWrite = [&](const RXmlContext& xml) { xml.Keep("value", knob->value, 0); },
         .fileExtensions = "knob"});
    clipboard.AttachButtons(*knob, true, true);
    knob->Refresh();
    // Nothing has been copied yet, so the first paste ends in a box. Later 5 is only on the
    // clipboard and 6 only in the file, which shows where each value came from.
    knob->value = 5;
    ClickCaption(*knob, "paste");
    CloseBox();
    ClickCaption(*knob, "copy");
    knob->value = 6;
    ClickCaption(*knob, "save");
    ChooseFile(home / "six");
    ClickCaption(*knob, "paste");
    EXPECT_EQ(knob->value, 5);
    ClickCaption(*knob, "load");
    ChooseFile(home / "six.knob");
    EXPECT_EQ(knob->value, 6);

    std::ofstream(home / "six.knob") << "<";
    ClickCaption(*knob, "load");
    ChooseFile(home / "six.knob");
    EXPECT_EQ(CloseBox(), "Error loading file \"" + home / "six.knob" + "\".");
}
