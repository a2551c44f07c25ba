/*
 * Saves a manual's pictures under names that are still free, and notes each in a list beside them.
 * The next run for the same manual reads that list, deletes what it names and begins a new one.
 */
#include "help/picture_folder.h"

#include "core/file.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/image_files.h"

namespace {

constexpr const char *kFolder = "images/", *kTypes = "controls/", *kExtension = ".png";
/// Leaves room for a number within what file systems allow.
constexpr int kLongestName = 200;

/// Only what means the same in a path and in a web address.
RString ToPlainName(const RString& name) {
    // Spaces, dots and slashes drop out, too: "Gain (dB) 2" becomes "GaindB2".
    RString plain;
    for (const char16_t c : name.ToWide())
        if ((c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') || c == u'_')
            plain += c;
    return plain;
}

/// A list can come from anywhere, with a manual that was passed on.
bool CouldBePicture(const RString& entry) {
    // The entry must equal what is rebuilt from its bare name, so "../knob.png" fails against
    // "knob.png".
    const RString file = ToPlainName(RPath::GetBaseName(entry)) + kExtension;
    return entry == file || entry == kTypes + file;
}

}  // namespace

void SavePNGFile(const RBitmap& picture, const RString& path) {
    RStdFileStream file(path, RStdFileStream::Mode::Create);
    SavePNG(picture, file);
    file.Close();
}

RPictureFolder::RPictureFolder(const RString& manual)
    : folder(RPath::CombineWithDirectoryOf(manual, kFolder)) {
    const RString listPath = folder + RPath::GetFileName(manual) + ".pictures";
    RFile::CreatePath(folder);
    // Must come before the list is opened below, which empties it.
    if (RFile::Exists(listPath)) DeleteListed(listPath);
    list.Open(listPath, RStdFileStream::Mode::Create);
}

void RPictureFolder::DeleteListed(const RString& listPath) const {
    RStdFileStream earlier(listPath, RStdFileStream::Mode::Read);
    for (RString entry; earlier.ReadLine(entry);)
        if (CouldBePicture(entry) && RFile::Exists(folder + entry)) RFile::Delete(folder + entry);
}

RString RPictureFolder::SaveType(const RBitmap& picture, const RString& name) {
    RFile::CreatePath(folder + kTypes);
    return SaveIn(kTypes, picture, name);
}

RString RPictureFolder::SaveIn(const RString& place, const RBitmap& picture, const RString& name) {
    if (picture.IsEmpty()) return {};
    const RString start = place + ToPlainName(name).Mid(0, kLongestName);
    RString file = start + kExtension;
    // If "knob.png" exists, "knob0.png" is tried next, then "knob1.png", whoever made those files.
    for (int number = 0; RFile::Exists(folder + file); number++)
        file = start + RString::FromInteger(number) + kExtension;
    // Noted before it is saved: if the work breaks off between, the list names a missing file,
    // which deletion skips. The other way round a picture would stay for good.
    list.WriteLine(file);
    list.Flush();
    SavePNGFile(picture, folder + file);
    // The list holds "controls/knob.png", seen from the folder; the caller gets
    // "images/controls/knob.png".
    return kFolder + file;
}
