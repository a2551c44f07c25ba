#pragma once
#include "dsp/equalizer/equalizer_parameters.h"
#include "plugin/parameters/automation_adapter.h"

/// The bands of the follower's equalizer as parameters of the host.
class REqualizerAutomation : public RAudioPlugin::AutomationAdapter {
public:
    explicit REqualizerAutomation(REqualizerProcessor& equalizer);

    /// Takes over what the bands hold after others have changed them.
    void Refresh();
    /// The same for one band that the user has edited; the host is told what is different.
    void SendChangedBand(int band);

    void SetParameter(int index, double value, bool silent) override;
    double GetParameter(int index) const override { return values[index]; }
    RString GetParameterName(int index) const override { return REqualizerParameters::NameOf(index); }
    RString GetParameterValueName(int index) const override;
    RString GetParameterValueNameFrom01(int index, double value) const override;
    double ParseParameterValueName(int index, const RString& text) const override;

private:
    REqualizerProcessor& equalizer;
    REqualizerParameters bands;
    std::array<RAtomicValue<double>, REqualizerParameters::kCount> values;  // never waits for the bands' lock
};
