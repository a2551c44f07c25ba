#pragma once
#include "gui/controls/control.h"

class RScrollBar;

/// Shows a part of a container that may be larger. Controls go into `GetContainer()`.
class RScroller : public RControl {
public:
    enum Bars : uint8_t { kHorizontalBar = 1, kVerticalBar = 2, kBothBars = 3 };

    RScroller(RControl* parent, const RString& name, uint8_t bars, RControlType type = RControlType::Empty);

    RControl& GetContainer() const { return *container; }
    RScrollBar& GetVerticalBar() const { return *verticalBar; }

    /// Measures the container again, after controls came or went.
    void Update() override;
    void Arrange() override;
    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    bool OnSystemEvent(const RSystemEvent& event) override;
    void Load(const RXmlItem& element) override;

private:
    void OnScroll(const ROnNotifyParams&) { Refresh(); }

    RScrollBar *horizontalBar, *verticalBar;
    RControl* container;
};

/// A text or a picture to read, which scrolls when it is long.
class RViewer : public RScroller {
public:
    /// With `autoSize` it asks for a size that shows the content in the shape of the screen, up to half of
    /// that.
    RViewer(RControl* parent, const RString& name, const RContentDataPtr& content, bool autoSize);

private:
    RPoint FindPleasantSize(const RContentDataPtr& content) const;
};
