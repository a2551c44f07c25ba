#pragma once
#include <optional>

#include "core/char_filter.h"
#include "gui/controls/content_data.h"
#include "gui/controls/window.h"

class REdit;

struct RTextPromptOptions {
    RString title = {};  ///< without one there is no caption bar
    const RCharFilter* filter = &RCharFilter::AllFilter;
    bool showCancel = true, password = false, multiLine = false;
};

/// Asks for a text, with a keyboard on the screen. Its field is named "Editor", its buttons "Ok" and
/// "Cancel".
///
///     if (const auto name = REditTextDialog::AskText(this, "Enter preset name")) ...
class REditTextDialog : public RWindow {
public:
    /// Waits; anything may have gone meanwhile. Nothing when it was cancelled or ended from outside.
    static std::optional<RString> AskText(RControl* parent, const RContentDataPtr& prompt,
                                          const RString& text = {}, const RTextPromptOptions& options = {});
    /// Does not wait: the caller keeps the window and connects `OnText`.
    static std::unique_ptr<REditTextDialog> OpenMultiLine(RControl* parent, const RContentDataPtr& prompt,
                                                          const RString& text,
                                                          RTextPromptOptions options = {});

    REditTextDialog(RControl* parent, const RContentDataPtr& prompt, const RString& text,
                    const RTextPromptOptions& options = {});

    void OnClosed() override;

    /// One that was shown without waiting has been confirmed.
    REvent<ROnStringParams> OnText;

private:
    RControl* AddPrompt(const RContentDataPtr& prompt);

    REdit* editor;
};
