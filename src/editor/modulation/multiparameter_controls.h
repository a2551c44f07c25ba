#pragma once
#include "core/string.h"

class RButton;
class RControlValue;
class RMultiParameter;

/// "Multiparameter 1" and so on, whatever the user has named it.
RString GetMultiParameterTitle(int index);

/// What the user wrote. All of it is plain text.
struct RMultiParameterTexts {
    explicit RMultiParameterTexts(const RMultiParameter& multiParameter);
    friend bool operator==(const RMultiParameterTexts&, const RMultiParameterTexts&) = default;

    RString name, group, info;
};

/// For the modes "Normal" and "Banks".
void TieValue(RControlValue& control, RMultiParameter& multiParameter);
/// For the other two. A trigger is never lit.
void TieSwitch(RButton& button, RMultiParameter& multiParameter);
