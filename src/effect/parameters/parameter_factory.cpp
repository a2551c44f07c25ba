/*
 * Walks through an effect's description and hands the plug-in one automation adapter for each
 * automatable record and one or more for each modulation object. Lasting and temporary lists take
 * the same path through the Add overloads and differ in the temporary flag, which has to be set
 * before the first Add. Position and panel name build up along the walk, so the order of the
 * records matters.
 */
#include "effect/parameters/parameter_factory.h"

#include "plugin/parameters/envelope_parameters.h"
#include "plugin/parameters/signal_generator_parameters.h"

namespace {

/// The parts of a modulation object that few people automate stand behind all ordinary parameters.
constexpr int kDetailsOrderKey = 78;

class ParameterFactory {
public:
    ParameterFactory(RAudioPlugin& plugin, RPlugin& effect, const RString& tag)
        : plugin(plugin), effect(effect), tag(tag) {}

    void AddLasting() {
        for (RPluginParameterInfo& record : effect.description.parameters) Add(record);
        for (RPluginSpecialParameter& special : effect.description.specialParameters) Add(special);
    }

    void AddTemporary() {
        const RPluginDescription& description = effect.description;
        if (!description.hasTemporaryLists) return;
        temporary = true;
        // A new factory starts at position 0 without a panel, so the lasting records are passed
        // over again without being added. After 40 of them the first temporary record gets
        // position 40 and continues under the panel that was open last.
        for (const RPluginParameterInfo& record : description.parameters) Pass(record);
        for (RPluginParameterInfo* record : description.temporaryParameters) Add(*record);
        for (RPluginSpecialParameter* special : description.temporarySpecialParameters) Add(*special);
    }

private:
    /// Follows the panels and returns the record's position.
    int Pass(const RPluginParameterInfo& record) {
        // Clearing comes before setting, so that a group header which itself lies outside the
        // panel still names the records behind it.
        if (record.outsidePanel) panelName = {};
        if (record.automatable && record.kind == RParameterKind::Group) panelName = record.name;
        return position++;
    }

    void Add(RPluginParameterInfo& record) {
        // Comes before the returns below, because records that become no parameter still count as
        // positions, and a group without the flag still names its panel.
        const int recordPosition = Pass(record);
        if (!record.automatable) return;
        switch (record.kind) {
            case RParameterKind::None:
            case RParameterKind::Text:
                return;
            case RParameterKind::Group:
                if (!record.flag) return;
                break;
            case RParameterKind::Continuous:
            case RParameterKind::Integer:
            case RParameterKind::Enumeration:
            case RParameterKind::Switch:
                break;
            default:
                throw RException("Invalid plugin parameter type.");
        }
        auto parameter = std::make_unique<ParameterT<ParameterBase>>();
        parameter->effect = &effect;
        parameter->record = &record;
        parameter->temporary = temporary;
        // The record therefore points to an adapter only when it is a lasting one.
        if (!temporary) record.adapter = parameter.get();  // a temporary one ends before its record
        parameter->position = recordPosition;
        parameter->panelName = panelName;
        AddParameter(plugin, std::move(parameter), tag, record.orderKey);
    }

    void Add(RPluginSpecialParameter& special) {
        const auto add = [&](std::unique_ptr<ParameterSpecial> parameter, int orderKey) {
            parameter->effect = &effect;
            parameter->temporary = temporary;
            parameter->name = special.name;
            parameter->group = JoinWithDash(special.group, special.subGroup);
            AddParameter(plugin, std::move(parameter), tag, orderKey);
        };
        if (auto* const* generator = std::get_if<RSignalGenerator*>(&special.object)) {
            using Generator = ParameterSignalGenerator;
            for (auto part : {Generator::Main, Generator::StepLevels, Generator::StepTypes,
                              Generator::Transformations, Generator::ShapeHarmonics, Generator::Harmonics}) {
                if (part == Generator::Harmonics && !special.withHarmonics) continue;
                // The main part keeps the object's own key, while the others are pushed back to 78
                // at least: a key of 5 gives 5 and 78, a key of 80 gives 80 for all.
                const int least = part == Generator::Main ? special.orderKey : kDetailsOrderKey;
                add(std::make_unique<Generator>(**generator, part), std::max(special.orderKey, least));
            }
        } else if (auto* const* adsr = std::get_if<RADSR*>(&special.object)) {
            add(std::make_unique<ParameterADSR>(**adsr), special.orderKey);
        } else if (auto* const* curve = std::get_if<RControlPointList*>(&special.object)) {
            add(std::make_unique<ParameterEnvelope>(**curve), special.orderKey);
        } else {
            // The last alternative is an adapter that exists already, so it is filled in and
            // passed by reference instead of being created and moved. Its own name is left alone,
            // unlike that of the parameters made above. For any other type std::get throws.
            auto& parameter = *std::get<RAudioPlugin::AutomationAdapter*>(special.object);
            parameter.group = JoinWithDash(special.group, special.subGroup);
            parameter.temporary = temporary;
            parameter.tag = tag;
            parameter.orderKey = special.orderKey;
            plugin.AddAutomationAdapter(parameter);
        }
    }

    RAudioPlugin& plugin;
    RPlugin& effect;
    const RString tag;
    RString panelName;  // of the last group header
    int position = 0;
    bool temporary = false;
};

}  // namespace

void CreateEffectParameters(RAudioPlugin& plugin, RPlugin& effect, const RString& tag) {
    // The effect keeps a pointer to the plug-in's own lock, so it must not use it after the
    // plug-in is gone.
    effect.lockInUse = &plugin.processingLock;
    plugin.hostTimeWanted = true;
    ParameterFactory(plugin, effect, tag).AddLasting();
    CreateTemporaryParameters(plugin, effect, tag);
}

void CreateTemporaryParameters(RAudioPlugin& plugin, RPlugin& effect, const RString& tag) {
    ParameterFactory(plugin, effect, tag).AddTemporary();
}

ParameterBaseCustom& CreatePluginParameter(RAudioPlugin& plugin, RPluginParameterInfo& record,
                                           const RString& tag, int orderKey) {
    auto parameter = std::make_unique<ParameterT<ParameterBaseCustom>>();
    // The reference is taken before the move empties the pointer. It is good only as long as the
    // adapter lives, and the same holds for the one left in the record.
    ParameterBaseCustom& created = *parameter;
    parameter->record = &record;
    record.adapter = &created;
    AddParameter(plugin, std::move(parameter), tag, orderKey);
    return created;
}

void AddParameter(RAudioPlugin& plugin, std::unique_ptr<RAudioPlugin::AutomationAdapter> parameter,
                  const RString& tag, int orderKey) {
    // Tag and key are set while the pointer is still ours, as it is null after the move.
    parameter->tag = tag;
    parameter->orderKey = orderKey;
    plugin.AddAutomationAdapter(std::move(parameter));
}
