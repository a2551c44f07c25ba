#pragma once
#include "core/array.h"
#include "core/atomic_value.h"
#include "xml/xml_context.h"

/// A short list of complete settings for the stage, which the user's folder may hold.
class RActivePresets {
public:
    /// Reads what can be read of the file; there may be none.
    void ReadList(const RString& path);
    /// The settings of the current one; false without any. Throws when they are damaged.
    bool ReadCurrent(RXmlItem& settings) const;
    void StoreActivePresets(const RXmlContext& xml);

    int GetCount() const { return presets.Count(); }
    const RString& GetName(int index) const { return presets[index].name; }

    RAtomicValue<int> current = 0;
    RAtomicValue<bool> isEditing = false;  // the editor shows everything instead of the list

private:
    struct Preset {
        RString name, data;
    };
    RArray<Preset> presets;
};
