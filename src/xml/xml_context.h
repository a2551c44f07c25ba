#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "core/atomic_value.h"
#include "core/name_table.h"
#include "xml/xml_item.h"

/// One road for storing and loading: an object lists its keys once, each with what a missing key means and
/// the range that a read value is limited to, and the context does the direction it was made for.
///
///     void RFollowerParams::ReadWriteXML(RXmlContext xml) {
///         xml.Value("Attack", attack, 0.010, 0.001, 1.0);
///         xml.Name("AttackMode", attackMode, kAttackModes, 3);
///     }
///
/// An `RAtomicValue` is taken as it is, for other threads may read it meanwhile.
class RXmlContext {
public:
    RXmlContext(RXmlItem& item, bool saving) : item(&item), saving(saving) {}
    static RXmlContext Store(RXmlItem& item) { return {item, true}; }
    static RXmlContext Load(RXmlItem& item) { return {item, false}; }

    bool IsSaving() const { return saving; }
    RXmlItem& GetItem() const { return *item; }
    /// The context of a sub-item, which is made when it is missing.
    RXmlContext Sub(const RString& name) const { return {item->GetOrAddSubItem(name), saving}; }

    /// Always written; a missing attribute gives `missing`.
    template <class T>
    void Value(const RString& key, T& value, std::type_identity_t<T> missing,
               std::type_identity_t<T> lowest = Lowest<T>(),
               std::type_identity_t<T> highest = Highest<T>()) const {
        if (saving)
            item->SetAttribute(key, value);
        else if constexpr (std::is_arithmetic_v<T>)  // hosts may look at a value while it is loaded
            WriteWhole(value, Read<T>(key, missing, lowest, highest));
        else
            value = Read<T>(key, missing, lowest, highest);
    }
    template <class T>
    void Value(const RString& key, RAtomicValue<T>& value, std::type_identity_t<T> missing,
               std::type_identity_t<T> lowest = Lowest<T>(),
               std::type_identity_t<T> highest = Highest<T>()) const {
        value.Edit([&](T& plain) { Value(key, plain, missing, lowest, highest); });
    }
    /// Always written; a missing attribute leaves the value alone.
    template <class T>
    void Keep(const RString& key, T& value, std::type_identity_t<T> lowest = Lowest<T>(),
              std::type_identity_t<T> highest = Highest<T>()) const {
        Value<T>(key, value, value, lowest, highest);
    }
    template <class T>
    void Keep(const RString& key, RAtomicValue<T>& value, std::type_identity_t<T> lowest = Lowest<T>(),
              std::type_identity_t<T> highest = Highest<T>()) const {
        value.Edit([&](T& plain) { Keep(key, plain, lowest, highest); });
    }
    /// Written only when it differs from `standard`, which is also what a missing attribute means.
    template <class T>
    void Sparse(const RString& key, T& value, std::type_identity_t<T> standard,
                std::type_identity_t<T> lowest = Lowest<T>(),
                std::type_identity_t<T> highest = Highest<T>()) const {
        if (saving && IsSame(value, standard))
            item->RemoveAttribute(key);
        else
            Value<T>(key, value, standard, lowest, highest);
    }
    template <class T>
    void Sparse(const RString& key, RAtomicValue<T>& value, std::type_identity_t<T> standard,
                std::type_identity_t<T> lowest = Lowest<T>(),
                std::type_identity_t<T> highest = Highest<T>()) const {
        value.Edit([&](T& plain) { Sparse(key, plain, standard, lowest, highest); });
    }
    /// An enumeration stored by name; a missing or unknown name gives `missing`.
    template <class T>
    void Name(const RString& key, T& value, const RNameTable& names, std::type_identity_t<T> missing) const {
        if (saving)
            item->SetAttribute(key, names.NameOf(static_cast<int>(value)));
        else
            value = static_cast<T>(names.Find(item->GetAttribute(key), static_cast<int>(missing)));
    }
    template <class T>
    void Name(const RString& key, RAtomicValue<T>& value, const RNameTable& names,
              std::type_identity_t<T> missing) const {
        value.Edit([&](T& plain) { Name(key, plain, names, missing); });
    }
    /// As `Name`, but a missing attribute leaves the value alone.
    template <class T>
    void KeepName(const RString& key, T& value, const RNameTable& names,
                  std::type_identity_t<T> unknown) const {
        if (saving || item->HasAttribute(key)) Name(key, value, names, unknown);
    }
    template <class T>
    void KeepName(const RString& key, RAtomicValue<T>& value, const RNameTable& names,
                  std::type_identity_t<T> unknown) const {
        value.Edit([&](T& plain) { KeepName(key, plain, names, unknown); });
    }

private:
    template <class T>
    static constexpr T Lowest() {
        if constexpr (std::is_arithmetic_v<T>)
            return std::numeric_limits<T>::lowest();
        else
            return T();
    }
    template <class T>
    static constexpr T Highest() {
        if constexpr (std::is_arithmetic_v<T>)
            return std::numeric_limits<T>::max();
        else
            return T();
    }
    template <class T>
    static bool IsSame(const T& a, const T& b) {
        if constexpr (std::is_floating_point_v<T>)
            return std::abs(a - b) < T(1e-50);
        else
            return a == b;
    }
    template <class T>
    T Read(const RString& key, const T& missing, const T& lowest, const T& highest) const {
        const RString* text = item->FindAttribute(key);
        if (!text) return missing;
        if constexpr (std::is_same_v<T, RString>) {
            return *text;
        } else if constexpr (std::is_same_v<T, bool>) {
            return text->ToInteger() != 0;
        } else if constexpr (std::is_floating_point_v<T>) {
            const std::optional<double> read = text->ParseDouble();
            return read ? static_cast<T>(std::clamp<double>(*read, lowest, highest)) : missing;
        } else if constexpr (std::is_same_v<T, uint64_t>) {
            return std::clamp<T>(static_cast<T>(text->ToInteger()), lowest, highest);
        } else {
            return static_cast<T>(std::clamp<int64_t>(text->ToInteger(), lowest, highest));
        }
    }

    RXmlItem* item;
    bool saving;
};
