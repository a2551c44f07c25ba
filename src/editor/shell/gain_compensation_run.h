#pragma once
#include "gui/dialogs/progress_window.h"
#include "gui/window/window_system.h"

class REditor;

/// Is shown while the gain compensation listens, once or several times.
class RGainProgress {
public:
    RGainProgress(RControl& owner, int times, bool showCancel);

    /// Waits for four seconds. Throws when it is cancelled, or the owner or the editor is closed.
    void Listen();

private:
    const RCursorOverrideScope busy{static_cast<int>(RStdCursor::Wait)};
    RProgressWindow window;
};

/// The "Set" button: makes the output gain what the gain compensation finds. Where that is switched off, it
/// listens for four seconds first, which waits.
void OnSetAGC(REditor& editor);
