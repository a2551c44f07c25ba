#pragma once

/// Counts the allocations of this thread since the watch was made.
class AllocationWatch {
public:
    AllocationWatch();
    int Count() const;

private:
    const int start;
};
