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
    float InterpolateCubic(int index, double fraction) const {
        const auto wrap = [this](int i) { return i < length ? i : i - length; };
        const int first = wrap(head + index - 1);
        const float* samples = &ring[first];
        float aroundEnd[4];
        if (first + 3 >= length) [[unlikely]] {
            for (int i = 0; i < 4; i++) aroundEnd[i] = ring[wrap(first + i)];
            samples = aroundEnd;
        }
        const float before = samples[0], x0 = samples[1], x1 = samples[2], after = samples[3];
        const float t = float(fraction);
        const float A = (x0 * 5 + after) * 0.5f;
        const float B = ((x0 - x1) * 3 - before + after) * 0.5f;
        const float C = (x1 - before) * 0.5f;
        return (((x1 * 2 + before) - A + B * t) * t + C) * t + x0;
    }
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
