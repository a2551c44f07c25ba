// The menu of a value's choices, and the prompt in which it is typed.
#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/controls/value_control.h"
#include "gui/dialogs/text_prompt.h"
#include "gui/dialogs/window_menu.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "gui/window/window_system.h"

namespace {
// Both limits must be met before `SuitsColumns` prefers the window of columns to the ordinary
// menu.
constexpr size_t kFewestChoicesForColumns = 20, kSmallestFamily = 5;
constexpr int kFirstChoiceResult = 100;  // above every `RModalValue`

struct Choice {
    RString text;
    RString family;  // the first word, unless that is a number or a sign
};

std::vector<Choice> ListChoices(const RValue& value) {
    std::vector<Choice> choices;
    for (int i = 0; i < value.GetStepCount(); i++) {
        const RString text = value.GetContentForIndex(i);
        const char16_t first = text.IsEmpty() ? 0 : text[0];
        const bool isWord = (first >= u'A' && first <= u'Z') || (first >= u'a' && first <= u'z');
        const int blank = text.Find(u' ');
        // "Saw 2" has the family "Saw" and "Off" is its own family, while "12 dB" and "+3" have
        // none. Only unaccented Latin letters start a word here.
        choices.push_back({text, !isWord ? RString() : blank < 0 ? text : text.Mid(0, blank)});
    }
    return choices;
}

// Only neighbours are compared, so a family that is interrupted by another choice starts anew. An
// empty family is never continued.
bool ContinuesFamily(const std::vector<Choice>& choices, size_t i) {
    return i > 0 && !choices[i].family.IsEmpty() && choices[i].family.EqualsNoCase(choices[i - 1].family);
}

bool SuitsColumns(const std::vector<Choice>& choices) {
    if (choices.size() < kFewestChoicesForColumns) return false;
    for (size_t i = 0, members = 0; i < choices.size(); i++) {
        // Counts the current run: 5 neighbours that share a first word are enough, but two
        // separate runs of 4 are not.
        members = ContinuesFamily(choices, i) ? members + 1 : 1;
        if (members == kSmallestFamily) return true;
    }
    return false;
}

/// Each family gets a column, and the single choices between two families share one.
void FillColumns(RControl& window, const std::vector<Choice>& choices, int current) {
    bool closed = true;  // the column takes only more of its family
    for (size_t i = 0; i < choices.size(); i++) {
        const bool continues = ContinuesFamily(choices, i);
        const bool founds = i + 1 < choices.size() && choices[i].family.EqualsNoCase(choices[i + 1].family);
        // For "Off", "Saw 1", "Saw 2", "Noise", "Click" the columns are Off, then Saw 1 and Saw 2,
        // then Noise and Click. "Saw 2" closes its column, so "Noise" opens one, and "Click" joins
        // it because it founds no family.
        if (!continues && (closed || founds)) window.AddLayout<RLayoutLeft>();
        closed = continues || i == 0;
        const int index = static_cast<int>(i);
        auto& button = window.GetLastLayout()->Add<RButton>(RString::FromInteger(index), choices[i].text);
        button.modalValue = kFirstChoiceResult + index;
        if (index == current) button.SetFocus();
    }
}
}  // namespace

void RControlValue::Choose(int index) {
    Edit(false, [&](RValue& value) {
        value.SetIndex(index);
        return true;  // choosing the same again counts as well
    });
}

// Long lists with families open a modal window, whose result is the choice. Others get a modeless
// menu, which outlives this call and answers through `OnChoiceMenuNotify`. Both end in `Choose`.
void RControlValue::ShowChoiceMenu() {
    if (!choiceMenuEnabled || !HasChoices()) return;
    const std::vector<Choice> choices = ListChoices(*GetValue());
    const int current = GetValue()->GetIndex();  // any other mark would be taken for the present choice

    if (SuitsColumns(choices)) {
        RWindowMenu window(GetName() + "Menu");
        FillColumns(window, choices, current);
        window.DetectMinimalSize();
        window.MoveOnScreen(GetWindowSystem().GetScreenCursorPos());
        // Other events are handled while the window is open, and one of them may destroy this
        // control.
        const RWeakPtr<RControl> self = this;
        const int result = window.ShowModal(this);
        // The weak pointer has to be tested before `Choose` touches a member. Results under 100
        // are no choice and leave the value alone, while 107 means index 7.
        if (self && result >= kFirstChoiceResult) Choose(result - kFirstChoiceResult);
        return;
    }

    auto menu = std::make_unique<RMenu>();
    int index = 0;
    // The item number is the index of the choice, which `OnChoiceMenuNotify` passes straight to
    // `Choose`.
    for (const Choice& choice : choices) menu->AddItem(choice.text, index++);
    menu->SetCurrentItem(current);
    menu->columnCount = std::max(GetValue()->GetMenuColumnCount(), 1);
    menu->OnChoice.Connect(this, &RControlValue::OnChoiceMenuNotify);
    // The member keeps the menu alive after this function returns, and storing it destroys the
    // popup opened before.
    popup = std::move(menu);
    popup->ShowModeless(this);
}

void RControlValue::OnChoiceMenuNotify(const ROnItemParams<int64_t>& params) {
    Choose(static_cast<int>(params.item));
}

void RControlValue::AskValue(bool second) {
    const RValue* value = GetValue(second);
    if (!value) return;
    const RCursorOverrideScope ownCursors;
    // An earlier prompt has to go before `question` is replaced, or its answer could be applied to
    // the wrong end of the interval.
    popup.reset();
    question = {second, value->GetText()};
    auto prompt = std::make_unique<REditTextDialog>(
        this, RTranslate(second ? "Enter new maximum value" : "Enter new value"), question.offered,
        RTextPromptOptions{.filter = &value->GetValueType()});
    prompt->OnText.Connect(this, &RControlValue::OnValueText);
    popup = std::move(prompt);
    popup->ShowModeless(this);
}

void RControlValue::OnValueText(const ROnStringParams& params) {
    // The offered text is rounded, and the value may have moved on since.
    if (params.text == question.offered) return;
    Edit(question.second, [&](RValue& value) {
        value.SetFromText(params.text);
        return true;
    });
}
