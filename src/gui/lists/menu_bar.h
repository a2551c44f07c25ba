#pragma once
#include "gui/lists/menu.h"

struct ROnMenuParams {
    RObject* sender = nullptr;
    RWeakPtr<RMenu> menu;      ///< null for a command of the bar itself
    RWeakPtr<RListItem> item;  ///< an `RMenuItem`, or that command
};

/// A row of captions, each of which opens a menu below it or is a command itself.
class RMenuBar : public RControl {
public:
    class Item : public RListBoxItem {
    public:
        using RListBoxItem::RListBoxItem;

        RWeakPtr<RMenu> menu;             ///< without one the item is a command
        REvent<ROnNotifyParams> OnClick;  ///< of a command

    private:
        friend class RMenuBar;
        std::unique_ptr<RMenu> ownedMenu;
        int width = 0;
    };

    explicit RMenuBar(RControl* parent, const RString& name = {});
    ~RMenuBar() override;

    Item& AddItem(RContentDataPtr caption, std::unique_ptr<RMenu> menu = nullptr);
    int GetCount() const { return items.Count(); }
    /// Null outside the row.
    Item* GetItem(int index) const { return index >= 0 && index < GetCount() ? items[index] : nullptr; }
    RRect GetItemRect(int index) const;
    /// -1 beside the items.
    int ItemAtPoint(RPoint point) const;
    /// The highlighted item, or -1; `OnNotify` tells of a change.
    int GetCurrentIndex() const { return current; }
    void SetCurrentItem(int index);
    /// Called by a menu of the bar.
    void OnMenuFinished(RMenu& menu, RModalValue code);

    void Load(const RXmlItem& element) override;
    RPoint GetContentSize() const override;
    void Arrange() override;
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    REvent<ROnMenuParams, RHandlerOfLivingItems> OnMenu;

protected:
    virtual void PaintItemContent(RDrawer& drawer, const RRect& rect, int index);

private:
    int GetMetric(RStdMetric metric) const;
    RMenu* GetCurrentMenu() const;
    void OpenCurrentMenu();
    void CloseCurrentMenu();
    void PaintItem(RDrawer& drawer, int index);
    void OnMouse(const RSystemEvent& event);
    bool OnKey(const RSystemEvent& event);

    RList<Item> items;
    int current = -1;
    bool menuMode = false;  // the highlighted item has its menu open
};
