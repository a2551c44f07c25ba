#pragma once
#include "dsp/envelopes/adsr.h"
#include "plugin/parameters/special_parameter.h"

/// The settings of an ADSR envelope.
class ParameterADSR : public ParameterSpecial {
public:
    explicit ParameterADSR(RADSR& adsr);
    const RADSR& GetADSR() const { return adsr; }
    bool IsInterpolated(int) const override { return false; }
    void Randomize(double amount) override;

protected:
    bool Apply(int index) override;

private:
    RADSR& adsr;
    double reserved = 0.5;  // keeps a place in the host's list
};

/// The first five points of a drawn curve. Whoever follows the curve connects to `callbacks`.
class ParameterEnvelope : public ParameterSpecial {
public:
    explicit ParameterEnvelope(RControlPointList& list);
    const RControlPointList& GetList() const { return list; }
    // The editor may remove points at any time, so these wait for the lock.
    double GetParameter(int index) const override;
    RString GetParameterValueName(int index) const override;
    void Randomize(double) override {}

protected:
    bool Exists(int index) const override;
    double Read(int index) const override;
    void Write(int index, double value) override;
    bool Apply(int) override { return true; }

private:
    RControlPointList& list;
};
