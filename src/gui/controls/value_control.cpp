#include "gui/controls/value_control.h"

#include <cmath>

#include "gui/layout/xml_loader.h"
#include "gui/raster/drawer.h"

namespace {
constexpr const char* kSecondStateItem = "MaxValue";

/// Within 0 to 1; what is no number counts as 1.
double Limited(double position) {
    return position <= 1 ? std::max(position, 0.0) : 1;
}

bool KeepsState(const RValue* value) {
    return value && !value->IsGuarded();
}
}  // namespace

RControlValue::RControlValue(RControl* parent, const RString& name, RControlType type, RValueHolder value,
                             RValueHolder secondValue)
    : RControlContent(parent, name, type), values{std::move(value), std::move(secondValue)} {
    layoutRatio.y = 0;
    RControlValue::Update();
}

void RControlValue::SetValue(RValueHolder value, RValueHolder secondValue) {
    EndDrag();
    popup.reset();
    values = {std::move(value), std::move(secondValue)};
    Update();
}

void RControlValue::Update() {
    RValue *value = GetValue(), *second = GetValue(true);
    Range range;
    RString text;
    if (value && second) {
        range = {value->GetNormalized(), second->GetNormalized()};
        if (range.low > range.high) {
            value->SetNormalized(range.high);
            second->SetNormalized(range.low);
        }
        range = {Limited(value->GetNormalized()), Limited(second->GetNormalized())};
        text = value->GetText() + " .. " + second->GetText();
    } else if (value) {
        range.high = Limited(value->GetNormalized());
        text = value->GetText();
    }
    if (range == shown && text == GetContent().GetText() && GetContent()->textFlags == kCenteredCaptionText)
        return;
    shown = range;
    SetContent(RContent::CreateText(text, kCenteredCaptionText));
}

void RControlValue::Arrange() {
    RControlContent::Arrange();
    Update();
}

void RControlValue::Announce() {
    Update();
    PostNotify();
}

void RControlValue::Edit(bool second, const std::function<bool(RValue&)>& change) {
    RValue* value = GetValue(second);
    if (value && change(*value)) Announce();
}

void RControlValue::StepValue(int steps, bool second) {
    if (steps != 0) Edit(second, [&](RValue& value) { return value.StepBy(steps); });
}

void RControlValue::IncrementValue(int steps) {
    Edit(false, [&](RValue& value) { return value.Increment(steps, 0); });
}

void RControlValue::SetNormalizedValue(double position, bool second) {
    Edit(second, [&](RValue& value) { return value.SetNormalized(Limited(position)); });
}

void RControlValue::ResetToDefault() {
    Edit(false, [&](RValue& value) {
        const bool changed = value.SetDefault();
        RValue* second = GetValue(true);
        return (second && second->SetDefault()) || changed;
    });
}

bool RControlValue::HasChoices() const {
    const RValue* value = GetValue();
    return value && !GetValue(true) && value->GetStepCount() >= 1;
}

void RControlValue::StepChoice(int direction) {
    if (!HasChoices()) return;
    Edit(false, [&](RValue& value) {
        const int count = value.GetStepCount();
        const int index = (value.GetIndex() + direction) % count;
        return value.SetIndex(index < 0 ? index + count : index);
    });
}

void RControlValue::Load(const RXmlItem& element) {
    RControlContent::Load(element);
    for (const bool second : {false, true}) {
        if (values[second].IsOwned()) values[second] = {};
        if (const RXmlItem* description = element.FindSubItem(second ? "maxvalue" : "value"))
            values[second] = RXmlLoader::CreateValue(*description);
    }
    SetContentWithoutRepaint({});  // a value's text takes the place of any caption
    Update();
}

bool RControlValue::StoreState(RXmlItem& state) const {
    bool stored = RControlContent::StoreState(state);
    for (const bool second : {false, true}) {
        if (!KeepsState(GetValue(second))) continue;
        GetValue(second)->SaveToXml(second ? state.GetOrAddSubItem(kSecondStateItem) : state);
        stored = true;
    }
    return stored;
}

void RControlValue::LoadState(const RXmlItem& state) {
    RControlContent::LoadState(state);
    if (KeepsState(GetValue())) GetValue()->LoadFromXml(state);
    if (KeepsState(GetValue(true))) {
        const RXmlItem* item = state.FindSubItem(kSecondStateItem);
        GetValue(true)->LoadFromXml(item ? *item : RXmlItem());
    }
    Update();
    OnChange.Fire({this});
}

void RControlValue::DrawContent(RDrawer& drawer) {
    if (barOpacity > 0 && GetValue()) {
        RRect bar = GetFrameRect();
        bar.right = bar.left + static_cast<int>(std::floor(shown.high * (bar.right - bar.left) + 0.5));
        drawer.FillRectangle(bar, drawer.GetColor(RStdColor::Shape).Faded(barOpacity));
    }
    RControlContent::DrawContent(drawer);
}
