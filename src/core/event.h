#pragma once
#include <algorithm>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "core/lock.h"
#include "core/object.h"
#include "core/string.h"

/// The lock that guards every connection and the queue of posted events. A host built on the same framework
/// puts its own in place, before the first event is connected.
class RGlobalLock {
public:
    static RSynchronizer& Get();
    static void Set(RSynchronizer& lock);
};

/// A queue of posted events; each editor has one. Any thread may post. A handler that was connected while a
/// queue was the current one is called from that queue alone, all others from whichever runs first.
class REventProcessor {
public:
    REventProcessor();
    REventProcessor(const REventProcessor&) = delete;
    /// Drops what is pending.
    ~REventProcessor();

    /// Makes a queue, or none, the current one of this thread.
    class Scope {
    public:
        explicit Scope(const REventProcessor* queue);
        Scope(const Scope&) = delete;
        ~Scope();

    private:
        uint64_t earlier;
    };

    /// Delivers everything that is pending for the current queue, oldest first, and what the handlers post
    /// meanwhile. An exception of a handler ends the delivery; the rest stays pending.
    static void ProcessQueue();
    /// Delivers the oldest; false when there was none.
    static bool ProcessOne();

    static constexpr uint64_t kAnyQueue = 0;
    static uint64_t GetCurrentId();

private:
    uint64_t id;
};

/// Anything whose methods handle events. Its end disconnects it from all of them. It ends on the thread that
/// delivers them, as another could find one of its methods running.
class REventTarget : public RObject {
public:
    REventTarget() = default;
    REventTarget(const REventTarget&) = delete;
    REventTarget& operator=(const REventTarget&) = delete;
    ~REventTarget() override { DisconnectAll(); }

protected:
    /// For a destructor that still raises events.
    void DisconnectAll();

private:
    friend class REventBase;
    std::vector<class REventBase*> events;  // each once
};

/// What targets and the queue know of an event.
class REventBase {
public:
    REventBase() = default;
    REventBase(const REventBase&) = delete;
    REventBase& operator=(const REventBase&) = delete;
    virtual ~REventBase() { CancelPosted(); }

    virtual void DisconnectTarget(REventTarget* target) = 0;
    /// Withdraws every posted occurrence that was not delivered yet.
    void CancelPosted();

protected:
    void Remember(REventTarget* target);
    void Forget(REventTarget* target);
    void Enqueue(uint64_t queue, std::function<void()> deliver);
};

/// The additional values of a handler that hears every occurrence. Other kinds may refuse an occurrence and
/// complete its parameters.
struct RHandlerNoAdditionals {
    template <class Params>
    bool Accept(Params&) const {
        return true;
    }
};

/// Tells its handlers that something happened, at once or through the queue.
///
/// Handlers run without a lock and may connect, disconnect, post and destroy anything, this event included.
template <class Params, class Additionals = RHandlerNoAdditionals>
class REvent : public REventBase {
public:
    ~REvent() override {
        RLocker lock(RGlobalLock::Get());
        for (const Handler& handler : *handlers) Forget(handler.target);
        handlers->clear();  // ends a delivery that is under way
    }

    /// `Connect(this, &RWindow::OnClose)`. A target that is connected twice is called twice.
    template <class Target, class Method>
    void Connect(Target* target, Method method, Additionals additionals = {}) {
        RLocker lock(RGlobalLock::Get());
        handlers->push_back({target, REventProcessor::GetCurrentId(), additionals,
                             [method](REventTarget* target, const Params& params) {
                                 std::invoke(method, static_cast<Target*>(target), params);
                             }});
        Remember(target);
    }
    void DisconnectTarget(REventTarget* target) override {
        RLocker lock(RGlobalLock::Get());
        std::erase_if(*handlers, [&](const Handler& handler) { return handler.target == target; });
        Forget(target);
    }

    /// Calls the handlers before it returns, on this thread.
    void Fire(Params params) { Deliver(handlers, std::move(params), std::numeric_limits<size_t>::max(), {}); }
    /// Has the handlers called by the event queue; false, with nothing queued, when none would hear it.
    bool Post(const Params& params) {
        RLocker lock(RGlobalLock::Get());
        if (!HasHandlerFor(params)) return false;
        for (auto handler = handlers->begin(); handler != handlers->end(); ++handler) {
            const uint64_t queue = handler->queue;
            if (std::none_of(handlers->begin(), handler, [&](const Handler& h) { return h.queue == queue; }))
                Enqueue(queue, [handlers = handlers, params, queue] {
                    Deliver(handlers, params, Count(*handlers), queue);
                });
        }
        return true;
    }
    bool HasHandlerFor(Params params) const {
        return HasHandler([&](const Additionals& additionals) { return additionals.Accept(params); });
    }

protected:
    template <class Test>
    bool HasHandler(Test test) const {
        RLocker lock(RGlobalLock::Get());
        return std::any_of(handlers->begin(), handlers->end(),
                           [&](const Handler& handler) { return test(handler.additionals); });
    }

private:
    struct Handler {
        REventTarget* target;
        uint64_t queue;
        Additionals additionals;
        std::function<void(REventTarget*, const Params&)> call;
    };
    using Handlers = std::vector<Handler>;

    static size_t Count(const Handlers& handlers) {
        RLocker lock(RGlobalLock::Get());
        return handlers.size();
    }
    /// Reads the list anew before each call. The list outlives the event while a delivery needs it.
    static void Deliver(std::shared_ptr<Handlers> handlers, Params params, size_t count,
                        std::optional<uint64_t> queue) {
        for (size_t i = 0; i < count; i++) {
            Handler handler;
            {
                RLocker lock(RGlobalLock::Get());
                if (i >= handlers->size()) return;
                handler = (*handlers)[i];
            }
            if (queue && handler.queue != *queue) continue;
            if (handler.additionals.Accept(params)) handler.call(handler.target, params);
        }
    }

    std::shared_ptr<Handlers> handlers = std::make_shared<Handlers>();
};

/// Parameters of the events that say only who raised them.
struct ROnNotifyParams {
    RObject* sender = nullptr;
};
/// A mouse button was pressed or released at a point of the window.
struct ROnClickParams {
    RObject* sender = nullptr;
    int x = 0, y = 0;
};
/// Something happened to one item of the sender: an index, a point or an item pointer.
template <class T>
struct ROnItemParams {
    RObject* sender = nullptr;
    T item{};
};
struct ROnStringParams {
    RObject* sender = nullptr;
    RString text;
};
