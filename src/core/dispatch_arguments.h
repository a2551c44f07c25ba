#pragma once
#include <array>
#include <cstdint>

#include "core/object.h"

/// Up to four arguments of a numbered operation, in the binary form that both sides of the interface share.
class RDispatchArguments {
public:
    enum Kind : uint32_t { Empty = 0, Plain = 1, Owned = 2 };
    struct Entry {
        uint32_t kind = Empty;
        uint64_t value = 0;
    };

    RDispatchArguments() = default;
    template <class... Values>
    explicit RDispatchArguments(Values... values) {
        entries.fill({Plain, 0});
        int i = 0;
        ((entries[i++].value = ToWord(values)), ...);
    }
    ~RDispatchArguments() {
        for (int i = 3; i >= 0; i--)
            if (entries[i].kind == Owned) delete Pointer<RObject>(i);
    }
    RDispatchArguments(const RDispatchArguments&) = delete;
    RDispatchArguments& operator=(const RDispatchArguments&) = delete;

    int Int(int i) const { return static_cast<int>(static_cast<uint32_t>(entries[i].value)); }
    template <class T>
    T* Pointer(int i) const {
        return reinterpret_cast<T*>(entries[i].value);
    }

    std::array<Entry, 4> entries;

private:
    template <class T>
    static uint64_t ToWord(T value) {
        if constexpr (std::is_pointer_v<T>)
            return reinterpret_cast<uint64_t>(value);
        else
            return static_cast<uint64_t>(static_cast<int64_t>(value));
    }
};

/// The one function through which each side calls the other: the object it was given, a number that says what
/// is wanted, and the arguments.
using RDispatchEntry = int64_t (*)(void* object, int64_t operation, RDispatchArguments* arguments);
