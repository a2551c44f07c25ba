#include "xml/xml_file.h"

#include "core/file.h"
#include "core/string_format.h"
#include "platform/file_lock.h"
#include "streams/file_stream.h"

namespace {

void PutAside(const RString& path) {
    RString aside = path + ".damaged";
    for (int i = 2; RFile::Exists(aside); i++) aside = RStringFormat("{0}.damaged{1}") << path << i;
    RFile::Rename(path, aside);
}

}  // namespace

RXmlItem ReadSharedXmlFile(const RString& path) {
    RXmlItem root;
    if (RFile::Exists(path)) root.LoadFromFile(path);
    return root;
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
            PutAside(path);
        }
    }
    if (change(root)) root.SaveToFile(path);
}
