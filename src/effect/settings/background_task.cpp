/*
 * Runs requested work on one shared thread. Request numbers the task from a counter common to all
 * tasks and wakes the thread, which takes the lowest number, runs the work without the mutex, and
 * then reports through `finished`. The mutex guards the task list, `running` and `isHeldUp`; the
 * request numbers are atomic, so asking takes no lock.
 */
#include "effect/settings/background_task.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "core/exception.h"
#include "core/permanent.h"

/// The thread, which lives as long as there are tasks.
class RBackgroundTask::Worker {
public:
    static std::shared_ptr<Worker> Get() {
        // Keeps two first tasks from starting a thread each.
        const std::lock_guard guard(creation);
        std::shared_ptr<Worker> worker = existing.object.lock();
        if (!worker) existing.object = worker = std::make_shared<Worker>();
        return worker;
    }
    static void EndExisting() {
        const std::lock_guard guard(creation);
        if (const std::shared_ptr<Worker> worker = existing.object.lock()) worker->End();
        existing.object.reset();
    }

    Worker() : thread([this] { Run(); }) {}
    ~Worker() { End(); }

    void Add(RBackgroundTask& task) {
        const std::lock_guard guard(mutex);
        tasks.push_back(&task);
    }
    void Remove(RBackgroundTask& task) {
        std::unique_lock guard(mutex);
        // Once off the list the task can't be taken again, so only work under way is left to wait
        // for. The work itself must not call this: it would wait for its own end.
        std::erase(tasks, &task);
        finished.wait(guard, [&] { return running != &task; });
    }
    void Finish(RBackgroundTask& task) {
        std::unique_lock guard(mutex);
        // Both tests are needed: TakeNext clears the request before the work starts.
        const auto isDone = [&] { return running != &task && task.request == 0; };
        if (!task.isHeldUp) task.isHeldUp = !finished.wait_for(guard, std::chrono::seconds(1), isDone);
    }
    void Wake() {
        // Counting first means that no wake is lost: if the count has moved past `seen`, the wait
        // in Run returns at once.
        signals++;
        signals.notify_one();
    }

private:
    void End() {
        ending = true;
        Wake();
        if (thread.joinable()) thread.join();
    }
    void Run() {
        for (unsigned seen = 0;;) {
            signals.wait(seen);
            seen = signals;
            if (ending) return;
            // Several wakes may be seen as one, so this goes on until no request is left.
            while (RBackgroundTask* task = TakeNext()) {
                Guarded("RBackgroundTask::Run", task->work);
                const std::lock_guard guard(mutex);
                task->isHeldUp = false;
                running = nullptr;
                finished.notify_all();
            }
        }
    }
    RBackgroundTask* TakeNext() {
        const std::lock_guard guard(mutex);
        // Without a request the number is 0, and one less is the highest of all.
        const auto next = std::min_element(
            tasks.begin(), tasks.end(),
            [](RBackgroundTask* a, RBackgroundTask* b) { return a->request - 1 < b->request - 1; });
        // With requests 0, 7 and 5 the comparison sees the highest number, 6 and 4, and takes the
        // 5. If the lowest turns out to be 0, nothing is requested. Clearing it here lets a
        // request made during the work count as a new one.
        return running = next != tasks.end() && (*next)->request.exchange(0) ? *next : nullptr;
    }

    static constinit inline std::mutex creation;
    static constinit inline RPermanent<std::weak_ptr<Worker>> existing;

    std::atomic<unsigned> signals = 0;
    std::atomic<bool> ending = false;
    std::mutex mutex;
    std::condition_variable finished;
    std::vector<RBackgroundTask*> tasks;
    RBackgroundTask* running = nullptr;
    // Declared last, so that everything Run uses exists before the thread starts.
    std::thread thread;
};

RBackgroundTask::RBackgroundTask(std::function<void()> work) : work(std::move(work)), worker(Worker::Get()) {
    worker->Add(*this);
}

void RBackgroundTask::Request() {
    static constinit std::atomic<uint64_t> requests = 0;
    // Counts from 1, which keeps 0 free for no request.
    request = ++requests;
    worker->Wake();
}
void RBackgroundTask::Finish() {
    worker->Finish(*this);
}
void RBackgroundTask::Stop() {
    worker->Remove(*this);
}
void RBackgroundTask::EndThread() {
    Worker::EndExisting();
}
