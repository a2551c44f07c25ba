#include "xml/configuration.h"

#include "core/file.h"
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

void ChangeConfiguration(const RString& folder, const char* file,
                         const std::function<void(RXmlItem& item)>& change) {
    const RString path = folder + "/" + file;
    RXmlItem item;
    try {
        if (RFile::Exists(path)) item.LoadFromFile(path);
    } catch (const RException&) {
        item.Clear();
        const RString aside = path + ".damaged";
        if (RFile::Exists(aside)) RFile::Delete(aside);
        RFile::Rename(path, aside);
    }
    change(item);
    SaveConfiguration(item, folder, file);
}
