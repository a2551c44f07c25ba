#include "gui/controls/tab_set.h"

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/xml_loader.h"
#include "gui/lists/menu.h"
#include "gui/raster/bitmap.h"
#include "gui/style/style.h"
#include "gui/style/style_drawer.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr uint8_t kRowOpacity = 30;
constexpr uint8_t kSwitchedOffOpacity = 60;
}  // namespace

/// What a tab has around its content, and how far it lies over its neighbour.
struct RTabSet::Margins {
    int left, right, overlap;
    int Step() const { return left + right - overlap; }
};

RTabSet::RTabSet(RControl* parent, const RString& name, bool fitAllButtons)
    : RControl(parent, name, RControlType::TabSet), fitAllButtons(fitAllButtons) {
    layoutRatio.y = 0;
    const auto addButton = [&](const char* buttonName, RStdIcon icon, RLayoutSide::Edge edge, auto handler) {
        RButton& button = AddLayout<RLayoutSide>(edge).Add<RRepeaterButton>(buttonName, icon);
        button.OnClick.Connect(this, handler);
        button.flags.useParentHelp = true;
        button.flags.tabStop = false;
        button.SetVisible(false);
        return &button;
    };
    downButton = addButton("Down", RStdIcon::Left, RLayoutSide::Edge::Left, &RTabSet::ScrollDown);
    upButton = addButton("Up", RStdIcon::Right, RLayoutSide::Edge::Right, &RTabSet::ScrollUp);
}

RTabSet::~RTabSet() = default;

// --- Tabs and pages ---

RTabSet::Item& RTabSet::AddItem(const RContentDataPtr& content, RControl* page, int width) {
    if (width == 0) width = content->GetSize(RStyleDrawer(*this)).x;
    Item& item = *items.Append(std::make_unique<Item>(Item{content, page, width}));
    if (items.Count() == 1 || IsLaidOut()) Update();
    return item;
}

int RTabSet::GetSelected() const {
    return std::max(std::min(selected.get(), items.Count() - 1), 0);
}

void RTabSet::SetSelected(int index, bool notify) {
    index = std::max(std::min(index, items.Count() - 1), 0);
    const bool changes = index != selected.get();
    if (changes) selected.set(index);
    if (index != shownTab) {  // whoever keeps the index may have changed it already
        WithoutLayout([&] { Update(); });
        GetRoot().Refresh();
    }
    if (changes && notify) PostNotify();
}

void RTabSet::BindSelected(RValueRef<int> place) {
    selected = std::move(place);
    if (selected.IsGuarded())
        Update();
    else
        SetSelected(selected.get());
}

void RTabSet::SetFitAllButtons(bool fit) {
    if (fit == fitAllButtons) return;
    fitAllButtons = fit;
    Update();
}

void RTabSet::Update() {
    if (updating) return;  // showing a page arranges its parent, and with that this row
    updating = true;
    Guarded("RTabSet::Update", [&] {
        shownTab = GetSelected();
        RControl* shown = items.IsEmpty() ? nullptr : items[shownTab]->page.Get();
        for (const Item& item : items)
            if (item.page && item.page != shown) item.page->SetVisible(false);
        if (shown) shown->SetVisible(true);
        // The buttons take their room from the tabs.
        for (RButton* button : {downButton, upButton}) button->SetVisible(!fitAllButtons && !items.IsEmpty());
        ScrollToTab(shownTab);
    });
    updating = false;
}

void RTabSet::Arrange() {
    RControl::Arrange();
    Update();
}

// --- Places ---

RTabSet::Margins RTabSet::GetMargins() const {
    const RStyle& style = GetStyle();
    return {style.GetMetric(RStdMetric::TabSetLeftSize), style.GetMetric(RStdMetric::TabSetRightSize),
            style.GetMetric(RStdMetric::TabSetOverlapSize)};
}

RRect RTabSet::GetTabRect(int index) const {
    RRect rect = GetFrameRect();
    const int count = items.Count();
    if (index < 0 || index >= count) return rect;
    const Margins margins = GetMargins();
    const int step = margins.Step(), around = margins.left + margins.right;

    if (fitAllButtons && equalWidths) {
        const int available = rect.Width() - 1 - (count - 1) * step - around,
                  start = rect.left + step * index;
        rect.left = start + available * index / count;
        rect.right = start + around + available * (index + 1) / count;
        return rect;
    }
    int extra = 0;
    if (fitAllButtons) {
        extra = rect.Width() - count;
        for (const Item& item : items) extra -= item.width + step;
    } else {
        rect.left -= scrolled;
    }
    for (int i = 0; i < index; i++) {
        const int share = extra / (count - i);
        extra -= share;
        rect.left += items[i]->width + share + step;
    }
    rect.right = rect.left + around + items[index]->width + (fitAllButtons ? extra / (count - index) : -1);
    return rect;
}

RRect RTabSet::GetTabContentRect(int index) const {
    const RRect tab = GetTabRect(index);
    const Margins margins = GetMargins();
    return {tab.left + margins.left, tab.top, tab.right - margins.right, tab.bottom};
}

RRect RTabSet::GetSwitchRect(int index) const {
    const RBitmap* icon = GetStyle().GetIcon(RStdIcon::Enable);
    if (!icon || !items[index]->enableFlag) return {};
    const RRect content = GetTabContentRect(index);
    const int left = std::max((content.left + content.right) / 2, content.right - icon->GetWidth());
    return RRect::FromSize({left, content.top}, icon->GetSize());
}

int RTabSet::FindTabAt(RPoint point) const {
    for (int i = 0; i < items.Count(); i++)
        if (GetTabRect(i).Contains(point)) return i;
    return -1;
}

RPoint RTabSet::GetContentSize() const {
    if (items.IsEmpty()) return {};
    const RStyleDrawer drawer(*this);
    int height = 0, widest = 0, sum = 0;
    for (const Item& item : items) height = std::max(height, item.content->GetSize(drawer).y);
    for (const Item& item : items) {
        RPoint needed = item.content->GetSize(drawer);
        if (needed.y < height && item.content->IsWrapping())
            needed.x = std::min(needed.x, item.content->GetWidthForHeight(drawer, height));
        widest = std::max(widest, needed.x);
        sum += needed.x;
    }
    const Margins margins = GetMargins();
    const int count = fitAllButtons ? items.Count() : 1;
    return {(fitAllButtons && !equalWidths ? sum : widest * count) + margins.Step() * count + margins.overlap,
            height};
}

// --- Scrolling ---

void RTabSet::ScrollToTab(int index) {
    const RRect& area = GetFrameRect();
    if (items.Count() < 2) {
        scrolled = 0;
    } else if (!fitAllButtons) {
        scrolled -= std::max(area.right - GetTabRect(items.Count() - 1).right, 0);
        const RRect tab = GetTabRect(index);
        if (tab.left < area.left || tab.right > area.right)
            scrolled += tab.Width() < area.Width() && tab.left >= area.left ? tab.right - area.right
                                                                            : tab.left - area.left;
        scrolled = std::max(scrolled, 0);
    }
    UpdateScrollButtons();
    Invalidate();
}

void RTabSet::UpdateScrollButtons() {
    const RRect& area = GetFrameRect();
    const Margins margins = GetMargins();
    const int last = FindTabAt({area.right - margins.left, area.top});
    downButton->SetEnabled(FindTabAt({area.left + margins.right, area.top}) > 0);
    upButton->SetEnabled(last >= 0 && last < items.Count() - 1);
}

void RTabSet::ScrollDown(const ROnClickParams&) {
    if (scrolled > 0) ScrollToTab(std::max(FindTabAt(GetFrameRect().TopLeft()) - 1, 0));
}

void RTabSet::ScrollUp(const ROnClickParams&) {
    ScrollToTab(std::min(FindTabAt({GetFrameRect().right, GetFrameRect().top}) + 1, items.Count() - 1));
}

// --- Painting ---

void RTabSet::DrawContent(RDrawer& drawer) {
    if (items.IsEmpty()) return;
    if (GetControlType() != RControlType::TabSet)
        drawer.FillRectangle(drawer.GetClipRect(), drawer.GetColor(RStdColor::Shape).Faded(kRowOpacity));
    const RClipScope clip(drawer, GetFrameRect());
    for (int i = 0; i < items.Count(); i++)
        if (i != GetSelected()) DrawTab(drawer, i);
    DrawTab(drawer, GetSelected());  // over its neighbours
}

void RTabSet::DrawTab(RDrawer& drawer, int index) {
    RRect tab = GetTabRect(index);
    tab.top = 0;
    tab.bottom = GetHeight() - 1;
    const RClipScope clip(drawer, tab);
    if (drawer.GetClipRect().IsEmpty()) return;

    const uint8_t state = drawer.GetDrawState();
    drawer.SetDrawState((state & ~kDrawHighlighted) | (index == hoveredTab ? kDrawHighlighted : 0));
    if (GetControlType() == RControlType::TabSet) {
        GetStyle().DrawTabItem(*this, drawer, tab, index == GetSelected());
    } else if (index == GetSelected()) {
        drawer.FillRectangle(tab, drawer.GetColor(RStdColor::Shape));
        flags.paintedOverSelection = true;
    }
    const Item& item = *items[index];
    item.content->Paint(drawer, GetTabContentRect(index));
    if (const RRect place = GetSwitchRect(index); !place.IsEmpty())
        drawer.BitBlt(place, *drawer.GetIcon(RStdIcon::Enable), {},
                      *item.enableFlag ? 255 : kSwitchedOffOpacity);
    flags.paintedOverSelection = false;
    drawer.SetDrawState(state);
}

// --- Input ---

// The shortcuts of the page work while the row has the focus.
bool RTabSet::PreviewEvent(RControl* child, const RSystemEvent& event) {
    if (RControl* page = items.IsEmpty() ? nullptr : items[GetSelected()]->page.Get()) {
        ROnKeyboardShortcut& shortcuts = page->OnKeyboardShortcut;
        if (event.kind == RSystemEvent::KeyDown &&
            shortcuts.Post({this, event.code, event.modifiers, event.x, event.y}))
            return true;
        if (event.kind == RSystemEvent::KeyUp && shortcuts.HasShortcut(event.code, event.modifiers))
            return true;
    }
    return RControl::PreviewEvent(child, event);
}

void RTabSet::OnPress(RPoint point) {
    const int index = FindTabAt(point);
    if (index < 0 || !GetFrameRect().Contains(point)) return;
    if (!GetSwitchRect(index).Contains(point)) return SetSelected(index, true);
    *items[index]->enableFlag = !*items[index]->enableFlag;
    Invalidate();
    OnItemSwitched.Post({this, index});
}

void RTabSet::SetHovered(int index) {
    if (std::exchange(hoveredTab, index) != index) Invalidate();
}

bool RTabSet::OnSystemEvent(const RSystemEvent& event) {
    const RPoint point = ToOwn(event.Position());
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            OnPress(point);
            [[fallthrough]];
        case RSystemEvent::MouseMove:
            SetHovered(FindTabAt(point));
            return true;
        case RSystemEvent::MouseLeave:
            SetHovered(-1);
            break;
        case RSystemEvent::RightButtonDown:
            return true;
        case RSystemEvent::RightButtonUp:
            if (!fitAllButtons) ShowContextMenu();
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            if (event.code != RKey::Left && event.code != RKey::Right) break;
            if (event.kind == RSystemEvent::KeyDown)
                SetSelected(GetSelected() + (event.code == RKey::Left ? -1 : 1), true);
            return true;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}

RStdCursor RTabSet::GetCursorAt(RPoint point, const RCursor*& custom) const {
    return FindTabAt(point) >= 0 ? RStdCursor::Link : RControl::GetCursorAt(point, custom);
}

void RTabSet::ShowContextMenu() {
    contextMenu = std::make_unique<RMenu>(this, "RTabSetContextMenu");
    for (int i = 0; i < items.Count(); i++) contextMenu->AddItem(items[i]->content, i);
    contextMenu->OnChoice.Connect(this, &RTabSet::OnContextMenuItem);
    contextMenu->ShowModeless(this);
}

void RTabSet::OnContextMenuItem(const ROnItemParams<int64_t>& choice) {
    SetSelected(static_cast<int>(choice.item));
    PostNotify();
}

// --- Help, description and state ---

void RTabSet::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(info, "Tab-set",
                 "Tab-set is typically used whereever there is too much to edit, but not enough space to "
                 "fit. It can be also used to switch between possible alternatives.",
                 {"<control>Left mouse button</control> selects a tab.",
                  "<control>Right mouse button</control> shows a menu containing all of the tabs. This can "
                  "be useful when there are too many of them and cannot fit in the control.",
                  "<control>Left and right arrows</control> select neighboring tab.",
                  "Click on one of the buttons on the border to scroll in the control and show currently "
                  "invisible tabs."});
}

void RTabSet::Load(const RXmlItem& element) {
    RControl::Load(element);
    SetFitAllButtons(AttributeOr(element, "fitallbuttons", fitAllButtons));
    for (const RXmlItem* item : RXmlLoader::GetItems(element)) {
        RContentDataPtr content;
        content.Edit().LoadAttributes(*item);
        AddItem(content, nullptr, AttributeOr<int16_t>(*item, "size", 0));
    }
}

bool RTabSet::StoreState(RXmlItem& state) const {
    const bool stored = RControl::StoreState(state);
    if (selected.IsGuarded()) return stored;
    state.SetAttribute("selected", GetSelected());
    return true;
}

void RTabSet::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    if (!selected.IsGuarded()) SetSelected(AttributeOr(state, "selected", GetSelected()));
}
