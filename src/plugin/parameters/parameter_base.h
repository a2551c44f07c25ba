#pragma once
#include <functional>
#include <vector>

#include "plugin/effects/effect_interface.h"
#include "plugin/parameters/automation_adapter.h"

/// Base of the adapters that stand for one parameter record. The record holds the value and the names.
class ParameterMainBase : public RAudioPlugin::AutomationAdapter {
public:
    RString GetParameterName(int) const override { return record->name; }
    RString GetParameterGroup(int) const override {
        return JoinWithDash(JoinWithDash(record->group, record->subGroup), panelName);
    }
    bool CanRandomize() const override { return record->randomizable; }

    RPluginParameterInfo* record = nullptr;
    RString panelName;  // of the group header in front of the record
};

/// For the records of the effect's own table.
class ParameterBase : public ParameterMainBase {
public:
    void Randomize(double amount) override { record->Randomize(amount); }

    RPlugin* effect = nullptr;
    int position = 0;  // in the effect's table

protected:
    /// Called after every change of the record.
    void Changed(bool silent) {
        if (silent) return;
        effect->ParameterChanged(position);
        if (record->fullUpdate) effect->description.updatePending = true;
        plugin->NeedUpdateEditor(*this);
    }
};

/// For records that the layers around the effect own.
class ParameterBaseCustom : public ParameterMainBase {
public:
    /// Called after every change, silent or not, with the processing lock held.
    std::vector<std::function<void()>> callbacks;

protected:
    void Changed(bool silent) {
        if (!silent && plugin) plugin->NeedUpdateEditor(*this);
        for (const auto& callback : callbacks) callback();
    }
};
