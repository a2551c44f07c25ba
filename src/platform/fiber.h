#pragma once
#include <functional>
#include <memory>

namespace platform {

/// A function with a stack of its own, which can stop half way and go on later, also in another thread.
/// Each side keeps its own exceptions, so it may stop inside a `catch` block.
class Fiber {
public:
    /// No exception may leave the body.
    explicit Fiber(std::function<void()> body);
    /// Not while the body is half way.
    ~Fiber();

    /// From outside: runs the body until it suspends itself or ends.
    void Resume();
    /// From the body.
    void Suspend();

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace platform
