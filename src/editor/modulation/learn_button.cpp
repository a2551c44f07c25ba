/*
 * Turns clicks into opening an editor, showing the learn menu or ending a recording, depending on
 * whether the targets are learning. That state belongs to the targets, and the button only follows
 * it. The ranges are noted before learning starts and given to SendRanges once it has stopped, so
 * the host can be told what changed.
 */
#include "editor/modulation/learn_button.h"

#include "core/translate.h"
#include "editor/host_updates.h"
#include "editor/setting.h"
#include "effect/modulation/target_container.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"

RLearnButton::RLearnButton(RControl* parent, const RString& name, RParameterToEditContainer& targets,
                           RLearnButtonOwner wanted)
    : RButton(parent, name), targets(targets), rangesBefore(ReadRanges(targets)), user(std::move(wanted)) {
    // The help is read from the field, for the parameter has been moved from.
    SetHelp(RTranslate(user.help));
    OnClick.Connect(this, &RLearnButton::OnOpen);
    OnRightClick.Connect(this, &RLearnButton::ShowLearnMenu);

    RButton& pencil = AddLayout<RLayoutRight>().Add<RButton>("Menu", RStdIcon::Pencil);
    pencil.SetControlType(RControlType::NoBackground);
    pencil.SetHelp(RTranslate(user.pencilHelp));
    pencil.OnClick.Connect(this, &RLearnButton::ShowLearnMenu);
    pencil.OnRightClick.Connect(this, &RLearnButton::ShowLearnMenu);
    flags.documented = pencil.flags.documented = user.documented;

    Follow(
        *this, [&targets] { return targets.IsLearning(); }, [this] { UpdateCaption(); });
}

RLearnButton::~RLearnButton() = default;

void RLearnButton::UpdateCaption() {
    const bool isLearning = targets.IsLearning();
    RContentDataPtr caption = isLearning ? RString("REC") : user.getCaption();
    if (isLearning) caption.Edit().font = RStdFont::Bold;
    // The font is compared as well: an owner's own caption could read "REC", and only the font
    // would then tell the two states apart.
    if (caption.GetText() != GetContent().GetText() || caption->font != GetContent()->font)
        SetContent(caption);
}

bool RLearnButton::StopLearning() {
    if (!targets.IsLearning()) return false;
    targets.StopLearning();
    SendRanges(targets, rangesBefore);
    UpdateCaption();
    return true;
}

void RLearnButton::OnOpen(const ROnClickParams&) {
    // A click that ends learning does nothing else, so the editor stays closed.
    if (!StopLearning()) user.openEditor();
}

void RLearnButton::ShowLearnMenu(const ROnClickParams&) {
    if (StopLearning()) return;
    menu = std::make_unique<RMenu>();
    menu->AddItem(RTranslate("Learn"), RTranslate("Records any parameters including ranges."),
                  RStdIcon::Pencil, Learn);
    menu->AddItem(RTranslate("Clear & Learn"),
                  RTranslate("Clears current parameters and then records parameters."), RStdIcon::Pencil,
                  ClearAndLearn);
    // Optional, and calling an empty function would throw.
    if (user.addMenuItems) user.addMenuItems(*menu);
    menu->OnChoice.Connect(this, &RLearnButton::OnLearnMenuItem);
    menu->ShowModeless(this);
}

void RLearnButton::OnLearnMenuItem(const ROnItemParams<int64_t>& choice) {
    if (choice.item >= kFirstOwnItem) return user.onMenuItem(choice.item);
    user.closeEditor();
    // Read before learning starts, because ClearAndLearn drops the current targets.
    rangesBefore = ReadRanges(targets);
    targets.StartLearning(choice.item == ClearAndLearn);
    UpdateCaption();
}
