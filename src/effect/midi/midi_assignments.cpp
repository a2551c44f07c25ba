/*
 * Keeps the tables that tie MIDI controllers and notes to parameters, and carries them between
 * memory, settings and presets. The records are registered as plug-in parameters under numbered
 * names and filled from XML, where the target parameter is kept by name and looked up again for
 * its index. The storage methods work in both directions, and the context tells whether it is
 * saving. AttachController claims a free record and fills it through Propose, while the routing
 * code reads the same records as sound runs.
 */
#include "effect/midi/midi_assignments.h"

#include "core/translate.h"
#include "effect/modulation/target_parameter.h"
#include "effect/parameters/parameter_factory.h"
#include "effect/settings/numbered_items.h"

// --- Records ---

void RAssignedParameter::Assign(RAudioPlugin& plugin, const RString& id) {
    // The copy comes first, so `id` may be a reference to `name` itself, as ReadWriteXML passes
    // it. The lookup also receives the address of `name` and can write to it, so the stored name
    // may differ from `id` afterwards.
    name = id;
    index = plugin.FindParameterByName(name, &name);
}

// On loading, an assignment that is off and has no name gets index 0 without a lookup. One that is
// off but named is still looked up, so it has its target when it is switched on later.
void RAssignedParameter::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin, bool isOn) {
    xml.Value("ParameterName", name, {});
    if (xml.IsSaving()) return;
    if (isOn || !name.IsEmpty())
        Assign(plugin, name);
    else
        index = 0;
}

RController::RController() {
    enabled.SetSwitch("Enabled", "", "", false);
    value.SetFloat("Value", "", "", 0, 1, 0, kPercentsFrom01);
    maxValue.SetFloat("MaxValue", "", "", 0, 1, 1, kPercentsFrom01);
    range.SetFloat("Range", "", "", 0, 1, 1, kPercentsFrom01);
    invert.SetSwitch("Invert", "", "", false);
}

// Enabled has to be read before the parameter, whose loading asks enabled.IsOn() whether an empty
// name needs a lookup.
void RController::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin) {
    xml.Sparse("Enabled", enabled.value, 0, 0, 1);
    parameter.ReadWriteXML(xml, plugin, enabled.IsOn());
    xml.Sparse("Value", value.value, 0, 0, 1);
    xml.Sparse("MaxValue", maxValue.value, 0, 0, 1);
    xml.Sparse("Range", range.value, 1, 0, 1);
    xml.Sparse("Channel", channel, 0, 0, 16);
    // The upper limit is 131: Aftertouch is 128, and PitchBend, Velocity and NoteOnVelocity follow
    // it. These kinds are stored in the same number as ordinary controllers.
    xml.Sparse("Controller", controller, 1, 0, kCount - 1);
    StoreRangeMode(xml, rangeMode, RRangeMode::UpOnly);
    xml.Sparse("Invert", invert.value, 0, 0, 1);
}

RNoteController::RNoteController() {
    enabled.SetSwitch("Enabled", "", "", false);
    value.SetFloat("Value", "", "", 0, 1, 0, kPercentsFrom01);
    maxValue.SetFloat("MaxValue", "", "", 0, 1, 1, kPercentsFrom01);
}

void RNoteController::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin) {
    xml.Sparse("Enabled", enabled.value, 0, 0, 1);
    parameter.ReadWriteXML(xml, plugin, enabled.IsOn());
    // Loading starts from Logarithmic before the name is read. A Logarithmic attribute is looked
    // at last and so wins over Mode: 0 gives Linear, another number Logarithmic.
    if (!xml.IsSaving()) mode = RNoteControllerMode::Logarithmic;
    xml.KeepName("Mode", mode, kNoteControllerModes, RNoteControllerMode::Linear);
    // Older states knew two modes only.
    if (const RString* isLogarithmic = xml.IsSaving() ? nullptr : xml.GetItem().FindAttribute("Logarithmic"))
        mode = isLogarithmic->ToInteger() ? RNoteControllerMode::Logarithmic : RNoteControllerMode::Linear;
    xml.Sparse("Channel", channel, 0, 0, 16);
    xml.Sparse("Note", note, 48, 0, 127);
    xml.Sparse("Value", value.value, 0, 0, 1);
    xml.Sparse("MaxValue", maxValue.value, 1, 0, 1);
}

// --- Tables ---

RMIDIAssignments::RMIDIAssignments(RAudioPlugin& plugin, std::function<void(int)> stepPreset)
    : RPresetPart(plugin), stepPreset(std::move(stepPreset)) {}

// Creates 32 * 5 = 160 controller parameters, then 32 * 3 = 96 for the note controllers. Call it
// once, since a call puts its prefix before the present name: "Enabled" becomes "Controller 1
// Enabled", and would become "Controller 1 Controller 1 Enabled".
void RMIDIAssignments::RegisterParameters() {
    const auto add = [&](const char* tag, const char* prefix, auto& table) {
        constexpr int kOrderKey = 73;
        for (int place = 0; place < static_cast<int>(table.size()); place++)
            for (RPluginParameterInfo* record : table[place].GetRecords()) {
                record->name = prefix + RString::FromInteger(place + 1) + " " + record->name;
                record->randomizable = false;  // new sounds leave the user's keyboard as it is
                CreatePluginParameter(plugin, *record, tag, kOrderKey);
            }
    };
    add("MIDI controllers", "Controller ", controllers);
    add("MIDI note controllers", "Note controller ", noteControllers);
}

// Kept apart from StoreControllers, so that loading a preset leaves these switches as they are.
void RMIDIAssignments::StoreSwitches(const RXmlContext& xml) {
    xml.Sparse("ControllersEnabled", controllersEnabled, false);
    xml.Sparse("NoteControllersEnabled", noteControllersEnabled, false);
    const RXmlContext preset = xml.Sub("PreviousNextPresetController");
    preset.Sparse("Enabled", presetController.enabled, false);
    preset.Sparse("Controller", presetController.controller, 0, 0, RController::kCount - 1);
    preset.Sparse("Channel", presetController.channel, 0, 0, 16);
}

void RMIDIAssignments::StoreControllers(const RXmlContext& xml) {
    const auto store = [&](const char* list, const char* prefix, auto& table) {
        // The last callback clears only the switch, so a record reset by it keeps its parameter,
        // range and channel.
        StoreNumberedItems(
            xml.Sub(list), prefix, table, [](auto& record) { return record.enabled.IsOn(); },
            [this](auto& record, const RXmlContext& item) { record.ReadWriteXML(item, plugin); },
            [](auto& record) { record.enabled.value = false; });
    };
    store("Controllers", "Controller", controllers);
    store("NoteControllers", "NoteController", noteControllers);
}

void RMIDIAssignments::StoreUnused(RXmlItem& settings, const RXmlItem& initial) {
    const auto complete = [&](const char* list, const char* prefix, auto& table) {
        CompleteNumberedItems(
            settings, initial, list, prefix, table,
            [this](auto& assignment, const RXmlContext& xml) { assignment.ReadWriteXML(xml, plugin); },
            [](auto&, RXmlItem&) {});
    };
    complete("Controllers", "Controller", controllers);
    complete("NoteControllers", "NoteController", noteControllers);
}

int RMIDIAssignments::AttachController(const RString& id) {
    const RLocker state(plugin.stateLock);  // it guards the names
    // While the table is off, its records may still be on without any effect. They are cleared
    // before the table is switched on, or old assignments would start to move parameters at once.
    if (!controllersEnabled) {
        for (RController& c : controllers) c.enabled.value = false;
        controllersEnabled = true;
    }
    const auto find = [&](auto&& matches) {
        const auto found = std::find_if(controllers.begin(), controllers.end(), matches);
        return static_cast<int>(found - controllers.begin());
    };
    const int count = static_cast<int>(controllers.size());
    const int present = find([&](const RController& c) { return c.parameter.GetName().EqualsNoCase(id); });
    if (present < count) return present;
    const int place = find([](const RController& c) { return !c.enabled.IsOn(); });
    // `find` gives the table's size when nothing matches. This can happen only if the table was on
    // already, for otherwise the records have just been freed, so the exception leaves the
    // assignments unchanged.
    if (place == count) throw RException(RTranslate("Sorry, all controllers are already in use."));
    RController& free = controllers[place];
    free.channel = 0;
    free.invert.value = false;
    // Propose refuses a record that is on, so the switch has to come last. Until then routing
    // skips the record and doesn't act on a half-filled one.
    Propose(place, id, 1);
    free.enabled.value = true;
    return place;
}

// `place` isn't checked and must be from 0 to 31. Range, channel and inversion stay as they were;
// AttachController resets the last two itself.
void RMIDIAssignments::Propose(int place, const RString& id, int controllerNumber) {
    RController& record = controllers[place];
    if (record.enabled.IsOn()) return;
    record.parameter.Assign(plugin, id);
    record.value.value = 0;
    record.maxValue.value = 1;
    record.rangeMode = RRangeMode::Interval;
    // A negative number, the default, keeps the controller that the record already has.
    if (controllerNumber >= 0) record.controller = controllerNumber;
}
