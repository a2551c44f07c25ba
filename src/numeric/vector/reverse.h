/*
 * Reverses arrays by pairing index i with len - 1 - i. The copying form needs separate arrays, as
 * it would otherwise read elements already overwritten; the in-place form swaps pairs and leaves
 * an odd middle alone.
 */
#pragma once
#include "numeric/vector/elements.h"

template <class T>
void VecReverse(const T* src, T* dst, uint32_t len) {
    for (uint32_t i = 0; i < len; ++i) Store(dst + i, Load(src + (len - 1 - i)));
}

template <class T>
void VecReverseInPlace(T* srcdst, uint32_t len) {
    for (uint32_t i = 0; i < len / 2; ++i) {
        T *front = srcdst + i, *back = srcdst + (len - 1 - i), first = Load(front);
        Store(front, Load(back));
        Store(back, first);
    }
}
