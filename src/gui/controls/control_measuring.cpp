/*
 * Works out how large controls must be, from the children upwards. `ComputeNeededSize` adds the
 * strips the layouts take to the room for the client control, free children and content, and the
 * style turns the sum into an outer size. `AdaptSize` and `DetectMinimalSize` apply the result
 * through `Resize`. Plastic controls, whose height depends on their width, are fitted by trying
 * shapes.
 */
#include <cmath>

#include "core/string_format.h"
#include "gui/controls/control.h"
#include "gui/layout/layout.h"
#include "gui/style/style.h"

namespace {
/// Of the two ways to fit a plastic control, the one that enlarges the room less.
RPoint FitPlastic(const RControl& client, RPoint room) {
    const RPoint least = Max(room, client.minimalSize);
    const RPoint byHeight{std::max(room.x, client.ComputePlasticExtent(true, least.y)), least.y};
    const RPoint byWidth{least.x, std::max(room.y, client.ComputePlasticExtent(false, least.x))};
    // The sum of both sides decides. For a room of 100 by 50, 180 by 50 makes 230 and 100 by 90
    // makes 190, so the second wins. A tie goes to the fit by width.
    return byHeight.x + byHeight.y < byWidth.x + byWidth.y ? byHeight : byWidth;
}
}  // namespace

uint8_t RControl::GetResizableDirections() const {
    // A client control passes on what its own layouts can stretch; a hidden one adds nothing.
    uint8_t directions =
        clientControl && clientControl->visible ? clientControl->GetResizableDirections() : 0;
    for (const auto& layout : layouts) directions |= layout->GetStretchFlags();
    return directions;
}

// Given a height, the first argument is true and the result is a width; with false it is the other
// way round. A control that uses `plastic` or `plasticAdaptSize` needs its own version, as this
// one throws.
int RControl::ComputePlasticSize(bool, int) const {
    throw RException(RStringFormat("Service \"{0}\" is not implemented.") << "compute plastic control size");
}

int RControl::ComputePlasticExtent(bool vertical, int extent) const {
    const RStyle& look = GetStyle();
    // The extent is reduced to the inside in one direction, and the answer enlarged to the outside
    // in the other, hence `!vertical`.
    return look.GetOuterSize(*this, !vertical,
                             ComputePlasticSize(vertical, look.GetInnerSize(*this, vertical, extent)));
}

/// For the children at their smallest (`minimal`), or as they are.
RPoint RControl::ComputeNeededSize(bool minimal) {
    const RStyle& look = GetStyle();
    RLayoutNeeds needs;
    if (!minimal || flags.layoutsDecideMinimalSize)
        for (const auto& layout : layouts)
            layout->ComputeSize(needs, minimal ? RLayout::MinimalSizeComputer : RLayout::CurrentSizeComputer);
    RPoint rest = Max(needs.rest, look.Scale(minimalClientSize));

    bool occupied = clientControl && clientControl->visible;
    if (occupied) {
        const RControl& client = *clientControl;
        rest = client.flags.plastic ? FitPlastic(client, rest)
                                    : Max(rest, minimal ? client.minimalSize : client.GetCurrentSize());
        // Added twice for the border on both sides.
        rest = rest + client.layoutBorder + client.layoutBorder;
    }
    for (const RControl& child : children) {
        if (!flags.growsToFitFreeChildren || !child.visible || child.layoutManaged || child.flags.overlay)
            continue;
        rest = Max(rest, child.position + child.GetCurrentSize());
        occupied = true;
    }
    // With nothing in the middle, the gaps around it are not needed. Strips of width 60 with gaps
    // of 4 on either side shrink to 52.
    if (!occupied)
        needs.strips = needs.strips - RPoint{needs.gapLeft + needs.gapRight, needs.gapTop + needs.gapBottom};

    rest = flags.plasticAdaptSize ? AdaptPlasticSize(rest)
                                  : Max(rest, minimal ? GetContentSize() : GetMinimalContentSize());
    return look.GetSizeForClientSize(*this, Max(needs.strips + rest, look.GetMinimalClientSize(*this)), true);
}

void RControl::AdaptSize() {
    const RPoint needed = ComputeNeededSize(false);
    // Grows the control where needed and does not shrink it.
    Resize(Max(size, needed));
    minimalSize = needed;
}

void RControl::AdaptSizeRecursive() {
    // Children come first because the parent's need is measured from their sizes.
    for (int i = 0; i < children.Count(); i++) children[i]->AdaptSizeRecursive();
    if (flags.adaptSize) AdaptSize();
}

RPoint RControl::AdaptPlasticSize(RPoint least) {
    const auto atWidth = [&](int width) {
        const int height = ComputePlasticSize(false, width);
        // The width is computed back from the height, so a shape gets no wider than its height
        // requires.
        return RPoint{ComputePlasticSize(true, height), height};
    };
    flags.plastic = true;  // makes the content tell its narrowest form
    RPoint narrow = GetContentSize();
    narrow.y = ComputePlasticSize(false, narrow.x);
    const RRect screen = root->GetMonitorWorkArea();
    const double ratio = static_cast<double>(screen.Width()) / screen.Height() * plasticFactor;
    RPoint wide = atWidth(GetStyle().GetInnerSize(*this, false, screen.Width()));

    const auto deviation = [&](RPoint shape) {
        // 1 means the wanted proportion, and being too tall counts like being too wide. At a ratio
        // of 1.6, 400 by 500 gives 2, and 800 by 250 gives 0.5, which is turned into 2.
        const double quotient = shape.y * ratio / std::max(shape.x, 1);
        return quotient < 1 ? 1 / quotient : quotient;
    };
    for (int round = 0; round < 4; round++) {
        // Tries the mean of the widths that would suit both heights: at a ratio of 1.5, heights of
        // 600 and 200 suit 900 and 300, so 600 is tried. If that repeats a known width, the middle
        // of the two widths is taken. The result replaces the shape that is further off.
        RPoint middle = atWidth(static_cast<int>(std::floor(narrow.y * ratio + wide.y * ratio + 0.5)) / 2);
        if (middle.x == narrow.x || middle.x == wide.x) middle = atWidth((narrow.x + wide.x) / 2);
        (deviation(narrow) > deviation(wide) ? narrow : wide) = middle;
    }
    flags.plastic = false;
    return Max(least, wide);
}

void RControl::DetectMinimalSize() {
    for (int i = 0; i < children.Count(); i++) children[i]->DetectMinimalSize();
    RPoint least = ComputeNeededSize(true);
    if (flags.autoDetectMinimalSize) {
        // A fixed minimum also replaces `least` for the sizing below.
        if (flags.minimalSizeFixed) least = minimalSize;
        minimalSize = least;
        if (flags.layoutRatioFromMinimalSize) layoutRatio = least;
    }
    if (!flags.styleSized || flags.overlay) return;

    RPoint newSize = flags.sizedToMinimum ? least : Max(size, least);
    // A window that cannot stretch in a direction is cut to its minimum there. With a size of
    // (500, 400), a minimum of (300, 200) and `kStretchX` alone, it becomes (500, 200).
    if (!parent && !flags.keepsSizeWhenNotResizable) {
        const uint8_t directions = GetResizableDirections();
        if (!(directions & kStretchX)) newSize.x = least.x;
        if (!(directions & kStretchY)) newSize.y = least.y;
    }
    Resize(newSize);
}

void RControl::ResetMinimalSize() {
    // Clears the mark alone; `LoadWindowGeometry`, for one, detects the minimum again when it
    // finds it unset.
    minimalSizeDetected = false;
    Refresh();
}

void RControl::ApplyStyleSizesRecursive() {
    if (layoutManaged && flags.styleSized) size = GetStyle().GetDefaultSize(*this);
    for (RControl& child : children) child.ApplyStyleSizesRecursive();
}
