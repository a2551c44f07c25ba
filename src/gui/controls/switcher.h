#pragma once
#include "gui/controls/value_control.h"

class RButton;

/// Shows one of a few choices: a click opens their menu, and two buttons step through them.
class RSwitcher : public RControlValue {
public:
    RSwitcher(RControl* parent, const RString& name, RValueHolder value = {});

    void ShowButtons(bool show);
    void Describe(RXmlItem& info) const override;

protected:
    Manner GetManner() const override { return {.choosesOnly = true}; }

private:
    RButton& AddButton(const char* name, RStdIcon icon);
    void OnButton(const ROnClickParams& params);

    RButton& upButton;
    RButton& downButton;
};
