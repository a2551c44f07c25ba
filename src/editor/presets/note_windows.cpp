/*
 * Builds two input forms from an information text, edit fields and the OK and Cancel buttons.
 * Layouts and controls are added in turn, so the order of calls in the constructors shapes the
 * window. Neither form sends anything itself: the code that shows it reads the entries through the
 * getters.
 */
#include "editor/presets/note_windows.h"

#include "core/translate.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr int kLeastWidth = 300, kLeastNoteHeight = 300, kMargin = 8;

// Returns the control so that each form can size it its own way: RNoteWindow through the plastic
// factor, the other form through a least width.
RStatic& AddInfo(RControl& window, const RString& text) {
    RContentDataPtr content = RContentDataPtr::CreateWithTextAndBitmap(text, RStdBitmap::Notice);
    content.Edit().textFlags = RTextFlags::Justify | RTextFlags::Middle;
    auto& info = window.AddLayout<RLayoutTop>().Add<RStaticMultiLine>("info");
    info.SetContent(content);
    info.flags.plasticAdaptSize = true;
    return info;
}

REdit& AddField(RControl& window, const char* key, const char* label, const char* hint = "") {
    auto& field = AddLabeled<REdit>(window, RTranslate(label), key, RString(), true);
    field.hint = RTranslate(hint);
    return field;
}

}  // namespace

RNoteWindow::RNoteWindow(RControl* owner, const RString& name, const RString& info)
    : RWindow(owner, name, RTranslate("Enter your note")) {
    // Otherwise the e-mail and note typed last time could come back with the window's stored
    // state.
    flags.saveSubControlState = false;
    AddInfo(*this, info).plasticFactor = 2;
    AddLayout<RLayoutGrid>(2);
    // `email` and `note` have no value until these lines have run, so the getters may not be
    // called earlier in the constructor.
    email = &AddField(*this, "email", "E-mail");
    note = &AddClient<RMultiLineEdit>("text", RString(), true);
    note->minimalClientSize = {kLeastWidth, kLeastNoteHeight};
    AddOkCancel();
}

// Hands out a reference, so copy the text if it is needed after the window has gone.
const RString& RNoteWindow::GetEmail() const {
    return email->GetText();
}

const RString& RNoteWindow::GetNote() const {
    return note->GetText();
}

RNoteWindowWithAttachement::RNoteWindowWithAttachement(RControl* owner, const RString& name)
    : RWindow(owner, name, RTranslate("Submit preset")) {
    flags.saveSubControlState = false;
    AddInfo(
        *this,
        RTranslate("If you click Ok, current settings will be sent to Sundrel. We can then make it public "
                   "in the next version or even create a template from it. You can specify info about "
                   "you, which may be seen by all users of the preset. Creators of good presets may be "
                   "also awarded by software for free."))
        .minimalClientSize.x = kLeastWidth;
    AddOkCancel();
    AddLayout<RLayoutOccupyBorder>(0, kMargin, 0, kMargin);
    AddLayout<RLayoutGrid>(2);
    author = &AddField(*this, "name", "Name", "Not required");
    email = &AddField(*this, "email", "E-mail");
    website = &AddField(*this, "www", "Website", "Not required");
    notes = &AddField(*this, "note", "Notes", "Not required");
    // Comes after all fields are made, so that typing starts in the first of them.
    author->SetFocus();
}

RPresetAuthor RNoteWindowWithAttachement::GetAuthor() const {
    // The braces fill RPresetAuthor by position. As all four values are text, a changed order
    // would still compile and mix up the entries.
    return {author->GetText(), email->GetText(), website->GetText(), notes->GetText()};
}
