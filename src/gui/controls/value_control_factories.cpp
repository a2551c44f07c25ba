// The rows of editor panels, in each of the editor's modes.
#include "gui/controls/knob.h"
#include "gui/controls/static.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"
#include "gui/layout/grid_layout.h"

// A knob is handed the caption itself and fills the whole row, while the other kinds go through
// `AddLabeled`, which is given the caption separately.
RControlValue& RControlValue::CreateValueControl(RControl& parent, RValueControlKind kind,
                                                 RContentDataPtr caption, const RString& name,
                                                 RValueHolder value) {
    if (kind != RValueControlKind::Knob)
        return CreateTrackerOrButton(parent, kind, std::move(caption), name, std::move(value));

    constexpr int kCellsOfARow = 2;  // what a label and its control take
    // A grid is made only if the parent has no layout yet, so repeated calls go on filling the
    // same one.
    RLayout& layout =
        parent.GetLastLayout() ? *parent.GetLastLayout() : parent.AddLayout<RLayoutGrid>(kCellsOfARow);
    RKnob& knob = layout.Add<RKnob>(name, std::move(value), std::move(caption));
    // The last layout may be of another type, and then no span is set. In a grid the knob covers
    // both cells, so the caption of the next control starts in the first column again.
    if (auto* grid = dynamic_cast<RLayoutGrid*>(&layout)) grid->SetHSpan(knob, kCellsOfARow);
    return knob;
}

RControlValue& RControlValue::CreateTrackerOrButton(RControl& parent, RValueControlKind kind,
                                                    RContentDataPtr caption, const RString& name,
                                                    RValueHolder value) {
    if (kind == RValueControlKind::Button)
        return AddLabeled<RValueButton>(parent, std::move(caption), name, std::move(value));
    return AddLabeled<RTracker>(parent, std::move(caption), name, std::move(value));
}
