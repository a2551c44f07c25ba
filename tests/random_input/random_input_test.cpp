// Two editors under random input, in hosts that never leave them alone. Each seed runs in a confined process.
//
//     RANDOM_INPUT="first-seed seeds steps [1 = tell each step]" build/address/tests/test_random_input
//
// The input follows from the seed and from what is shown, which the audio thread has a share in: a failure
// may need a few runs to return.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <list>

#include "checks.h"
#include "confinement.h"
#include "core/exception.h"
#include "core/random.h"
#include "gui/dialogs/windows_module.h"
#include "numeric/dispatch/processor_level.h"
#include "random_user.h"
#include "restless_host.h"
#include "temp_folder.h"

namespace {

struct Plan {
    int firstSeed = 1, seeds = 4, steps = 750, tells = false;
};
constexpr size_t kSeedsAtOnce = 4;
/// Well below the usual number; with fewer, the input has got stuck somewhere.
constexpr size_t kFewestWindows = 25;

std::set<std::string> UseEditors(const Confinement& confinement, int seed, const Plan& plan) {
    for (const char* name : {"HOME", "TMPDIR"}) setenv(name, confinement.folder.c_str(), 1);
    for (const char* name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(name);
    DspLibInit();
    RWindowsModule::Install();
    RRandom::Seed(seed);
    RRandom64::Seed(seed);
    SetExceptionReportHook([](const RString& text) { Fail(text.ToUTF8()); });
    NoAllocations::Install();

    ExpectProgress();
    RandomUser user(confinement, seed);
    user.tells = plan.tells;
    RestlessHost hosts[] = {{Interface::Vst2, uint64_t(-seed)}, {Interface::Vst3, uint64_t(seed) << 32}};
    constexpr int kStepsInOneEditor = 70;
    for (int step = 0; step < plan.steps; step++) {
        ExpectProgress();
        user.Act(hosts[(seed + step / kStepsInOneEditor) % 2]);
    }
    return user.windowsSeen;
}

/// The process of one seed. It leaves a list of the windows that it has seen.
class SeedRun {
public:
    SeedRun(int seed, const Plan& plan) : seed(seed) {
        std::fflush(nullptr);
        if ((process = fork()) != 0) return;
        try {
            const Confinement confinement(folder.Path(), canaryFolder.Path());
            const std::set<std::string> windows = UseEditors(confinement, seed, plan);
            std::ofstream list(folder / "windows");
            for (const std::string& name : windows) list << name << "\n";
        } catch (const std::exception& exception) {
            Fail(exception.what());
        } catch (const RException& exception) {
            Fail(exception.GetMessage().ToUTF8());
        }
        std::exit(0);  // looks for leaks
    }

    void Finish(std::set<std::string>& windows) {
        int status = -1;
        if (process > 0) waitpid(process, &status, 0);
        EXPECT_EQ(status, 0) << "seed " << seed;
        std::ifstream list(folder / "windows");
        for (std::string name; std::getline(list, name);) windows.insert(name);
    }

private:
    const int seed;
    TempFolder folder, canaryFolder;
    pid_t process;
};

TEST(RandomInput, HarmsNeitherEditorNorHost) {
    if (!Confinement::IsAvailable()) GTEST_SKIP() << "Without Landlock (Linux 6.2) no random input is sent.";
    Plan plan;
    if (const char* wish = getenv("RANDOM_INPUT"))
        std::sscanf(wish, "%d %d %d %d", &plan.firstSeed, &plan.seeds, &plan.steps, &plan.tells);

    std::set<std::string> windows;
    std::list<SeedRun> runs;
    for (int started = 0; started < plan.seeds || !runs.empty();) {
        if (started < plan.seeds && runs.size() < kSeedsAtOnce) {
            runs.emplace_back(plan.firstSeed + started++, plan);
            continue;
        }
        runs.front().Finish(windows);
        runs.pop_front();
    }
    std::printf("%zu windows and menus were reached:\n", windows.size());
    for (const std::string& name : windows) std::printf("  %s\n", name.c_str());
    EXPECT_GE(windows.size(), kFewestWindows);
    EXPECT_TRUE(windows.contains(RandomUser::kADSREditor));
}

}  // namespace
