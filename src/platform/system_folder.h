#pragma once
#include <string>
#include <vector>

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
/// All folders below which fonts are installed, the user's own first.
std::vector<std::string> GetFontFolders();
std::string GetTemporaryFolder();

}  // namespace platform
