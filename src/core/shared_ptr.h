#pragma once
#include <atomic>
#include <utility>

/// Handle to a value shared by counted references. Handles may be copied and released on any thread;
/// the value itself is not guarded, so whoever wants to change it first makes sure to be its only holder.
template <class T>
class RSharedPtr {
public:
    RSharedPtr() = default;
    RSharedPtr(const RSharedPtr& other) : block(other.block) {
        if (block) block->references.fetch_add(1, std::memory_order_relaxed);
    }
    RSharedPtr(RSharedPtr&& other) noexcept : block(std::exchange(other.block, nullptr)) {}
    RSharedPtr& operator=(RSharedPtr other) noexcept {
        std::swap(block, other.block);
        return *this;
    }
    ~RSharedPtr() { Release(); }

    template <class... Arguments>
    static RSharedPtr Make(Arguments&&... arguments) {
        RSharedPtr made;
        made.block = new Block{1, T(std::forward<Arguments>(arguments)...)};
        return made;
    }

    void Release() {
        Block* old = std::exchange(block, nullptr);
        if (old && old->references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete old;
    }
    /// Whether this handle alone holds the value, so that it may be changed in place.
    bool IsUnique() const { return block && block->references.load(std::memory_order_acquire) == 1; }

    explicit operator bool() const { return block != nullptr; }
    T& operator*() const { return block->value; }
    T* operator->() const { return &block->value; }
    T* Get() const { return block ? &block->value : nullptr; }

private:
    struct Block {
        std::atomic<int> references;
        T value;
    };
    Block* block = nullptr;
};
