/*
 * Gives a control a caption bar as a child and keeps it in step with the style. Update creates,
 * sizes, shows or hides the bar, and a link in the control's `styleData` leads back to it.
 * ListSlots works out the buttons from the right edge inwards; GetNeededWidth uses it to measure,
 * PlaceButtons to create and move the real buttons. PlaceButtons also leaves behind `freeWidth`,
 * which DrawCaptionText needs, so it has to run before the text is painted. Clicks are passed on
 * to the owner, the help service or the control's own caption button.
 */
#include "gui/style/caption_bar.h"

#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/help_service.h"
#include "gui/style/style_drawer.h"
#include "gui/style/textured_elements.h"
#include "gui/style/textured_style.h"
#include "platform/keys.h"

namespace {
constexpr int kSeparation = 8;
/// A longer title is cut off rather than widening its window further.
constexpr int kWidestTitle = 400;

/// What the style keeps in a control's `styleData`.
struct BarLink : RObject {
    // The bar belongs to the control as its child, so the link only watches it. Once the bar is
    // gone, Of returns null and Update can make a new one.
    RWeakPtr<RCaptionBar> bar;
};

// The value of GetShowHelp is a set of bits with one for each window button. A control that is not
// a root gets none of them.
bool WindowAllows(const RControl& control, RCaptionButtons button) {
    return control.IsRoot() && (control.GetShowHelp() & button);
}

/// A caption that is more than a text, in the bar's font and without borders.
RContentDataPtr GetStyledCaption(const RControl& control, const RTexturedStyleCaption& caption) {
    // Measuring and painting both fetch the content here, so the width that is reserved belongs to
    // the same font and alignment that are painted.
    RContentDataPtr content = control.GetCaptionContent();
    RContentData& data = content.Edit();
    data.font = caption.font;
    data.alignment = RAlignment::Left;
    data.SetExtent({});
    return content;
}

int MeasureCaption(const RControl& control, const RTexturedStyleCaption& caption, const RDrawer& drawer) {
    if (control.HasCaptionContent()) return GetStyledCaption(control, caption)->GetSize(drawer).x;
    return drawer.GetFont(caption.font).GetTextWidth(control.GetCaption());
}
}  // namespace

struct RCaptionBar::StandardButton {
    using Action = void (RCaptionBar::*)(const ROnClickParams&);

    // FindButton recognises the child by this name, so it has to differ from the other names in
    // the table and from the "Button0", "Button1" of the control's own buttons.
    const char* name;
    RStdIcon icon;
    bool (*isShown)(const RControl& control);
    // An entry with a single handler uses it for both mouse buttons, since the right one defaults
    // to the left.
    Action click, rightClick = click;
};

// The order is that on the screen, read from the right edge: Close stands outermost, and a button
// that is not shown leaves no hole.
const RCaptionBar::StandardButton RCaptionBar::kStandardButtons[] = {
    {"Close", RStdIcon::Close, [](const RControl& control) { return WindowAllows(control, kCaptionClose); },
     &RCaptionBar::OnCloseClick},
    {"Maximize", RStdIcon::Maximize,
     [](const RControl& control) {
         // The window must be able to grow both ways, so a collapsed one, one with a background
         // bitmap or one that is fixed in either direction has no such button.
         return WindowAllows(control, kCaptionMaximize) && !control.IsCollapsed() &&
                !control.backgroundBitmap && control.flags.resizableX && control.flags.resizableY;
     },
     &RCaptionBar::OnMaximizeClick},
    {"Minimize", RStdIcon::Minimize,
     [](const RControl& control) {
         return WindowAllows(control, kCaptionMinimize) && control.IsFreeWindow();
     },
     &RCaptionBar::OnMinimizeClick},
    {"Collapse", RStdIcon::Collapse, [](const RControl& control) { return control.flags.collapsable; },
     &RCaptionBar::OnCollapseClick},
    {"Help", RStdIcon::Help,
     [](const RControl& control) {
         // Unlike the window buttons, this one is not limited to root controls.
         return (control.GetShowHelp() & kCaptionHelp) && !control.flags.useParentHelp;
     },
     &RCaptionBar::OnHelpClick, &RCaptionBar::OnHelpRightClick},
};

/// The place of one button, whether or not the button exists yet.
struct RCaptionBar::Slot {
    const StandardButton* standard = nullptr;
    int objectIndex = 0;  // among the control's caption buttons, unless it is a standard one
    // A hidden slot keeps a width and reach of 0 and takes no room, but it stays in the list so
    // that PlaceButtons can hide a button made earlier.
    bool shown = false;
    int width = 0;
    int reach = 0;  // from its left edge to the bar's right one
};

RCaptionBar::RCaptionBar(RControl* owner) : RContainer(owner, "CaptionPanel"), owner(*owner) {
    flags.overlay = flags.kept = true;
    flags.adaptSize = flags.enableSaveState = flags.documented = false;
    // The switch that turns a panel on stands in its caption.
    flags.ignoresChildrenSetting = flags.enabledInDisabledParent = true;
    OnDoubleClick.Connect(this, &RCaptionBar::OnCaptionDoubleClick);
}

// `styleData` may be empty or hold something other than a link; the cast gives null for both.
RCaptionBar* RCaptionBar::Of(const RControl& control) {
    const auto* link = dynamic_cast<const BarLink*>(control.styleData.get());
    return link ? link->bar.Get() : nullptr;
}

// A bar is made when the style first has a caption for the control. When it no longer has one, the
// bar is hidden and kept for the next time.
void RCaptionBar::Update(RControl& control, const RTexturedStyle& style) {
    const RTexturedStyleCaption* caption = style.GetCaptionRecord(control);
    RCaptionBar* bar = Of(control);
    if (caption && !bar) {
        auto link = std::make_unique<BarLink>();
        link->bar = bar = &control.Add<RCaptionBar>();
        control.styleData = std::move(link);
    }
    if (caption) {
        const RRect rect = caption->GetContentRect(control.GetWidth());
        bar->position = rect.TopLeft();
        // A control narrower than the caption's margins would give a negative size, which becomes
        // 0 here.
        bar->size = Max(rect.Size(), {});
        bar->PlaceButtons(style);
    }
    if (bar) bar->SetVisible(caption != nullptr);
}

void RCaptionBar::Remove(RControl& control) {
    // The bar has to go first, because Of finds it through the link that the next line drops.
    if (RCaptionBar* bar = Of(control)) control.DeleteChild(*bar);
    control.styleData.reset();
}

// Needs no bar, only the control and the style, so the width can be asked for before any button
// exists.
std::vector<RCaptionBar::Slot> RCaptionBar::ListSlots(const RControl& control, const RTexturedStyle& style) {
    const RStyleDrawer drawer(style);
    const int spacing = style.GetMetric(RStdMetric::DefLayoutSpace);
    std::vector<Slot> slots;
    int taken = 0;
    // `taken` is the room used so far from the right. With a content of 12, borders of 4 and a
    // default width of 18, a button is 20 wide and reaches 20. A separated one of the same width
    // behind it, at a spacing of 2, reaches 20 + 2 + 8 + 20 = 50.
    const auto add = [&](Slot slot, int contentWidth, bool separated) {
        if (slot.shown) {
            slot.width = std::max(contentWidth + 2 * style.GetBorders(RControlType::CaptionButton).x,
                                  style.GetDefaultSize(RControlType::CaptionButton).x);
            if (taken > 0) taken += spacing + (separated ? kSeparation : 0);
            slot.reach = taken += slot.width;
        }
        slots.push_back(slot);
    };

    for (const StandardButton& kind : kStandardButtons)
        add({.standard = &kind, .shown = kind.isShown(control)},
            RContentDataPtr(kind.icon)->GetSize(drawer).x, false);
    // Slots grow towards the left, so going backwards puts the control's first button leftmost.
    for (int i = static_cast<int>(control.GetCaptionButtons().size()) - 1; i >= 0; i--) {
        const RCaptionButton& object = *control.GetCaptionButtons()[i];
        // Both contents of a switch are measured, so that turning it on or off does not change its
        // width and push its neighbours.
        const int width =
            std::max({object.content->GetSize(drawer).x, style.ScaleX(object.minimalClientSize.x),
                      object.switchedContent.value_or(object.content)->GetSize(drawer).x});
        add({.objectIndex = i, .shown = object.visible}, width, object.separated);
    }
    return slots;
}

// The control must have a caption record, since the pointer is used unchecked. The largest reach
// covers all buttons: margins of 6, a title of 120 and buttons reaching 50 need 6 + 120 + 8 + 50 +
// 6 = 190.
int RCaptionBar::GetNeededWidth(const RControl& control, const RTexturedStyle& style) {
    const RTexturedStyleCaption& caption = *style.GetCaptionRecord(control);
    int buttons = 0;
    for (const Slot& slot : ListSlots(control, style)) buttons = std::max(buttons, slot.reach);
    const int text =
        std::min(MeasureCaption(control, caption, RStyleDrawer(style)), style.ScaleX(kWidestTitle));
    return caption.contentLeft + text + kSeparation + buttons + caption.contentRight;
}

void RCaptionBar::PlaceButtons(const RTexturedStyle& style) {
    // Buttons whose caption button has ended are deleted before the slots are listed, so that
    // `ownButtons` names only living objects when it is searched below.
    std::erase_if(ownButtons, [&](const OwnButton& own) {
        if (!own.object) DeleteChild(*own.button);
        return !own.object;
    });
    freeWidth = size.x;
    for (const Slot& slot : ListSlots(owner, style)) {
        // A standard button is not created until it is shown for the first time; after that it is
        // merely hidden. The control's own buttons are created even while hidden.
        if (slot.standard && !slot.shown) {
            if (RButton* button = FindButton(*slot.standard)) button->SetVisible(false);
            continue;
        }
        RButton& button = slot.standard
                              ? EnsureButton(*slot.standard)
                              : EnsureButton(*owner.GetCaptionButtons()[slot.objectIndex], slot.objectIndex);
        // In a bar of 200 a reach of 50 puts the left edge at 150. A hidden own button has a reach
        // of 0 and lands at the bar's right end, where it does not lessen `freeWidth`.
        button.position = {size.x - slot.reach, 0};
        button.size = {slot.width, size.y};
        button.SetVisible(slot.shown);
        freeWidth = std::min(freeWidth, button.position.x);
    }
}

RButton& RCaptionBar::MakeButton(const RString& name) {
    RButton& button = Add<RButton>(name);
    button.SetControlType(RControlType::CaptionButton);
    button.flags.overlay = true;
    button.flags.adaptSize = button.flags.tabStop = false;
    return button;
}

RButton* RCaptionBar::FindButton(const StandardButton& kind) const {
    for (RControl& child : GetChildren())
        if (child.GetName() == kind.name) return dynamic_cast<RButton*>(&child);
    return nullptr;
}

// Content and handlers are set on creation only, so repeated calls do not connect a handler twice.
RButton& RCaptionBar::EnsureButton(const StandardButton& kind) {
    if (RButton* button = FindButton(kind)) return *button;
    RButton& button = MakeButton(kind.name);
    button.SetContent(kind.icon);
    button.OnClick.Connect(this, kind.click);
    button.OnRightClick.Connect(this, kind.rightClick);
    if (kind.icon == RStdIcon::Maximize) {
        button.switchable = true;
        // The window itself is the state. The setter is empty because OnMaximizeClick does the
        // toggling; a setter that did it too would undo the click.
        button.SetSwitchedRef({[this] { return owner.IsMaximized(); }, [](bool) {}});
    }
    return button;
}

// Looks for the object and not for a name, because the index in the name shifts when the control's
// list of buttons changes.
RButton* RCaptionBar::FindButton(const RCaptionButton& object) const {
    for (const OwnButton& own : ownButtons)
        if (own.object == &object) return own.button;
    return nullptr;
}

// Handlers and the switch reference are connected once, when the button is made. Everything below
// that is copied from the object at each call, so a later PlaceButtons picks up changed help,
// content or state of being enabled.
RButton& RCaptionBar::EnsureButton(RCaptionButton& object, int index) {
    const RString name = "Button" + RString::FromInteger(index);
    RButton* button = FindButton(object);
    if (!button) {
        button = &MakeButton(name);
        ownButtons.push_back({&object, button});
        button->OnClick.Connect(this, &RCaptionBar::OnOwnButtonClick);
        button->OnRightClick.Connect(this, &RCaptionBar::OnOwnButtonClick);
        // The object may end before its button does.
        const RWeakPtr<RCaptionButton> watched = &object;
        // Both functions ask for the object at the moment of use: once it has ended, or while it
        // is no switch, the button reads as off and writes go nowhere.
        button->SetSwitchedRef({[watched] { return watched && watched->isSwitch && watched->state.get(); },
                                [watched](bool on) {
                                    if (watched && watched->isSwitch) watched->state.set(on);
                                }});
    }
    // An existing button may have moved to another index, so its name is set again.
    button->SetName(name);
    button->SetHelp(object.help);
    button->SetEnabled(object.enabled);
    button->switchable = object.isSwitch;
    button->SetContent(object.content);
    button->SetSwitchedContent(object.switchedContent.value_or(object.content));
    return *button;
}

void RCaptionBar::DrawCaptionText(RDrawer& drawer, const RTexturedStyleCaption& caption, RColor color) const {
    // The text gets the room from the bar's left edge to the leftmost button, which PlaceButtons
    // has left in `freeWidth`.
    RRect rect = RRect::FromSize(position + RPoint{0, caption.textOffset}, {freeWidth, size.y});
    // A large font may reach beyond the bar's borders, but never under its buttons.
    const RClipScope clip(drawer, {rect.left, 0, rect.right, owner.GetHeight() - 1});
    // Centred within the free room, not within the window: a title of 90 in 150 moves by 30. A
    // title that is too wide starts at the left, so that its beginning stays visible.
    if (caption.centerText)
        rect.left += std::max(rect.Width() - MeasureCaption(owner, caption, drawer), 0) / 2;
    if (owner.HasCaptionContent()) {
        RContentDataPtr content = GetStyledCaption(owner, caption);
        content.Edit().explicitTextColor = color;
        content->Paint(drawer, rect);
    } else {
        drawer.AlignedTextOut(drawer.GetFont(caption.font), rect, owner.GetCaption(), kCaptionText, color,
                              caption.textOp);
    }
}

void RCaptionBar::OnCloseClick(const ROnClickParams&) {
    owner.TryClose();
}

void RCaptionBar::OnMaximizeClick(const ROnClickParams&) {
    owner.ToggleMaximize();
}

void RCaptionBar::OnMinimizeClick(const ROnClickParams&) {
    owner.Minimize();
}

void RCaptionBar::OnCollapseClick(const ROnClickParams&) {
    owner.ToggleCollapsed();
}

// The comparison with the whole mask asks for all of the modifier keys together; a single one is
// not enough.
bool RCaptionBar::AreAllModifiersHeld() const {
    return (GetMouseKeyState() & RModifier::Keys) == RModifier::Keys;
}

// A plain click needs a help service and does nothing without one.
void RCaptionBar::OnHelpClick(const ROnClickParams&) {
    if (AreAllModifiersHeld())
        owner.ShowHelp(true, &owner);
    else if (RHelpService* service = RHelpService::Get())
        service->ShowControlHelp(owner, RHelpService::Request::Button);
}

// Without the modifiers a right click has no effect.
void RCaptionBar::OnHelpRightClick(const ROnClickParams&) {
    if (RHelpService* service = RHelpService::Get(); service && AreAllModifiersHeld())
        service->SavePicture(owner);
}

void RCaptionBar::OnOwnButtonClick(const ROnClickParams& click) {
    // The loop is left with the call, so a handler that changes `ownButtons` cannot upset it. A
    // click whose object has ended in the meantime is dropped.
    for (const OwnButton& own : ownButtons)
        if (own.button == click.sender && own.object) return own.object->OnClick.Fire({&owner, own.object});
}

void RCaptionBar::OnCaptionDoubleClick(const ROnClickParams& click) {
    if (FindChildAt({click.x, click.y})) return;  // two quick clicks on a button
    // Collapsing goes first: a collapsable window does not maximise on a double click, even if it
    // could.
    if (owner.flags.collapsable)
        owner.ToggleCollapsed();
    else if (WindowAllows(owner, kCaptionMaximize))
        owner.ToggleMaximize();
}
