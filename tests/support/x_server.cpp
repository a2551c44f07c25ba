/*
 * Starts a virtual X server and then a window manager on it, each as a child process that reports
 * through a pipe when it is ready. The server's report is its display number, which must be in
 * DISPLAY before the manager starts and inherits it. Kill ends both and can be repeated.
 */
#include "x_server.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <utility>
#include <vector>

namespace {

/// Starts a program that ends with this one at the latest, and waits for the first line that it writes to
/// descriptor 9.
pid_t Start(std::vector<const char*> arguments, std::string& line) {
    constexpr int kReport = 9;
    arguments.push_back(nullptr);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    const pid_t child = fork();
    if (child == 0) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        dup2(ends[1], kReport);
        // dup2 clears close-on-exec on a copy, but does nothing if the pipe's end already is
        // number 9; this covers that case.
        fcntl(kReport, F_SETFD, 0);
        for (int output : {STDOUT_FILENO, STDERR_FILENO}) dup2(open("/dev/null", O_WRONLY), output);
        execvp(arguments[0], const_cast<char**>(arguments.data()));
        _exit(1);
    }
    // Without this the parent would hold a writing end itself, and the read below would never see
    // the end of the pipe if the child died silently.
    close(ends[1]);
    line.clear();
    for (char letter; read(ends[0], &letter, 1) == 1 && letter != '\n';) line += letter;
    close(ends[0]);
    if (line.empty()) throw std::runtime_error(std::string(arguments[0]) + " did not start");
    return child;
}

void End(pid_t& child, int signal) {
    if (child <= 0) return;
    kill(child, signal);
    // Waiting leaves no zombie, and the zero makes a second call, as from the destructor after
    // Kill, return at once.
    waitpid(std::exchange(child, 0), nullptr, 0);
}

}  // namespace

XServer::XServer(int depth) {
    if (const char* display = getenv("DISPLAY")) earlierDisplay = display;
    std::string line;
    const std::string screen = "1280x1024x" + std::to_string(depth);
    server = Start(
        {"Xvfb", "-displayfd", "9", "-screen", "0", screen.c_str(), "-noreset", "-nolisten", "tcp"}, line);
    setenv("DISPLAY", (":" + line).c_str(), 1);
    // Its own children inherit no descriptor, so the report goes by way of the process.
    manager = Start(
        {"sh", "-c", "exec openbox --sm-disable --startup \"sh -c 'echo ready > /proc/$$/fd/9'\""}, line);
}

XServer::~XServer() {
    Kill();
    earlierDisplay ? setenv("DISPLAY", earlierDisplay->c_str(), 1) : unsetenv("DISPLAY");
}

void XServer::Kill() {
    End(manager, SIGKILL);
    End(server, SIGTERM);
}

std::string Shell(const std::string& command) {
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    if (!pipe) return output;
    for (int letter; (letter = fgetc(pipe)) != EOF;) output += static_cast<char>(letter);
    pclose(pipe);
    return output;
}
