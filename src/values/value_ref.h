#pragma once
#include <functional>
#include <memory>
#include <type_traits>

/// Where a value or a control keeps its content. There are four places:
///
///     RValuePercents amount(0.5, 0, 1);            // in itself, starting at 0.5
///     RValuePercents depth(settings.depth, 0, 1);  // in a variable of its owner, which outlives it
///     RValuePercents mix({[&] { return effect.GetMix(); }, [&](double v) { effect.SetMix(v); }}, 0, 1);
///     RValuePercents range({[&list, i] { return i < list.Count() ? &list[i] : nullptr; }, &Target::range},
///     0, 1);
///
/// A variable may be of any type that converts to T and back, such as an enumeration or an atomic number.
/// What another thread uses goes through functions, which take the locks. What can be replaced while it is
/// shown (targets, points, records) is found anew for every access, by owner and index, never by a pointer.
template <class T>
class RValueRef {
public:
    RValueRef(T&& start) : place(Place::Own) {
        const auto own = std::make_shared<T>(start);
        get = [own] { return *own; };
        set = [own](T value) { *own = value; };
    }

    template <class Variable>
    requires(!std::is_const_v<Variable> && !std::is_same_v<Variable, RValueRef>) RValueRef(Variable& variable)
        : get([&variable] { return static_cast<T>(variable); }),
          set([&variable](T value) { Assign(variable, value); }),
          place(Place::Variable) {}

    /// While `present` answers false, both functions must be harmless.
    RValueRef(std::function<T()> get, std::function<void(T)> set, std::function<bool()> present = {})
        : get(std::move(get)), set(std::move(set)), present(std::move(present)), place(Place::Functions) {}

    /// A field of what `find` returns: a pointer, or something like one that holds a lock while it lives.
    /// While that is null, the field reads as zero and takes no writes.
    template <class Find, class Item, class Field>
    RValueRef(Find find, Field Item::*field)
        : RValueRef(
              [find, field] {
                  const auto item = find();
                  return item ? static_cast<T>((*item).*field) : T{};
              },
              [find, field](T value) {
                  if (const auto item = find()) Assign((*item).*field, value);
              },
              [find] { return static_cast<bool>(find()); }) {}

    /// Is it still there?
    bool IsPresent() const { return !present || present(); }
    /// Behind functions lies somebody else's setting, which only the user's edits write: it is not limited
    /// for being shown, and takes no part in a window's stored state.
    bool IsGuarded() const { return place == Place::Functions; }
    bool IsPlain() const { return place == Place::Own; }
    /// A plain value is written to the present place; any other reference becomes the new place.
    void TakeOver(RValueRef other) {
        if (other.IsPlain())
            set(other.get());
        else
            *this = std::move(other);
    }

    std::function<T()> get;
    std::function<void(T)> set;

private:
    enum class Place { Own, Variable, Functions };

    template <class Variable>
    static void Assign(Variable& variable, T value) {
        if constexpr (std::is_enum_v<Variable> || std::is_arithmetic_v<Variable>)
            variable = static_cast<Variable>(value);
        else
            variable = value;
    }

    std::function<bool()> present;
    Place place;
};
