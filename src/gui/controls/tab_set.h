#pragma once
#include "gui/controls/content_data.h"
#include "gui/controls/control.h"
#include "values/value_ref.h"

class RButton;
class RMenu;

/// A row of tabs, of which one is selected and shows its page. The row scrolls, or squeezes all tabs into its
/// width. `OnNotify` tells that the user selected a tab.
class RTabSet : public RControl {
public:
    struct Item {
        RContentDataPtr content;
        RWeakPtr<RControl> page;
        int width = 0;
        bool* enableFlag = nullptr;  ///< shown in the tab, where a click switches it
    };

    explicit RTabSet(RControl* parent, const RString& name = {}, bool fitAllButtons = false);
    ~RTabSet() override;

    /// A width of 0 is that of the content. The item stays where it is.
    Item& AddItem(const RContentDataPtr& content, RControl* page = nullptr, int width = 0);
    int GetItemCount() const { return items.Count(); }
    int GetSelected() const;
    void SetSelected(int index, bool notify = false);
    /// The index is kept there from now on.
    void BindSelected(RValueRef<int> place);
    void SetFitAllButtons(bool fit);

    RRect GetTabRect(int index) const;
    /// -1 beside the tabs; of two that overlap, the left one.
    int FindTabAt(RPoint point) const;
    void ScrollToTab(int index);
    void ShowContextMenu();

    /// Shows the tab and the page of the index as it is now.
    void Update() override;
    void Arrange() override;
    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override { return fitAllButtons ? 0 : kStretchBoth; }
    void DrawContent(RDrawer& drawer) override;
    bool PreviewEvent(RControl* child, const RSystemEvent& event) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;
    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    REvent<ROnItemParams<int>> OnItemSwitched;  ///< the user switched this tab's `enableFlag`
    bool equalWidths = true;                    ///< of tabs that are fitted into the row

private:
    struct Margins;
    Margins GetMargins() const;
    RRect GetTabContentRect(int index) const;
    RRect GetSwitchRect(int index) const;
    void DrawTab(RDrawer& drawer, int index);
    void UpdateScrollButtons();
    void ScrollDown(const ROnClickParams&);
    void ScrollUp(const ROnClickParams&);
    void OnPress(RPoint point);
    void SetHovered(int index);
    void OnContextMenuItem(const ROnItemParams<int64_t>& choice);

    RList<Item> items;
    RValueRef<int> selected = 0;
    int shownTab = -1, hoveredTab = -1;
    int scrolled = 0;  // pixels
    bool fitAllButtons;
    bool updating = false;
    RButton *downButton, *upButton;
    std::unique_ptr<RMenu> contextMenu;
};
