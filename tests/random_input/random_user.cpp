/*
 * Plays a person at the editor by putting events into the display of a host. One turn lets the
 * host step, picks a window, has a target chosen in it, plays the gesture there, and reports how
 * the number of windows has changed. Gestures end in Send, which stamps the current window and
 * pointer on each event, so both must be set before it. One dice makes all choices here: an added
 * or reordered draw changes the rest of the run for a given seed.
 */
#include "random_user.h"

#include <cmath>
#include <filesystem>
#include <fstream>

#include "confinement.h"
#include "gui/controls/control_window.h"
#include "gui/window/bitmap_display.h"
#include "gui/window/display_geometry.h"
#include "gui/window/window_system.h"
#include "host/wav_file.h"
#include "restless_host.h"

namespace {

constexpr uint8_t kModifiers[] = {RModifier::Ctrl, RModifier::Shift, RModifier::Alt,
                                  RModifier::Ctrl | RModifier::Shift, RModifier::Keys};
constexpr uint8_t kButtons[] = {RModifier::LeftButton, RModifier::RightButton, RModifier::MiddleButton};
// Enter and Down stand here twice, so each comes in 2 of 22 draws.
constexpr uint32_t kKeys[] = {RKey::Enter,  RKey::Enter,     RKey::Escape, RKey::Tab,  RKey::Space,
                              RKey::Delete, RKey::Backspace, RKey::Insert, RKey::Left, RKey::Right,
                              RKey::Up,     RKey::Down,      RKey::Down,   RKey::Home, RKey::End,
                              RKey::PageUp, RKey::PageDown,  RKey::F1,     RKey::F2,   RKey::Menu,
                              RKey::Add,    RKey::Subtract};
// Values at the edges of number types, such as 2^32, which is one more than 32 bits hold, and
// 1e-320, which a double holds only as a subnormal. Then names that differ only in case, markup,
// format signs, parts of paths, characters of several bytes, and a very long word.
const std::string kTexts[] = {"0",
                              "1",
                              "-1",
                              "0.5",
                              "37",
                              "440 Hz",
                              "-inf",
                              "nan",
                              "1e308",
                              "4294967296",
                              "1e-320",
                              "",
                              " ",
                              "Pad",
                              "Lead",
                              "lead",
                              "<b>a & \"b",
                              "</table>",
                              "{0}%s",
                              "..",
                              "a/b",
                              "Größe €😀",
                              std::string(300, 'W')};

void WriteSound(const std::string& path, int channels, int length) {
    RAudioSampleBuffer sound;
    sound.Resize(channels, length);
    // Only the first channel gets the sine, of about 105 samples a period.
    for (int i = 0; i < length; i++) sound.Channel(0)[i] = std::sin(i * 0.06);
    WriteWavFile(sound, RString::FromFileName(path));
}

}  // namespace

// Three seeds in four leave a window with odds of 1 in 10 a turn. Each fourth one stays longer,
// with 1 in 60, and gets deeper into a window.
RandomUser::RandomUser(const Confinement& confinement, uint64_t seed)
    : dice(seed), patience(seed % 4 ? 10 : 60) {
    // The lines below go by the places in this list, so its order matters. "new" is not created,
    // so that a path to nothing is among them.
    for (const char* name : {"tone.wav", "short.wav", "broken.wav", "broken.rpresets", "Music", "new", ""})
        paths.push_back(confinement.folder + "/" + name);
    WriteSound(paths[0], 2, 20000);
    WriteSound(paths[1], 1, 1);
    std::ofstream(paths[2]) << "RIFF";
    std::ofstream(paths[3]) << "<a";
    std::filesystem::create_directory(paths[4]);
}

// Works on the host that Act has set. Callers take the last window as the one in front.
std::vector<RControl*> RandomUser::GetShownWindows() const {
    std::vector<RControl*> shown;
    for (const RNativeWindow* native : host->GetEditor().GetWindowSystem().GetWindows())
        if (native->IsVisible()) shown.push_back(RControlWindow::ControlOf(&native->GetClient()));
    return shown;
}

void RandomUser::Act(RestlessHost& newHost) {
    constexpr int kButtonPause = 100;
    host = &newHost;
    host->Step();
    // Mostly waits until paused buttons may react again, as the gesture would else be wasted. One
    // time in 20 it goes ahead regardless.
    if (host->GetEditor().GetWindowSystem().AreButtonsPaused() && !dice.OneIn(20)) host->Idle(kButtonPause);

    const std::vector<RControl*> before = GetShownWindows();
    // Needs at least one shown window. One turn in 20 goes to any of them, the others to the front
    // one.
    const RControl* chosen = dice.OneIn(20) ? dice.OneOf(before) : before.back();
    // A quarter of the input still goes to the blocked window, to see that it stands this.
    if (chosen->GetBlockingModal() && !dice.OneIn(4)) chosen = chosen->GetBlockingModal();
    // Every event of this turn goes to this handle, even when the window closes halfway.
    window = chosen->GetNativeWindow()->GetNativeHandle();
    // This and leaving return before a target is chosen, so they add nothing to what is remembered
    // about targets.
    if (dice.OneIn(40)) return PlayTheDesktop();
    if (!chosen->IsAttachedToHost() && dice.OneIn(patience)) return Leave();

    const Aim::Target target = aim.Choose(*chosen, dice);
    if (tells) std::fprintf(stderr, "%s\n", target.name.c_str());
    const RPoint size = target.area.Size(), origin = chosen->GetNativeWindow()->GetBounds().TopLeft();
    // A quarter of the gestures hit the middle, the rest any point. In an area of one pixel,
    // Below(1) gives 0 and so the point itself.
    const RPoint within =
        dice.OneIn(4) ? RPoint{size.x / 2, size.y / 2} : RPoint{dice.Below(size.x), dice.Below(size.y)};
    // The editor is a page and not a window, so NameOfWindow would not report it. The test looks
    // for this name.
    if (aim.HasUsedADSR()) windowsSeen.insert(kADSREditor);
    // Replaces the whole state, held buttons included, so each gesture starts with none pressed.
    host->GetDisplay().pointer.modifiers = dice.OneIn(8) ? dice.OneOf(kModifiers) : 0;
    Perform(target.gesture, origin + target.area.TopLeft() + within);
    host->Idle(dice.OneIn(30) ? 1000 : dice.Below(60));

    const std::vector<RControl*> after = GetShownWindows();
    // Counted after the idle time, so a window that opens with a delay is still put down to this
    // gesture. The difference is signed: below zero means that windows have closed.
    aim.NoteResult(*after.back(), std::ssize(after) - std::ssize(before));
    windowsSeen.insert(Aim::NameOfWindow(*after.back()));
}

void RandomUser::Perform(Gesture gesture, RPoint point) {
    MoveTo(point);
    switch (gesture) {
        case Gesture::Click:
            return Click(dice.OneIn(50) ? RModifier::MiddleButton : RModifier::LeftButton);
        case Gesture::RightClick:
            return Click(RModifier::RightButton);
        case Gesture::DoubleClick: {
            const uint8_t button = dice.OneIn(5) ? dice.OneOf(kButtons) : kButtons[0];
            Click(button);
            // Takes the place of the second press: down, up, double click, up.
            Button(Event::DoubleClick, button);
            return Button(Event::ButtonUp, button);
        }
        case Gesture::Drag:
            return Drag();
        case Gesture::Wheel:
            // The direction is drawn once, so that the turns of one gesture add up.
            for (int turns = dice.Between(1, 4), way = dice.OneIn(2) ? 1 : -1; turns > 0; turns--)
                Send({.kind = Event::Wheel, .wheelDelta = way * RSystemEvent::kWheelNotch});
            return;
        case Gesture::Key:
            // Half the time a click comes first, to move the focus to the target. Otherwise the
            // keys go wherever the focus is.
            if (dice.OneIn(2)) Click(RModifier::LeftButton);
            for (int keys = dice.Between(1, 3); keys > 0; keys--) PressAnyKey();
            return;
        case Gesture::Text:
            Click(RModifier::LeftButton);
            return EnterText();
    }
}

void RandomUser::Leave() {
    if (tells) std::fprintf(stderr, "leave\n");
    const bool isFree = host->GetDisplay().windows.at(window).setup.role == platform::WindowSetup::Free;
    // A free window is asked to close, as by its frame; the others get Escape.
    isFree ? Send({Event::CloseAsked}) : PressKey(RKey::Escape);
    host->Idle();
}

void RandomUser::PlayTheDesktop() {
    enum { TakeFocus, PressOutside, MoveAway, Drop, Resize, PassKey, kKinds };
    const int kind = dice.Below(kKinds);
    if (tells) std::fprintf(stderr, "desktop %d\n", kind);
    const platform::WindowSetup& setup = host->GetDisplay().windows.at(window).setup;
    const bool isFree = setup.role == platform::WindowSetup::Free;
    if (kind == PressOutside) return Send({Event::PressedOutside});
    if (kind == MoveAway) return Send({Event::PointerLeft});
    if (kind == Drop) return Send({.kind = Event::Dropped, .paths = {dice.OneOf(paths)}});
    // These keys go through the host and not through the display's events, either as a character
    // or as a key code.
    if (kind == PassKey)
        return dice.OneIn(2) ? host->PassKey(dice.Between(' ', 'z'), 0) : host->PassKey(0, dice.Below(60));
    // For a window that is not free, Resize falls through and takes the focus away, as TakeFocus
    // does.
    if (kind == Resize && isFree) {
        // A desktop that tiles its windows does not mind their limits.
        return Send({.kind = Event::Placed,
                     .box = {dice.Below(900), dice.Below(500), dice.Between(1, 1000), dice.Between(1, 700)}});
    }
    // The handle is cleared too, so the event names none of the windows. The next turn sets it
    // again.
    window = host->GetDisplay().focus = 0;
    Send({Event::FocusMoved});
}

void RandomUser::Send(Event event) {
    RBitmapDisplay& display = host->GetDisplay();
    event.window = window;
    event.pointer = display.pointer;
    // An earlier event of the same gesture may have closed the window. Its origin can then not be
    // asked for, and the position keeps its default.
    if (display.windows.contains(window))
        event.position =
            ToDisplay(FromDisplay(event.pointer.screen) - FromDisplay(display.GetScreenOrigin(window)));
    display.events.push_back(std::move(event));
    // Several events often come within one tick.
    if (dice.OneIn(3)) host->Idle(dice.Below(10));
}

void RandomUser::MoveTo(RPoint screen) {
    host->GetDisplay().pointer.screen = ToDisplay(screen);
    Send({Event::Motion});
}

void RandomUser::Button(Event::Kind kind, uint8_t button) {
    uint8_t& held = host->GetDisplay().pointer.modifiers;
    // Changed before sending, so a press carries its own button as held and a release does not.
    // Modifier keys share this field and stay as they are.
    held = kind == Event::ButtonUp ? held & ~button : held | button;
    Send({.kind = kind, .button = button});
}

void RandomUser::Click(uint8_t button) {
    Button(Event::ButtonDown, button);
    Button(Event::ButtonUp, button);
}

void RandomUser::Drag() {
    const uint8_t button = dice.OneIn(5) ? dice.OneOf(kButtons) : kButtons[0];
    // One drag in five makes wide steps of up to 400 each way, the rest up to 40.
    const int reach = dice.OneIn(5) ? 400 : 40;
    Button(Event::ButtonDown, button);
    for (int moves = dice.Between(1, 4); moves > 0; moves--) {
        const RPoint step{dice.Between(-reach, reach), dice.Between(-reach, reach)};
        // Starts from where the pointer is now, so the steps add up and may lead out of the
        // window.
        MoveTo(FromDisplay(host->GetDisplay().pointer.screen) + step);
        if (dice.OneIn(2)) host->Step();
        if (dice.OneIn(10)) host->Idle(300);
        if (dice.OneIn(15)) PressAnyKey();
        // A click of another button in the middle of the drag. It clears only its own bit, so the
        // dragging button stays held.
        if (dice.OneIn(15)) Click(button == kButtons[0] ? kButtons[1] : kButtons[0]);
    }
    Button(Event::ButtonUp, button);
}

void RandomUser::PressKey(uint32_t key, uint8_t modifiers, const std::string& text) {
    // Buttons stay held, so that a key can come during a drag. Modifier keys are replaced for the
    // stroke and are all released after it.
    const uint8_t buttons = host->GetDisplay().pointer.modifiers & RModifier::Buttons;
    host->GetDisplay().pointer.modifiers = buttons | modifiers;
    Send({.kind = Event::KeyDown, .key = key, .text = text});
    Send({.kind = Event::KeyUp, .key = key});
    host->GetDisplay().pointer.modifiers = buttons;
}

void RandomUser::PressAnyKey() {
    if (dice.OneIn(5)) {
        const char letter = dice.OneOf(std::string_view("ACVXZ"));
        // With Ctrl a letter yields its control character as text: 'C' gives 'C' - 'A' + 1 = 3.
        return PressKey(letter, RModifier::Ctrl, {char(letter - 'A' + 1)});
    }
    if (dice.OneIn(6)) {
        const char digit = dice.Between('0', '9');
        return PressKey(digit, 0, {digit});
    }
    const uint32_t key = dice.OneOf(kKeys);
    // Keys with codes up to that of Space send the code itself as text, the others none.
    PressKey(key, dice.OneIn(5) ? dice.OneOf(kModifiers) : 0,
             key <= RKey::Space ? std::string{char(key)} : "");
}

void RandomUser::EnterText() {
    const RControl* focused = GetShownWindows().back()->GetFocusedControl();
    const bool wantsPath = focused && (focused->GetName() == "path" || focused->GetName() == "filename");
    // Four times in five all is selected first, so the text replaces the old one instead of adding
    // to it.
    if (!dice.OneIn(5)) PressKey('A', RModifier::Ctrl, "\1");
    // OneIn(1) is always true, so ordinary fields get one of the texts. A field for paths gets one
    // only 1 time in 5, and otherwise a path.
    PressKey(RKey::None, 0, dice.OneIn(wantsPath ? 5 : 1) ? dice.OneOf(kTexts) : dice.OneOf(paths));
    // In a third of the cases the text is left unconfirmed, and the next turn meets a field still
    // being edited.
    if (!dice.OneIn(3)) PressKey(RKey::Enter, 0, "\r");
}
