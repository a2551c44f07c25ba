/*
 * Carries numbers between controls and the plug-in's variables or parameter records, in both
 * directions. An edit goes through `RSetting::Set`: the setter and the updates run first, under a
 * settings lock unless the setting is unlocked, then the editor is asked to show settings and the
 * actions run. The way back is `Follow`: the control owns a follower that compares a fresh number
 * with the last one at `OnShowSettings`. The `Tie` functions join both halves for different kinds
 * of control.
 */
#include "editor/setting.h"

#include "editor/editor.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/selector.h"
#include "plugin/parameters/parameter_base.h"
#include "values/value_list.h"

namespace {

// The exact number is stored after the call to the adapter, so it replaces what the host's way may
// have rounded. A record with a flag keeps its state there and not in `value`, and any nonzero
// number means on.
void WriteRecord(RPluginParameterInfo& record, double value) {
    // The host's way tells everybody who depends on the record, but may round the number.
    ParameterMainBase* adapter = record.adapter;
    if (adapter) adapter->plugin->SetParameter(adapter->firstIndex, record.PositionOf(value), false);
    if (record.flag)
        *record.flag = value != 0;
    else
        record.value = value;
    if (REditor* editor = REditor::CurrentOrNull()) editor->plugin.GetEffect().UpdateIfPending();
}

/// A number that is shown and read as the host sees it.
template <class T>
class RRecordNumber final : public RValueNumber<T> {
public:
    explicit RRecordNumber(const RSetting& setting)
        : RValueNumber<T>(setting.As<T>(), T(setting.GetRecord()->minimum), T(setting.GetRecord()->maximum)),
          setting(setting),
          record(*setting.GetRecord()) {
        this->standard = T(record.standard);
        this->scale = record.taper;
    }

    RString FormatValue() const override { return record.GetText(setting.Get()); }
    RString GetContentAt(double position) const override { return record.GetText(record.ValueAt(position)); }
    const RCharFilter& GetValueType() const override {
        return record.read ? RCharFilter::AllFilter : RValueNumber<T>::GetValueType();
    }
    // True only if the setting was changed. NaN is refused before the clamp, which would let it
    // through. With a range of 0 to 1, a read 3 becomes 1; if the setting is 1 already, nothing is
    // written.
    bool Parse(const RString& text) override {
        const std::optional<double> read = record.ReadText(text);
        if (!read || std::isnan(*read)) return false;
        const double value = std::clamp(*read, record.minimum, record.maximum);
        if (value == setting.Get()) return false;
        setting.Set(value);
        return true;
    }

private:
    const RSetting setting;
    const RPluginParameterInfo& record;
};

class RFollower final : public REventTarget {
public:
    // The parameter has been moved from by the time `shown` is set, hence `this->number()`. This
    // relies on `number` being declared before `shown`.
    RFollower(REditor& editor, std::function<double()> number, std::function<void()> show)
        : number(std::move(number)), show(std::move(show)), shown(this->number()) {
        editor.OnShowSettings.Connect(this, &RFollower::OnShowSettings);
    }

private:
    void OnShowSettings(const ROnItemParams<bool>& always) {
        const double now = number();
        // The exchange stands first so that it also happens when `always.item` is set; behind the
        // `||` it would be skipped and leave an old number in `shown`. No member is touched after
        // the call.
        if (std::exchange(shown, now) != now || always.item)
            std::function<void()>{show}();  // it may end this object
    }

    const std::function<double()> number;
    const std::function<void()> show;
    double shown;
};

/// For what is costly, or would undo the work of others.
void OnChange(RControl& control, const std::function<double()>& number, double shown,
              std::function<void()> show) {
    // A follower calls a copy of this function, so a number captured by value would be lost with
    // that copy; the shared one outlasts it. The test also drops forced calls where the number is
    // the same.
    Follow(control, number, [=, shown = std::make_shared<double>(shown)] {
        const double now = number();
        if (std::exchange(*shown, now) != now) show();
    });
}

// Controls are taken to start enabled: if the setting is enabled at first, nothing is called; if
// it is not, 0 differs from 1 and the control is disabled at once.
void FollowEnabling(RControl& control, const RSetting& setting) {
    OnChange(
        control, [=] { return setting.IsEnabled(); }, true,
        [=, &control] { control.SetEnabled(setting.IsEnabled()); });
}

/// These repaint whenever they are asked to.
void FollowSwitch(RControl& control, const RSetting& setting) {
    OnChange(
        control, [=] { return setting.Get(); }, setting.Get(), [&control] { control.Update(); });
    FollowEnabling(control, setting);
}

}  // namespace

RSetting::RSetting(std::function<double()> get, std::function<void(double)> set,
                   std::function<bool()> present)
    : get(std::move(get)), set(std::move(set)), present(std::move(present)) {}

// Only a reference to the record is kept, so it must outlive all copies of the setting. With an
// adapter, automation becomes the first action, and those added by `Afterwards` run behind it.
RSetting::RSetting(RPluginParameterInfo& record)
    : get([&record] { return record.flag ? record.flag->Get() : record.value.Get(); }),
      set([&record](double value) { WriteRecord(record, value); }),
      enabled([&record] { return record.enabled.Get(); }),
      record(&record),
      isFlag(record.kind == RParameterKind::Switch || record.kind == RParameterKind::Group) {
    *this = SendAs(record.adapter);
}

// The editor is looked up at each read, so a setting may be made before there is one; without one
// the read takes no lock.
std::function<double()> RSetting::WhileNoStateLoads(std::function<double()> read) {
    return [read = std::move(read)] {
        REditor* editor = REditor::CurrentOrNull();
        if (!editor) return read();
        const RLocker state(editor->plugin.stateLock);
        return read();
    };
}

RSetting RSetting::Then(std::function<void()> update) const {
    RSetting copy = *this;
    copy.updates.push_back(std::move(update));
    return copy;
}

RSetting RSetting::Afterwards(std::function<void()> action) const {
    RSetting copy = *this;
    copy.actions.push_back(std::move(action));
    return copy;
}

RSetting RSetting::SendAs(RAudioPlugin::AutomationAdapter* adapter, int index) const {
    return adapter ? Afterwards([=] { adapter->SendAutomation(index); }) : *this;
}

RSetting RSetting::EnabledIf(std::function<bool()> condition) const {
    RSetting copy = *this;
    copy.enabled = std::move(condition);
    return copy;
}

RSetting RSetting::Unlocked() const {
    RSetting copy = *this;
    copy.locks = false;
    return copy;
}

void RSetting::Set(double value) const {
    {
        std::optional<RSettingsLock> lock;
        if (locks) lock.emplace();
        set(value);
        for (const auto& update : updates) update();
    }
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
    // Looping over a copy keeps the remaining actions alive if this setting is destroyed along
    // with its control.
    for (const auto& action : std::vector(actions)) action();  // one of them may end the control
}

// Kinds that are neither continuous nor an enumeration become whole numbers. A setting of a plain
// variable has no record, so it needs a maker of its own.
std::unique_ptr<RValue> MakeRecordValue(const RSetting& setting) {
    const RPluginParameterInfo* record = setting.GetRecord();
    if (!record) throw RException("The setting has no range.");
    if (record->kind == RParameterKind::Continuous) return std::make_unique<RRecordNumber<double>>(setting);
    if (record->kind != RParameterKind::Enumeration) return std::make_unique<RRecordNumber<int>>(setting);
    auto list = std::make_unique<RValueEnum>(setting.As<int>(), record->names);
    list->standard = static_cast<int>(record->standard);
    return list;
}

RValueMaker AsChoice(RNameTable names) {
    return [=](const RSetting& setting) { return std::make_unique<RValueEnum>(setting.As<int>(), names); };
}

// The value has to be in place first, because `Follow` calls the control's `Update` at once.
void Tie(RControlValue& control, const RSetting& setting, const RValueMaker& value) {
    control.SetValue(value ? value(setting) : MakeRecordValue(setting));
    Follow(control, setting);
}

void Tie(RSelector& selector, const RSetting& setting, const RValueMaker& value) {
    if (selector.GetItemCount() > 0 && !value)
        selector.SetSelectedRef(setting.As<int>());
    else
        selector.SetValue(value ? value(setting) : MakeRecordValue(setting));
    FollowSwitch(selector, setting);
}

void Tie(RCheckBox& box, const RSetting& setting) {
    box.SetCheckRef(setting.As<int>());
    FollowSwitch(box, setting);
}

void Tie(RButton& button, const RSetting& setting) {
    button.switchable = true;
    button.SetSwitchedRef(setting.As<bool>());
    FollowSwitch(button, setting);
}

// The follower belongs to the owner, which is what gets refreshed. Unlike the other switches, this
// one doesn't follow the setting's enabled state.
void Tie(RControl& owner, RCaptionButton& button, const RSetting& setting) {
    button.isSwitch = true;
    button.state = setting.As<bool>();
    OnChange(
        owner, [=] { return setting.Get(); }, setting.Get(), [&owner] { owner.Refresh(); });
}

void Follow(RControl& control, const RSetting& setting) {
    Follow(
        control, [=] { return setting.Get(); }, [&control] { control.Update(); });
    FollowEnabling(control, setting);
}

void Follow(RControl& control, std::function<double()> number, std::function<void()> show) {
    show();
    if (REditor* editor = REditor::CurrentOrNull())
        control.AddOwnedObject<RFollower>(*editor, std::move(number), std::move(show));
}
