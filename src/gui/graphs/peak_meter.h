#pragma once
#include "dsp/levels/level_meter.h"
#include "gui/controls/panel.h"
#include "gui/graphs/axis_renderer.h"

class RBarMeter;
class RButton;
class RMenu;

/// The columns of a row of meters. They look at their group by themselves, also for the number of channels,
/// and have it fed only while they are on the screen; nobody needs to update them.
///
///     auto& row = container.AddLayout<RLayoutHorizontal>();
///     row.Add<RPeakMeter::AxisdB>();
///     row.Add<RPeakMeter::PeakMeter>("In", effect.meters, RMeterGroup::In);
namespace RPeakMeter {

/// A caption, a bar for each channel, and the highest value so far, which a click resets.
class Item : public RContainer {
public:
    ~Item() override;

    /// Shows what the group holds now.
    void Update() override;
    void OnTimer() override;
    bool OnSystemEvent(const RSystemEvent& event) override;

protected:
    Item(RControl* parent, const RString& name, RMeterGroup& group, RMeterGroup::Slot slot);

    // The ranges of every bar.
    static constexpr int kLevel = 0, kHold = 1;
    /// Takes amplitudes.
    virtual void ShowLevels(RBarMeter& bar, double level, double hold) const = 0;
    virtual RString FormatValue(double maximum) const = 0;

    std::array<RBarMeter*, RLevelMeter::kMostBars> bars{};

private:
    void Watch(bool on);
    void ShowChannels();
    void OnReadoutClick(const ROnClickParams&);
    void ShowChannelMenu(const ROnClickParams&);
    void OnChannelChosen(const ROnItemParams<int64_t>& choice);

    RMeterGroup& group;
    RLevelMeter& meter;
    RButton* readout;
    std::unique_ptr<RMenu> menu;
    int shownChannels = RLevelMeter::kMostBars;
    double shownMaximum = -1;
    bool watching = false;
};

/// Bars rise with the square root of the amplitude, and turn red near full scale.
class PeakMeter : public Item {
public:
    PeakMeter(RControl* parent, const RString& name, RMeterGroup& group, RMeterGroup::Slot slot);

private:
    void ShowLevels(RBarMeter& bar, double level, double hold) const override;
    RString FormatValue(double maximum) const override;
};

/// Bars hang down to the gain, on the scale of the peak meters.
class GainReductionMeter : public Item {
public:
    GainReductionMeter(RControl* parent, const RString& name, RMeterGroup& group,
                       RStdColor color = RStdColor::Shape);

private:
    virtual double PlaceOf(double gain) const;
    void ShowLevels(RBarMeter& bar, double level, double hold) const override;
    RString FormatValue(double maximum) const override;
};

/// The same on an even scale of decibels.
class GainReductionMeterLogarithmic : public GainReductionMeter {
public:
    using GainReductionMeter::GainReductionMeter;

    double lowestDecibels = -20;

private:
    double PlaceOf(double gain) const override;
};

/// A scale that is as high as the bars beside it.
class AxisBase : public RContainer {
protected:
    AxisBase(RControl* parent, const RAxisRenderer* renderer, const RAxisSettings& settings, bool narrow);
};

/// For peak meters.
class AxisdB : public AxisBase {
public:
    explicit AxisdB(RControl* parent, const RAxisSettings& settings = {}, bool narrow = false)
        : AxisBase(parent, &renderer, settings, narrow) {}

private:
    RAxisRendererVolumedB renderer;
};

class AxisdBLogarithmic : public AxisBase {
public:
    /// Without a step it has four intervals.
    AxisdBLogarithmic(RControl* parent, const RAxisSettings& settings, double minimum, double maximum,
                      int step = 0);

private:
    RAxisRendererVolumedBValues renderer;
};

}  // namespace RPeakMeter
