/*
 * Handles the parameter side of the VST3 adapter: describes parameters to the host, sends the
 * plug-in's edits out and applies the host's changes. The host's list holds the plug-in's
 * parameters, then the bypass, then hidden ones that carry MIDI controllers. An outgoing edit is
 * either kept in `moves` for the next block or goes to the handler at once. Incoming values take
 * effect through ApplyParameterChange as part of a block, not in setParamNormalized.
 */
#include <algorithm>

#include "core/string_format.h"
#include "hosts/vst3/adapter.h"
#include "hosts/vst3/parameter_ids.h"

using namespace vst3;

namespace {
void WriteText(const RString& text, Text128& target) {
    // Cut at 127 because the terminating zero, which the next line copies along, needs the last
    // place.
    const std::u16string units = text.Mid(0, 127).ToWide();
    std::copy_n(units.c_str(), units.size() + 1, target);
}
}  // namespace

int32_t RAudioPluginVST3Adapter::getParameterCount() {
    return plugin->GetParameterCount() + 1 + kControllerCount;
}

Result RAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo* info) {
    if (index < 0 || index >= getParameterCount()) return kInvalidArgument;
    return Guarded("RAudioPluginVST3Adapter::getParameterInfo", kFalse, [&] {
        *info = {};
        const int own = plugin->GetParameterCount();
        if (index < own) {
            // The id is the position, so reordering the plug-in's parameters would change what a
            // host's saved automation refers to.
            info->id = index;
            WriteText(plugin->GetParameterID(index), info->title);
            // One step makes a switch with two states; zero steps mean a continuous value.
            info->stepCount = plugin->GetParameterType(index) == 4;
            info->defaultValue = static_cast<float>(plugin->GetParameterDefaultValue(index));
            info->flags = kCanAutomate;
        } else if (index == own) {
            info->id = kBypassId;
            WriteText("Bypass", info->title);
            info->stepCount = 1;
            info->flags = kCanAutomate | kIsBypass;
        } else {
            // With 10 parameters the bypass has index 10 and index 11 is controller 0, titled
            // "Controller 1". No flags are set, so these aren't offered for automation.
            const int controller = index - own - 1;
            info->id = kFirstControllerId + controller;
            WriteText(RStringFormat("Controller {0}") << controller + 1, info->title);
        }
        return kOk;
    });
}

Result RAudioPluginVST3Adapter::getParamStringByValue(uint32_t id, double value, Text128 out) {
    return Guarded("RAudioPluginVST3Adapter::getParamStringByValue", kFalse, [&] {
        WriteText(plugin->GetParameterValueNameFrom01(static_cast<int>(id), value),
                  *reinterpret_cast<Text128*>(out));
        return kOk;
    });
}

Result RAudioPluginVST3Adapter::getParamValueByString(uint32_t id, char16_t* text, double* out) {
    return Guarded("RAudioPluginVST3Adapter::getParamValueByString", kFalse, [&] {
        *out = plugin->ParseParameterValueName(static_cast<int>(id), RString(text));
        return kOk;
    });
}

double RAudioPluginVST3Adapter::getParamNormalized(uint32_t id) {
    if (id == kBypassId) return plugin->bypass ? 1 : 0;
    // Controllers only pass through and have no value to read back.
    return id >= kFirstControllerId ? 0 : plugin->GetParameter(static_cast<int>(id));
}

Result RAudioPluginVST3Adapter::setParamNormalized(uint32_t, double) {
    // The same value also comes with the next block, in its place among the others; only that one counts.
    // But hosts call this for the values of a preset that was loaded in the background, also without an
    // editor.
    if (moves.MayCallHost()) TellLatency();
    return kOk;
}

Result RAudioPluginVST3Adapter::setComponentHandler(ComponentHandler* newHandler) {
    handler = newHandler;
    return kOk;
}

Result RAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller,
                                                            uint32_t* id) {
    // Bus and channel are ignored, so a controller has the same id on all channels;
    // ApplyParameterChange therefore can't tell them apart.
    if (controller < 0 || controller >= kControllerCount) return kFalse;
    *id = kFirstControllerId + controller;
    return kOk;
}

// --- From the plug-in to the host ---

uint32_t RAudioPluginVST3Adapter::GetParameterId(int index) const {
    return index == plugin->GetParameterCount() ? kBypassId : index;
}

void RAudioPluginVST3Adapter::PerformEdit(int index, double value) {
    // A move that was kept goes out later, when GiveOutput takes it in a block.
    if (moves.Keep(index, value)) return;
    // Read once, because terminate or setComponentHandler may change the member between the test
    // and the call.
    ComponentHandler* const host = handler;
    if (!host) return;
    const uint32_t id = GetParameterId(index);
    copies.Tell(index, value);
    // Must be set before the call and cleared after it: if the host sends the value straight back
    // meanwhile, ApplyParameterChange ignores it.
    editedId = id;
    host->performEdit(id, value);
    editedId = -1;
}

void RAudioPluginVST3Adapter::PerformWholeEdit(int index, double value) {
    BeginEdit(index);
    PerformEdit(index, value);
    EndEdit(index);
}

void RAudioPluginVST3Adapter::SendAutomation(int index, double value) {
    Guarded("RAudioPluginVST3Adapter::SendAutomation", [&] {
        // The range leaves out the bypass, which has its own way through SendBypassAutomation.
        if (index >= 0 && index < plugin->GetParameterCount()) PerformEdit(index, value);
    });
}

// Ardour records edits, but not what a block reports. Only the editor's tick can make edits of it.
void RAudioPluginVST3Adapter::SendOutput(int index, double value) {
    moves.HasEditorThread() ? waitingOutputs.Keep(index, value) : SendAutomation(index, value);
}

void RAudioPluginVST3Adapter::BeginEdit(int index) {
    ComponentHandler* const host = handler;
    // Counts even without a handler. Two begins and two ends reach the host as one pair, sent at
    // the first begin and the last end.
    if (openEdits[index]++ == 0 && host) host->beginEdit(GetParameterId(index));
}

void RAudioPluginVST3Adapter::EndEdit(int index) {
    ComponentHandler* const host = handler;
    // An end without a beginning is ignored and can't push the count below zero.
    if (openEdits[index] > 0 && --openEdits[index] == 0 && host) host->endEdit(GetParameterId(index));
}

void RAudioPluginVST3Adapter::SendBypassAutomation(bool bypass) {
    Guarded("RAudioPluginVST3Adapter::SendBypassAutomation", [&] {
        const int index = plugin->GetParameterCount();
        // Keep is asked first, so that a move which waits for a block doesn't send the host an
        // empty begin and end.
        if (!moves.Keep(index, bypass)) PerformWholeEdit(index, bypass);
    });
}

void RAudioPluginVST3Adapter::ReportLatency() {
    if (activating) return;
    // Set before the thread is checked: if the host can't be called now, the report waits for
    // setState or setParamNormalized.
    isLatencyUntold = true;
    if (moves.MayCallHost()) TellLatency();
}

void RAudioPluginVST3Adapter::TellLatency() {
    Guarded("RAudioPluginVST3Adapter::TellLatency", [&] {
        ComponentHandler* const host = handler;
        // The handler is tested first, so without one the report stays pending. The exchange lets
        // only one of two simultaneous callers tell the host.
        if (host && isLatencyUntold.exchange(false)) host->restartComponent(kLatencyChanged);
    });
}

void RAudioPluginVST3Adapter::ApplyParameterChange(uint32_t id, double value) {
    if (id == kBypassId) {
        // Exactly 0.5 still counts as off.
        plugin->bypass = value > 0.5;
    } else if (id >= kFirstControllerId) {
        const int controller = static_cast<int>(id - kFirstControllerId);
        if (controller >= kControllerCount) return;
        // The host's offsets aren't kept for parameters, so controllers act at the block's song
        // position.
        const double now = plugin->transport.songPosition;
        // Pitch bend is centred: 0 becomes -1, 0.5 becomes 0 and 1 stays 1. Other controllers keep
        // their range from 0 to 1.
        if (controller == kPitchBendController)
            plugin->ProcessPitchBend(0, now, 0, value * 2 - 1);
        else
            plugin->ProcessMIDIController(0, now, 0, static_cast<uint8_t>(controller), value);
        // The interface tells no channel for a controller, but one for every note that the pedal holds.
        for (uint8_t channel = 1; controller == plugin->kSustainController && channel < 16; channel++)
            plugin->MoveSustainPedal(0, now, channel, value >= 0.5);
    } else if (editedId != id && copies.Take(static_cast<int>(id), value)) {
        plugin->SetParameterIfChanged(static_cast<int>(id), value, false);
    }
}
