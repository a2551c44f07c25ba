#pragma once
#include <vector>

#include "gui/controls/control.h"

/// What the layouts of one control need, added up in their order.
struct RLayoutNeeds {
    RPoint strips;  ///< taken off the edges
    RPoint rest;    ///< what must remain inside the strips
    /// The spacing that the last strip of each edge left towards the rest; not needed when the rest stays
    /// empty.
    int gapLeft = 0, gapTop = 0, gapRight = 0, gapBottom = 0;

    void ClearGaps() { gapLeft = gapTop = gapRight = gapBottom = 0; }
};

/// Places some children of a control within a rectangle, and leaves the rest of it to the next layout.
/// Made by `RControl::AddLayout`.
class RLayout : public RObject {
public:
    /// What a control takes in a layout, its borders included.
    using SizeComputer = RPoint (*)(const RControl& control);
    static RPoint MinimalSizeComputer(const RControl& control);
    static RPoint CurrentSizeComputer(const RControl& control);

    RLayout() = default;
    RLayout(const RLayout&) = delete;
    ~RLayout() override;

    /// Makes a child of the owner and inserts it.
    template <class T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        T& control = owner->Add<T>(std::forward<Arguments>(arguments)...);
        Insert(control);
        return control;
    }
    virtual void Insert(RControl& control);
    virtual void AddControl(RControl& control);
    /// Also called when the control ends.
    virtual void RemoveControl(RControl& control);
    RControl& GetOwner() const { return *owner; }
    const std::vector<RControl*>& GetControls() const { return controls; }

    virtual void LoadFromXml(const RXmlItem& item);
    virtual void LoadControlFromXml(RControl& /*control*/, const RXmlItem& /*item*/) {}

    /// Returns what is left of `area`.
    virtual RRect Arrange(const RRect& area) { return area; }
    virtual void ComputeSize(RLayoutNeeds& /*needs*/, SizeComputer /*sizeOf*/) const {}
    /// `RStretch`.
    virtual uint8_t GetStretchFlags() const { return 0; }

    int space = 0;                 ///< added to the style's spacing
    RPoint defaultBorder{-1, -1};  ///< given to every control that is added, unless negative

protected:
    /// Between two controls; 0 while there is none.
    int GetSpacing() const;
    /// The directions in which a control is allowed and able to grow.
    static uint8_t GetStretchOf(const RControl& control);

    std::vector<RControl*> controls;

private:
    friend class RControl;
    RControl* owner = nullptr;
};

/// `length * part / whole`, or nothing of a whole that is not above 0.
int RatioShare(int length, int part, int whole);
