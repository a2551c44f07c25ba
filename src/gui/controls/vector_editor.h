#pragma once
#include "gui/controls/control.h"
#include "values/value_ref.h"

/// A direction, chosen by pointing from the centre: a vector of length 1, or zero. `OnNotify` tells of
/// changes by the user.
class RVector2DEditor : public RControl {
public:
    explicit RVector2DEditor(RControl* parent, const RString& name = {},
                             RValueRef<RPointF> vector = RPointF());

    RPointF GetVector() const { return vector.get(); }
    /// Brings it to length 1.
    void SetVector(RPointF direction);
    /// The vector is kept there from now on.
    void BindVector(RValueRef<RPointF> place);
    /// Two numbers with a comma or a semicolon between them; a missing one is 0.
    static RPointF ParseVector(const RString& text);

    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    bool yUp = false;  ///< a positive y points up on the screen

private:
    RPoint GetCenter() const;

    RValueRef<RPointF> vector;
};
