#include "xml/xml_entities.h"

#include <string_view>

namespace {
struct Entity {
    char16_t character;
    std::u16string_view reference;
};
constexpr Entity kEntities[] = {{u'&', u"&amp;"},   {u'<', u"&lt;"},   {u'>', u"&gt;"},
                                {u'\'', u"&apos;"}, {u'"', u"&quot;"}, {u'\n', u"&#10;"}};
}  // namespace

std::u16string RXmlEntityTable::Escape(const RString& text) {
    std::u16string escaped;
    for (int i = 0; i < text.Length(); i++) {
        const char16_t c = text[i];
        const Entity* found = nullptr;
        if (c <= u'>')
            for (const Entity& entity : kEntities)
                if (entity.character == c) found = &entity;
        if (found)
            escaped += found->reference;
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
                const int length = static_cast<int>(entity.reference.size());
                if (RString::CompareNoCase(text, i, RString::FromWide(entity.reference), 0, length) != 0)
                    continue;
                c = entity.character;
                i += length - 1;
                break;
            }
        decoded += c;
    }
    return RString::FromWide(decoded);
}
