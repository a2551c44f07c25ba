#pragma once
#include "core/lock.h"
#include "xml/xml_context.h"

/// One of all presets of a file, as it was when somebody chose it.
struct RPresetMark {
    int index = 0;  // -1 for none
    RString name = {};
    uint32_t checkSum = 0;        // of its contents; 0 when only the index is known, as in older songs
    bool hasOwnName = true;       // no other preset had it
    bool isGuess = false;         // found by a bare index, with which its song goes on
    RArray<RString> before = {};  // the names of those in front of it; songs do without
};

/// The preset that an object's settings came from. It is stored with them, also by objects that know nothing
/// else of presets.
class RCurrentPreset {
public:
    RPresetMark Get() const {
        const RLocker locker(lock);
        return mark;
    }
    void Set(RPresetMark preset) {
        const RLocker locker(lock);
        mark = std::move(preset);
    }
    /// Hosts step through presets while the editor looks for the current one.
    template <class Change>
    auto Edit(Change&& change) {
        const RLocker locker(lock);
        return change(mark);
    }
    /// Settings without an index leave it alone.
    void ReadWriteXML(const RXmlContext& xml);
    /// Makes them such settings. Presets often hold the one that was current before they were stored.
    static void RemoveFrom(RXmlItem& settings);

private:
    mutable RLock lock;
    RPresetMark mark;
};
