#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

/// Starts a program directly, never through a shell: `arguments` begins with its file, and a bare name is
/// looked for among the installed programs. `folder` is the new program's current folder, this one's when
/// empty. Gives the process's number, or nothing when the file is no program.
std::optional<int> StartProgram(const std::vector<std::string>& arguments, const std::string& folder = "");

/// The program's exit code; nothing when it still runs after `timeout` milliseconds.
std::optional<int> WaitForProgram(int process, uint32_t timeout);

/// Opens a document, web address or mail link with the program that the user has chosen for it.
bool OpenWithRegisteredProgram(const std::string& address);

}  // namespace platform
