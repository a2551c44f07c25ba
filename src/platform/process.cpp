#include "platform/process.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <mutex>
#include <thread>

#include "platform/clock.h"

namespace platform {

namespace {
/// Programs that nobody waited for. The system keeps an entry of each until it is asked for its end.
constinit std::mutex startedLock;
constinit std::vector<pid_t> started;

void ForgetEnded() {
    const std::lock_guard lock(startedLock);
    std::erase_if(started, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
}
}  // namespace

std::optional<int> StartProgram(const std::vector<std::string>& arguments, const std::string& folder) {
    ForgetEnded();
    std::vector<char*> texts;
    for (const std::string& argument : arguments) texts.push_back(const_cast<char*>(argument.c_str()));
    texts.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    pid_t process;
    errno = posix_spawnp(&process, texts[0], &actions, nullptr, texts.data(), environ);
    const int error = errno;
    posix_spawn_file_actions_destroy(&actions);
    errno = error;
    if (error != 0) return {};
    const std::lock_guard lock(startedLock);
    started.push_back(process);
    return process;
}

std::optional<int> WaitForProgram(int process, uint32_t timeout) {
    {
        const std::lock_guard lock(startedLock);
        std::erase(started, process);
    }
    const bool forever = timeout == 0xFFFFFFFF;
    const uint64_t end = Milliseconds() + timeout;
    for (;;) {
        int status;
        const pid_t ended = waitpid(process, &status, forever ? 0 : WNOHANG);
        if (ended == process) return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        // A host may let the system forget its children by itself.
        if (ended < 0 && errno != EINTR) return 0;
        if (!forever && Milliseconds() >= end) break;
        if (!forever) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    const std::lock_guard lock(startedLock);
    started.push_back(process);
    return {};
}

bool OpenWithRegisteredProgram(const std::string& address) {
    const auto opener = StartProgram({"xdg-open", address});
    if (!opener) return false;
    // It reports a failure soon; later than that, it is the opened program that still runs.
    constexpr uint32_t kSoon = 1000;
    return WaitForProgram(*opener, kSoon).value_or(0) == 0;
}

}  // namespace platform
