#pragma once
#include <vector>

namespace RAudioFilters {

/// The last samples of a signal, in a ring. What it gives back was put in `Length` samples ago.
class Delay {
public:
    int Length() const { return length; }
    /// Room for a length, so that reaching it later allocates nothing.
    void Reserve(int samples) { ring.reserve(samples); }
    /// Empties the line; its length is 0 until it is set again.
    void Clear();
    /// Adds silence behind the newest sample, or drops the oldest samples. At least 1.
    void SetLength(int samples);
    /// Stretches what the line holds to the new length; says whether that changed. At least 1.
    bool Resize(int samples);

    /// Delays a signal; `in` and `out` may be the same buffer.
    void Process(const float* in, float* out, int count);

    // Reading between samples, which lie `index` places behind the oldest one (from 1 to Length() - 3).
    float InterpolateCubic(int index, double fraction) const;
    void Write(float sample) {
        ring[head] = sample;
        if (++head == length) head = 0;
    }

private:
    /// Moves the oldest sample to the front.
    void Unroll();

    std::vector<float> ring;  // `length` samples, then room
    int length = 0;
    int head = 0;  // the oldest sample, which the next one replaces
};

}  // namespace RAudioFilters
