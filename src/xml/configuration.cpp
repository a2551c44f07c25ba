/*
 * Loads, saves and changes a settings file in a given folder, keeping its root element named
 * Configuration.
 */
#include "xml/configuration.h"

#include "core/path.h"
#include "xml/xml_file.h"

void LoadConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.Clear();
    try {
        // Only RException counts as an unusable file; other exceptions reach the caller.
        item.LoadFromFile(RPath::Combine(folder, file));
    } catch (const RException&) {
        item.SetName("Configuration");
    }
}

void SaveConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.SetName("Configuration");
    item.SaveToFile(RPath::Combine(folder, file));
}

void ChangeConfiguration(const RString& folder, const char* file,
                         const std::function<void(RXmlItem& item)>& change) {
    ChangeSharedXmlFile(RPath::Combine(folder, file), [&](RXmlItem& item) {
        change(item);
        // Named after the change, so the callback cannot leave the root with another name.
        item.SetName("Configuration");
        return true;
    });
}
