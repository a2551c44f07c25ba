#pragma once
#include "gui/controls/check_box.h"

class REdit;
struct RCharFilter;

/// Keys on the screen, for hosts that keep the real ones to themselves. It offers what the filter accepts.
class RKeyboardControl : public RControl {
public:
    /// Without a filter all keys are there.
    RKeyboardControl(RControl* parent, const RString& name, const RCharFilter* filter, bool withTabAndEnter);

    RWeakPtr<REdit> target;  ///< gets the keys wherever the focus is

protected:
    RLayout &top, &bottom;  ///< around the keys

private:
    void AddCapsModes(RLayout& column);
    void AddLetters(RLayout& column);
    void AddSpecialKeys(RLayout& column, bool withTabAndEnter);
    void AddKeyRow(RLayout& column, const RString& characters, int left = 0, int right = 0);

    void OnCharacterKey(const ROnClickParams& click);
    void OnSpecialKey(const ROnClickParams& click);
    bool WantsCapital() const;

    const RCharFilter& filter;
    bool autoCaps = true, capsLock = false;
    RCheckBoxGroup capsModes;
};

/// A keyboard in a window of its own. It edits a copy of a field, and hands the result back when it closes.
class RKeyboardWindow : public RKeyboardControl {
public:
    explicit RKeyboardWindow(REdit& field);
    void OnClosed() override;

private:
    RWeakPtr<REdit> field;
};
