// What the editor costs, on an X server of its own. Shares of a core leave out the server's work.
#include <cmath>
#include <ctime>
#include <fstream>
#include <thread>

#include "bench.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "gui/controls/tracker.h"
#include "gui/window/window_system.h"
#include "host/editor_window.h"
#include "play_through.h"
#include "product/effect_factory.h"
#include "temp_folder.h"
#include "x_server.h"

namespace {

using Clock = std::chrono::steady_clock;
constexpr int kBlock = 256;
constexpr double kRate = 48000;

void Row(const char* what, double value, const char* unit, const char* aim) {
    std::printf("%-34s %8.2f %-3s %s\n", what, value, unit, aim);
}

double ResidentMegabytes() {
    constexpr double kPage = 4096;
    double pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * kPage / 1e6;
}

void InvalidateAll(RControl& control) {
    control.Invalidate();
    for (RControl& child : control.GetChildren()) InvalidateAll(child);
}

RTracker* FindSlider(RControl& within) {
    if (auto* slider = dynamic_cast<RTracker*>(&within)) return slider;
    for (RControl& child : within.GetChildren())
        if (RTracker* slider = FindSlider(child)) return slider;
    return nullptr;
}

REditor& GetEditor() {
    return dynamic_cast<REditor&>(*RControl::GetAllWindows().front());
}

/// Until the server has the picture.
void MeasureOpening(const char* what, const char* aim, REditorView& view, HostWindow& window) {
    const std::clock_t used = std::clock();
    const Clock::time_point begin = Clock::now();
    view.Open(window.id);
    view.Tick();
    GetEditor().GetWindowSystem().GetDisplay().QueryPointer();
    Row(what, std::chrono::duration<double, std::milli>(Clock::now() - begin).count(), "ms", aim);
    Row("  of that on the processor", 1e3 * (std::clock() - used) / CLOCKS_PER_SEC, "ms", "");
}

/// Of the ticks alone, forty in a second, while sound of a swelling level plays.
double PercentOfACore(REditorView& view, RAudioPlugin& plugin, double level, int ticks) {
    constexpr auto kPeriod = std::chrono::milliseconds(25);
    const Signal noise = Noise(1200);
    std::clock_t used = 0;
    const Clock::time_point begin = Clock::now();
    for (int tick = 1; tick <= ticks; tick++) {
        Signal sound = noise;
        for (float& sample : sound) sample *= static_cast<float>(level * std::abs(std::sin(tick * 0.1)));
        PlayThrough(plugin, {{0, sound}, {1, sound}}, static_cast<int>(sound.size()), {kBlock});
        std::this_thread::sleep_until(begin + tick * kPeriod);
        const std::clock_t before = std::clock();
        view.Tick();
        used += std::clock() - before;
    }
    return 100.0 * used / CLOCKS_PER_SEC / std::chrono::duration<double>(ticks * kPeriod).count();
}

void Editor() {
    const TempFolder home;
    setenv("HOME", home.Path().c_str(), 1);
    unsetenv("XDG_DATA_HOME");
    const XServer server;
    HostWindow window;
    window.Show("Bench", {1200, 1000});
    const auto plugin = CreateBrivokelPlugin(), neverOpened = CreateBrivokelPlugin();
    NoisePlayer player(kBlock);
    for (RAudioPlugin* each : {plugin.get(), neverOpened.get()}) {
        each->SetHostSampleRate(kRate);
        each->InitProcessing();
        player.Play(*each, kBlock);
    }
    const double plainMemory = ResidentMegabytes();

    const auto view = CreateEditorView(*plugin);
    MeasureOpening("first picture", "aim 100", *view, window);
    view->Close();
    MeasureOpening("opened again", "aim 30", *view, window);
    Row("in silence", PercentOfACore(*view, *plugin, 0, 120), "%", "aim 0.3");
    Row("with moving meters", PercentOfACore(*view, *plugin, 1, 120), "%", "aim 3");

    REditor& editor = GetEditor();
    const auto measure = [&](const std::function<void()>& change) {
        return 1e-3 * Microseconds([&] {
                   editor.GetWindowSystem().Run(change);
                   view->Tick();
               });
    };
    Row("whole repaint", measure([&] { InvalidateAll(editor); }), "ms", "aim 10");
    RTracker& slider = *FindSlider(editor);
    double position = 0.4;
    Row("step of a slider", measure([&] { slider.SetNormalizedValue(position = 1 - position); }), "ms",
        "aim 0.5");
    editor.GetWindowSystem().Run([&] { slider.ResetToDefault(); });
    Row("memory", ResidentMegabytes() - plainMemory, "MB", "aim 30");

    std::printf("\n%-23s %10s %8s %6s\n", "a block, in us", "this one", "unopened", "ratio");
    for (const char* state : {"editor open", "editor closed (aim 1)"}) {
        std::printf("%-23s", state);
        Compare([&] { player.Play(*plugin, kBlock); }, [&] { player.Play(*neverOpened, kBlock); });
        std::printf("\n");
        view->Close();
    }
}

const Topic editor{"editor", &Editor};

}  // namespace
