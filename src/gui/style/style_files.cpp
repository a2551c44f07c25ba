/*
 * Finds the textured style files, loads the one that the configuration names and stores its name
 * again later. Files are known by their base name, and the built-in definition stands in when the
 * folder has none. At startup the choices get simpler with each failure, and each attempt includes
 * Initialize, since a style may load and still fail there.
 */
#include "core/exception.h"
#include "core/file.h"
#include "gui/style/textured_style.h"
#include "streams/file_stream.h"
#include "xml/xml_item.h"

namespace {
/// Names come from a settings file, so they only ever pick among the files that are there.
const RString* FindFile(const RArray<RString>& files, const RString& name) {
    // An exact match anywhere wins over one that differs in case, so with Dark and dark both
    // present each can still be picked.
    for (const RString& file : files)
        if (RPath::GetBaseName(file) == name) return &file;
    for (const RString& file : files)
        if (RPath::GetBaseName(file).EqualsNoCase(name)) return &file;
    return nullptr;
}
}  // namespace

RString RTexturedStyle::GetStylesFolder() const {
    if (!stylesFolder.IsEmpty()) return stylesFolder;
    const auto folderIn = [](RFile::SystemPath kind) {
        return RPath::Combine(RFile::GetSystemPath(kind), "RTexturedStyles");
    };
    const RString own = folderIn(RFile::SystemPath::userdata);
    // The two folders are not merged: once the user's own exists, even empty, the common one is
    // not searched.
    return RFile::Exists(own) ? own : folderIn(RFile::SystemPath::data);
}

RArray<RString> RTexturedStyle::ListFiles() const {
    const RString folder = GetStylesFolder();
    if (!RFile::IsAccessibleDirectory(folder)) return {};
    return RFile::GetFileList(folder, {.filters = {RFileTypeFilter{{kFileExtension}}}});
}

RArray<RString> RTexturedStyle::ListStyles() const {
    RArray<RString> names = ListFiles();
    for (RString& name : names) name = RPath::GetBaseName(name);
    return names;
}

void RTexturedStyle::LoadBuiltIn() {
    LoadDefinitionArchive();
    styleName = kDefaultName;
}

void RTexturedStyle::ApplyConfiguration(const RXmlItem& item) {
    if (const RArray<RString> files = ListFiles(); files.IsEmpty()) {
        LoadBuiltIn();
    } else {
        const RString* path = FindFile(files, item.GetAttribute("Style"));
        if (!path) path = FindFile(files, kDefaultName);
        if (!path) path = &files[0];
        RStdFileStream file(*path, RStdFileStream::Mode::Read);
        LoadResources(file);
        // Set after loading, so a file that throws leaves the former name in place.
        styleName = RPath::GetBaseName(*path);
    }
    RBaseStyle::ApplyConfiguration(item);
}

void RTexturedStyle::StoreConfiguration(RXmlItem& item) const {
    RBaseStyle::StoreConfiguration(item);
    item.SetAttribute("Style", styleName);
}

void RTexturedStyle::Start(const RXmlItem& configuration) {
    const auto worksAfter = [&](const auto& loading) {
        return Guarded("RTexturedStyle::Start", false, [&] {
            loading();
            Initialize();
            return true;
        });
    };
    RXmlItem withDefault = configuration;
    withDefault.SetAttribute("Style", kDefaultName);
    if (worksAfter([&] { ApplyConfiguration(configuration); })) return;
    if (worksAfter([&] { ApplyConfiguration(withDefault); })) return;
    LoadBuiltIn();
    // From here on no style file is read, but the base class still applies its part of the
    // configuration.
    if (worksAfter([&] { RBaseStyle::ApplyConfiguration(configuration); })) return;
    // The last attempt leaves out the configuration and is not guarded, so its failure reaches the
    // caller.
    LoadBuiltIn();
    Initialize();
}
