#pragma once
#include <map>
#include <memory>

#include "core/string.h"

/// Translations by text and context, whatever their case and accents. The program brings none.
class RTranslationTable {
public:
    void Add(const RString& text, const RString& context, const RString& translation);
    /// Null when there is none.
    const RString* Find(const RString& text, const RString& context) const;

    /// Makes a table the one that `RTranslate` asks, while no other thread translates; null removes it.
    static void Install(std::unique_ptr<const RTranslationTable> table);

private:
    struct Key {
        RString text, context;
        bool operator<(const Key& other) const;
    };
    std::map<Key, RString> entries;
};
