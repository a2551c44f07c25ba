/*
 * Tests threads and the locks between them. Many checks start a second thread and join it at once,
 * because the locks here may be taken again by the thread that holds them and only another thread
 * can be refused. Where timing matters, tests loop until a state is reached and do not rely on one
 * fixed sleep.
 */
#include "core/thread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>
#include <future>

#include "core/gui_thread_guard.h"
#include "core/rw_lock.h"
#include "core/thread_local.h"
#include "core/timed_locks.h"

namespace {
using namespace std::chrono_literals;

struct Worker : RThread {
    explicit Worker(std::function<int(Worker&)> work) : work(std::move(work)) {}
    // Stops the thread here, while work and finished still exist, because the running thread uses
    // both.
    ~Worker() override { Stop(); }
    int Run() override { return work(*this); }
    void OnFinished() override { finished = true; }
    using RThread::Rest;
    std::function<int(Worker&)> work;
    std::atomic<bool> finished = false;
};

struct Listener : REventTarget {
    // Runs on the thread that processes the queue, not on the one that has finished.
    void OnFinished(const ROnNotifyParams& params) {
        result = static_cast<RThread*>(params.sender)->GetResult();
    }
    int result = 0;
};
}  // namespace

TEST(Thread, StopsDuringItsRestAndStartsAgain) {
    std::atomic<int> runs = 0, rests = 0;
    Worker worker([&](Worker& self) {
        runs++;
        // Rest returns true when woken and false when asked to stop, so rests counts the wake-ups
        // and the loop ends with the stop.
        do rests++;
        while (self.Rest(1000000));
        return 0;
    });
    worker.SetPriority(RThread::Priority::Idle);
    for (int start = 1; start <= 2; start++) {
        worker.RequestStop();  // a stop from before does not count
        worker.Start();
        // A second Start while the thread runs does nothing, which the count of runs confirms
        // below.
        worker.Start();
        EXPECT_FALSE(worker.WaitForEnd(5));
        // Keeps waking until the worker has gone round once more, since a single call might come
        // before it rests.
        for (const int before = rests; rests == before;) worker.Wake();
        worker.Stop();
        EXPECT_EQ(runs, start);
        // A stopped thread reports -2 even though the function returned 0.
        EXPECT_EQ(worker.GetResult(), -2);
    }
}

TEST(Thread, TellsItsResultThroughTheQueue) {
    for (bool fails : {false, true}) {
        Worker worker([&](Worker&) { return fails ? throw RException("no") : 5; });
        Listener listener;
        worker.onFinished.Connect(&listener, &Listener::OnFinished);
        // The loop below takes a result of 0 as not heard yet, so the worker has to end with
        // another value: 5, or -2 after an exception.
        worker.Start();
        while (listener.result == 0) REventProcessor::ProcessQueue();
        EXPECT_EQ(listener.result, fails ? -2 : 5);
        EXPECT_TRUE(worker.finished);
    }
}

TEST(Lock, TriesWithoutWaiting) {
    RLock lock;
    // The same thread may take the lock twice. Another one that will not wait gets an exception
    // from the locker.
    RLocker outer(lock), inner(lock);
    std::thread([&] { EXPECT_THROW(RLocker(lock, 0), RException); }).join();
    RLocker nothing(static_cast<RSynchronizer*>(nullptr));
}

TEST(Lock, ItsHolderRunsWithThePriorityOfWhoeverWaits) {
    RLock lock;
    lock.Lock();
    std::promise<bool> mayBeFirst;
    std::jthread block([&] {
        const sched_param first{1};
        mayBeFirst.set_value(pthread_setschedparam(pthread_self(), SCHED_FIFO, &first) == 0);
        RLocker waits(lock);
    });
    const bool isFirst = mayBeFirst.get_future().get();
    // Reads field 18 of the thread's stat file, its priority as the kernel sees it, which is
    // negative for real-time threads.
    const auto getPriority = [] {
        std::string field;
        std::ifstream status("/proc/thread-self/stat");
        for (int i = 0; i < 18; i++) status >> field;
        return std::stoi(field);
    };
    // Waits for the other thread to block on the lock and lift this one, but gives up after 1000
    // rounds.
    for (int wait = 0; isFirst && wait < 1000 && getPriority() >= 0; wait++) std::this_thread::sleep_for(1ms);
    const int priority = getPriority();
    // Must come before the test can end, since the jthread joins on destruction and would wait
    // forever for the lock.
    lock.Unlock();
    if (!isFirst) GTEST_SKIP() << "only some users may start such threads";
    EXPECT_LT(priority, 0);
}

namespace {
// Tries the lock from a fresh thread and releases it at once, so the answer leaves the lock as it
// was.
bool OtherThreadGets(RERWLock& lock, RSyncMode mode, int timeout = 0) {
    bool acquired = false;
    std::thread([&] {
        acquired = lock.Acquire(mode, timeout);
        if (acquired) lock.Release(mode);
    }).join();
    return acquired;
}
}  // namespace

TEST(RERWLock, SharesAmongReadersAndMayBeTakenAgain) {
    constexpr auto Shared = RSyncMode::Shared, Exclusive = RSyncMode::Exclusive;
    RERWLock lock;
    {
        RSyncLocker reading(&lock, Shared);
        EXPECT_FALSE(OtherThreadGets(lock, Exclusive, 10));
        EXPECT_TRUE(OtherThreadGets(lock, Shared));  // the writer gave up
        {
            // The only reader may become a writer without letting go, and may then take either
            // mode again.
            RSyncLocker changing(&lock, Exclusive, 0), again(&lock, Exclusive, 0), looking(&lock, Shared, 0);
            EXPECT_FALSE(OtherThreadGets(lock, Shared));
        }
        // Once the writer is waiting, new readers are refused, and the loop below uses this to
        // tell that it has arrived.
        std::thread writer([&] { RSyncLocker changing(&lock, Exclusive); });
        while (OtherThreadGets(lock, Shared)) std::this_thread::yield();
        RSyncLocker again(&lock, Shared, 0);  // must not wait behind the writer that waits for it
        // Gives up both shared holds by hand so that the writer can finish. They are taken again
        // after the join because the two lockers will still release them.
        lock.Release(Shared);
        lock.Release(Shared);
        writer.join();
        ASSERT_TRUE(lock.Acquire(Shared, 0) && lock.Acquire(Shared, 0));
    }
    EXPECT_TRUE(OtherThreadGets(lock, Exclusive));
    RSyncLocker nothing(nullptr, Exclusive);
}

TEST(RERWLock, ReadersMayAllAskToChange) {
    RERWLock lock;
    int first = 0, second = 0;
    constexpr int kThreads = 6, kRounds = 300;
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; i++)
        threads.emplace_back([&] {
            for (int round = 0; round < kRounds; round++) {
                RSyncLocker reading(&lock, RSyncMode::Shared);
                EXPECT_EQ(first, second);
                // All threads may hold the shared mode when they ask for this one, so waiting for
                // every other reader to leave would deadlock. Another thread may therefore write
                // before this one gets its turn, but both numbers change together and the sum
                // reaches 6 * 300.
                RSyncLocker changing(&lock, RSyncMode::Exclusive);
                first++;
                second++;
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(first, kThreads * kRounds);
}

TEST(GUIThreadGuard, RefusesOtherThreadsWhileALoopRuns) {
    RMessageLoops loops;
    {
        // Guards nest on one thread. While the loop runs a check from another thread throws, and
        // after the block it passes.
        RGUIThreadGuard outer(loops), inner(loops), check(loops, true);
        std::thread([&] { EXPECT_THROW(RGUIThreadGuard(loops, true), RException); }).join();
    }
    std::thread([&] { RGUIThreadGuard check(loops, true); }).join();
}

TEST(TimedLocks, GiveUpOrWaitForTheOtherThread) {
    RMutex mutex;
    RSemaphore counts(1);
    {
        const RLocker once(mutex), again(mutex, 0);
        std::thread([&] { EXPECT_FALSE(mutex.Lock(5)); }).join();
    }
    EXPECT_TRUE(counts.Lock(0));
    EXPECT_FALSE(counts.Lock(5));
    const std::jthread giver([&] {
        EXPECT_NO_THROW(RLocker(mutex, 0));
        // A semaphore has no owner, so a thread that never locked it may raise the count and
        // release the waiting one.
        counts.Unlock();
    });
    EXPECT_TRUE(counts.Lock());
}

TEST(ThreadLocal, EveryThreadStartsAtZero) {
    RThreadLocal word, other;
    word.Set(1);
    // The second thread must find 0 as well, even if it gets storage that the first one used.
    for (int i = 0; i < 2; i++)
        std::thread([&] {
            EXPECT_EQ(word.Get(), 0u);
            word.Set(2);
        }).join();
    EXPECT_EQ(word.Get(), 1u);
    EXPECT_EQ(other.Get(), 0u);
}
