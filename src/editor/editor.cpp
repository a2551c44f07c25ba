/*
 * Builds the window that a host shows and passes news between plug-in, controls and host. While it
 * is open, a timer runs Idle, which takes what the notes have gathered and fires it as events.
 * When the window system has settled, Settle does a pending rebuild first, then refreshes tied
 * controls, then delivers the mail. Requests between these stages are flags that are cleared as
 * they are used. Settle does nothing before OpenIn or after CloseInHost.
 */
#include "editor/editor.h"

#include <cassert>

#include "editor/editor_notes.h"
#include "editor/host_mail.h"
#include "editor/presets/toolkit_presets.h"
#include "editor/shapes/signal_generator_editor.h"
#include "editor/shell/editor_contents.h"
#include "editor/shell/main_editor.h"
#include "gui/controls/control_window.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/window_system.h"
#include "help/help.h"
#include "product/effect.h"

namespace {

/// What a default size leaves free of the screen.
constexpr int kScreenMargin = 31;

// Gives the mail only while code runs on a stack of the window system and the current editor
// belongs to this very plug-in.
RAudioPluginAdapter* FindMail(RAudioPlugin& plugin) {
    REditor* editor = RWindowSystem::IsOnAnyStack() ? REditor::CurrentOrNull() : nullptr;
    return editor && &editor->plugin == &plugin ? &editor->GetMail() : nullptr;
}

RPoint ToPoint(REditorSize size) {
    return {size.width, size.height};
}

}  // namespace

REditor::REditor(RSundrelAudioEffectPlugin& plugin)
    : RWindow(nullptr, plugin.GetNameWithoutBlanks(), plugin.name),
      plugin(plugin),
      notes(std::make_unique<REditorNotes>(plugin.GetParameterCount())),
      mail(std::make_unique<RHostMail>()) {
    // The host places and closes this window, and the plug-in's state says what is in it.
    flags.autoSaveState = flags.closeOnEscape = flags.moveToScreenCenter = false;
    SetShowHelp(kCaptionHelp);
    plugin.findStandIn = FindMail;
    RGraphEditor::RegisterCreator();
    OfferToolkitPresets();
    RSignalGeneratorEditor::RegisterCreator();
    RHelp::Install([](const RControl& control) { return dynamic_cast<const REditor*>(&control) != nullptr; });
    GetWindowSystem().OnSettled.Connect(&settling, [this](auto*, auto&) { Settle(); });
    try {
        // When a constructor throws, the destructor does not run, so whatever was built so far is
        // taken down here, while the members still exist.
        BuildContents();
    } catch (...) {
        DeleteOwnedObjects();  // while they still find their editor
        DeleteChildren();
        throw;
    }
}

REditor::~REditor() {
    Listen(false);
    DeleteOwnedObjects();
    WithoutLayout([this] { DeleteChildren(); });
}

REditor* REditor::CurrentOrNull() {
    if (const RWindowSystem* system = RWindowSystem::CurrentOrNull())
        for (RNativeWindow* window : system->GetWindows())
            if (auto* editor = dynamic_cast<REditor*>(RControlWindow::ControlOf(&window->GetClient())))
                return editor;
    return nullptr;
}

REditor& REditor::Current() {
    REditor* editor = CurrentOrNull();
    if (!editor) throw RException("No editor is available.");
    return *editor;
}

BrivokelAudioEffectPlugin& REditor::GetEffect() const {
    return static_cast<BrivokelAudioEffectPlugin&>(plugin.GetEffect());
}

// --- Contents and size ---

void REditor::BuildContents() {
    mode = static_cast<RValueControlKind>(plugin.GetEditorMode());
    WithoutLayout([this] {
        CreateEditorContents(*this);
        BuildEditorFrame(*this);
    });

    // With a work area of 1920 x 1040 the limit is 1889 x 1009, so a default of 2000 x 800 opens
    // at 1889 x 800. A default width of 0 falls back to editorSize, which is not limited.
    const RPoint most = GetWindowSystem().GetWorkArea().Size() - RPoint{kScreenMargin, kScreenMargin};
    const RPoint wanted = Min(ToPoint(plugin.GetDefaultSize()), most);
    size = Max(wanted.x > 0 ? wanted : ToPoint(plugin.editorSize), {1, 1});
    WithoutLayout([this] { ResetMinimalSize(); });
    PrepareForDisplay();
    GetNativeWindow()->SetSize(size);
}

void REditor::Rebuild() {
    wantsRebuild = false;
    // Closing one window can take others with it, so the loop walks a copy and looks each pointer
    // up in the live list before using it.
    for (RControl* owned : std::vector(GetOwnedWindows()))
        if (std::ranges::count(GetOwnedWindows(), owned)) owned->CloseWindow();
    DisconnectAll();
    WithoutLayout([this] {
        DeleteOwnedObjects();
        DeleteChildren();
    });
    minimalSize = {};
    BuildContents();
    wantsHostResized = true;
}

void REditor::OnWindowResized(RPoint, RPoint) {
    wantsHostResized = true;
}

void REditor::TakeHostSize(RPoint newSize) {
    hostSize = newSize;
    // Resizing may set wantsHostResized, so the flag is cleared afterwards. If the host gives 300
    // x 200 and the minimum is 400 x 250, the editor takes 400 x 250 and the host is not asked for
    // more.
    Resize(Max(newSize, minimalSize));
    wantsHostResized = false;
    Invalidate();
}

// --- Opening and closing ---

void REditor::Listen(bool on) {
    const RLocker editor(plugin.editorLock), processing(plugin.processingLock);
    plugin.editorListener = on ? notes.get() : nullptr;
}

void REditor::OpenIn(uintptr_t hostWindow) {
    if (wantsRebuild) Rebuild();
    Listen(true);
    open = true;
    // Marks everything as changed, so that the Idle below brings the controls up to date before
    // the window is attached and shown.
    notes->Refresh();
    OnEditorOpened.Fire({this});
    Idle();
    AttachNativeWindow(hostWindow);
    Show();
    hostSize = size;
    wantsHostResized = false;
    idleTimer.Start(kIdlePeriod, [this] { Idle(); });
}

void REditor::CloseInHost() {
    // A second call does nothing. With open already false, this editor's own Settle ignores the
    // OnSettled fired below.
    if (!open.exchange(false)) return;
    idleTimer.Stop();
    Listen(false);
    OnEditorClosed.Fire({this});
    GetWindowSystem().OnSettled.Fire({});  // no tick will come to delete the windows that were closed
    AttachNativeWindow(0);
    ReleaseRendering();  // the meters stop being fed with that
}

// --- The tick ---

void REditor::Idle() {
    // The flag is read first so that a usual tick takes no lock. If a block holds the lock, the
    // tick goes on and a later one tries again.
    if (plugin.GetEffect().description.updatePending) {
        // While no block runs, nobody else works out which parameters have a meaning.
        const RTryLocker processing(plugin.processingLock);
        if (processing) plugin.GetEffect().UpdateIfPending();
    }
    const REditorNotes::Taken taken = notes->Take();
    for (const RParameterToEditContainer* targets : taken.targets) OnTargetsReplaced.Fire({this, targets});
    if (taken.everything) OnSettingsReplaced.Fire({this});
    for (Parameter* parameter : taken.parameters) OnParameterChanged.Fire({this, parameter});
    OnShowSettings.Fire({this, taken.everything || !taken.targets.empty()});
    plugin.ProcessUpdate();
    OnIdle.Fire({this});
}

void REditor::Settle() {
    if (!open) return;
    // The host's stack goes on from here, on the same thread and with the same list of held locks.
    assert(!RRankedLock::IsAnyHeld() && "a handler waits with a lock held");
    // A handler that waits may still use its controls, so the rebuild is put off; the flag stays
    // set for a later settling.
    if (wantsRebuild && !GetWindowSystem().IsHandlerWaiting()) Rebuild();
    if (std::exchange(wantsSettingsShown, false)) OnShowSettings.Fire({this, true});
    DeliverMail();
}

void REditor::DeliverMail() {
    RWindowSystem& system = GetWindowSystem();
    RAudioPluginAdapter* host = plugin.adapter;
    if (!host) return mail->Clear();
    const bool isDragging = std::ranges::any_of(system.GetWindows(), &RNativeWindow::HasCapture);
    if (mail->HasAnythingFor(isDragging)) system.CallHost(mail->MakeDelivery(*host, isDragging));

    // If the editor grew from 800 x 600 to 900 x 600, the host is asked for 900 x 600. When it
    // refuses, TakeHostSize goes back to 800 x 600.
    if (!std::exchange(wantsHostResized, false) || size == hostSize) return;
    const RPoint wanted = size;
    if (system.AskHost([=] { return host->ChangeEditorSize({wanted.x, wanted.y}); }))
        hostSize = size;  // which the host may have changed meanwhile
    else if (!system.IsClosing())
        TakeHostSize(hostSize);
}

// The editor is looked up once, so the destructor unlocks the same plug-in's locks, in reverse
// order.
RSettingsLock::RSettingsLock() : editor(REditor::CurrentOrNull()) {
    if (!editor) return;
    editor->plugin.stateLock.Lock();
    editor->plugin.processingLock.Lock();
}

RSettingsLock::~RSettingsLock() {
    if (!editor) return;
    editor->plugin.processingLock.Unlock();
    editor->plugin.stateLock.Unlock();
}
