#pragma once
#include <set>

#include "aim.h"
#include "platform/display.h"

class Confinement;
class RestlessHost;

/// Clicks, drags and types at random. It keeps only numbers of windows and places on the screen, as any event
/// may be the last of a window, of the editor or of the plug-in.
class RandomUser {
public:
    /// Puts some files to open into the folder.
    RandomUser(const Confinement& confinement, uint64_t seed);

    void Act(RestlessHost& newHost);

    /// It has no window of its own, and counts as one once it has been used.
    static constexpr const char* kADSREditor = "RADSREditor";
    std::set<std::string> windowsSeen;
    bool tells = false;  ///< prints what it does

private:
    using Event = platform::DisplayEvent;

    std::vector<RControl*> GetShownWindows() const;
    void Perform(Gesture gesture, RPoint point);
    void Leave();
    void PlayTheDesktop();

    void Send(Event event);
    void MoveTo(RPoint screen);
    void Button(Event::Kind kind, uint8_t button);
    void Click(uint8_t button);
    void Drag();
    void PressKey(uint32_t key, uint8_t modifiers = 0, const std::string& text = {});
    void PressAnyKey();
    void EnterText();

    Dice dice;
    const int patience;  // the steps that it stays in a window, on average
    Aim aim;
    std::vector<std::string> paths;
    RestlessHost* host = nullptr;
    platform::WindowId window = 0;
};
