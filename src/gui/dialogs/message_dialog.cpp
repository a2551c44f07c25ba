/*
 * Builds each box on the stack of the call that shows it: the constructor places text, picture and
 * button row, AddButton fills the row, and ShowModal waits for a modal value. AskQuestion is the
 * one that looks at this value. RunOrShowError and PostError both lead to ShowError, the first
 * once the failed work has been unwound, the second through the queue of the window system.
 */
#include "gui/dialogs/message_dialog.h"

#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/controls/static.h"
#include "gui/controls/window.h"
#include "gui/layout/side_layout.h"
#include "gui/window/window_system.h"

namespace {
constexpr int kTextBorder = 10;

class RMessageDialogWindow : public RWindow {
public:
    RMessageDialogWindow(RControl* parent, const RString& title, RContentDataPtr text, RStdBitmap picture)
        : RWindow(parent, {}, title, {RWindowSystem::Current().GetWorkArea().Width() / 4, 1}) {
        flags.resizableX = flags.resizableY = false;
        flags.autoSaveState = flags.autoDetectMinimalSize = flags.childrenSizesAdapted = false;
        SetShowHelp(0);

        text.Edit().alignment = RAlignment::Center;
        // A text with flags other than those of a caption keeps them.
        if (text->textFlags == kCaptionText) text.Edit().textFlags = RTextFlags::Middle;  // it wraps
        auto& info = AddClient<RStatic>("Info", std::move(text), true);
        info.flags.plasticAdaptSize = true;
        info.layoutBorder = {kTextBorder, kTextBorder};

        buttons = &AddLayout<RLayoutBottom>();
        AddLayout<RLayoutLeft>().Add<RStatic>("Image", RContent::CreateStdIcon(picture));
    }

    void AddButton(const char* name, const char* caption, RStdIcon icon, RModalValue result, bool isDefault) {
        auto& button = buttons->Add<RButton>(
            name, *caption ? RContentDataPtr::CreateWithText(RTranslate(caption), icon) : icon);
        button.modalValue = result;
        if (!isDefault) return;
        button.SetDefault();
        button.SetFocus();
    }

private:
    RLayout* buttons;
};

RString TitleOr(const RString& title, const char* usual) {
    return title.IsEmpty() ? RTranslate(usual) : title;
}
}  // namespace

void RMessageDialog::ShowInformation(const RContentDataPtr& text, RControl* parent, const RString& title) {
    RMessageDialogWindow box(parent, TitleOr(title, "Information"), text, RStdBitmap::Notice);
    box.AddButton("Button", "", RStdIcon::Ok, kModalOk, true);
    box.ShowModal();
}

void RMessageDialog::ShowError(const RContentDataPtr& text, RControl* parent, const RString& title) {
    RMessageDialogWindow box(parent, TitleOr(title, "Error"), text, RStdBitmap::Exclamation);
    box.AddButton("Button", "Close", RStdIcon::Close, kModalOk, true);
    box.ShowModal();
}

bool RMessageDialog::AskQuestion(const RContentDataPtr& text, RControl* parent, bool defaultYes,
                                 const RString& title) {
    RMessageDialogWindow box(parent, TitleOr(title, "Question"), text, RStdBitmap::Question);
    box.flags.closeOnEscape = false;
    // Just one of the two buttons is the default and gets the focus, as the second is given the
    // opposite of defaultYes.
    box.AddButton("Button", "Yes", RStdIcon::Ok, kModalYes, defaultYes);
    box.AddButton("Button2", "No", RStdIcon::Close, kModalNo, !defaultYes);
    return box.ShowModal() == kModalYes;
}

bool RMessageDialog::RunOrShowError(RControl* parent, const std::function<void()>& work) {
    // Taken before the work starts, because the work may delete parent.
    const RWeakPtr<RControl> alive = parent;
    RString message;
    try {
        work();
        return true;
    } catch (const RException& failure) {
        message = failure.GetMessage();  // the host must not go on while this thread handles an exception
    }
    // A deleted parent leaves alive empty while the pointer stays non-null, so no box is shown. A
    // null parent leaves alive empty too, but there the box simply has no parent.
    if (alive || !parent) ShowError(message, parent);
    return false;
}

bool RMessageDialog::PostError(const RString& text) {
    RWindowSystem* system = RWindowSystem::CurrentOrNull();
    if (!system || system->IsLost() || system->IsClosing()) return false;
    // The task holds its own copy of the text, since it may run after this function has returned.
    // True means that the box is queued, not that it was seen.
    system->Post([text] { ShowError(text, nullptr); });  // the caller may hold locks
    return true;
}
