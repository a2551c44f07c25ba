/*
 * Turns clicks on screen keys into system events for an edit field. Each key is an RKeyButton
 * whose code reaches OnCharacterKey or OnSpecialKey, which build an event and hand it straight to
 * target. The constructor adds blocks of keys according to what the filter wants, and AddKeyRow
 * disables single keys that the filter refuses. RKeyboardWindow adds an edit field of its own as
 * target, fills it from the caller's field and copies it back on closing.
 */
#include "gui/dialogs/keyboard.h"

#include "core/translate.h"
#include "gui/controls/built_in_mask.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/panel.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/window/system_event.h"

namespace {
constexpr int kBlockGap = 8, kLoneNumbersWidth = 150;
constexpr int kLettersShare = 10, kNumbersShare = 3;
constexpr uint8_t kPunctuationKinds = RCharFilter::Digits | RCharFilter::Separators | RCharFilter::Others;

/// Stands for a character, or for an `RKey`.
class RKeyButton : public RButton {
public:
    RKeyButton(RControl* parent, const RString& name, RContentDataPtr caption, char16_t code)
        : RButton(parent, name, std::move(caption)), code(code) {
        flags.tabStop = false;
    }

    static char16_t CodeOf(const ROnClickParams& click) {
        // The cast is unchecked, so OnCharacterKey and OnSpecialKey may be connected to an
        // RKeyButton only. Which of the two is connected also decides whether the code is read as
        // a character or as an RKey.
        return static_cast<RKeyButton*>(click.sender)->code;
    }

private:
    char16_t code;
};

RSystemEvent KeyboardEvent(RSystemEvent::Kind kind, const RControl& source) {
    const RPoint pointer = source.GetMousePosition();
    return {kind, pointer.x, pointer.y, source.GetMouseKeyState()};
}
}  // namespace

// The filter is held by reference and read while the keys are built, here and in AddKeyRow; the
// keys do not follow a later change of it.
RKeyboardControl::RKeyboardControl(RControl* parent, const RString& name, const RCharFilter* wanted,
                                   bool withTabAndEnter)
    : RControl(parent, name, RControlType::Empty),
      top(AddLayout<RLayoutTop>()),
      bottom(AddLayout<RLayoutBottom>()),
      filter(wanted ? *wanted : RCharFilter::AllFilter) {
    flags.tabStop = false;
    RLayout& blocks = AddLayout<RLayoutHorizontal>();
    const auto addBlock = [&](const char* blockName, int share) -> RLayout& {
        auto& block = blocks.Add<RContainer>(blockName);
        block.layoutRatio.x = share;
        return block.AddLayout<RLayoutVertical>();
    };
    const auto addGap = [&] { blocks.Add<RSpacer>("spacer", RPoint{kBlockGap, kBlockGap}); };

    const bool hasLetters = filter.kinds & (RCharFilter::Letters | RCharFilter::HexLetters);
    if (hasLetters) {
        AddCapsModes(addBlock("SpecKeys1", 0));
        AddLetters(addBlock("Letters", kLettersShare));
        addGap();
    }
    if (filter.kinds & RCharFilter::Digits) {
        RLayout& numbers = addBlock("Numbers", kNumbersShare);
        if (!hasLetters) numbers.GetOwner().minimalClientSize.x = kLoneNumbersWidth;
        for (const char* row : {"789", "456", "123", ".0-"}) AddKeyRow(numbers, row);
    }
    addGap();
    AddSpecialKeys(addBlock("SpecKeys2", 0), withTabAndEnter);
    // All three kinds must be wanted for this block, whereas either kind of letters is enough for
    // the letter block.
    if ((filter.kinds & kPunctuationKinds) == kPunctuationKinds) {
        addGap();
        RLayout& punctuation = addBlock("SpecChar", 0);
        for (const char* row : {"+-/*=", ".,!?:", "`@#$%", "<>()~"}) AddKeyRow(punctuation, row);
    }
}

void RKeyboardControl::AddCapsModes(RLayout& column) {
    column.Add<RContainer>("Filler");
    const auto add = [&](const char* name, const char* caption, RValueRef<int> state) {
        auto& box = column.Add<RCheckBox>(name, RTranslate(caption), std::move(state));
        box.flags.tabStop = false;
        capsModes.Add(box);
    };
    add("AutoCapsLock", " Auto Caps ", autoCaps);
    add("CapsLock", " Caps Lock ", capsLock);
    add("NoCapsLock", " Disabled ", 0);
}

void RKeyboardControl::AddLetters(RLayout& column) {
    AddKeyRow(column, "QWERTYUIOP");
    // The borders grow from row to row, up to 30 and 40 for the space bar, which staggers the keys
    // as on a real keyboard.
    AddKeyRow(column, "ASDFGHJKL", 10, 10);
    AddKeyRow(column, "ZXCVBNM", 20, 30);
    auto& row = column.Add<RContainer>("SpacebarContainer");
    row.AddLayout<RLayoutOccupyBorder>(30, 0, 40, 0);
    row.AddClient<RKeyButton>("Spacebar", "", u' ').OnClick.Connect(this, &RKeyboardControl::OnCharacterKey);
}

void RKeyboardControl::AddSpecialKeys(RLayout& column, bool withTabAndEnter) {
    const auto add = [&](const char* name, RContentDataPtr caption, char16_t key) {
        column.Add<RKeyButton>(name, std::move(caption), key)
            .OnClick.Connect(this, &RKeyboardControl::OnSpecialKey);
    };
    add("BackSpace", CreateBuiltInMaskContent("maskbackspace", RTranslate("Backspace")), RKey::Backspace);
    add("Delete", RTranslate("Delete"), RKey::Delete);
    if (!withTabAndEnter) return;
    add("Tab", RTranslate("Tab"), RKey::Tab);
    add("Enter", CreateBuiltInMaskContent("maskenter", RTranslate("Enter")), RKey::Enter);
}

void RKeyboardControl::AddKeyRow(RLayout& column, const RString& characters, int left, int right) {
    auto& row = column.Add<RContainer>(characters);
    row.AddLayout<RLayoutOccupyBorder>(left, 0, right, 0);
    RLayout& keys = row.AddLayout<RLayoutHorizontal>();
    for (const char16_t character : characters.ToWide()) {
        auto& key = keys.Add<RKeyButton>(RString(character), RString(character), character);
        key.SetFont(RStdFont::Large1);
        key.SetEnabled(filter.Accept(character));
        key.OnClick.Connect(this, &RKeyboardControl::OnCharacterKey);
    }
}

/// With automatic capitals: at the start of the text and of a sentence.
bool RKeyboardControl::WantsCapital() const {
    if (!autoCaps) return capsLock;
    const RString& text = target->GetText();
    // Walks back from the start of the selection until something decides. After "Hi. " the space
    // is passed over and the full stop ends the loop, which gives a capital. After "Hi " the
    // letter i answers no. Digits and other signs decide nothing, so "12 " still gets a capital,
    // as does an empty text.
    for (int i = target->GetSelection().from - 1; i >= 0; i--) {
        if (RCharFilter::AlphaStrictFilter.Accept(text[i])) return false;
        if (text[i] == u'.' || text[i] == u'!' || text[i] == u'?') break;
    }
    return true;
}

void RKeyboardControl::OnCharacterKey(const ROnClickParams& click) {
    if (!target) return;
    RSystemEvent event = KeyboardEvent(RSystemEvent::Character, *this);
    event.character = RKeyButton::CodeOf(click);
    // Keys carry capitals, and only letters are shifted: Q is 81, and 32 more gives 113, which is
    // q. WantsCapital reads target, so the test for null has to come first.
    if (RCharFilter::LettersFilter.Accept(event.character) && !WantsCapital()) event.character += u'a' - u'A';
    target->OnSystemEvent(event);
}

void RKeyboardControl::OnSpecialKey(const ROnClickParams& click) {
    RSystemEvent event = KeyboardEvent(RSystemEvent::KeyDown, *this);
    event.code = RKeyButton::CodeOf(click);
    if (event.code == RKey::Tab) event.modifiers |= RModifier::Ctrl;  // alone it would move the focus
    for (const RSystemEvent::Kind kind : {RSystemEvent::KeyDown, RSystemEvent::KeyUp}) {
        event.kind = kind;
        // Tested for each event, as the field may be gone once the key went down.
        if (target) target->OnSystemEvent(event);
    }
}

RKeyboardWindow::RKeyboardWindow(REdit& field)
    : RKeyboardControl(nullptr, "Keyboard", &field.GetFilter(), field.IsMultiLine()), field(&field) {
    InitializeWindow(&field, RTranslate("Keyboard"));
    flags.autoSaveState = flags.moveToScreenCenter = false;

    target = &top.Add<REdit>("Edit");
    REdit::CopySettings(field, *target);
    target->SetFocus();
    bottom.Add<RButton>("Close", RStdButtonKind::Close).flags.tabStop = false;

    DetectMinimalSize();
    // Needs the width that DetectMinimalSize has settled. The window is centred on the field: if
    // the field is 100 wide and the window 500, the offset is 50 - 250 = -200.
    MoveOnScreen(field.GetScreenOrigin() + RPoint{field.GetWidth() / 2 - GetWidth() / 2, 0});
}

void RKeyboardWindow::OnClosed() {
    // Closing hands the result back without asking. If the field was deleted meanwhile, the result
    // is dropped. The notice follows the copy, so that whoever gets it finds the new content.
    if (field) {
        REdit::CopySettings(*target, *field);
        field->PostNotify();
    }
    RKeyboardControl::OnClosed();
}
