/*
 * Builds a column for a row of meters, with a scale between two blank rows that stand in for a
 * meter's caption and readout.
 */
#include "gui/controls/static.h"
#include "gui/graphs/peak_meter.h"
#include "gui/graphs/static_axis.h"
#include "gui/layout/side_layout.h"

namespace RPeakMeter {

AxisBase::AxisBase(RControl* parent, const RAxisRenderer* renderer, const RAxisSettings& settings,
                   bool narrow)
    : RContainer(parent) {
    flags.useParentHelp = flags.selfDocumented = true;
    layoutRatio.x = 0;

    // These two take the room of a meter's caption and of its readout.
    auto& above = AddLayout<RLayoutTop>().Add<RStatic>("name", "");
    above.minimalClientSize.x = narrow ? 21 : 32;
    auto& below = AddLayout<RLayoutBottom>().Add<RStatic>("Content", " ");
    below.SetFont(RStdFont::Small);
    below.layoutRatio = {0, 0};
    below.minimalClientSize.y = 16;

    auto& scale = AddClient<RStaticAxis>("dB", renderer);
    scale.settings = settings;
    scale.SetFont(RStdFont::Normal);  // as the captions and readouts beside it
    for (RControl& child : GetChildren()) child.flags.useParentHelp = true;
}

// The base is constructed before the renderer member, so AxisBase may pass the pointer on but must
// not call the renderer; the range is set afterwards.
AxisdBLogarithmic::AxisdBLogarithmic(RControl* parent, const RAxisSettings& settings, double minimum,
                                     double maximum, int step)
    : AxisBase(parent, &renderer, settings, false) {
    // From -20 to 0 without a step this gives 20 / 4 = 5.
    renderer.SetRange(minimum, maximum, step > 0 ? step : RoundToPixel((maximum - minimum) / 4), true);
}

}  // namespace RPeakMeter
