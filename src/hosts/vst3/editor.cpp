// The objects through which a host shows the editor.
#include <algorithm>
#include <cstring>

#include "hosts/editor_keys.h"
#include "hosts/vst3/adapter.h"

using namespace vst3;

namespace {
constexpr int kTickPeriod = 25;  // milliseconds; input does not wait for it
constexpr char kAnyOperation[] = "RAudioPluginVST3Adapter::REditor::REditor";

Result ToResult(bool done) {
    return done ? kOk : kFalse;
}
}  // namespace

/// Hosts make these at will, and let go of them and of the adapter in any order: each keeps the adapter
/// alive.
class RAudioPluginVST3Adapter::REditor final : public PlugView {
public:
    explicit REditor(RAudioPluginVST3Adapter& adapter) : adapter(adapter), view(*adapter.view) {
        adapter.addRef();
    }

    Result queryInterface(const Id* id, void** out) override { return Offer<PlugView>(this, id, out); }
    uint32_t addRef() override { return ++references; }
    uint32_t release() override {
        // The last reference still counts while the editor closes, which calls the host.
        if (references == 1) removed();
        const uint32_t left = --references;
        if (left == 0) delete this;
        return left;
    }

    Result isPlatformTypeSupported(const char* type) override {
        return ToResult(type && !std::strcmp(type, kX11Window));
    }
    Result attached(void* parent, const char*) override {
        return Guarded("RAudioPluginVST3Adapter::REditor::attached", kFalse, [&] {
            if (adapter.attachedEditor) adapter.attachedEditor->removed();
            if (!view.Open(reinterpret_cast<uintptr_t>(parent))) return kFalse;
            adapter.attachedEditor = this;
            StartTicks();
            return kOk;
        });
    }
    Result removed() override {
        if (!IsAttached()) return kOk;
        const Use use(*this);
        return Guarded("RAudioPluginVST3Adapter::REditor::removed", kFalse, [&] {
            adapter.attachedEditor = nullptr;
            StopTicks();
            view.Close();
            // The host may be closing it from within an edit that the tick has begun.
            for (int index = 0; index < std::ssize(adapter.openEdits); index++) adapter.EndEdit(index);
            adapter.moves.SetEditorThread(false);
            adapter.waitingOutputs.DropAll();
            return kOk;
        });
    }
    Result setFrame(PlugFrame* newFrame) override {
        StopTicks();
        frame = newFrame;
        if (IsAttached()) StartTicks();
        return kOk;
    }

    Result onWheel(float) override { return kFalse; }
    Result onFocus(uint8_t) override { return kFalse; }
    Result onKeyDown(char16_t character, int16_t keyCode, int16_t) override {
        return Guarded("RAudioPluginVST3Adapter::REditor::onKeyDown", kFalse,
                       [&] { return ToResult(HandleEditorKey(view, character, keyCode, true)); });
    }
    Result onKeyUp(char16_t character, int16_t keyCode, int16_t) override {
        return Guarded("RAudioPluginVST3Adapter::REditor::onKeyUp", kFalse,
                       [&] { return ToResult(HandleEditorKey(view, character, keyCode, false)); });
    }

    Result getSize(ViewRectangle* rectangle) override {
        return Guarded(kAnyOperation, kFalse, [&] {
            const std::optional<REditorSize> size = view.GetSize();
            if (size) *rectangle = {0, 0, size->width, size->height};
            return ToResult(size.has_value());
        });
    }
    Result onSize(ViewRectangle* size) override {
        return Guarded(kAnyOperation, kFalse, [&] {
            view.SetSize({size->right - size->left, size->bottom - size->top});
            return kOk;
        });
    }
    /// The editor has a handle of its own. There are hosts that never let a resizable window get smaller than
    /// it opened.
    Result canResize() override { return kFalse; }
    Result checkSizeConstraint(ViewRectangle* size) override {
        return Guarded(kAnyOperation, kFalse, [&] {
            const std::optional<REditorSize> least = view.GetMinimalSize();
            if (!least) return kFalse;
            size->right = std::max(size->right, size->left + least->width);
            size->bottom = std::max(size->bottom, size->top + least->height);
            return kOk;
        });
    }

    bool AskForSize(REditorSize size) {
        if (!frame) return false;
        if (std::exchange(isResizing, true)) return true;
        ViewRectangle rectangle{0, 0, size.width, size.height};
        frame->resizeView(this,
                          &rectangle);  // hosts answer what they like, and tell the size that they chose
        isResizing = false;
        return true;
    }

private:
    /// The host may let go of everything inside a call from the editor.
    struct Use {
        explicit Use(PlugView& view) : view(view) { view.addRef(); }
        Use(const Use&) = delete;
        ~Use() { view.release(); }
        PlugView& view;
    };

    /// An object of its own: a run loop that holds on to it must not keep a forgotten editor open.
    class Ticks final : public EventHandler, public TimerHandler {
    public:
        explicit Ticks(REditor& editor) : editor(&editor) {}

        Result queryInterface(const Id* id, void** out) override {
            return *id == TimerHandler::kId ? Offer<TimerHandler>(this, id, out)
                                            : Offer<EventHandler>(this, id, out);
        }
        uint32_t addRef() override { return ++references; }
        uint32_t release() override {
            const uint32_t left = --references;
            if (left == 0) delete this;
            return left;
        }
        void onFDIsSet(int) override {
            if (editor) editor->Tick(false);
        }
        void onTimer() override {
            if (editor) editor->Tick(true);
        }

        REditor* editor;

    private:
        std::atomic<uint32_t> references = 1;
    };

    ~REditor() { adapter.release(); }

    template <class Interface>
    static Result Offer(Interface* object, const Id* id, void** out) {
        const bool known = *id == Unknown::kId || *id == Interface::kId;
        *out = known ? object : nullptr;
        if (known) object->addRef();
        return known ? kOk : kNoInterface;
    }
    bool IsAttached() const { return adapter.attachedEditor == this; }

    void StartTicks() {
        if (!frame || frame->queryInterface(&RunLoop::kId, reinterpret_cast<void**>(&loop)) != kOk || !loop)
            return;
        ticks = new Ticks(*this);
        loop->registerTimer(ticks, kTickPeriod);
        descriptor = view.GetDescriptor();
        if (descriptor >= 0) loop->registerEventHandler(ticks, descriptor);
    }
    void StopTicks() {
        if (!ticks) return;
        ticks->editor = nullptr;
        StopWatching();
        loop->unregisterTimer(ticks);
        std::exchange(ticks, nullptr)->release();
        loop->release();
    }
    void StopWatching() {
        if (std::exchange(descriptor, -1) >= 0) loop->unregisterEventHandler(ticks);
    }

    void Tick(bool isTimer) {
        const Use use(*this);
        Guarded(kAnyOperation, [&] {
            adapter.moves.SetEditorThread(true);
            adapter.TellLatency();
            if (isTimer)
                for (const auto& moves : {adapter.moves.TakeStranded(), adapter.waitingOutputs.Take()})
                    for (const auto& [index, value] : moves) adapter.PerformWholeEdit(index, value);
            view.Tick();
            // A connection that is lost stays readable for ever.
            if (isTimer && ticks && view.GetDescriptor() < 0) StopWatching();
        });
    }

    RAudioPluginVST3Adapter& adapter;
    REditorView& view;
    std::atomic<uint32_t> references = 1;
    PlugFrame* frame = nullptr;  // the host's, without a reference of ours
    RunLoop* loop = nullptr;     // with one, while there are ticks
    Ticks* ticks = nullptr;
    int descriptor = -1;  // that the loop watches
    bool isResizing = false;
};

PlugView* RAudioPluginVST3Adapter::createView(const char* name) {
    if (!view || !name || std::strcmp(name, kEditorView) != 0) return nullptr;
    return Guarded<PlugView*>(kAnyOperation, nullptr, [&] { return new REditor(*this); });
}

bool RAudioPluginVST3Adapter::ChangeEditorSize(REditorSize size) {
    return Guarded("RAudioPluginVST3Adapter::ChangeEditorSize", false,
                   [&] { return attachedEditor && attachedEditor->AskForSize(size); });
}
