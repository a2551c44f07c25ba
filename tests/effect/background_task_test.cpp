#include "effect/settings/background_task.h"

#include <gtest/gtest.h>

#include <future>

TEST(BackgroundTask, HoldsNobodyUpWhoHasToLetItGoOn) {
    std::promise<void> begun;
    std::promise<void> answer;  // of a host, which gives it on the thread that waits here
    bool done = false;
    RBackgroundTask task([&] {
        begun.set_value();
        answer.get_future().wait();
        done = true;
    });
    task.Request();
    begun.get_future().wait();
    for (int block = 0; block < 1000; block++) task.Finish();
    answer.set_value();
    task.Stop();
    EXPECT_TRUE(done);
}
