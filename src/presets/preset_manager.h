#pragma once
#include "core/event.h"
#include "presets/preset_library.h"

/// What makes a kind of presets: an object that can write its settings and take them back.
class RPresetTarget {
public:
    /// Writes attributes and sub-items; the name is not its business.
    virtual void StorePreset(RXmlItem& preset) = 0;
    /// False when the preset could not be applied. Reading may add to the item.
    virtual bool LoadPreset(RXmlItem preset) = 0;

protected:
    ~RPresetTarget() = default;
};

/// Tells which presets are meant for the object; without one all are.
using RPresetFilter = std::function<bool(const RXmlItem& preset)>;

/// The presets of one object. Managers of one name share a file, also across instances and programs.
class RPresetManager {
public:
    /// The file lies in the user's data folder. An object that stores the current preset itself lends it.
    RPresetManager(const RString& name, RPresetTarget& target, RCurrentPreset* current = nullptr)
        : currentPreset(current ? *current : ownCurrentPreset), name(name), target(target) {}

    const RString& GetName() const { return name; }
    /// Brings presets along from where earlier versions kept them.
    RPresetLibrary GetLibrary() const;

    /// Applies a stored preset, plain or compressed, which does not make it the current one. Throws when it
    /// is damaged.
    bool ApplyPresetNode(const RXmlItem& preset);
    /// Steps to another preset and goes round at the ends; false when there is none. A damaged one throws,
    /// and the next step passes it.
    bool LoadAdjacentPreset(int delta, const RPresetFilter& isSuitable = {});
    bool LoadRandomPreset(const RPresetFilter& isSuitable = {});
    RArray<RString> GetPresetNames() const;
    bool LoadPresetAt(int index);
    /// Stores the object's settings over the current preset. False when the file does not hold just these
    /// presets any more, for then another one may stand at the current place.
    bool StoreCurrentPreset(const RArray<RString>& names);
    /// Adds the object's settings as a new preset, into the top folder unless told otherwise. Some kinds of
    /// presets have no names.
    void AddPreset(const std::optional<RString>& presetName, const RPresetFolder& folder = {},
                   bool makeCurrent = true);
    // These two make the preset the current one, and throw when it is gone.
    void LoadPreset(const RPresetFolder& folder, const RPresetPlace& place);
    void ReplacePreset(const RPresetFolder& folder, const RPresetPlace& place);
    /// Makes new settings out of a few stored presets (preset_randomizer.cpp). Returns how rich the choice
    /// was, 0 when nothing was applied.
    int Randomize();

    /// Where the current preset is by now among those of the file, or -1 when it is gone.
    int FindCurrentPreset(const RArray<RXmlItem*>& presets);
    /// Stores which preset is the current one with its owner's settings.
    void StoreCurrentPresetIndex(const RXmlContext& xml) { currentPreset.ReadWriteXML(xml); }

    RCurrentPreset& currentPreset;
    REvent<ROnNotifyParams> onChange;  // posted after a preset was applied

private:
    RArray<RXmlItem*> ReadPresets(RXmlItem& root) const;
    bool ApplySettings(RXmlItem settings);

    const RString name;
    RPresetTarget& target;
    RCurrentPreset ownCurrentPreset;
};
