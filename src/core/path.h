#pragma once
#include "core/string.h"

/// Paths as texts; only `MakeAbsolute` looks at the machine. Folders are separated by "/" and carry no
/// trailing one. Paths that were stored on other machines may begin with a drive ("C:/x") and hold
/// backslashes; in a path that starts with "/", those are part of the names.
struct RPath {
    static RString GetFileName(const RString& path);
    /// The folder above; "/" for what stands in it, empty for "/" itself and for a bare name.
    static RString GetDirectory(const RString& path);
    /// The file name without its extension.
    static RString GetBaseName(const RString& path);
    /// Without the dot.
    static RString GetExtension(const RString& path);
    static RString RemoveExtension(const RString& path);
    static RString ReplaceExtension(const RString& path, const RString& extension);

    /// Joins two paths; ".." at the front of the second climbs in the first.
    static RString Combine(const RString& first, const RString& second);
    static RString CombineWithDirectoryOf(const RString& file, const RString& second) {
        return Combine(GetDirectory(file), second);
    }
    static RString MakeAbsolute(const RString& path);
    /// The way from the folder `base`; the path itself when they have nothing in common.
    static RString MakeRelative(const RString& path, const RString& base);
    static RString GetCurrentDirectory();
};
