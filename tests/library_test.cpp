/*
 * Loads the built plug-in library as a host does, plays through it, and checks that nothing of it
 * stays in memory or keeps running afterwards. The LoadedPlugin tests run once for each of the two
 * interfaces, on an instance that the fixture has already started. The Library tests load and
 * unload for themselves; two of them end their process on purpose, so they run in a child process
 * whose exit code is the result.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <optional>
#include <random>
#include <set>
#include <thread>

#include "host/editor_window.h"
#include "host/performance.h"
#include "host/plugin_library.h"
#include "module/dynamic_library.h"
#include "module/module.h"
#include "temp_folder.h"
#include "x_server.h"

namespace {

/// The plug-in as a music program gets it, in either way.
struct LoadedPlugin : testing::TestWithParam<PluginLibrary::Interface> {
    static void SetUpTestSuite() {
        // The folder is static because the variable goes on pointing to it after this function
        // returns.
        static const TempFolder home;
        setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
    }
    LoadedPlugin() {
        plugin->Start(48000, 512);
        std::minstd_rand random;
        for (std::vector<float>& channel : in)
            for (float& sample : channel) sample = std::uniform_real_distribution<float>(-0.5f, 0.5f)(random);
    }
    /// The loudness of the last block.
    double Play(int blocks = 1) {
        // Only the right channel of the last block is measured, as a root mean square; earlier
        // blocks let the filter settle.
        double power = 0;
        for (int i = 0; i < blocks; i++)
            plugin->Process({.frames = 512,
                             .inputs = {{in[0].data(), in[1].data()}},
                             .outputs = {{out[0].data(), out[1].data()}}});
        for (float sample : out[1]) power += sample * sample;
        return std::sqrt(power / 512);
    }

    // Declared before plugin and so destroyed after it, because the instance runs code of the
    // library.
    const PluginLibrary library{TEST_LIBRARY, GetParam()};
    std::unique_ptr<HostedPlugin> plugin = library.Open();
    std::vector<float> in[2] = {std::vector<float>(512), std::vector<float>(512)};
    std::vector<float> out[2] = {std::vector<float>(512), std::vector<float>(512)};
};
INSTANTIATE_TEST_SUITE_P(Over, LoadedPlugin,
                         testing::Values(PluginLibrary::Interface::Vst2, PluginLibrary::Interface::Vst3),
                         [](const auto& info) {
                             return info.param == PluginLibrary::Interface::Vst2 ? "Vst2" : "Vst3";
                         });

// Linux keeps one entry here for each thread of the process. The set is sorted, which
// set_difference needs.
std::set<std::filesystem::path> ListThreads() {
    return {std::filesystem::directory_iterator("/proc/self/task"), {}};
}

}  // namespace

// Whatever stays behind at the end, the address sanitizer reports.
TEST(Library, LoadsAndUnloadsTwice) {
    for (int round = 0; round < 2; round++) {
        RDynamicLibrary library;
        library.Load(TEST_LIBRARY);
        RDispatchArguments none;
        EXPECT_EQ(library.CallService("RRegisterAllPlugins", none), 0);
        library.Unload();
        // With RTLD_NOLOAD dlopen loads nothing and gives a handle only if the library is still in
        // memory, so null proves the unloading.
        EXPECT_EQ(dlopen(TEST_LIBRARY, RTLD_NOLOAD | RTLD_NOW), nullptr) << "still in memory";
    }
}

TEST(Library, UnloadsAfterItsEditorWasOpen) {
    const TempFolder home;
    setenv("HOME", home.Path().c_str(), 1);
    const XServer server;
    HostWindow window;
    window.Show("Host", {100, 100});
    for (const auto interface : {PluginLibrary::Interface::Vst2, PluginLibrary::Interface::Vst3}) {
        {
            // Library and plug-in go at the end of this block, the plug-in first, while the window
            // stays for the next interface.
            const PluginLibrary library(TEST_LIBRARY, interface);
            const auto plugin = library.Open();
            EXPECT_TRUE(plugin->OpenEditor(window.id));
            plugin->IdleEditor();
        }
        EXPECT_EQ(dlopen(TEST_LIBRARY, RTLD_NOLOAD | RTLD_NOW), nullptr) << "still in memory";
    }
}

// The thread that answers for the clipboard would run on in code that is no longer there.
TEST(Library, UnloadsAfterACopyToTheClipboard) {
    const TempFolder home;
    setenv("HOME", home.Path().c_str(), 1);
    const XServer server;
    HostWindow window;
    std::vector<std::filesystem::path> started;
    {
        const PluginLibrary library(TEST_LIBRARY, PluginLibrary::Interface::Vst2);
        const auto plugin = library.Open();
        const REditorSize size = plugin->GetEditorSize().value();
        window.Show("Host", size);
        ASSERT_TRUE(plugin->OpenEditor(window.id));
        Shell("xdotool search --sync --onlyvisible --name '^Host$'");
        // Taken with the editor already open, so the difference later leaves out the threads that
        // were running before the copy.
        const auto before = ListThreads();
        // A list of targets comes back only if some program answers for the clipboard.
        const auto isCopied = [] {
            return Shell("xclip -o -selection clipboard -t TARGETS 2>/dev/null") != "";
        };
        constexpr int kCopyButtonLeft = 28, kCopyButtonUp = 122;  // from the lower right corner
        // A click may come too early, so it is repeated up to 50 times, each followed by about 50
        // ms of idle calls. In an editor of 800 by 600 it would hit 772, 478.
        for (int attempt = 0; attempt < 50 && !isCopied(); attempt++) {
            Shell("xdotool mousemove --window " + std::to_string(window.id) + " " +
                  std::to_string(size.width - kCopyButtonLeft) + " " +
                  std::to_string(size.height - kCopyButtonUp) + " click 1");
            for (int i = 0; i < 5; i++, usleep(10000)) plugin->IdleEditor();
        }
        ASSERT_TRUE(isCopied());
        std::ranges::set_difference(ListThreads(), before, std::back_inserter(started));
    }
    EXPECT_EQ(dlopen(TEST_LIBRARY, RTLD_NOLOAD | RTLD_NOW), nullptr) << "still in memory";
    ASSERT_EQ(started.size(), 1u);
    // The system still lists a thread for a moment after its end.
    for (int i = 0; i < 500 && exists(started[0]); i++) usleep(10000);
    EXPECT_FALSE(exists(started[0]));
}

TEST(Library, ServesHostsThatCloseItWithTheirLastObjects) {
    struct Session {
        std::optional<PluginLibrary> library;
        std::unique_ptr<HostedPlugin> plugin;
        // Runs inside std::exit, after the static objects that the library made on loading are
        // gone. Parameters, sound and state must still work then.
        ~Session() {
            std::vector<float> sound(64);
            for (int i = 0; i < plugin->GetParameterCount(); i++) {
                plugin->SetParameter(i, 0.6);
                plugin->GetParameterText(i);
            }
            plugin->Process({.frames = 64, .outputs = {{sound.data(), sound.data()}}});
            plugin->LoadState(plugin->SaveState());
            plugin.reset();
            library.reset();
            _exit(0);  // the other objects belong to the tests
        }
    };
    const auto run = [] {
        static Session session;  // older than what the library makes, so it goes later
        session.library.emplace(TEST_LIBRARY, PluginLibrary::Interface::Vst2);
        session.plugin = session.library->Open();
        // The static session is destroyed from here. The 1 would be seen only if its destructor
        // did not reach _exit(0).
        std::exit(1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST(Library, LeavesNoThreadBehindWhenAHostForgetsAnInstance) {
    const auto countThreads = [] { return ListThreads().size(); };
    const auto run = [&] {
        std::optional<PluginLibrary> library(std::in_place, TEST_LIBRARY, PluginLibrary::Interface::Vst3);
        // Gives up the pointer without destroying the instance, as a forgetful host does.
        library->Open().release();
        const auto open = countThreads();
        library.reset();
        // The system still counts a thread for a moment after its end.
        for (int i = 0; i < 500 && countThreads() == open; i++) usleep(10000);
        // The comparison is the exit code: 3 threads before and 2 after give 0, while an unchanged
        // count gives 1 and fails the test.
        _exit(countThreads() == open);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST(Library, ExportsOnlyItsEntryPoints) {
    platform::Library library;
    library.Load(TEST_LIBRARY);
    for (const char* name : {"VSTPluginMain", "main", "GetPluginFactory", "InitDll", "ExitDll", "ModuleEntry",
                             "ModuleExit", "BrivokelAudioEffectPluginInterface", "RLibraryDLLInitialize"})
        EXPECT_NE(library.Find(name), nullptr) << name;
    EXPECT_EQ(library.Find("DspLibInit"), nullptr);
}

TEST_P(LoadedPlugin, FiltersAndKeepsItsSettings) {
    EXPECT_EQ(plugin->name, "Brivokel");
    EXPECT_EQ(plugin->maker, "Sundrel");
    EXPECT_EQ(plugin->inputBuses, (std::vector{2, 2}));
    EXPECT_EQ(plugin->outputBuses, (std::vector{2}));

    const int frequency = FindParameter(*plugin, "filter 1 - frequency");
    plugin->SetParameter(frequency, 1);
    // 20 blocks of 512 frames are about 213 ms at 48 kHz, time enough for the new setting to take
    // hold.
    const double open = Play(20);
    plugin->SetParameter(frequency, 0.2);
    const double closed = Play(20);
    // Even noise between -0.5 and 0.5 has a root mean square of about 0.29, so 0.2 asks that the
    // open filter lets most of it through.
    EXPECT_GT(open, 0.2);
    EXPECT_LT(closed, open / 4);

    const std::string state = plugin->SaveState();
    const auto copy = library.Open();
    EXPECT_TRUE(copy->LoadState(state));
    EXPECT_NEAR(copy->GetParameter(frequency), 0.2, 1e-6);
    EXPECT_EQ(copy->SaveState(), state);
}

TEST_P(LoadedPlugin, KeepsALoadedStateWhenAPresetIsOnItsWay) {
    const std::string folder = getenv("XDG_DATA_HOME") + std::string("/Sundrel");
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/Brivokelpresets.xml")
        << R"(<presets><preset name="Dry" parameterDepth="0"/></presets>)";
    const int wet = FindParameter(*plugin, "dry/wet"), next = FindParameter(*plugin, "preset trigger - next");
    const std::string state = plugin->SaveState();
    for (int i = 0; i < 20; i++) {
        // The trigger has to go from 0 to 1, and a block is played after each value so that the
        // plug-in sees both.
        for (int value : {0, 1}) {
            plugin->SetParameter(next, value);
            Play();
        }
        plugin->LoadState(state);
        // Time for a preset still on its way to arrive; if it won over the loaded state, dry/wet
        // would no longer be 1. This depends on timing, hence the 20 rounds.
        usleep(5000);
        EXPECT_EQ(plugin->GetParameter(wet), 1);
    }
}

TEST_P(LoadedPlugin, PlaysWhileOthersSaveLoadAndAutomate) {
    std::atomic<bool> done = false;
    // This thread alone calls Play, which writes to the fixture's buffers without a lock.
    std::thread player([&] {
        while (!done) EXPECT_TRUE(std::isfinite(Play()));
    });
    std::thread automation([&] {
        for (int i = 0; !done; i++) {
            // Round 130, for example, sets parameter 10 to 0.3.
            plugin->SetParameter(i % 60, i % 100 / 100.0);
            usleep(10);  // without any pause the others would wait for seconds
        }
    });
    for (int i = 0; i < 20; i++) EXPECT_TRUE(plugin->LoadState(plugin->SaveState()));
    // Must come before the joins, since both threads run until they see it.
    done = true;
    player.join();
    automation.join();
}

TEST_P(LoadedPlugin, ComesAndGoesByTheHundreds) {
    // Each round destroys its 20 instances at the end, the last of them after it was started. The
    // fixture's own instance lives through it all and must still give sound.
    for (int round = 0; round < 5; round++) {
        std::vector<std::unique_ptr<HostedPlugin>> instances;
        for (int i = 0; i < 20; i++) instances.push_back(library.Open());
        instances.back()->Start(44100, 64);
    }
    EXPECT_GT(Play(), 0);
}
