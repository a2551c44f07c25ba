/*
 * Holds the assignments of MIDI controllers and notes to parameters, and reads and writes them as
 * settings and presets. Three helpers at the top pass a setting's plain value to the XML context,
 * which either stores it or replaces it. The target parameter is saved by name, and its index is
 * found again on loading or when ResolveParameters is called. Presets carry the two tables, while
 * the switches that make the tables count are stored separately. AttachController and Propose fill
 * records on behalf of the user.
 */
#include "effect/midi_assignments.h"

#include "core/translate.h"
#include "effect/numbered_items.h"
#include "effect/parameter_factory.h"
#include "effect/target_parameter.h"

namespace {

// Edit supplies the plain reference that the XML call needs, and the same lambda serves saving and
// loading. `missing` is the value that an absent attribute stands for, and the limits are 0 and 1.
void StoreReal(const RXmlContext& xml, const char* key, RPluginParameterInfo& record, double missing) {
    record.value.Edit([&](double& plain) { xml.Sparse(key, plain, missing, 0, 1); });
}
// The record holds a number but the XML a switch. Whatever isn't 0 counts as on and is written
// back as 1, so 0.3 becomes 1 even when saving.
void StoreSwitch(const RXmlContext& xml, const char* key, RPluginParameterInfo& record) {
    record.value.Edit([&](double& plain) {
        bool isOn = plain != 0;
        xml.Sparse(key, isOn, false);
        plain = isOn;
    });
}
// The lowest value is fixed at 0, so this suits only settings that have no negative values.
void StoreWhole(const RXmlContext& xml, const char* key, RAtomicValue<int>& setting, int missing,
                int highest) {
    setting.Edit([&](int& plain) { xml.Sparse(key, plain, missing, 0, highest); });
}

}  // namespace

// --- Records ---

void RAssignedParameter::Assign(RAudioPlugin& plugin, const RString& id) {
    // `id` may be a reference to `name` itself, as ReadWriteXML and ResolveParameters pass it. The
    // lookup gets the address of `name` too, so it can change the stored name.
    name = id;
    index = plugin.FindParameterByName(name, &name);
}

// The index isn't stored. Loading looks it up from the name, even when the name is empty or the
// assignment is off.
void RAssignedParameter::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin) {
    xml.Value("ParameterName", name, {});
    if (!xml.IsSaving()) Assign(plugin, name);
}

RController::RController() {
    enabled.SetSwitch("Enabled", "", "", false);
    value.SetFloat("Value", "", "", 0, 1, 0, kPercentsFrom01);
    maxValue.SetFloat("MaxValue", "", "", 0, 1, 1, kPercentsFrom01);
    range.SetFloat("Range", "", "", 0, 1, 1, kPercentsFrom01);
    invert.SetSwitch("Invert", "", "", false);
}

void RController::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin) {
    StoreSwitch(xml, "Enabled", enabled);
    parameter.ReadWriteXML(xml, plugin);
    StoreReal(xml, "Value", value, 0);
    StoreReal(xml, "MaxValue", maxValue, 0);
    StoreReal(xml, "Range", range, 1);
    StoreWhole(xml, "Channel", channel, 0, 16);
    StoreWhole(xml, "Controller", controller, 1, kCount - 1);
    // The mode is stored as its number under the key FullRange, with Interval as the highest
    // accepted. Reordering the enum would change what saved states mean, and a mode added after
    // Interval needs a higher limit here.
    rangeMode.Edit([&](RRangeMode& mode) {
        int plain = static_cast<int>(mode);
        xml.Value("FullRange", plain, static_cast<int>(RRangeMode::UpOnly), 0,
                  static_cast<int>(RRangeMode::Interval));
        mode = static_cast<RRangeMode>(plain);
    });
    StoreSwitch(xml, "Invert", invert);
}

RNoteController::RNoteController() {
    enabled.SetSwitch("Enabled", "", "", false);
    value.SetFloat("Value", "", "", 0, 1, 0, kPercentsFrom01);
    maxValue.SetFloat("MaxValue", "", "", 0, 1, 1, kPercentsFrom01);
}

void RNoteController::ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin) {
    StoreSwitch(xml, "Enabled", enabled);
    parameter.ReadWriteXML(xml, plugin);
    mode.Edit([&](RNoteControllerMode& plain) {
        xml.Name("Mode", plain, kNoteControllerModes, RNoteControllerMode::Logarithmic);
        // What follows looks at attributes that were read, so saving ends here.
        if (xml.IsSaving()) return;
        // The attributes are taken in order of rising priority: Logarithmic is checked after Mode
        // and overrules it when both are present. With neither, the result of the Name call above
        // stays.
        if (const RString* name = xml.GetItem().FindAttribute("Mode"))
            plain = static_cast<RNoteControllerMode>(kNoteControllerModes.Find(*name, 0));
        // Older states knew two modes only.
        if (const RString* isLogarithmic = xml.GetItem().FindAttribute("Logarithmic"))
            plain =
                isLogarithmic->ToInteger() ? RNoteControllerMode::Logarithmic : RNoteControllerMode::Linear;
    });
    StoreWhole(xml, "Channel", channel, 0, 16);
    StoreWhole(xml, "Note", note, 48, 127);
    StoreReal(xml, "Value", value, 0);
    StoreReal(xml, "MaxValue", maxValue, 1);
}

// --- Tables ---

RMIDIAssignments::RMIDIAssignments(RAudioPlugin& plugin, std::function<void(int)> stepPreset)
    : plugin(plugin), stepPreset(std::move(stepPreset)) {}

// Puts the record's number, counted from 1, before its name: the first "Value" becomes "Controller
// 1 Value". A second call would add the prefix again. The order here is also the order of
// creation, all controllers before the note controllers.
void RMIDIAssignments::RegisterParameters() {
    const auto add = [&](const char* tag, const char* prefix, size_t place,
                         std::initializer_list<RPluginParameterInfo*> records) {
        constexpr int kOrderKey = 73;
        for (RPluginParameterInfo* record : records) {
            record->name =
                prefix + RString::FromInteger(static_cast<int64_t>(place) + 1) + " " + record->name;
            CreatePluginParameter(plugin, *record, tag, kOrderKey);
        }
    };
    for (size_t i = 0; i < controllers.size(); i++) {
        RController& c = controllers[i];
        add("MIDI controllers", "Controller ", i, {&c.enabled, &c.value, &c.maxValue, &c.range, &c.invert});
    }
    for (size_t i = 0; i < noteControllers.size(); i++) {
        RNoteController& c = noteControllers[i];
        add("MIDI note controllers", "Note controller ", i, {&c.enabled, &c.value, &c.maxValue});
    }
}

// Needed after the plug-in's set of parameters has changed, since the indexes would then point to
// other parameters. Records that are off are looked up as well, so they are right when switched
// on.
void RMIDIAssignments::ResolveParameters() {
    for (RController& c : controllers) c.parameter.Assign(plugin, c.parameter.GetName());
    for (RNoteController& c : noteControllers) c.parameter.Assign(plugin, c.parameter.GetName());
}

// Leaves the tables alone, as StoreControllers leaves these switches alone. Both can therefore be
// loaded independently.
void RMIDIAssignments::StoreSwitches(const RXmlContext& xml) {
    controllersEnabled.Edit([&](bool& plain) { xml.Sparse("ControllersEnabled", plain, false); });
    noteControllersEnabled.Edit([&](bool& plain) { xml.Sparse("NoteControllersEnabled", plain, false); });
    const RXmlContext preset = xml.Sub("PreviousNextPresetController");
    presetController.enabled.Edit([&](bool& plain) { preset.Sparse("Enabled", plain, false); });
    StoreWhole(preset, "Controller", presetController.controller, 0, RController::kCount - 1);
    StoreWhole(preset, "Channel", presetController.channel, 0, 16);
}

// Records that are on count as in use. The last callback only switches a record off, so its other
// settings survive the reset.
void RMIDIAssignments::StoreControllers(const RXmlContext& xml) {
    const auto store = [&](const char* list, const char* prefix, auto& table) {
        StoreNumberedItems(
            xml.Sub(list), prefix, table, [](auto& record) { return record.enabled.IsOn(); },
            [this](auto& record, const RXmlContext& item) { record.ReadWriteXML(item, plugin); },
            [](auto& record) { record.enabled.value = false; });
    };
    store("Controllers", "Controller", controllers);
    store("NoteControllers", "NoteController", noteControllers);
}

void RMIDIAssignments::StorePreset(RXmlItem& preset) {
    StoreControllers(RXmlContext::Store(preset));
}

bool RMIDIAssignments::LoadPreset(const RXmlItem& preset) {
    // Load is given an item that isn't const, and the caller's preset is, hence the copy. Making
    // it before the locks are taken keeps them shorter.
    RXmlItem copy = preset;
    // Both locks are held for the whole load, the state lock first. Taking them in another order
    // elsewhere could end in a deadlock.
    const RLocker state(plugin.stateLock), processing(plugin.processingLock);
    StoreControllers(RXmlContext::Load(copy));
    return true;
}

// Returns the place of the record that names `id`, or claims the first one that is off. If the
// table was off, its records are cleared before it is switched on, so that forgotten assignments
// don't come to life with it.
int RMIDIAssignments::AttachController(const RString& id) {
    if (!controllersEnabled) {
        for (RController& c : controllers) c.enabled.value = false;
        controllersEnabled = true;
    }
    const auto find = [&](auto&& matches) {
        const auto found = std::find_if(controllers.begin(), controllers.end(), matches);
        return static_cast<int>(found - controllers.begin());
    };
    const int count = static_cast<int>(controllers.size());
    // Upper and lower case count as the same. `find` returns the table's size when no record
    // matches, which is why the result is compared with `count`.
    const int present = find([&](const RController& c) { return c.parameter.GetName().EqualsNoCase(id); });
    if (present < count) return present;
    const int place = find([](const RController& c) { return !c.enabled.IsOn(); });
    // With the table just switched on there is a free record for certain, so this is thrown only
    // before anything has been changed.
    if (place == count) throw RException(RTranslate("Sorry, all controllers are already in use."));
    RController& free = controllers[place];
    free.channel = 0;
    free.invert.value = false;
    // Controller 1 is a starting point. The record has to be off during this call, because Propose
    // leaves one that is on untouched; switching it on comes last, when its settings are complete.
    Propose(place, id, 1);
    free.enabled.value = true;
    return place;
}

// Sets the full travel from 0 to 1 but leaves range, channel and inversion alone. `place` is used
// unchecked, so it has to lie within the table.
void RMIDIAssignments::Propose(int place, const RString& id, int controllerNumber) {
    RController& record = controllers[place];
    if (record.enabled.IsOn()) return;
    record.parameter.Assign(plugin, id);
    record.value.value = 0;
    record.maxValue.value = 1;
    record.rangeMode = RRangeMode::Interval;
    // A negative number means that the record keeps its controller.
    if (controllerNumber >= 0) record.controller = controllerNumber;
}
