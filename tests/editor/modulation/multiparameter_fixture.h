/*
 * Adds to the modulator fixture what the multiparameter tests need: access to the strip's buttons,
 * texts on screen, the prompt of a value control and ready-made targets. Enter() works through the
 * prompt in front, whereas AddTarget() changes the plug-in directly and then runs Idle() for the
 * editor.
 */
#pragma once
#include "gui/controls/value_control.h"
#include "modulator_fixture.h"

/// The editor, and somebody who works with its multiparameters.
class MultiParameterFixture : public ModulatorFixture {
public:
    RButton& StripButton(int index) {
        return Find<RButton>(Editor(), "multiparam" + RString::FromInteger(index));
    }
    RControl& OpenMultiParameter(int index = 0) {
        // Clicks near the upper edge, on the button itself and not on a control inside it. While
        // learning, this click ends it and no window opens, so the result is then whatever is in
        // front.
        Click(StripButton(index), {Middle(StripButton(index)).x, 8});
        return Top();
    }
    void ChooseFromPencil(int index, int row) {
        Click(Find(StripButton(index), "Menu"));
        Choose(row);
    }
    static std::string TextIn(const RControl& within, const RString& path) {
        return Find<RControlContent>(within, path).GetContent().GetText().ToUTF8();
    }
    /// Into the prompt of a value control.
    void Enter(RControl& control, const RString& text) {
        Run([&] { dynamic_cast<RControlValue&>(control).AskValue(); });
        Type(text);
        Click("Ok");
    }

    /// Over its whole range.
    void AddTarget(RMultiParameter& multiParameter, const char* parameter, std::vector<float> banks = {}) {
        RTargetParameter target;
        target.AssignParameter(plugin, IndexOf(parameter));
        target.rangeMode = RRangeMode::Interval;
        target.records[RTargetParameter::Value].value = 0;
        target.records[RTargetParameter::MaxValue].value = 1;
        // Fills the first banks and leaves the others as they were. The list must not be longer
        // than the array.
        std::ranges::copy(banks, target.bankValues.begin());
        RParameterToEditContainer& targets = multiParameter.targets;
        // Asked before inserting, since the list counts as used afterwards. An unused list holds
        // an empty target, which has to go.
        const bool isFirst = !targets.IsInUse();
        targets.InsertTarget(targets.GetCount(), target);
        if (isFirst) targets.RemoveTarget(0);
        Idle();
    }

    static constexpr const char *kMix = "Dry/wet", *kFrequency = "Filter 1 - Frequency";
    // Must stay in front of `first`, which is initialized from it: members are initialized in the
    // order of their declaration.
    std::array<RMultiParameter, 4>& all = plugin.modulation.multiParameters;
    RMultiParameter& first = all[0];
};
