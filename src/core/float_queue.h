#pragma once
#include <algorithm>
#include <vector>

#include "core/exception.h"
#include "core/translate.h"

/// First in, first out. Its storage only grows, so a queue that has once held enough allocates nothing.
template <class T>
class RArrayQueue {
public:
    int Count() const { return static_cast<int>(values.size()); }
    void Reserve(int count) { values.reserve(count); }
    void Clear() { values.clear(); }

    void Append(const T* source, int count) { values.insert(values.end(), source, source + count); }
    void AppendZeros(int count) { values.resize(values.size() + count); }
    /// Takes the oldest values. Refuses, and takes none, when there are too few.
    void Read(T* destination, int count) {
        if (count > Count()) throw RException(RTranslate("Not enough data in the queue."));
        std::copy_n(values.begin(), count, destination);
        values.erase(values.begin(), values.begin() + count);
    }
    /// Passes a signal through: what comes out went in as many samples ago as the queue holds. The buffers
    /// may be the same.
    void DelayThrough(T* output, const T* input, int count) {
        if (values.empty()) {
            if (output != input) std::copy_n(input, count, output);
            return;
        }
        Append(input, count);
        Read(output, count);
    }

private:
    std::vector<T> values;
};
