/*
 * Turns the numbered operations of a host into virtual calls on an effect, and sends the effect's
 * messages back through the entry function that Connect supplies. RAudioEffectPlugin handles the
 * sound operations first and passes the rest down to RPlugin. Changes to many parameters, such as
 * a load or a new format, end in Update, which derives the effect's state from the values. Loads
 * and format changes then copy the values into the previous ones, so that nothing glides from a
 * state that no longer applies. The lock behind lockInUse keeps settings loads and the deletion
 * apart from blocks.
 */
#include "plugin/effects/effect_interface.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"

namespace {
constexpr int64_t kUnknownOperation = -1;
}

int64_t RPlugin::Dispatch(int64_t operation, RDispatchArguments& arguments) {
    switch (operation) {
        case EffectOperation::Connect:
            host = arguments.Pointer<void>(0);
            // The function pointer travels as a plain integer in the second entry, so it is cast
            // back instead of being read with Pointer.
            hostEntry = reinterpret_cast<RDispatchEntry>(arguments.entries[1].value);
            // The host hands this address back with every later operation. It is an RPlugin
            // pointer; GetObject is there for the derived type.
            return reinterpret_cast<int64_t>(this);
        case EffectOperation::End: {
            // A block or settings load in progress ends first. The lock may live in the object.
            { const RLocker wait(lockInUse); }
            // Nothing may touch a member after this, which is why the result is a constant.
            delete this;
            return 0;
        }
        case EffectOperation::GetDescription:
            return reinterpret_cast<int64_t>(&description);
        case EffectOperation::Attached:
            OnAttached();
            return 0;
        case EffectOperation::ParameterChanged: {
            const int index = arguments.Int(0);
            ParameterChanged(index);
            // The table does not cover temporary parameters, whose positions follow it. With 10
            // entries, index 12 has no fullUpdate flag to consult, so it gets the whole Update.
            const bool isKnown = index >= 0 && index < static_cast<int>(description.parameters.size());
            if (!isKnown || description.parameters[index].fullUpdate) Update();
            return 0;
        }
        case EffectOperation::CreateEditor:
        case EffectOperation::EditorClosed:
            return 0;  // sound code knows no windows: the editor builds the effect's contents itself
        case EffectOperation::StoreXml:
            StoreXml(*arguments.Pointer<RXmlItem>(0));
            return 0;
        case EffectOperation::LoadXml:
            LoadXml(*arguments.Pointer<RXmlItem>(0));
            return 0;
        case EffectOperation::Operation13:
            OnOperation13();
            return 0;
        case EffectOperation::GetInfo:
            return GetInfo(arguments.entries[0].value);
        case EffectOperation::Extension:
            return DispatchExtension(arguments.entries[0].value, arguments.entries[1].value);
        case EffectOperation::Randomize:
            Randomize(*arguments.Pointer<double>(0));
            return 0;
        default:
            return kUnknownOperation;
    }
}

int64_t RAudioEffectPlugin::Dispatch(int64_t operation, RDispatchArguments& arguments) {
    switch (operation) {
        case EffectOperation::GetObject:
            // Converted from RAudioEffectPlugin, the type to which the host casts the number back.
            // An effect that is only an RPlugin answers -1 here.
            return reinterpret_cast<int64_t>(this);
        case EffectOperation::SetProcessingFormat:
            SetProcessingFormat(arguments.Int(0), *arguments.Pointer<double>(1));
            // The derived state may depend on the sample rate, so it is renewed after the format
            // is set and before the first block.
            Update();
            SyncPreviousValues();
            return 0;
        case EffectOperation::Process:
            Process(*arguments.Pointer<const RTimeInfo>(0), arguments.Pointer<const float* const>(1),
                    arguments.Pointer<float* const>(2), arguments.Int(3));
            return 0;
        case EffectOperation::GetLatency:
            return GetLatency();
        case EffectOperation::GetTail:
            return GetTail();
        case EffectOperation::AdvancePhase:
            AdvancePhase(arguments.Int(0));
            return 0;
        case EffectOperation::GetMaxBlockSize:
            return GetMaxBlockSize();
        case EffectOperation::ProcessUpdate:
            ProcessUpdate();
            return 0;
        case EffectOperation::InitProcessingGUI:
            InitProcessingGUI();
            return 0;
        default:
            return RPlugin::Dispatch(operation, arguments);
    }
}

void RPlugin::UpdateIfPending() {
    if (!description.updatePending) return;
    // Cleared first: a change that comes in during the update needs another one.
    description.updatePending = false;
    Update();
}

// Only continuous parameters keep a value to glide from; the other kinds are left as they are.
void RPlugin::SyncPreviousValues() {
    for (RPluginParameterInfo& parameter : description.parameters)
        if (parameter.kind == RParameterKind::Continuous) parameter.previousValue = parameter.value;
}

int64_t RPlugin::CallHost(int64_t message, RDispatchArguments& arguments) {
    // Before Connect there is no entry function, so messages sent from an effect's constructor end
    // here with -1.
    return hostEntry ? hostEntry(host, message, &arguments) : -1;
}

void RPlugin::Report(int64_t message) {
    RDispatchArguments none;
    CallHost(message, none);
}

void RPlugin::ReportAllParameters() {
    Report(EffectMessage::AllParametersChanged);
}

void RPlugin::ReportParameter(int index) {
    RDispatchArguments arguments(index);
    CallHost(EffectMessage::ParameterChanged, arguments);
}

// --- State and chance ---

void RPlugin::StoreXml(RXmlItem& item) {
    const RXmlContext xml = RXmlContext::Store(item);
    for (RPluginParameterInfo& parameter : description.parameters) parameter.ReadWriteXML(xml, false);
    // The same method serves both directions; the context made by Store makes it write, and the
    // one in LoadXml makes it read.
    StoreSettings(xml);
}

void RPlugin::LoadXml(RXmlItem& item) {
    const RXmlContext xml = RXmlContext::Load(item);
    for (RPluginParameterInfo& parameter : description.parameters) parameter.ReadWriteXML(xml, false);
    {
        const RLocker lock(lockInUse);
        StoreSettings(xml);
    }
    ParametersLoaded();
}

// The order matters: the effect may first adjust the loaded values, then Update derives its state
// from them, and last the previous values catch up so that the next block jumps to the new sound.
void RPlugin::ParametersLoaded() {
    OnParametersLoaded();
    Update();
    SyncPreviousValues();
}

std::span<RPluginParameterInfo> RPlugin::GetGroup(int index) {
    const auto all = description.parameters;
    // An index outside the table gives an empty span, so the loops over a group simply do nothing.
    if (index < 0 || index >= static_cast<int>(all.size())) return {};
    // The search starts behind the header, which would otherwise end its own group. With headers
    // at 0, 4 and 7, index 4 gives entries 4 to 6; the last group runs to the end of the table.
    const auto end = std::find_if(
        all.begin() + index + 1, all.end(),
        [](const RPluginParameterInfo& parameter) { return parameter.kind == RParameterKind::Group; });
    return all.subspan(index, end - all.begin() - index);
}

void RPlugin::StoreGroupXml(int index, RXmlItem& item) {
    for (RPluginParameterInfo& parameter : GetGroup(index))
        parameter.ReadWriteXML(RXmlContext::Store(item), true);
}

void RPlugin::LoadGroupXml(int index, RXmlItem& item) {
    for (RPluginParameterInfo& parameter : GetGroup(index))
        parameter.ReadWriteXML(RXmlContext::Load(item), true);
    ParametersLoaded();
    // The host did not start this change as a load of all settings, so it is told to read the
    // values again; LoadXml sends no such message.
    ReportAllParameters();
}

void RPlugin::Randomize(double amount) {
    for (RPluginParameterInfo& parameter : description.parameters) parameter.Randomize(amount);
    // Neighbouring doubles around 1 lie about 1e-16 apart, so this is true for exactly 1 only.
    // Partial randomisation leaves the modulation objects alone.
    if (std::abs(amount - 1) < 1e-50) RandomizeSpecialValues();
    Update();
}

void RPlugin::RandomizeSpecialValues() {
    for (RPluginSpecialParameter& special : description.specialParameters) {
        // Drawn anew for each object: a divisor of 4 changes about one in four, a divisor of 1
        // changes it each time.
        const bool isChosen = RRandom::NextBelow(special.divisor) == 0;
        if (isChosen && special.presets) special.presets->RandomizePreset();
    }
}

// Unlike Randomize, this draws a preset for each parameter that has some, with no amount, and
// leaves calling Update to the caller.
void RPlugin::RandomizeAttachedObjects() {
    for (RPluginParameterInfo& parameter : description.parameters)
        if (parameter.presets) parameter.presets->RandomizePreset();
}
