/*
 * Turns mouse and Enter key into clicks, and keeps the on or off state of buttons that have one.
 * Events go to Hold and LetGo, which track the two inputs separately and call OnPress and
 * OnRelease; a release on the enabled button ends in Click. The state lies behind a reference to a
 * bool or, in a radio group, to an int that the whole group shares, so turning one button on turns
 * the others off without telling them.
 */
#include "gui/controls/button.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "gui/raster/drawer.h"
#include "gui/window/system_event.h"
#include "values/identifiers.h"
#include "xml/xml_attributes.h"

namespace {
struct StdButton {
    const char* caption;
    RStdIcon icon;
    RModalValue result;
};
// The constructor uses RStdButtonKind as the index, so the order must follow that enumeration.
constexpr StdButton kStdButtons[] = {
    {"Ok", RStdIcon::Ok, kModalOk},
    {"Cancel", RStdIcon::Cancel, kModalCancel},
    {"Close", RStdIcon::Cancel, kModalCancel},
    {"Yes", RStdIcon::Ok, kModalYes},
    {"No", RStdIcon::Cancel, kModalNo},
    {"Process", RStdIcon::Process, kModalNone},
};

constexpr uint8_t kPressedTint = 230, kHoveredTint = 30, kIdleTint = 10;
}  // namespace

/// What the radio buttons of one variable share.
struct RButton::Radio {
    RValueRef<int> variable;
    // Weak, because buttons don't leave the group when they are destroyed; SetSwitched skips the
    // empty entries.
    std::vector<RWeakPtr<RButton>> members;
};

RButton::RButton(RControl* parent, const RString& name, RContentDataPtr content)
    : RControlContent(parent, name, RControlType::Button) {
    flags.hoverRedraw = flags.postsOwnClick = true;
    SetContentWithoutRepaint(std::move(content));
}

RButton::RButton(RControl* parent, const RString& name, RStdButtonKind kind) : RButton(parent, name) {
    const StdButton& button = kStdButtons[static_cast<int>(kind)];
    SetContentWithoutRepaint(RContentDataPtr::CreateWithText(RTranslate(button.caption), button.icon));
    modalValue = button.result;
}

RButton::RButton(RControl* parent, const RString& name, RContentDataPtr content, RValueRef<bool> switched)
    : RButton(parent, name, std::move(content)) {
    this->switched = std::move(switched);
    switchable = true;
}

void RButton::OnContentChanged(RContentDataPtr& stored) {
    stored.Edit().alignment = RAlignment::Center;
}

bool RButton::Click(RPoint point) {
    if (switchable) {
        // Comes before OnClick, so that listeners find the new state. A radio button that has to
        // stay on is notified about all the same.
        SetSwitched(!IsSwitched());
        PostNotify();
    }
    const bool heard = OnClick.Post({this, point.x, point.y});
    // Last, so that the listeners have run before the dialog ends.
    if (modalValue != kModalNone) GetRoot().EndModal(modalValue);
    return heard;
}

void RButton::SetDefault() {
    SetFont(RStdFont::Bold);
    isDefault = true;
    // Lets Enter reach this button through OnUnhandledEvent while another control has the
    // keyboard.
    AddUnhandledEventReceiver();
}

bool RButton::IsSwitched() const {
    // With the values 0, 1 and 2 in a group, a variable of 1 means that the second button is on.
    return radio ? radio->variable.get() == switchedValue : switched.get();
}

void RButton::SetSwitched(bool on) {
    if (!radio) {
        if (on == switched.get()) return;
        switched.set(on);
        Invalidate();
        return;
    }
    const bool wasOn = IsSwitched();
    // Clicking the chosen button keeps the choice, unless the button may be switched off.
    if (wasOn && !unswitchable) return;
    // With a switched value of 2 and an unswitched value of 0, turning on writes 2 and turning off
    // writes 0.
    radio->variable.set(wasOn ? unswitchedValue : switchedValue);
    // The button that was on before has changed its look too.
    for (RButton* member : radio->members)
        if (member) member->Invalidate();
}

void RButton::SetSwitchedRef(RValueRef<bool> reference) {
    switched.TakeOver(std::move(reference));
    Invalidate();
}

void RButton::SetSwitchedContent(RContentDataPtr newContent) {
    // `emplace` returns the stored content, so the alignment is set on what will be drawn.
    OnContentChanged(switchedContent.emplace(std::move(newContent)));
    Invalidate();
}

void RButton::SetRadioRef(RValueRef<int> variable, int value) {
    EnterRadio(std::make_shared<Radio>(Radio{std::move(variable), {}}), value);
}

void RButton::JoinRadio(const RButton& fellow, int value) {
    // A fellow that is in no group leaves this button as it is.
    if (fellow.radio) EnterRadio(fellow.radio, value);
}

void RButton::EnterRadio(std::shared_ptr<Radio> group, int value) {
    radio = std::move(group);
    // The button that founds a group enters here as well, since SetRadioRef starts with an empty
    // list.
    radio->members.push_back(this);
    switchable = true;
    SetSwitchedValue(value);
}

void RButton::SetSwitchedValue(int value) {
    switchedValue = value;
    Invalidate();
}

void RButton::SetUnswitchedValue(int value) {
    unswitchedValue = value;
    Invalidate();
}

void RButton::Load(const RXmlItem& element) {
    RControlContent::Load(element);
    ReadAttribute(element, "switchable", switchable);
    ReadAttribute(element, "unswitchable", unswitchable);
    if (bool on; ReadAttribute(element, "switched", on)) SetSwitched(on);
    ReadAttribute(element, "switchedvalue", switchedValue);
    ReadAttribute(element, "unswitchedvalue", unswitchedValue);
    if (const RString* result = element.FindAttribute("modalvalue"))
        modalValue = kModalValues.Find(*result, kModalNone);
    if (bool background; ReadAttribute(element, "showbackground", background))
        SetControlType(background ? RControlType::Button : RControlType::NoBackground);
    Invalidate();
}

bool RButton::KeepsState() const {
    // A state behind a guarded reference is left out, and so is a plain button that has none.
    return radio ? !radio->variable.IsGuarded() : switchable && !switched.IsGuarded();
}

bool RButton::StoreState(RXmlItem& state) const {
    const bool stored = RControlContent::StoreState(state);
    if (!KeepsState()) return stored;
    state.SetAttribute("switched", IsSwitched());
    return true;
}

void RButton::LoadState(const RXmlItem& state) {
    RControlContent::LoadState(state);
    bool on = false;
    if (!KeepsState() || !ReadAttribute(state, "switched", on)) return;
    // Of a group only the button that was on speaks.
    if (!radio || (on && !IsSwitched())) SetSwitched(on);
}

RContentDataPtr RButton::GetDisplayContent() const {
    return switchedContent && IsSwitched() ? *switchedContent : GetContent();
}

uint8_t RButton::GetDrawState() const {
    // The base's clicked bit is replaced, so that IsPressed alone decides it.
    return (RControlContent::GetDrawState() & ~kDrawClicked) | (IsPressed() ? kDrawClicked : 0);
}

void RButton::DrawBackground(RDrawer& drawer) {
    // Cleared first, because the early returns below would otherwise leave the value of the last
    // drawing.
    flags.paintedOverSelection = false;
    if (GetControlType() != RControlType::NoBackground) return RControlContent::DrawBackground(drawer);
    if (overlay == Overlay::Never) return;

    const uint8_t state = GetDrawState();
    flags.paintedOverSelection = state & kDrawClicked;
    // Pressed goes before hovered, and hovered before the idle tint, which is drawn only if the
    // overlay is always shown.
    RColor color = drawer.GetColor(highlightColor);
    if (flags.paintedOverSelection)
        color = color.Inverted().Faded(kPressedTint);  // the style now inverts colours for the caption
    else if (state & kDrawHighlighted)
        color = color.Faded(kHoveredTint);
    else if (overlay == Overlay::Always)
        color = color.Faded(kIdleTint);
    else
        return;
    drawer.FillRectangle(GetOwnRect(), color.Faded(drawer.GetOpacity()));
}

void RButton::Hold(bool& holder, RPoint point) {
    // Must be read before `holder` is set, which is one of the two. Further key-down events while
    // Enter is held, or the mouse joining in, cause no second OnPress.
    const bool first = !heldByMouse && !heldByKey;
    holder = true;
    Invalidate();
    if (first) OnPress(point);
}

void RButton::LetGo(bool& holder, RPoint point, bool onButton) {
    // The Enter that closed a menu comes up on whatever lies behind it.
    if (!std::exchange(holder, false)) return;
    Invalidate();
    // OnRelease is called even for a disabled button or a release elsewhere, but then with false,
    // so that the press ends without a click.
    OnRelease(point, onButton && IsEnabled());
}

void RButton::OnRelease(RPoint point, bool onButton) {
    if (onButton) Click(point);
}

bool RButton::OnKeyEvent(const RSystemEvent& event) {
    if (event.code != RKey::Enter) return false;
    if (event.kind == RSystemEvent::KeyDown) {
        AddUnhandledEventReceiver();  // to hear when the window loses the keyboard
        Hold(heldByKey, event.Position());
    } else {
        // A key has no place to slip off from, so its release counts as on the button.
        LetGo(heldByKey, event.Position(), true);
    }
    return true;
}

bool RButton::OnSystemEvent(const RSystemEvent& event) {
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            Hold(heldByMouse, event.Position());
            return true;
        case RSystemEvent::LeftButtonUp:
            LetGo(heldByMouse, event.Position(), HitTest(event.Position()));
            return true;
        case RSystemEvent::FocusOut:
            // Losing the keyboard ends the press without a click, as the key's release may go
            // elsewhere.
            LetGo(heldByKey, {}, false);
            break;
        case RSystemEvent::Hidden:
            // A hidden button drops both holds, the key here and the mouse in the next case.
            LetGo(heldByKey, {}, false);
            [[fallthrough]];
        case RSystemEvent::MouseLeave:
            LetGo(heldByMouse, {}, false);
            break;  // also when the mouse is taken away
        default:
            break;
    }
    return OnKeyEvent(event) || RControlContent::OnSystemEvent(event);
}

bool RButton::OnUnhandledEvent(const RSystemEvent& event) {
    // Stands before the test for the default button, because OnKeyEvent registers other buttons
    // for this too.
    if (event.kind == RSystemEvent::WindowFocus && !event.focusGained) LetGo(heldByKey, {}, false);
    // A held key is let through even if the button was disabled or hidden meanwhile; otherwise its
    // release would be missed and the button would stay pressed.
    return isDefault && (heldByKey || (IsEnabled() && IsShown())) && OnKeyEvent(event);
}

RRepeaterButton::RRepeaterButton(RControl* parent, const RString& name, RContentDataPtr content)
    : RButton(parent, name, std::move(content)) {}

void RRepeaterButton::OnPress(RPoint point) {
    // Each press starts slowly again, whatever speed the last one reached.
    interval = initialInterval;
    SetTimer(interval);
    Click(point);
}

void RRepeaterButton::OnTimer() {
    // A button that gets disabled while repeating stops without another click.
    if (!IsEnabled()) return KillTimer();
    // Each step takes a tenth off: 100 becomes 90, then 81, until minimalInterval is reached.
    interval = std::max(interval * 9 / 10, minimalInterval);
    SetTimer(interval);
    Click(GetMousePosition());
}

RButtonWithInfo::RButtonWithInfo(RControl* parent, const RString& name, const RString& title,
                                 const RString& info, std::optional<RStdIcon> icon)
    : RButton(parent, name) {
    // Stays empty without an icon. Its table cell remains, so title and info start at the same
    // place either way.
    RString picture;
    if (icon)
        picture = RStringFormat("<img icon={0} align=center valign=center>")
                  << kStdIcons.NameOf(static_cast<int>(*icon));
    SetContentWithoutRepaint(RContentDataPtr::CreateWithSTML(
        RStringFormat(
            "<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>"
            "{0}</td><td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>")
        << picture << title << info));
    // Applies to the content just set, so it must follow that call; buttons otherwise centre
    // theirs.
    EditContent().alignment = RAlignment::Left;
}
