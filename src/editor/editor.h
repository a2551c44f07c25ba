#pragma once
#include "effect/plugin_shell.h"
#include "gui/controls/value_control.h"
#include "gui/controls/window.h"
#include "gui/window/timer.h"

class BrivokelAudioEffectPlugin;
class REditorNotes;
class RHostMail;

/// The window that the host shows, and what all windows of one plug-in instance share. It is built at the
/// first opening and kept until the plug-in goes.
///
/// Window code calls the plug-in directly: `plugin.InitProcessing()`, `LoadPreset`, an adapter's
/// `SendAllAutomation()`. What the plug-in has to tell the host then is kept, and delivered at the end of the
/// tick from the host's own stack; values that are sent while a mouse button is held make one gesture. Only
/// never wait for a dialog with a lock held.
///
/// Controls are tied to settings in setting.h, panels are made of rows in setting_rows.h, and further windows
/// are kept in an `ROwnedWindow`.
class REditor final : public RWindow {
public:
    using Parameter = RAudioPlugin::AutomationAdapter;
    static constexpr int kIdlePeriod = 50;  ///< milliseconds

    /// In the current window system, with all its contents.
    explicit REditor(RSundrelAudioEffectPlugin& plugin);
    ~REditor() override;

    /// The editor whose code is running, in whichever of its windows; throws when there is none.
    static REditor& Current();
    static REditor* CurrentOrNull();

    RSundrelAudioEffectPlugin& plugin;
    BrivokelAudioEffectPlugin& GetEffect() const;
    /// The editor mode that the contents were built in.
    RValueControlKind GetMode() const { return mode; }
    /// Builds the contents anew, in the stored mode, as soon as all handlers have returned. Children, caption
    /// buttons and owned objects go, and so do the connections that have the editor itself as their target.
    void RebuildContents() { wantsRebuild = true; }
    /// Has all tied controls show their settings at the end of this tick, also those whose numbers are the
    /// same.
    void ShowSettingsSoon() { wantsSettingsShown = true; }

    // --- Raised on the editor's stack, and only while it is open ---

    /// For meters and whatever else has to be looked at.
    REvent<ROnNotifyParams> OnIdle;
    /// The host, a modulator, a note or the effect has moved a parameter of the adapter. Tied controls need
    /// not listen. Of the user's own edits only those of parameter records come here.
    REvent<ROnItemParams<Parameter*>> OnParameterChanged;
    /// Anything may be different: a state, preset or snapshot was loaded, or the editor was closed for a
    /// while.
    REvent<ROnNotifyParams> OnSettingsReplaced;
    /// The list of a modulator or a multiparameter was changed or replaced. It comes before the event above.
    REvent<ROnItemParams<const RParameterToEditContainer*>> OnTargetsReplaced;
    /// Closing comes when all waits have ended and the other windows are closed. Nothing can wait in it.
    REvent<ROnNotifyParams> OnEditorOpened, OnEditorClosed;
    /// For `Follow`: with every idle, and with true after edits and the two replacements.
    REvent<ROnItemParams<bool>> OnShowSettings;

    // --- For the view, on the editor's stack ---

    void OpenIn(uintptr_t hostWindow);
    /// After the window system's `EndWaits`.
    void CloseInHost();
    bool IsOpen() const { return open; }
    /// The host has resized its window, and is not told of it.
    void TakeHostSize(RPoint newSize);
    RHostMail& GetMail() const { return *mail; }

    void OnWindowResized(RPoint oldSize, RPoint newSize) override;

private:
    void BuildContents();
    void Rebuild();
    void Listen(bool on);
    void Idle();
    void Settle();
    void DeliverMail();

    RValueControlKind mode = RValueControlKind::Tracker;
    std::unique_ptr<REditorNotes> notes;
    std::unique_ptr<RHostMail> mail;
    RTimer idleTimer;
    REventTarget settling;
    RPoint hostSize;  // the last one that the host agreed to
    std::atomic<bool> open = false;
    bool wantsRebuild = false, wantsSettingsShown = false, wantsHostResized = false;
};

/// Keeps a block and a saving host away while the current editor reads or changes settings. Without an editor
/// it does nothing. Whatever prepares processing, such as `InitProcessing`, is called after it.
class RSettingsLock {
public:
    RSettingsLock();
    RSettingsLock(const RSettingsLock&) = delete;
    ~RSettingsLock();

private:
    REditor* const editor;
};
