#include "core/translation_table.h"

#include <atomic>

#include "core/translate.h"

namespace {
constinit std::atomic<const RTranslationTable*> installed = nullptr;  // owned
}

bool RTranslationTable::Key::operator<(const Key& other) const {
    const int order = text.CompareNoCase(other.text);
    return (order != 0 ? order : context.CompareNoCase(other.context)) < 0;
}

void RTranslationTable::Add(const RString& text, const RString& context, const RString& translation) {
    entries[{text, context}] = translation;
}

const RString* RTranslationTable::Find(const RString& text, const RString& context) const {
    const auto found = entries.find({text, context});
    return found == entries.end() ? nullptr : &found->second;
}

void RTranslationTable::Install(std::unique_ptr<const RTranslationTable> table) {
    delete installed.exchange(table.release());
}

RString RTranslate(const RString& text, const RString& context) {
    const RTranslationTable* table = installed;
    const RString* translation = table ? table->Find(text, context) : nullptr;
    return translation ? *translation : text;
}
