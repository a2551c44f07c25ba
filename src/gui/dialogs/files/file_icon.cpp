/*
 * Looks for a folder's picture on the way up from the folder, scales it down and puts it into the
 * caption of a row. The caption holder keeps what it found, even if that is nothing, so the disk
 * is not searched again each time a row is drawn.
 */
#include "gui/dialogs/files/file_icon.h"

#include "core/file.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/image_files.h"
#include "streams/file_stream.h"

namespace {
/// A large picture would take its time for every folder in view.
constexpr int kLongestSide = 1024;

bool LoadFolderPicture(const RString& folder, RBitmap& bitmap) {
    const RString path = RPath::Combine(folder, ".directoryicon");
    // A picture that cannot be read counts as missing, and the search goes on in the folder above.
    return RFile::Exists(path) && Guarded("LoadFolderPicture", false, [&] {
               RStdFileStream file(path, RStdFileStream::Mode::Read);
               LoadPNG(bitmap, file, kLongestSide);
               return true;
           });
}
}  // namespace

void GetFileIcon(const RString& path, RBitmap& bitmap, int size) {
    if (!RFile::IsAccessibleDirectory(path)) return;
    for (RString folder = path; !folder.IsEmpty(); folder = RPath::GetDirectory(folder)) {
        if (!LoadFolderPicture(folder, bitmap)) continue;
        const int width = bitmap.GetWidth(), height = bitmap.GetHeight(), longer = std::max(width, height);
        if (longer > size)
            bitmap.Resize(std::max(width * size / longer, 1), std::max(height * size / longer, 1));
        return;
    }
}

RContentDataPtr RFileIcon::MakeCaption(const RString& text, const RString& path, bool isFolder) const {
    if (isFolder && !picture) {
        picture = std::make_shared<RBitmap>();
        GetFileIcon(path, *picture, kSize);
    }
    RContentDataPtr content = text;
    RContentData& caption = content.Edit();
    caption.alignment = RAlignment::Left;
    // A search without result leaves a bitmap of no width, which selects the standard icon here.
    if (picture && picture->GetWidth() > 0) {
        caption.image = picture.get();
        // The image is a bare pointer, so the content shares ownership of the bitmap and may
        // outlive the row.
        caption.attachment = picture;
    } else {
        caption.image = isFolder ? RStdIcon::Directory : RStdIcon::Report;
    }
    return content;
}
