#pragma once
#include "editor/setting_rows.h"

class RAssignedParameter;
class RListBox;

/// One table of MIDI assignments: its rows in a list, and beside it the settings of the selected one.
class RMIDIAssignmentPanel final : public RPanel {
public:
    /// What the assignments of controllers and notes have in common.
    struct Assignment {
        RPluginParameterInfo& enabled;
        RAssignedParameter& parameter;
        RAtomicValue<int>&channel, &number;
        bool learns = false;
    };

    RMIDIAssignmentPanel(RControl* parent, const RPanelTitle& title, const RString& listKey,
                         const RSetting& onOff, std::vector<Assignment> assignments);

    /// Its owner adds the controller or the note to the first, and what is left to the second.
    RPanel& GetMIDIPanel() const { return *midi; }
    RPanel& GetValuesPanel() const { return *values; }

    /// That setting of whichever row is selected.
    RSetting OfSelected(std::function<RSetting(int row)> settingOf) const;
    /// Shows a position in the terms of the selected row's parameter.
    RValueMaker AsPosition(double standard) const;

    void SelectAndLearn(int row);
    /// Teaches every row that learns.
    void Learn(int channel, int number);

private:
    class Row;

    int GetSelected() const;
    RString GetNameOf(int row) const;
    void AddList(const RString& key);
    void AddParameterButton();
    void NameUnusedRows();
    void OnChooseParameter(const ROnClickParams&);

    RAudioPlugin& plugin;
    std::vector<Assignment> assignments;
    RListBox* list;
    RPanel *midi, *values;
};

// What the preset switch has too.
void AddEnableSwitch(RControl& panel, const RSetting& onOff);
void AddLearnSwitch(RControl& panel, const RSetting& learns);
RSettingRow MakeChannelRow(const RSetting& channel);
