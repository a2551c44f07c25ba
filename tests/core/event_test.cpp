/*
 * Tests delivery through events: handlers connected to an event run at once on Fire, or later when
 * the process-wide queue is run after Post. The fixture's listener records each item in a string,
 * so one comparison shows both what arrived and in which order, and its reaction lets a test
 * interfere from inside a delivery. Later tests cover keyboard shortcuts, which pick handlers by
 * key, and posting from several threads while one thread runs the queue.
 */
#include "core/event.h"

#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>

#include "core/keyboard_shortcut.h"

namespace {
using Event = REvent<ROnItemParams<char>>;

/// Writes down what it hears and then does what the test asks for.
struct Listener : REventTarget {
    // Records the item before reacting, so it is in the text even if the reaction throws or
    // disconnects the listener.
    void OnItem(const ROnItemParams<char>& params) {
        heard += params.item;
        if (reaction) reaction(params.item);
    }
    std::string heard;
    std::function<void(char)> reaction;
};

struct EventTest : testing::Test {
    // The queue outlives a test, so leftovers are delivered here. A destructor's body runs before
    // the members go, so the listener and both events still exist at that point.
    ~EventTest() override { REventProcessor::ProcessQueue(); }
    Listener listener;
    std::unique_ptr<Event> a = std::make_unique<Event>(), b = std::make_unique<Event>();
};
}  // namespace

TEST_F(EventTest, DeliversPostsInOrderAcrossEvents) {
    // With no handler connected there is nobody to deliver to, and Post says so by returning
    // false.
    EXPECT_FALSE(a->Post({nullptr, '-'}));
    a->Connect(&listener, &Listener::OnItem);
    b->Connect(&listener, &Listener::OnItem);
    // Posts from within a delivery. The '4' goes behind the waiting '2' and '3' but is still
    // delivered by the same ProcessQueue call, hence "1234".
    listener.reaction = [&](char item) {
        if (item == '1') a->Post({nullptr, '4'});
    };
    EXPECT_TRUE(a->Post({nullptr, '1'}));
    b->Post({nullptr, '2'});
    a->Post({nullptr, '3'});
    EXPECT_EQ(listener.heard, "");
    REventProcessor::ProcessQueue();
    EXPECT_EQ(listener.heard, "1234");
}

TEST_F(EventTest, EitherSideMayGoFirst) {
    Listener other;
    {
        Listener gone;
        a->Connect(&gone, &Listener::OnItem);
        a->Connect(&other, &Listener::OnItem);
        // A second connection of the same target counts separately, so one Fire reaches it twice.
        a->Connect(&gone, &Listener::OnItem);
        a->Fire({nullptr, '1'});
        EXPECT_EQ(gone.heard, "11");
    }
    // After the '1' fired above, destroying a drops its pending '2' and '4', and CancelPosted
    // drops the '3' of b. Only the '5' posted after the cancel is left, which gives "15".
    b->Connect(&other, &Listener::OnItem);
    a->Post({nullptr, '2'});
    b->Post({nullptr, '3'});
    a->Post({nullptr, '4'});
    b->CancelPosted();
    b->Post({nullptr, '5'});
    a.reset();
    REventProcessor::ProcessQueue();
    EXPECT_EQ(other.heard, "15");
}

// A button whose click closes its own window.
TEST_F(EventTest, HandlerMayDestroyTheEventAndItsTargets) {
    for (bool posted : {false, true}) {
        auto event = std::make_unique<Event>();
        auto closing = std::make_unique<Listener>();
        Listener later;
        // The first handler destroys the event and then its own listener. The second handler must
        // not be called after that, and in the posted case the waiting '2' must vanish with the
        // event.
        closing->reaction = [&](char) {
            event.reset();
            closing.reset();
        };
        event->Connect(closing.get(), &Listener::OnItem);
        event->Connect(&later, &Listener::OnItem);
        if (posted) {
            event->Post({nullptr, '1'});
            event->Post({nullptr, '2'});
            REventProcessor::ProcessQueue();
        } else {
            event->Fire({nullptr, '1'});
        }
        EXPECT_EQ(later.heard, "");
    }
}

TEST_F(EventTest, HandlersMayChangeDuringDelivery) {
    Listener added;
    a->Connect(&listener, &Listener::OnItem);
    listener.reaction = [&](char) {
        listener.reaction = nullptr;
        a->Connect(&added, &Listener::OnItem);
    };
    a->Post({nullptr, '1'});
    REventProcessor::ProcessQueue();
    EXPECT_EQ(added.heard, "");  // it was not there when the occurrence came up
    listener.reaction = [&](char) { a->DisconnectTarget(&listener); };
    a->Fire({nullptr, '2'});
    a->Fire({nullptr, '3'});
    EXPECT_EQ(listener.heard, "12");
    EXPECT_EQ(added.heard, "3");
}

TEST_F(EventTest, FailingHandlerLeavesTheRestPending) {
    a->Connect(&listener, &Listener::OnItem);
    listener.reaction = [&](char item) {
        if (item == '1') throw RException("no");
    };
    a->Post({nullptr, '1'});
    a->Post({nullptr, '2'});
    // The exception leaves ProcessQueue. The '1' that caused it is used up, while the '2' stays
    // queued for the next call.
    EXPECT_THROW(REventProcessor::ProcessQueue(), RException);
    EXPECT_EQ(listener.heard, "1");
    REventProcessor::ProcessQueue();
    EXPECT_EQ(listener.heard, "12");
}

TEST(KeyboardShortcut, ChoosesHandlersByKeyAndModifiers) {
    struct Keys : REventTarget {
        void OnShortcut(const ROnKeyboardShortcutParams& params) { ids.push_back(params.id); }
        std::vector<uint32_t> ids;
    } keys;
    ROnKeyboardShortcut shortcuts;
    // All three share one target and are told apart by id. The first wants exactly modifier 8, the
    // second tolerates more, the third wants stage 1.
    shortcuts.Connect(&keys, &Keys::OnShortcut, {.key = 65, .modifiers = 8, .id = 1});
    shortcuts.Connect(&keys, &Keys::OnShortcut,
                      {.key = 65, .modifiers = 8, .allowOtherModifiers = true, .id = 2});
    shortcuts.Connect(&keys, &Keys::OnShortcut, {.key = 66, .stage = 1, .id = 3});

    // In 0x0B the bits 1 and 2 are ignored, which leaves 8 and matches ids 1 and 2. In 0x18 the
    // extra bit 0x10 counts, so only id 2 matches. Post returns true just when some id matches.
    struct Case {
        uint32_t key;
        uint8_t modifiers, stage;
        std::vector<uint32_t> ids;
    } cases[] = {
        {65, 0x0B, 0, {1, 2}},  // mouse buttons do not count
        {65, 0x18, 0, {2}},    {65, 0, 0, {}}, {66, 0, 0, {}}, {66, 0, 1, {3}},
    };
    for (const Case& c : cases) {
        keys.ids.clear();
        EXPECT_EQ(shortcuts.Post({.key = c.key, .modifiers = c.modifiers, .stage = c.stage}), !c.ids.empty());
        REventProcessor::ProcessQueue();
        EXPECT_EQ(keys.ids, c.ids);
    }
    // Key 66 is bound to stage 1, so asking by key and modifiers alone does not find it.
    EXPECT_TRUE(shortcuts.HasShortcut(65, 8));
    EXPECT_FALSE(shortcuts.HasShortcut(66, 0));
}

TEST(EventThreads, PostConnectAndDestroyWhileTheQueueRuns) {
    struct Counter : REventTarget {
        void OnNotify(const ROnNotifyParams&) { count++; }
        // A plain int is enough because handlers run only on the thread that processes the queue.
        int count = 0;
    } counter, comingAndGoing[3];
    REvent<ROnNotifyParams> lasting;
    lasting.Connect(&counter, &Counter::OnNotify);
    constexpr int kPosts = 500;
    std::atomic<int> running = 3;
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; i++)
        threads.emplace_back([&, i] {
            for (int n = 0; n < kPosts; n++) {
                // Connected and destroyed without a post, so it adds nothing to the count but
                // makes the counter gain and lose connections while deliveries run.
                REvent<ROnNotifyParams> passing;
                passing.Connect(&counter, &Counter::OnNotify);
                lasting.Connect(&comingAndGoing[i], &Counter::OnNotify);
                lasting.DisconnectTarget(&comingAndGoing[i]);
                EXPECT_TRUE(lasting.Post({}));
            }
            running--;
        });
    while (running > 0) REventProcessor::ProcessQueue();
    for (std::thread& thread : threads) thread.join();
    // Picks up posts that arrived after the loop's last pass, so that all 3 * 500 are counted.
    REventProcessor::ProcessQueue();
    EXPECT_EQ(counter.count, 3 * kPosts);
}
