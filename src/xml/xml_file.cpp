#include "xml/xml_file.h"

#include "core/file.h"
#include "core/string_format.h"
#include "platform/file_lock.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"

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
    if (!platform::IsMissing(path.ToUTF8())) {
        // Read apart from parsing: a disk that fails says nothing about the contents.
        RMemoryStream contents;
        RStdFileStream(path, RStdFileStream::Mode::Read).CopyTo(contents);
        contents.Seek(0);
        try {
            root.LoadFromStream(contents);
        } catch (const RException&) {
            PutFileAside(RString::FromFileName(platform::FollowLinks(path.ToUTF8())), "damaged");
        }
    }
    if (change(root)) root.SaveToFile(path);
}
