#include "platform/main_loop_timer.h"

#include <utility>

#include "platform/thread.h"

namespace platform {

namespace {

/// Belongs to GLib, which keeps it until no call of it runs any more.
struct Beat {
    const int thread;
    const std::function<void()> call;
};

/// The answer is whether the timer goes on. While no thread runs the loop, any may take it up later.
int CallBeat(void* data) {
    const Beat& beat = *static_cast<const Beat*>(data);
    if (GetThreadId() != beat.thread) return false;
    beat.call();
    return true;
}

void DeleteBeat(void* data) {
    delete static_cast<Beat*>(data);
}

template <class Result, class... Arguments>
Result Call(const Library& library, const char* name, Arguments... arguments) {
    return reinterpret_cast<Result (*)(Arguments...)>(library.Find(name))(arguments...);
}

}  // namespace

void MainLoopTimer::Start(int milliseconds, std::function<void()> beat) {
    Stop();
    void* const mainContext = nullptr;
    if (!glib.Share("libglib-2.0.so.0") || !Call<int>(glib, "g_main_context_acquire", mainContext)) return;
    Call<void>(glib, "g_main_context_release", mainContext);
    source = Call<void*>(glib, "g_timeout_source_new", static_cast<unsigned>(milliseconds));
    void* const data = new Beat{GetThreadId(), std::move(beat)};
    Call<void>(glib, "g_source_set_callback", source, &CallBeat, data, &DeleteBeat);
    Call<unsigned>(glib, "g_source_attach", source, mainContext);
}

void MainLoopTimer::Stop() {
    if (!source) return;
    Call<void>(glib, "g_source_destroy", source);
    Call<void>(glib, "g_source_unref", std::exchange(source, nullptr));
}

}  // namespace platform
