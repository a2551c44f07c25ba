#pragma once
#include "gui/controls/control.h"

/// What `ROwnedWindow` is for every kind of window.
class ROwnedWindowBase : public REventTarget {
public:
    /// Deletes at once. So whatever has one goes only when no handler waits: with the editor's contents, or
    /// as an owned window itself.
    ~ROwnedWindowBase() override;

    /// Cancels the window and its dialogs.
    void Close();

protected:
    void Hold(std::unique_ptr<RControl> newWindow);

    std::unique_ptr<RControl> window;

private:
    void OnClose(const ROnNotifyParams& params);
    void Retire();
    void OnSettled(const ROnNotifyParams&);

    std::vector<std::unique_ptr<RControl>> retired;
    bool isConnected = false;
};

/// The place of a window that stays open beside its maker, and edits the plug-in's settings.
///
///     advanced.Create(this, generator).ShowModeless();
///     if (advanced) advanced->Update();
///
/// The place is empty again as soon as the window is closed: by the user, by `Close`, by the next `Create` or
/// with the editor. The window itself is deleted only when all waiting handlers have returned, so they may go
/// on using it. Its state file gives it its place and size, but nothing that is in it.
template <class Window>
class ROwnedWindow final : public ROwnedWindowBase {
public:
    /// The caller shows it.
    template <class... Arguments>
    Window& Create(Arguments&&... arguments) {
        Close();
        Hold(std::make_unique<Window>(std::forward<Arguments>(arguments)...));
        return *Get();
    }

    Window* Get() const { return static_cast<Window*>(window.get()); }
    Window* operator->() const { return Get(); }
    explicit operator bool() const { return window != nullptr; }
};
