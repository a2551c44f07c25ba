#pragma once
#include "core/char_filter.h"
#include "gui/controls/control.h"

class RButton;
class RMenu;
class RScrollBar;

/// A field for text of one line or several. `OnNotify` tells of every change by the user.
///
/// Places in the text are counted in 16-bit units, and never lie within a character that takes two.
class REdit : public RControl {
public:
    /// From `from` up to, not including, `to`.
    struct Span {
        int from = 0, to = 0;
        int Length() const { return to - from; }
        friend bool operator==(const Span&, const Span&) = default;
    };
    static constexpr int kNoSelection = -1;

    explicit REdit(RControl* parent, const RString& name = {}, const RString& text = {},
                   bool withKeyboardButton = false);
    ~REdit() override;

    // --- Text, caret and options (edit.cpp) ---

    const RString& GetText() const { return text; }
    /// Neither filtered nor announced.
    void SetText(const RString& newText);
    /// With the password character in place of every other.
    RString GetDisplayText() const;
    int GetCaret() const { return caret; }
    void SetCaret(int index);
    /// Empty, at the caret, when nothing is selected.
    Span GetSelection() const;
    bool HasSelection() const { return GetSelection().Length() > 0; }
    /// The ends may lie beyond the text: 0 and `INT_MAX` select all of it.
    void SetSelection(int anchor, int end);
    void SelectAll();
    void ClearSelection() { SetSelection(caret, kNoSelection); }

    /// Cuts a longer text. No limit is `INT_MAX`.
    void SetMaxLength(int length);
    const RCharFilter& GetFilter() const { return *filter; }
    /// For what is typed or pasted. The filter outlives the field.
    void SetFilter(const RCharFilter& newFilter) { filter = &newFilter; }
    void SetReadOnly(bool only);
    bool IsMultiLine() const { return multiLine; }
    void SetMultiLine(bool several);
    void SetWrapLines(bool wrap);
    /// Text, caret, selection, font and options, but for "read only".
    static void CopySettings(const REdit& source, REdit& target);
    /// Keys on the screen that type into this field, as a child of `keyboardParent`.
    RControl& CreateKeyboard(RControl& keyboardParent);

    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }
    void Load(const RXmlItem& element) override;
    /// A password is not stored.
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;

    // --- What the user does (edit_input.cpp) ---

    void InsertChar(char16_t character) { Type(RString(character)); }
    void DeleteSelection() { Erase(GetSelection()); }
    /// These tell the user when the clipboard fails, and may wait; the field may be gone afterwards.
    bool CopySelection();
    void CutSelection();
    void Paste();

    bool OnSystemEvent(const RSystemEvent& event) override;
    bool WantsKeyboard() const override { return true; }
    RStdCursor GetCursorAt(RPoint, const RCursor*&) const override { return RStdCursor::IBeam; }

    // --- Lines, scrolling and painting (edit_view.cpp) ---

    /// The place in the text at a point of the field.
    int GetPositionAt(RPoint point) const;
    /// As they are shown, without the character that broke them; none in a field of one line.
    const std::vector<Span>& GetLines() const { return lines; }
    int GetCaretLine() const;
    void EnsureCursorVisible();

    void Arrange() override;
    RPoint GetContentSize() const override;
    uint8_t GetResizableDirections() const override { return multiLine ? kStretchBoth : kStretchX; }
    void DrawContent(RDrawer& drawer) override;
    void OnTimer() override;

    /// Enter in a field of one line. Without a handler the key is left to the window's default button.
    REvent<ROnNotifyParams> OnEnter;

    RString hint;  ///< shown while the field is empty and has no focus
    char16_t passwordCharacter = 0;
    int rows = 1;  ///< of its smallest height
    bool centerText = false;
    bool clipboardAllowed = true;

private:
    void ReplaceText(const RString& newText);
    static bool IsSecondHalf(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
    static bool IsFirstHalf(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
    /// The place at or before `index` that lies in the text and splits no character.
    static int Limit(const RString& text, int index);
    int Limit(int index) const { return Limit(text, index); }
    int Previous(int index) const { return Limit(index - 1); }
    int Next(int index) const;
    void AddKeyboardButton();
    void ShowKeyboardWindow(const ROnClickParams&);

    void OnKeyDown(const RSystemEvent& event);
    bool UsesKey(const RSystemEvent& event) const;
    void OnCharacter(char16_t character);
    void MoveCaret(int index, bool select);
    void MoveCaretByLines(int count, bool select);
    void SelectWordAt(int index);
    void Erase(Span span);
    void Type(const RString& typed);
    void Replace(Span span, const RString& replacement);
    void ShowContextMenu();
    void OnContextMenuItem(const ROnItemParams<int64_t>& choice);

    void UpdateLines();
    void WrapParagraph(const RString& shown, Span paragraph, int width);
    void ShowScrollBars();
    void OnScroll(const ROnNotifyParams&);
    void BlinkCaret(bool blink);
    int GetLineEnd(int line) const;
    int GetCaretOffset() const;
    int FindInLine(int line, int offset) const;
    void ScrollSingleLine(const RString& shown);
    void DrawLine(RDrawer& drawer, const RString& shown, Span line, const RRect& rect, bool hasCaret) const;

    RString text;
    int caret = 0, selectionAnchor = 0, selectionEnd = kNoSelection;
    int maxLength = INT_MAX;
    const RCharFilter* filter = &RCharFilter::AllFilter;
    bool wrapLines = true, readOnly = false, multiLine = false;
    char16_t typedHalf = 0;  // the first unit of a character whose second is still to come

    std::vector<Span> lines;
    int firstVisible = 0;  // a character of the single line; with several, pixels
    int firstVisibleLine = 0, visibleLines = 1, widestLine = 0;
    bool caretShown = false;

    RScrollBar *verticalBar, *horizontalBar;
    RButton* keyboardButton = nullptr;
    std::unique_ptr<RMenu> contextMenu;
    std::unique_ptr<RControl> keyboardWindow;
};

/// A field that starts with several lines, and takes the height it is offered.
class RMultiLineEdit : public REdit {
public:
    explicit RMultiLineEdit(RControl* parent, const RString& name = {}, const RString& text = {},
                            bool withKeyboardButton = false);
};
