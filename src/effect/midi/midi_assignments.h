#pragma once
#include <array>

#include "effect/midi/midi_learn_queue.h"
#include "effect/settings/preset_part.h"
#include "plugin/parameters/parameter_info.h"
#include "values/effect_enums.h"

/// The parameter that an assignment moves. Its name finds it again when the list of parameters is another
/// one.
class RAssignedParameter {
public:
    void Assign(RAudioPlugin& plugin, const RString& id);
    /// Finds it again after the plug-in's set of parameters has changed.
    void Resolve(RAudioPlugin& plugin) { index = plugin.FindParameterByName(name); }
    void Move(RAudioPlugin& plugin, double position) const { plugin.SetParameter(index, position, false); }
    double Get(const RAudioPlugin& plugin) const { return plugin.GetParameter(index); }
    int GetIndex() const { return index; }
    /// Read and assigned with the state lock held.
    const RString& GetName() const { return name; }
    /// An assignment that is off may be without a parameter.
    void ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin, bool isOn);

private:
    RString name;
    RAtomicValue<int> index = 0;
};

/// A channel of 0 stands for all; events count theirs from 0.
inline bool AcceptsChannel(int wanted, int channel) {
    return wanted == 0 || wanted == channel + 1;
}

/// Lets a MIDI controller move a parameter. Everything but the name may change while sound runs.
struct RController {
    /// Other messages that count as controllers.
    enum { Aftertouch = 128, PitchBend, Velocity, NoteOnVelocity, kCount };

    RController();
    void ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin);
    std::array<RPluginParameterInfo*, 5> GetRecords() {
        return {&enabled, &value, &maxValue, &range, &invert};
    }

    RPluginParameterInfo enabled, value, maxValue, range, invert;
    RAssignedParameter parameter;
    RAtomicValue<RRangeMode> rangeMode = RRangeMode::Interval;
    RAtomicValue<int> channel = 0;  // 1 to 16; 0 for any
    RAtomicValue<int> controller = 1;
};

/// Lets notes move a parameter: by their pitch, or one note as a switch.
struct RNoteController {
    RNoteController();
    void ReadWriteXML(const RXmlContext& xml, RAudioPlugin& plugin);
    std::array<RPluginParameterInfo*, 3> GetRecords() { return {&enabled, &value, &maxValue}; }

    RPluginParameterInfo enabled, value, maxValue;
    RAssignedParameter parameter;
    RAtomicValue<RNoteControllerMode> mode = RNoteControllerMode::Logarithmic;
    RAtomicValue<int> channel = 0, note = 48;
};

/// What notes and controllers do besides playing the effect. The tables have a fixed size, and routing takes
/// no memory.
class RMIDIAssignments final : public RPresetPart {
public:
    RMIDIAssignments(RAudioPlugin& plugin, std::function<void(int step)> stepPreset);

    void RegisterParameters();

    // --- Routing; channels count from 0 ---

    void ProcessController(int channel, int controller, double value);
    void ProcessNote(const RMIDINoteEvent& event);
    /// -1 to 1.
    void ProcessPitchBend(int channel, double bend);

    // --- Storage ---

    /// Whether the tables count, and which controller steps through the presets.
    void StoreSwitches(const RXmlContext& xml);
    void StoreControllers(const RXmlContext& xml);
    /// Adds the assignments that are off and not as in `initial`.
    void StoreUnused(RXmlItem& settings, const RXmlItem& initial);

    /// Gives the parameter a controller, which the user then chooses, and returns its place in the table.
    /// Throws when all are in use.
    int AttachController(const RString& id);
    /// Proposes a parameter and a controller, without switching it on. What is on stays as it is.
    void Propose(int place, const RString& id, int controllerNumber = -1);

    RAtomicValue<bool> controllersEnabled = false, noteControllersEnabled = false;
    std::array<RController, 32> controllers;
    std::array<RNoteController, 32> noteControllers;
    struct {
        RAtomicValue<bool> enabled = false;
        RAtomicValue<int> controller = 0, channel = 0;
    } presetController;
    RMIDILearnQueue received;

private:
    /// Presets hold the tables alone.
    void ReadWritePreset(const RXmlContext& xml) override { StoreControllers(xml); }
    /// `isMeant` tells by the number whether an assignment listens to the event.
    template <class IsMeant>
    void ApplyControllerAssignments(int channel, double value, IsMeant&& isMeant);
    void FollowPitch(const RNoteController& assignment) const;

    const std::function<void(int)> stepPreset;
    // Known to the thread that plays alone.
    double lastPresetValue = 0.5;
    int lastNote = 0;
};
