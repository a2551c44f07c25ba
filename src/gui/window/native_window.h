#pragma once
#include <memory>

#include "core/string.h"
#include "gui/window/window_client.h"

class RAlphaMask;
class RWindowSystem;

/// The desktop's side of one top-level control: its place on the screen and its picture. It has no frame; the
/// toolkit draws its own. It ends before its window system.
class RNativeWindow {
public:
    /// Hidden at first.
    RNativeWindow(RWindowSystem& system, RWindowClient& client, const RString& title, bool inTaskbar,
                  RPoint position, RPoint size);
    RNativeWindow(const RNativeWindow&) = delete;
    RNativeWindow& operator=(const RNativeWindow&) = delete;
    /// Calls its client no more, and ends its modal loop.
    ~RNativeWindow();

    RWindowSystem& GetSystem() const { return system; }
    RWindowClient& GetClient() const { return client; }

    /// Puts it into the corner of a window of the host; 0 takes it out again and hides it.
    void AttachToParentWindow(uintptr_t hostWindow);
    bool IsEmbedded() const { return hostWindow != 0; }
    /// Makes it a part of another of our windows, in which its position then counts; null frees it.
    void SetNativeParent(RNativeWindow* parent);
    /// The desktop's number for it, 0 while it is hidden.
    uintptr_t GetNativeHandle() const { return handle; }

    void SetTitle(const RString& title);
    const RString& GetTitle() const { return title; }
    void SetPosition(RPoint position);
    void SetSize(RPoint size);
    void SetBounds(const RRect& bounds);
    /// On the screen, also when it is embedded.
    RRect GetBounds() const;
    RPoint GetSize() const { return size; }
    /// Cuts out the pixels that the mask covers with less than 100.
    void SetShape(const RAlphaMask& mask);

    /// Also activates it, unless it is embedded.
    void Show();
    /// For the next 100 ms all windows ignore the buttons, so that the rest of a double click hits nothing.
    void Hide();
    bool IsVisible() const { return handle != 0; }
    /// Ends the capture, brings the window to the front and gives it the focus; `WindowFocus` events are sent
    /// before it returns.
    void Activate();
    bool IsActive() const;
    void Maximize();
    void Minimize();
    void Restore();
    bool IsMaximized() const { return maximized; }
    bool IsMinimized() const;

    /// Waits until `EndModal` and gives its result: 0 when the desktop closed the window, `kCancelled` when
    /// the editor goes or the window was destroyed.
    int RunModalLoop();
    static constexpr int kCancelled = 2;
    /// The first result stands. One that is given between `Show` and the loop counts too.
    void EndModal(int result);

    /// Has the area painted and shown at the end of this tick.
    void Invalidate(const RRect& area);
    void UpdateNow();
    /// What was painted last.
    RBitmap& GetPicture() { return *picture; }
    /// Brings the picture up to date and copies it, opaque.
    void RenderToBitmap(RBitmap& target);

    /// While it is on, all mouse events come to this window.
    void SetCapture(bool on);
    bool HasCapture() const;
    /// The pointer, in this window's coordinates.
    RPoint GetCursorPos() const;
    /// Moves the pointer; all later events count from there, also those that were already on their way.
    /// False when the desktop does not allow it.
    bool SetCursorPos(RPoint position);

private:
    friend class RWindowSystem;
    friend class RWindowEvents;
    struct ModalLoop {
        bool running = false, ended = false;
        int result = 0;
    };

    void Open();
    void Shut();
    void Place(RPoint newPosition, RPoint newSize);
    void Adopt(RPoint newPosition, RPoint newSize);
    void RequestClose();

    RWindowSystem& system;
    RWindowClient& client;
    RString title;
    bool inTaskbar;
    RPoint position, size;
    uintptr_t handle = 0, hostWindow = 0;
    RNativeWindow* parent = nullptr;
    bool popup = false, maximized = false, painting = false;
    RRect restored, invalid;
    std::vector<RRect> shape;
    std::unique_ptr<RBitmap> picture;
    std::shared_ptr<ModalLoop> loop = std::make_shared<ModalLoop>();
    std::shared_ptr<bool> alive =
        std::make_shared<bool>(true);  // for callers that its client may destroy it under
};
