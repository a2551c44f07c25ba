/*
 * Puts a counting function before malloc in the numeric library's allocation hook and adds its
 * tally to the base class's count.
 */
#pragma once
#include <cstdlib>

#include "allocations.h"
#include "numeric/dispatch/memory.h"

/// Counts what the numeric library asks for, too.
class NumericAllocationWatch : AllocationWatch {
public:
    NumericAllocationWatch() {
        requests = 0;
        dspMemory.allocate = [](size_t size) {
            requests++;
            return std::malloc(size);
        };
    }
    ~NumericAllocationWatch() { dspMemory.allocate = std::malloc; }
    int Count() const { return AllocationWatch::Count() + requests; }

private:
    // Static, because the hook's lambda captures nothing and so has no object to count in.
    static inline int requests = 0;
};
