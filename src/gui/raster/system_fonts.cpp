// The fonts of this machine. Nobody looks for them until a face is asked for by name.

#include "core/file.h"
#include "core/permanent.h"
#include "core/string_format.h"
#include "gui/raster/font_face.h"
#include "module/module.h"
#include "platform/system_folder.h"

namespace {

using FontList = std::vector<RFontDescriptor>;

// FindSystemFont holds this lock while it calls ReScanSystemFonts, which takes it again, so it has
// to be a lock that its own thread may enter twice.
constinit RLock listLock;
constinit RPermanent<std::unique_ptr<FontList>> owner;
constinit std::unique_ptr<FontList>& systemFonts = owner.object;

void AddFontsBelow(const RString& folder, FontList& fonts) {
    for (const RString& path : RFile::GetFileList(folder, {.recursive = true})) {
        try {
            // Describe throws before anything is appended, so a file that is no font leaves no
            // half-filled entry behind.
            fonts.push_back(RFontFace(path).Describe());
            fonts.back().path = path;
        } catch (const RException&) {
            // Font folders hold other files too.
        }
    }
}

void ForgetSystemFonts() {
    RLocker lock(listLock);
    systemFonts.reset();
}

int CountStyles(const RFontDescriptor& font) {
    return font.bold + font.italic;
}

}  // namespace

void RFont::ReScanSystemFonts() {
    RLocker lock(listLock);
    // An existing list means that the shutdown call is registered already, so a second scan does
    // not add another.
    if (!systemFonts) RModule::GetInstance().AtShutdown(ForgetSystemFonts);
    systemFonts = std::make_unique<FontList>();
    for (const std::string& folder : platform::GetFontFolders())
        Guarded("RFont::ReScanSystemFonts", [&] { AddFontsBelow(RString::FromUTF8(folder), *systemFonts); });
    // Plain faces (0) come before bold or italic ones (1) and those that are both (2).
    // FindSystemFont relies on this order to take the first face of a family as its plainest.
    std::ranges::stable_sort(*systemFonts, {}, CountStyles);
}

// An exact style wins; otherwise `anyStyle` accepts the plainest face. The exception tells a
// missing style from a missing family.
RFontDescriptor RFont::FindSystemFont(const RString& faceName, bool bold, bool italic, bool anyStyle) {
    RLocker lock(listLock);
    if (!systemFonts) ReScanSystemFonts();
    const RFontDescriptor* plainest = nullptr;
    for (const RFontDescriptor& font : *systemFonts) {
        if (!font.faceName.EqualsNoCase(faceName)) continue;
        if (font.bold == bold && font.italic == italic) return font;
        if (!plainest) plainest = &font;
    }
    if (plainest && anyStyle) return *plainest;
    throw RException(RStringFormat(plainest ? "Font {0} was not found in the system with correct styles."
                                            : "Font {0} was not found in the system.")
                     << faceName);
}
