/*
 * Reads and changes XML files that several programs share. A change holds a lock from before the
 * reading until after the saving, so that no other program's change gets lost in between. Contents
 * that turn out damaged are kept under another name.
 */
#include "xml/xml_file.h"

#include "core/file.h"
#include "core/string_format.h"
#include "platform/file_lock.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"

namespace {

RString FindNameAside(const RString& path, const RString& reason) {
    const RString wanted = path + "." + reason;
    RString aside = wanted;
    // Gives "a.xml.damaged" first, then "a.xml.damaged2" and "a.xml.damaged3".
    for (int i = 2; RFile::Exists(aside); i++) aside = wanted + RString::FromInteger(i);
    return aside;
}

}  // namespace

RXmlItem ReadSharedXmlFile(const RString& path) {
    RXmlItem root;
    if (RFile::Exists(path)) root.LoadFromFile(path);
    return root;
}

void PutFileAside(const RString& path, const RString& reason) {
    RFile::Rename(path, FindNameAside(path, reason));
}

void ChangeSharedXmlFile(const RString& path, const std::function<bool(RXmlItem& root)>& change) {
    constexpr uint32_t kPatience = 5000;
    RFile::CreatePath(RPath::GetDirectory(path));
    // Programs may reach the file by different links.
    const RString file = RString::FromFileName(platform::FollowLinks(path.ToUTF8()));
    platform::FileLock lock;
    // The lock is a file of its own, as the shared one may be renamed below.
    if (!lock.Lock((file + ".lock").ToUTF8(), kPatience))
        throw RException(RStringFormat("The file \"{0}\" is in use.") << path);

    RXmlItem root;
    RMemoryStream contents;
    bool endsEarly = false;
    if (!platform::IsMissing(path.ToUTF8())) {
        // Read apart from parsing: a disk that fails says nothing about the contents.
        RStdFileStream(path, RStdFileStream::Mode::Read).CopyTo(contents);
        contents.Seek(0);
        try {
            bool isWhole = false;
            // Contents that break off still count: the change works on what could be read.
            endsEarly = root.LoadFromStream(contents, &isWhole) && !isWhole;
        } catch (const RException&) {
            PutFileAside(file, "damaged");
        }
    }
    // Without a change nothing is written, so a file that ends early needs no copy.
    if (!change(root)) return;
    if (endsEarly) {
        RStdFileStream copy(FindNameAside(file, "damaged"), RStdFileStream::Mode::Create);
        contents.Seek(0);
        contents.CopyTo(copy);
        // Closed before the save, which overwrites the only other copy on disk.
        copy.Close();
    }
    root.SaveToFile(path);
}
