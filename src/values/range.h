#pragma once

/// How the positions from 0 to 1 are spread over a range: all but the linear one give the low end more room.
/// The numbers are the powers of the position.
enum class RScale { Logarithmic = 0, Linear = 1, Square = 2, FourthPower = 4 };

struct RRange {
    double minimum = 0, maximum = 1;
    RScale scale = RScale::Linear;

    /// Positions beyond an end count as that end.
    double At(double position) const;
    double PositionOf(double value) const;
};
