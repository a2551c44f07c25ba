/*
 * Checks that Guarded turns exceptions into a fallback value and reports only those that are not
 * an RException.
 */
#include "core/exception.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <stdexcept>
#include <thread>

TEST(Guarded, KeepsFailuresFromTheHostAndReportsTheUnexpected) {
    static RString reports;
    SetExceptionReportHook([](const RString& text) { reports += text; });
    EXPECT_EQ(Guarded("Expected", 7, []() -> int { throw RException("no"); }), 7);
    EXPECT_EQ(reports, "");
    EXPECT_EQ(Guarded("Plugin::Call", 7, []() -> int { throw std::runtime_error("no"); }), 7);
    EXPECT_EQ(reports, "SYSTEM EXCEPTION! Plugin::Call");
    SetExceptionReportHook(nullptr);
}

TEST(Guarded, LetsAHostEndItsThread) {
    bool wentOn = false;
    std::thread([&] {
        // With glibc, pthread_exit unwinds the stack like an exception, and swallowing that would
        // abort the process.
        Guarded("", [] { pthread_exit(nullptr); });
        wentOn = true;
    }).join();
    EXPECT_FALSE(wentOn);
}
