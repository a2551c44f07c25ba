/*
 * Implements file and folder operations on top of the platform layer, whose paths are UTF-8.
 * Operations that change the disk check the platform's result and throw through Fail, which adds
 * the system's reason to a translated message. Listing and tree walking both build on
 * ReadDirectory: Collect gathers paths from the top down, while FindFiles visits from the bottom
 * up so that DeleteTree can remove folders once they are empty.
 */
#include "core/file.h"

#include "core/product.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "platform/file.h"
#include "platform/system_folder.h"

namespace {
/// Throws the message with the paths in it and the reason of the call that just failed.
template <class... Paths>
[[noreturn]] void Fail(const char* message, const Paths&... paths) {
    // Fetched first, because translating and formatting the message could make system calls that
    // replace the error.
    const RString reason = RGetLastErrorText();
    RStringFormat text(RTranslate(message));
    (text << ... << paths);
    throw RException(text.ToString() + " " + reason);
}

bool PassesFilters(const RString& name, const RArray<RFileTypeFilter>& filters) {
    // Filters are alternatives: one match is enough, and an empty list lets every name pass.
    return filters.IsEmpty() ||
           std::any_of(filters.begin(), filters.end(),
                       [&](const RFileTypeFilter& filter) { return filter.Accept(name); });
}

void Collect(const RString& folder, const RString& prefix, const RFile::Listing& wanted,
             RArray<RString>& list) {
    // Asked for the starting folder too, so a refusal there gives an empty list.
    if (wanted.enter && !wanted.enter(folder)) return;
    // A recursive listing must read the folders even when they are not wanted in the result; they
    // are then entered but not appended.
    const bool folders = wanted.folders || wanted.recursive;
    for (const RFile::Entry& entry : RFile::ReadDirectory(folder, folders, wanted.files, wanted.filters)) {
        const RString name = RPath::Combine(prefix, entry.name);
        if (!entry.isFolder || wanted.folders) list.Append(name);
        // Two paths go down together: the real one for reading and the prefixed one for the
        // result. Skipping links also keeps a link to a parent folder from causing endless
        // recursion.
        if (entry.isFolder && wanted.recursive && !entry.isLink)
            Collect(RPath::Combine(folder, entry.name), name, wanted, list);
    }
}
}  // namespace

bool RFileTypeFilter::Accept(const RString& fileName) const {
    const RString extension = RPath::GetExtension(fileName);
    // The comparison ignores case, so the extension txt also accepts NOTES.TXT.
    return extensions.IsEmpty() ||
           std::any_of(extensions.begin(), extensions.end(),
                       [&](const RString& accepted) { return accepted.EqualsNoCase(extension); });
}

RString RFile::GetSystemPath(SystemPath kind) {
    const auto folder = [](const std::string& path) {
        return RPath::MakeAbsolute(RString::FromFileName(path));
    };
    switch (kind) {
        case SystemPath::data:
            return RPath::Combine(folder(platform::GetSharedDataFolder()), kProduct.maker);
        case SystemPath::userdata:
            return RPath::Combine(folder(platform::GetUserDataFolder()), kProduct.maker);
        case SystemPath::user:
            return folder(platform::GetHomeFolder());
        case SystemPath::documents:  // the users share none
        case SystemPath::userdocuments:
            return folder(platform::GetDocumentsFolder());
        case SystemPath::userdesktop:
            return folder(platform::GetDesktopFolder());
        case SystemPath::fonts:
            return folder(platform::GetFontsFolder());
        case SystemPath::temp:
            return folder(platform::GetTemporaryFolder());
        default:
            throw RException(RTranslate("Could not retrieve system path."));
    }
}

bool RFile::Exists(const RString& path) {
    return path.IsEmpty() || platform::GetFileKind(path.ToUTF8()) != platform::FileKind::Missing;
}

bool RFile::IsDirectory(const RString& path) {
    return path.IsEmpty() || platform::GetFileKind(path.ToUTF8()) == platform::FileKind::Folder;
}

bool RFile::IsAccessibleDirectory(const RString& path) {
    return path.IsEmpty() || (IsDirectory(path) && platform::IsReadable(path.ToUTF8()));
}

void RFile::GetLogicalDrives(RArray<RString>& drives) {
    drives.Append("/");
}

RArray<RFile::Entry> RFile::ReadDirectory(const RString& path, bool folders, bool files,
                                          const RArray<RFileTypeFilter>& filters) {
    RArray<Entry> accepted;
    if (path.IsEmpty()) {
        // The machine itself holds one entry, the root folder, and no files.
        if (folders) accepted.Append({"/", true});
        return accepted;
    }
    const auto entries = platform::ListFolder(path.ToUTF8());
    if (!entries) Fail("Could not access path \"{0}\" to get file list.", path);
    for (const platform::FolderEntry& entry : *entries) {
        const RString name = RString::FromFileName(entry.name);
        // Reads as: folders depend on the folders flag alone, files on the files flag and the
        // filters.
        if (entry.isFolder ? folders : files && PassesFilters(name, filters))
            accepted.Append({name, entry.isFolder, entry.isLink});
    }
    return accepted;
}

RArray<RString> RFile::GetFileList(const RString& path, const Listing& wanted) {
    const RString start = RPath::MakeAbsolute(path);
    // With the base /home/a and the path /home/a/docs, the prefix is docs and the results look
    // like docs/x.txt. Without a base they are absolute.
    const RString prefix =
        wanted.base.IsEmpty() ? start : RPath::MakeRelative(start, RPath::MakeAbsolute(wanted.base));
    RArray<RString> list;
    if (IsDirectory(start)) {
        Collect(start, prefix, wanted, list);
        if (!wanted.recursive)
            list.Sort([](const RString& a, const RString& b) { return a.CompareNoCase(b); });
    } else if (wanted.files && Exists(start) && PassesFilters(start, wanted.filters)) {
        // A path that names a file gives a list of just that file, provided it passes the filters.
        // A path that does not exist gives an empty list, not an exception.
        list.Append(prefix);
    }
    return list;
}

void RFile::CreateDirectory(const RString& path) {
    // A folder that already exists counts as success.
    if (!IsDirectory(path) && !platform::CreateFolder(path.ToUTF8()))
        Fail("Could not create path \"{0}\".", path);
}

void RFile::CreatePath(const RString& path) {
    if (IsDirectory(path)) return;
    // Creates the parents from the left. For /a/b the first piece is empty, which IsDirectory
    // accepts, so nothing is made for it; then comes /a, and /a/b follows after the loop.
    for (int slash = path.Find(u'/'); slash >= 0; slash = path.Find(u'/', slash + 1))
        CreateDirectory(path.Mid(0, slash));
    CreateDirectory(path);
}

void RFile::Rename(const RString& from, const RString& to) {
    // Equal names return without touching the disk, so the refusal of a taken name cannot strike a
    // file renamed to itself.
    if (from != to && !platform::Rename(from.ToUTF8(), to.ToUTF8()))
        Fail("Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void RFile::Delete(const RString& path) {
    if (!platform::DeleteFile(path.ToUTF8())) Fail("Could not delete file \"{0}\".", path);
}

void RFile::RemoveDirectory(const RString& path) {
    if (!platform::RemoveFolder(path.ToUTF8())) Fail("Could not remove directory \"{0}\".", path);
}

void RFile::FindFiles(const RString& path, const Visitor& visit, bool skipRoot) {
    // An empty path must not mean the whole machine here.
    if (path.IsEmpty() || !IsDirectory(path) || platform::IsLink(path.ToUTF8())) return visit(path, false);
    // The folder is read completely before the first visit, so a visitor may delete entries as it
    // goes. skipRoot is not passed on, so it spares only the outermost folder.
    for (const Entry& entry : ReadDirectory(path, true, true))
        FindFiles(RPath::Combine(path, entry.name), visit);
    if (!skipRoot) visit(path, true);
}

void RFile::DeleteTree(const RString& path) {
    // For a folder a holding b.txt, a/b.txt is deleted first and a is removed after it. The first
    // failure throws and leaves the rest in place.
    FindFiles(path,
              [](const RString& found, bool isFolder) { isFolder ? RemoveDirectory(found) : Delete(found); });
}
