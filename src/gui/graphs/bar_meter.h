#pragma once
#include <optional>

#include "gui/controls/control.h"
#include "gui/graphs/graph_mapping.h"

class RButton;

/// A dim track of small segments on which stretches light up: lying when it is wider than high, else upright.
class RBarMeter : public RControl {
public:
    struct Color {
        RStdColor index = RStdColor::Shape;
        RColor own{0, 0, 0, 0};  ///< holds over the index unless it is clear
    };
    /// A stretch of the track. One without length is a single segment.
    struct Range {
        double from = 0, to = 0;
        Color color{};
        std::optional<double> split{};  ///< what lies above it has the other colour
        Color colorAbove{RStdColor::Red};
        bool enabled = true;
    };

    explicit RBarMeter(RControl* parent, const RString& name = {});

    /// A caption on the right, `length` wide, or below and as high. Its clicks raise `OnTextClick`.
    RButton& AddText(bool atRight, RStdFont textFont, int length);
    /// Later ranges lie over earlier ones. Gives its index.
    int AddRange(const Range& range);
    const Range& GetRange(int index) const { return ranges[index]; }
    /// Repaints only the segments that change, and often there are none.
    void MoveRange(int index, double from, double to);
    void PaintSpan(RDrawer& drawer, double from, double to, RColor color) const;

    RPoint GetContentSize() const override { return {10, 10}; }
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    void DrawContent(RDrawer& drawer) override;

    RGraphRange track;
    int segmentPitch = 2;  ///< in pixels, 2 or more
    REvent<ROnNotifyParams> OnTextClick;

private:
    /// By their numbers from the start of the track.
    struct Segments {
        int first = 0, last = -1;
        bool operator==(const Segments&) const = default;
    };

    bool IsHorizontal() const { return GetFrameRect().Height() < GetFrameRect().Width(); }
    Segments GetSegments(double from, double to) const;
    std::array<Segments, 2> GetSegments(const Range& range) const;
    RRect GetRectOf(Segments segments) const;
    void PaintSegments(RDrawer& drawer, Segments segments, RColor color) const;
    void ForwardTextClick(const ROnClickParams&) { OnTextClick.Fire({this}); }

    std::vector<Range> ranges;
};

/// The other end of a segment's gradient: darker than a light colour, lighter than a dark one.
RColor ShadeSegmentColor(RColor color);
