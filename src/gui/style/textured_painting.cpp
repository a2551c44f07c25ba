/*
 * Turns the state and value of a control into pictures on a drawer. DrawFrame picks the routine by
 * control type: boxes with a caption go through DrawCaptionedElement, tracks through DrawTrack and
 * dials through DrawPointer, while simple types draw one element. The other public drawing methods
 * paint single parts, such as selections, tree lines and tabs, and take their state from the
 * drawer instead of the control. Painting runs from back to front, so the order of calls decides
 * what covers what. Rectangles include their right and bottom edges.
 */
#include <cmath>
#include <numbers>

#include "gui/controls/check_box.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/value_control.h"
#include "gui/raster/drawer.h"
#include "gui/style/caption_bar.h"
#include "gui/style/textured_elements.h"
#include "gui/style/textured_style.h"

namespace {
using Range = RControlValue::Range;

/// Where the control's value stands, from 0 to 1. A description may give any control any type.
Range GetShownRange(const RControl& control) {
    Range range{0, 0};
    if (const auto* value = dynamic_cast<const RControlValue*>(&control)) range = value->GetShownRange();
    // A progress bar sets only the upper end; without a value of its own the range starts at 0.
    if (const auto* bar = dynamic_cast<const RProgressBar*>(&control))
        range.high = bar->GetNormalizedPosition();
    // Each end is limited by itself: {-0.2, 1.3} becomes {0, 1}. A result that is not a number
    // fails the comparison and becomes 0, so the casts to int further on get a finite value.
    for (double* end : {&range.low, &range.high}) *end = *end > 0 ? std::min(*end, 1.0) : 0;
    return range;
}

// One resizable direction is enough for the grip. In a window of 200 by 100 the triangle has its
// corners at (193, 97), (197, 97) and (197, 93).
void DrawSizeGrip(const RControl& window, RDrawer& drawer) {
    if (!window.flags.resizableX && !window.flags.resizableY) return;
    const RPoint corner = window.GetCurrentSize() - RPoint{3, 3};
    const RPoint grip[] = {corner - RPoint{4, 0}, corner, corner - RPoint{0, 4}};
    drawer.FillPolygon(grip, drawer.GetColor(RStdColor::Shape).Faded(180));
}

// A control of this type that is no RCheckBox gets the check box background and no mark.
void DrawCheckBox(const RTexturedElements& elements, const RControl& control, RDrawer& drawer,
                  uint8_t state) {
    const auto* box = dynamic_cast<const RCheckBox*>(&control);
    const auto& group = box && box->IsRadioButton() ? elements.radioButton : elements.checkBox;
    RRect rect = control.GetOwnRect();
    group.image.Draw(drawer, rect, state);
    if (!box) return;
    // From here on the rectangle covers only the place of the mark at the left end. A picture of
    // the box's own replaces the mark in any check state and brings its own alpha.
    rect.right = drawer.GetMetric(RStdMetric::CheckBoxIconSize);
    if (const RCheckBox::Image& own = box->GetOwnImage(); own.bitmap)
        drawer.AlignedBitBlt(rect, *own.bitmap, own.bitmap->GetRect(), RImageFlags::Center, own.alpha);
    else
        group.marks[box->GetCheck()].DrawAligned(drawer, rect, state);
}

/// The selector is as long as the track, and shows only within the range.
void DrawTrack(const RTexturedStyleTrackerElements& group, RDrawer& drawer, const RRect& track, Range range,
               uint8_t state) {
    // The last usable column is counted, not the width. A track 101 wide with a border of 5 has a
    // length of 90, so the range 0 to 0.5 gives first = 5 and last = 50. An empty range still
    // leaves one column of the selector. Both numbers count from x = 0, where the track has to
    // begin.
    const int length = track.Width() - 1 - 2 * group.borderSize;
    const int first = static_cast<int>(length * range.low) + group.borderSize;
    const int last = static_cast<int>(length * range.high) + group.borderSize;
    // The element is drawn over the whole track and only clipped to the part, so its picture does
    // not shrink or slide when the value changes.
    const auto drawBetween = [&](const RTexturedStyleElement& element, int left, int right) {
        const RClipScope clip(drawer, {left, track.top, right, track.bottom});
        if (left <= right) element.Draw(drawer, track, state);
    };
    // Without the overlay the image is left out under the selector, so a translucent selector does
    // not blend with it.
    if (group.selectorOverlay) {
        group.image.Draw(drawer, track, state);
    } else {
        drawBetween(group.image, track.left, first - 1);
        drawBetween(group.image, last + 1, track.right);
    }
    drawBetween(group.selector, first, last);
}

/// The selector moves round the centre, from the lower left over the top.
void DrawPointer(const RTexturedStyleDialElements& group, RDrawer& drawer, RPoint center, RPoint radius,
                 double position, uint8_t state) {
    using std::numbers::pi;
    // The angle is measured from the left, clockwise on the screen. With a base angle of 45
    // degrees, position 0 gives -45 (lower left), 0.5 gives 90 (top) and 1 gives 225 (lower
    // right).
    const double angle = (2 * pi - 2 * group.baseAngle) * position + group.baseAngle - pi / 2;
    const auto along = [&](int length, double share) {
        // The edge of the dial is cut to whole pixels before the ratio applies. For a radius of 20
        // at -45 degrees x is -14.14, cut to -14, and a ratio of 0.5 makes it -7.
        const double distance = std::trunc(length * -share) * group.selectorRatio;
        // Casting a double that does not fit into an int is undefined, so the distance is limited
        // first.
        return static_cast<int>(std::clamp<double>(distance, INT16_MIN, INT16_MAX));
    };
    const RPoint size = group.selector.GetPictureSize();
    const RPoint place = center + RPoint{along(radius.x, std::cos(angle)), along(radius.y, std::sin(angle))};
    group.selector.Draw(drawer, RRect::FromSize(place - RPoint{size.x / 2, size.y / 2}, size), state);
}

/// The dial is as large as it can be above the value.
void DrawRotator(const RTexturedStyleDialElements& group, const RControl& control, RDrawer& drawer,
                 uint8_t state) {
    // The height of the value button is only kept free here; the button itself is not painted.
    const RPoint room{control.GetWidth(), control.GetHeight() - group.valueButton.GetNormal().paint.size.y};
    const RPoint picture = group.image.GetPictureSize();
    // These tests keep the divisions below away from zero, both by the room and by `shrink`.
    if (picture.x < 1 || room.x < 1 || room.y < 1) return;
    // The tighter direction decides for both, which keeps the proportions. A picture of 64 by 64
    // in a room of 32 by 48 gives max(2, 1.33) = 2 and so a radius of 16. A result below 1
    // enlarges the picture.
    const double shrink = std::max(1.0 * picture.x / room.x, 1.0 * picture.y / room.y);
    const RPoint center{room.x / 2, room.y / 2};
    const RPoint radius{static_cast<int>(picture.x / shrink) / 2, static_cast<int>(picture.y / shrink) / 2};
    group.image.Draw(drawer, RRect::FromSize(center, {1, 1}).Grown(radius.x, radius.y), state);
    DrawPointer(group, drawer, center, radius, GetShownRange(control).high, state);
}

/// The dial keeps its shape in a knob of any height.
void DrawKnob(const RTexturedStyleDialElements& group, const RControl& control, RDrawer& drawer,
              uint8_t state) {
    // The dial stands at the left edge in its natural size, centred in height: a dial of 20 by 20
    // in a knob 30 high begins at (0, 5). The value button covers the whole control and is painted
    // before the pointer, which therefore stays on top.
    const RPoint dial = group.image.GetPictureSize();
    const RPoint center{dial.x / 2, control.GetHeight() / 2}, radius{dial.x / 2, dial.y / 2};
    group.image.Draw(drawer, RRect::FromSize(center - radius, dial), state);
    group.valueButton.Draw(drawer, control.GetOwnRect(), state);
    DrawPointer(group, drawer, center, radius, GetShownRange(control).high, state);
}

void DrawScrollBar(const RTexturedStyleScrollBarElements& group, RControl& control, RDrawer& drawer,
                   uint8_t state) {
    RRect rect = control.GetOwnRect();
    group.image.Draw(drawer, rect, state);
    auto* bar = dynamic_cast<RScrollBar*>(&control);
    if (!bar) return;
    // The thumb has to be computed before its ends are read. This stores the result in the bar,
    // which is why the control is not const. The locator then changes only along the bar and keeps
    // the full extent across it.
    bar->ComputeThumb(group.arrowSize, group.locator.GetNormal().paint.size.y);
    (bar->IsVertical() ? rect.top : rect.left) = bar->GetThumbStart();
    (bar->IsVertical() ? rect.bottom : rect.right) = bar->GetThumbEnd();
    group.locator.Draw(drawer, rect, state);
}

void DrawItem(const RTexturedStyleItemElements& group, RDrawer& drawer, const RRect& rect, bool selected) {
    (selected ? group.selectedItem : group.item).Draw(drawer, rect, drawer.GetDrawState());
}

// The bit is forced either way, so what the state held in that place before does not matter.
uint8_t WithBit(uint8_t state, RDrawState bit, bool set) {
    return set ? state | bit : state & ~bit;
}
}  // namespace

// The picture keeps its own height and the clip does the cutting: of a picture 24 high in a bar 20
// high the last 4 rows are lost.
void RTexturedStyleCaption::DrawBar(RDrawer& drawer, const RRect& bar, uint8_t state) const {
    const RClipScope clip(drawer, bar);
    const RTexturedStyleImage& image = ChooseImage(state);
    image.Draw(drawer, RRect::FromSize(bar.TopLeft(), {bar.Width(), image.paint.size.y}), ChooseAlpha(state));
}

// Only the alpha depends on the state; the colour itself stays.
RColor RTexturedStyle::InState(RColor color, uint8_t state) const {
    color.alpha = GetTables().GetStateAlpha(color.alpha, state);
    return color;
}

// The main element is used without a null test, so call this only for types that have one.
void RTexturedStyle::DrawCaptionedElement(const RControl& control, RDrawer& drawer) const {
    const RTexturedStyleElement& background = *elements->FindMainElement(control.GetControlType());
    const uint8_t state = control.GetDrawState();
    RRect rect = control.GetOwnRect();
    const RTexturedStyleCaption* caption = GetCaptionRecord(control);
    if (!caption) return background.Draw(drawer, rect, state);

    const RRect barRect = RRect::FromSize({}, {rect.Width(), caption->imageHeight});
    // With an image height of 20 the bar fills rows 0 to 19 and the background starts at row 20.
    // Otherwise the background also lies behind the bar and shows through its translucent parts.
    if (caption->backgroundUnderCaption) rect.top = caption->imageHeight;
    background.Draw(drawer, rect, state);
    caption->DrawBar(drawer, barRect, state);
    if (const RCaptionBar* bar = RCaptionBar::Of(control))
        bar->DrawCaptionText(drawer, *caption, InState(caption->textColor, state));
}

void RTexturedStyle::DrawFrame(RControl& control, RDrawer& drawer) {
    using enum RControlType;
    const RControlType type = control.GetControlType();
    const uint8_t state = control.GetDrawState();
    RRect rect = control.GetOwnRect();
    switch (type) {
        case Empty:
        case NoBackground:
        case Static:
            return;
        case Window:
            DrawCaptionedElement(control, drawer);
            return DrawSizeGrip(control, drawer);
        case Panel:
        case Control:
        case ListBox:
        case TreeControl:
        case Edit:
        case Switcher:
        case Menu:
            return DrawCaptionedElement(control, drawer);
        case Button:
        case CaptionButton:
        case TabSet:
        case MenuBar:
            return elements->FindMainElement(type)->Draw(drawer, rect, state);
        case CheckBox:
            return DrawCheckBox(*elements, control, drawer, state);
        case Tracker:
            // A rectangle that is not empty also proves that `valueButton` is set. In a tracker
            // 200 wide with a button of 40 the button is painted from 159 and the track ends at
            // 158, which gives it the width of 159 that GetTrackerValueAt reckons with.
            if (RRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) {
                button.left--;
                elements->tracker.valueButton->Draw(drawer, button, state);
                rect.right = button.left - 1;
            }
            return DrawTrack(elements->tracker, drawer, rect, GetShownRange(control), state);
        case ProgressBar:
            return DrawTrack(elements->progressBar, drawer, rect, GetShownRange(control), state);
        case Rotator:
            return DrawRotator(elements->rotator, control, drawer, state);
        case Knob:
            return DrawKnob(elements->knob, control, drawer, state);
        case HScrollBar:
            return DrawScrollBar(elements->hScrollBar, control, drawer, state);
        case VScrollBar:
            return DrawScrollBar(elements->vScrollBar, control, drawer, state);
    }
}

void RTexturedStyle::DrawCheckIcon(const RControl&, RDrawer& drawer, RCheckState check, const RRect& rect) {
    const RBitmap& icon = elements->checkIcons[check];
    drawer.StretchBlt(rect, icon, icon.GetRect(),
                      GetTables().GetStateAlpha(elements->checkIconAlpha, drawer.GetDrawState()));
}

void RTexturedStyle::DrawItemSelection(const RControl& control, RDrawer& drawer, const RRect& rect,
                                       bool enabled, bool selected, bool current) {
    const auto& group =
        control.GetControlType() == RControlType::Menu ? elements->menuSelection : elements->listSelection;
    // A disabled item loses the enabled bit, but an enabled one does not gain it: it still looks
    // disabled when the drawer's state says so.
    const uint8_t state =
        enabled ? drawer.GetDrawState() : WithBit(drawer.GetDrawState(), kDrawEnabled, false);
    // An item can be both selected and current; the selector is then painted over the selection.
    if (selected) group.selectedItem.Draw(drawer, rect, state);
    if (current) group.selector.Draw(drawer, rect, state);
}

void RTexturedStyle::DrawTreeExpander(const RControl&, RDrawer& drawer, const RRect& rect, RPoint center,
                                      bool expanded) {
    const RColor line = InState(elements->treeLineColor, drawer.GetDrawState());
    const RPoint middle{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    // The circle follows the rectangle, but the cross follows `center`, which may lie elsewhere.
    // The horizontal stroke is always there, and the vertical one turns the minus into a plus
    // while the node is collapsed.
    const int radius = rect.Width() / 2 - 2, offset = elements->parentCrossOffset;
    drawer.FillCircle(middle, radius, InState(elements->treeFillColor, drawer.GetDrawState()));
    drawer.Circle(middle, radius, line);
    drawer.FillRectangle({rect.left + offset, center.y, rect.right - offset - 1, center.y}, line);
    if (!expanded)
        drawer.FillRectangle({center.x, rect.top + offset, center.x, rect.bottom - offset - 1}, line);
}

void RTexturedStyle::DrawTreeLines(const RControl&, RDrawer& drawer, RPoint from, RPoint to) {
    const RColor strong = InState(elements->treeLineColor, drawer.GetDrawState());
    RColor faint = strong;
    // Rounding up keeps the faint dots visible as long as the strong ones are: 160 gives 80, and 1
    // stays 1.
    faint.alpha = static_cast<uint8_t>((strong.alpha + 1) / 2);
    // The dots go by their places, so that the pieces of neighbouring rows make one even line.
    const RPoint way = to - from;
    // At least one step, since `from` and `to` may be the same point and the loop divides by this
    // number.
    const int steps = std::max({std::abs(way.x), std::abs(way.y), 1});
    for (int step = 0; step <= steps; step++) {
        const RPoint dot = from + RPoint{way.x * step / steps, way.y * step / steps};
        // Odd negative sums leave -1, not 1, so the comparison with 0 keeps the pattern regular
        // there too.
        drawer.FillRectangle(RRect::FromSize(dot, {1, 1}), (dot.x + dot.y) % 2 == 0 ? strong : faint);
    }
}

void RTexturedStyle::DrawTabItem(const RControl&, RDrawer& drawer, const RRect& rect, bool selected) {
    DrawItem(elements->tabSet, drawer, rect, selected);
}

void RTexturedStyle::DrawMenuBarItem(const RControl&, RDrawer& drawer, const RRect& rect, bool selected) {
    DrawItem(elements->menuBar, drawer, rect, selected);
}

void RTexturedStyle::DrawSplitter(const RControl&, RDrawer& drawer, const RRect& rect, bool vertical,
                                  bool pressed) {
    (vertical ? elements->vSplitter : elements->hSplitter)
        .Draw(drawer, rect, WithBit(drawer.GetDrawState(), kDrawClicked, pressed));
}
