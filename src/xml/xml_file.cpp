#include "xml/xml_file.h"

#include "core/file.h"
#include "core/string_format.h"
#include "platform/file_lock.h"
#include "streams/file_stream.h"

RXmlItem ReadSharedXmlFile(const RString& path) {
    RXmlItem root;
    if (RFile::Exists(path)) root.LoadFromFile(path);
    return root;
}

void PutFileAside(const RString& path, const RString& reason) {
    const RString wanted = path + "." + reason;
    RString aside = wanted;
    for (int i = 2; RFile::Exists(aside); i++) aside = wanted + RString::FromInteger(i);
    RFile::Rename(path, aside);
}

void ChangeSharedXmlFile(const RString& path, const std::function<bool(RXmlItem& root)>& change) {
    constexpr uint32_t kPatience = 5000;
    RFile::CreatePath(RPath::GetDirectory(path));
    platform::FileLock lock;
    if (!lock.Lock((path + ".lock").ToUTF8(), kPatience))
        throw RException(RStringFormat("The file \"{0}\" is in use.") << path);

    RXmlItem root;
    if (RFile::Exists(path)) {
        RStdFileStream file(path, RStdFileStream::Mode::Read);
        try {
            root.LoadFromStream(file);
        } catch (const RException&) {
            file.Close();
            PutFileAside(path, "damaged");
        }
    }
    if (change(root)) root.SaveToFile(path);
}
