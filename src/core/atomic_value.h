#pragma once
#include <atomic>
#include <type_traits>

/// A plain value that one thread may read while another writes it, such as a setting that the editor moves
/// during a block. Nothing else is ordered by it; copying copies the value.
template <class T>
class RAtomicValue {
public:
    constexpr RAtomicValue(T value = {}) : value(value) {}
    RAtomicValue(const RAtomicValue& other) : value(other.Get()) {}
    RAtomicValue& operator=(const RAtomicValue& other) { return *this = other.Get(); }
    RAtomicValue& operator=(T newValue) {
        value.store(newValue, std::memory_order_relaxed);
        return *this;
    }

    T Get() const { return value.load(std::memory_order_relaxed); }
    operator T() const { return Get(); }
    /// For operations that want a plain variable. One that only reads it writes nothing back, for another
    /// thread may have changed the value meanwhile.
    template <class Change>
    void Edit(Change&& change) {
        const T before = Get();
        T plain = before;
        change(plain);
        if (plain != before) *this = plain;
    }

private:
    std::atomic<T> value;
};

/// The same for numbers that stay plain, because one who holds a lock computes with them. All others read and
/// write them in one piece.
template <class T>
T ReadWhole(T& number) {
    return std::atomic_ref(number).load(std::memory_order_relaxed);
}
template <class T>
void WriteWhole(T& number, std::type_identity_t<T> value) {
    std::atomic_ref(number).store(value, std::memory_order_relaxed);
}
