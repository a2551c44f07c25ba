#pragma once
#include <cstddef>
#include <cstring>

#include "numeric/dispatch/conventions.h"

// Arrays may start at any address, even an odd one, so elements travel through these two.
template <class T>
T Load(const T* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

template <class T>
void Store(T* to, T value) {
    std::memcpy(to, &value, sizeof value);
}

/// The checks that vector operations share.
template <class... Arrays>
DspStatus CheckArrays(int32_t len, int32_t shortest, const Arrays*... arrays) {
    if ((!arrays || ...)) return DspNullPointer;
    return len < shortest ? DspTooShort : DspOk;
}

/// dst[i] = op(sources[i]...) for all elements, in order.
template <class Op, class Result, class... Elements>
DspStatus Transform(Op op, Result* dst, int32_t len, const Elements*... sources) {
    if (DspStatus status = CheckArrays(len, 1, dst, sources...)) return status;
    for (int32_t i = 0; i < len; ++i) Store<Result>(dst + i, op(Load(sources + i)...));
    return DspOk;
}
