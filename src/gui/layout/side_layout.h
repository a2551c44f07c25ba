#pragma once
#include "gui/layout/layout.h"

/// Lines its visible controls up in a row or a column. Those with a layout ratio share the free length.
class RLayoutSideBase : public RLayout {
public:
    /// A gap behind a control, besides the spacing. `Insert` takes it back.
    static void SetExtraSpace(RControl& control, int pixels) { control.layoutData.x = pixels; }
    static int GetExtraSpace(const RControl& control) { return control.layoutData.x; }

protected:
    /// What a stack of some thickness takes along its length.
    struct Sums {
        int ratios = 0;
        int fixed = 0;  // controls without a share, and a spacing behind every control
        int plasticWithRatio = 0, plasticWithoutRatio = 0;
    };

    explicit RLayoutSideBase(bool isColumn) : isColumn(isColumn) {}

    int& Along(RPoint& point) const { return isColumn ? point.y : point.x; }
    int& Across(RPoint& point) const { return isColumn ? point.x : point.y; }
    int Along(const RPoint& point) const { return isColumn ? point.y : point.x; }
    int Across(const RPoint& point) const { return isColumn ? point.x : point.y; }

    std::vector<RControl*> GetVisibleControls() const;
    int GetThickness(SizeComputer sizeOf) const;
    /// Gives plastic controls their length too.
    Sums Measure(int thickness, SizeComputer sizeOf) const;
    /// The length at which every share reaches its control's size.
    int GetLength(int fixed, int ratios, SizeComputer sizeOf) const;
    void ArrangeStack(const RRect& area, int fixed, int ratios) const;
    /// Adds a strip; returns the part of its spacing that nothing else asks for.
    int AddStrip(RLayoutNeeds& needs, int thickness, int length) const;
    uint8_t GetStretchOfControls() const;

    const bool isColumn;

private:
    bool TakesShare(const RControl& control) const;
};

/// Takes a strip, as thick as its thickest control, off one edge.
class RLayoutSide : public RLayoutSideBase {
public:
    enum class Edge { Left, Top, Right, Bottom };
    explicit RLayoutSide(Edge edge);

    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;
    uint8_t GetStretchFlags() const override;

private:
    void FitLonePlasticControl(RPoint room) const;

    Edge edge;
};

/// A column at the left edge.
class RLayoutLeft : public RLayoutSide {
public:
    RLayoutLeft() : RLayoutSide(Edge::Left) {}
};
/// A row at the top.
class RLayoutTop : public RLayoutSide {
public:
    RLayoutTop() : RLayoutSide(Edge::Top) {}
};
class RLayoutRight : public RLayoutSide {
public:
    RLayoutRight() : RLayoutSide(Edge::Right) {}
};
class RLayoutBottom : public RLayoutSide {
public:
    RLayoutBottom() : RLayoutSide(Edge::Bottom) {}
};

/// Fills all that is left; nothing remains for later layouts or a client control.
class RLayoutClient : public RLayoutSideBase {
public:
    explicit RLayoutClient(bool isColumn) : RLayoutSideBase(isColumn) {}

    void LoadControlFromXml(RControl& control, const RXmlItem& item) override;
    RRect Arrange(const RRect& area) override;
    void ComputeSize(RLayoutNeeds& needs, SizeComputer sizeOf) const override;
    uint8_t GetStretchFlags() const override { return GetStretchOfControls(); }
};

class RLayoutHorizontal : public RLayoutClient {
public:
    RLayoutHorizontal() : RLayoutClient(false) {}
};
class RLayoutVertical : public RLayoutClient {
public:
    RLayoutVertical() : RLayoutClient(true) {}
};
