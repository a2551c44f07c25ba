#pragma once
#include <span>
#include <vector>

/// The i for which a value lies between elements i and i + 1 of ascending ones; the first or the last
/// interval for a value outside. -1 for fewer than two elements.
int FindInterval(std::span<const double> ascending, double value);

/// Where the grid lines of one axis were painted, as fractions of its range.
class RGridSnap {
public:
    void Clear() { lines.assign({0, 1}); }
    void Add(double fraction);
    int GetLineCount() const { return static_cast<int>(lines.size()) - 2; }
    /// The nearest line or end of the range, the upper of two; without lines the fraction itself.
    double Snap(double fraction) const;

private:
    std::vector<double> lines{0, 1};  // ascending, with both ends
};
