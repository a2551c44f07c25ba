// The menu of a value's choices, and the prompt in which it is typed.
#include "gui/controls/value_control.h"

void RControlValue::Choose(int index) {
    Edit(false, [&](RValue& value) {
        value.SetIndex(index);
        return true;  // choosing the same again counts as well
    });
}

void RControlValue::ShowChoiceMenu() {
    // CONNECT: RMenu and RWindowMenu (buttons does it)
}

void RControlValue::AskValue(bool) {
    // CONNECT: REditTextDialog (buttons does it)
}

void RControlValue::TakeText(const RString& text, const RString& offered, bool second) {
    // The offered text is rounded, and the value may have moved on since.
    if (text == offered) return;
    Edit(second, [&](RValue& value) {
        value.SetFromText(text);
        return true;
    });
}
