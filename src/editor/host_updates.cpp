/*
 * Reads parameter values and sends them to the host after an edit. The overloads of
 * SendOwnParameters send everything that belongs to a record or an object, while EditAndTellHost
 * and the pair ReadRanges and SendRanges compare values from before and after and send what
 * differs.
 */
#include "editor/host_updates.h"

#include "editor/editor.h"
#include "effect/modulation/modulator.h"
#include "effect/modulation/multiparameter.h"
#include "plugin/parameters/parameter_base.h"

namespace {

// Naming the base class skips any override of SendAutomation in the plug-in. An adapter with
// firstIndex 12 and count 3 sends 12, 13 and 14.
void SendPastLearning(const RAudioPlugin::AutomationAdapter& adapter) {
    RAudioPlugin& plugin = *adapter.plugin;
    for (int index = adapter.firstIndex; index < adapter.firstIndex + adapter.count; index++)
        plugin.RAudioPlugin::SendAutomation(index, plugin.GetParameter(index));
}

/// The parameters of an object bear the tag of its first target.
void SendTagged(RParameterToEditContainer& targets) {
    const RString& tag = targets.GetRecord(0, RTargetParameter::Value).adapter->tag;
    // The callback returns false so that the search goes on past the first adapter with the tag.
    targets.plugin.FindAutomationAdapter([&](const RAudioPlugin::AutomationAdapter& adapter) {
        if (adapter.tag == tag) SendPastLearning(adapter);
        return false;
    });
}

// The order is fixed, target by target, since SendRanges matches old and new values by position.
std::vector<const RPluginParameterInfo*> ListRanges(RParameterToEditContainer& targets) {
    std::vector<const RPluginParameterInfo*> ranges;
    for (int target = 0; target < targets.kAutomatedTargets; target++)
        for (int record = 0; record < RTargetParameter::kRecords; record++)
            ranges.push_back(&targets.GetRecord(target, static_cast<RTargetParameter::Record>(record)));
    return ranges;
}

std::vector<double> ReadParameters(const RAudioPlugin& plugin) {
    std::vector<double> values(plugin.GetParameterCount());
    for (int i = 0; i < std::ssize(values); i++) values[i] = plugin.GetParameter(i);
    return values;
}

}  // namespace

void SendOwnParameters(const RPluginParameterInfo& record) {
    if (record.adapter) SendPastLearning(*record.adapter);
}

void SendOwnParameters(RLFO& modulator) {
    SendTagged(modulator.targets);
}

void SendOwnParameters(RMultiParameter& multiParameter) {
    SendTagged(multiParameter.targets);
    SendOwnParameters(multiParameter.value);
}

void EditAndTellHost(const std::function<void()>& edit) {
    RAudioPlugin& plugin = REditor::Current().plugin;
    std::vector<double> before, after;
    {
        // Held over both readings and the edit, and released before the host is called.
        const RSettingsLock lock;
        before = ReadParameters(plugin);
        edit();
        after = ReadParameters(plugin);
    }
    for (int i = 0; i < std::ssize(after); i++)
        if (after[i] != before[i]) plugin.RAudioPlugin::SendAutomation(i, after[i]);
}

std::vector<double> ReadRanges(RParameterToEditContainer& targets) {
    std::vector<double> values;
    for (const RPluginParameterInfo* range : ListRanges(targets)) values.push_back(range->value);
    return values;
}

// The values in `before` must come from ReadRanges on the same targets, as they are compared by
// index.
void SendRanges(RParameterToEditContainer& targets, const std::vector<double>& before) {
    const std::vector<const RPluginParameterInfo*> ranges = ListRanges(targets);
    for (size_t i = 0; i < ranges.size(); i++)
        if (ranges[i]->value != before[i]) SendOwnParameters(*ranges[i]);
}
