#pragma once
#include "gui/controls/window.h"

/// Shows a text or a picture that is too large for a message box. The caller runs it with `ShowModal`.
class RViewerWindow : public RWindow {
public:
    RViewerWindow(RControl* parent, const RString& name, const RContentDataPtr& content,
                  const RString& title = {}, bool inTaskbar = false);
};
