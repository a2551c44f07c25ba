/*
 * Tries the process, folder, library and random functions against the running system, using real
 * programs, environment variables and a shared library. The folder test changes the environment of
 * the whole process, so it saves the home folder first and sets HOME back at the end.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <fstream>

#include "platform/error.h"
#include "platform/library.h"
#include "platform/process.h"
#include "platform/random.h"
#include "platform/system_folder.h"
#include "temp_folder.h"

TEST(Process, StartsProgramsDirectly) {
    TempFolder folder;
    // A shell would expand or split these words.
    const auto copy = platform::StartProgram({"touch", "$HOME; a b"}, folder.Path());
    ASSERT_TRUE(copy) << platform::LastErrorText();
    EXPECT_EQ(platform::WaitForProgram(*copy, 0xFFFFFFFF), 0);
    // The name arrived as one unchanged word, and the program ran in the given folder.
    EXPECT_TRUE(std::filesystem::exists(folder / "$HOME; a b"));

    // touch creates files without execute permission, so the start itself has to report the
    // failure.
    EXPECT_FALSE(platform::StartProgram({folder / "$HOME; a b"}));
    EXPECT_EQ(platform::LastErrorText(), "Permission denied");
    const auto sleeper = platform::StartProgram({"sleep", "0.1"});
    // The program sleeps for 100 ms, so 10 ms run out first. Such a wait must leave the program
    // available for the next one.
    EXPECT_FALSE(platform::WaitForProgram(*sleeper, 10));
    EXPECT_EQ(platform::WaitForProgram(*sleeper, 5000), 0);
}

TEST(SystemFolder, FollowsTheUsersSettings) {
    TempFolder home;
    const std::string oldHome = platform::GetHomeFolder();
    setenv("HOME", home.Path().c_str(), 1);
    unsetenv("XDG_DATA_HOME");
    unsetenv("XDG_CONFIG_HOME");
    EXPECT_EQ(platform::GetUserDataFolder(), home / ".local/share");
    // Without a settings file the default name below the home folder applies.
    EXPECT_EQ(platform::GetDocumentsFolder(), home / "Documents");
    std::filesystem::create_directory(home / ".config");
    std::ofstream(home / ".config/user-dirs.dirs")
        << "# folders\nXDG_DESKTOP_DIR=\"/desk\"\nXDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\n";
    // The file is read anew after the earlier call, and $HOME in it is replaced.
    EXPECT_EQ(platform::GetDocumentsFolder(), home / "Dokumente");
    EXPECT_EQ(platform::GetDesktopFolder(), "/desk");
    setenv("XDG_DATA_HOME", "relative", 1);
    // A relative path in the variable is ignored in favour of the default.
    EXPECT_EQ(platform::GetUserDataFolder(), home / ".local/share");
    unsetenv("XDG_DATA_HOME");
    setenv("HOME", oldHome.c_str(), 1);
}

TEST(Library, LoadsAndFinds) {
    platform::Library library;
    EXPECT_FALSE(library.Load("/no/such.so"));
    EXPECT_NE(platform::LibraryErrorText(), "");
    EXPECT_EQ(library.Find("cos"), nullptr);
    // The same object can load again after a failure.
    ASSERT_TRUE(library.Load("libm.so.6"));
    const auto cosine = reinterpret_cast<double (*)(double)>(library.Find("cos"));
    EXPECT_EQ(cosine(0), 1);
    // Compares the files behind the paths, so different spellings of one path still match.
    EXPECT_TRUE(std::filesystem::equivalent(platform::GetOwnPath(), "/proc/self/exe"));
}

TEST(SecureRandom, FillsEverything) {
    std::array<unsigned char, 1000> first{}, second{};
    ASSERT_TRUE(platform::FillWithSecureRandom(first.data(), first.size()));
    ASSERT_TRUE(platform::FillWithSecureRandom(second.data(), second.size()));
    EXPECT_NE(first, second);
    // A call that stopped early would leave zeros at the end. Genuine random bytes are all zero
    // there with a chance of 2^-256.
    EXPECT_TRUE(std::any_of(first.end() - 32, first.end(), [](int byte) { return byte != 0; }));
}
