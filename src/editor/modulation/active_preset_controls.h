#pragma once
#include <optional>
#include <span>

#include "editor/modulation/multiparameter_controls.h"
#include "gui/controls/panel.h"

/// A knob or a button for each multiparameter that has a name to show, in panels by their groups.
class RActivePresetControls final : public RContainer {
public:
    RActivePresetControls(RControl* parent, const RString& key, std::span<RMultiParameter> multiParameters)
        : RContainer(parent, key), multiParameters(multiParameters) {}

    /// Builds the controls anew if they are to be others.
    void Update() override;

private:
    struct Entry {
        RMultiParameter* multiParameter;
        RMultiParameterTexts texts;
        bool isSwitch;
        friend bool operator==(const Entry&, const Entry&) = default;
    };

    std::vector<Entry> ListEntries() const;
    void BuildActivePresetEditor(const std::vector<Entry>& entries);
    static RControl& AddButton(RControl& cell, const Entry& entry);
    static RControl& AddKnob(RControl& cell, const Entry& entry);

    const std::span<RMultiParameter> multiParameters;
    std::optional<std::vector<Entry>> shown;
};
