/*
 * Keeps the text, caret, selection and options of a text field, and builds its scroll bars and
 * keyboard button. After construction, changes of the text pass through ReplaceText, which brings
 * caret, selection and lines back into agreement with it. Places count 16-bit units, and Limit
 * moves them off the middle of a two-unit character. Selection ends are stored as given and
 * limited when read. Loading and copying therefore set the text first, and the caret and selection
 * afterwards.
 */
#include "gui/controls/edit.h"

#include "gui/controls/built_in_mask.h"
#include "gui/controls/button.h"
#include "gui/controls/scroll_bar.h"
#include "gui/dialogs/keyboard.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "xml/xml_attributes.h"

REdit::REdit(RControl* parent, const RString& name, const RString& text, bool withKeyboardButton)
    : RControl(parent, name, RControlType::Edit), text(text) {
    layoutRatio.y = 0;
    flags.hoverRedraw = true;
    // The header gives the two bar pointers no initial value, so they must be set here, before
    // lines are laid out.
    verticalBar = &AddLayout<RLayoutRight>().Add<RScrollBar>("VScrollBar", ROrientation::Vertical);
    horizontalBar = &AddLayout<RLayoutBottom>().Add<RScrollBar>("HScrollBar", ROrientation::Horizontal);
    for (RScrollBar* bar : {verticalBar, horizontalBar}) {
        bar->OnNotify.Connect(this, &REdit::OnScroll);
        bar->SetVisible(false);
    }
    if (withKeyboardButton) AddKeyboardButton();
}

REdit::~REdit() = default;

RMultiLineEdit::RMultiLineEdit(RControl* parent, const RString& name, const RString& text,
                               bool withKeyboardButton)
    : REdit(parent, name, text, withKeyboardButton) {
    layoutRatio.y = 100;
    SetMultiLine(true);
}

void REdit::AddKeyboardButton() {
    keyboardButton = &AddLayout<RLayoutRight>().Add<RButton>("Key", CreateBuiltInMaskContent("maskkeyboard"));
    keyboardButton->SetControlType(RControlType::NoBackground);
    keyboardButton->flags.tabStop = false;
    keyboardButton->OnClick.Connect(this, &REdit::ShowKeyboardWindow);
}

RControl& REdit::CreateKeyboard(RControl& keyboardParent) {
    auto& keyboard = keyboardParent.Add<RKeyboardControl>("Keyboard", filter, multiLine);
    keyboard.target = this;
    return keyboard;
}

void REdit::ShowKeyboardWindow(const ROnClickParams&) {
    keyboardWindow = std::make_unique<RKeyboardWindow>(*this);
    keyboardWindow->ShowModeless(this);
}

// In the units a, first half, second half, b, an index of 2 becomes 1, and one of 9 becomes 4, the
// length.
int REdit::Limit(const RString& text, int index) {
    index = std::clamp(index, 0, text.Length());
    return index > 0 && IsSecondHalf(text[index]) && IsFirstHalf(text[index - 1]) ? index - 1 : index;
}

// In the same text, Next(1) finds that Limit(2) falls back to 1 and so takes Limit(3), which is 3.
// At the end of the text it stays put.
int REdit::Next(int index) const {
    return Limit(index + 1) > index ? index + 1 : Limit(index + 2);
}

// The only way in which the text changes, so that nothing is left pointing behind it.
void REdit::ReplaceText(const RString& newText) {
    // The order matters: Limit measures against the new text, and ClearSelection takes the
    // corrected caret as its anchor.
    text = newText;
    caret = Limit(caret);
    ClearSelection();
    UpdateLines();
    Invalidate();
}

void REdit::SetText(const RString& newText) {
    if (newText != text) ReplaceText(newText);
}

// Each unit is replaced by one unit, so places in the text hold for the shown string too; a
// two-unit character shows as two password characters. Line breaks stay in a field of several
// lines, so that the text still breaks there.
RString REdit::GetDisplayText() const {
    if (!passwordCharacter) return text;
    std::u16string units = text.ToWide();
    for (char16_t& unit : units)
        if (unit != u'\n' || !multiLine) unit = passwordCharacter;
    return RString::FromWide(units);
}

void REdit::SetCaret(int index) {
    if (std::exchange(caret, Limit(index)) != Limit(index)) Invalidate();
}

REdit::Span REdit::GetSelection() const {
    if (selectionEnd == kNoSelection) return {caret, caret};
    return {Limit(std::min(selectionAnchor, selectionEnd)), Limit(std::max(selectionAnchor, selectionEnd))};
}

void REdit::SetSelection(int anchor, int end) {
    // Comparing what is effectively selected avoids a repaint when, say, an end moves from INT_MAX
    // to the text's length.
    const Span before = GetSelection();
    selectionAnchor = anchor;
    selectionEnd = end;
    if (GetSelection() != before) Invalidate();
}

void REdit::SelectAll() {
    SetCaret(text.Length());
    SetSelection(0, caret);
}

void REdit::SetMaxLength(int length) {
    maxLength = length;
    // The cut may fall one unit short: a limit of 2 that would split a two-unit character leaves
    // 1.
    if (length >= 0 && length < text.Length()) ReplaceText(text.Mid(0, Limit(length)));
}

void REdit::SetReadOnly(bool only) {
    readOnly = only;
    if (keyboardButton) keyboardButton->SetVisible(!only);
}

void REdit::SetMultiLine(bool several) {
    if (std::exchange(multiLine, several) == several) return;
    // This value counts characters in a single line but pixels in several, so it means nothing
    // after the switch.
    firstVisible = 0;
    UpdateLines();
    Invalidate();
}

void REdit::SetWrapLines(bool wrap) {
    if (std::exchange(wrapLines, wrap) == wrap) return;
    firstVisible = 0;
    UpdateLines();
    Invalidate();
}

void REdit::CopySettings(const REdit& source, REdit& target) {
    target.SetFont(source.GetStdFont());
    target.SetMultiLine(source.multiLine);
    target.SetWrapLines(source.wrapLines);
    // ReplaceText clears the selection and limits the caret, so both are copied after it.
    target.ReplaceText(source.text);
    target.SetCaret(source.caret);
    target.SetSelection(source.selectionAnchor, source.selectionEnd);
    target.maxLength = source.maxLength;
    target.filter = source.filter;
    target.passwordCharacter = source.passwordCharacter;
    target.hint = source.hint;
    target.rows = source.rows;
    target.centerText = source.centerText;
    target.clipboardAllowed = source.clipboardAllowed;
    target.minimalClientSize = source.minimalClientSize;
}

void REdit::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(info, "Edit",
                 "Edit control provides standard way to specify any kind of text string. It can have limited "
                 "length or limited set of allowed characters. ",
                 {"<control>Shift+arrows/home/end</control> modifies selection.",
                  "<control>Ctrl+C</control> copies selected text to clipboard.",
                  "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting "
                  "it into current cursor position.",
                  "<control>Ctrl+A</control> selects the whole text.",
                  "<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided "
                  "because tab key alone moves keyboard focus to the next control."});
}

void REdit::Load(const RXmlItem& element) {
    RControl::Load(element);
    SetWrapLines(AttributeOr(element, "wraplines", wrapLines));
    SetReadOnly(AttributeOr(element, "readonly", readOnly));
    SetMultiLine(AttributeOr(element, "multiline", multiLine));
    ReadAttribute(element, "centertext", centerText);
    SetMaxLength(AttributeOr(element, "maxlength", maxLength));
    SetText(element.GetAttribute("text", text));
    SetCaret(AttributeOr(element, "cursorpos", caret));
    if (const RString shown = element.GetAttribute("showchar"); !shown.IsEmpty())
        passwordCharacter = shown[0];
    SetSelection(AttributeOr(element, "selectionstart", selectionAnchor),
                 AttributeOr(element, "selectionend", selectionEnd));
    // An unknown name falls back to AllFilter, whereas a missing attribute keeps the present
    // filter.
    if (const RString* kind = element.FindAttribute("filter"))
        SetFilter(kind->EqualsNoCase("int")     ? RCharFilter::IntegerFilter
                  : kind->EqualsNoCase("float") ? RCharFilter::FloatFilter
                                                : RCharFilter::AllFilter);
    Invalidate();
}

bool REdit::StoreState(RXmlItem& state) const {
    RControl::StoreState(state);
    // Removing also clears a text that `state` may already hold, so a password is not kept there.
    // LoadState then finds no text and leaves the field's own.
    if (passwordCharacter)
        state.RemoveAttribute("text");
    else
        state.SetAttribute("text", text);
    return true;
}

void REdit::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    SetText(state.GetAttribute("text", text));
    // Fires even if the text is the same as before, so handlers run after each restore.
    OnChange.Fire({this});
}
