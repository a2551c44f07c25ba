#pragma once
#include "gui/controls/control.h"

enum class ROrientation { Horizontal, Vertical };

/// A page of whole units within a range, both ends of which belong to it. The style paints the bar;
/// `OnNotify` tells of moves.
class RScrollBar : public RControl {
public:
    /// Starts with a page of 10 at the beginning of 0 to 100.
    explicit RScrollBar(RControl* parent, const RString& name = {},
                        ROrientation orientation = ROrientation::Vertical);

    bool IsVertical() const { return GetControlType() != RControlType::HScrollBar; }
    void SetOrientation(ROrientation orientation);

    int GetMaximum() const { return maximum; }
    int GetPageSize() const { return pageSize; }
    /// The first unit of the page.
    int GetPosition() const { return first; }
    void SetPosition(int64_t wanted, bool notify = false);
    /// Limits page and position to the range; a page that covers all of it disables the bar.
    void SetRange(int newMinimum, int newMaximum, int newPosition, int newPageSize, bool notify = false);
    /// Nothing to scroll.
    void Reset(bool notify = false);

    void LineUp(bool notify) { MoveBy(-int64_t{lineStep}, notify); }
    void LineDown(bool notify) { MoveBy(lineStep, notify); }
    void PageUp(bool notify) { MoveBy(-int64_t{pageSize}, notify); }
    void PageDown(bool notify) { MoveBy(pageSize, notify); }
    void Home(bool notify) { SetPosition(minimum, notify); }
    void End(bool notify) { SetPosition(maximum, notify); }

    /// Called by the style before it paints the thumb, whose first and last pixel along the bar follow.
    void ComputeThumb(int arrowLength, int minimalThumbLength);
    int GetThumbStart() const { return thumbStart; }
    int GetThumbEnd() const { return thumbEnd; }

    /// Owners pass their wheel events on to this.
    bool OnSystemEvent(const RSystemEvent& event) override;
    void OnCaptureLost() override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    int lineStep = 1;  ///< of an arrow, an arrow key or a notch of the wheel

private:
    enum class Part { FirstArrow, TrackBefore, Thumb, TrackAfter, LastArrow };

    int Along(RPoint point) const { return IsVertical() ? point.y : point.x; }
    int GetLength() const { return Along(GetCurrentSize()); }
    int64_t GetUnitCount() const { return int64_t{maximum} - minimum + 1; }
    Part FindPart(int pixel) const;
    void MoveBy(int64_t units, bool notify) { SetPosition(first + units, notify); }
    void OnMouse(const RSystemEvent& event);
    void OnWheel(int delta);
    void OnKey(uint32_t key);

    int minimum = 0, maximum = 100, first = 0, pageSize = 10;
    int thumbStart = 0, thumbEnd = 0, shortestThumb = 0;
    int dragOffset = -1;  // of the pointer within the thumb; -1 while that is not dragged
};
