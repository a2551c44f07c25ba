#include "gui/style/style.h"

#include "core/file.h"

RString RStyle::GetStylesFolder() const {
    if (!stylesFolder.IsEmpty()) return stylesFolder;
    return RPath::Combine(RFile::GetSystemPath(RFile::SystemPath::data), "RStyles");
}
