/*
 * Keeps the state of a top-level window and opens or closes a desktop window for it as it is shown
 * and hidden. A nonzero `handle` means that the desktop window exists; title, place and shape are
 * kept without one and applied by `Open`. Own moves and the desktop's reports meet in `Adopt`,
 * which tells the client. Painting gathers in `invalid` until `UpdateNow` has the client draw and
 * sends the pixels. Client calls may destroy the window, so methods that go on afterwards first
 * copy `alive` and test the copy.
 */
#include "gui/window/native_window.h"

#include "gui/raster/alpha_mask.h"
#include "gui/raster/bitmap.h"
#include "gui/window/display_geometry.h"
#include "gui/window/window_events.h"
#include "gui/window/window_system.h"

namespace {

constexpr uint8_t kShapeThreshold = 100;

// The limits are widened to take in the size that was asked for, so a width of 150 with a minimum
// of 200 gives a lower limit of 150. An axis that is not resizable gets its size as both limits.
platform::Placement GetPlacement(const RWindowTraits& traits, RPoint position, RPoint size) {
    const RPoint least = Min(traits.minimalSize, size), most = Max(traits.maximalSize, size);
    return {ToDisplay(RRect::FromSize(position, size)),
            {traits.resizableX ? least.x : size.x, traits.resizableY ? least.y : size.y},
            {traits.resizableX ? most.x : size.x, traits.resizableY ? most.y : size.y}};
}

// Does nothing while the window is hidden; `Open` calls it again with the stored shape.
void ApplyShape(platform::Display& display, uintptr_t handle, const std::vector<RRect>& shape) {
    if (!handle || shape.empty()) return;
    std::vector<platform::Box> parts;
    for (const RRect& part : shape) parts.push_back(ToDisplay(part));
    display.SetShape(handle, parts);
}

}  // namespace

RNativeWindow::RNativeWindow(RWindowSystem& system, RWindowClient& client, const RString& title,
                             bool inTaskbar, RPoint position, RPoint size)
    : system(system),
      client(client),
      title(title),
      inTaskbar(inTaskbar),
      position(position),
      size(size),
      picture(std::make_unique<RBitmap>()) {
    // The end of the list is the front, where `Activate` moves a window, so a new one starts
    // behind all others.
    system.windows.insert(system.windows.begin(), this);
}

RNativeWindow::~RNativeWindow() {
    *alive = false;
    // Comes before `Shut`, because releasing a popup's pointer needs the handle. A loop that still
    // runs shares the `ModalLoop` and finds its result there after the window has gone.
    EndModal(kCancelled);
    Shut();
    std::erase(system.windows, this);
    for (RNativeWindow* other : system.windows)
        if (other->parent == this) other->parent = nullptr;
}

void RNativeWindow::Open() {
    using Setup = platform::WindowSetup;
    const RWindowTraits traits = client.GetWindowTraits();
    // The host's window goes before a parent of ours. A parent that is hidden has handle 0, so the
    // window then opens on its own.
    const uintptr_t container = hostWindow ? hostWindow : parent ? parent->handle : 0;
    popup = traits.popup && !container;
    handle = system.display->OpenWindow({
        .role = hostWindow  ? Setup::Embedded
                : container ? Setup::Child
                : popup     ? Setup::Popup
                            : Setup::Free,
        .parent = container,
        .owner = traits.owner ? traits.owner->handle : 0,
        .placement = GetPlacement(traits, hostWindow ? RPoint{} : position, size),
        .title = title.ToUTF8(),
        .inTaskbar = inTaskbar,
    });
    ApplyShape(*system.display, handle, shape);
    // The new desktop window has no pixels yet, so the next `UpdateNow` must send all of them.
    invalid = RRect::FromSize({}, size);
}

void RNativeWindow::Shut() {
    // Takes capture and activity away without calling the client, which makes this fit for the
    // destructor. `Hide` tells the client itself.
    system.events->Forget(*this);
    if (!handle) return;
    // Windows inside this one close first, while their container still exists, and do the same for
    // their own.
    for (RNativeWindow* other : system.windows)
        if (other->parent == this) other->Shut();
    system.display->CloseWindow(std::exchange(handle, 0));
}

void RNativeWindow::AttachToParentWindow(uintptr_t window) {
    const bool shown = IsVisible();
    // The container is chosen in `Open`, so a change of it means closing and opening again.
    Shut();
    hostWindow = window;
    if (shown && window) Open();
}

void RNativeWindow::SetNativeParent(RNativeWindow* newParent) {
    if (std::exchange(parent, newParent) == newParent || !IsVisible()) return;
    Shut();
    Open();
}

void RNativeWindow::SetTitle(const RString& newTitle) {
    title = newTitle;
    if (handle) system.display->SetTitle(handle, title.ToUTF8());
}

void RNativeWindow::SetPosition(RPoint newPosition) {
    Place(newPosition, size);
}

void RNativeWindow::SetSize(RPoint newSize) {
    Place(position, newSize);
}

void RNativeWindow::SetBounds(const RRect& bounds) {
    Place(bounds.TopLeft(), bounds.Size());
}

// Tells the desktop only about a real change. An embedded window stays at the container's corner,
// whatever position is recorded for it.
void RNativeWindow::Place(RPoint newPosition, RPoint newSize) {
    if (handle && (newPosition != position || newSize != size))
        system.display->Place(
            handle, GetPlacement(client.GetWindowTraits(), hostWindow ? RPoint{} : newPosition, newSize));
    Adopt(newPosition, newSize);
}

// Both values are stored before the client hears of either, so its handlers see the final state. A
// report that repeats them calls nothing, which ends the echo of our own moves.
void RNativeWindow::Adopt(RPoint newPosition, RPoint newSize) {
    const auto stillThere = alive;
    const bool moved = std::exchange(position, newPosition) != newPosition;
    const bool resized = std::exchange(size, newSize) != newSize;
    if (resized) invalid = RRect::FromSize({}, size);
    if (moved) client.OnNativeMoved(position);
    if (resized && *stillThere) client.OnNativeResized(size);
}

RRect RNativeWindow::GetBounds() const {
    // Inside a container `position` does not count from the screen's corner, so the desktop is
    // asked.
    const bool inside = handle && (hostWindow || parent);
    return RRect::FromSize(inside ? FromDisplay(system.display->GetScreenOrigin(handle)) : position, size);
}

void RNativeWindow::SetShape(const RAlphaMask& mask) {
    shape = mask.CreateRegion(kShapeThreshold);
    ApplyShape(*system.display, handle, shape);
}

void RNativeWindow::Show() {
    // Clears what an earlier showing left behind, but not under a loop that is still running.
    if (!loop->running) *loop = {};
    if (handle) return;
    Open();
    if (!hostWindow) Activate();
}

void RNativeWindow::Hide() {
    if (!handle) return;
    // Must be read before `Shut`, which clears both.
    const bool wasActive = IsActive(), hadCapture = HasCapture();
    const auto stillThere = alive;
    Shut();
    system.events->PauseButtons();
    if (hadCapture) client.OnCaptureLost();
    if (wasActive && *stillThere) client.DispatchEvent({RSystemEvent::WindowFocus});
}

void RNativeWindow::Activate() {
    const auto stillThere = alive;
    RWindowEvents& events = *system.events;
    // This may call another client's `OnCaptureLost`, which can hide or destroy this window; hence
    // the check that follows.
    events.SetCapture(nullptr);
    if (!*stillThere || !handle) return;
    if (!hostWindow) {
        std::erase(system.windows, this);
        system.windows.push_back(this);
    }
    events.SetActive(this);
    events.UpdateKeyboard(true);
}

bool RNativeWindow::IsActive() const {
    return system.events->GetActive() == this;
}

void RNativeWindow::Maximize() {
    if (std::exchange(maximized, true)) return;
    restored = GetBounds();
    // The work area is looked up at the window's centre: (300, 200) for a window at (100, 50) of
    // 400 by 300.
    SetBounds(system.GetWorkArea(restored.TopLeft() + RPoint{size.x / 2, size.y / 2}));
}

void RNativeWindow::Minimize() {
    if (handle) system.display->SetMinimized(handle, true);
}

void RNativeWindow::Restore() {
    const bool wasMaximized = std::exchange(maximized, false);
    if (IsMinimized())
        system.display->SetMinimized(handle, false);
    else if (wasMaximized && !restored.IsEmpty())
        SetBounds(restored);
}

bool RNativeWindow::IsMinimized() const {
    return handle && system.display->IsMinimized(handle);
}

int RNativeWindow::RunModalLoop() {
    struct Running {
        std::shared_ptr<ModalLoop> loop;  // the window may go meanwhile
        ~Running() { *loop = {}; }
    } running{loop};
    ModalLoop& state = *running.loop;
    state.running = true;
    // The result is read before `running` resets the shared state on the way out.
    return system.WaitUntil([&] { return state.ended; }) ? state.result : kCancelled;
}

void RNativeWindow::EndModal(int result) {
    // A result other than 0 is kept: after 1, the destructor's `kCancelled` changes nothing.
    if (loop->result == 0) loop->result = result;
    loop->ended = true;
    // Handlers run before the loop returns, and while the pointer is held no other program gets a click.
    if (popup && handle) system.display->ReleasePointer();
}

void RNativeWindow::RequestClose() {
    if (loop->running)
        EndModal(0);
    else
        client.CloseWindow();
}

void RNativeWindow::Invalidate(const RRect& area) {
    invalid = invalid.Union(area.Intersection(RRect::FromSize({}, size)));
}

void RNativeWindow::UpdateNow() {
    // `painting` keeps a client that asks for an update while it paints from coming in again.
    if (painting || invalid.IsEmpty() || size.x < 1 || size.y < 1) return;
    const auto stillThere = alive;
    const bool isNew = picture->GetSize() != size;
    // Emptied before painting, so that what the client invalidates meanwhile waits for the next
    // update.
    const RRect area = std::exchange(invalid, {});
    picture->CreateDIB(size.x, size.y);
    picture->SetClipRect(picture->GetRect());
    painting = true;
    Guarded("RNativeWindow::UpdateNow", [&] { client.PaintWindow(*picture, isNew); });
    // Without this check the next line would write into a destroyed window. The client may also
    // just have hidden it, which the handle shows.
    if (!*stillThere) return;
    painting = false;
    if (!handle) return;
    const RRect shown = isNew ? picture->GetRect() : area.Intersection(picture->GetRect());
    system.display->PutPixels(handle, picture->GetRow(0), picture->GetWidth(), ToDisplay(shown));
    system.display->SetAcceptsFiles(handle, client.GetWindowTraits().acceptsFiles);
}

void RNativeWindow::RenderToBitmap(RBitmap& target) {
    Invalidate(RRect::FromSize({}, size));
    UpdateNow();
    target.Assign(*picture);
    for (RColor& pixel : target.GetPixels()) pixel.alpha = 255;
}

void RNativeWindow::SetCapture(bool on) {
    // Asking for the capture while hidden counts as giving it up. That way is silent:
    // `DropCapture` does not call `OnCaptureLost`.
    if (on && handle)
        system.events->SetCapture(this);
    else
        system.events->DropCapture(*this);
}

bool RNativeWindow::HasCapture() const {
    return system.events->GetCapture() == this;
}

RPoint RNativeWindow::GetCursorPos() const {
    return system.GetScreenCursorPos() - GetBounds().TopLeft();
}

bool RNativeWindow::SetCursorPos(RPoint point) {
    const platform::Point screen = ToDisplay(GetBounds().TopLeft() + point);
    if (!system.display->WarpPointer(screen)) return false;
    // Otherwise the place from the last event would count until the next one arrives.
    system.events->SetPointer(platform::PointerState{screen, system.GetMouseKeyState()});
    return true;
}
