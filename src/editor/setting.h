#pragma once
#include <functional>
#include <memory>

#include "core/atomic_value.h"
#include "core/name_table.h"
#include "plugin/audio_plugin.h"
#include "values/unit_values.h"

class RButton;
class RCaptionButton;
class RCheckBox;
class RControl;
class RControlValue;
class RPluginParameterInfo;
class RSelector;

/// One number, flag or choice of the plug-in, as a control reads and writes it.
///
///     modulator.settings.parameters[Attack]      // a record: it knows its range, text and host parameter
///     modulator.settings.hiSpeed                 // any variable, atomic or not
///     RSetting(adsr.attack).Then([&] { adsr.Update(); }).SendAs(adapter, 1)
///     RSetting(plugin.gainCompensation).Afterwards([&] { plugin.InitProcessing(); })
///     RSetting([=] { return AttackOf(i); }, [=](double time) { SetAttackOf(i, time); })
///
/// Reading never waits for a block; a getter takes the locks that it needs. Only the user's edits write: with
/// an `RSettingsLock` the new value and `Then`; without it the automation and `Afterwards`. What a setting
/// refers to outlives its control; what can be replaced meanwhile is found anew by functions. A window's
/// state file never holds one.
class RSetting {
public:
    RSetting(RPluginParameterInfo& record);
    template <class T>
    RSetting(RAtomicValue<T>& variable)
        : RSetting([&variable] { return ToNumber(variable.Get()); },
                   [&variable](double value) { variable = FromNumber<T>(value); }) {
        isFlag = std::is_same_v<T, bool>;
    }
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) RSetting(T& variable)
        : RSetting(WhileNoStateLoads([&variable] { return ToNumber(ReadWhole(variable)); }),
                   [&variable](double value) { WriteWhole(variable, FromNumber<T>(value)); }) {
        isFlag = std::is_same_v<T, bool>;
    }
    /// While `present` answers false, controls show nothing and both functions must be harmless.
    RSetting(std::function<double()> get, std::function<void(double)> set,
             std::function<bool()> present = {});

    // Each of these gives a changed copy.
    /// Brings the model up to date, before a block can see the new value.
    RSetting Then(std::function<void()> update) const;
    RSetting Afterwards(std::function<void()> action) const;
    /// Edits go to the host as this parameter of the adapter, which may be null.
    RSetting SendAs(RAudioPlugin::AutomationAdapter* adapter, int index = 0) const;
    /// The control is enabled by this in place of the record's own flag.
    RSetting EnabledIf(std::function<bool()> condition) const;
    /// For a setter that takes its own locks, or needs none.
    RSetting Unlocked() const;

    double Get() const { return get(); }
    /// An edit of the user's.
    void Set(double value) const;
    bool IsPresent() const { return !present || present(); }
    bool IsEnabled() const { return !enabled || enabled(); }
    bool IsFlag() const { return isFlag; }
    /// Null for any other setting.
    RPluginParameterInfo* GetRecord() const { return record; }

    /// For the constructor of a value: `RValuePan(setting.As<double>(), -1, 1)`.
    template <class T>
    RValueRef<T> As() const {
        return {[get = get] { return FromNumber<T>(get()); },
                [self = *this](T value) { self.Set(ToNumber(value)); }, present};
    }

private:
    /// A block writes a plain variable in one piece, but a state is loaded into it in any way.
    static std::function<double()> WhileNoStateLoads(std::function<double()> read);
    template <class T>
    static double ToNumber(T value) {
        if constexpr (std::is_enum_v<T>)
            return static_cast<int>(value);
        else
            return static_cast<double>(value);
    }
    template <class T>
    static T FromNumber(double number) {
        if constexpr (std::is_enum_v<T>)
            return static_cast<T>(static_cast<int>(number));
        else
            return static_cast<T>(number);
    }

    std::function<double()> get;
    std::function<void(double)> set;
    std::function<bool()> present, enabled;
    std::vector<std::function<void()>> updates, actions;
    RPluginParameterInfo* record = nullptr;
    bool isFlag = false, locks = true;
};

// --- Range and text ---

/// Makes the value that shows a setting. An empty one stands for `MakeRecordValue`.
using RValueMaker = std::function<std::unique_ptr<RValue>(const RSetting& setting)>;

/// As the setting's record says: a number or a list of names.
std::unique_ptr<RValue> MakeRecordValue(const RSetting& setting);

/// `AsNumber<RValueTimeMS>(0, 1, 0.01, RScale::Square)`. Without a scale the kind keeps its own.
template <class Value>
RValueMaker AsNumber(double minimum, double maximum, double standard, std::optional<RScale> scale = {},
                     const char* format = nullptr) {
    using Number = decltype(Value::minimum);
    return [=](const RSetting& setting) {
        auto value = std::make_unique<Value>(setting.As<Number>(), Number(minimum), Number(maximum));
        value->standard = Number(standard);
        if (scale) value->scale = *scale;
        if (format) value->format = format;
        return value;
    };
}
RValueMaker AsChoice(RNameTable names);

// --- Tying a control to a setting: it writes the setting, and shows what others do to it ---

void Tie(RControlValue& control, const RSetting& setting, const RValueMaker& value = {});
/// A selector that has items already keeps them, and the setting is the index.
void Tie(RSelector& selector, const RSetting& setting, const RValueMaker& value = {});
void Tie(RCheckBox& box, const RSetting& setting);
/// Makes it a switch.
void Tie(RButton& button, const RSetting& setting);
void Tie(RControl& owner, RCaptionButton& button, const RSetting& setting);

/// The second half of `Tie`, for a control that got its values by `As`: updates and enables it.
void Follow(RControl& control, const RSetting& setting);
/// Calls `show` now, whenever the number has changed, and after every edit and replacement of settings, for
/// as long as the control lives. Without an editor only now.
void Follow(RControl& control, std::function<double()> number, std::function<void()> show);
