/*
 * Gives the tree and the list the same buttons, questions and name order. The questions wait in a
 * dialog, and the control that asked can be deleted meanwhile, so they watch it through a weak
 * pointer. A caller may go on using that control only after a positive answer.
 */
#include "gui/dialogs/files/file_commands.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/text_prompt.h"
#include "gui/layout/layout.h"

RButton& AddCommandButton(RLayout& row, const RString& name, const RString& caption, bool plain) {
    RButton& button = row.Add<RButton>(name, RTranslate(caption));
    if (plain) button.SetControlType(RControlType::NoBackground);
    button.flags.tabStop = false;
    button.flags.layoutRatioFromMinimalSize = true;  // equal shares would make a row of five very wide
    return button;
}

std::optional<RString> AskName(RControl& asker, const RString& prompt, const RString& offered) {
    const RWeakPtr<RControl> stillThere = &asker;
    // Cancelling becomes an empty text here, so that it leaves by the same test as an empty or
    // blank entry.
    RString name = REditTextDialog::AskText(&asker, prompt, offered).value_or("");
    name.Trim();
    if (!stillThere || name.IsEmpty()) return std::nullopt;
    return name;
}

std::optional<RString> AskNewName(RControl& asker, const RString& name, bool isFolder) {
    RStringFormat prompt(RTranslate(isFolder ? "Rename directory \"{0}\" to" : "Rename file \"{0}\" to"));
    return AskName(asker, prompt << name, name);
}

bool ConfirmDeletion(RControl& asker, const RString& name, bool isFolder) {
    const RWeakPtr<RControl> stillThere = &asker;
    RStringFormat question(
        RTranslate(isFolder ? "Are you sure you want to delete directory \"{0}\" and all subdirectories?"
                            : "Are you sure you want to delete file \"{0}\"?"));
    return RMessageDialog::AskQuestion((question << name).ToString(), &asker) && stillThere;
}

int CompareFileNames(const RString& a, const RString& b) {
    const int order = a.CompareNoCase(b);
    // "a.txt" and "A.txt" are equal to the first comparison. The exact one then puts "A.txt"
    // first, so the result is zero only for identical names and the order does not depend on how
    // the rows came in.
    return order != 0 ? order : a.ToWide().compare(b.ToWide());
}
