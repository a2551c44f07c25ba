#pragma once
#include "streams/file_stream.h"

class RBitmap;

/// The folder "images" beside a manual. It may be the user's own, or serve other manuals too: so each manual
/// keeps a list of its pictures there, and no other file is ever deleted or replaced.
class RPictureFolder {
public:
    /// Deletes the pictures that the manual had before.
    explicit RPictureFolder(const RString& manual);

    /// Gives the picture's address as seen from the manual; none for an empty picture, which is not saved.
    RString Save(const RBitmap& picture, const RString& name) { return SaveIn("", picture, name); }
    /// For the picture of a kind of control.
    RString SaveType(const RBitmap& picture, const RString& name);

private:
    void DeleteListed(const RString& listPath) const;
    RString SaveIn(const RString& place, const RBitmap& picture, const RString& name);

    RString folder;
    RStdFileStream list;
};

/// In place of whatever has this path.
void SavePNGFile(const RBitmap& picture, const RString& path);
