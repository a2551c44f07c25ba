/*
 * Shows the settings of a modulator or a multiparameter to the host, under a tag that tells its
 * owner. Records go through CreatePluginParameter and modulation objects through AddParameter,
 * each with an order key. The targets behind the first are shared work of both functions, while
 * the first one's records are added by each function itself. The adapters refer to the objects
 * passed in, which therefore have to outlive them.
 */
#include "effect/parameters/parameter_registration.h"

#include "effect/parameters/parameter_factory.h"
#include "plugin/parameters/envelope_parameters.h"
#include "plugin/parameters/signal_generator_parameters.h"

namespace {

using Target = RTargetParameter;

/// The ranges of the targets behind the first one.
void RegisterTargetParameters(RAudioPlugin& plugin, RParameterToEditContainer& targets, const RString& tag) {
    constexpr int kOrderKey = 71;
    // Starts at 1 because the callers add target 0 with keys of their own; targets 1 to 3 with
    // three records each make 9 parameters.
    for (int target = 1; target < targets.kAutomatedTargets; target++)
        for (auto record : {Target::Value, Target::MaxValue, Target::Range})
            CreatePluginParameter(plugin, targets.GetRecord(target, record), tag, kOrderKey);
}

}  // namespace

void RegisterLFOParameters(RAudioPlugin& plugin, RLFO& modulator) {
    using Settings = RModulatorSettings;
    using Generator = ParameterSignalGenerator;
    // The index counts from 0 and the tag from 1, so index 0 becomes "LFO 1".
    const RString tag = "LFO " + RString::FromInteger(modulator.index + 1);

    const auto add = [&](RPluginParameterInfo& record, int orderKey) {
        CreatePluginParameter(plugin, record, tag, orderKey);
    };
    const auto addSetting = [&](int parameter) {
        add(modulator.settings.parameters[parameter], Settings::GetOrderKey(parameter));
    };
    const auto addObject = [&](std::unique_ptr<ParameterSpecial> parameter, const char* name, int orderKey) {
        parameter->name = name;
        AddParameter(plugin, std::move(parameter), tag, orderKey);
    };

    addSetting(Settings::Enabled);
    add(modulator.targets.GetRecord(0, Target::Value), 0);
    add(modulator.targets.GetRecord(0, Target::MaxValue), 3);
    add(modulator.targets.GetRecord(0, Target::Range), 0);
    RegisterTargetParameters(plugin, modulator.targets, tag);
    addSetting(Settings::Frequency);
    for (RPluginParameterInfo* record :
         {&modulator.hostSync.lengthRecord, &modulator.hostSync.typeRecord, &modulator.hostSync.phaseRecord})
        add(*record, 75);
    addObject(std::make_unique<Generator>(modulator.shape, Generator::Main), "Shape", 5);
    // The same key as kDetailsOrderKey in the parameter factory, which is not visible here, so a
    // change there has to be repeated.
    for (auto part : {Generator::StepLevels, Generator::StepTypes, Generator::Transformations})
        addObject(std::make_unique<Generator>(modulator.shape, part), "Shape", 78);
    addSetting(Settings::SideChain);
    addSetting(Settings::AutomatedValue);
    // Relies on the order of the enumeration: a setting inserted between these two ends is added
    // by itself, one placed before them needs its own call.
    for (int i = Settings::FollowerBlend; i <= Settings::EnvelopeInterval; i++) addSetting(i);
    addObject(std::make_unique<ParameterADSR>(modulator.envelope.adsr), "Envelope", 5);
    for (int i = Settings::RandomBlend; i < Settings::kParameters; i++) addSetting(i);
}

void RegisterMultiParameterParameters(RAudioPlugin& plugin, RMultiParameter& multiParameter) {
    ParameterBaseCustom& value = CreatePluginParameter(plugin, multiParameter.value, {}, 0);
    // Carries a change of the value on to the targets. The multiparameter is captured by reference
    // and must exist whenever the callback runs.
    value.callbacks.push_back([&multiParameter] { multiParameter.UpdateTargets(false); });
    multiParameter.value.randomizable = false;

    const RString tag = multiParameter.value.name;
    RParameterToEditContainer& targets = multiParameter.targets;
    for (RPluginParameterInfo* record :
         {&targets.GetRecord(0, Target::Value), &targets.GetRecord(0, Target::MaxValue),
          &targets.GetRecord(0, Target::Range), &multiParameter.switchTime}) {
        record->randomizable = false;
        CreatePluginParameter(plugin, *record, tag, 3);
    }
    RegisterTargetParameters(plugin, targets, tag);
}
