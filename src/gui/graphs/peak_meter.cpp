/*
 * Shows the levels of a meter group as columns of bars with a readout below. In each Item a timer
 * registers it as a watcher while it can be seen, and only then calls Update, which reads the
 * meter and hands amplitudes to ShowLevels. The subclasses turn these into places from the bottom
 * to the top of a bar. Clicks go the other way and change the meter or its group, and a later beat
 * shows the result.
 */
#include "gui/graphs/peak_meter.h"

#include <cmath>

#include "gui/controls/button.h"
#include "gui/controls/static.h"
#include "gui/graphs/bar_meter.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "gui/window/system_event.h"
#include "values/formatters.h"

namespace RPeakMeter {
namespace {
constexpr int kRefreshPeriod = 50;
constexpr double kRedAbove = 0.9;
/// Silence is not quite 0 here: the sound and the falling level are kept out of the denormal numbers.
constexpr double kSilentPeak = 1e-10, kSilentLevel = 1e-4;

/// A reduction of 1 or more leaves nothing.
double GainOf(double reduction) {
    // Without the limit a reduction above 1 would give a negative gain, whose square root is not a
    // number.
    return std::max(1 - reduction, 0.0);
}
}  // namespace

Item::Item(RControl* parent, const RString& name, RMeterGroup& group, RMeterGroup::Slot slot)
    : RContainer(parent, name), group(group), meter(group.GetMeter(slot)) {
    flags.useParentHelp = flags.selfDocumented = true;
    layoutRatio.x = 0;
    if (!name.IsEmpty())
        AddLayout<RLayoutTop>().Add<RStatic>("name", RContent::CreateText(name, kCenteredCaptionText), true);

    readout = &AddLayout<RLayoutBottom>().Add<RButton>("Content", " ");
    readout->SetControlType(RControlType::NoBackground);
    readout->size = readout->minimalClientSize = {48, 16};  // holds "silence" at every size
    readout->layoutRatio = {100, 0};
    readout->OnClick.Connect(this, &Item::OnReadoutClick);
    readout->OnRightClick.Connect(this, &Item::ShowChannelMenu);

    auto& row = AddLayout<RLayoutHorizontal>();
    // All bars are made at once, so a later change of channels just shows or hides some.
    for (int i = 0; i < RLevelMeter::kMostBars; i++) {
        bars[i] = &row.Add<RBarMeter>("Channel" + RString::FromInteger(i));
        bars[i]->OnRightClick.Connect(this, &Item::ShowChannelMenu);
    }
    for (RControl& child : GetChildren()) child.flags.useParentHelp = true;
    ShowChannels();
    SetTimer(kRefreshPeriod);
}

Item::~Item() {
    Watch(false);
}

void Item::Watch(bool on) {
    // Makes adding and removing alternate, so an item counts once in the group at most, and the
    // destructor can call this in either state.
    if (on == std::exchange(watching, on)) return;
    if (on)
        group.AddWatcher();
    else
        group.RemoveWatcher();
}

void Item::OnTimer() {
    Watch(IsShown() && GetRoot().IsWindowVisible());
    if (watching) Update();
}

bool Item::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind == RSystemEvent::Hidden) Watch(false);  // the timer may not beat again
    return RContainer::OnSystemEvent(event);
}

void Item::ShowChannels() {
    shownChannels = group.GetVisibleChannels();
    for (int i = 0; i < RLevelMeter::kMostBars; i++) bars[i]->SetVisible(i < shownChannels);
}

void Item::Update() {
    if (shownChannels != group.GetVisibleChannels()) {
        ShowChannels();
        GetRoot().ResetMinimalSize();
    }
    for (int i = 0; i < shownChannels; i++) ShowLevels(*bars[i], meter.GetLevel(i), meter.GetHold(i));

    const double maximum = meter.GetMaximum();
    // The start value of -1 differs from any amplitude, so the first one gets through to the
    // readout.
    if (maximum == std::exchange(shownMaximum, maximum)) return;
    if (const RString text = FormatValue(maximum); text != readout->GetContent().GetText())
        readout->SetContent(text);
}

void Item::OnReadoutClick(const ROnClickParams&) {
    if (GetMouseKeyState() & RModifier::Ctrl)
        meter.ResetPeak();
    else
        group.ResetPeaks();
}

void Item::ShowChannelMenu(const ROnClickParams&) {
    // With 6 channels and 2 shown the last start is 4, so the menu runs from 1 & 2 to 5 & 6. Where
    // all channels are shown there is nothing to choose.
    const int shown = group.GetVisibleChannels(), lastStart = group.GetChannelCount() - shown;
    if (lastStart < 1) return;
    menu = std::make_unique<RMenu>();
    for (int first = 0; first <= lastStart; first++) {
        RString text = "Show channels " + RString::FromInteger(first + 1);
        for (int i = 1; i < shown; i++) text += " & " + RString::FromInteger(first + i + 1);
        menu->AddItem(EscapeMarkup(text),
                      first == group.GetFirstChannel() ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff, first);
    }
    menu->OnChoice.Connect(this, &Item::OnChannelChosen);
    menu->ShowModeless(this);
}

void Item::OnChannelChosen(const ROnItemParams<int64_t>& choice) {
    group.SetFirstChannel(static_cast<int>(choice.item));
}

PeakMeter::PeakMeter(RControl* parent, const RString& name, RMeterGroup& group, RMeterGroup::Slot slot)
    : Item(parent, name, group, slot) {
    // The order matters: the range added first is moved as kLevel, the second as kHold.
    for (RBarMeter* bar : bars)
        for (int range = kLevel; range <= kHold; range++) bar->AddRange({.split = kRedAbove});
}

void PeakMeter::ShowLevels(RBarMeter& bar, double level, double hold) const {
    // The root enlarges small levels: 0.0001 would still fill 0.01 of the bar, so a silent channel
    // is set to 0.
    if (hold < kSilentPeak && level < kSilentLevel) level = hold = 0;
    bar.MoveRange(kLevel, 0, std::sqrt(level));
    bar.MoveRange(kHold, std::sqrt(hold), std::sqrt(hold));
}

RString PeakMeter::FormatValue(double maximum) const {
    return FormatVolumeDBNumber(maximum < kSilentPeak ? 0 : maximum);
}

GainReductionMeter::GainReductionMeter(RControl* parent, const RString& name, RMeterGroup& group,
                                       RStdColor color)
    : Item(parent, name, group, RMeterGroup::GainReduction) {
    for (RBarMeter* bar : bars)
        for (int range = kLevel; range <= kHold; range++)
            bar->AddRange({.from = 1, .to = 1, .color = {color}});
}

double GainReductionMeter::PlaceOf(double gain) const {
    return std::sqrt(gain);
}

void GainReductionMeter::ShowLevels(RBarMeter& bar, double level, double hold) const {
    // A reduction of 0.75 leaves a gain of 0.25, placed at 0.5, so the bar hangs from 1 down to
    // the middle.
    bar.MoveRange(kLevel, PlaceOf(GainOf(level)), 1);
    bar.MoveRange(kHold, PlaceOf(GainOf(hold)), PlaceOf(GainOf(hold)));
}

RString GainReductionMeter::FormatValue(double maximum) const {
    return FormatVolumeDBNumber(GainOf(maximum));
}

double GainReductionMeterLogarithmic::PlaceOf(double gain) const {
    // With -20 as the lowest, a gain of 0.5 is about -6 dB and lies at 14 / 20 = 0.7. A gain of 0
    // gives minus infinity, which Clamp turns into 0.
    return RGraphRange{}.Clamp(RGraphRange{lowestDecibels, 0}.FractionOf(20 * std::log10(gain)));
}

}  // namespace RPeakMeter
