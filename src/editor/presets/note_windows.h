#pragma once
#include "gui/controls/window.h"
#include "presets/submission.h"

class REdit;

// The forms for messages to the maker. They start empty each time.

class RNoteWindow final : public RWindow {
public:
    RNoteWindow(RControl* owner, const RString& name, const RString& info);

    const RString& GetEmail() const;
    const RString& GetNote() const;

private:
    REdit *email, *note;
};

/// What goes with a preset.
class RNoteWindowWithAttachement final : public RWindow {
public:
    RNoteWindowWithAttachement(RControl* owner, const RString& name);

    RPresetAuthor GetAuthor() const;

private:
    REdit *author, *email, *website, *notes;
};
