/*
 * Checks waits that look like ordinary blocking calls to the code making them, while the caller of
 * Run gets control back. Code started by Run stops inside ShowModal, RunModalLoop or WaitUntil and
 * goes on when a result, a tick or a closing arrives. The tests therefore alternate between
 * starting a wait and acting on it from outside. The later ones use several window systems side by
 * side, and calls that go from an editor to its host and back.
 */
#include <future>

#include "fake_window.h"
#include "window_fixture.h"

namespace {

using Waiting = WindowFixture;
constexpr int kCancelled = RNativeWindow::kCancelled;

std::unique_ptr<RWindowSystem> MakeEditor() {
    return std::make_unique<RWindowSystem>(std::make_unique<RBitmapDisplay>());
}

TEST_F(Waiting, ADialogLetsTheHostGoOnAndKeepsItsFirstResult) {
    FakeWindow editor, dialog;
    editor.Embed(kHostWindow);
    std::vector<int> results;
    Run([&] {
        // The second round starts a new wait as soon as the first ends. If the 7 below were kept
        // for it, the results would be 5 and 7.
        for (int i = 0; i < 2; i++) results.push_back(dialog.ShowModal(editor));
    });
    EXPECT_EQ(&TopWindow(), &dialog.native);
    Run([&] {
        dialog.native.EndModal(5);
        dialog.native.EndModal(7);
    });
    EXPECT_EQ(results, std::vector{5});  // shown again at once, it waits again
    CloseFromDesktop(dialog.native);
    EXPECT_EQ(results, (std::vector{5, 0}));
}

TEST_F(Waiting, ClosingCancelsNestedWaitsInnermostFirstAndTheEditorWorksAgain) {
    FakeWindow editor, outer, inner, modeless;
    editor.Embed(kHostWindow);
    // The closing comes directly, as a display event, and from another thread, whose end get()
    // awaits.
    const std::function<void()> closings[] = {
        [&] { EndWaits(); },
        [&] { display.events.push_back({platform::DisplayEvent::HostHidden}), Pump(); },
        [&] { std::async(std::launch::async, [&] { EndWaits(); }).get(); },
    };
    for (const auto& close : closings) {
        std::vector<int> results;
        modeless.native.Show();
        Run([&] { results.push_back(outer.ShowModal(editor)); });
        // The factor 10 tells the inner result from the outer one, so the comparison below also
        // proves the order.
        Run([&] { results.push_back(10 * inner.ShowModal(outer)); });
        EXPECT_EQ(CountShownWindows(), 4);
        close();
        EXPECT_EQ(results, (std::vector{10 * kCancelled, kCancelled}));
        // Only the editor stays, so the modeless window is hidden too. The next round then opens
        // everything again.
        EXPECT_EQ(CountShownWindows(), 1);
    }
}

TEST_F(Waiting, CodeThatKeepsAskingDoesNotHoldUpTheClosing) {
    bool answered = false;
    windowSystem.Run([&] {
        // Asks anew whenever a wait fails. EndWaits must still return, and the code behind the
        // loop must not run.
        while (!windowSystem.WaitUntil([] { return false; })) {
        }
        answered = true;
    });
    EndWaits();
    EXPECT_FALSE(answered);
}

TEST_F(Waiting, ADialogMayBeDestroyedWhileItWaits) {
    auto dialog = std::make_unique<FakeWindow>();
    int result = 0;
    Run([&] { result = dialog->native.RunModalLoop(); });
    // The wait must return a result although its window no longer exists.
    Run([&] { dialog.reset(); });
    EXPECT_EQ(result, kCancelled);
}

TEST(TwoEditors, EndTheirWaitsInAnyOrderAndKeepTheirOwnExceptions) {
    const std::unique_ptr<RWindowSystem> editors[] = {MakeEditor(), MakeEditor()};
    bool done[2] = {};
    std::vector<int> rethrown;
    for (int i : {0, 1})
        editors[i]->Run([&, i] {
            try {
                try {
                    throw i;
                } catch (int) {
                    // Waits inside a handler while its exception is still being handled. The other
                    // editor does the same, so each stack needs its own record of caught
                    // exceptions, or the bare throw would rethrow the wrong one.
                    editors[i]->WaitUntil([&] { return done[i]; });
                    throw;
                }
            } catch (int thrown) {
                rethrown.push_back(thrown);
            }
        });
    // Both handlers are suspended, yet the test's own stack must see no exception.
    EXPECT_FALSE(std::current_exception());
    // Ends the wait that began first, so waits of different editors need not nest.
    for (int i : {0, 1}) {
        done[i] = true;
        editors[i]->Tick();
        ASSERT_EQ(rethrown.size(), i + 1u);
        EXPECT_EQ(rethrown.back(), i);
    }
}

TEST(TwoEditors, EachHearsAPostedEventOnItsOwnStack) {
    struct Listener : REventTarget {
        void Hear(const ROnNotifyParams&) { heardIn.push_back(RWindowSystem::CurrentOrNull()); }
        std::vector<RWindowSystem*> heardIn;
    } listeners[2];
    const std::unique_ptr<RWindowSystem> editors[] = {MakeEditor(), MakeEditor()};
    REvent<ROnNotifyParams> shared;
    // Connecting inside Run ties each listener to that editor, whose tick later delivers the
    // event.
    for (int i : {0, 1}) editors[i]->Run([&] { shared.Connect(&listeners[i], &Listener::Hear); });
    std::async(std::launch::async, [&] { shared.Post({}); }).get();
    editors[1]->Tick();
    EXPECT_TRUE(listeners[0].heardIn.empty());
    editors[0]->Tick();
    for (int i : {0, 1}) EXPECT_EQ(listeners[i].heardIn, std::vector{editors[i].get()});
}

TEST(HostCalls, RunOnTheHostsStackAndMayCallBack) {
    const auto editor = MakeEditor();
    std::string order;
    editor->Run([&] {
        editor->Post([&] { order += " posted"; });
        const bool answer = editor->AskHost([&] {
            order += editor->IsOnOwnStack() ? "editor" : "host";
            // A tick during the host call must not run the posted function; it comes last in the
            // order.
            editor->Tick();
            editor->Run([&] { order += editor->IsOnOwnStack() ? " back" : " astray"; });
            return true;
        });
        order += answer ? " yes" : " no";
    });
    editor->Tick();
    EXPECT_EQ(order, "host back yes posted");
}

TEST(HostCalls, MayDestroyTheEditor) {
    auto editor = MakeEditor();
    std::vector<bool> answers;
    editor->Post([&] {
        // Kept as a reference, because the editor pointer is already null in the second round.
        RWindowSystem& system = RWindowSystem::Current();
        for (int i = 0; i < 2; i++) answers.push_back(system.AskHost([&] { return editor.reset(), true; }));
    });
    editor->Tick();
    EXPECT_FALSE(editor);
    // The answer is false even though the callback returned true, as the editor went away during
    // the call.
    EXPECT_EQ(answers, (std::vector{false, false}));
}

}  // namespace
