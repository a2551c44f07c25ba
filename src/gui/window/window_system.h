#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "core/event.h"
#include "gui/window/cursor.h"
#include "gui/window/native_window.h"
#include "gui/window/timer.h"

namespace platform {
class Display;
}
class REditorStack;
class RWindowEvents;

/// One editor's windows, timers and posted events, and its connection to the desktop.
///
/// Window code runs on a stack of the editor's own. The host's thread enters it for a moment (`Run`, `Tick`),
/// and where the code waits for the user (`WaitUntil`), the thread goes back to the host. Only one editor of
/// the process runs at a time, so what editors share needs no lock. Hold no lock across `WaitUntil` and
/// `CallHost`.
class RWindowSystem {
public:
    /// On the user's desktop; null when there is none.
    static std::unique_ptr<RWindowSystem> Open();
    explicit RWindowSystem(std::unique_ptr<platform::Display> display);
    /// Ends all waits. Not from its own stack.
    ~RWindowSystem();

    /// That of the editor whose code is running; throws when there is none.
    static RWindowSystem& Current();
    static RWindowSystem* CurrentOrNull();
    /// Takes a system of the program that loaded this library as the current one outside our own editors.
    static void Borrow(RWindowSystem* system);
    /// Makes a system the current one for code outside its stack, where nothing can wait.
    class Scope {
    public:
        explicit Scope(RWindowSystem* system);
        Scope(const Scope&) = delete;
        ~Scope();

    private:
        RWindowSystem* earlier;
        REventProcessor::Scope queue;
    };

    // From the host's side.

    /// Runs the function on the editor's stack, also in the middle of a wait or of a call to the host.
    /// Returns when it has ended or begins to wait; a function that may wait must own what it uses.
    void Run(std::function<void()> work);
    /// Handles what has happened: input, posted events, timers, painting.
    void Tick();
    /// Readable when `Tick` has input to handle; -1 when there is no such descriptor.
    int GetDescriptor() const;
    /// Ends every wait as cancelled, closes all windows but the embedded one, and returns when the stack is
    /// empty. The system can be used again. It does so by itself when the host hides or destroys its window.
    void EndWaits();
    /// The connection is gone for good: nothing is shown any more.
    bool IsLost() const;

    // From any thread.

    /// Has the function run on the editor's stack at the next tick.
    void Post(std::function<void()> work);
    /// The same in every editor of the process, for changes of what they share.
    static void PostToAll(const std::function<void()>& work);

    // From the editor's side.

    /// The one place where window code waits: handles events until `done` says yes. False when the wait was
    /// cancelled, and at once outside the stack. Who is cancelled must not ask again.
    bool WaitUntil(const std::function<bool()>& done);
    /// Whether waits are being cancelled.
    bool IsClosing() const;
    /// Runs the function on the host's stack and gives its answer. It must own what it uses, as the host may
    /// close the editor meanwhile; then, and while closing, the answer is false.
    bool AskHost(std::function<bool()> call);
    void CallHost(std::function<void()> call);
    bool IsOnOwnStack() const;
    /// Whether this thread is on the stack of any editor. Also a thread that plays sound may ask.
    static bool IsOnAnyStack();
    /// Whether a handler has been interrupted and will go on later.
    bool IsHandlerWaiting() const { return interruptedHandlers > 0; }
    /// Raised at the end of every tick, when all events are handled and nothing is painted yet.
    REvent<ROnNotifyParams> OnSettled;

    /// Handles what waits, without waiting; gives the number of events. For long work that shows its
    /// progress.
    int ProcessPendingMessages();
    /// The same, and then waits for the host's next tick, so that long work does not freeze the host.
    void LetHostRun();
    /// Waits until `Quit`.
    void RunMessageLoop();
    void Quit();

    struct Description {
        int number;
        RString name, notice;
    };
    Description GetDescription() const;
    /// Of a clock that never goes back, and that tests can set.
    uint64_t Milliseconds() const;
    void SetInputEnabled(bool mouse, bool keyboard);
    /// As they are for a moment after a window was hidden.
    bool AreButtonsPaused() const;

    /// Shown or not; the one that was shown or activated last comes last.
    const std::vector<RNativeWindow*>& GetWindows() const { return windows; }
    /// The one that has the focus, or null.
    RNativeWindow* GetForegroundWindow() const;
    /// What panels leave free of the monitor nearest to the point, or of the primary one.
    RRect GetWorkArea(std::optional<RPoint> point = {}) const;
    /// Inverts a frame on the screen; the same call takes it away again.
    void DrawDragFrame(const RRect& frame);

    RPoint GetScreenCursorPos() const;
    /// `RModifier` bits, as of the event that is being handled.
    uint8_t GetMouseKeyState() const;
    void ReleaseCapture();
    void SetCursor(const RCursor& cursor);
    /// The kind of cursor that all controls show instead of their own.
    static constexpr int kNoCursorOverride = -1;
    int GetCursorOverride() const { return cursorOverride; }
    void SetCursorOverride(int kind);
    void UpdateActiveWindowCursor();

    /// For `RClipboard`. Empty when nobody offers the format, or its owner does not answer in time.
    std::optional<std::string> ReadClipboard(const std::string& format);
    platform::Display& GetDisplay() const { return *display; }

private:
    friend class RNativeWindow;
    friend class RWindowEvents;
    friend class RTimer;

    class Interruption;

    void BeginTick();
    bool Step();
    bool DeliverPostedEvents();
    bool HandleNextEvent();
    bool RunPostedWork();
    bool RunDueTimer();
    void ForEachShownWindow(const std::function<void(RNativeWindow&)>& visit);
    void PaintWindows();
    void CloseFreeWindows();

    std::unique_ptr<platform::Display> display;
    REventProcessor queue;
    std::vector<RNativeWindow*> windows;
    std::vector<RTimer*> timers;
    std::vector<std::function<void()>> posted;
    std::unique_ptr<RWindowEvents> events;
    std::shared_ptr<REditorStack> stack;
    uint64_t tickTime = 0, tickCount = 0;
    int eventsLeft = 0;
    int interruptedHandlers = 0;
    int cursorOverride = kNoCursorOverride;
    bool quit = false;
};

/// Sets the cursor override for a scope: a kind during long work, none during a dialog.
class RCursorOverrideScope {
public:
    explicit RCursorOverrideScope(int kind = RWindowSystem::kNoCursorOverride);
    RCursorOverrideScope(const RCursorOverrideScope&) = delete;
    ~RCursorOverrideScope();

private:
    RWindowSystem& system;
    int earlier;
};
