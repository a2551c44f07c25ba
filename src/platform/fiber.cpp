/*
 * Runs a function on a mapped stack of its own and moves control between it and its caller with
 * the ucontext calls. Resume saves the caller in `outside` and continues `inside`, and Suspend
 * does the reverse. Start is the first code on the new stack and leaves it for good once the body
 * returns. Hooks around each switch tell a sanitizer which stack is in use; in an ordinary build
 * they are empty.
 */
#include "platform/fiber.h"

#include <cxxabi.h>
#include <signal.h>
#include <sys/mman.h>
#include <ucontext.h>

#include <cstdint>
#include <new>
#include <utility>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#elif defined(__SANITIZE_THREAD__)
#include <sanitizer/tsan_interface.h>
#endif

namespace platform {

namespace {

constexpr size_t kStackSize = 8 << 20;  // only the pages that are touched cost memory
constexpr size_t kGuardSize = 64 << 10;

/// What the C++ runtime keeps for each thread.
struct ExceptionState {
    // Order and types must match the start of the runtime's own record, because Resume reads that
    // record through this struct.
    void* caught = nullptr;
    unsigned uncaught = 0;
};

struct Side {
    ucontext_t context;
    const void* bottom = nullptr;
    size_t size = 0;
    void* sanitizerFrames = nullptr;
};

#ifdef __SANITIZE_ADDRESS__
void AnnounceStack(Side&) {}
void AnnounceSwitch(Side* from, const Side& to) {
    __sanitizer_start_switch_fiber(from ? &from->sanitizerFrames : nullptr, to.bottom, to.size);
}
void ConfirmSwitch(const Side& here, Side& from) {
    __sanitizer_finish_switch_fiber(here.sanitizerFrames, &from.bottom, &from.size);
}
// Marks left by frames on this stack would otherwise stay on the addresses and hit whatever is
// mapped there next.
void ForgetFrames(const Side& side) {
    ASAN_UNPOISON_MEMORY_REGION(side.bottom, side.size);
}
#elif defined(__SANITIZE_THREAD__)
void AnnounceStack(Side& side) {
    side.sanitizerFrames = __tsan_create_fiber(0);
}
/// Inline, or the sanitizer would see it called on one stack and return on the other.
[[gnu::always_inline]] inline void AnnounceSwitch(Side* from, const Side& to) {
    if (from) from->sanitizerFrames = __tsan_get_current_fiber();
    __tsan_switch_to_fiber(to.sanitizerFrames, 0);
}
void ConfirmSwitch(const Side&, Side&) {}
void ForgetFrames(const Side& side) {
    __tsan_destroy_fiber(side.sanitizerFrames);
}
#else
void AnnounceStack(Side&) {}
void AnnounceSwitch(Side*, const Side&) {}
void ConfirmSwitch(const Side&, Side&) {}
void ForgetFrames(const Side&) {}
#endif

void Switch(Side& from, Side& to) {
    AnnounceSwitch(&from, to);
    swapcontext(&from.context, &to.context);
    // Runs only when something switches back to `from`. It also notes the bounds of the stack just
    // left, which may belong to another thread than last time.
    ConfirmSwitch(from, to);
}

}  // namespace

struct Fiber::State {
    std::function<void()> body;
    void* memory = nullptr;
    Side inside, outside;
    ExceptionState exceptions;
    bool ended = false;

    /// The system passes only arguments of 32 bits.
    static void Start(unsigned high, unsigned low) {
        // Puts the address together again: 0x7f12 and 0x34567890 give 0x7f1234567890.
        State& state = *reinterpret_cast<State*>(uintptr_t{high} << 32 | low);
        ConfirmSwitch(state.inside, state.outside);
        state.body();
        state.ended = true;
        // Null instead of a place to save frames tells the address sanitizer that this stack will
        // not be entered again.
        AnnounceSwitch(nullptr, state.outside);
        // Start must not return, as the context names no successor and the thread would end.
        setcontext(&state.outside.context);
    }
};

Fiber::Fiber(std::function<void()> body) : state(std::make_unique<State>(std::move(body))) {
    state->memory = mmap(nullptr, kGuardSize + kStackSize, PROT_READ | PROT_WRITE,
                         MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK | MAP_NORESERVE, -1, 0);
    // A throwing constructor runs no destructor, so the failed address never reaches munmap.
    if (state->memory == MAP_FAILED) throw std::bad_alloc();
    // The stack grows downwards, so an overflow runs into these lowest 64 KiB and faults instead
    // of overwriting other memory.
    mprotect(state->memory, kGuardSize, PROT_NONE);

    Side& inside = state->inside;
    AnnounceStack(inside);
    getcontext(&inside.context);
    inside.bottom = inside.context.uc_stack.ss_sp = static_cast<char*>(state->memory) + kGuardSize;
    inside.size = inside.context.uc_stack.ss_size = kStackSize;
    const auto address = reinterpret_cast<uintptr_t>(state.get());
    makecontext(&inside.context, reinterpret_cast<void (*)()>(&State::Start), 2,
                static_cast<unsigned>(address >> 32), static_cast<unsigned>(address));
}

Fiber::~Fiber() {
    ForgetFrames(state->inside);
    munmap(state->memory, kGuardSize + kStackSize);
}

void Fiber::Resume() {
    if (state->ended) return;
    // Signals stay as the host has them now, not as they were when the body last ran.
    pthread_sigmask(SIG_SETMASK, nullptr, &state->inside.context.uc_sigmask);
    auto& ofThread = *reinterpret_cast<ExceptionState*>(abi::__cxa_get_globals());
    // The same swap before and after the switch gives each side its own caught exceptions back.
    std::swap(ofThread, state->exceptions);
    Switch(state->outside, state->inside);
    std::swap(ofThread, state->exceptions);
}

void Fiber::Suspend() {
    Switch(state->inside, state->outside);
}

}  // namespace platform
