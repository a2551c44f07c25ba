/*
 * Places axis labels along a strip without overlap, paints them with optional ticks, and supplies
 * positions for grid lines. Labels hold their place as a fraction of the axis from 0 to 1, and the
 * list classes below fill them in rising order for plain numbers, decibels and logarithmic
 * frequencies. Layout turns fractions into pixels and decides which labels fit; Paint draws just
 * the visible ones.
 */
#include "gui/graphs/axis_renderer.h"

#include <climits>
#include <cmath>

#include "gui/raster/drawer.h"

namespace {
constexpr uint8_t kTickOpacity = 128;

// The tolerance is far finer than the spacing of doubles near 1, so there it accepts just the
// exact value. An end label therefore has to be stored as exactly 1 to be treated as one.
bool Equals(double a, double b) {
    return std::abs(a - b) < 1e-50;
}

/// A strip, measured along its axis in the direction in which values grow.
struct Strip {
    const RDrawer& drawer;
    RRect rect;
    bool vertical;
    RGraphRange view;

    // A vertical strip is measured upwards from its bottom, a horizontal one in drawer
    // coordinates. In a strip 200 high, the fraction 0.25 of a full view gives 50, and LineAt
    // turns that into bottom - 50.
    double Along(double value) const {
        const int span = vertical ? rect.bottom - rect.top : rect.right - rect.left;
        return span * view.FractionOf(value) + (vertical ? 0 : rect.left);
    }
    int PlaceOf(const RLabelRecord& label) const { return TruncateToPixel(Along(label.value)); }
    int ExtentOf(const RLabelRecord& label) const {
        const RPoint size = label.text->GetSize(drawer);
        return vertical ? size.y : size.x;
    }
    RAxisLayout::Line LineAt(double value) const {
        return {vertical ? rect.bottom - Along(value) : Along(value), value};
    }
    RAxisLayout::Label Place(const RLabelRecord& label, int first, int extent) const {
        // The last pixel belongs to the label: 10 pixels from 40 end at 49. A vertical strip swaps
        // the two ends, since its distances count upwards.
        const int last = first + extent - 1;
        return {LineAt(label.value), label.text,
                vertical ? RRect{rect.left, rect.bottom - last, rect.right, rect.bottom - first}
                         : RRect{first, rect.top, last, rect.bottom}};
    }
};

RRect TickRect(const RRect& strip, bool vertical, int at, const RAxisSettings& settings) {
    const bool far = settings.side == RAxisSettings::Side::BottomOrRight;
    const int length = settings.tickLength;
    if (vertical) return RRect::FromSize({far ? strip.right - length + 1 : strip.left, at}, {length, 1});
    return RRect::FromSize({at, far ? strip.bottom - length + 1 : strip.top}, {1, length});
}

RString Decibels(int64_t number) {
    return RString::FromInteger(number) + " dB";
}
}  // namespace

// Needs the labels sorted by rising value, as the ends are looked for at the front and back. The
// rest are placed from the highest down, each if it keeps the gap to the label above it and to the
// reserved start label; those that do not fit are hidden.
RAxisLayout RAxisRenderer::Layout(const RDrawer& drawer, const RRect& rect, bool vertical, int gap,
                                  const RGraphRange& view) const {
    RAxisLayout layout;
    if (labels.empty()) return layout;
    layout.extraGrid = extraGrid;
    const Strip strip{drawer, rect, vertical, view};
    int low = 0, high = static_cast<int>(labels.size()) - 1;
    int lowest = INT_MIN, highest = INT_MAX;  // what the labels placed so far leave free

    // The labels at both ends stay inside the axis, and are always shown.
    if (Equals(labels.back().value, 1)) {
        const int place = strip.PlaceOf(labels[high]), extent = strip.ExtentOf(labels[high]);
        layout.visible.push_back(strip.Place(labels[high--], place - extent + 1, extent));
        // With place 200, extent 20 and gap 4 the label covers 181 to 200, and the next may reach
        // up to 176, which leaves 177 to 180 free.
        highest = place - gap - extent;
    }
    std::optional<RAxisLayout::Label> start;
    // A single label is not taken as the start, since it may have been placed as the end already.
    if (labels.size() >= 2 && Equals(labels.front().value, 0)) {
        const int place = strip.PlaceOf(labels[low]), extent = strip.ExtentOf(labels[low]);
        start = strip.Place(labels[low++], place, extent);
        lowest = place + extent + gap;
    }

    std::vector<const RLabelRecord*> hidden;
    for (int i = high; i >= low; i--) {
        const int extent = strip.ExtentOf(labels[i]), first = strip.PlaceOf(labels[i]) - extent / 2;
        if (first < lowest || first + extent - 1 > highest) {
            hidden.push_back(&labels[i]);
            continue;
        }
        layout.visible.push_back(strip.Place(labels[i], first, extent));
        highest = first - gap - 1;
    }
    // The labels were gathered from high to low, so the start comes last and the reversal puts
    // them in rising order.
    if (start) layout.visible.push_back(*start);
    std::ranges::reverse(layout.visible);
    if (!extraGrid) return layout;

    // A label without room for its text still gets a grid line. In a partial view, lines outside
    // it are dropped.
    for (const RLabelRecord* label : hidden)
        if (const double seen = view.FractionOf(label->value);
            view == RGraphRange{} || (seen >= 0 && seen < 1))
            layout.extraLines.push_back(strip.LineAt(label->value));
    // Minor lines come just when no hidden label has given a line, so the grid is not refined
    // where the labels are already too dense. They belong to the labels that were placed.
    if (!layout.extraLines.empty()) return layout;
    for (const RLabelRecord& label : labels)
        if (std::ranges::find(hidden, &label) == hidden.end())
            for (const double value : label.minorValues) layout.extraLines.push_back(strip.LineAt(value));
    return layout;
}

void RAxisRenderer::Paint(RDrawer& drawer, const RRect& strip, bool vertical,
                          const RAxisSettings& settings) const {
    const RColor tickColor = drawer.GetColor(RStdColor::Shape).Faded(kTickOpacity);
    // The loop keeps the temporary layout alive, because visible is a direct member of it.
    for (RAxisLayout::Label& label : Layout(drawer, strip, vertical, settings.gap).visible) {
        if (settings.ticks)
            drawer.FillRectangle(TickRect(strip, vertical, TruncateToPixel(label.pixel), settings),
                                 tickColor);
        if (vertical && settings.side == RAxisSettings::Side::BottomOrRight)
            label.text.Edit().alignment = RAlignment::Right;
        label.text->Paint(drawer, label.rect);
    }
}

RLabelRecord& RAxisRendererList::AddLabel(const RString& text, double value) {
    return labels.emplace_back(RLabelRecord{text, value, {}});
}

void RAxisRendererList::SetNumbers(int first, int last, int step, const char* unit) {
    Clear();
    const RGraphRange range{static_cast<double>(first), static_cast<double>(last)};
    // The 64-bit counter cannot overflow when a step passes the largest int, and a step of 0 or
    // less adds nothing instead of looping forever. From 0 to 10 by 5, the places are 0, 0.5 and
    // 1.
    for (int64_t number = first; step > 0 && number <= last; number += step)
        AddLabel(RString::FromInteger(number) + unit, range.FractionOf(static_cast<double>(number)));
}

RAxisRendererVolumedB::RAxisRendererVolumedB(int maximumDecibels) {
    constexpr int kLowest = -120, kStep = 6;
    extraGrid = true;
    AddLabel("silence", 0);
    // The place is the square root of the amplitude ratio, which gives quiet levels more room: the
    // maximum lies at 1, 40 dB below it at 0.1 and 80 dB below it at 0.01.
    for (int level = kLowest; level <= maximumDecibels; level += kStep)
        AddLabel(Decibels(level), std::pow(10.0, (level - maximumDecibels) / 40.0));
}

// An unusable step or an infinite range leaves the list empty.
void RAxisRendererVolumedBValues::SetRange(double minimum, double maximum, int step, bool withUnit) {
    Clear();
    if (step < 1 || !std::isfinite(maximum - minimum)) return;
    int first = RoundToPixel(minimum);
    const int last = RoundToPixel(maximum);
    // Division cuts towards zero: -50 with a step of 12 becomes -48, and the labels then run -36,
    // -24, -12, 0.
    if (first < 0 && last >= 0) first = first / step * step;  // so that 0 gets a label
    for (int64_t level = first; level <= last; level += step)
        AddLabel(withUnit ? Decibels(level) : RString::FromInteger(level),
                 level == last ? 1 : RGraphRange{minimum, maximum}.FractionOf(static_cast<double>(level)));
}

// The range holds base-10 logarithms of hertz, so 100 Hz is 2 and 1000 Hz is 3.
RAxisRendererFrequencyLog::RAxisRendererFrequencyLog(const RGraphRange& range) {
    // Minor lines follow at multiples of `step`, up to the next point.
    constexpr struct {
        const char* text;
        int hertz, step, lines;
    } kPoints[] = {{"20", 20, 10, 2},    {"50", 50, 10, 4},   {"100", 100, 0, 0},    {"200", 200, 100, 2},
                   {"500", 500, 100, 4}, {"1k", 1000, 0, 0},  {"2k", 2000, 1000, 2}, {"5k", 5000, 1000, 4},
                   {"10k", 10000, 0, 0}, {"20k", 20000, 0, 0}};
    extraGrid = true;
    for (const auto& point : kPoints) {
        const double place = std::log10(point.hertz);
        // Leaving out a point leaves out its minor lines as well.
        if (place < range.minimum || place > range.maximum) continue;
        RLabelRecord& label = AddLabel(point.text, range.FractionOf(place));
        // The point at 200 Hz has two lines, at 300 and 400, and the next point at 500 carries on.
        // Points with no lines skip this loop.
        for (int line = 1; line <= point.lines; line++)
            label.minorValues.push_back(range.FractionOf(std::log10(point.hertz + line * point.step)));
    }
}
