// What keys, the mouse and the clipboard do to a text field.
#include "core/clipboard.h"
#include "core/translate.h"
#include "gui/controls/edit.h"
#include "gui/controls/scroll_bar.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/lists/menu.h"
#include "gui/window/system_event.h"

namespace {
// The enumerators go into the menu as item ids and come back through the cast in
// OnContextMenuItem, so both ends must use this list.
enum Command { kCopy, kPaste, kCut, kClear };

// The character is folded before the filter sees it, so an accented letter is judged by its folded
// form.
bool IsWordCharacter(char16_t character) {
    return RCharFilter::AlphaStrictFilter.Accept(FoldAccent(character));
}

/// Tells the user why the clipboard failed. False then, and when the field went while the clipboard was
/// awaited.
bool UseClipboard(REdit& edit, const std::function<void()>& use) {
    // Taken before the call, because afterwards `edit` may be dangling and could not be asked. A
    // caller must touch no member once this function gives false.
    const RWeakPtr<REdit> alive = &edit;
    return RMessageDialog::RunOrShowError(&edit, use) && alive;
}
}  // namespace

// --- Changing the text ---

void REdit::Replace(Span span, const RString& replacement) {
    // Nothing changes in the text here, so nobody is notified; only the selection is dropped.
    if (span.Length() == 0 && replacement.IsEmpty()) return ClearSelection();
    // The caret is an offset into the new text, not the old one. Replacing 1 to 3 of "abcdef" by
    // "XYZ" gives "aXYZdef" with the caret at 4, right behind what was put in.
    caret = span.from + replacement.Length();
    ReplaceText(text.Mid(0, span.from) + replacement + text.Mid(span.to));
    PostNotify();
}

void REdit::Type(const RString& typed) {
    Replace(GetSelection(), typed);
    EnsureCursorVisible();
}

// Does not look at `readOnly` itself: UsesKey holds the keys back and the context menu disables
// its item. A new caller has to make that test too.
void REdit::Erase(Span span) {
    Replace(span, {});
    EnsureCursorVisible();
}

void REdit::OnCharacter(char16_t character) {
    // A character outside the 16-bit range comes as two events. For D83D and then DE00, the first
    // call stores D83D and returns; the second takes it out, clears the store and types both
    // together. A second half without a first is dropped, and a first half followed by an ordinary
    // character is forgotten.
    const char16_t firstHalf = std::exchange(typedHalf, IsFirstHalf(character) ? character : u'\0');
    if (typedHalf || (IsSecondHalf(character) && !firstHalf)) return;
    const RString typed =
        IsSecondHalf(character) ? RString(firstHalf) + RString(character) : RString(character);
    // Control characters stop here, as Tab, Enter and Backspace are already served by OnKeyDown
    // and would otherwise act twice. A pair counts as two towards `maxLength`.
    if (!readOnly && character >= u' ' && filter->Accept(character) &&
        text.Length() + typed.Length() <= maxLength)
        Type(typed);
}

// --- Clipboard ---

bool REdit::CopySelection() {
    // The tests come before the clipboard is touched, so an empty selection does not wipe what it
    // holds. False also tells CutSelection to leave the text alone.
    const Span selection = GetSelection();
    return selection.Length() > 0 && !passwordCharacter &&
           UseClipboard(*this, [&] { RClipboard::SetText(text.Mid(selection.from, selection.Length())); });
}

// There is no undo, so nothing goes that the clipboard has not taken.
void REdit::CutSelection() {
    // Where the clipboard is not allowed, cutting is a plain deletion and no copy is tried.
    if (!clipboardAllowed || CopySelection()) DeleteSelection();
}

void REdit::Paste() {
    // The text is fetched into a local first, so a failure leaves the field as it was, and a field
    // that is gone is not touched.
    RString pasted;
    if (!UseClipboard(*this, [&] { pasted = RClipboard::GetText(); })) return;
    if (!multiLine) {
        std::u16string units = pasted.ToWide();
        // Raises each unit below a blank to a blank, so line breaks and tabs do not get into a
        // single line: "a\tb\nc" becomes "a b c".
        for (char16_t& unit : units) unit = std::max(unit, u' ');
        pasted = RString::FromWide(units);
    }
    // Filtered before it is measured, so that rejected characters use up none of the room left.
    pasted.Filter(*filter);
    // The selection is about to go, so its length counts as room. With a limit of 10 and 8
    // characters of which 3 are selected, 5 are kept and up to 5 can be pasted. Without any room
    // the selection is replaced by nothing.
    const int kept = text.Length() - GetSelection().Length();
    Replace(GetSelection(), pasted.Mid(0, kept < maxLength ? Limit(pasted, maxLength - kept) : 0));
}

void REdit::ShowContextMenu() {
    // The field owns the menu because ShowModeless does not wait for the choice; a local one would
    // be gone before it is made.
    contextMenu = std::make_unique<RMenu>(this);
    const auto add = [&](const char* caption, RStdIcon icon, Command command, bool possible) {
        contextMenu->AddItem(RTranslate(caption), icon, command).enabled = possible;
    };
    add("Copy", RStdIcon::ClipboardCopy, kCopy, HasSelection() && clipboardAllowed && !passwordCharacter);
    add("Paste", RStdIcon::ClipboardPaste, kPaste, !readOnly && clipboardAllowed);
    // Does not ask for `clipboardAllowed`, since CutSelection then simply deletes. A password
    // field is left out because CopySelection would refuse it.
    add("Cut", RStdIcon::Delete, kCut, !readOnly && HasSelection() && !passwordCharacter);
    add("Clear", RStdIcon::Cancel, kClear, !readOnly && !text.IsEmpty());
    contextMenu->OnChoice.Connect(this, &REdit::OnContextMenuItem);
    contextMenu->ShowModeless(this);
}

// Works on the selection and text as they are when the choice is made, not as they were when the
// menu opened.
void REdit::OnContextMenuItem(const ROnItemParams<int64_t>& choice) {
    switch (static_cast<Command>(choice.item)) {
        case kCopy:
            CopySelection();
            return;
        case kPaste:
            return Paste();
        case kCut:
            return CutSelection();
        case kClear:
            return Erase({0, text.Length()});
    }
}

// --- Moving the caret ---

void REdit::MoveCaret(int index, bool select) {
    // Must be read before SetCaret moves the caret. From 5 with no selection, Shift+Right selects
    // 5 to 6; pressed again it keeps the anchor 5 and selects 5 to 7.
    const int anchor = selectionEnd == kNoSelection ? caret : selectionAnchor;
    SetCaret(index);
    if (select)
        SetSelection(anchor, caret);
    else
        ClearSelection();
    EnsureCursorVisible();
}

void REdit::MoveCaretByLines(int count, bool select) {
    // Without broken lines there is nowhere to go up or down to.
    if (lines.empty()) return;
    const int line = std::clamp(GetCaretLine() + count, 0, static_cast<int>(lines.size()) - 1);
    MoveCaret(line == GetCaretLine() ? caret : FindInLine(line, GetCaretOffset()), select);
}

void REdit::SelectWordAt(int index) {
    // Drops the old selection and sets the caret, from which the word then grows both ways. In
    // "one two", index 5 gives 4 to 7; between two blanks the span stays empty.
    MoveCaret(index, false);
    Span word{caret, caret};
    while (word.from > 0 && IsWordCharacter(text[word.from - 1])) word.from--;
    while (word.to < text.Length() && IsWordCharacter(text[word.to])) word.to++;
    SetSelection(word.from, word.to);
}

// --- Events ---

// Keys that give a character are taken too, lest the window or the host acts on them.
bool REdit::UsesKey(const RSystemEvent& event) const {
    const bool ctrl = event.Holds(RModifier::Ctrl);
    switch (event.code) {
        case RKey::Home:
        case RKey::End:
        case RKey::Left:
        case RKey::Right:
            return true;
        case RKey::Up:
        case RKey::Down:
        case RKey::PageUp:
        case RKey::PageDown:
            return multiLine;
        case RKey::Backspace:
        case RKey::Delete:
        case RKey::Space:
            return !readOnly;
        case RKey::Tab:
            // Plain Tab is left to RControl; it takes Ctrl to put a tab into the text.
            return !readOnly && ctrl;
        case RKey::Enter:
            // A single line takes Enter only when somebody listens, so that otherwise RControl
            // gets the key.
            return !readOnly && (multiLine || OnEnter.HasHandlerFor({}));
        case 'A':
            // Ctrl+A and Ctrl+C also work in a read-only field, as they change nothing.
            return !readOnly || ctrl;
        case 'C':
            return !readOnly || (ctrl && clipboardAllowed);
        default:
            return !readOnly &&
                   ((event.code >= 'A' && event.code <= 'Z') || (event.code >= '0' && event.code <= '9'));
    }
}

// Relies on UsesKey having accepted the event: the editing keys are not tested for `readOnly`
// again here.
void REdit::OnKeyDown(const RSystemEvent& event) {
    const bool shift = event.Holds(RModifier::Shift), ctrl = event.Holds(RModifier::Ctrl);
    const Span selection = GetSelection();
    const bool selected = selection.Length() > 0;
    switch (event.code) {
        case RKey::Left:
            // Without Shift an arrow leaves the selection at its near end instead of taking a
            // step: from 3 to 7, Left goes to 3 and Right to 7.
            return MoveCaret(selected && !shift ? selection.from : Previous(caret), shift);
        case RKey::Right:
            return MoveCaret(selected && !shift ? selection.to : Next(caret), shift);
        case RKey::Home:
            return MoveCaret(lines.empty() ? 0 : lines[GetCaretLine()].from, shift);
        case RKey::End:
            return MoveCaret(lines.empty() ? text.Length() : GetLineEnd(GetCaretLine()), shift);
        case RKey::Up:
            return MoveCaretByLines(-1, shift);
        case RKey::Down:
            return MoveCaretByLines(1, shift);
        case RKey::PageUp:
            return MoveCaretByLines(-visibleLines, shift);
        case RKey::PageDown:
            return MoveCaretByLines(visibleLines, shift);
        case RKey::Backspace:
            // Uses the same step as the arrow keys, so that Backspace removes just what Left would
            // pass over.
            return Erase(selected ? selection : Span{Previous(caret), caret});
        case RKey::Delete:
            return Erase(selected ? selection : Span{caret, Next(caret)});
        case RKey::Tab:
            return InsertChar(u'\t');
        case RKey::Enter:
            if (multiLine) return InsertChar(u'\n');
            OnEnter.Post({this});
            return;
        case 'A':
            // Without Ctrl the letters do nothing here, since their text arrives as a Character
            // event.
            if (ctrl) SelectAll();
            return;
        case 'C':
            if (ctrl && clipboardAllowed) CopySelection();
            return;
        case 'V':
            if (ctrl && clipboardAllowed) Paste();
            return;
    }
}

bool REdit::OnSystemEvent(const RSystemEvent& event) {
    const auto pointedAt = [&] { return GetPositionAt(ToOwn(event.Position())); };
    switch (event.kind) {
        case RSystemEvent::LeftButtonDown:
            MoveCaret(pointedAt(), event.Holds(RModifier::Shift));
            return true;
        case RSystemEvent::LeftDoubleClick:
            if (FindChildAt(event.Position())) break;  // two quick clicks on a scroll bar
            SelectWordAt(pointedAt());
            return true;
        case RSystemEvent::MouseMove:
            if (!IsLeftPressed()) break;
            // The press that began the drag left the caret at its place, and MoveCaret takes that
            // as the anchor.
            MoveCaret(pointedAt(), true);
            return true;
        case RSystemEvent::RightButtonDown:
            // Taken so that RControl does not act on the press; the menu waits for the release.
            return true;
        case RSystemEvent::RightButtonUp:
            ShowContextMenu();
            return true;
        case RSystemEvent::MouseWheel:
            if (!multiLine) break;
            return verticalBar->OnSystemEvent(event);
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            // Press and release go through the same test, so nobody else gets only one half of a
            // key that the field uses.
            if (!UsesKey(event)) break;
            if (event.kind == RSystemEvent::KeyDown) OnKeyDown(event);
            return true;
        case RSystemEvent::Character:
            OnCharacter(event.character);
            return true;
        case RSystemEvent::FocusIn:
        case RSystemEvent::FocusOut:
            BlinkCaret(event.kind == RSystemEvent::FocusIn);
            // Not returned as handled, because RControl has to hear of the focus too.
            break;
        default:
            break;
    }
    return RControl::OnSystemEvent(event);
}
