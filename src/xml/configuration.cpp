#include "xml/configuration.h"

#include "core/exception.h"
#include "core/path.h"

void LoadConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.Clear();
    try {
        item.LoadFromFile(RPath::Combine(folder, file));
    } catch (const RException&) {
        item.SetName("Configuration");
    }
}

void SaveConfiguration(RXmlItem& item, const RString& folder, const char* file) {
    item.SetName("Configuration");
    item.SaveToFile(RPath::Combine(folder, file));
}
