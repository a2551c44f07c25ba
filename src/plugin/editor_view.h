#pragma once
#include <memory>
#include <optional>

#include "plugin/host_adapter.h"

class RAudioPlugin;

/// A plug-in's editor as the host interfaces see it. It costs nothing until it is asked for its size or
/// opened, and it ends before its plug-in. The host may close or destroy it inside any call that comes from
/// it.
class REditorView {
public:
    virtual ~REditorView() = default;

    /// Nothing when there can be no editor, as on a machine without a display.
    virtual std::optional<REditorSize> GetSize() = 0;
    /// Nothing before the editor was made.
    virtual std::optional<REditorSize> GetMinimalSize() = 0;
    /// The host has resized its window.
    virtual void SetSize(REditorSize size) = 0;
    /// For hosts that do not resize their own windows when they are asked.
    virtual bool ResizeHostWindows(REditorSize size) = 0;

    /// In a window of the host; an editor that is open elsewhere moves there.
    virtual bool Open(uintptr_t hostWindow) = 0;
    /// Cancels whatever waits for the user, and ends all gestures.
    virtual void Close() = 0;

    /// Lets the open editor work: some dozen times a second, and whenever the descriptor is readable.
    virtual void Tick() = 0;
    /// -1 when there is none.
    virtual int GetDescriptor() const = 0;
    /// A key that the host passes on: a character, or else an `RKey`. Whether the editor has used it.
    virtual bool SendKey(char16_t character, uint32_t key, bool down) = 0;
};

using REditorViewCreator = std::unique_ptr<REditorView> (*)(RAudioPlugin& plugin);
