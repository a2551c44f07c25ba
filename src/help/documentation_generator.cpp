/*
 * Writes the HTML manual of a window in one pass over its tree of controls. Each documented
 * control gets a section with its picture and help, and its type is noted on the way for a
 * glossary that follows at the end. Texts from the module and from input files are placed around
 * these parts. Pictures are cut from one rendering made before the writing starts, and a
 * stylesheet is added when the manual's folder has none.
 */
#include "help/documentation_generator.h"

#include <map>

#include "core/file.h"
#include "core/translate.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/control.h"
#include "help/control_info.h"
#include "help/control_pictures.h"
#include "help/help_text.h"
#include "help/picture_folder.h"
#include "module/module.h"

namespace {

constexpr const char* kStylesheet = "styles.css";
constexpr int kNumberedInputs = 9;
constexpr int kLongestKey = 56;  // of each control on the way to a picture's own
// In pixels, for the longer side.
constexpr int kSmallestFrame = 8;

constexpr const char* kTypesIntroduction =
    "<p>Here we will discuss the general properties of all application controls. As a most important rule"
    " you should note, that you can always use any question mark button or F1 key with mouse cursor at a "
    "specified control to get detailed information about what it does and how to use it. If the F1 key "
    "does not work, it is possible that some other application is using it, so please try holding Ctrl, "
    "Alt, Shift or any combination.</p>";

// Takes a copy, because the helper changes its argument in place.
RString ToHTML(RString text) {
    RHelpText::ToHTML(text);
    return text;
}

/// Browsers know none of the style's icons. Tells whether there was one.
bool ReplaceIcons(RString& text, const std::function<RString()>& replacement) {
    bool found = false;
    // Searches from the start again after each replacement, so the replacement must not contain an
    // icon tag itself or this would never end.
    for (int start; (start = text.FindNoCase("<img icon")) >= 0; found = true) {
        // A tag that is never closed takes the rest of the text with it.
        const int end = text.Find(u'>', start);
        text = text.Mid(0, start) + replacement() + (end < 0 ? RString() : text.Mid(end + 1));
    }
    return found;
}

RString Image(const RString& address, const char* attributes = "") {
    // No address gives no tag, so a control without a picture leaves no broken image.
    return address.IsEmpty() ? address : "<img src=\"" + address + "\"" + attributes + " />";
}

RString LargeImage(const RString& address) {
    return Image(address, " align=\"center\"") + "\n";
}

bool IsFrame(const RControl& control) {
    const RControlType type = control.GetControlType();
    return type == RControlType::Window || type == RControlType::Panel || type == RControlType::Control;
}

class ManualWriter {
public:
    // Members are set up in the order of their declaration, so the window is rendered only after
    // the file has been opened.
    ManualWriter(RControl& subject, const RString& file, bool isEditor)
        : subject(subject),
          isEditor(isEditor),
          out(file, RStdFileStream::Mode::Create),
          folder(file),
          pictures(subject) {}

    void Write();

private:
    // Names that differ only in case share one entry, and the glossary comes out in alphabetical
    // order.
    struct ByName {
        bool operator()(const RString& a, const RString& b) const { return a.CompareNoCase(b) < 0; }
    };
    /// Saves a picture, and gives its address.
    using PictureSaver = std::function<RString()>;

    void WriteHead();
    void WriteDocumentation(const char* name) { out.WriteLine(module.LoadDocumentation(name)); }
    void CopyInput(const RString& name);
    void WriteControlDocumentation(const RControl& control);
    void WriteOwnSection(const RControl& control, const RString& help);
    void WriteCaptionButtons(const RControl& control);
    /// With a `frameHeading` the picture stands below that heading, else within a small one.
    void WriteSection(RString title, const RString& help, const PictureSaver& save,
                      const RString& frameHeading);
    void AddType(const RControl& control, const RControlInfo& info);
    void WriteTypes();
    /// Windows that belong to another leave them to that one's manual.
    bool ExplainsTypes() const { return !subject.GetOwner(); }

    RModule& module = RModule::GetInstance();
    const RControl& subject;
    const bool isEditor;
    RStdFileStream out;  // first: a file that cannot be made leaves all else as it was
    RPictureFolder folder;
    const RControlPictures pictures;
    std::map<RString, RString, ByName> types;
};

void ManualWriter::Write() {
    WriteHead();
    out.WriteLine("<body>");
    CopyInput("INTRO");
    WriteDocumentation("DBEGIN");
    if (isEditor) WriteDocumentation("DBEGINMAIN");
    // Also fills `types`, so the glossary can only be written after this.
    WriteControlDocumentation(subject);
    for (const RString& file : RHelp::GetDocumentationFiles()) RFile::CopyToStream(file, out);
    // Takes GENDOC_1.txt to GENDOC_9.txt in this order.
    for (int i = 1; i <= kNumberedInputs; i++) CopyInput(RString::FromInteger(i));
    if (!types.empty()) WriteTypes();
    WriteDocumentation("DEND");
    CopyInput("OUTRO");
    out.WriteLine("</body>\n</html>");
    out.Close();
}

void ManualWriter::WriteHead() {
    out.WriteLine("<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\" />");
    out.WriteLine("<title>" + module.GetName() + "</title>");
    WriteDocumentation("DTAGS");
    out.WriteLine(RString("<link rel=\"stylesheet\" href=\"") + kStylesheet + "\" type=\"text/css\" />");
    out.WriteLine("</head>");
}

void ManualWriter::CopyInput(const RString& name) {
    RFile::CopyToStream(RPath::Combine(RModule::GetDocumentationPath(), "GENDOC_" + name + ".txt"), out);
}

// Writes a parent before its children. A control that is not documented, or a child that is not
// visible, takes everything below it out of the manual.
void ManualWriter::WriteControlDocumentation(const RControl& control) {
    if (!control.flags.documented) return;
    const RControlInfo info(control);
    WriteOwnSection(control, info.help);
    if (control.GetCaptionType() != RCaptionType::None) WriteCaptionButtons(control);
    // The first control found of a type supplies its picture and texts; later ones are passed
    // over.
    if (ExplainsTypes() && !info.typeName.IsEmpty() && !types.contains(info.typeName)) AddType(control, info);
    for (const RControl& child : control.GetChildren())
        if (child.IsVisible()) WriteControlDocumentation(child);
}

void ManualWriter::WriteOwnSection(const RControl& control, const RString& help) {
    const bool isWindow = control.GetControlType() == RControlType::Window;
    // The editor's main window goes by the module's name, others by the title in their help. A
    // window without either falls back on its own name, which is plain text and so must be
    // escaped.
    RString title = isEditor && &control == &subject ? module.GetName() : RHelpText::FindTitle(help);
    if (title.IsEmpty() && isWindow) title = EscapeMarkup(control.GetName());
    // Help without a title is still worth a section.
    if (title.IsEmpty() && help.IsEmpty()) return;

    // One long side is enough: 100 by 2 gets a large picture, 6 by 7 a small one.
    const bool isLarge = (IsFrame(control) || IsHelpGroup(control)) &&
                         std::max(control.GetWidth(), control.GetHeight()) >= kSmallestFrame;
    const char* frameHeading = isWindow ? "h1" : "h2";
    WriteSection(
        title, help, [&] { return folder.Save(pictures.Of(control), control.GetPathName(kLongestKey)); },
        isLarge ? frameHeading : "");
}

void ManualWriter::WriteCaptionButtons(const RControl& control) {
    for (const auto& button : control.GetCaptionButtons()) {
        const RString title = RHelpText::FindTitle(button->help);
        if (!button->visible || title.IsEmpty()) continue;
        // The control's path keeps buttons of the same name on different windows apart.
        const RString name = control.GetPathName(kLongestKey) + "_" + button->name;
        WriteSection(
            title, button->help, [&] { return folder.Save(pictures.Of(control, *button), name); }, "");
    }
}

void ManualWriter::WriteSection(RString title, const RString& help, const PictureSaver& save,
                                const RString& frameHeading) {
    // An icon in the title is replaced by the control's real picture. A small heading then needs
    // no second one, while a frame's large picture follows in any case.
    const bool showsItself = ReplaceIcons(title, [&] { return Image(save()); });
    if (!frameHeading.IsEmpty())
        out.WriteText("\n\n<" + frameHeading + ">" + title + "</" + frameHeading + ">\n" +
                      LargeImage(save()));
    else
        out.WriteText("\n\n<h3>" + (showsItself ? title : Image(save()) + "\n" + title) + "</h3>");

    if (help.IsEmpty()) return;
    RString text = ToHTML(help);
    // Makes a phrase such as "press [icon] button" read "press the button", as the picture already
    // stands in the heading.
    ReplaceIcons(text, [] { return "the"; });
    out.WriteText("\n<p>\n" + text + "\n</p>");
}

void ManualWriter::AddType(const RControl& control, const RControlInfo& info) {
    RString entry = "<h2>" + info.typeName + "</h2>\n\n" +
                    LargeImage(folder.SaveType(pictures.Of(control), info.typeName)) +
                    "\n<div class=\"controltypeinfo\">" + info.typeDescription + "</div>\n\n<ul>";
    for (const RString& line : info.usage) entry += "<li>" + line + "</li>\n";
    // Converted as a whole, since the description and the usage lines are help markup too.
    types[info.typeName] = ToHTML(entry + "</ul>");
}

void ManualWriter::WriteTypes() {
    out.WriteLine("\n\n<h1>Control specification</h1>\n");
    out.WriteLine(RTranslate(kTypesIntroduction));
    for (const auto& type : types) out.WriteLine(type.second + "\n\n");
}

/// One that is there may be the user's own.
void SupplyStylesheet(const RString& manual) {
    const RString path = RPath::CombineWithDirectoryOf(manual, kStylesheet);
    if (RFile::Exists(path)) return;
    RReplacingFileStream file(path);
    RModule::GetInstance().LoadResource("styles").CopyTo(file);
    file.Commit();
}

}  // namespace

// An exception while writing the manual leaves before the stylesheet is touched.
void RHelp::WriteManual(RControl& control, const RString& file, bool isEditor) {
    ManualWriter(control, file, isEditor).Write();
    SupplyStylesheet(file);
}

RArray<RString>& RHelp::GetDocumentationFiles() {
    // Made at the first call, so it can be filled at any time, even during static initialization.
    // The manual copies the files in the order of this list.
    static RArray<RString> files;
    return files;
}
