#include "editor/host_updates.h"

#include "effect/modulation/modulator.h"
#include "effect/modulation/multiparameter.h"
#include "plugin/parameters/parameter_base.h"

namespace {

void SendPastLearning(const RAudioPlugin::AutomationAdapter& adapter) {
    RAudioPlugin& plugin = *adapter.plugin;
    for (int index = adapter.firstIndex; index < adapter.firstIndex + adapter.count; index++)
        plugin.RAudioPlugin::SendAutomation(index, plugin.GetParameter(index));
}

/// The parameters of an object bear the tag of its first target.
void SendTagged(RParameterToEditContainer& targets) {
    const RString& tag = targets.GetRecord(0, RTargetParameter::Value).adapter->tag;
    targets.plugin.FindAutomationAdapter([&](const RAudioPlugin::AutomationAdapter& adapter) {
        if (adapter.tag == tag) SendPastLearning(adapter);
        return false;
    });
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
