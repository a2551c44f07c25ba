/*
 * Shows a container through a view that may be smaller and shifts it by two scroll bars. `Arrange`
 * compares the container's minimal size with the view, sets the range of each visible bar and
 * places the container at the negated position of that bar. A bar that moves notifies `OnScroll`,
 * which asks for a refresh. The viewer puts one text or picture into such a container and can work
 * out a size for it from the screen.
 */
#include "gui/controls/scroller.h"

#include <cmath>

#include "gui/controls/panel.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/static.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/corner_layout.h"
#include "gui/style/style.h"
#include "gui/style/style_drawer.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr int kScrollStep = 16;
constexpr int kViewerMargin = 10;
constexpr int kNarrowestText = 200;

/// Sets the bar for a view onto something that needs `least`, and gives that its place and length.
void Scroll(RScrollBar& bar, int view, int least, int& position, int& length) {
    // Without a visible bar the container gets just the length of the view, and its position is
    // left alone.
    length = view;
    if (!bar.IsVisible()) return;
    if (least > view) {
        length = least;
        bar.SetRange(0, least, bar.GetPosition(), view);
    } else {
        bar.Reset();
    }
    // Read only after the bar was set, because `SetRange` may have pulled the position back for a
    // larger view and `Reset` returns it to 0. A need of 500 in a view of 200 at position 120
    // gives the length 500 and the place -120.
    position = -bar.GetPosition();
}

/// A length that the style scales to at least these pixels.
RPoint Unscale(const RStyle& style, RPoint pixels) {
    // The scale is found by measuring a known length, and the division rounds up. If 1000 becomes
    // 1500, then 100 pixels yield 101499 / 1500 = 67, which scales to 100.5; rounding down would
    // give 66 and fall short.
    constexpr int kPrecision = 1000;
    const RPoint scaled = style.Scale({kPrecision, kPrecision});
    return {(pixels.x * kPrecision + scaled.x - 1) / scaled.x,
            (pixels.y * kPrecision + scaled.y - 1) / scaled.y};
}
}  // namespace

RScroller::RScroller(RControl* parent, const RString& name, uint8_t bars, RControlType type)
    : RControl(parent, name, type) {
    flags.tabStop = false;
    flags.transparentToCursor = true;
    flags.growsToFitFreeChildren = false;

    auto& frame = AddLayout<RLayoutCorner>();
    frame.space = GetStyle().GetMetric(RStdMetric::ScrollerLayoutSpace);
    const auto addBar = [&](const char* barName, ROrientation orientation, RLayoutCorner::Target edge,
                            Bars bit) {
        auto& bar = Add<RScrollBar>(barName, orientation);
        bar.OnNotify.Connect(this, &RScroller::OnScroll);
        bar.lineStep = kScrollStep;
        // Both bars exist in any case and are merely hidden, so the pointers can be used without a
        // check and `Load` can show a bar later.
        bar.SetVisible(bars & bit);
        frame.Insert(bar, edge);
        return &bar;
    };
    horizontalBar =
        addBar("hscrollbar", ROrientation::Horizontal, RLayoutCorner::Target::Bottom, kHorizontalBar);
    verticalBar = addBar("vscrollbar", ROrientation::Vertical, RLayoutCorner::Target::Right, kVerticalBar);
    container = &Add<RContainer>("container");
}

void RScroller::Update() {
    // Comes before the refresh, since `Arrange` and `GetContentSize` read the size that is
    // measured here.
    container->DetectMinimalSize();
    Refresh();
}

void RScroller::Arrange() {
    RControl::Arrange();
    if (!horizontalBar->IsVisible() && !verticalBar->IsVisible()) return;
    const RPoint view = GetContentRect().Size(), least = container->minimalSize;
    Scroll(*horizontalBar, view.x, least.x, container->position.x, container->size.x);
    Scroll(*verticalBar, view.y, least.y, container->position.y, container->size.y);
}

// A direction with a bar asks for nothing, as the bar makes up for a lack of room; the other one
// needs the container's full size.
RPoint RScroller::GetContentSize() const {
    return {horizontalBar->IsVisible() ? 0 : container->minimalSize.x,
            verticalBar->IsVisible() ? 0 : container->minimalSize.y};
}

bool RScroller::OnSystemEvent(const RSystemEvent& event) {
    // The vertical bar reports every wheel event as handled, so none of them reaches the base
    // class from here.
    return event.kind == RSystemEvent::MouseWheel ? verticalBar->OnSystemEvent(event)
                                                  : RControl::OnSystemEvent(event);
}

void RScroller::Load(const RXmlItem& element) {
    RControl::Load(element);
    for (RScrollBar* bar : {horizontalBar, verticalBar})
        bar->SetVisible(AttributeOr(element, bar->GetName(), bar->IsVisible()));
}

RViewer::RViewer(RControl* parent, const RString& name, const RContentDataPtr& content, bool autoSize)
    : RScroller(parent, name, kVerticalBar, RControlType::Panel) {
    AddLayout<RLayoutOccupyBorder>(kViewerMargin, kViewerMargin, kViewerMargin, kViewerMargin);
    auto& text = GetContainer().AddClient<RStaticMultiLine>("static");
    text.SetContent(content);
    text.flags.plastic = true;
    text.minimalClientSize.x = kNarrowestText;
    // Replaces the width set above. The size is found in pixels, while the fields take lengths
    // that the style has yet to scale.
    if (autoSize) minimalClientSize = text.minimalClientSize = Unscale(GetStyle(), FindPleasantSize(content));
}

RPoint RViewer::FindPleasantSize(const RContentDataPtr& content) const {
    const RStyleDrawer drawer(*this);
    const RRect screen = GetMonitorWorkArea();
    // At least 1, because the height is a divisor below.
    const RPoint most = Max({screen.Width() / 2, screen.Height() / 2}, {1, 1});
    RPoint needed = content->GetSize(drawer);
    if (needed.x > most.x) needed = {most.x, content->GetHeightForWidth(drawer, most.x)};
    // Already as wide as allowed and still too high: it takes the largest size, and the rest has
    // to be scrolled.
    if (needed.y > most.y && needed.x == most.x) return most;
    // Keeps the area but gives it the shape of the screen. If at most 960 by 540 are allowed, a
    // line of 900 by 100 covers 90000 pixels, and the root of 90000 * 960 / 540 makes the width
    // 400. A quarter of the largest width is the least.
    const double area = static_cast<double>(needed.x) * needed.y;
    const int width = std::max(most.x / 4, static_cast<int>(std::sqrt(area * most.x / most.y)));
    // Many short lines are no lower for being given more width.
    return Min({width, content->GetHeightForWidth(drawer, std::min(width, most.x))}, most);
}
