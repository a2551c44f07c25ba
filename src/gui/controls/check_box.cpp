/*
 * Implements a check box whose state is a number behind a value reference, read through `GetCheck`
 * whenever it is needed. `SetCheck` writes it directly for a box on its own, and in a group calls
 * `Select`, which writes to each member in turn. `Write` is the step they share, and it redraws
 * only on a change. Of these only `Toggle` posts a notification. The group holds its boxes weakly,
 * so an ended box leaves an empty place behind.
 */
#include "gui/controls/check_box.h"

#include "core/string_format.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"
#include "xml/xml_attributes.h"

namespace {
constexpr int kStateCount = 3;

// A number out of range takes the nearest state: 7 becomes 2, and -1 becomes 0.
RCheckState StateOf(int number) {
    return static_cast<RCheckState>(std::clamp(number, 0, kStateCount - 1));
}
}  // namespace

RCheckBox::RCheckBox(RControl* parent, const RString& name, RContentDataPtr content, RValueRef<int> state)
    : RControlContent(parent, name, RControlType::CheckBox, std::move(content)),
      state(std::move(state)),
      defaultState(GetCheck()) {
    // `this->` is needed because the parameter has been moved from. A start value of 5 reads as
    // state 2, and 2 is written back.
    if (!this->state.IsGuarded()) Write(defaultState);
    flags.hoverRedraw = true;
    layoutRatio.y = 0;
}

RCheckState RCheckBox::GetCheck() const {
    return StateOf(state.get());
}

void RCheckBox::Write(RCheckState check) {
    if (state.get() == static_cast<int>(check)) return;
    state.set(static_cast<int>(check));
    Invalidate();
}

// In a group, a selected box that is told to go off stays on: the states differ, so `Select`
// writes On to it again.
void RCheckBox::SetCheck(RCheckState check) {
    if (!group)
        Write(check);
    else if (check != GetCheck())
        group->Select(*this);
}

void RCheckBox::SetCheckRef(RValueRef<int> reference) {
    if (reference.IsPlain()) return SetCheck(StateOf(reference.get()));
    state = std::move(reference);
    Invalidate();
    if (group) group->Select(*this);
}

void RCheckBox::Toggle() {
    if (threeState)
        SetCheck(StateOf((static_cast<int>(GetCheck()) + 1) % kStateCount));
    else
        SetChecked(GetCheck() == RCheckState::Off);
    // Goes out even when a group has kept the selected box on.
    PostNotify();
}

void RCheckBox::Load(const RXmlItem& element) {
    RControlContent::Load(element);
    ReadAttribute(element, "threestate", threeState);
    if (int number; ReadAttribute(element, "default", number)) defaultState = StateOf(number);
    if (int number; ReadAttribute(element, "check", number)) SetCheck(StateOf(number));
}

bool RCheckBox::StoreState(RXmlItem& item) const {
    const bool stored = RControlContent::StoreState(item);
    if (state.IsGuarded()) return stored;
    item.SetAttribute("check", static_cast<int>(GetCheck()));
    return true;
}

void RCheckBox::LoadState(const RXmlItem& item) {
    RControlContent::LoadState(item);
    // `Write` passes by the group, so each member takes back its own number without switching the
    // others.
    if (!state.IsGuarded()) Write(StateOf(AttributeOr(item, "check", static_cast<int>(defaultState))));
}

int RCheckBox::GetBoxWidth() const {
    return GetStyle().GetMetric(RStdMetric::CheckBoxIconSize);
}

RPoint RCheckBox::GetContentSize() const {
    return RControlContent::GetContentSize() + RPoint{GetBoxWidth(), 0};
}

void RCheckBox::AdjustClientRects(RRect& frame, RRect& content) {
    frame.left += GetBoxWidth();
    content.left += GetBoxWidth();
}

bool RCheckBox::OnSystemEvent(const RSystemEvent& event) {
    if (event.kind == RSystemEvent::LeftButtonDown) {
        if (HitTest(event.Position())) Toggle();
        return true;
    }
    if (event.code != RKey::Enter) return RControlContent::OnSystemEvent(event);
    if (event.kind == RSystemEvent::KeyDown) Toggle();
    return true;
}

void RCheckBoxGroup::Add(RCheckBox& box) {
    // Asked before the box joins, or it could find itself and be switched off.
    if (GetSelected()) box.Write(RCheckState::Off);
    members.push_back(&box);
    box.group = this;
}

int RCheckBoxGroup::GetSelectedIndex() const {
    // Empty places are skipped but counted, so the indices of later boxes don't shift when one
    // ends.
    for (size_t i = 0; i < members.size(); i++)
        if (members[i] && members[i]->GetCheck() != RCheckState::Off) return static_cast<int>(i);
    return -1;
}

RCheckBox* RCheckBoxGroup::GetSelected() const {
    const int index = GetSelectedIndex();
    return index < 0 ? nullptr : members[index].Get();
}

void RCheckBoxGroup::Select(const RCheckBox& box) {
    // `SetCheck` would come back here and select the very box that is to go off.
    for (RCheckBox* member : members)
        if (member) member->Write(member == &box ? RCheckState::On : RCheckState::Off);
}

RCheckBoxWithInfo::RCheckBoxWithInfo(RControl* parent, const RString& name, const RString& title,
                                     const RString& info, RValueRef<int> state)
    : RCheckBox(parent, name,
                RContentDataPtr::CreateWithSTML(RStringFormat("<b>{0}</b><p>{1}") << title << info),
                std::move(state)) {
    EditContent().alignment = RAlignment::Left;
}
