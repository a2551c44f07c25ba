/*
 * Lets the user pick a plug-in parameter from a tree, and makes values that hold a position from 0
 * to 1 but are shown and typed as that parameter's text. Both reach the plug-in through the
 * current editor, so one must exist when they are used.
 */
#include "editor/modulation/parameter_chooser.h"

#include <cmath>

#include "core/translate.h"
#include "editor/editor.h"
#include "gui/lists/grouped_selector.h"

namespace {

class RValuePosition final : public RValueNumber<double> {
public:
    // The parameter comes as a function and is asked for at each use, so the text follows when
    // another parameter is chosen.
    RValuePosition(const RSetting& setting, std::function<int()> parameter)
        : RValueNumber(setting.As<double>(), 0, 1), parameter(std::move(parameter)) {}

    RString FormatValue() const override { return GetContentAt(GetNormalized()); }
    RString GetContentAt(double position) const override {
        return plugin.GetParameterValueNameFrom01(parameter(), position);
    }
    const RCharFilter& GetValueType() const override { return RCharFilter::AllFilter; }
    bool Parse(const RString& text) override {
        // NaN marks text that the parameter cannot read, and is refused before clamping, which
        // would let it through. A position of 1.2 becomes 1.
        const double position = plugin.ParseParameterValueName(parameter(), text);
        return !std::isnan(position) && SetNormalized(std::clamp(position, 0.0, 1.0));
    }

private:
    const RAudioPlugin& plugin = REditor::Current().plugin;
    const std::function<int()> parameter;
};

}  // namespace

std::optional<int> ChooseParameter(RControl& asker, int preselected) {
    const RAudioPlugin& plugin = REditor::Current().plugin;
    RStringListBoxWithTreeWindow window("ParameterSelector", RTranslate("Select parameter"),
                                        RTranslate("Global"));
    const int count = plugin.GetTotalParameterCount();
    for (int i = 0; i < count; i++) {
        RArray<RString> path;
        // An id such as "Band - Gain" becomes the path Band, Gain, while the item keeps the plain
        // index that is returned in the end.
        plugin.GetParameterID(i).Split(RString(" - "), path);
        window.selector.AddItem(path, i);
    }
    // Needs at least one parameter, since std::clamp requires a lower bound that is not above the
    // upper one.
    window.selector.SelectItem(std::clamp(preselected, 0, count - 1));
    const std::optional<int64_t> chosen = window.Ask(asker);
    return chosen ? std::optional(static_cast<int>(*chosen)) : std::nullopt;
}

RValueMaker AsPositionOf(std::function<int()> parameter, double standard) {
    return [=](const RSetting& setting) {
        auto value = std::make_unique<RValuePosition>(setting, parameter);
        value->standard = standard;
        return value;
    };
}
