#include "core/path.h"

#include <algorithm>

#include "core/array.h"
#include "platform/file.h"

namespace {
/// Such a path is this machine's, where a backslash is a character like any other.
bool IsRooted(const RString& path) {
    return path[0] == u'/';
}

int FindLastSeparator(const RString& path) {
    const int backslash = IsRooted(path) ? -1 : path.FindLast(u'\\');
    return backslash >= 0 ? backslash : path.FindLast(u'/');
}

/// Slashes throughout and none at the end, except for "/" itself.
RString Normalize(RString path) {
    if (!IsRooted(path)) path.ReplaceChar(u'\\', "/");
    const int last = path.Length() - 1;
    if (last > 0 && path[last] == u'/') path.Delete(last, 1);
    return path;
}

bool IsParentStep(const RString& path) {
    return path[0] == u'.' && path[1] == u'.' && (path.Length() == 2 || path[2] == u'/');
}
}  // namespace

RString RPath::GetFileName(const RString& path) {
    return path.Mid(FindLastSeparator(path) + 1);
}

RString RPath::GetDirectory(const RString& path) {
    const int separator = FindLastSeparator(path);
    if (separator == 0 && path[0] == u'/' && path.Length() > 1) return "/";
    return path.Mid(0, separator);
}

RString RPath::GetBaseName(const RString& path) {
    const RString name = GetFileName(path);
    const int dot = name.FindLast(u'.');
    return dot < 0 ? name : name.Mid(0, dot);
}

RString RPath::GetExtension(const RString& path) {
    const RString name = GetFileName(path);
    const int dot = name.FindLast(u'.');
    return dot < 0 ? "" : name.Mid(dot + 1);
}

RString RPath::RemoveExtension(const RString& path) {
    const int length = GetExtension(path).Length();
    return length == 0 ? path : path.Mid(0, path.Length() - length - 1);
}

RString RPath::ReplaceExtension(const RString& path, const RString& extension) {
    const int dot = path.FindLast(u'.');
    const bool hasDot = dot >= std::max(FindLastSeparator(path), 0);
    return (hasDot ? path.Mid(0, dot) : path) + "." + extension;
}

RString RPath::Combine(const RString& first, const RString& second) {
    if (first.IsEmpty()) return second;
    if (second.IsEmpty()) return first;
    RString folder = first, rest = second;
    if (folder[folder.Length() - 1] != u'/') folder += u'/';
    if (rest[0] == u'/') rest.Delete(0, 1);
    while (folder.Length() > 1 && IsParentStep(rest)) {
        const int slash = folder.FindLast(u'/', folder.Length() - 2);
        if (folder.Mid(slash + 1) == "../") break;  // already above its start
        rest.Delete(0, 3);
        folder = folder.Mid(0, slash + 1);
    }
    return folder + rest;
}

RString RPath::MakeAbsolute(const RString& path) {
    if (path.IsEmpty()) return path;
    const bool isAbsolute = IsRooted(path) || (path.Length() > 1 && path[1] == u':');
    return isAbsolute ? Normalize(path) : GetCurrentDirectory() + "/" + Normalize(path);
}

RString RPath::MakeRelative(const RString& path, const RString& base) {
    if (path == base) return "";
    RArray<RString> steps, baseSteps;
    path.Split(u'/', steps);
    base.Split(u'/', baseSteps);
    int common = 0;
    while (common < steps.Count() && common < baseSteps.Count() && steps[common] == baseSteps[common])
        common++;
    if (common == 0) return path;
    RString relative;
    for (int i = common; i < baseSteps.Count(); i++) relative = Combine(relative, "..");
    for (int i = common; i < steps.Count(); i++) relative = Combine(relative, steps[i]);
    return relative;
}

RString RPath::GetCurrentDirectory() {
    return Normalize(RString::FromFileName(platform::GetCurrentFolder()));
}
