/*
 * Lays out and paints a row of captions and turns mouse and key input into a highlighted item and,
 * in menu mode, an open popup below it. Input handlers set `menuMode` first and then call
 * `SetCurrentItem`, which closes the old menu, moves the highlight and opens the new menu if the
 * mode is on. A menu that ends reports back through `OnMenuFinished`, which leaves the mode. Item
 * widths come from `Arrange`, and painting and hit tests both read them through `GetItemRect`.
 */
#include "gui/lists/menu_bar.h"

#include "gui/lists/row_support.h"
#include "gui/style/style.h"
#include "gui/style/style_drawer.h"

RMenuBar::RMenuBar(RControl* parent, const RString& name) : RControl(parent, name, RControlType::MenuBar) {}

RMenuBar::~RMenuBar() {
    // The open menu must go first, as closing it looks it up through `items` and `current`.
    CloseCurrentMenu();
    items.Clear();
}

RMenuBar::Item& RMenuBar::AddItem(RContentDataPtr caption, std::unique_ptr<RMenu> menu) {
    caption.Edit().alignment = RAlignment::Center;
    Item& item = *items.Append(std::make_unique<Item>(std::move(caption)));
    // Taken before the move below, which leaves `menu` null. A caller may later point `item.menu`
    // at a menu that it owns itself.
    item.menu = menu.get();
    item.ownedMenu = std::move(menu);
    Refresh();
    return item;
}

void RMenuBar::Load(const RXmlItem& element) {
    RControl::Load(element);
    ForEachItemElement(element, [&](const RXmlItem& entry) {
        // An entry with items inside becomes a menu; one without stays a command, marked by a null
        // menu.
        std::unique_ptr<RMenu> menu = entry.FindSubItem("item") ? std::make_unique<RMenu>() : nullptr;
        if (menu) menu->Load(entry);
        RContentDataPtr caption;
        caption.Edit().LoadAttributes(entry);
        AddItem(std::move(caption), std::move(menu));
    });
}

int RMenuBar::GetMetric(RStdMetric metric) const {
    return GetStyle().GetMetric(metric);
}

RPoint RMenuBar::GetContentSize() const {
    if (items.IsEmpty()) return {};
    const RStyleDrawer drawer(*this);
    const int padding = GetMetric(RStdMetric::MenuBarLeftSize) + GetMetric(RStdMetric::MenuBarRightSize);
    // Neighbours overlap, so n items share n - 1 seams: three items with an overlap of 2 start at
    // -4.
    RPoint total{-GetMetric(RStdMetric::MenuBarOverlapSize) * (GetCount() - 1), 0};
    for (const Item& item : items) {
        const RPoint caption = item.content->GetSize(drawer);
        total = {total.x + caption.x + padding, std::max(total.y, caption.y)};
    }
    return total;
}

void RMenuBar::Arrange() {
    RControl::Arrange();
    const RStyleDrawer drawer(*this);
    const int height = GetFrameRect().Height();
    const int padding = GetMetric(RStdMetric::MenuBarLeftSize) + GetMetric(RStdMetric::MenuBarRightSize);
    for (Item& item : items) {
        const RPoint caption = item.content->GetSize(drawer);
        // A caption lower than the row that can wrap gets the width it needs at the row's height,
        // but never less than its own.
        const bool wraps = caption.y < height && item.content->IsWrapping();
        item.width =
            padding + std::max(caption.x, wraps ? item.content->GetWidthForHeight(drawer, height) : 0);
    }
}

RRect RMenuBar::GetItemRect(int index) const {
    RRect rect = GetFrameRect();
    // An index without an item yields the whole row. Otherwise, with widths 50 and 40, an overlap
    // of 2 and a row from 0, item 1 spans 48 to 87, both included.
    if (!GetItem(index)) return rect;
    for (int i = 0; i < index; i++) rect.left += items[i]->width - GetMetric(RStdMetric::MenuBarOverlapSize);
    rect.right = rect.left + items[index]->width - 1;
    return rect;
}

int RMenuBar::ItemAtPoint(RPoint point) const {
    // Where two items overlap, the left one wins, as the first match is returned.
    for (int i = 0; i < GetCount(); i++)
        if (GetItemRect(i).Contains(point)) return i;
    return -1;
}

void RMenuBar::DrawContent(RDrawer& drawer) {
    for (int i = 0; i < GetCount(); i++)
        if (i != current) PaintItem(drawer, i);
    if (GetItem(current)) PaintItem(drawer, current);  // over the neighbours that it overlaps
}

void RMenuBar::PaintItem(RDrawer& drawer, int index) {
    RRect rect = GetItemRect(index);
    // The item is painted over the full height of the control, not just the frame, while its right
    // side is cut at the frame.
    rect.top = 0;
    rect.bottom = GetHeight() - 1;
    const RClipScope clip(drawer,
                          {rect.left, rect.top, std::min(rect.right, GetFrameRect().right), rect.bottom});
    const RRowStateScope state(drawer, GetDrawState(), items[index]->enabled);
    GetStyle().DrawMenuBarItem(*this, drawer, rect, index == current);
    rect.left += GetMetric(RStdMetric::MenuBarLeftSize);
    rect.right -= GetMetric(RStdMetric::MenuBarRightSize);
    PaintItemContent(drawer, rect, index);
}

void RMenuBar::PaintItemContent(RDrawer& drawer, const RRect& rect, int index) {
    items[index]->content->Paint(drawer, rect);
}

RMenu* RMenuBar::GetCurrentMenu() const {
    return GetItem(current) ? items[current]->menu.Get() : nullptr;
}

void RMenuBar::SetCurrentItem(int index) {
    if (!GetItem(index)) index = -1;
    // Must run before `current` changes, since it closes the menu of the old item. Staying on the
    // same item in menu mode keeps its menu open.
    if (index != current || !menuMode) CloseCurrentMenu();
    if (std::exchange(current, index) != index) {
        Invalidate();
        PostNotify();
    }
    OpenCurrentMenu();
}

void RMenuBar::OpenCurrentMenu() {
    RMenu* menu = GetCurrentMenu();
    // The visibility test keeps each mouse move over the same item from showing its menu again.
    if (!menuMode || !menu || !items[current]->enabled || menu->IsWindowVisible()) return;
    flags.popupOpen = true;
    menu->ShowAt(GetScreenOrigin() + RPoint{GetItemRect(current).left, GetHeight()}, *this);
}

void RMenuBar::CloseCurrentMenu() {
    flags.popupOpen = false;
    if (RMenu* menu = GetCurrentMenu(); menu && menu->IsWindowVisible()) menu->Close();
}

void RMenuBar::OnMenuFinished(RMenu& menu, RModalValue code) {
    // Cleared before `SetCurrentItem`, which would otherwise open the menu again. After a cancel
    // the highlight stays where it was; after a choice it goes.
    menuMode = false;
    const bool chosen = code != kModalCancel;
    if (chosen) OnMenu.Post({this, &menu, menu.GetChosenItem()});
    SetCurrentItem(chosen ? -1 : current);
}

bool RMenuBar::OnSystemEvent(const RSystemEvent& event) {
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
        case RSystemEvent::MouseMove:
            OnMouse(event);
            return true;
        case RSystemEvent::MouseLeave:
            // In menu mode the highlight must outlast the pointer's way from the bar into the
            // popup.
            if (!HasFocus() && !menuMode) SetCurrentItem(-1);
            break;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            // Keys that `OnKey` refuses fall through, so that they too highlight the first item if
            // there is none, and then reach the base class.
            if (OnKey(event)) return true;
            [[fallthrough]];
        case RSystemEvent::FocusIn:
            if (current < 0) SetCurrentItem(0);
            break;
        case RSystemEvent::FocusOut:
            menuMode = false;
            SetCurrentItem(-1);
            break;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}

void RMenuBar::OnMouse(const RSystemEvent& event) {
    const RRect& row = GetFrameRect();
    // Only x counts: y is set to the middle of the row, so the bar's edges above and below a
    // caption belong to it too.
    const int index = ItemAtPoint({ToOwn(event.Position()).x, (row.top + row.bottom) / 2});
    if (event.kind == RSystemEvent::MouseMove) return SetCurrentItem(index);

    Item* item = GetItem(index);
    const bool isCommand = item && !item->menu && item->enabled;
    // A press on a caption with a menu switches the mode: the first opens the menu, the second
    // closes it, because `SetCurrentItem` closes even the same item's menu once the mode is off. A
    // command always ends the mode.
    menuMode = !menuMode && !isCommand;
    if (isCommand) {
        item->OnClick.Post({item});
        OnMenu.Post({this, nullptr, item});
    }
    SetCurrentItem(isCommand ? -1 : index);
}

bool RMenuBar::OnKey(const RSystemEvent& event) {
    if (event.code != RKey::Enter && event.code != RKey::Left && event.code != RKey::Right) return false;
    // The release is swallowed, so a key acts once and the base class sees neither half.
    if (event.kind == RSystemEvent::KeyUp) return true;
    if (event.code == RKey::Enter) {
        menuMode = true;
        OpenCurrentMenu();
    } else {
        // Stops at the ends instead of wrapping: of three items, Right on 2 gives min(3, 2) = 2
        // and Left on 0 gives max(-1, 0) = 0.
        SetCurrentItem(std::max(std::min(current + (event.code == RKey::Left ? -1 : 1), GetCount() - 1), 0));
    }
    return true;
}

RStdCursor RMenuBar::GetCursorAt(RPoint point, const RCursor*& custom) const {
    const Item* item = GetItem(ItemAtPoint(point));
    return item && item->enabled ? RStdCursor::Link : RControl::GetCursorAt(point, custom);
}
