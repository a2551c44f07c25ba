/*
 * Keeps grid lines sorted as they are added, so that snapping can find the neighbours by binary
 * search.
 */
#include "gui/graphs/grid_snap.h"

#include <algorithm>
#include <cmath>

int FindInterval(std::span<const double> ascending, double value) {
    if (ascending.size() < 2) return -1;
    // Without the two ends, values outside fall into an end interval: among 0, 0.5 and 1, a value
    // of 2 gives 1.
    const auto inner = ascending.subspan(1, ascending.size() - 2);
    return static_cast<int>(std::ranges::upper_bound(inner, value) - inner.begin());
}

void RGridSnap::Add(double fraction) {
    if (std::isfinite(fraction)) lines.insert(std::ranges::upper_bound(lines, fraction), fraction);
}

double RGridSnap::Snap(double fraction) const {
    if (GetLineCount() == 0) return fraction;
    const int interval = FindInterval(lines, fraction);
    const double lower = lines[interval], upper = lines[interval + 1];
    return fraction - lower < upper - fraction ? lower : upper;
}
