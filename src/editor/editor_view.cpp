/*
 * Takes calls from the host and runs them on the editor's own stack through RWindowSystem::Run.
 * The window system and the editor are made at the first request for a size or an opening, and
 * they stay through Close until the view goes or a lost window system is replaced. Answers come
 * back through Ask, which has a fallback for a call that gives none. Before the editor is closed
 * or deleted, EndWaits must let waiting handlers finish.
 */
#include "editor/editor_view.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/editor_settings.h"
#include "editor/host_mail.h"
#include "gui/style/shared_style.h"
#include "gui/window/display_geometry.h"
#include "gui/window/window_system.h"

namespace {

/// All editors share the style, so the user's choice is read only while there is no other.
bool LoadStyle() {
    try {
        if (RControl::GetAllWindows().empty()) LoadStyleConfiguration();
        return true;
    } catch (const RException&) {
    }
    RShowErrorMessage(
        RTranslate("Could not load required resources. The software hasn't been installed correctly. Please "
                   "reinstall the software and contact our support if it won't help."));
    return false;
}

/// Hosts tell the character of a key without Shift; these are the signs of an American keyboard.
char16_t Shifted(char16_t character) {
    // A letter moves to its capital, and a digit picks its sign by position: '2' gives '@'.
    if (character >= u'a' && character <= u'z') return character - u'a' + u'A';
    return character >= u'0' && character <= u'9' ? u")!@#$%^&*("[character - u'0'] : character;
}

// Both 'q' and 'Q' give the key 'Q'. A sign such as '.' gives none, and DispatchKey then sends no
// key event.
uint32_t KeyOf(char16_t character) {
    if (character >= u'a' && character <= u'z') return Shifted(character);
    const bool isItself =
        (character >= u'A' && character <= u'Z') || (character >= u'0' && character <= u'9');
    return isItself ? character : uint32_t{RKey::None};
}

bool DispatchKey(REditor& editor, char16_t character, uint32_t key, bool down) {
    RControl* blocking = editor.GetBlockingModal();
    // Held weakly because the character event may close the window; it is checked again before the
    // key event.
    const RWeakPtr<RControl> window = blocking ? blocking : &editor;
    const RPoint pointer = window->GetMousePosition();
    const uint8_t modifiers = window->GetMouseKeyState();
    bool used = false;
    if (character) {
        if (modifiers & RModifier::Shift) character = Shifted(character);
        used = down && window->DispatchEvent(
                           {RSystemEvent::Character, pointer.x, pointer.y, modifiers, 0, character});
        key = KeyOf(character);
    }
    if (!window || key == RKey::None) return used;
    const RSystemEvent::Kind kind = down ? RSystemEvent::KeyDown : RSystemEvent::KeyUp;
    // The call stands before the "or", so the key event is sent even if the character was used.
    return window->DispatchEvent({kind, pointer.x, pointer.y, modifiers, key}) || used;
}

/// Leads the host's calls onto the editor's stack. What the host is told from there may end this object, so
/// nothing of it is touched after a tick or a delivery.
class RDesktopView final : public REditorView {
public:
    explicit RDesktopView(RSundrelAudioEffectPlugin& plugin) : plugin(plugin) {}
    ~RDesktopView() override { DestroyEditor(); }

    std::optional<REditorSize> GetSize() override {
        return CreateEditor() ? Read(&RControl::size) : std::nullopt;
    }
    std::optional<REditorSize> GetMinimalSize() override { return Read(&RControl::minimalSize); }
    void SetSize(REditorSize size) override {
        if (editor) system->Run([=, this] { editor->TakeHostSize({size.width, size.height}); });
    }
    bool ResizeHostWindows(REditorSize size) override {
        return Ask(false, [=, this] {
            const uintptr_t window = editor->GetNativeWindow()->GetNativeHandle();
            if (window) system->GetDisplay().ResizeHostWindows(window, {size.width, size.height});
            return window != 0;
        });
    }

    bool Open(uintptr_t hostWindow) override {
        Hide();
        if (!hostWindow || !CreateEditor()) return false;
        // This is also false when opening fails or waits, and then Hide takes back what was opened
        // halfway.
        const bool isShown = Ask(false, [=, this] {
            editor->OpenIn(hostWindow);
            editor->UpdateWindow();
            return editor->IsWindowVisible();
        });
        if (!isShown) Hide();
        return isShown;
    }
    void Close() override {
        Hide();
        // The delivery runs directly on the host's stack, not through Run. Passing false for
        // dragging ends gestures that are still open. It comes last because the host may delete
        // this view in it.
        if (editor && plugin.adapter) editor->GetMail().MakeDelivery(*plugin.adapter, false)();
    }

    void Tick() override {
        if (editor && editor->IsOpen()) system->Tick();
    }
    int GetDescriptor() const override { return system && !system->IsLost() ? system->GetDescriptor() : -1; }
    bool SendKey(char16_t character, uint32_t key, bool down) override {
        // A key that has opened a dialog has been used.
        return editor && editor->IsOpen() &&
               Ask(true, [=, this] { return DispatchKey(*editor, character, key, down); });
    }

private:
    /// Gives `otherwise` without an editor, and when the question fails or waits.
    template <class Answer, class Question>
    Answer Ask(Answer otherwise, Question question) {
        // A question that waits can go on after Ask has returned, so the function given to Run
        // holds its own copy of it and shares the place for its answer.
        const auto answer = std::make_shared<Answer>(otherwise);
        if (editor) system->Run([=] { *answer = question(); });
        return *answer;
    }
    std::optional<REditorSize> Read(RPoint RControl::*field) {
        return Ask(std::optional<REditorSize>(), [=, this] {
            const RPoint size = *editor.*field;
            return REditorSize{size.x, size.y};
        });
    }

    bool CreateEditor() {
        // A closed editor whose window system was lost is replaced; an open one is kept.
        if (editor && !editor->IsOpen() && system->IsLost()) DestroyEditor();
        if (editor) return true;
        system = RWindowSystem::Open();
        if (!system) return false;
        system->Run([this] {
            Guarded("REditorView::CreateEditor", [this] {
                LoadTabletMode();
                if (LoadStyle()) editor = std::make_unique<REditor>(plugin);
            });
        });
        // After a failure the window system goes too, so the next call starts from nothing.
        if (!editor) DestroyEditor();
        return editor != nullptr;
    }
    void Hide() {
        if (!editor) return;
        system->EndWaits();
        system->Run([this] { editor->CloseInHost(); });
    }
    void DestroyEditor() {
        if (!system) return;
        Hide();
        // Needed when there is no editor, because Hide then returns before it ends the waits.
        system->EndWaits();
        system->Run([this] { Guarded("REditorView::DestroyEditor", [this] { editor.reset(); }); });
        system.reset();
    }

    RSundrelAudioEffectPlugin& plugin;
    std::unique_ptr<RWindowSystem> system;
    std::unique_ptr<REditor> editor;
};

}  // namespace

// Throws std::bad_cast for a plug-in of another type.
std::unique_ptr<REditorView> CreateEditorView(RAudioPlugin& plugin) {
    return std::make_unique<RDesktopView>(dynamic_cast<RSundrelAudioEffectPlugin&>(plugin));
}
