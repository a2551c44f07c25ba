#pragma once
#include <string>

/// Folders with a meaning, as this machine's users have set them.
namespace platform {

std::string GetHomeFolder();
/// Where programs keep what belongs to one user.
std::string GetUserDataFolder();
/// Where programs keep what all users share.
std::string GetSharedDataFolder();
std::string GetDocumentsFolder();
std::string GetDesktopFolder();
std::string GetFontsFolder();
std::string GetTemporaryFolder();

}  // namespace platform
