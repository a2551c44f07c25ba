#pragma once
#include "gui/lists/list_box.h"
#include "gui/lists/menu_item.h"

class RMenuBar;

/// A popup menu: a list in a window of its own, which appears at the pointer. Whoever waits for the answer:
///
///     RMenu menu;
///     menu.AddItem("Copy", RStdIcon::ClipboardCopy, kCopy);
///     menu.AddItem("Paste", {}, kPaste).enabled = canPaste;
///     if (const auto command = menu.Ask(*this)) Carry(*command);
///
/// Whoever goes on meanwhile keeps the menu, connects `OnChoice` and calls `ShowModeless(this)`.
class RMenu : public RListBox {
public:
    /// The result while nothing is chosen; an item with this identifier cancels.
    static constexpr int64_t kNothing = -1;

    explicit RMenu(RControl* owner = nullptr, const RString& name = {});
    ~RMenu() override;

    RMenuItem& AddItem(std::unique_ptr<RMenuItem> item);
    /// Any caption; a text is plain.
    RMenuItem& AddItem(RContentDataPtr content, int64_t id);
    // Here texts are markup.
    RMenuItem& AddItem(const RString& text, RMenuIcon icon, int64_t id);
    RMenuItem& AddItem(const RString& title, const RString& description, RMenuIcon icon, int64_t id);
    RMenu& AddSubmenu(const RString& text, RMenuIcon icon = {});
    void AddSeparator();
    RMenuItem* GetItem(int index) const { return RListBox::GetItem<RMenuItem>(index); }

    /// Waits for the identifier. There is none either when `asker` was deleted meanwhile.
    std::optional<int64_t> Ask(RControl& asker);
    int ShowModal(RControl* owner) override;
    void ShowModeless(RControl* owner) override;
    /// As a menu of a bar, which is told of the end. The corner is on the screen.
    void ShowAt(RPoint corner, RMenuBar& newBar);
    /// Of the last showing, whichever submenu the choice was made in.
    int64_t GetResult() const { return result; }
    RMenuItem* GetChosenItem() const { return chosenItem; }

    RMenu* GetOpenSubmenu() const { return child; }
    /// An item without a submenu, or a disabled one, only closes what is open.
    void OpenSubmenuAt(int index);
    /// Chooses the item, or opens its submenu.
    void ActivateCurrentItem();
    /// Ends all menus of the chain.
    void Cancel();

    RPoint GetContentSize() const override { return Max(RListBox::GetContentSize(), sizeOfItems); }
    uint8_t GetResizableDirections() const override { return 0; }
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    /// Posted with the identifier after the menu has closed; never for a cancel, which `OnClose` tells too.
    REvent<ROnItemParams<int64_t>> OnChoice;

protected:
    void PaintItemContent(RDrawer& drawer, const RRect& rect, int index) override;
    void SelectItemByEvent(const RSystemEvent& event, int index) override;
    void LoadItem(const RXmlItem& element) override;

private:
    void PrepareAt(RPoint corner, RControl* owner);
    void ComputeSize(RPoint room);
    RMenu& GetTopmost();
    void CloseSubmenu();
    void EndMenu(RModalValue code);
    void Withdraw();
    bool OnMenuKey(const RSystemEvent& event);
    void OnSidewaysKey(const RSystemEvent& event);
    void OnFocusLost(const RControl* receiver);
    void OnCurrentItemChanged(const ROnNotifyParams&);

    RWeakPtr<RMenuItem> chosenItem;
    int64_t result = kNothing;
    RWeakPtr<RMenu> child, opener;
    RWeakPtr<RMenuBar> bar;  // of the topmost menu only
    RPoint sizeOfItems;
    int arrowColumn = 0;  // 0 while no item has a submenu
};
