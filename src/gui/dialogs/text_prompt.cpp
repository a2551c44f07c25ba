/*
 * Builds a window with an optional prompt, an edit field, an on-screen keyboard and its buttons,
 * and gives the text back in one of two ways. AskText runs it modally and returns the text, while
 * OpenMultiLine shows it modeless, hands it to the caller and reports through OnText on closing.
 * Both go through the same constructor, which creates the controls first and then arranges them
 * differently for one line or many.
 */
#include "gui/dialogs/text_prompt.h"

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/dialogs/keyboard.h"
#include "gui/layout/side_layout.h"
#include "gui/window/window_system.h"

namespace {
constexpr char16_t kPasswordDot = 0x25CF;
constexpr RPoint kPromptBorder{5, 10}, kEditorBorder{5, 5}, kSmallestPage{200, 200};
}  // namespace

// A confirmed empty field returns an empty string, which differs from the empty optional of a
// cancel. The text is read before the local dialog is destroyed.
std::optional<RString> REditTextDialog::AskText(RControl* parent, const RContentDataPtr& prompt,
                                                const RString& text, const RTextPromptOptions& options) {
    REditTextDialog dialog(parent, prompt, text, options);
    if (dialog.ShowModal() != kModalOk) return {};
    return dialog.editor->GetText();
}

std::unique_ptr<REditTextDialog> REditTextDialog::OpenMultiLine(RControl* parent,
                                                                const RContentDataPtr& prompt,
                                                                const RString& text,
                                                                RTextPromptOptions options) {
    options.multiLine = true;
    auto dialog = std::make_unique<REditTextDialog>(parent, prompt, text, options);
    dialog->ShowModeless();
    return dialog;
}

REditTextDialog::REditTextDialog(RControl* parent, const RContentDataPtr& prompt, const RString& text,
                                 const RTextPromptOptions& options)
    : RWindow(parent, options.multiLine ? "EditDialogMultiLine" : "EditDialog", options.title,
              {RWindowSystem::Current().GetWorkArea().Width() / 4, 1}) {
    flags.enableSaveState = flags.autoSaveState = false;
    flags.autoDetectMinimalSize = flags.childrenSizesAdapted = false;
    if (options.title.IsEmpty()) {
        SetCaptionType(RCaptionType::None);
        // Without a caption bar there would be nothing to drag the window by, so its whole surface
        // has to do.
        flags.movedByTitleOnly = false;
    }

    RControl* info = AddPrompt(prompt);
    editor = options.multiLine ? &Add<RMultiLineEdit>("Editor", text) : &Add<REdit>("Editor", text);
    if (options.filter) editor->SetFilter(*options.filter);
    if (options.password) editor->passwordCharacter = kPasswordDot;
    editor->layoutBorder = kEditorBorder;
    RControl& keyboard = editor->CreateKeyboard(*this);

    RLayout& buttons = AddLayout<RLayoutBottom>();
    auto& ok = buttons.Add<RButton>("Ok", RStdIcon::Ok);
    ok.modalValue = kModalOk;
    ok.SetDefault();
    if (options.showCancel) buttons.Add<RButton>("Cancel", RStdIcon::Cancel).modalValue = kModalCancel;

    if (options.multiLine) {
        editor->minimalClientSize = kSmallestPage;
        keyboard.layoutRatio.y = 0;
        RLayout& column = AddLayout<RLayoutVertical>();
        if (info) column.Insert(*info);
        column.Insert(*editor);
        column.Insert(keyboard);
    } else {
        // Typing then replaces the proposed text at once.
        editor->SelectAll();
        // The bottom strips are added from the lowest up: buttons, keyboard, editor. The prompt
        // gets the space that is left; it is null when the prompt is empty.
        AddLayout<RLayoutBottom>().Insert(keyboard);
        AddLayout<RLayoutBottom>().Insert(*editor);
        SetClientControl(info);
    }
    editor->SetFocus();
}

RControl* REditTextDialog::AddPrompt(const RContentDataPtr& prompt) {
    if (prompt->IsEmpty()) return nullptr;
    auto& info = Add<RStatic>("Info", prompt);
    info.layoutBorder = kPromptBorder;
    info.layoutRatio.y = 0;
    info.layoutPlacement = RAlignment::Center;
    return &info;
}

void REditTextDialog::OnClosed() {
    // Closing may destroy this window, so members are touched afterwards only if the weak pointer
    // still holds. The event is fired for OK alone.
    const RWeakPtr<RControl> self = this;
    RWindow::OnClosed();
    if (self && GetModalResult() == kModalOk) OnText.Fire({this, editor->GetText()});
}
