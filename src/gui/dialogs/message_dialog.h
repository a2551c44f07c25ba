#pragma once
#include <functional>

#include "gui/controls/content_data.h"

class RControl;

/// Message boxes. Each waits until it is closed; anything may have gone meanwhile, `parent` included, which
/// may be null. A plain text is not read as markup.
///
///     if (RMessageDialog::AskQuestion("Delete this preset?", this)) ...
namespace RMessageDialog {
void ShowInformation(const RContentDataPtr& text, RControl* parent, const RString& title = {});
void ShowError(const RContentDataPtr& text, RControl* parent, const RString& title = {});
/// True for Yes alone: a box that was ended from outside answers no.
bool AskQuestion(const RContentDataPtr& text, RControl* parent, bool defaultYes = false,
                 const RString& title = {});

/// Does the work, and answers whether it came to its end. The message of an `RException` is shown in an error
/// box, unless `parent` has gone meanwhile.
bool RunOrShowError(RControl* parent, const std::function<void()>& work);

/// The hook of `RShowErrorMessage`: has a box shown soon, if an editor is there to show it.
bool PostError(const RString& text);
}  // namespace RMessageDialog
