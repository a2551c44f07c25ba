/*
 * Keeps a page of units inside a range of integers and turns mouse, wheel and key events into
 * moves of that page. The moves end in `SetPosition`, which limits the wish and, when the first
 * unit really changes, repaints and posts the notification if asked to. The pixels of the thumb
 * are derived from the units by `ComputeThumb`, and hit tests compare against its last result. A
 * drag goes the other way, from pixels back to units, and lasts as long as `dragOffset` is not
 * negative.
 */
#include "gui/controls/scroll_bar.h"

#include <cmath>

#include "gui/style/style.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

RScrollBar::RScrollBar(RControl* parent, const RString& name, ROrientation orientation)
    : RControl(parent, name) {
    flags.tabStop = false;
    flags.useParentHelp = true;
    flags.hoverRedraw = true;
    flags.unscrolled = true;
    layoutPlacement = RAlignment::Center;
    SetOrientation(orientation);
}

// The control type is where the orientation is kept: `IsVertical` reads it back from there. The
// ratio lets the bar stretch along its own direction only.
void RScrollBar::SetOrientation(ROrientation orientation) {
    const bool vertical = orientation == ROrientation::Vertical;
    layoutRatio = vertical ? RPoint{0, 100} : RPoint{100, 0};
    InitializeType(vertical ? RControlType::VScrollBar : RControlType::HScrollBar);
    Invalidate();
}

void RScrollBar::SetPosition(int64_t wanted, bool notify) {
    // The last place where a whole page still fits: 100 - 10 + 1 = 91 for the default range, so
    // `End`, which asks for 100, arrives at 91. An empty page at a maximum of INT_MAX would give
    // one more than an int holds, hence the cap. The minimum is applied last and wins if the range
    // is too short.
    const int64_t last = std::min<int64_t>(int64_t{maximum} - pageSize + 1, INT_MAX);
    const int limited = static_cast<int>(std::max<int64_t>(std::min(wanted, last), minimum));
    if (limited == first) return;
    first = limited;
    Invalidate();
    if (notify) PostNotify();
}

// Range and page have to be stored before `SetPosition`, whose limits come from them. That call
// stays silent, so a caller who wants a notification gets a single one, even if the position is
// the same.
void RScrollBar::SetRange(int newMinimum, int newMaximum, int newPosition, int newPageSize, bool notify) {
    minimum = newMinimum;
    maximum = newMaximum;
    // A range whose maximum lies below its minimum has no units; the page then becomes 0 and the
    // bar is disabled below.
    pageSize = static_cast<int>(std::max<int64_t>(std::min<int64_t>(newPageSize, GetUnitCount()), 0));
    SetPosition(newPosition);
    SetEnabled(pageSize < GetUnitCount());
    Invalidate();
    if (notify) PostNotify();
}

void RScrollBar::Reset(bool notify) {
    SetRange(0, 100, 0, 100, notify);
    // Has to follow `SetRange`: 0 to 100 are 101 units, so a page of 100 would leave the bar
    // enabled.
    SetEnabled(false);
}

// Maps units to pixels in proportion. With a length of 234 and arrows of 16 the track is 202; for
// 101 units, a page of 10 and the first unit 50 the thumb runs from 100 to 120 on the track, thus
// from 116 to 136 on the bar. Without units it fills the track.
void RScrollBar::ComputeThumb(int arrowLength, int minimalThumbLength) {
    shortestThumb = minimalThumbLength;
    const double track = std::max(GetLength() - 2 * arrowLength, 0);
    const auto units = static_cast<double>(GetUnitCount());
    double start = 0, end = track;
    if (units > 0) {
        const double before = static_cast<double>(first) - minimum;
        start = std::clamp(before / units, 0.0, 1.0) * track;
        end = std::clamp((before + pageSize) / units, 0.0, 1.0) * track;
    }
    // Both end pixels belong to the thumb, hence the 1. If 31 pixels are required, the thumb from
    // 100 to 120 lacks 10 and grows to 95 to 125. At either end of the track it is shifted inwards
    // instead of being cut.
    if (const double missing = minimalThumbLength - (end - start + 1); missing > 0) {
        const double length = end - start + missing;
        end = std::min(std::max(start - missing / 2, 0.0) + length, track);
        start = std::max(end - length, 0.0);
    }
    thumbStart = static_cast<int>(std::lround(start)) + arrowLength;
    thumbEnd = static_cast<int>(std::lround(end)) + arrowLength;
}

RScrollBar::Part RScrollBar::FindPart(int pixel) const {
    const int arrow = GetStyle().GetScrollBarArrowSize(*this);
    // A drag goes on when the pointer leaves the thumb, so this test precedes those of the pixel.
    if (dragOffset >= 0) return Part::Thumb;
    if (pixel < arrow) return Part::FirstArrow;
    if (pixel > GetLength() - arrow) return Part::LastArrow;
    if (pixel < thumbStart) return Part::TrackBefore;
    return pixel > thumbEnd ? Part::TrackAfter : Part::Thumb;
}

// Beside the thumb every event steps: the press, each move and the release.
void RScrollBar::OnMouse(const RSystemEvent& event) {
    const int arrow = GetStyle().GetScrollBarArrowSize(*this), track = GetLength() - 2 * arrow;
    const int pixel = std::max(std::min(Along(ToOwn(event.Position())), GetLength() - 1), 0);
    ComputeThumb(arrow, shortestThumb);  // it may have moved since it was painted
    switch (FindPart(pixel)) {
        case Part::FirstArrow:
            return LineUp(true);
        case Part::LastArrow:
            return LineDown(true);
        case Part::TrackBefore:
            return PageUp(true);
        case Part::TrackAfter:
            return PageDown(true);
        case Part::Thumb:
            break;
    }
    // The offset keeps the grabbed spot under the pointer. With the numbers at `ComputeThumb`, an
    // offset of 5 and the pointer at 121, the sum is 101 * (121 - 5 - 16) / 202 = 50 units. The
    // product is computed in 64 bits.
    if (event.kind == RSystemEvent::LeftButtonDown)
        dragOffset = pixel - thumbStart;
    else if (event.kind == RSystemEvent::LeftButtonUp)
        dragOffset = -1;
    else if (dragOffset < 0)
        PageDown(true);
    else if (track > 0)
        SetPosition(minimum + GetUnitCount() * (pixel - dragOffset - arrow) / track, true);
}

void RScrollBar::OnWheel(int delta) {
    if (delta == 0) return;
    // A delta smaller than a notch counts as a whole one, with its sign kept, so fine wheels move
    // the bar too.
    const double notches =
        std::copysign(std::max(std::abs(delta / double{RSystemEvent::kWheelNotch}), 1.0), delta);
    const auto units = static_cast<int64_t>(std::floor(lineStep * notches + 0.5));
    MoveBy(IsVertical() ? -units : units, true);
}

void RScrollBar::OnKey(uint32_t key) {
    switch (key) {
        case RKey::PageUp:
            return PageUp(true);
        case RKey::PageDown:
            return PageDown(true);
        case RKey::End:
            return End(true);
        case RKey::Home:
            return Home(true);
        case RKey::Left:
        case RKey::Down:
            return LineDown(true);
        default:
            return LineUp(true);
    }
}

bool RScrollBar::OnSystemEvent(const RSystemEvent& event) {
    switch (event.kind) {
        case RSystemEvent::MouseMove:
            if (!IsLeftPressed()) break;
            [[fallthrough]];
        case RSystemEvent::LeftButtonDown:
        case RSystemEvent::LeftButtonUp:
            OnMouse(event);
            return true;
        case RSystemEvent::MouseWheel:
            OnWheel(event.wheelDelta);
            return true;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            // The release of these keys is swallowed without effect. `OnKey` relies on this range,
            // since its default case takes whatever is left of it.
            if (event.code < RKey::PageUp || event.code > RKey::Down) break;
            if (event.kind == RSystemEvent::KeyDown) OnKey(event.code);
            return true;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}

void RScrollBar::OnCaptureLost() {
    // The release of the button may never arrive here. With the offset left in place, `FindPart`
    // would go on answering `Thumb` for every pixel.
    dragOffset = -1;
    RControl::OnCaptureLost();
}

RStdCursor RScrollBar::GetCursorAt(RPoint point, const RCursor*&) const {
    const Part part = FindPart(Along(point));
    if (part == Part::FirstArrow || part == Part::LastArrow) return RStdCursor::Link;
    return part == Part::Thumb ? RStdCursor::Move : RStdCursor::Arrow;
}

void RScrollBar::Load(const RXmlItem& element) {
    RControl::Load(element);
    SetOrientation(AttributeOr(element, "vertical", true) ? ROrientation::Vertical
                                                          : ROrientation::Horizontal);
    ReadAttribute(element, "mmin", minimum);
    ReadAttribute(element, "mmax", maximum);
    ReadAttribute(element, "pagesize", pageSize);
    ReadAttribute(element, "increase", lineStep);
    ReadAttribute(element, "position", first);
}

bool RScrollBar::StoreState(RXmlItem& state) const {
    RControl::StoreState(state);
    state.SetAttribute("mmin", minimum);
    state.SetAttribute("mmax", maximum);
    state.SetAttribute("pos", first);
    state.SetAttribute("pagesize", pageSize);
    return true;
}

void RScrollBar::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    // Goes through `SetRange`, so stored numbers are limited like others; a missing one falls back
    // to the present value.
    SetRange(AttributeOr(state, "mmin", minimum), AttributeOr(state, "mmax", maximum),
             AttributeOr(state, "pos", first), AttributeOr(state, "pagesize", pageSize));
}
