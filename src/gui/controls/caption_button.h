#pragma once
#include <optional>

#include "core/event.h"
#include "core/weak_ptr.h"
#include "gui/controls/content_data.h"
#include "values/value.h"

/// What a control wants in its caption bar; the style makes a button for it. After changing a field of a
/// shown one, refresh the control.
class RCaptionButton : public REventTarget, public RWatched {
public:
    RCaptionButton(RString name, RContentDataPtr content)
        : name(std::move(name)), content(std::move(content)) {}
    /// A switch.
    RCaptionButton(RString name, RContentDataPtr content, RValueRef<bool> state)
        : name(std::move(name)), content(std::move(content)), isSwitch(true), state(std::move(state)) {}

    RString name;  ///< key in the stored state, heading in the help
    RContentDataPtr content;
    std::optional<RContentDataPtr> switchedContent;
    RString help;
    RPoint minimalClientSize;

    bool isSwitch = false;
    RValueRef<bool> state = false;
    bool visible = true, enabled = true;
    bool separated = false;  ///< keeps a gap to its right

    /// Raised by a click, after a switch has written its new state.
    REvent<ROnItemParams<RCaptionButton*>> OnClick;
};
