/*
 * Drives a popup menu and a menu bar with simulated mouse, wheel and key input, then checks
 * positions, answers and how many windows are shown. Fill gives the menu its usual rows and must
 * run before Ask, which starts the waiting query through Run, so that the test can go on sending
 * input while the query is open. The result comes back in answer and answered, while event
 * handlers write chosen ids to log. The menu is held by a pointer because some tests destroy it
 * while it is open or from its own event.
 */
#include "gui/lists/menu.h"

#include "control_fixture.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu_bar.h"
#include "xml/xml_item.h"

namespace {
class Menu : public ControlFixture, public REventTarget {
public:
    Menu() {
        window.minimalClientSize = {400, 300};
        window.Show();
        MoveTo(window, {50, 60});
    }

    /// "More" (A, B), Copy, a line, a disabled item, Paste.
    void Fill() {
        RMenu& more = menu->AddSubmenu("More");
        more.AddItem("A", 10);
        more.AddItem("B", 11);
        menu->AddItem("Copy", RStdIcon::ClipboardCopy, 1);
        menu->AddSeparator();
        menu->AddItem("Never", {}, 2).enabled = false;
        menu->AddItem("Paste", "Takes what the clipboard holds.", RStdIcon::ClipboardPaste, 3);
    }
    void Ask() {
        answered = false;
        // answered is set after the menu's Ask has returned. It tells a cancelled menu, whose
        // answer is nullopt, from one that still waits.
        Run([this] {
            answer = menu->Ask(window);
            answered = true;
        });
    }
    // The point lies 8 pixels inside the row on both axes; the submenu test takes the same 8 off
    // again to get back to the row's top.
    static RPoint Row(const RListBox& list, int index) {
        return list.GetVisibleItemRect(index).TopLeft() + RPoint{8, 8};
    }
    void Keys(std::initializer_list<uint32_t> keys) {
        for (uint32_t key : keys) PressKey(key);
    }
    void OnChoice(const ROnItemParams<int64_t>& choice) {
        // The id is copied first, because the reset destroys the very menu that is sending this
        // event.
        answer = choice.item;
        menu.reset();
    }
    void OnChosen(const ROnRowParams<RMenuItem>& chosen) {
        log.push_back(chosen.item->id);
        // Counted inside the handler, to show that the menu is already hidden when the event
        // arrives.
        windowsInHandler = CountShownWindows();
    }
    void OnMenu(const ROnMenuParams& chosen) {
        // An entry without a menu of its own is logged as -1, and its item isn't touched.
        log.push_back(chosen.menu ? static_cast<RMenuItem*>(chosen.item.Get())->id : -1);
    }

    RWindow window{nullptr, "", "Editor", {400, 300}};
    std::unique_ptr<RMenu> menu = std::make_unique<RMenu>();
    std::optional<int64_t> answer;
    bool answered = false;
    std::vector<int64_t> log;
    int windowsInHandler = 0;
};

TEST_F(Menu, OpensAtThePointerAndAnswersWithTheClickedItem) {
    Fill();
    menu->GetItem(4)->OnChosen.Connect(this, &Menu::OnChosen);
    Ask();
    EXPECT_EQ(menu->GetScreenOrigin(), (window.GetScreenOrigin() + RPoint{50, 60}));
    // The line and the disabled item: a click on either must neither answer nor end the query.
    for (int dead : {2, 3}) Click(*menu, Row(*menu, dead));
    EXPECT_FALSE(answered);
    Click(*menu, Row(*menu, 4));
    EXPECT_EQ(answer, 3);
    EXPECT_EQ(log, std::vector<int64_t>{3});
    EXPECT_EQ(windowsInHandler, 1);
    EXPECT_TRUE(window.GetNativeWindow()->IsActive());
}

TEST_F(Menu, TheMouseOpensAndClosesSubmenus) {
    Fill();
    Ask();
    // Leaving the submenu for the disabled row 3 closes it just as the enabled row 1 does. The
    // counts include the editor window, so 3 means editor, menu and submenu.
    for (int other : {1, 3}) {
        MoveTo(*menu, Row(*menu, 0));
        EXPECT_EQ(CountShownWindows(), 3);
        MoveTo(*menu->GetOpenSubmenu(), {8, 8});
        MoveTo(*menu, Row(*menu, other));
        EXPECT_EQ(CountShownWindows(), 2);
    }
    MoveTo(*menu, Row(*menu, 0));
    RMenu& more = *menu->GetOpenSubmenu();
    // The submenu starts at the menu's right edge, level with the top of the row that opened it.
    EXPECT_EQ(more.GetScreenOrigin(),
              (menu->GetScreenOrigin() + RPoint{menu->GetWidth(), Row(*menu, 0).y - 8}));
    Click(more, Row(more, 1));
    EXPECT_EQ(answer, 11);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(Menu, ASubmenuOpensToTheLeftAtTheEdgeOfTheScreen) {
    Fill();
    // MoveTo takes window coordinates, so the origin is subtracted to put the pointer on the right
    // edge of the work area. The menu opens there, and its submenu has to end where the menu
    // begins.
    MoveTo(window, RPoint{windowSystem.GetWorkArea().right, 100} - window.GetScreenOrigin());
    Ask();
    MoveTo(*menu, Row(*menu, 0));
    RMenu& more = *menu->GetOpenSubmenu();
    EXPECT_EQ(more.GetScreenOrigin().x + more.GetWidth(), menu->GetScreenOrigin().x);
    MoveTo(*menu, Row(*menu, 1));
    Click(*menu, Row(*menu, 1));
    EXPECT_EQ(answer, 1);
}

TEST_F(Menu, KeysSkipWhatIsDisabledAndWalkIntoSubmenus) {
    Fill();
    Ask();
    // Two steps are enough to reach Paste in row 4, because the line and the disabled item are
    // passed over.
    Keys({RKey::Down, RKey::Down, RKey::Space});
    EXPECT_EQ(answer, 3);
    Ask();
    // Right enters the submenu and Left leaves it, which brings the count back to editor and menu.
    // One more Left at the top level must not close the menu, since the next keys still reach B
    // (11).
    Keys({RKey::Home, RKey::Right, RKey::Left});
    EXPECT_EQ(CountShownWindows(), 2);
    Keys({RKey::Left, RKey::Right, RKey::Down, RKey::Enter});
    EXPECT_EQ(answer, 11);
    Ask();
    Wheel(*menu->GetNativeWindow(), Row(*menu, 1), -1);
    EXPECT_EQ(menu->GetCurrentIndex(), 4);
}

TEST_F(Menu, IsCancelledAsAWhole) {
    Fill();
    // An item with the id kNothing closes the menu but counts as no answer; End and Enter below
    // pick it, as it is the submenu's last row.
    menu->GetItem(0)->GetSubmenu()->AddItem("Close", RMenu::kNothing);
    const std::function<void()> ways[] = {
        [&] { PressKey(RKey::Escape); },         [&] { ClickOutside(); }, [&] { Click(window, {10, 200}); },
        [&] { Keys({RKey::End, RKey::Enter}); }, [&] { EndWaits(); },
    };
    for (const auto& cancel : ways) {
        // Shown again for each way, since a cancel may leave the window hidden too: the last check
        // accepts 0 or 1 shown windows.
        window.Show();
        Ask();
        PressKey(RKey::Right);
        ASSERT_EQ(CountShownWindows(), 3);
        cancel();
        EXPECT_TRUE(answered);
        EXPECT_EQ(answer, std::nullopt);
        EXPECT_FALSE(menu->IsWindowVisible());
        EXPECT_LE(CountShownWindows(), 1);
    }
}

TEST_F(Menu, MayBeDeletedWhileOpenOrByItsHandler) {
    Fill();
    Ask();
    PressKey(RKey::Right);
    // The query started by Ask is still waiting inside this menu. Pump gives it the chance to
    // return, and it must do so without the deleted object.
    menu.reset();
    Pump();
    EXPECT_TRUE(answered);
    EXPECT_EQ(CountShownWindows(), 1);

    menu = std::make_unique<RMenu>();
    Fill();
    menu->OnChoice.Connect(this, &Menu::OnChoice);
    // Nothing waits here: the choice arrives through OnChoice, whose handler deletes the menu in
    // the middle of the click.
    menu->ShowModeless(&window);
    Click(*menu, Row(*menu, 1));
    EXPECT_EQ(answer, 1);
    EXPECT_EQ(CountShownWindows(), 1);
}

TEST_F(Menu, ManyItemsFitOnTheScreenWhereverItOpens) {
    // Ids equal row numbers, 0 to 97, so the answer below names the row directly.
    for (int i = 0; i < 98; i++) menu->AddItem("Filter type " + RString::FromInteger(i), i);
    const RRect screen = windowSystem.GetWorkArea();
    for (const RPoint corner : {screen.TopLeft(), RPoint{screen.right, screen.bottom}}) {
        MoveTo(window, corner - window.GetScreenOrigin());
        Ask();
        const RRect bounds = menu->GetNativeWindow()->GetBounds();
        // The intersection equals the bounds only if no part of the menu sticks out of the work
        // area.
        EXPECT_EQ(bounds.Intersection(screen), bounds);
        EXPECT_GE(menu->GetPageCount(), 98);
        // End goes to row 97 and Left from there to 96.
        Keys({RKey::End, RKey::Left, RKey::Enter});
        EXPECT_EQ(answer, 96);
    }
}

TEST_F(Menu, ABarFollowsMouseAndKeysThroughItsMenus) {
    RXmlItem description;
    for (int i : {1, 2}) {
        RXmlItem& entry = description.AddSubItem("item");
        entry.SetAttribute("text", "Menu");
        // Each of the two menus holds a submenu with the id 10 * i, followed by a plain item with
        // the id i. The second element name is in capitals, so names must match regardless of
        // case.
        entry.AddSubItem("item").AddSubItem("item").SetAttribute("id", 10 * i);
        entry.AddSubItem("ITEM").SetAttribute("id", i);
    }
    description.AddSubItem("item").SetAttribute("text", "Command");
    auto& bar = window.AddLayout<RLayoutTop>().Add<RMenuBar>("bar");
    bar.Load(description);
    window.ResetMinimalSize();
    bar.OnMenu.Connect(this, &Menu::OnMenu);
    const auto entry = [&](int i) { return bar.GetItemRect(i).TopLeft() + RPoint{3, 3}; };
    const auto isOpen = [&](int i) { return bar.GetItem(i)->menu->IsWindowVisible(); };

    Click(bar, entry(0));
    EXPECT_EQ(Top().GetScreenOrigin().y, bar.GetScreenOrigin().y + bar.GetHeight());
    MoveTo(bar, entry(1));
    EXPECT_TRUE(!isOpen(0) && isOpen(1));
    // A click on the entry whose menu is open closes that menu instead of opening it anew.
    Click(bar, entry(1));
    EXPECT_EQ(CountShownWindows(), 1);

    // Enter opens the second menu, Left changes to the first, Right goes into its submenu and
    // Enter picks the item there. The 10 in the log proves the path, as the second menu would have
    // given 20.
    Keys({RKey::Enter, RKey::Left, RKey::Right, RKey::Enter});
    EXPECT_EQ(bar.GetCurrentIndex(), -1);
    Click(bar, entry(1));
    PressKey(RKey::Escape);
    // Escape closes the menu but leaves its entry current, whereas a choice resets the index to
    // -1.
    EXPECT_EQ(bar.GetCurrentIndex(), 1);
    Click(bar, entry(1));
    ClickOutside();
    Click(bar, entry(2));
    EXPECT_EQ(log, (std::vector<int64_t>{10, -1}));
    EXPECT_EQ(CountShownWindows(), 1);
}
}  // namespace
