#pragma once
#include "gui/controls/content_data.h"

/// A folder's own picture: the nearest ".directoryicon" in it or above it, no larger than `size`. The desktop
/// lends no icons, so without such a file the bitmap stays as it is.
void GetFileIcon(const RString& path, RBitmap& bitmap, int size);

/// The picture in front of a row that stands for a file or folder. The disk is asked when the row is first
/// seen.
class RFileIcon {
public:
    static constexpr int kSize = 16, kLeastRowHeight = 18;

    /// One line of text behind the folder's own picture, or else behind the style's.
    RContentDataPtr MakeCaption(const RString& text, const RString& path, bool isFolder) const;

private:
    mutable std::shared_ptr<RBitmap> picture;
};
