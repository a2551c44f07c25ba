/*
 * Sends notes and presets to one page of the maker's service, each with its own subject and a
 * check number. A preset travels as an XML file in hexadecimal form, with the author's details
 * both in the message text and in the file.
 */
#include "presets/submission.h"

#include "core/date_time.h"
#include "core/product.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/web_service.h"

namespace {

constexpr char kPage[] = "/submitnoteprog.php";

RString GetSubject(const char* kind) {
    return RStringFormat("{0} ({1})") << RString(kProduct.name).ToUpperCopy() << kind;
}

// Holds a reference, so a line must not outlive the string it shows.
struct Line {
    const char* label;
    const RString& text;
};

RString Describe(const RPresetAuthor& author) {
    RString text = "TESTING PRESET\n";
    // Empty fields leave no line: an author with only a name gets the heading and the "Name" line.
    for (const Line& line : {Line{"Name", author.name}, Line{"E-mail", author.email},
                             Line{"WWW", author.website}, Line{"Notes", author.notes}})
        if (!line.text.IsEmpty()) text += RStringFormat("{0}: {1}\n") << line.label << line.text;
    return text;
}

}  // namespace

void SendNote(const RMakerService& service, const RString& note, const RString& email) {
    // Checked before anything is sent; an empty e-mail passes.
    if (note.IsEmpty()) throw RException(RTranslate("You did not specify any note."));
    SendWebServiceMessage(service.GetAddress(kPage),
                          {.subject = GetSubject("PROG"), .text = note, .email = email},
                          service.MakeSubmissionCheckNumber(), service.stop);
}

void RPresetAuthor::StoreAuthor(RXmlItem& item) const {
    // These labels are attribute names in the file, hence "Email" where the message text says
    // "E-mail". The notes become the element's text instead.
    for (const Line& attribute : {Line{"Name", name}, Line{"Email", email}, Line{"WWW", website}})
        if (!attribute.text.IsEmpty()) item.SetAttribute(attribute.label, attribute.text);
    if (!notes.IsEmpty()) item.SetText(notes);
}

void SubmitPreset(const RMakerService& service, RPresetTarget& plugin, const RPresetAuthor& author) {
    const RString address = service.GetAddress(kPage);
    RXmlItem document("TESTINGPRESET");
    RXmlItem& preset = document.AddSubItem("preset");
    plugin.StorePreset(preset);
    // Comes after `StorePreset`, so that this name wins over one stored there.
    preset.SetAttribute("name", "TEST " + author.name);
    author.StoreAuthor(document.AddSubItem("AUTHOR"));

    RMemoryStream text;
    document.SaveToStream(text);
    SendWebServiceMessage(
        address,
        {.subject = GetSubject("PRESET"),
         .text = Describe(author),
         .email = author.email,
         .attachmentName = kProduct.name + RString("presets") + RDateTime::Now().ToString() + ".xml",
         .attachment = RHexaStream::ToHexString(text, true),
         .attachmentIsHex = true},
        service.MakeSubmissionCheckNumber(), service.stop);
}
