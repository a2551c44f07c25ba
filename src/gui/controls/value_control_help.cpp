// What the value controls say about themselves.
#include "gui/controls/knob.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/controls/value_button.h"

namespace {
// Shared by `DescribeDragging` and the interval tracker, so both explain the keys in the same
// words.
constexpr const char* kEscapeRestores =
    "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.";
constexpr const char* kTrackerDescription =
    "Tracker (also known an slider) is an alternative to common knob control. However the tracker is "
    "typically quite small, easy to use and capable of quite high precision and in most cases provides "
    "immediate text or similar representation of value you are editing.";
constexpr const char* kKnobDescription =
    "Knob is an alternative to trackers, which simulates physical knobs.";
}  // namespace

// The base entry comes first, then the type with the gestures in common, then the lines that
// depend on the control. Those come from `GetManner` and `textEditEnabled` at the time of the
// call, so the text follows the current settings.
void RControlValue::DescribeDragging(RXmlItem& info, const RString& typeName,
                                     const RString& description) const {
    RControl::Describe(info);
    DescribeType(info, typeName, description,
                 {"<control>Click/drag using left mouse button</control> to change the value.",
                  "<control>Right mouse button</control> selects default value.",
                  "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
                  "<control>middle mouse button</control> or using <control>left mouse button while holding "
                  "Ctrl</control> modifies the value more accurately.",
                  "<control>Home key</control> configures minimal possible value, conversely <control>end "
                  "key</control> setups a maximal one."});
    const Manner manner = GetManner();
    // `OnKey` leaves Escape and Backspace alone when the manner has `escapeRestores` off, so the
    // help mentions them under the same condition.
    if (manner.escapeRestores) AddUsage(info, kEscapeRestores);
    // Everything below is about typing the value. A line on another subject has to go above this
    // return, or it vanishes when text editing is off.
    if (!textEditEnabled) return;
    // Shift with a click works for either sort, through `AsksForText`. The double-click is named
    // only where `OnButtonDown` would open the prompt for it.
    if (manner.doubleClickAsks)
        AddUsage(info,
                 "<control>Shift + left mouse button</control> or <control>double-click using left mouse "
                 "button</control> lets you edit the value as text.");
    else
        AddUsage(info, "<control>Shift + left mouse button</control> lets you edit the value as text.");
}

void RTracker::Describe(RXmlItem& info) const {
    // With one value the right button resets and the common text fits. With two it drags the top
    // limit instead, so the interval needs a description of its own.
    if (!GetValue(true)) return DescribeDragging(info, "Tracker", kTrackerDescription);

    RControl::Describe(info);
    DescribeType(info, "Interval tracker", kTrackerDescription);
    AddUsage(info, "<control>Click/drag using left mouse button</control> to change the bottom limit.");
    // The text lines are conditional one by one here, because each stands next to the drag line of
    // its own limit. `OnButtonUp` opens the matching prompt: left for the bottom value, right for
    // the top one.
    if (textEditEnabled)
        AddUsage(info,
                 "<control>Shift + left mouse button</control> lets you edit the bottom value as text.");
    AddUsage(info, "<control>Click/drag using right mouse button</control> to change the top limit.");
    if (textEditEnabled)
        AddUsage(info, "<control>Shift + right mouse button</control> lets you edit the top value as text.");
    // Without Alt these gestures go to the bottom limit. `MeansSecond` sends them to the top one
    // while Alt is held, which the last usage line explains.
    AddUsage(info,
             "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
             "<control>middle mouse button</control> or using <control>left mouse button while holding "
             "Ctrl</control> modifies the bottom limit more accurately.");
    AddUsage(info, kEscapeRestores);
    AddUsage(info,
             "<control>Home key</control> configures minimal possible value, conversely <control>End "
             "key</control> setups maximal one to the bottom limit. Hold <control>Alt key</control> to apply "
             "remarked tasks to the top limit.");
}

void RKnob::Describe(RXmlItem& info) const {
    DescribeDragging(info, "Knob", kKnobDescription);
}

void RRotator::Describe(RXmlItem& info) const {
    DescribeDragging(info, "Knob", kKnobDescription);
}

void RValueButton::Describe(RXmlItem& info) const {
    DescribeDragging(info, "Value button",
                     "Value button is an alternative to the tracker and its main advantage is that it is "
                     "very small. In some cases the button simply serves as a clickable item and a menu is "
                     "shown when clicked. However mouse wheel and other controls still do work.");
}

// None of the dragging help is used here. The gestures listed are those of `HandleChooserInput`
// and the wheel: a click for the menu, and single steps up or down.
void RSwitcher::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(
        info, "Switcher",
        "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
        {"<control>Left mouse button</control> shows a menu with list of all possible values. This function "
         "might be unavailable in certain cases when the number of possible values is too high.",
         "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the "
         "control and <control>mouse-wheel</control> increase or decrease the value."});
}
