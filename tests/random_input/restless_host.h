#pragma once
#include <atomic>
#include <set>
#include <thread>

#include "core/weak_ptr.h"
#include "dice.h"
#include "host/hosted_plugin.h"

class RBitmapDisplay;
class RControl;

enum class Interface { Vst2, Vst3 };

/// One place for the plug-in in a host that never leaves it alone: it plays notes and automation on a thread
/// of its own, and at any moment loads a state, closes the editor or replaces the instance, also from inside
/// the plug-in's calls. It fails when it is called in a way that would harm a real one.
class RestlessHost {
public:
    RestlessHost(Interface interface, uint64_t seed);
    ~RestlessHost() { Remove(); }

    /// Lets the time pass and the editor work. Afterwards it is open, but may be another one.
    void Idle(int milliseconds = 0);
    /// Has the next notes played, and now and then disturbs the editor.
    void Step();
    void PassKey(char16_t character, int keyCode);

    RControl& GetEditor() const { return *editor; }
    RBitmapDisplay& GetDisplay() const;

private:
    std::string ComposeSong();
    void Insert();
    void Remove();
    void Open();
    void Close();
    void StartPlaying();
    void StopPlaying();
    void Play(const std::stop_token& stop, Dice notes, double rate);
    void KeepSong(const std::stop_token& stop, Dice chores, const std::string& state);
    void Disturb();
    void OnCall();
    void OnGesture(int index, bool begins);

    const Interface interface;
    Dice dice;
    std::unique_ptr<HostedPlugin> plugin;
    RWeakPtr<RControl> editor;
    bool isOpen = false;
    std::vector<std::string> states;
    std::set<int> gestures;

    const std::thread::id editorThread = std::this_thread::get_id();
    bool mayDisturbInCall = false;
    std::atomic<int> steps = 0;
    std::jthread player, keeper;
};
