#pragma once
#include "core/lock.h"
#include "xml/xml_context.h"

/// One of all presets of a file, as it was when somebody chose it.
struct RPresetMark {
    enum Source {
        BareIndex,  // nobody has chosen one yet, or the song is older than the rest of the mark
        Guess,      // what stood at a bare index, with which its song goes on
        Song,       // or a snapshot: by now another preset may have been given the name
        Choice,
    };
    int index = 0;  // -1 for none
    Source source = BareIndex;
    // From here on nothing is known with a bare index.
    RString name = {};
    uint32_t checkSum = 0;        // of its contents
    int namesakes = 0;            // others with its name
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
    /// For settings that come from no preset, nor do their parts, which have presets of their own.
    static void SetToNone(RXmlItem& settings);

private:
    mutable RLock lock;
    RPresetMark mark;
};
