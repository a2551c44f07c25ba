/*
 * Turns the user's and the machine's folders into path strings, without checking that they exist
 * or creating them. An absolute path in the environment wins; the home folder otherwise comes from
 * the user database, and the other folders of a user fall back to places below home. Documents and
 * desktop are looked up in the user's list file, which is read again at each call.
 */
#include "platform/system_folder.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

namespace platform {

namespace {

/// The folder that a variable of the environment names. A relative one would depend on the host.
std::string FromEnvironment(const char* variable, const std::string& otherwise) {
    const char* value = std::getenv(variable);
    return value && value[0] == '/' ? value : otherwise;
}

/// Desktops in other languages name these folders differently and keep a list.
std::string FromUserList(const std::string& key, const std::string& otherwise) {
    const std::string home = GetHomeFolder(), start = key + "=\"";
    std::ifstream list(FromEnvironment("XDG_CONFIG_HOME", home + "/.config") + "/user-dirs.dirs");
    for (std::string line; std::getline(list, line);) {
        if (!line.starts_with(start)) continue;
        // With XDG_DESKTOP_DIR="$HOME/Schreibtisch" the start is 17 characters long and the last
        // quote stands at 35, so 18 characters are cut out; a home of /home/u makes them
        // /home/u/Schreibtisch.
        std::string folder = line.substr(start.size(), line.rfind('"') - start.size());
        if (folder.starts_with("$HOME")) folder.replace(0, 5, home);
        if (folder.starts_with("/")) return folder;
    }
    return home + "/" + otherwise;
}

}  // namespace

std::string GetHomeFolder() {
    const std::string home = FromEnvironment("HOME", "");
    if (!home.empty()) return home;
    // getpwuid returns null for a user without an entry, hence the root folder as the last resort.
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/";
}

std::string GetUserDataFolder() {
    return FromEnvironment("XDG_DATA_HOME", GetHomeFolder() + "/.local/share");
}

std::string GetSharedDataFolder() {
    return "/usr/local/share";
}

std::string GetDocumentsFolder() {
    return FromUserList("XDG_DOCUMENTS_DIR", "Documents");
}

std::string GetDesktopFolder() {
    return FromUserList("XDG_DESKTOP_DIR", "Desktop");
}

std::string GetFontsFolder() {
    return "/usr/share/fonts";
}

std::vector<std::string> GetFontFolders() {
    return {GetUserDataFolder() + "/fonts", GetHomeFolder() + "/.fonts", GetSharedDataFolder() + "/fonts",
            GetFontsFolder()};
}

std::string GetTemporaryFolder() {
    return FromEnvironment("TMPDIR", "/tmp");
}

}  // namespace platform
