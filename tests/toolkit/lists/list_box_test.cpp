#include "gui/lists/list_box.h"

#include "../controls/described_window.h"
#include "geometry_printing.h"
#include "gui/controls/scroll_bar.h"

namespace {
class ListBox : public DescribedWindow {
public:
    /// Rows "0", "1" and so on, 20 pixels high unless the attributes say otherwise.
    RListBox& Make(int count, int viewHeight, const std::string& attributes = {}) {
        window.DeleteChildren();
        std::string rows;
        for (int i = 0; i < count; i++) rows += "<item text='" + std::to_string(i) + "'/>";
        list = &window.AddClient<RListBox>("it");
        list->Load(Parse("<listbox " + attributes + ">" + rows + "</listbox>"));
        list->OnSelectionChange.Connect(this, &DescribedWindow::Count);
        list->OnItemCheck.Connect(this, &ListBox::OnCheck);
        window.flags.autoSaveState = false;
        window.Show();
        window.Resize({300, 300});
        window.Resize({300, 300 + viewHeight - list->GetFrameRect().Height()});
        list->SetFocus();
        Pump();
        return *list;
    }
    RPoint Row(int index) const { return list->GetVisibleItemRect(index).TopLeft() + RPoint{50, 5}; }
    void ClickRow(int index, uint8_t keys = 0) {
        Hold(keys);
        Click(*list, Row(index));
        Hold(0);
    }
    template <class Test>
    std::string Rows(Test test) const {
        std::string names;
        for (const RListItem& item : list->GetItems())
            if (std::invoke(test, item)) names += item.GetIdentity().ToUTF8();
        return names;
    }
    std::string Selected() const { return Rows(&RListItem::selected); }
    std::string Checked() const {
        return Rows([](const RListItem& item) { return item.GetCheck() != RCheckState::Off; });
    }
    void OnCheck(const ROnRowParams<RListItem>& row) {
        heard += row.item->GetIdentity().ToUTF8();
        if (clearsOnCheck) list->Clear();
    }

    RListBox* list = nullptr;
    std::string heard;
    bool clearsOnCheck = false;
};

TEST_F(ListBox, ScrollsByWholeRowsAndKeepsTheLastPageFull) {
    const struct {
        const char* attributes;
        int height, page, visible, wanted, first;
    } cases[] = {
        {"", 70, 3, 4, 9, 7},
        {"columncount='2'", 60, 6, 6, 5, 4},
        {"columncount='2'", 60, 6, 6, 8, 4},
        {"columncount='2'", 100, 10, 10, 8, 0},
        {"computecolumncount='1' columnwidth='80'", 50, 6, 9, 9, 6},
        {"computecolumncount='1' columnwidth='900'", 50, 2, 3, -4, 0},
        {"columncount='0' columnwidth='0' itemheight='-5'", 50, 50, 50, 3, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.attributes);
        Make(10, c.height, c.attributes).SetFirstVisible(c.wanted);
        EXPECT_EQ(list->GetPageCount(), c.page);
        EXPECT_EQ(list->GetVisibleCount(), c.visible);
        EXPECT_EQ(list->GetFirstVisible(), c.first);
        EXPECT_EQ(list->GetScrollBar().IsEnabled(), c.page < 10);
    }
}

TEST_F(ListBox, KeysMoveTheCurrentRowAndTheWheelOnlyTheView) {
    Make(11, 60, "columncount='2'");
    const struct {
        uint32_t key;
        int current, first;
    } steps[] = {
        {RKey::Up, 0, 0},       {RKey::Right, 1, 0}, {RKey::Down, 3, 0}, {RKey::PageDown, 9, 4},
        {RKey::PageDown, 9, 4}, {RKey::Down, 9, 4},  {RKey::End, 10, 6}, {RKey::PageUp, 4, 4},
        {RKey::Left, 3, 2},     {RKey::Home, 0, 0},
    };
    for (const auto& step : steps) {
        PressKey(step.key);
        EXPECT_EQ(list->GetCurrentIndex(), step.current) << step.key;
        EXPECT_EQ(list->GetFirstVisible(), step.first) << step.key;
    }
    EXPECT_EQ(notifications, 7);
    Wheel(*list, -2);
    EXPECT_EQ(list->GetFirstVisible(), 2);
    EXPECT_EQ(list->GetCurrentIndex(), 0);
}

TEST_F(ListBox, RowsOfTheirOwnHeightRunDownTheColumns) {
    Make(0, 100, "itemheight='0' columncount='2'");
    for (int i = 0; i < 12; i++) list->AddItem<RListBoxItem>(RContentDataPtr::CreateWithSTML("a<p>b"));
    const int height = list->MeasureItemHeight(0), perColumn = 100 / height;
    ASSERT_NE(100 % height, 0);
    EXPECT_EQ(list->GetVisibleItemRect(perColumn).TopLeft(),
              (list->GetFrameRect().TopLeft() + RPoint{list->columnWidth, 0}));
    EXPECT_EQ(list->GetPageCount(), 2 * perColumn);
    for (int i = 0; i <= 2 * perColumn; i++) EXPECT_EQ(list->GetIndexAt(Row(i) - RPoint{0, 5}), i);
    PressKey(RKey::Right);
    EXPECT_EQ(list->GetCurrentIndex(), perColumn);

    PressKey(RKey::End);
    EXPECT_EQ(list->GetFirstVisible(), 12 - 2 * perColumn);
    list->RemoveItem(list->GetFocusedItem());
    EXPECT_EQ(list->GetFirstVisible(), 11 - 2 * perColumn);
    EXPECT_EQ(list->GetCurrentIndex(), 10);
}

TEST_F(ListBox, ShiftAndCtrlSelectSeveralRows) {
    Make(10, 200, "multiselect='1'");
    EXPECT_EQ(Selected(), "0");
    const struct {
        int row;
        uint8_t keys;
        const char* selected;
    } clicks[] = {
        {2, 0, "2"},
        {5, RModifier::Shift, "2345"},
        {4, RModifier::Shift, "234"},
        {8, RModifier::Ctrl, "2348"},
        {3, RModifier::Ctrl, "248"},
        {1, RModifier::Ctrl | RModifier::Shift, "12348"},
        {1, 0, "12348"},
    };
    for (const auto& click : clicks) {
        ClickRow(click.row, click.keys);
        EXPECT_EQ(Selected(), click.selected);
    }
    EXPECT_NE(PixelAt(*list, Row(8)), PixelAt(*list, Row(9)));
    PressKey('A', RModifier::Ctrl);
    EXPECT_EQ(Selected(), "0123456789");
    EXPECT_EQ(notifications, 8);
}

TEST_F(ListBox, DraggedRowsKeepTheirOrderAndPileUpAtTheEnds) {
    const auto all = [](const RListItem&) { return true; };
    Make(10, 200, "multiselect='1' itemmovable='1'").OnMoveEnd.Connect(this, &DescribedWindow::Count);
    ClickRow(7);
    for (int row : {3, 2}) ClickRow(row, RModifier::Ctrl);
    Press(*list, Row(2));
    MoveTo(*list, Row(7));
    EXPECT_EQ(Rows(all), "0145689237");
    MoveTo(*list, Row(0));
    EXPECT_EQ(Rows(all), "2370145689");
    notifications = 0;
    Release();
    EXPECT_EQ(notifications, 1);

    Make(4, 200, "itemmovable='1' itemchecks='1'");
    Drag(*list, list->GetCheckBoxRect(2).TopLeft(), Row(3));
    Drag(*list, Row(1), Row(3));
    EXPECT_EQ(Rows(all), "0231");
}

TEST_F(ListBox, ChecksToggleWithoutSelectingAndNoHandlerHearsOfADeletedRow) {
    Make(5, 200, "itemchecks='1'").GetItem(3)->enabled = false;
    for (int row : {2, 3}) Click(*list, list->GetCheckBoxRect(row).TopLeft());
    PressKey(RKey::Enter);
    EXPECT_EQ(Checked(), "02");
    EXPECT_EQ(heard, "20");
    EXPECT_EQ(notifications, 0);

    Make(5, 200, "itemchecks='1' multiselect='1'").SelectAll(true);
    clearsOnCheck = true;
    heard.clear();
    Click(*list, list->GetCheckBoxRect(1).TopLeft());
    EXPECT_EQ(heard, "0");
    EXPECT_EQ(list->GetIndexAt({5, 5}), -1);
}

TEST_F(ListBox, StateFindsItsRowsByTextAndClearsTheOthers) {
    const std::string options = "itemchecks='1' multiselect='1'";
    Make(5, 200, options).SetItemCheck(1, RCheckState::Grayed);
    ClickRow(3);
    RXmlItem state("it");
    ASSERT_TRUE(list->StoreState(state));

    Make(5, 200, options).SetItemCheck(2, RCheckState::On);
    list->GetItems().MoveItem(4, 0);
    list->LoadState(state);
    EXPECT_EQ(list->GetFocusedText(), "3");
    EXPECT_EQ(Selected(), "3");
    EXPECT_EQ(Checked(), "1");
    EXPECT_EQ(list->GetItem(2)->GetCheck(), RCheckState::Grayed);
}
}  // namespace
