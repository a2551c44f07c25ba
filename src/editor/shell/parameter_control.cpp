/*
 * Turns the record of a parameter into a matching control. The kind of the parameter and its
 * layout flags choose the class, the control is tied to the setting in both directions, and then
 * help and finer steps are added. A setting passed in must have a record, since it is dereferenced
 * without a test.
 */
#include "editor/shell/parameter_control.h"

#include "core/string_format.h"
#include "editor/editor.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"

namespace {

constexpr int kSelectorHeight = 24;

template <class Control, class... Arguments>
Control& AddTied(RControl& parent, const RSetting& setting, Arguments&&... arguments) {
    // The parameter's key also names the control.
    Control& control = parent.Add<Control>(setting.GetRecord()->key, std::forward<Arguments>(arguments)...);
    Tie(control, setting);
    return control;
}

RString ReadText(const RPluginParameterInfo& record) {
    // The text is copied under the lock, so the caller can use it after the lock is gone.
    const RSettingsLock lock;
    return record.text;
}

RControl& AddText(RControl& parent, const RSetting& setting) {
    RPluginParameterInfo& record = *setting.GetRecord();
    REdit& edit = parent.Add<REdit>(record.key, RString(), true);
    edit.flags.enableSaveState = false;
    edit.OnNotify.Connect(&edit, [&record, setting](REdit* edit, auto&) {
        {
            // The inner block releases the lock before Set announces the edit.
            const RSettingsLock lock;
            record.text = edit->GetText();
        }
        setting.Set(setting.Get());  // has the edit announced
    });
    // Only a new text is shown: what the user has just typed may not have reached the record yet.
    Follow(
        edit, [&record] { return record.enabled.Get(); },
        [&record, &edit, shown = std::make_shared<RString>()] {
            edit.SetEnabled(record.enabled);
            const RString text = ReadText(record);
            // Suppose the record holds abc and the user types abcd. While the record still says
            // abc, it equals what was last shown, and the edit is left alone. If a preset then
            // brings xyz, it differs from both and is put into the edit.
            if (std::exchange(*shown, text) != text && text != edit.GetText()) edit.SetText(text);
        });
    return edit;
}

RControl& AddChoice(RControl& parent, const RSetting& setting) {
    if (!setting.GetRecord()->layout.selector) return AddTied<RSwitcher>(parent, setting);
    RSelector& selector = AddTied<RSelector>(parent, setting);
    selector.minimalClientSize.y = kSelectorHeight;
    return selector;
}

RParameterControl AddNumber(RControl& parent, const RSetting& setting, RValueControlKind kind) {
    const RPluginParameterInfo& record = *setting.GetRecord();
    // This flag outweighs the kind of control the caller asks for, but for whole numbers alone.
    if (record.kind == RParameterKind::Integer && record.layout.switcher)
        return {&AddTied<RSwitcher>(parent, setting)};
    switch (kind) {
        case RValueControlKind::Knob:
            // Controls that are given the parameter's name set the second member to false; the
            // others keep its default.
            return {&AddTied<RKnob>(parent, setting, RValueHolder(), record.name), false};
        case RValueControlKind::Button:
            return {&AddTied<RValueButton>(parent, setting)};
        default:
            return {&AddTied<RTracker>(parent, setting)};
    }
}

RParameterControl AddControl(RControl& parent, const RSetting& setting, RValueControlKind kind) {
    const RPluginParameterInfo& record = *setting.GetRecord();
    switch (record.kind) {
        case RParameterKind::Continuous:
        case RParameterKind::Integer:
            return AddNumber(parent, setting, kind);
        case RParameterKind::Enumeration:
            return {&AddChoice(parent, setting)};
        case RParameterKind::Switch:
            if (record.layout.button) return {&AddTied<RButton>(parent, setting, record.name), false};
            return {&AddTied<RCheckBox>(parent, setting, record.name), false};
        case RParameterKind::Text:
            return {&AddText(parent, setting)};
        default:
            // A parameter of another kind gets no control, and CreateParameterControl returns this
            // empty result as it is.
            return {};
    }
}

RString GetHelp(const RPluginParameterInfo& record) {
    const bool isNumber = record.kind == RParameterKind::Continuous || record.kind == RParameterKind::Integer;
    // The range is an addition to existing help. A number without help gets none, not even its
    // range.
    if (!isNumber || record.help.IsEmpty()) return record.help;
    return record.help + RString(RStringFormat("<p><range>Range: {0} to {1}, default {2}</range>")
                                 << record.GetText(record.minimum) << record.GetText(record.maximum)
                                 << record.GetText(record.standard));
}

/// The controls of the main window move in half the steps of all others.
void RefineSteps(RControl& control) {
    auto* shown = dynamic_cast<RControlValue*>(&control);
    // Both casts may fail: a text edit or a value that isn't a number of type double keeps its
    // steps.
    auto* number = shown ? dynamic_cast<RValueNumber<double>*>(shown->GetValue()) : nullptr;
    if (!number) return;
    // A step of 0.1 becomes 0.05. As the present value is halved, this must run once for each
    // control, and after Tie.
    number->step /= 2;
    number->maximumStep /= 2;
}

}  // namespace

RParameterControl CreateParameterControl(const RSetting& setting, RControl& parent, RValueControlKind kind) {
    const RParameterControl made = AddControl(parent, setting, kind);
    if (!made.control) return made;
    made.control->SetHelp(GetHelp(*setting.GetRecord()));
    RefineSteps(*made.control);
    return made;
}
