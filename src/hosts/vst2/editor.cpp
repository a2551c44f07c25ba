// The adapter's part in showing the editor.
#include <algorithm>

#include "hosts/editor_keys.h"
#include "hosts/vst2/adapter.h"

using vst2::HostOperation;
using vst2::Operation;

intptr_t RAudioPluginVSTAdapter::DispatchToEditor(Operation operation, int index, intptr_t value,
                                                  void* pointer) {
    const std::shared_ptr<RAudioPluginVSTAdapter> keep = self;
    const auto sendKey = [&] {
        return HandleEditorKey(*view, index, static_cast<int>(value), operation == Operation::EditKeyDown);
    };
    switch (operation) {
        case Operation::EditGetRectangle:
            return Guarded("RAudioPluginVSTAdapter::REditor::getRect", false, [&] {
                return pointer && GetEditorRectangle(static_cast<vst2::EditorRectangle**>(pointer));
            });
        case Operation::EditOpen:
            return Guarded("RAudioPluginVSTAdapter::REditor::open", false, [&] {
                IdleEditorOnMainLoop();
                return view->Open(reinterpret_cast<uintptr_t>(pointer));
            });
        case Operation::EditClose:
            ownIdle.Stop();
            moves.SetEditorThread(true);
            Guarded("RAudioPluginVSTAdapter::REditor::close", [&] { view->Close(); });
            moves.SetEditorThread(false);
            return 0;
        case Operation::EditIdle:
            ownIdle.Stop();
            Guarded("RAudioPluginVSTAdapter::REditor::idle", [&] { IdleEditor(); });
            return 0;
        case Operation::EditKeyDown:
            return Guarded("RAudioPluginVSTAdapter::REditor::onKeyDown", false, sendKey);
        case Operation::EditKeyUp:
            return Guarded("RAudioPluginVSTAdapter::REditor::onKeyUp", false, sendKey);
        default:
            return 0;
    }
}

bool RAudioPluginVSTAdapter::GetEditorRectangle(vst2::EditorRectangle** rectangle) {
    const std::optional<REditorSize> size = view->GetSize();
    const auto limit = [](int length) { return static_cast<int16_t>(std::min<int>(length, INT16_MAX)); };
    if (size) editorRectangle = {0, 0, limit(size->height), limit(size->width)};
    *rectangle = &editorRectangle;  // some hosts read it whatever the answer is
    return size.has_value();
}

void RAudioPluginVSTAdapter::IdleEditor() {
    moves.SetEditorThread(true);
    for (const auto& [index, value] : moves.TakeStranded())
        if (view) Automate(index, value);
    if (view) view->Tick();
}

/// Some hosts never idle an editor, as elsewhere each brings its own events. Those with Qt or GTK run GLib's
/// loop.
void RAudioPluginVSTAdapter::IdleEditorOnMainLoop() {
    constexpr int kPeriod = 30;
    ownIdle.Start(kPeriod, [this] {
        const std::shared_ptr<RAudioPluginVSTAdapter> keep = self;
        Guarded("RAudioPluginVSTAdapter::REditor::idle", [&] { IdleEditor(); });
    });
}

void RAudioPluginVSTAdapter::BeginEdit(int index) {
    late.Drop(index);  // the user's value is newer
    // Ardour 7 crashes at a touch from its editors' thread unless that thread has asked for the time, which
    // fetches its tempo map. The answer's record is the audio thread's too, so ask for what that one wants.
    CallHost(HostOperation::GetTime, 0, kTimeForBlocks);
    CallHost(HostOperation::BeginEdit, index);
}

void RAudioPluginVSTAdapter::EndEdit(int index) {
    CallHost(HostOperation::EndEdit, index);
}

bool RAudioPluginVSTAdapter::ChangeEditorSize(REditorSize size) {
    if (!view) return false;
    return CallHost(HostOperation::SizeWindow, size.width, size.height) ||
           (view && view->ResizeHostWindows(size));
}
