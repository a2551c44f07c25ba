/*
 * Acts as a host that inserts the plug-in, plays it and shows its editor, while chance takes any
 * of this away again. The caller's thread drives the editor through Step and Idle; Idle ends by
 * putting back what is gone, so a disturbance may leave the place empty. Step also raises the
 * counter that paces the player and, over VST 2.4, the keeper. Both threads use the plug-in
 * through the same pointer, so they are joined before it is reset. Calls from the plug-in pass
 * through OnCall, which checks them and may disturb the editor in the midst of its work.
 */
#include "restless_host.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "checks.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "gui/window/bitmap_display.h"
#include "gui/window/window_system.h"
#include "hosts/vst2/adapter.h"
#include "hosts/vst3/factory.h"
#include "product/effect.h"
#include "product/effect_factory.h"

/// Takes the place of the library's own, so this program has no way to a real desktop.
std::unique_ptr<platform::Display> platform::OpenDisplay() {
    return std::make_unique<RBitmapDisplay>();
}

namespace {

constexpr uintptr_t kHostWindow = 0x7000;
// Announced to the plug-in in Start and the size of the buffers in Play, so no block may be
// longer.
constexpr int kLongestBlock = 128;
constexpr double kRates[] = {22050, 44100, 48000, 96000};
constexpr int kStepsBetweenDisturbances = 60, kCallsBetweenDisturbances = 400;

// Play sets it on its own thread only, so the watched entries forbid allocations there and nowhere
// else.
thread_local bool isAudioThread = false;

/// The entries of a VST 2.4 instance, with an eye on what the audio thread does inside. The host's own code
/// allocates as it likes.
vst2::Effect* CreateWatchedVst2(vst2::Callback callback) {
    // Being static, it needs no capture, so the lambda below can still turn into a plain function
    // pointer. It keeps the callback of the first call for all later instances.
    static const vst2::Callback host = callback;
    vst2::Effect* effect = RAudioPluginVSTAdapter::Create(
        [](auto... arguments) {
            const NoAllocations watch(false);
            return host(arguments...);
        },
        CreateBrivokelPlugin, CreateEditorView);
    // The entry is a template argument, so each of the three gets its own static original. That is
    // read from the first instance only, which relies on all instances having the same functions.
    const auto watchEntry = []<auto entry>(vst2::Effect & watched) {
        static const auto original = watched.*entry;
        watched.*entry = [](auto... arguments) {
            const NoAllocations watch(isAudioThread);
            return original(arguments...);
        };
    };
    watchEntry.operator()<&vst2::Effect::dispatcher>(*effect);
    watchEntry.operator()<&vst2::Effect::setParameter>(*effect);
    watchEntry.operator()<&vst2::Effect::processReplacing>(*effect);
    return effect;
}

// All callers share one factory, and each gets a reference of its own to release.
vst3::PluginFactory* GetFactory() {
    static RPluginFactory factory(CreateBrivokelPlugin, CreateEditorView);
    factory.addRef();
    return &factory;
}

MidiMessage MakeMessage(Dice& dice) {
    // Note off and on, controller, program, pressure, pitch bend. Few numbers, so that learnt ones return.
    constexpr uint8_t kKinds[] = {0x80, 0x90, 0x90, 0xB0, 0xB0, 0xB0, 0xB0, 0xC0, 0xD0, 0xE0};
    // Mostly 0 to 3; one message in four draws from all 128 numbers. Below, a hit of OneIn(8) adds
    // 1 to the status, so 0x90 becomes 0x91, the next channel.
    const int number = dice.Below(dice.OneIn(4) ? 128 : 4);
    return {0, {uint8_t(dice.OneOf(kKinds) + dice.OneIn(8)), uint8_t(number), uint8_t(dice.Below(128))}};
}

}  // namespace

// The first Idle finds nothing and so inserts and opens, which ComposeSong needs, as it reaches
// the settings through the editor. Insert has by then stored the plug-in's initial state, so the
// song becomes the second one to choose from.
RestlessHost::RestlessHost(Interface interface, uint64_t seed) : interface(interface), dice(seed) {
    Idle();
    states.push_back(ComposeSong());
    plugin->LoadState(states.back());
}

/// What chance would hardly set up: modulators that run in other modes than the first, among them the one
/// whose page holds the ADSR editor, shapes made of harmonics, and equalizers that are on.
std::string RestlessHost::ComposeSong() {
    using enum RLFOMode;
    constexpr RLFOMode kModes[] = {MidiEnvelope, Envelope, Random, Pitch, Normal};
    const REditor& shown = static_cast<REditor&>(*editor);
    shown.GetEffect().GetControlSignal().equalizerOn = true;
    for (RLFO& modulator : shown.plugin.modulation.modulators) {
        {
            // The player has been running since Insert, so the filter is switched under the lock
            // that guards processing.
            const RLocker processing(shown.plugin.processingLock);
            modulator.follower.filters.equalizerEnabled = true;
        }
        modulator.settings.mode = modulator.index % 2 ? dice.OneOf(kModes) : MidiEnvelope;
        modulator.targets.RandomizeTargets();
        modulator.SetEnabled(true);
        if (dice.OneIn(2)) modulator.shape.AnalyzeSamplePitch();
    }
    return plugin->SaveState();
}

RBitmapDisplay& RestlessHost::GetDisplay() const {
    // The cast holds because OpenDisplay above makes no other kind of display.
    return static_cast<RBitmapDisplay&>(editor->GetWindowSystem().GetDisplay());
}

void RestlessHost::Insert() {
    plugin = interface == Interface::Vst2 ? OpenVst2(CreateWatchedVst2) : OpenVst3(GetFactory);
    plugin->onAutomation = [this](int, double value) {
        // Written as a negated range so that NaN, which fails both comparisons, is caught too.
        if (!(value >= 0 && value <= 1)) Fail("automation out of range: " + std::to_string(value));
        OnCall();
    };
    plugin->onGesture = [this](int index, bool begins) { OnGesture(index, begins); };
    plugin->onLatency = [this] { OnCall(); };
    plugin->onEditorSize = [this](REditorSize size) {
        OnCall();
        // Says no to widths that divide by eight, such as 800, and yes to 801, so the editor has
        // to live with both answers.
        return size.width % 8 != 0;
    };
    if (states.empty()) states.push_back(plugin->SaveState());
    plugin->LoadState(dice.OneOf(states));
    StartPlaying();
}

// Both threads must be out of the plug-in before it is reset: assigning an empty jthread asks the
// old one to stop and joins it. Clearing the editor makes the next Open look for the new one. The
// destructor comes here too, so a missing plug-in is fine.
void RestlessHost::Remove() {
    keeper = {};
    if (plugin) StopPlaying();
    plugin.reset();
    isOpen = false;
    gestures.clear();
    editor = {};
}

void RestlessHost::Open() {
    // After a mere Close the weak pointer may still hold the same editor, and then no search is
    // needed.
    const bool isNew = !editor;
    isOpen = plugin->GetEditorSize() && plugin->OpenEditor(kHostWindow);
    if (!isOpen) Fail("the editor does not open");
    if (!isNew) return;
    for (const RWeakPtr<RControl>& window : RControl::GetAllWindows())
        if (dynamic_cast<REditor*>(window.Get())) editor = window;
}

void RestlessHost::Close() {
    plugin->CloseEditor();
    isOpen = false;
    // Asked only after CloseEditor, which may still end gestures on its way.
    if (!gestures.empty()) Fail("a gesture outlasts the editor");
}

void RestlessHost::Idle(int milliseconds) {
    if (isOpen) {
        GetDisplay().now += milliseconds;
        // Only calls that come out of IdleEditor may set off a disturbance.
        mayDisturbInCall = true;
        plugin->IdleEditor();
        mayDisturbInCall = false;
        if (RRankedLock::IsAnyHeld()) Fail("the editor waits with a lock held");
    }
    // IdleEditor may have led to Close or Remove through OnCall, so both are asked afresh here.
    if (!plugin) Insert();
    if (!isOpen) Open();
}

void RestlessHost::PassKey(char16_t character, int keyCode) {
    plugin->SendKey(character, keyCode);
    Idle();
}

void RestlessHost::Step() {
    // Without order, or the thread sanitizer would take this for a lock between the two threads.
    steps.fetch_add(1, std::memory_order_relaxed);
    if (dice.OneIn(kStepsBetweenDisturbances)) Disturb();
    Idle();
    // The keeper is missing at first and after each Disturb, which ends it. The new one gets
    // copies of its dice and state, as this thread goes on using its own.
    if (interface != Interface::Vst2 || keeper.joinable()) return;
    keeper = std::jthread([this, chores = Dice(dice.Below(INT_MAX)), state = dice.OneOf(states)](
                              const std::stop_token& stop) { KeepSong(stop, chores, state); });
}

/// Over VST 2.4 the editor may have a thread of its own, while the host's main thread goes on with its work.
void RestlessHost::KeepSong(const std::stop_token& stop, Dice chores, const std::string& state) {
    using namespace std::chrono_literals;
    constexpr int kQuestionsOfAStep = 50;
    for (int done = -1; !stop.stop_requested(); std::this_thread::sleep_for(3ms)) {
        const int now = steps.load(std::memory_order_relaxed);
        // Steps that pass during one round count as one, unlike in Play, which catches up. The
        // initial -1 equals no step count, so the first round is always worked.
        if (std::exchange(done, now) == now) continue;
        for (int i = 0; i < kQuestionsOfAStep; i++) {
            const int index = chores.Below(plugin->GetParameterCount());
            plugin->GetParameter(index);
            plugin->GetParameterName(index);
            plugin->GetParameterText(index);
        }
        if (chores.OneIn(3)) plugin->SaveState();
        if (chores.OneIn(kStepsBetweenDisturbances)) plugin->LoadState(state);
    }
}

void RestlessHost::Disturb() {
    enum { Save, Load, Ask, Restart, Hide, CloseEditor, Replace, kKinds };
    // The keeper must be out of the plug-in before anything is closed or replaced.
    keeper = {};
    switch (dice.Below(kKinds)) {
        case Save:
            return states.push_back(plugin->SaveState());
        case Load:
            if (!plugin->LoadState(dice.OneOf(states))) Fail("a state of its own is refused");
            return;
        case Ask:
            for (int i = 0; i < plugin->GetParameterCount(); i++) plugin->GetParameterText(i);
            return;
        case Restart:
            StopPlaying();
            return StartPlaying();
        case Hide:
            // The event only waits in the queue, and the editor still counts as open.
            return GetDisplay().events.push_back({platform::DisplayEvent::HostHidden});
        case CloseEditor:
            return Close();
        // The state is saved so that a later Insert may draw it; the next Idle does the inserting.
        case Replace:
            states.push_back(plugin->SaveState());
            return Remove();
    }
}

void RestlessHost::OnCall() {
    if (RWindowSystem::IsOnAnyStack()) Fail("the host is called from an editor's stack");
    if (RRankedLock::IsAnyHeld()) Fail("the host is called with a lock held");
    // The checks above hold for every thread, but the dice and the disturbances belong to the
    // editor's.
    if (std::this_thread::get_id() != editorThread) return;
    if (!mayDisturbInCall || !dice.OneIn(kCallsBetweenDisturbances)) return;
    // Cleared first, as the disturbance itself can make the plug-in call again. So there is at
    // most one inside each Idle.
    mayDisturbInCall = false;
    Disturb();
}

void RestlessHost::OnGesture(int index, bool begins) {
    if (std::this_thread::get_id() != editorThread) Fail("a gesture comes from another thread");
    // The set is brought up to date before OnCall, because a disturbance there may close the
    // editor, which wants the set empty, or clear it.
    if (begins && !gestures.insert(index).second) Fail("a gesture begins twice");
    if (!begins && !gestures.erase(index)) Fail("a gesture ends that has not begun");
    OnCall();
}

void RestlessHost::StartPlaying() {
    const double rate = dice.OneOf(kRates);
    plugin->Start(rate, kLongestBlock);
    const Dice notes(dice.Below(INT_MAX));
    player = std::jthread([=, this](const std::stop_token& stop) { Play(stop, notes, rate); });
}

void RestlessHost::StopPlaying() {
    // The player is joined first, so that no Process call runs into Stop.
    player = {};
    plugin->Stop();
}

void RestlessHost::Play(const std::stop_token& stop, Dice notes, double rate) {
    using namespace std::chrono_literals;
    constexpr int kBlocksOfAStep = 4;
    isAudioThread = true;
    // A copy, so drawing the noise does not use up the numbers meant for the notes.
    Dice noise = notes;
    std::vector<float> in(kLongestBlock), left(kLongestBlock), right(kLongestBlock);
    for (float& sample : in) sample = noise.Fraction() - 0.5;
    SoundBlock block{0, {{in.data(), in.data()}, {in.data(), in.data()}}, {{left.data(), right.data()}}};

    for (int played = steps.load(std::memory_order_relaxed) * kBlocksOfAStep; !stop.stop_requested();) {
        // Each step allows four more blocks. Started at step 10, played is 40 and waits; step 11
        // raises the limit to 44, and blocks 40 to 43 follow.
        if (played >= steps.load(std::memory_order_relaxed) * kBlocksOfAStep) {
            std::this_thread::sleep_for(10ms);
            continue;
        }
        played++;
        block.midi.clear();
        if (notes.OneIn(4)) block.midi.push_back(MakeMessage(notes));
        if (notes.OneIn(8)) {
            // A third of the values are exactly 0 or 1, the ends that a fraction would hardly hit.
            const double value = notes.OneIn(3) ? notes.Below(2) : notes.Fraction();
            plugin->SetParameter(notes.Below(plugin->GetParameterCount()), value);
        }
        if (notes.OneIn(200)) block.song = {.tempo = 40.0 + notes.Below(200), .playing = !notes.OneIn(3)};
        block.frames = notes.Between(0, kLongestBlock);
        plugin->Process(block);
        // Frames become seconds and then quarter notes: 128 frames at 48000 and tempo 120 add
        // about 0.0053. While the song stands still the factor is 0.
        block.song.quarterNotes += block.song.playing * block.frames / rate * block.song.tempo / 60;
        // Looks at the whole buffer; what lies behind this block's frames is the initial zero or
        // has passed before.
        if (!std::ranges::all_of(left, [](float sample) { return std::isfinite(sample); }))
            Fail("the sound is not a number");
    }
}
