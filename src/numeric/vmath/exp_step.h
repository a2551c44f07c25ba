#pragma once
#include "numeric/vector/lanes.h"
#include "numeric/vmath/tables.h"

/// e^r times the table's part of 2^(n/128); 2^floor(n/128) is left to the caller.
inline Float4 ExpStep(Int4 n, Float4 r) {
    const ExpRow *a = &PowExpTable[n[0] & 127], *b = &PowExpTable[n[1] & 127];
    const ExpRow *c = &PowExpTable[n[2] & 127], *d = &PowExpTable[n[3] & 127];
    const Float4 hi = {a->hi, b->hi, c->hi, d->hi}, lo = {a->lo, b->lo, c->lo, d->lo};
    return ((0.5f * (r * r)) + (lo + r)) * hi + hi;
}
