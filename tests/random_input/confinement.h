#pragma once
#include <string>

/// Has the kernel keep this process in one folder, for good and whoever runs it: it changes no file
/// elsewhere, starts no program and opens no connection. Elsewhere it may list folders, and read only what it
/// needs to run. Whatever sends random input asks for this object as a proof.
class Confinement {
public:
    /// Whether this kernel has the means.
    static bool IsAvailable();

    /// Before the process has a second thread. Then tries all that is forbidden on a file that it has put
    /// into `canaryFolder`, another temporary one. Throws unless each attempt is refused.
    Confinement(const std::string& folder, const std::string& canaryFolder);
    Confinement(const Confinement&) = delete;

    const std::string folder;
};
