/*
 * Implements values that choose an entry by index, from a fixed name table or from a list. Texts
 * become an index through Find, and changes go through Write, which limits the index and sets the
 * variable only if it differs.
 */
#include "values/value_list.h"

#include <algorithm>

int RValueChoice::Limit(int64_t index) const {
    // The lower limit comes last, so that an empty list, whose last index is -1, still gives 0.
    return static_cast<int>(std::max<int64_t>(std::min<int64_t>(index, GetStepCount() - 1), 0));
}

void RValueChoice::Settle() {
    if (!variable.IsGuarded()) Clamp();
    standard = Limit(variable.get());
}

bool RValueChoice::Write(int64_t index) {
    const int old = variable.get(), limited = Limit(index);
    if (limited != old) variable.set(limited);
    return limited != old;
}

bool RValueChoice::Parse(const RString& text) {
    const int index = Find(text);
    // Without this test, Write would limit -1 to 0 and select the first entry.
    return index >= 0 && Write(index);
}

RValueEnum::RValueEnum(RValueRef<int> variable, const RNameTable& names, int unknown)
    : RValueChoice(std::move(variable)), names(names), unknown(unknown) {
    // Called here and not in the base constructor, because the limit needs the virtual
    // GetStepCount of this class.
    Settle();
}

void RValueEnum::ReadDescription(const RXmlItem& item) {
    RValue::ReadDescription(item);
    const RString* initial = item.FindAttribute("default");
    const RString* current = item.FindAttribute("value");
    // Either attribute stands in for the other when only one is given.
    if (initial || current) standard = Find(initial ? *initial : *current);
    if (initial || current) Write(Find(current ? *current : *initial));
}

RValueList::RValueList(RValueRef<int> variable, RArray<RString> entries)
    : RValueChoice(std::move(variable)), entries(std::move(entries)) {
    Settle();
}

RString RValueList::NameOf(int index) const {
    return index >= 0 && index < entries.Count() ? entries[index] : RString();
}

int RValueList::Find(const RString& name) const {
    for (int i = 0; i < entries.Count(); i++)
        if (entries[i].EqualsNoCase(name)) return i;
    return -1;
}
