#pragma once
#include <cstdint>
#include <functional>
#include <variant>
#include <vector>

#include "plugin/parameters/automation_adapter.h"
#include "values/range.h"
#include "values/units.h"

class RPlugin;

/// One number of a modulation object, and how hosts see it.
struct RSpecialField {
    RString name;
    std::variant<double*, float*, int8_t*> variable;
    RRange range;
    const RUnit* unit = &kPercentsFrom01;
    int choices = 0;  // whole numbers below this; 0 for a continuous field

    double At(double position) const;
};

/// A whole modulation object as a run of host parameters. The object holds the values; what comes from the
/// host is written with the processing lock held, and read without it.
class ParameterSpecial : public RAudioPlugin::AutomationAdapter {
public:
    void SetParameter(int index, double position, bool silent) override;
    double GetParameter(int index) const override;
    RString GetParameterName(int index) const override { return fields[index].name; }
    RString GetParameterGroup(int) const override { return JoinWithDash(JoinWithDash(group, name), part); }
    RString GetParameterValueName(int index) const override;
    RString GetParameterValueNameFrom01(int index, double position) const override;
    double ParseParameterValueName(int index, const RString& text) const override;
    bool IsInterpolated(int) const override { return true; }
    bool GlidesWhenSetOnly() const override { return true; }

    RString name;               // of the object
    RPlugin* effect = nullptr;  // whose object it is; null for one of the layers around the effect
    /// Called after every change, silent or not, with the processing lock held.
    std::vector<std::function<void()>> callbacks;

protected:
    ParameterSpecial(std::vector<RSpecialField> fields, const RString& part = {});

    virtual bool Exists(int /*index*/) const { return true; }
    virtual double Read(int index) const;
    virtual void Write(int index, double value);
    /// Makes a written value count; false when it means nothing to anyone.
    virtual bool Apply(int index) = 0;
    void Changed(bool silent);

private:
    const std::vector<RSpecialField> fields;
    const RString part;  // of the object, when it has several adapters
};
