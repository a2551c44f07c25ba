#include "xml/configuration.h"

#include "core/exception.h"

void LoadConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.Clear();
    try {
        item.LoadFromFile(folder + "/" + file);
    } catch (const RException&) {
        item.SetName("Configuration");
    }
}

void SaveConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.SetName("Configuration");
    item.SaveToFile(folder + "/" + file);
}
