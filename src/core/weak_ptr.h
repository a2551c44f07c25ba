#pragma once
#include <memory>

/// Base of objects that others may point at without knowing when they end.
class RWatched {
public:
    RWatched() = default;
    RWatched(const RWatched&) = delete;
    RWatched& operator=(const RWatched&) = delete;

protected:
    ~RWatched() = default;
    /// From here on every `RWeakPtr` to this object is null.
    void EndWatching() { life.reset(); }

private:
    template <class T>
    friend class RWeakPtr;
    std::shared_ptr<const void> life = std::make_shared<char>();
};

/// A pointer that turns null when its object ends. For one thread: it keeps nothing alive.
template <class T>
class RWeakPtr {
public:
    RWeakPtr() = default;
    RWeakPtr(T* object) : object(object) {
        if (object) life = static_cast<const RWatched*>(object)->life;
    }

    T* Get() const { return life.expired() ? nullptr : object; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }

private:
    T* object = nullptr;
    std::weak_ptr<const void> life;
};
