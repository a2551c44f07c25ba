#pragma once
#include "gui/graphs/envelope_canvas.h"

/// One drag of the left button over a curve, from the press to the release. It knows its point by number, and
/// finds it anew in the canvas of each step. Keys are `RModifier` bits.
class REnvelopeDrag {
public:
    /// Takes what is at the pixel. Beside everything a rectangle begins, which drops the selection unless
    /// Shift is held.
    REnvelopeDrag(REnvelopeCanvas& canvas, RPoint pixel, uint8_t keys);
    /// Takes one point.
    explicit REnvelopeDrag(uint32_t number) : grip(REnvelopeGrip::Point), number(number) {}

    /// False when what was dragged is gone, before the step or by it.
    bool Move(REnvelopeCanvas& canvas, RPoint from, RPoint to, uint8_t keys);
    void Finish(RControlPointList& list, uint8_t keys) const;

    REnvelopeGrip GetGrip() const { return grip; }
    /// Of the point, or of the first one of the segment; -1 when it is gone, and for a rectangle.
    int GetIndex(const RControlPointList& list) const;
    bool Encloses(const RGraphPoint& point) const;

    RPointF anchor{}, corner{};  ///< of the rectangle, in values

private:
    struct Step {
        RPoint to, distance;  // upwards counts positive
        uint8_t keys;
    };

    void MovePoints(REnvelopeCanvas& canvas, int index, const Step& step) const;
    static void Bend(REnvelopeCanvas& canvas, int index, const Step& step);
    static void MoveSegment(REnvelopeCanvas& canvas, int index, const Step& step);
    void Smooth(REnvelopeCanvas& canvas, int index, const Step& step) const;

    REnvelopeGrip grip;
    uint32_t number = 0;
};
