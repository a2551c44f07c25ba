/*
 * Drives one editor from the host's ticks. Each tick renews a budget of events, and `Step` then
 * handles one piece of work at a time until nothing is left or the budget is spent, when it
 * settles and paints. The editor stack gets `Step` and `CloseFreeWindows` as callbacks, and the
 * functions here that wait or call the host go through it. Free code finds its system through a
 * thread's current pointer or else the borrowed one, while the process-wide list lets work be
 * posted to every system.
 */
#include "gui/window/window_system.h"

#include <atomic>

#include "core/clipboard.h"
#include "core/permanent.h"
#include "gui/window/display_geometry.h"
#include "gui/window/editor_stack.h"
#include "gui/window/window_events.h"

namespace {

/// Bounds the time of one tick, whatever floods us or posts itself again and again.
constexpr int kMostEventsAtOnce = 1024;
// Reaching this also ends the tick's event budget, so that painting gets its turn.
constexpr int kMostPostedAtOnce = 10000;
constexpr int kDragFrameThickness = 4;
// In milliseconds, as it is added to the display's clock.
constexpr uint64_t kClipboardPatience = 2000;

/// Guards the list and each system's posted work.
constinit RLock systemsLock;
constinit RPermanent<std::vector<RWindowSystem*>> systems;
// Used only by threads that have no current system of their own.
constinit std::atomic<RWindowSystem*> borrowed = nullptr;

/// Code that waits may go on in another thread, so no caller may keep this address.
[[gnu::noipa]] RWindowSystem*& CurrentSystem() {
    // The attribute above keeps the compiler from inlining this and reusing an address it worked
    // out before a wait, which would be that of another thread's variable.
    static constinit thread_local RWindowSystem* current = nullptr;
    return current;
}

// Looks up the current system at each call instead of keeping one, so the table stays valid as
// editors come and go.
constexpr RClipboard::Access kClipboard{
    .write =
        [](const std::string& format, std::string bytes) {
            RWindowSystem* system = RWindowSystem::CurrentOrNull();
            if (!system || !system->GetDisplay().WriteClipboard(format, std::move(bytes)))
                throw RException("Error opening system clipboard. ");
        },
    .read =
        [](const std::string& format) {
            RWindowSystem* system = RWindowSystem::CurrentOrNull();
            if (!system || system->IsLost()) throw RException("Error accessing clipboard. ");
            return system->ReadClipboard(format);
        },
};

}  // namespace

std::unique_ptr<RWindowSystem> RWindowSystem::Open() {
    std::unique_ptr<platform::Display> display = platform::OpenDisplay();
    return display ? std::make_unique<RWindowSystem>(std::move(display)) : nullptr;
}

// Counts a handler as interrupted for as long as the object lives. Waits can nest, so this is a
// count and not a flag.
class RWindowSystem::Interruption {
public:
    explicit Interruption(RWindowSystem& system) : count(++system.interruptedHandlers) {}
    Interruption(const Interruption&) = delete;
    ~Interruption() { count--; }

private:
    int& count;
};

// The callbacks keep `this`, so the system must stay at its address. It enters the shared list
// last, when `PostToAll` can already use all its members.
RWindowSystem::RWindowSystem(std::unique_ptr<platform::Display> connection)
    : display(std::move(connection)),
      events(std::make_unique<RWindowEvents>(*this)),
      stack(std::make_shared<REditorStack>(
          *this, [this] { return Step(); }, [this] { CloseFreeWindows(); })) {
    RClipboard::SetAccess(&kClipboard);
    RLocker lock(systemsLock);
    systems.object.push_back(this);
}

RWindowSystem::~RWindowSystem() {
    // Comes first, while the windows, timers and events that code on the stack may still use
    // exist.
    stack->End();
    if (borrowed == this) borrowed = nullptr;
    while (!timers.empty()) timers.back()->Stop();
    // `PostToAll` holds this lock during its whole loop, so it cannot meet a system that is half
    // gone.
    RLocker lock(systemsLock);
    std::erase(systems.object, this);
    systems.object.shrink_to_fit();
}

RWindowSystem& RWindowSystem::Current() {
    RWindowSystem* system = CurrentOrNull();
    if (!system) throw RException("No window system is available.");
    return *system;
}

RWindowSystem* RWindowSystem::CurrentOrNull() {
    return CurrentSystem() ? CurrentSystem() : borrowed.load();
}

void RWindowSystem::Borrow(RWindowSystem* system) {
    borrowed = system;
    // The constructor sets this too, but a borrower may never build a system itself.
    RClipboard::SetAccess(&kClipboard);
}

// Swaps the thread's current system and its event queue together. Scopes nest, and must end in
// reverse order for `earlier` to be right.
RWindowSystem::Scope::Scope(RWindowSystem* system)
    : earlier(std::exchange(CurrentSystem(), system)), queue(system ? &system->queue : nullptr) {}

RWindowSystem::Scope::~Scope() {
    CurrentSystem() = earlier;
}

void RWindowSystem::Run(std::function<void()> work) {
    stack->Run(std::move(work));
}

void RWindowSystem::Tick() {
    stack->Tick([this] { BeginTick(); });
}

// The time is read once, so all timers of a tick are measured against the same moment. Clearing
// the pointer makes `GetPointer` ask afresh until an event sets it.
void RWindowSystem::BeginTick() {
    tickTime = Milliseconds();
    tickCount++;
    eventsLeft = kMostEventsAtOnce;
    events->SetPointer({});
}

// True means that something was handled and the caller should come again. False means that the
// tick is done and painted; what exceeds the budget stays for the next tick.
bool RWindowSystem::Step() {
    if (eventsLeft > 0) {
        eventsLeft--;
        // What earlier handlers posted goes before new input, so that input meets their finished
        // result.
        if (DeliverPostedEvents()) return true;
        // The first of the three that finds something ends the search: posted work goes before
        // input, and input before timers.
        if (RunPostedWork() || HandleNextEvent() || RunDueTimer()) {
            DeliverPostedEvents();
            return true;
        }
    }
    // Before painting, so that what these handlers change is seen in the same tick.
    Guarded("RWindowSystem::Step", [this] { OnSettled.Fire({}); });
    events->UpdateKeyboard(false);
    PaintWindows();
    return false;
}

bool RWindowSystem::DeliverPostedEvents() {
    int count = 0;
    while (count < kMostPostedAtOnce && !IsClosing() &&
           Guarded("RWindowSystem::DeliverPostedEvents", true, REventProcessor::ProcessOne))
        count++;
    // After 10000 events in a row the next `Step` goes straight to painting, and the remaining
    // ones wait for the next tick.
    if (count == kMostPostedAtOnce) eventsLeft = 0;
    return count > 0;
}

bool RWindowSystem::HandleNextEvent() {
    const std::optional<platform::DisplayEvent> event = display->NextEvent();
    if (event) Guarded("RWindowSystem::HandleNextEvent", [&] { events->Handle(*event); });
    return event.has_value();
}

bool RWindowSystem::RunPostedWork() {
    std::function<void()> work;
    {
        RLocker lock(systemsLock);
        if (posted.empty()) return false;
        // Taken out under the lock but run after its release, so the work may itself post or wait.
        work = std::move(posted.front());
        posted.erase(posted.begin());
    }
    Guarded("RWindowSystem::RunPostedWork", work);
    return true;
}

// Runs only the timer that is due first; others that are due get their turn in later steps.
bool RWindowSystem::RunDueTimer() {
    const auto first = std::ranges::min_element(timers, {}, &RTimer::due);
    if (first == timers.end() || (*first)->due > tickTime) return false;
    RTimer& timer = **first;
    // Set before the beat, which may destroy the timer. With a period of 50 and due at 100, a tick
    // at 120 gives 150 and keeps the rhythm; a tick at 400 drops the missed beats and gives 450.
    timer.due += timer.period;
    if (timer.due <= tickTime) timer.due = tickTime + timer.period;
    Guarded("RWindowSystem::RunDueTimer", std::function<void()>(timer.beat));  // a copy, as the timer may go
    return true;
}

void RWindowSystem::ForEachShownWindow(const std::function<void(RNativeWindow&)>& visit) {
    // A copy, as a visit may close or reorder windows. Each is looked up by address in the live
    // list before it is touched.
    const std::vector<RNativeWindow*> frontFirst(windows.rbegin(), windows.rend());
    for (RNativeWindow* window : frontFirst)
        if (std::ranges::count(windows, window) && window->IsVisible()) visit(*window);
}

void RWindowSystem::PaintWindows() {
    ForEachShownWindow(&RNativeWindow::UpdateNow);
}

void RWindowSystem::CloseFreeWindows() {
    events->SetCapture(nullptr);
    ForEachShownWindow([](RNativeWindow& window) {
        if (window.IsEmbedded() || window.parent) return;
        // Our own copy of the flag outlives the window, which its client may destroy while
        // closing.
        const auto alive = window.alive;
        Guarded("RWindowSystem::CloseFreeWindows", [&] { window.client.CloseWindow(); });
        if (*alive) window.Shut();
    });
    events->SetActive(nullptr);
    display->ReturnFocus();
}

int RWindowSystem::GetDescriptor() const {
    return display->GetDescriptor();
}

void RWindowSystem::EndWaits() {
    stack->CancelWaits();
}

bool RWindowSystem::IsLost() const {
    return display->IsLost();
}

void RWindowSystem::Post(std::function<void()> work) {
    RLocker lock(systemsLock);
    posted.push_back(std::move(work));
}

void RWindowSystem::PostToAll(const std::function<void()>& work) {
    RLocker lock(systemsLock);
    // `Post` takes the same lock again, so this needs a lock that its holder can take twice.
    for (RWindowSystem* system : systems.object) system->Post(work);
}

bool RWindowSystem::WaitUntil(const std::function<bool()>& done) {
    if (IsLost() && IsOnOwnStack()) EndWaits();  // nobody could ever answer
    const Interruption interruption(*this);
    return stack->Wait(done, REditorStack::Meanwhile::HandleEvents);
}

bool RWindowSystem::IsClosing() const {
    return stack->IsCancelling();
}

bool RWindowSystem::AskHost(std::function<bool()> call) {
    const Interruption interruption(*this);
    return stack->AskHost(std::move(call));
}

void RWindowSystem::CallHost(std::function<void()> call) {
    // The call is moved into the function, which thus owns it if the host closes the editor
    // meanwhile.
    AskHost([call = std::move(call)] {
        call();
        return true;
    });
}

bool RWindowSystem::IsOnOwnStack() const {
    return stack->IsCurrent();
}

bool RWindowSystem::IsOnAnyStack() {
    return REditorStack::IsAnyCurrent();
}

std::optional<std::string> RWindowSystem::ReadClipboard(const std::string& format) {
    const Interruption interruption(*this);
    std::optional<std::string> answer;
    // A request made at 5000 is given up once the clock passes 7000. The answer is then empty, as
    // it is when the wait is cancelled.
    const uint64_t limit = Milliseconds() + kClipboardPatience;
    display->RequestClipboard(format);
    // Keys that were typed after the paste must not overtake it.
    stack->Wait([&] { return display->PollClipboard(answer) || Milliseconds() > limit; },
                REditorStack::Meanwhile::HoldEvents);
    return answer;
}

int RWindowSystem::ProcessPendingMessages() {
    const Interruption interruption(*this);
    BeginTick();
    int count = 0;
    while (!IsClosing() && Step()) count++;
    // The loop may have used up the budget, and the tick that called us still has to go on.
    eventsLeft = kMostEventsAtOnce;
    return count;
}

void RWindowSystem::LetHostRun() {
    ProcessPendingMessages();
    // The count is taken after `ProcessPendingMessages` has begun a tick of its own, so only a
    // later one ends the wait.
    WaitUntil([this, earlier = tickCount] { return tickCount != earlier; });
}

void RWindowSystem::RunMessageLoop() {
    WaitUntil([this] { return quit; });
    // Reset for the next loop. A `Quit` that comes before the loop ends it at once.
    quit = false;
}

void RWindowSystem::Quit() {
    quit = true;
}

RWindowSystem::Description RWindowSystem::GetDescription() const {
    return {0, RString(display->GetName()) + " native window-system", "Made by Sundrel."};
}

uint64_t RWindowSystem::Milliseconds() const {
    return display->Milliseconds();
}

void RWindowSystem::SetInputEnabled(bool mouse, bool keyboard) {
    events->mouseEnabled = mouse;
    events->keyboardEnabled = keyboard;
}

bool RWindowSystem::AreButtonsPaused() const {
    return events->AreButtonsPaused();
}

RNativeWindow* RWindowSystem::GetForegroundWindow() const {
    return events->GetActive();
}

RRect RWindowSystem::GetWorkArea(std::optional<RPoint> point) const {
    return FromDisplay(display->GetWorkArea(point ? std::optional(ToDisplay(*point)) : std::nullopt));
}

void RWindowSystem::DrawDragFrame(const RRect& frame) {
    display->InvertFrame(ToDisplay(frame), kDragFrameThickness);
}

RPoint RWindowSystem::GetScreenCursorPos() const {
    return FromDisplay(events->GetPointer().screen);
}

uint8_t RWindowSystem::GetMouseKeyState() const {
    return events->GetPointer().modifiers;
}

void RWindowSystem::ReleaseCapture() {
    events->SetCapture(nullptr);
}

void RWindowSystem::SetCursor(const RCursor& cursor) {
    display->SetCursor(cursor.GetImage());
}

void RWindowSystem::SetCursorOverride(int kind) {
    cursorOverride = kind;
    UpdateActiveWindowCursor();
}

void RWindowSystem::UpdateActiveWindowCursor() {
    if (RNativeWindow* window = GetForegroundWindow()) window->client.UpdateMouseCursor();
}

// Remembers the override it replaces, so nested scopes give back each other's kind.
RCursorOverrideScope::RCursorOverrideScope(int kind)
    : system(RWindowSystem::Current()), earlier(system.GetCursorOverride()) {
    system.SetCursorOverride(kind);
}

RCursorOverrideScope::~RCursorOverrideScope() {
    // Updating the cursor calls a window's client, and an exception must not leave a destructor.
    Guarded("RCursorOverrideScope", [this] { system.SetCursorOverride(earlier); });
}
