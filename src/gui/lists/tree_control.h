#pragma once
#include "gui/controls/control.h"
#include "gui/lists/tree_item.h"

class RScrollBar;

/// Nodes of any kind as indented rows, one of them selected.
///
///     auto& root = tree.SetRoot<RTreeControlItem>("Global");
///     root.AddChild<RTreeControlItem>("Filter 1");
///     tree.Update();
///
/// A null node is ignored, and is the answer where there is none. Events are posted.
class RTreeControl : public RControl {
public:
    explicit RTreeControl(RControl* parent, const RString& name = {});
    ~RTreeControl() override;

    // --- Nodes, selection and scrolling (tree_control.cpp) ---

    template <class T, class... Arguments>
    T& SetRoot(Arguments&&... arguments) {
        auto item = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& made = *item;
        SetRoot(std::move(item));
        return made;
    }
    void SetRoot(std::unique_ptr<RTreeItem> item);
    void ClearItems() { SetRoot(nullptr); }
    /// A selection within it goes to the row above.
    void RemoveItem(RTreeItem* item, bool notify = false);
    /// `T` is the kind of node that the caller put there.
    template <class T = RTreeItem>
    T* GetRootItem() const {
        return static_cast<T*>(rootItem.get());
    }
    /// Follows names from the root's children down. A `bestMatch` is the deepest node that was found.
    RTreeItem* FindPath(const RString& path, bool bestMatch) const;

    // The rows: every node whose ancestors are open, but not a hidden root.
    RTreeItem* GetFirstItem() const;
    RTreeItem* GetLastItem() const;
    RTreeItem* GetNextItem(RTreeItem* item) const;
    RTreeItem* GetPreviousItem(RTreeItem* item) const;
    RTreeItem* GetItemAt(int index) const { return Step(GetFirstItem(), index); }
    /// -1 for a node that has no row.
    int GetItemIndex(const RTreeItem* item) const;

    /// Once the control is laid out, the first row stands in for a missing one.
    template <class T = RTreeItem>
    T* GetSelected() const {
        return static_cast<T*>(selected.Get());
    }
    void SetSelected(RTreeItem* item, bool notify = false);
    void ToggleCheck(RTreeItem* item);
    void ToggleOpen(RTreeItem* item);
    void PageUp() { MovePage(&RTreeControl::GetPreviousItem); }
    void PageDown() { MovePage(&RTreeControl::GetNextItem); }

    RTreeItem* GetFirstVisibleItem() const { return firstVisible ? firstVisible.Get() : GetFirstItem(); }
    // Both open the node's ancestors; before the first layout they do nothing, and that shows the selection.
    void SetFirstVisible(RTreeItem* item);
    void EnsureVisible(RTreeItem* item);
    RScrollBar& GetScrollBar() const { return scrollBar; }

    /// Before the style scales it.
    int GetItemHeight() const { return itemHeight; }
    void SetItemHeight(int height);

    /// Follows every change to the nodes or the options.
    void Update() override;
    void Arrange() override;
    RPoint GetContentSize() const override { return {0, minimumVisibleRows * GetRowHeight()}; }
    uint8_t GetResizableDirections() const override { return kStretchBoth; }

    // --- Places, painting and input (tree_control_input.cpp) ---

    /// Empty for a node that is not in view.
    RRect GetItemRect(const RTreeItem* item) const;
    RTreeItem* GetItemAtY(int y) const;
    RTreeItem* HitCheckBox(RPoint point) const;
    RTreeItem* HitExpander(RPoint point) const;
    void InvalidateItem(const RTreeItem* item) { InvalidateRect(GetItemRect(item)); }

    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    // --- Description, state and help (tree_control_state.cpp) ---

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    void Describe(RXmlItem& info) const override;

    REvent<ROnNotifyParams> OnSelectionChange;
    RRowEvent<RTreeItem> OnItemCheck, OnItemOpenChange;
    REvent<ROnNotifyParams> OnScroll;

    bool showRoot = true;
    bool itemChecks = false;
    bool showLines = true;  ///< and the expanders
    int minimumVisibleRows = 2;

protected:
    virtual void PaintItem(RDrawer& drawer, const RRect& rect, RTreeItem& item);
    /// Replaces the nodes by those of a description. Trees with nodes of their own leave it out.
    virtual void LoadItems(const RXmlItem& element);

private:
    using Neighbour = RTreeItem* (RTreeControl::*)(RTreeItem*) const;

    int GetRowHeight() const;
    /// Those that are not cut off.
    int GetVisibleRows() const { return std::max(GetFrameRect().Height(), 0) / GetRowHeight(); }
    bool IsHiddenRoot(const RTreeItem* item) const { return !showRoot && item == rootItem.get(); }
    RTreeItem* Step(RTreeItem* item, int rows) const;
    void UpdateRows();
    void MovePage(Neighbour neighbour);
    void OnScrollBarChange(const ROnNotifyParams&);

    RRect GetRowRect(int row) const;
    /// Where the check box, or else the caption, begins.
    int GetItemLeft(const RTreeItem& item) const;
    int GetCheckBoxSize() const;
    bool ShowsCheckBox(const RTreeItem* item) const { return itemChecks && item && item->hasCheckBox; }
    void PaintLines(RDrawer& drawer, const RRect& rect, RTreeItem& item);
    void OnPress(RPoint point, bool isDoubleClick);
    void OnKey(uint32_t key);
    void SelectNeighbour(Neighbour neighbour);

    bool StoreItemState(const RTreeItem& item, RXmlItem& state) const;
    void LoadItemState(RTreeItem& item, const RXmlItem& state);
    RTreeItem* LoadItemPath(const RXmlItem& state, const RString& key) const;

    std::unique_ptr<RTreeItem> rootItem;
    RWeakPtr<RTreeItem> selected, firstVisible;
    RScrollBar& scrollBar;
    int itemHeight;
    bool hadRows = false;  // once there was room for a row
};
