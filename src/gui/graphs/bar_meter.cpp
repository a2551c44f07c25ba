/*
 * Shows levels as lit segments along a dim track. Values become fractions of `track`, then segment
 * numbers, then rectangles, and painting and invalidation share these steps so that they agree on
 * the pixels. A range gives two runs of segments, up to its split and above it, each with its own
 * colour. MoveRange compares the runs before and after a change and invalidates only the
 * difference, while PaintSegments skips what lies outside the clip rectangle.
 */
#include "gui/graphs/bar_meter.h"

#include "gui/controls/button.h"
#include "gui/layout/side_layout.h"
#include "gui/raster/drawer.h"

namespace {
constexpr uint8_t kTrackOpacity = 32;
// These pitches have pictures of their own; all others are gradients.
constexpr int kLinePitch = 2, kRidgePitch = 4;

// An own colour with zero alpha counts as not set, so the index decides.
RColor Resolve(const RBarMeter::Color& color, const RDrawer& drawer) {
    return color.own.alpha != 0 ? color.own : drawer.GetColor(color.index);
}
}  // namespace

// Scales all three parts by the same ratio, which keeps the hue: 200, 100, 0 becomes 136, 68, 0.
// Black has no ratio to keep and turns into a grey of 64. The brightest part ends up between 64
// and 191, so the cast cannot overflow.
RColor ShadeSegmentColor(RColor color) {
    const int brightest = std::max({color.red, color.green, color.blue});
    const int target = brightest < 128 ? brightest + 64 : brightest - 64;
    for (uint8_t* part : {&color.red, &color.green, &color.blue})
        *part = static_cast<uint8_t>(brightest == 0 ? target : *part * target / brightest);
    return color;
}

RBarMeter::RBarMeter(RControl* parent, const RString& name)
    : RControl(parent, name, RControlType::NoBackground) {
    flags.tabStop = false;
}

RButton& RBarMeter::AddText(bool atRight, RStdFont textFont, int length) {
    const auto edge = atRight ? RLayoutSide::Edge::Right : RLayoutSide::Edge::Bottom;
    auto& text = AddLayout<RLayoutSide>(edge).Add<RButton>("text", "");
    text.SetControlType(RControlType::NoBackground);
    text.SetFont(textFont);
    (atRight ? text.minimalClientSize.x : text.minimalClientSize.y) = length;
    text.OnClick.Connect(this, &RBarMeter::ForwardTextClick);
    return text;
}

int RBarMeter::AddRange(const Range& range) {
    // May move the ranges in memory, so a reference from GetRange must not be kept across this
    // call.
    ranges.push_back(range);
    Invalidate();
    return static_cast<int>(ranges.size()) - 1;
}

void RBarMeter::MoveRange(int index, double from, double to) {
    Range& range = ranges[index];
    const auto before = GetSegments(range);
    range.from = from;
    range.to = to;
    const auto after = GetSegments(range);

    for (size_t part = 0; part < after.size(); part++) {
        const Segments a = before[part], b = after[part];
        if (a == b) continue;
        if (a == Segments{} || b == Segments{}) {
            InvalidateRect(GetRectOf(a == Segments{} ? b : a));
            continue;
        }
        // With one end unchanged, only the stretch that the other end crossed is stale: 0 to 10
        // growing to 0 to 14 repaints 10 to 14. When both ends move, the rectangle covers the old
        // and the new run.
        const auto [firstLow, firstHigh] = std::minmax(a.first, b.first);
        const auto [lastLow, lastHigh] = std::minmax(a.last, b.last);
        InvalidateRect(
            GetRectOf({a.first == b.first ? lastLow : firstLow, a.last == b.last ? firstHigh : lastHigh}));
    }
}

RBarMeter::Segments RBarMeter::GetSegments(double from, double to) const {
    const double start = track.FractionOf(from), end = track.FractionOf(to);
    // Written so that it fails for what is no number.
    if (!(from <= to && start <= 1 && end > 1e-50) || GetFrameRect().IsEmpty()) return {};
    // This is the number of the last segment, not how many there are: 101 pixels at a pitch of 2
    // give 50, and half of the track lights 0 to 25.
    const int count = (std::max(GetFrameRect().Width(), GetFrameRect().Height()) - 1) / segmentPitch;
    return {RoundToPixel(count * std::max(start, 0.0)), RoundToPixel(count * std::min(end, 1.0))};
}

/// Up to the split, and above it.
std::array<RBarMeter::Segments, 2> RBarMeter::GetSegments(const Range& range) const {
    if (!range.enabled) return {};
    if (!range.split || !(range.to > *range.split)) return {GetSegments(range.from, range.to), {}};
    // Both runs contain the segment at the split, and the upper one is painted later and wins. A
    // range that starts above the split has an empty lower run, because its start then exceeds its
    // end.
    return {GetSegments(range.from, *range.split), GetSegments(std::max(range.from, *range.split), range.to)};
}

RRect RBarMeter::GetRectOf(Segments segments) const {
    const RRect& bar = GetFrameRect();
    // Both ends are inclusive, and the last pixel of each pitch stays free as a gap: at a pitch of
    // 4, segment 3 covers pixels 12 to 14.
    const int start = segments.first * segmentPitch, end = (segments.last + 1) * segmentPitch - 2;
    if (IsHorizontal()) return {bar.left + start, bar.top, bar.left + end, bar.bottom};
    return {bar.left, bar.bottom - end, bar.right, bar.bottom - start};
}

void RBarMeter::PaintSegments(RDrawer& drawer, Segments segments, RColor color) const {
    const bool horizontal = IsHorizontal();
    const RRect &bar = GetFrameRect(), stale = drawer.GetClipRect();
    const int staleStart = horizontal ? stale.left - bar.left : bar.bottom - stale.bottom;
    const int staleEnd = horizontal ? stale.right - bar.left : bar.bottom - stale.top;
    const int last = std::min(segments.last, staleEnd / segmentPitch);
    const RColor shade = ShadeSegmentColor(color);

    for (int i = std::max(segments.first, staleStart / segmentPitch); i <= last; i++) {
        const RRect rect = GetRectOf({i, i});
        if (segmentPitch == kLinePitch) {
            drawer.FillRectangle(rect, color);
        } else if (segmentPitch == kRidgePitch && !horizontal) {
            for (int y = rect.top; y <= rect.bottom; y++)
                drawer.FillRectangle({rect.left, y, rect.right, y}, y == rect.top + 1 ? color : shade);
        } else {
            drawer.FillRectangleGradient(
                rect, color, shade,
                horizontal ? RGradientDirection::Horizontal : RGradientDirection::Vertical);
        }
    }
}

void RBarMeter::PaintSpan(RDrawer& drawer, double from, double to, RColor color) const {
    PaintSegments(drawer, GetSegments(from, to), color);
}

void RBarMeter::DrawContent(RDrawer& drawer) {
    PaintSpan(drawer, track.minimum, track.maximum, drawer.GetColor(RStdColor::Shape).Faded(kTrackOpacity));
    for (const Range& range : ranges) {
        const auto [below, above] = GetSegments(range);
        PaintSegments(drawer, below, Resolve(range.color, drawer));
        PaintSegments(drawer, above, Resolve(range.colorAbove, drawer));
    }
}
