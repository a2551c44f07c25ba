#pragma once
#include "gui/controls/content_control.h"

/// Shows a caption and takes no input.
class RStatic : public RControlContent {
public:
    /// With `stretch` it takes its share of the free width.
    RStatic(RControl* parent, const RString& name, RContentDataPtr content = {}, bool stretch = false);
};

/// A text that wraps in all the room it gets.
class RStaticMultiLine : public RStatic {
public:
    RStaticMultiLine(RControl* parent, const RString& name, const RString& text = {},
                     RTextFlags textFlags = RTextFlags::Left);
};

/// Makes a row of a form: inserts a label and then `control`, which is in no layout yet, into the last layout
/// of their parent. A parent without layouts gets a grid of two columns. The label's name is the control's
/// followed by "Label"; it is shown and enabled with the control.
RStatic& AddLabel(RControl& control, RContentDataPtr caption);

/// Makes the control too: `AddLabeled<REdit>(window, "E-mail", "email")`.
template <class T, class... Arguments>
T& AddLabeled(RControl& parent, RContentDataPtr caption, Arguments&&... arguments) {
    T& control = parent.Add<T>(std::forward<Arguments>(arguments)...);
    AddLabel(control, std::move(caption));
    return control;
}
