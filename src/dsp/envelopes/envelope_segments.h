#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>
#include <variant>

/// The pieces of curve between two points. Each is a record with the formula of its kind:
/// `At` gives the value, `Slope` the direction where the formula has a simple one.
namespace envelope {

struct Position {
    double x, y;
};

/// Powers of the distance from the segment's start: close to its own start a short segment far along the axis
/// loses no digits.
template <int Degree>
struct Polynomial {
    double x0;
    std::array<double, Degree + 1> factors;  // the constant first

    double At(double x) const {
        const double d = x - x0;
        double value = factors[Degree];
        for (int i = Degree - 1; i >= 0; --i) value = value * d + factors[i];
        return value;
    }
    double Slope(double x) const {
        const double d = x - x0;
        double slope = 0;
        for (int i = Degree; i >= 1; --i) slope = slope * d + i * factors[i];
        return slope;
    }
};
using Constant = Polynomial<0>;
using Linear = Polynomial<1>;
using Quadratic = Polynomial<2>;
using FourthOrder = Polynomial<4>;

inline Constant MakeConstant(double value) {
    return {0, {value}};
}
inline Linear MakeLinear(Position p, Position q) {
    return {p.x, {p.y, (q.y - p.y) / (q.x - p.x)}};
}
inline Quadratic MakeQuadratic(Position p, Position q, double c) {
    const double dx = q.x - p.x, secant = (q.y - p.y) / dx;
    return {p.x, {p.y, secant * (1 - c), secant * c / dx}};
}
/// For a positive curvature a mix of t and t^4, for a negative one the same turned around.
inline FourthOrder MakeFourthOrder(Position p, Position q, double c) {
    const double k = 1 / (q.x - p.x), dy = q.y - p.y;
    const double first = c > 0 ? 1 - c : 1 - 3 * c, second = c > 0 ? 0 : 6 * c, third = c > 0 ? 0 : -4 * c;
    return {p.x, {p.y, dy * first * k, dy * second * k * k, dy * third * k * k * k, dy * c * k * k * k * k}};
}

/// From p with slope s0 to q with slope s1. It has no `Slope` of its own: curves that continue one take the
/// measured slope.
struct Cubic {
    Polynomial<3> curve;

    Cubic(Position p, double s0, Position q, double s1) {
        const double dx = q.x - p.x, dy = q.y - p.y;
        const double square = (3 * dy - (2 * s0 + s1) * dx) / (dx * dx);
        curve = {p.x, {p.y, s0, square, (dy - square * dx * dx - s0 * dx) / (dx * dx * dx)}};
    }
    double At(double x) const { return curve.At(x); }
};

struct Exponential {
    double x0, perX, y0, dy, exponent;

    Exponential(Position p, Position q, double c)
        : x0(p.x), perX(1 / (q.x - p.x)), y0(p.y), dy(q.y - p.y), exponent(std::exp(3 * c)) {}
    double At(double x) const {
        const double rest = 1 - std::pow(std::max(0.0, (x - x0) * perX), exponent);
        return (1 - std::pow(std::max(0.0, rest), 1 / exponent)) * dy + y0;
    }
};

/// See `MakeBezier`.
struct Bezier {
    double x0, d, e, f, g;
    std::array<double, 3> factors;  // of the curve's own parameter

    double At(double x) const {
        // Rounding can push the ends below 0.
        const double s = std::sqrt(std::max(0.0, f * (x - x0) + e)) * g + d;
        return (factors[2] * s + factors[1]) * s + factors[0];
    }
};
/// Two fourth orders that bend in opposite directions.
struct Double {
    double middle;
    FourthOrder first, second;

    Double(Position p, Position q, double c) : middle((p.x + q.x) * 0.5) {
        const Position m{middle, (p.y + q.y) * 0.5};
        first = MakeFourthOrder(p, m, c);
        second = MakeFourthOrder(m, q, -c);
    }
    double At(double x) const { return x < middle ? first.At(x) : second.At(x); }
};

/// Repetitions that a curvature stands for: 64 at both ends of its range.
inline int RepetitionCount(double c) {
    return static_cast<int>(std::floor(64 * c * c + 0.5));
}

/// Runs of equal values: stairs, or pulses when only the lowest bit of the run's number counts.
struct Steps {
    double x0, width, perX, y0, rise;
    int mask;

    static Steps Stairs(Position p, Position q, double c) {
        const int n = RepetitionCount(c);
        const double width = (q.x - p.x) / n;
        return {p.x, width, 1 / width, p.y, (q.y - p.y) / n, ~0};
    }
    static Steps Pulses(Position p, Position q, double c) {
        const double width = (q.x - p.x) / (2 * std::max(1, RepetitionCount(c)));
        if (c - 1e-20 > 0) std::swap(p.y, q.y);
        return {p.x, width, 1 / width, p.y, q.y - p.y, 1};
    }
    int IndexAt(double x) const { return static_cast<int>((x - x0) * perX); }
    double Level(int index) const { return (index & mask) * rise + y0; }
    double At(double x) const { return Level(IndexAt(x)); }
    /// Measured across a jump it would be anything up to 1e10.
    double Slope(double /*x*/) const { return 0; }
};

enum class Wave { Saw, Triangles, Sines };

/// Repeated teeth, peaks or waves. A negative curvature starts from the other end's value.
template <Wave Kind>
struct Repeated {
    double x0, low, rise, rate;

    Repeated(Position p, Position q, double c) : x0(p.x) {
        if (c + 1e-50 < 0) std::swap(p.y, q.y);
        low = p.y;
        rise = q.y - p.y;
        const int n = std::max(1, RepetitionCount(c));
        const double turns = Kind == Wave::Saw         ? n
                             : Kind == Wave::Triangles ? 2 * n - 1
                                                       : (2 * n - 1) * std::numbers::pi;
        rate = turns / (q.x - p.x);
    }
    double At(double x) const {
        const double turn = (x - x0) * rate;
        if constexpr (Kind == Wave::Saw) return std::fmod(turn, 1) * rise + low;
        if constexpr (Kind == Wave::Triangles) return (1 - std::abs(std::fmod(turn, 2) - 1)) * rise + low;
        if constexpr (Kind == Wave::Sines)
            return (std::sin(turn - std::numbers::pi / 2) + 1) * (rise * 0.5) + low;
    }
    /// That of a tooth, not of the jump between two.
    double Slope(double /*x*/) const requires(Kind == Wave::Saw) { return rise * rate; }
};

using Shape = std::variant<Constant, Linear, Quadratic, FourthOrder, Cubic, Exponential, Bezier, Double,
                           Steps, Repeated<Wave::Saw>, Repeated<Wave::Triangles>, Repeated<Wave::Sines>>;

/// Quadratic Bezier curve from p to q; `toControl` leads from p to its control point. When that lies
/// half-way, x grows evenly along the curve, which then is a plain quadratic.
inline Shape MakeBezier(Position p, Position toControl, Position q) {
    const double dx = q.x - p.x, bend = dx - 2 * toControl.x;
    const double a = q.y - p.y - 2 * toControl.y, b = 2 * toControl.y;
    if (std::abs(bend) <= 1e-8 * dx) return Quadratic{p.x, {p.y, b / dx, a / (dx * dx)}};
    return Bezier{p.x, -toControl.x / bend, toControl.x * toControl.x, bend, 1 / bend, {p.y, b, a}};
}

}  // namespace envelope
