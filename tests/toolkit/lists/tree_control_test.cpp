/*
 * Checks a tree control by keys, mouse, removal of nodes, nodes made on demand and stored state,
 * and then a dialog that pairs such a tree with lists. Make builds a small tree from XML and shows
 * it; Node and At find a node and a point on its row, and View turns the four rows in view into a
 * short string with a star behind the selected one. Most tests change the tree and compare that
 * string. The selector tests fill the dialog first, then open it through Ask and read the value it
 * answers with.
 */
#include "gui/lists/tree_control.h"

#include "../controls/described_window.h"
#include "gui/controls/scroll_bar.h"
#include "gui/lists/grouped_selector.h"
#include "gui/lists/list_box.h"

namespace {
/// Every node has the children "a" and "b", without end.
class EndlessItem : public RTreeItem {
public:
    EndlessItem(const RString& name, int& loads) : RTreeItem(true), name(name), loads(loads) {}
    RContentDataPtr GetContent() const override { return name; }
    RString GetIdentity() const override { return name; }
    // Answered without loading anything; looking for real children would have no end here.
    bool HasChildren() override { return true; }

private:
    void LoadChildren() override {
        // The counter is shared by reference with every node below, so it gives the loads of the
        // whole tree and must outlive it. One call adds one level; the new nodes load theirs when
        // they are asked to.
        loads++;
        for (const char* child : {"a", "b"}) AddChild<EndlessItem>(child, loads);
    }
    RString name;
    int& loads;
};

class TreeControl : public DescribedWindow {
public:
    /// R (A (1, 2), B (3, 4, 5; closed), C), with room for four rows.
    RTreeControl& Make(const std::string& attributes = {}) {
        // Earlier trees go first, so a test may call Make again. Node pointers taken before that
        // are then no longer valid. The notification count isn't reset here.
        window.DeleteChildren();
        tree = &window.AddClient<RTreeControl>("it");
        tree->Load(Parse("<tree minvisiblerows='4' " + attributes +
                         "><item text='R'><item text='A'><item text='1'/><item text='2'/></item>"
                         "<item text='B' open='0'><item text='3'/><item text='4'/><item text='5'/></item>"
                         "<item text='C' enabled='0'/></item></tree>"));
        tree->minimalClientSize.x = 200;
        // Connected after Load, so that filling the tree can't add to the count.
        tree->OnSelectionChange.Connect(this, &DescribedWindow::Count);
        window.flags.autoSaveState = false;
        window.Show();
        tree->SetFocus();
        return *tree;
    }
    /// The rows in view; the selected one is followed by a star.
    std::string View() const {
        std::string names;
        RTreeItem* item = tree->GetFirstVisibleItem();
        // Follows the tree's own order of rows from the first one in view, and ends early when the
        // tree has fewer than four left.
        for (int row = 0; row < 4 && item; row++, item = tree->GetNextItem(item))
            names += item->GetIdentity().ToUTF8() + (item == tree->GetSelected() ? "*" : "");
        return names;
    }
    // Paths leave the root out: "A/2" is a node below A, and an empty path is the root itself.
    RTreeItem* Node(const RString& path) const { return tree->FindPath(path, false); }
    /// `x` counts from where a node's check box or caption begins.
    RPoint At(const RString& path, int x) const {
        // At depth 2 with x = 40 the offset is 16 + 28 + 40 = 84. A negative x lands left of the
        // caption, where a click opens or closes the node.
        return tree->GetItemRect(Node(path)).TopLeft() + RPoint{16 + 14 * Node(path)->GetDepth() + x, 5};
    }

    RTreeControl* tree = nullptr;
};

TEST_F(TreeControl, KeysWalkOpenAndScroll) {
    Make();
    // Each key is paired with the view it must leave. Enter opens B and scrolls until its children
    // are in view; Space closes it, and the view moves back so that the four rows stay filled.
    const std::pair<uint32_t, const char*> steps[] = {
        {RKey::Up, "R*A12"},     {RKey::PageDown, "A12B*"}, {RKey::Enter, "B*345"}, {RKey::End, "345C*"},
        {RKey::PageUp, "B*345"}, {RKey::Space, "12B*C"},    {RKey::Up, "12*BC"},    {RKey::Home, "R*A12"},
    };
    for (const auto& [key, view] : steps) {
        PressKey(key);
        EXPECT_EQ(View(), view) << key;
    }
    // The star moves five times from one view to the next: R, B, C, B, 2, R. Enter and Space leave
    // it on B.
    EXPECT_EQ(notifications, 5);

    Make("showroot='0'");
    PressKey(RKey::Up);
    EXPECT_EQ(View(), "A*12B");
    // A height of 0 is raised to 1.
    EXPECT_EQ(Make("itemheight='0'").GetItemRect(Node("A")).Height(), 1);
}

TEST_F(TreeControl, TheMouseSelectsChecksOpensAndScrolls) {
    Make("itemchecks='1'");
    Click(*tree, At("A/2", 40));
    // x = 14 still hits the check box: node 1 is checked while the selection stays on 2.
    Click(*tree, At("A/1", 14));
    EXPECT_EQ(View(), "RA12*");
    EXPECT_EQ(Node("A/1")->GetCheck(), RCheckState::On);
    // Closing A hides the selected node 2, so the selection moves up to A.
    Click(*tree, At("A", -14));
    EXPECT_EQ(View(), "RA*BC");
    // C is disabled, so the click neither checks nor selects it.
    Click(*tree, At("C", 3));
    EXPECT_EQ(Node("C")->GetCheck(), RCheckState::Off);
    EXPECT_EQ(notifications, 1);
    DoubleClick(*tree, At("B", 40));
    // With A closed and B open there are seven rows. Scrolling stops at the last four, and the
    // selected B stays selected out of view.
    Wheel(*tree, -5);
    EXPECT_EQ(View(), "345C");
    EXPECT_EQ(tree->GetSelected(), Node("B"));
}

TEST_F(TreeControl, RemovedNodesLeaveNothingBehind) {
    Make().SetSelected(Node("B/4"));
    tree->SetFirstVisible(Node("B/3"));
    Node("A/2")->data = 7;
    // The selected node and the first visible one both lie below B. The selection goes to the row
    // above B, and the view starts at R again.
    tree->RemoveItem(Node("B"), true);
    EXPECT_EQ(View(), "RA12*");
    EXPECT_EQ(tree->GetRootItem()->FindById(7)->GetFullPath(), "A/2");
    Node("A")->DeleteSubItems();
    tree->Update();
    EXPECT_EQ(View(), "R*AC");
    tree->RemoveItem(tree->GetRootItem());
    // A click must also be harmless in a tree without a root.
    Click(*tree);
    EXPECT_EQ(View(), "");
    EXPECT_EQ(notifications, 1);
}

TEST_F(TreeControl, ReleasedNodesLiveOnOutsideTheTree) {
    Make().SetSelected(Node("B/4"));
    tree->SetFirstVisible(Node("B/3"));
    // Takes away the selected and the first visible node while both stay alive, so the tree has to
    // drop its references to them by itself.
    const RList<RTreeItem> released = Node("B")->ReleaseSubItems();
    tree->Update();
    EXPECT_EQ(View(), "R*A12");
    ASSERT_EQ(released.Count(), 3);
    // Without a parent a released node counts as a root, at depth 0.
    EXPECT_EQ(released[1]->GetDepth(), 0);
}

TEST_F(TreeControl, NodesMadeOnDemandGoWhenClosedAndComeBackFromState) {
    int loads = 0;
    Make().SetRoot<EndlessItem>("R", loads);
    // Parents come first: a node can't be found by its path before its parent has loaded it.
    for (const char* path : {"", "a", "a/b"}) tree->ToggleOpen(Node(path));
    tree->SetSelected(Node("a/b/b"));
    tree->SetFirstVisible(Node("a/b"));
    RXmlItem state("it");
    tree->StoreState(state);
    Picture(*tree);
    // Painting shows nodes that claim to have children but must not load them, so the count stays
    // at one load for each toggle.
    EXPECT_EQ(loads, 3);
    tree->ToggleOpen(Node("a"));
    // Closing a has removed everything below it, including the selected node, so the star is on a.
    EXPECT_EQ(View(), "Ra*b");
    tree->LoadState(state);
    EXPECT_EQ(View(), "bab*b");
    // The state brings three more loads, as many as the three toggles did, and the selected and
    // first visible nodes are found again by path.
    EXPECT_EQ(loads, 6);
}

TEST_F(TreeControl, StateRestoresWhatStillExistsAndClosesTheRest) {
    Make("itemchecks='1'").ToggleCheck(Node("B/4"));
    RXmlItem state("it");
    tree->StoreState(state);
    const RXmlItem& folder = *state.FindSubItemByAttribute("item", "id", "B");
    // B is closed and yet stored, because a node below it is checked.
    EXPECT_FALSE(folder.HasAttribute("open"));
    EXPECT_EQ(folder.FindSubItemByAttribute("item", "id", "4")->GetAttribute("check"), "1");

    // Ids match regardless of case. The selected path breaks off at "gone", so the last node
    // found, B, is selected. A isn't listed as open and gets closed, even though the first visible
    // path leads through it.
    tree->LoadState(
        Parse("<it open='1'><selected><item id='b'/><item id='gone'/><item id='3'/></selected>"
              "<firstvisible><item id='A'/><item id='2'/></firstvisible>"
              "<item id='b' open='1'><item id='3' check='1'/></item></it>"));
    EXPECT_EQ(View(), "RAB*3");
    EXPECT_EQ(Node("B/3")->GetCheck(), RCheckState::On);
    // Checked before, but not mentioned in the state, so the check is cleared.
    EXPECT_EQ(Node("B/4")->GetCheck(), RCheckState::Off);
}

class GroupedSelector : public DescribedWindow {
public:
    void Ask() {
        window.Show();
        Run([this] { answer = dialog.Ask(window); });
    }
    RStringListBoxWithTreeWindow dialog{"", "Select parameter", "Global"};
    std::optional<int64_t> answer;
};

TEST_F(GroupedSelector, ShowsTheItemsOfTheSelectedGroup) {
    int value = 0;
    // The last part of a path names the item and the parts before it its groups. Gain (0) thus has
    // no group, and Curve (3) lies in Env/Shape.
    for (const RArray<RString>& path :
         {RArray<RString>{"Gain"}, {"Env", "Time"}, {"env", "Time"}, {"Env", "Shape", "Curve"}})
        dialog.selector.AddItem(path, value++);
    EXPECT_THROW(dialog.selector.SelectItem(9), RException);
    dialog.selector.SelectItem(2);
    Ask();
    Click("okbutton");
    EXPECT_EQ(answer, 2);

    Ask();
    auto& tree = Find<RTreeControl>("tree");
    Click(tree, tree.GetItemRect(tree.FindPath("Env/Shape", false)).TopLeft() + RPoint{100, 5});
    // Choosing a group also chooses an item in it, here its single one.
    EXPECT_EQ(dialog.selector.GetValue(), 3);
    // Closing the root hides the selected group. The selection falls back to the root, whose item
    // is Gain.
    tree.ToggleOpen(tree.GetRootItem());
    Pump();
    EXPECT_EQ(dialog.selector.GetValue(), 0);
    Click("cancelbutton");
    EXPECT_EQ(answer, std::nullopt);
}

TEST_F(GroupedSelector, WithoutGroupsOneListAnswersADoubleClick) {
    for (int value : {10, 20}) dialog.selector.AddItem({RString::FromInteger(value)}, value);
    Ask();
    // Paths of one part make no groups, so the tree is hidden and a single list takes the place of
    // tree and list.
    EXPECT_FALSE(Find("tree").IsShown());
    auto& list = Find<RListBox>("listsingle");
    DoubleClick(list, list.GetVisibleItemRect(1).TopLeft());
    EXPECT_EQ(answer, 20);
}
}  // namespace
