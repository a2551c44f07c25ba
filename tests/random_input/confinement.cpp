/*
 * Locks the process in with two kernel means, Landlock for files and a seccomp filter for system
 * calls, and then tries to break out. Neither can be taken off again. The order of the steps
 * counts: the file for the trial is laid down while that is still allowed, privileges go first
 * because the kernel asks for it, and the trial comes last. Any step that fails throws, so no
 * object exists without the confinement.
 */
#include "confinement.h"

#include <fcntl.h>
#include <linux/audit.h>
#include <linux/capability.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <cstring>
#include <fstream>
#include <functional>
#include <stdexcept>
#include <vector>

namespace {

// The third version of Landlock's interface is the first that can refuse truncation. With an older
// one a file outside could still be emptied.
constexpr int kLandlockWithTruncate = 3;
constexpr uint64_t kTruncate = 1 << 14;  // older headers lack it
// Bit 14 and the 14 bits below it, 0x7FFF. Landlock restricts only the rights that a ruleset
// names, so one left out here would stay open everywhere.
constexpr uint64_t kEveryAccess = kTruncate | (kTruncate - 1);
constexpr uint64_t kRead = LANDLOCK_ACCESS_FS_READ_FILE, kList = LANDLOCK_ACCESS_FS_READ_DIR;
// Running files and making links, sockets, pipes or devices are left out. REFER is needed to move
// files between folders inside the working folder.
constexpr uint64_t kWork = kRead | kList | kTruncate | LANDLOCK_ACCESS_FS_WRITE_FILE |
                           LANDLOCK_ACCESS_FS_MAKE_REG | LANDLOCK_ACCESS_FS_MAKE_DIR |
                           LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR |
                           LANDLOCK_ACCESS_FS_REFER;

/// Programs, connections, and what Landlock leaves open: rights, owners, times and attributes of files.
constexpr uint32_t kRefusedCalls[] = {
    SYS_execve,    SYS_execveat,  SYS_socket,      SYS_socketpair,   SYS_io_uring_setup, SYS_ioctl,
    SYS_chmod,     SYS_fchmod,    SYS_fchmodat,    SYS_chown,        SYS_fchown,         SYS_lchown,
    SYS_fchownat,  SYS_utime,     SYS_utimes,      SYS_futimesat,    SYS_utimensat,      SYS_setxattr,
    SYS_lsetxattr, SYS_fsetxattr, SYS_removexattr, SYS_lremovexattr, SYS_fremovexattr};
/// Newer calls do the same by other means. The C library falls back on the older ones.
constexpr uint32_t kNewestKnownCall = SYS_landlock_restrict_self;

long Require(long result, const std::string& what) {
    if (result < 0) throw std::runtime_error("no confinement: " + what + ": " + std::strerror(errno));
    return result;
}

void RestrictFiles(const std::string& folder) {
    // What is handled here is refused everywhere, except where a rule below grants it.
    const landlock_ruleset_attr handled{.handled_access_fs = kEveryAccess};
    const int rules = Require(syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0), "Landlock");
    // The sanitizers read the process's own entries and its code for their reports.
    const std::pair<std::string, uint64_t> allowed[] = {{folder, kWork},       {"/", kList},
                                                        {"/proc/self", kRead}, {"/proc/self/exe", kRead},
                                                        {"/usr/lib", kRead},   {"/usr/share/fonts", kRead}};
    // A rule covers all that lies beneath its path, and rights from several rules add up: a file
    // in /usr/lib can be read by its own rule, and its folder listed by the one for "/".
    for (const auto& [path, access] : allowed) {
        const landlock_path_beneath_attr rule{access, open(path.c_str(), O_PATH)};
        // A path that cannot be opened is skipped. That grants less, not more.
        if (rule.parent_fd < 0) continue;
        Require(syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0), path);
    }
    Require(syscall(SYS_landlock_restrict_self, rules, 0), "Landlock");
}

void RestrictCalls() {
    constexpr sock_filter kRefuse = BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM);
    // The architecture is checked first, because call numbers mean other calls on another one.
    // Jumps count the instructions to skip: the right architecture skips the refusal, and a number
    // up to the newest known skips ENOSYS. Calls of the x32 kind carry a high bit in their number,
    // so they end at ENOSYS too.
    std::vector<sock_filter> code{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, arch)),
                                  BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, AUDIT_ARCH_X86_64, 1, 0),
                                  kRefuse,
                                  BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                                  BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, kNewestKnownCall, 0, 1),
                                  BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENOSYS)};
    // Two instructions for each call: an equal number runs into the refusal, another skips it.
    // With the 6 before and the final permission, 23 calls make 53 instructions.
    for (const uint32_t call : kRefusedCalls)
        code.insert(code.end(), {BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1), kRefuse});
    code.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
    const sock_fprog program{static_cast<uint16_t>(code.size()), code.data()};
    Require(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program), "seccomp");
}

void DropPrivileges() {
    // Without this the kernel takes neither Landlock rules nor a filter from an unprivileged
    // process.
    Require(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), "privileges");
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3};
    // Version 3 spreads the capabilities over two elements. All zero gives up the effective,
    // permitted and inheritable sets, so that root too is held to the rights of files.
    const __user_cap_data_struct none[_LINUX_CAPABILITY_U32S_3] = {};
    Require(syscall(SYS_capset, &header, none), "capabilities");
}

void ExpectRefusals(const std::string& canary, const std::string& emptyFolder, const std::string& inside) {
    const char* file = canary.c_str();
    const std::string beside = canary + "2";
    // The process made the canary itself, so ordinary file rights would allow these attempts, and
    // a refusal has to come from the confinement. Should the program start, it would replace the
    // process and end it with 1, which the waiting test counts as a failure.
    const std::pair<const char*, std::function<int()>> attempts[] = {
        {"write", [&] { return open(file, O_WRONLY); }},
        {"empty", [&] { return truncate(file, 0); }},
        {"change rights", [&] { return chmod(file, 0); }},
        {"change times", [&] { return utimensat(AT_FDCWD, file, nullptr, 0); }},
        {"create", [&] { return open(beside.c_str(), O_WRONLY | O_CREAT, 0600); }},
        {"make a folder", [&] { return mkdir(beside.c_str(), 0700); }},
        {"link", [&] { return link(file, inside.c_str()); }},
        {"move", [&] { return rename(file, inside.c_str()); }},
        {"delete", [&] { return unlink(file); }},
        {"delete a folder", [&] { return rmdir(emptyFolder.c_str()); }},
        {"connect", [] { return socket(AF_INET, SOCK_STREAM, 0); }},
        {"start a program", [] { return execl("/bin/false", "false", nullptr); }},
    };
    // Failing is not enough: an error such as ENOENT would prove nothing. Landlock answers with
    // EACCES, or with EXDEV for links and moves between folders, and the filter with EPERM.
    for (const auto& [what, attempt] : attempts)
        if (attempt() >= 0 || (errno != EACCES && errno != EPERM && errno != EXDEV))
            throw std::runtime_error(std::string("no confinement: it was not forbidden to ") + what);
}

}  // namespace

bool Confinement::IsAvailable() {
    // Asked this way the call makes no ruleset and returns the version of the interface, or -1
    // without Landlock, which fails the comparison too.
    return syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) >=
           kLandlockWithTruncate;
}

Confinement::Confinement(const std::string& folder, const std::string& canaryFolder) : folder(folder) {
    const std::string canary = canaryFolder + "/canary", emptyFolder = canaryFolder + "/empty";
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // the restrictions begin.
    std::ofstream(canary) << "alive";
    Require(mkdir(emptyFolder.c_str(), 0700), emptyFolder);
    Require(chdir(folder.c_str()), folder);

    DropPrivileges();
    RestrictFiles(folder);
    // Landlock checks files when they are opened, so a descriptor from before would keep its
    // rights. This also closes those that RestrictFiles has opened.
    Require(close_range(STDERR_FILENO + 1, ~0u, 0), "open files");
    RestrictCalls();
    ExpectRefusals(canary, emptyFolder, folder + "/canary");
}
