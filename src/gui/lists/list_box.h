#pragma once
#include "gui/controls/control.h"
#include "gui/lists/list_item.h"

class RScrollBar;

/// Rows of any kind in one or more columns, with a current row, a selection and check boxes.
///
///     auto& list = panel.AddClient<RListBox>("Presets");
///     list.AddItem<RStringListBoxItem>(name, index);
///     list.OnSelectionChange.Connect(this, &RMyWindow::OnPreset);
///
/// An index outside the list is ignored. Events are posted, and only where `post` says so.
class RListBox : public RControl {
public:
    explicit RListBox(RControl* parent, const RString& name = {});
    ~RListBox() override;

    // --- Rows (list_box.cpp) ---

    template <class T, class... Arguments>
    T& AddItem(Arguments&&... arguments) {
        return static_cast<T&>(AddItem(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    RListItem& AddItem(std::unique_ptr<RListItem> item);
    void RemoveItem(const RListItem* item);
    void Clear();
    /// For sorting and other changes to many rows; `Update` has to follow.
    RList<RListItem>& GetItems() { return items; }
    const RList<RListItem>& GetItems() const { return items; }

    int GetCount() const { return items.Count(); }
    bool IsValidIndex(int index) const { return index >= 0 && index < GetCount(); }
    /// Null outside the list. `T` is the kind of row that the caller put there.
    template <class T = RListItem>
    T* GetItem(int index) const {
        return IsValidIndex(index) ? static_cast<T*>(items[index]) : nullptr;
    }
    /// The first row of exactly this identity, else the first that differs in case or accents, else -1.
    int FindItemByText(const RString& text) const;

    // --- Selection and checks (list_box.cpp) ---

    /// The selection, unless `multiSelect`; 0 in an empty list, and below that for none.
    int GetCurrentIndex() const { return current; }
    template <class T = RListItem>
    T* GetFocusedItem() const {
        return GetItem<T>(current);
    }
    RString GetFocusedText() const;
    void SetCurrentItem(int index, bool post = false);
    /// No row is current until one is chosen.
    void ClearCurrentItem();
    // These three are about lists with `multiSelect`.
    int GetFirstSelected() const;
    void SetItemSelected(int index, bool selected, bool post = false);
    void SelectAll(bool selected, bool post = false);

    void SetItemCheck(int index, RCheckState state, bool post = false);
    void SetCheckOfSelected(RCheckState state, bool post = false);
    void ToggleCheck(int index, bool post = false);

    // --- Places and scrolling (list_box_layout.cpp) ---

    /// In pixels, of rows that all have the same height.
    int GetItemHeight() const;
    int MeasureItemHeight(int index) const;
    /// Empty for a row that is not in view.
    RRect GetVisibleItemRect(int index) const;
    RRect GetCheckBoxRect(int index) const;
    /// The nearest row, also for a point outside; -1 in an empty list.
    int GetIndexAt(RPoint point) const;
    int GetFirstVisible() const { return firstVisible; }
    /// Rows that have a place in view, and those of them that are not cut off.
    int GetVisibleCount() const { return visibleCount; }
    int GetPageCount() const { return pageCount; }
    void SetFirstVisible(int index);
    void EnsureVisible(int index);
    void InvalidateItem(int index) { InvalidateRect(GetVisibleItemRect(index)); }
    void SetComputeColumnCount(bool compute);
    RScrollBar& GetScrollBar() const { return scrollBar; }

    /// Follows every change to the rows or the options.
    void Update() override;
    void Arrange() override;
    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    void DrawContent(RDrawer& drawer) override;

    // --- Input (list_box_input.cpp) ---

    bool OnSystemEvent(const RSystemEvent& event) override;
    void OnCaptureLost() override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    // --- Description, state and help (list_box_state.cpp) ---

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    void Describe(RXmlItem& info) const override;

    REvent<ROnNotifyParams> OnSelectionChange;
    RRowEvent<RListItem> OnItemCheck;
    REvent<ROnNotifyParams> OnScroll;
    REvent<ROnNotifyParams> OnItemMove;  ///< at each step of a drag
    REvent<ROnNotifyParams> OnMoveEnd;
    REvent<ROnNotifyParams> OnEnter;  ///< without a handler the key is left to the window

    bool multiSelect = false;
    bool selectOnMove = false;  ///< the row under the mouse becomes the current one
    bool itemChecks = false;
    bool itemMovable = false;
    bool skipsDisabledItems = false;
    bool computeColumnCount = false;  ///< from `columnWidth`, which otherwise follows from the count
    bool itemHeightInPixels = false;  ///< or else the style scales it
    /// With 0 each row is as high as its content, and rows run down the columns instead of across.
    int itemHeight;
    int columnCount = 1, columnWidth = 10;
    int minimumVisibleRows = 2;

protected:
    static constexpr int kCheckIndent = 4;

    virtual void PaintItem(RDrawer& drawer, const RRect& rect, int index);
    virtual void PaintItemContent(RDrawer& drawer, const RRect& rect, int index);
    /// A click, a key or the wheel aims at a row, which may lie outside the list.
    virtual void SelectItemByEvent(const RSystemEvent& event, int index);
    /// Appends the row that an "item" element describes.
    virtual void LoadItem(const RXmlItem& element);
    /// What a check box takes of a row's width.
    int GetCheckColumnWidth() const;

private:
    bool HasFixedHeight() const { return itemHeight != 0; }
    /// How far the index is from that of the row below.
    int GetRowStep() const { return HasFixedHeight() ? std::max(columnCount, 1) : 1; }
    bool ShowsCheckBox(int index) const;
    bool IsOverCheckBox(int index, RPoint point) const;

    void Relayout();
    void RelayoutMeasured();
    std::vector<RRect> PlaceMeasuredRows(int first) const;
    int GetMeasuredIndexAt(int column, int y) const;
    void OnScrollBar(const ROnNotifyParams&);

    void OnPress(const RSystemEvent& event);
    bool OnRelease(const RSystemEvent& event);
    void EndDrag();
    void DragTo(int index);
    void OnWheel(const RSystemEvent& event);
    bool OnKey(const RSystemEvent& event);
    bool OnEnterKey(bool pressed);
    int GetKeyTarget(uint32_t key) const;
    int GetNeighbourInColumn(int direction) const;

    RList<RListItem> items;
    RScrollBar& scrollBar;
    int current = 0, anchor = 0;
    int firstVisible = 0, visibleCount = 0, pageCount = 0;
    std::vector<RRect> measuredPlaces;  // of the visible rows, when each has a height of its own
    bool buttonHeld = false, dragged = false;
};
