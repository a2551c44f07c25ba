#pragma once

// Painting rounds half up; hit tests cut toward zero. Places far away stay far away, but within what sums of
// pixels can hold; what is no number lies far to the left or above.
int RoundToPixel(double pixel);
int TruncateToPixel(double pixel);

/// The values of one axis, or the visible part of them as fractions.
struct RGraphRange {
    double minimum = 0, maximum = 1;

    double Span() const { return maximum - minimum; }
    double At(double fraction) const { return minimum + Span() * fraction; }
    /// 0 in a range without a span.
    double FractionOf(double value) const;
    double Clamp(double value) const;
    /// The values that a view shows.
    RGraphRange Part(const RGraphRange& view) const { return {At(view.minimum), At(view.maximum)}; }

    friend bool operator==(const RGraphRange&, const RGraphRange&) = default;
};

/// 20 Hz to 20 kHz, as decimal logarithms.
inline constexpr RGraphRange kAudibleLogFrequencies{1.3010299956639813, 4.301029995663981};

struct RGraphArea {
    RGraphRange x, y;

    friend bool operator==(const RGraphArea&, const RGraphArea&) = default;
};

/// Between the values of one axis and pixels. Without a span of values all lie on the first pixel; without a
/// span of pixels all show the first value.
class RGraphMapping {
public:
    RGraphMapping() = default;
    /// The visible values run from `firstPixel` to `lastPixel`: from left to right, or from bottom to top.
    RGraphMapping(const RGraphRange& visible, int firstPixel, int lastPixel);

    double ToPixel(double value) const { return (value + offset) * scale + origin; }
    double ToValue(double pixel) const { return (pixel - origin) * inverseScale - offset; }
    int ToPaintedPixel(double value) const { return RoundToPixel(ToPixel(value)); }
    int ToHitPixel(double value) const { return TruncateToPixel(ToPixel(value)); }

    double offset = 0, scale = 0, inverseScale = 0, origin = 0;
};
