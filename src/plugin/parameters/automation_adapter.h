#pragma once
#include "plugin/audio_plugin.h"

/// Answers for a run of consecutive parameters of the host's list, most often for a single one.
/// Indices count from the adapter's first parameter, values are 0 to 1.
class RAudioPlugin::AutomationAdapter {
public:
    explicit AutomationAdapter(int count = 1) : count(count) {}
    AutomationAdapter(const AutomationAdapter&) = delete;
    AutomationAdapter& operator=(const AutomationAdapter&) = delete;
    virtual ~AutomationAdapter() = default;

    /// Called with the plug-in's processing lock held.
    virtual void SetParameter(int /*index*/, double /*value*/, bool /*silent*/) {}
    void SetParameterIfChanged(int index, double value, bool silent);
    virtual double GetParameter(int /*index*/) const { return 0; }
    virtual RString GetParameterName(int /*index*/) const { return {}; }
    virtual RString GetParameterCaption(int index) const { return GetParameterName(index); }
    /// Path in front of the name.
    virtual RString GetParameterGroup(int /*index*/) const { return group; }
    virtual RString GetParameterValueName(int /*index*/) const { return {}; }
    virtual RString GetParameterValueNameFrom01(int /*index*/, double /*value*/) const { return {}; }
    virtual double ParseParameterValueName(int /*index*/, const RString& text) const {
        return text.ToDouble();
    }
    /// Empty where the value's text holds the unit.
    virtual RString GetParameterUnitsName(int /*index*/) const { return {}; }
    virtual int GetParameterType(int /*index*/) const { return 1; }

    /// Whether the parameter glides when it moved between two blocks. While it does, changes go where they
    /// sound but `GetParameter` stays.
    virtual bool IsInterpolated(int /*index*/) const { return false; }
    virtual void SetInterpolating(int /*index*/, bool /*on*/) {}
    /// Whether only moves through the plug-in are to glide. Large objects say so, for otherwise every block
    /// would compare all of their values.
    virtual bool GlidesWhenSetOnly() const { return false; }

    virtual bool CanRandomize() const { return true; }
    /// Moves every value by up to `amount`; from 1 on the old values play no part.
    virtual void Randomize(double amount);

    // To the host.
    void SendAutomation(int index);
    void SendAutomationValue(int index, double value);
    /// Sends a slightly different value first, for hosts that ignore what they know already.
    void SendAutomationValueWithChange(int index, double value);
    void SendAllAutomation();

    const int count;
    int firstIndex = 0;              // in the host's list
    RAudioPlugin* plugin = nullptr;  // from when it was added
    RString tag, group;              // parts of the ID
    int orderKey = 0;                // smaller ones come first in the host's list
    bool temporary = false;          // comes and goes, so hosts do not see it; set before it is added
};
