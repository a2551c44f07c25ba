#pragma once
#include "core/string.h"

class RControl;

/// What F1 and the "?" buttons show: a control's help, that of its parts, and how it is used.
struct RHelpPage {
    explicit RHelpPage(RControl& asked);

    bool IsEmpty() const { return body.IsEmpty(); }
    /// As styled text.
    RString GetMarkup() const;

    /// The control that was asked, or the one around it to which it leaves its help.
    RControl* described;
    RString body;
};

/// The help of a control's caption buttons and children, each in a paragraph of its own.
RString CollectChildHelp(const RControl& control);
