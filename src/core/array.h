#pragma once
#include <algorithm>
#include <memory>
#include <vector>

#include "core/exception.h"

/// Growable array whose insertions limit their index and whose removals check it.
template <class T>
class RArray {
public:
    RArray() = default;
    RArray(std::initializer_list<T> values) : items(values) {}

    int Count() const { return static_cast<int>(items.size()); }
    bool IsEmpty() const { return items.empty(); }
    T& operator[](int index) { return items[index]; }
    const T& operator[](int index) const { return items[index]; }
    T* Data() { return items.data(); }
    const T* Data() const { return items.data(); }
    auto begin() { return items.begin(); }
    auto end() { return items.end(); }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }
    T& Last() { return items.back(); }

    T& Append(T value) { return items.emplace_back(std::move(value)); }
    void AppendAll(const RArray& other) {
        const RArray copy = other;  // `other` may be this array
        items.insert(items.end(), copy.begin(), copy.end());
    }
    void MoveAppend(RArray& source) {
        std::move(source.begin(), source.end(), std::back_inserter(items));
        source.Clear();
    }
    /// Inserts before `index`, which is limited to the array's ends; returns the index used.
    int Insert(int index, T value) {
        index = std::clamp(index, 0, Count());
        items.insert(items.begin() + index, std::move(value));
        return index;
    }
    void RemoveAt(int index) {
        CheckIndex(index);
        items.erase(items.begin() + index);
    }
    void MoveItem(int from, int to) {
        if (IsEmpty()) return;
        from = std::clamp(from, 0, Count() - 1);
        to = std::clamp(to, 0, Count() - 1);
        auto first = items.begin();
        if (from < to) std::rotate(first + from, first + from + 1, first + to + 1);
        if (to < from) std::rotate(first + to, first + from, first + from + 1);
    }
    void Resize(int count) { items.resize(count); }
    void Clear() { items.clear(); }

    int Find(const T& value) const {
        const auto found = std::find(items.begin(), items.end(), value);
        return found == items.end() ? -1 : static_cast<int>(found - items.begin());
    }
    /// `compare(a, b)` is above 0 when a orders after b. Equal elements keep their order.
    template <class Compare>
    void Sort(Compare compare) {
        std::stable_sort(items.begin(), items.end(),
                         [&](const T& a, const T& b) { return compare(a, b) < 0; });
    }

protected:
    void CheckIndex(int index) const {
        if (index < 0 || index >= Count()) throw RException("Index out of range.");
    }
    std::vector<T> items;
};

/// Array that owns the objects it lists.
template <class T>
class RList {
public:
    int Count() const { return objects.Count(); }
    bool IsEmpty() const { return objects.IsEmpty(); }
    T* operator[](int index) const { return objects[index].get(); }
    T* Append(std::unique_ptr<T> object) { return objects.Append(std::move(object)).get(); }
    int Insert(int index, std::unique_ptr<T> object) { return objects.Insert(index, std::move(object)); }
    void RemoveAt(int index) { Take(index); }
    /// Removes an object from the list and hands it over.
    std::unique_ptr<T> Take(int index) {
        if (index < 0 || index >= Count()) throw RException("Index out of range.");
        std::unique_ptr<T> object = std::move(objects[index]);
        objects.RemoveAt(index);
        return object;
    }
    void MoveItem(int from, int to) { objects.MoveItem(from, to); }
    /// As `RArray::Sort`; `compare` is given the objects.
    template <class Compare>
    void Sort(Compare compare) {
        objects.Sort([&](const auto& a, const auto& b) { return compare(*a, *b); });
    }
    void Clear() {
        // The list is empty before the first destructor runs: one that looks back at it finds no half-dead
        // object.
        RArray<std::unique_ptr<T>> dying;
        std::swap(dying, objects);
    }
    int Find(const T* object) const {
        for (int i = 0; i < Count(); i++)
            if (objects[i].get() == object) return i;
        return -1;
    }

    /// Iterates over the objects themselves.
    class Iterator {
    public:
        explicit Iterator(const std::unique_ptr<T>* place) : place(place) {}
        T& operator*() const { return **place; }
        Iterator& operator++() {
            ++place;
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        const std::unique_ptr<T>* place;
    };
    Iterator begin() const { return Iterator(objects.Data()); }
    Iterator end() const { return Iterator(objects.Data() + Count()); }

private:
    RArray<std::unique_ptr<T>> objects;
};
