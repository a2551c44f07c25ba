#include "gui/lists/menu.h"

#include "gui/controls/control_window.h"
#include "gui/controls/scroll_bar.h"
#include "gui/lists/menu_bar.h"
#include "gui/lists/row_support.h"
#include "gui/raster/bitmap.h"
#include "gui/style/style.h"
#include "gui/style/style_drawer.h"
#include "gui/window/window_system.h"
#include "values/identifiers.h"

namespace {
constexpr int kArrowGap = 12;
/// Around the largest caption.
constexpr RPoint kItemPadding{4, 2};

int DivideUp(int count, int divisor) {
    return (count + divisor - 1) / divisor;
}
}  // namespace

RMenu::RMenu(RControl* owner, const RString& name) : RListBox(nullptr, name) {
    selectOnMove = skipsDisabledItems = true;
    GetScrollBar().SetVisible(false);
    InitializeType(RControlType::Menu);
    InitializeWindow(owner, {});
    SetCaptionType(RCaptionType::None);
    SetShowHelp(kCaptionClose);
    flags.closesOnFocusLoss = flags.takesMouseWhileInactive = true;
    flags.moveToScreenCenter = flags.autoSaveState = flags.movable = false;
    OnSelectionChange.Connect(this, &RMenu::OnCurrentItemChanged);
}

RMenu::~RMenu() {
    CloseSubmenu();
    // Or the end of the window would raise `OnClose`, whose handlers ask for a result that is gone.
    if (IsWindowVisible()) Withdraw();
}

RMenuItem& RMenu::AddItem(std::unique_ptr<RMenuItem> item) {
    return static_cast<RMenuItem&>(RListBox::AddItem(std::move(item)));
}

RMenuItem& RMenu::AddItem(RContentDataPtr content, int64_t id) {
    return AddItem(std::make_unique<RMenuItem>(std::move(content), id));
}

RMenuItem& RMenu::AddItem(const RString& text, RMenuIcon icon, int64_t id) {
    return AddItem(std::make_unique<RMenuItem>(text, icon, id));
}

RMenuItem& RMenu::AddItem(const RString& title, const RString& description, RMenuIcon icon, int64_t id) {
    return AddItem(RMenuItem::CreateWithSTML(title, description, icon, id));
}

RMenu& RMenu::AddSubmenu(const RString& text, RMenuIcon icon) {
    RMenuItem& item = AddItem(text, icon, kNothing);
    item.SetSubmenu(std::make_unique<RMenu>());
    return *item.GetSubmenu();
}

void RMenu::AddSeparator() {
    AddItem(RMenuItem::CreateSeparator());
}

void RMenu::LoadItem(const RXmlItem& element) {
    const int icon = kStdIcons.Find(element.GetAttribute("icon"), -1);
    RMenuItem& item =
        AddItem(element.GetAttribute("text"), icon < 0 ? RMenuIcon() : static_cast<RStdIcon>(icon),
                AttributeOr<int64_t>(element, "id", 0));
    if (!element.FindSubItem("item")) return;
    item.SetSubmenu(std::make_unique<RMenu>());
    item.GetSubmenu()->Load(element);
}

/// Rows are as high as the highest item, and what one column cannot hold spreads over several.
void RMenu::ComputeSize(RPoint room) {
    const RStyleDrawer drawer(*this);
    const RBitmap* arrow = drawer.GetIcon(RStdIcon::Right);
    arrowColumn = 0;
    for (int i = 0; i < GetCount(); i++)
        if (GetItem(i)->GetSubmenu()) arrowColumn = kArrowGap + (arrow ? arrow->GetWidth() : 0);
    const int reserved = arrowColumn + (itemChecks ? GetCheckColumnWidth() : 0);

    RPoint largest{1, 1};
    for (const RListItem& item : GetItems()) {
        RPoint caption;
        caption.y =
            item.GetContent()->GetHeightForWidth(drawer, room.x - reserved - kItemPadding.x, &caption.x);
        largest = Max(largest, caption);
    }
    const int width = largest.x + reserved + kItemPadding.x;
    itemHeight = std::max(GetItemHeight(), largest.y + kItemPadding.y);
    itemHeightInPixels = true;

    const int wanted = std::max(columnCount, DivideUp(GetCount(), std::max(room.y / itemHeight, 1)));
    columnCount = std::max(std::min(wanted, room.x / width), 1);
    // Rows that find no room even so are reached by scrolling.
    const int rows = std::min(DivideUp(GetCount(), columnCount), std::max(room.y / itemHeight, 1));
    sizeOfItems = {columnCount * width, rows * itemHeight};
}

void RMenu::PrepareAt(RPoint corner, RControl* owner) {
    CloseSubmenu();
    SetOwner(owner);
    const RRect screen = GetWindowSystem().GetWorkArea(corner);
    ComputeSize({GetStyle().GetInnerSize(*this, false, screen.Width()),
                 GetStyle().GetInnerSize(*this, true, screen.Height())});
    DetectMinimalSize();
    MoveOnScreen(corner);
    result = kNothing;
    chosenItem = nullptr;
    opener = nullptr;
    bar = nullptr;
}

std::optional<int64_t> RMenu::Ask(RControl& asker) {
    const RWeakPtr<RControl> stillThere = &asker;
    if (ShowModal(&asker) != kModalOk || !stillThere) return std::nullopt;
    return result;
}

int RMenu::ShowModal(RControl* owner) {
    const RWeakPtr<RMenu> self = this;
    PrepareAt(GetWindowSystem().GetScreenCursorPos(), owner);
    const int code = RControl::ShowModal(owner);
    // The caller may delete the menu next, and with it what its items have posted.
    if (code == kModalOk) REventProcessor::ProcessQueue();
    return self && code == kModalOk && result != kNothing ? kModalOk : kModalCancel;
}

void RMenu::ShowModeless(RControl* owner) {
    PrepareAt(GetWindowSystem().GetScreenCursorPos(), owner);
    RControl::ShowModeless(owner);
}

void RMenu::ShowAt(RPoint corner, RMenuBar& newBar) {
    PrepareAt(corner, &newBar);
    bar = &newBar;
    Show();
}

RMenu& RMenu::GetTopmost() {
    return opener ? opener->GetTopmost() : *this;
}

void RMenu::OpenSubmenuAt(int index) {
    const RMenuItem* item = GetItem(index);
    if (!item || !IsWindowVisible()) return;
    RMenu* submenu = item->enabled ? item->GetSubmenu() : nullptr;
    if (submenu && submenu == child && submenu->IsWindowVisible()) return;
    CloseSubmenu();
    if (!submenu) return;
    const RPoint corner = GetScreenOrigin() + RPoint{GetWidth(), GetVisibleItemRect(index).top};
    submenu->PrepareAt(corner, this);
    // Pushed back from the edge it would come under the pointer, and take the click that was meant for us.
    const RRect screen = GetWindowSystem().GetWorkArea(corner);
    const int onTheLeft = GetScreenOrigin().x - submenu->GetWidth();
    if (corner.x + submenu->GetWidth() - 1 > screen.right && onTheLeft >= screen.left)
        submenu->MoveOnScreen({onTheLeft, corner.y});
    submenu->opener = this;
    child = submenu;
    submenu->Show();
    ActivateWindow();  // the keys stay here until the mouse or the Right key goes there
}

void RMenu::CloseSubmenu() {
    RMenu* open = child;
    if (!open) return;
    // Links hold until a menu is gone from the screen: the focus comes back along them.
    open->CloseSubmenu();
    open->Close();
    open->opener = nullptr;
    child = nullptr;
}

void RMenu::ActivateCurrentItem() {
    RMenuItem* item = GetItem(GetCurrentIndex());
    if (!item) return;
    if (item->GetSubmenu()) return OpenSubmenuAt(GetCurrentIndex());
    if (!item->enabled) return;
    RMenu& topmost = GetTopmost();
    topmost.chosenItem = item;
    topmost.result = item->id;
    item->OnChosen.Post({item, item});
    if (item->id != kNothing) topmost.OnChoice.Post({&topmost, item->id});
    topmost.EndMenu(kModalOk);
}

void RMenu::Cancel() {
    RMenu& topmost = GetTopmost();
    topmost.result = kNothing;
    topmost.EndMenu(kModalCancel);
}

void RMenu::EndMenu(RModalValue code) {
    const RWeakPtr<RMenu> self = this;
    CloseSubmenu();
    if (bar) return bar->OnMenuFinished(*this, code);
    EndModal(code);
    // Handlers run before a wait returns, and the menu must not cover a dialog that they open.
    if (self && IsWindowVisible() && GetModalResult() != kModalNone) Withdraw();
}

void RMenu::Withdraw() {
    const RWeakPtr<RControl> below = GetOwner();
    HideWindow();
    if (below) below->ActivateWindow();
}

bool RMenu::OnSystemEvent(const RSystemEvent& event) {
    switch (event.kind) {
        case RSystemEvent::WindowFocus:
            if (!event.focusGained) OnFocusLost(RControlWindow::ControlOf(event.otherWindow));
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            return OnMenuKey(event) || RListBox::OnSystemEvent(event);
        case RSystemEvent::MouseMove:
            RListBox::OnSystemEvent(event);
            // Also where the current item stays: on the first one, and on those that are disabled.
            if (GetFrameRect().Contains(event.Position())) OpenSubmenuAt(GetIndexAt(event.Position()));
            return true;
        default:
            return RListBox::OnSystemEvent(event);
    }
}

bool RMenu::OnMenuKey(const RSystemEvent& event) {
    const bool pressed = event.kind == RSystemEvent::KeyDown;
    switch (event.code) {
        case RKey::Enter:
        case RKey::Space:
            if (pressed) ActivateCurrentItem();
            return true;
        case RKey::Escape:
            if (pressed) Cancel();
            return true;
        case RKey::Left:
        case RKey::Right:
            if (pressed) OnSidewaysKey(event);
            return true;
        default:
            return false;
    }
}

void RMenu::OnSidewaysKey(const RSystemEvent& event) {
    const RMenuItem* item = GetItem(GetCurrentIndex());
    if (event.code == RKey::Left && opener) {
        opener->CloseSubmenu();
    } else if (event.code == RKey::Right && item && item->GetSubmenu()) {
        OpenSubmenuAt(GetCurrentIndex());
        if (child) child->ActivateWindow();
    } else if (bar) {
        ForwardEventTo(*bar, event);
    } else if (item) {
        RListBox::OnSystemEvent(event);  // no other key leads into the next column
    }
}

void RMenu::OnFocusLost(const RControl* receiver) {
    if (!flags.closesOnFocusLoss || !IsWindowVisible()) return;
    for (const RMenu* menu = &GetTopmost(); menu; menu = menu->child)
        if (menu == receiver) return;
    Cancel();
}

void RMenu::OnCurrentItemChanged(const ROnNotifyParams&) {
    OpenSubmenuAt(GetCurrentIndex());
}

void RMenu::SelectItemByEvent(const RSystemEvent& event, int index) {
    if (event.kind == RSystemEvent::LeftButtonUp) return ActivateCurrentItem();
    // Keys and the wheel step over separators and disabled items.
    const bool fromAnEnd = event.code == RKey::Home || event.code == RKey::End;
    const int direction = (index > GetCurrentIndex()) != fromAnEnd ? 1 : -1;
    while (skipsDisabledItems && index != GetCurrentIndex() && IsValidIndex(index) &&
           !GetItem(index)->enabled)
        index += direction;
    RListBox::SelectItemByEvent(event, index);
}

void RMenu::PaintItemContent(RDrawer& drawer, const RRect& rect, int index) {
    RRect caption = rect;
    caption.right -= arrowColumn;
    const RBitmap* arrow = GetItem(index)->GetSubmenu() ? drawer.GetIcon(RStdIcon::Right) : nullptr;
    if (arrow)
        drawer.AlignedBitBlt({caption.right + 1, rect.top, rect.right, rect.bottom}, *arrow,
                             arrow->GetRect());
    RListBox::PaintItemContent(drawer, caption, index);
}

RStdCursor RMenu::GetCursorAt(RPoint, const RCursor*&) const {
    return GetCount() > 0 ? RStdCursor::Link : RStdCursor::No;
}
