/*
 * Replaces special characters by references when XML is written, and references by characters when
 * it is read, both from one table.
 */
#include "xml/xml_entities.h"

#include <cstring>

#include "core/codec.h"

namespace {
struct Entity {
    char16_t character;
    const char* reference;
};
// The line end is in here because RMLInput, reading from a stream, makes it a blank in texts and
// drops it in quoted values.
constexpr Entity kEntities[] = {{u'&', "&amp;"},   {u'<', "&lt;"},   {u'>', "&gt;"},
                                {u'\'', "&apos;"}, {u'"', "&quot;"}, {u'\n', "&#10;"}};
}  // namespace

std::u16string RXmlEntityTable::Escape(const RString& text) {
    std::u16string escaped;
    for (int i = 0; i < text.Length(); i++) {
        const char16_t c = text[i];
        if (c == REncoding::kRawByteHigh && (text[i + 1] & 0xFF00) == REncoding::kRawByteLow) {
            i++;  // left out: when read, the byte would swallow what follows it, such as a closing quote
            continue;
        }
        const Entity* found = nullptr;
        // Spares most letters the search. It holds only while no character in the table is above
        // '>'.
        if (c <= u'>')
            for (const Entity& entity : kEntities)
                if (entity.character == c) found = &entity;
        if (found)
            escaped.append(found->reference, found->reference + std::strlen(found->reference));
        else
            escaped += c;
    }
    return escaped;
}

RString RXmlEntityTable::Decode(const RString& text) {
    if (text.Find(u'&') < 0) return text;
    std::u16string decoded;
    for (int i = 0; i < text.Length(); i++) {
        char16_t c = text[i];
        if (c == u'&')
            for (const Entity& entity : kEntities) {
                const RString reference = entity.reference;
                if (RString::CompareNoCase(text, i, reference, 0, reference.Length()) != 0) continue;
                c = entity.character;
                // The loop adds the last step: for "&amp;" at 0, i goes to 4 and then to 5. What
                // was decoded is not looked at again, so "&amp;lt;" gives "&lt;".
                i += reference.Length() - 1;
                break;
            }
        decoded += c;
    }
    return RString::FromWide(decoded);
}
