#pragma once
#include "editor/setting.h"
#include "effect/modulation/target_container.h"
#include "gui/controls/panel.h"

class REnvelopeEditorControl;
class RListBox;

/// MIDI controllers have the same modes.
extern const char* const kRangeModeHelp;

/// The targets of a modulator or a multiparameter, and the settings of the selected one. Its owner puts the
/// four parts where it wants them, the list first.
///
/// Nothing here keeps a target: each is found by its index for every look and every edit, so the list may be
/// replaced at any time.
class RTargetListPanel final : public RPanel {
public:
    enum class Owner {
        Modulator,  ///< a parameter that it lets go gets its own value back
        MultiParameter,
    };
    RTargetListPanel(RControl* parent, const RString& key, RParameterToEditContainer& targets, Owner kind);

    /// With its buttons to add and delete.
    RListBox& AddList(RLayout& layout);
    /// As a row of the holder's grid.
    void AddParameterButton(RControl& holder);
    /// From the range mode to the two check boxes.
    void AddRange(RControl& holder);
    REnvelopeEditorControl& AddShape(RLayout& layout);

    int GetSelected() const { return selected; }
    int GetTargetCount() const;
    /// The parameter that a target moves; 0 for one that is gone.
    int GetParameterOf(int target) const;

    /// Stands for the index of whichever target is selected.
    static constexpr int kSelected = -1;
    /// A number or flag of a target: `SettingOf([](RTargetParameter& t) -> auto& { return t.invert; })`.
    template <class Field>
    RSetting SettingOf(Field field, int index = kSelected) const {
        return MakeSetting(
            index, [field](RTargetParameter& target) { return RSetting(field(target)).Get(); },
            [field](RTargetParameter& target, double value) {
                RSetting(field(target)).Unlocked().Set(value);
            });
    }

private:
    class Row;

    /// Runs `use` with the list's lock, if there is such a target.
    void WithTarget(int index, const std::function<void(RTargetParameter&)>& use) const;
    RSetting MakeSetting(int index, std::function<double(RTargetParameter&)> get,
                         std::function<void(RTargetParameter&, double)> set) const;
    RSetting MakeRangeSetting(RTargetParameter::Record record) const;
    RString GetNameOf(int target) const;
    void SetTargetEnabled(int index, bool on);
    void UpdateParameterList();
    void ShowSelected();
    void TakeHostValues();
    /// Gives the parameter its own value back, if a modulator moves it.
    void ReleaseSelected();

    void OnTargetSelected(const ROnNotifyParams&);
    void OnListDoubleClick(const ROnClickParams& click);
    void OnChooseParameter(const ROnClickParams&);
    void OnAddParameter(const ROnClickParams&);
    void OnDeleteParameter(const ROnClickParams&);
    void OnShapeChanged(const ROnNotifyParams&);
    void OnTargetsReplaced(const ROnItemParams<const RParameterToEditContainer*>& replaced);
    void OnParameterChanged(const ROnItemParams<RAudioPlugin::AutomationAdapter*>& changed);

    RParameterToEditContainer& targets;
    const Owner kind;
    int selected = 0;
    RListBox* list = nullptr;
    REnvelopeEditorControl* shape = nullptr;
};
