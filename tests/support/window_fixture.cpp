/*
 * Plays a user's gestures by changing the pointer state of a display in memory, queuing events on
 * it and ticking the window system until they are handled. Clicks, drags and key strokes are built
 * from smaller steps that all end in Send, which stamps each event with the pointer as it is then,
 * so the state has to change before the call. The member hovered remembers which window gets
 * motion, buttons and wheel. Time moves only in Advance; Pump leaves the clock alone.
 */
#include "window_fixture.h"

#include "gui/raster/image_files.h"
#include "gui/window/display_geometry.h"
#include "streams/file_stream.h"

using Event = platform::DisplayEvent;

namespace {
constexpr int kTickPeriod = 10;
constexpr int kDragSteps = 4;

/// What a key of an American keyboard types, as far as tests need it.
RString GetText(uint32_t key, uint8_t modifiers) {
    const bool letter = key >= 'A' && key <= 'Z';
    if (modifiers & RModifier::Alt) return {};
    // Ctrl with a letter types a control character: for S that is 'S' - 'A' + 1 = 19. Alt was
    // tested first, so Ctrl and Alt together type nothing.
    if (modifiers & RModifier::Ctrl) return letter ? RString(char16_t(key - 'A' + 1)) : RString();
    if (letter) return RString(char16_t(modifiers & RModifier::Shift ? key : key - 'A' + 'a'));
    const bool plain = key == RKey::Backspace || key == RKey::Tab || key == RKey::Enter ||
                       key == RKey::Escape || key == RKey::Space || (key >= '0' && key <= '9');
    return plain ? RString(char16_t(key)) : RString();
}

// Lower and upper case share one key, the capital's code. A character without a key here, such as
// a comma, gives 0 and travels as text alone.
uint32_t GetKey(char16_t character) {
    if (character >= 'a' && character <= 'z') return character - 'a' + 'A';
    if (character == '\n') return RKey::Enter;
    const bool same =
        character <= ' ' || (character >= 'A' && character <= 'Z') || (character >= '0' && character <= '9');
    return same ? character : 0;
}
}  // namespace

TempHome::TempHome() {
    // The XDG variables take precedence over HOME where they are set, so they have to go as well.
    // An unset variable is kept as nullopt, apart from an empty one, so that the destructor can
    // unset it again.
    for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME"}) {
        const char* value = getenv(name);
        earlier.emplace_back(name, value ? std::optional<std::string>(value) : std::nullopt);
        unsetenv(name);
    }
    setenv("HOME", Path().c_str(), 1);
}

// Runs before the base class removes the folder, so HOME no longer names it by then.
TempHome::~TempHome() {
    for (const auto& [name, value] : earlier) value ? setenv(name, value->c_str(), 1) : unsetenv(name);
}

WindowFixture::WindowFixture() {
    SetExceptionReportHook([](const RString& text) { ADD_FAILURE() << text.ToUTF8(); });
}

WindowFixture::~WindowFixture() {
    SetExceptionReportHook(nullptr);
}

void WindowFixture::Run(std::function<void()> work) {
    // The closure owns the work, since this call can return while the work still waits in a
    // dialog. Only an RException is turned into a failure here; others pass on to the window
    // system.
    windowSystem.Run([work = std::move(work)] {
        try {
            work();
        } catch (const RException& exception) {
            ADD_FAILURE() << exception.GetMessage().ToUTF8();
        }
    });
    Pump();
}

void WindowFixture::Pump() {
    windowSystem.Tick();
    windowSystem.Tick();  // for what painting has posted
}

// Goes in steps of at most ten, with a tick after each, so timers come due in between: 25 gives
// ticks after 10, 20 and 25. Zero does nothing.
void WindowFixture::Advance(int milliseconds) {
    for (; milliseconds > 0; milliseconds -= kTickPeriod) {
        display.now += std::min(milliseconds, kTickPeriod);
        windowSystem.Tick();
    }
}

RNativeWindow& WindowFixture::TopWindow() {
    const std::vector<RNativeWindow*>& all = windowSystem.GetWindows();
    // Searches from the back of the list, which holds the frontmost window last.
    const auto top = std::find_if(all.rbegin(), all.rend(), std::mem_fn(&RNativeWindow::IsVisible));
    if (top == all.rend()) throw std::runtime_error("no window is shown");
    return **top;
}

int WindowFixture::CountShownWindows() {
    return std::ranges::count_if(windowSystem.GetWindows(), &RNativeWindow::IsVisible);
}

RBitmap WindowFixture::Picture(RNativeWindow& window) {
    Pump();
    RBitmap picture;
    window.RenderToBitmap(picture);
    return picture;
}

void WindowFixture::SavePicture(RNativeWindow& window, const std::string& path) {
    std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
    RStdFileStream file(RString::FromUTF8(path), RStdFileStream::Mode::Create);
    SavePNG(Picture(window), file);
}

void WindowFixture::Hold(uint8_t keys) {
    // Replaces the keys held before but keeps the mouse buttons, so Hold(0) lets go of all keys
    // without ending a drag.
    display.pointer.modifiers = (display.pointer.modifiers & RModifier::Buttons) | keys;
    Pump();
}

void WindowFixture::Send(Event event) {
    event.pointer = display.pointer;
    // A window that the display does not know, such as 0 after MoveOutside, has no origin to
    // subtract, so the position keeps its default.
    if (display.windows.contains(event.window))
        event.position =
            ToDisplay(FromDisplay(event.pointer.screen) - FromDisplay(display.GetScreenOrigin(event.window)));
    display.events.push_back(std::move(event));
    Pump();
}

void WindowFixture::MoveTo(RNativeWindow& window, RPoint point) {
    display.pointer.screen = ToDisplay(window.GetBounds().TopLeft() + point);
    // The old window hears that the pointer left before the new one hears of motion. Moving within
    // one window sends motion only.
    const platform::WindowId left = std::exchange(hovered, window.GetNativeHandle());
    if (left != hovered) Send({Event::PointerLeft, left});
    Send({Event::Motion, hovered});
}

void WindowFixture::MoveBy(RPoint distance) {
    display.pointer.screen = ToDisplay(FromDisplay(display.pointer.screen) + distance);
    Send({Event::Motion, hovered});
}

void WindowFixture::MoveOutside() {
    display.pointer.screen = {-1000, -1000};
    Send({Event::PointerLeft, std::exchange(hovered, 0)});
}

void WindowFixture::ClickOutside() {
    MoveOutside();
    display.focus = 0;
    Send({Event::FocusMoved});
}

void WindowFixture::WaitForButtons() {
    while (windowSystem.AreButtonsPaused()) Advance(kTickPeriod);
}

void WindowFixture::SendButton(Event::Kind kind, uint8_t button) {
    uint8_t& held = display.pointer.modifiers;
    // Changed before sending: a press already carries its own button bit, and a release no longer
    // does.
    held = kind == Event::ButtonUp ? held & ~button : held | button;
    Send({.kind = kind, .window = hovered, .button = button});
}

void WindowFixture::Press(RNativeWindow& window, RPoint point, uint8_t button) {
    WaitForButtons();
    MoveTo(window, point);
    SendButton(Event::ButtonDown, button);
}

void WindowFixture::Release(uint8_t button) {
    SendButton(Event::ButtonUp, button);
}

void WindowFixture::Click(RNativeWindow& window, RPoint point, uint8_t button) {
    Press(window, point, button);
    Release(button);
}

void WindowFixture::DoubleClick(RNativeWindow& window, RPoint point, uint8_t button) {
    Click(window, point, button);
    // The second press arrives as DoubleClick in place of ButtonDown, so the whole order is down,
    // up, double click, up.
    SendButton(Event::DoubleClick, button);
    Release(button);
}

void WindowFixture::Drag(RNativeWindow& window, RPoint from, RPoint to, uint8_t button) {
    Press(window, from, button);
    RPoint left = to - from;
    for (int steps = kDragSteps; steps > 0; steps--) {
        // Dividing what is left by the steps that remain loses nothing to rounding: a distance of
        // 10 goes as 2, 2, 3 and 3.
        const RPoint step{left.x / steps, left.y / steps};
        MoveBy(step);
        left = left - step;
    }
    Release(button);
}

void WindowFixture::Wheel(RNativeWindow& window, RPoint point, int notches) {
    WaitForButtons();
    MoveTo(window, point);
    const int delta = notches > 0 ? RSystemEvent::kWheelNotch : -RSystemEvent::kWheelNotch;
    // One event for each notch, not one with a larger delta. Zero notches only move the pointer.
    for (int i = 0; i < std::abs(notches); i++)
        Send({.kind = Event::Wheel, .window = hovered, .wheelDelta = delta});
}

void WindowFixture::DropFiles(RNativeWindow& window, RPoint point, const std::vector<std::string>& paths) {
    MoveTo(window, point);
    Send({.kind = Event::Dropped, .window = hovered, .paths = paths});
}

void WindowFixture::CloseFromDesktop(RNativeWindow& window) {
    Send({Event::CloseAsked, window.GetNativeHandle()});
}

void WindowFixture::SendKey(uint32_t key, uint8_t modifiers, const RString& text) {
    const RNativeWindow* active = windowSystem.GetForegroundWindow();
    // Taken once, before the key goes down, because a handler may close the window or activate
    // another; the release still names the same one.
    const platform::WindowId window = (active ? *active : TopWindow()).GetNativeHandle();
    const uint8_t earlier = display.pointer.modifiers;
    display.pointer.modifiers |= modifiers;
    Send({.kind = Event::KeyDown, .window = window, .key = key, .text = text.ToUTF8()});
    if (key != RKey::None) Send({.kind = Event::KeyUp, .window = window, .key = key});
    // Restored before the last Pump, so that the window system also ticks with the extra modifiers
    // up again.
    display.pointer.modifiers = earlier;
    Pump();
}

void WindowFixture::PressKey(uint32_t key, uint8_t modifiers) {
    // Held keys count for the text too: after Hold with Shift, the key A types "A" and not "a".
    SendKey(key, modifiers, GetText(key, modifiers | display.pointer.modifiers));
}

void WindowFixture::Type(const RString& text) {
    for (int i = 0, units = 1; i < text.Length(); i += units) {
        const char16_t character = text[i];
        // A high surrogate takes its partner along: D83D DE00 has D83D & FC00 = D800, so both
        // units go out as the text of one key stroke.
        units = (character & 0xFC00) == 0xD800 ? 2 : 1;
        SendKey(GetKey(character), character >= 'A' && character <= 'Z' ? RModifier::Shift : RModifier::None,
                character == '\n' ? "\r" : text.Mid(i, units));
    }
}
