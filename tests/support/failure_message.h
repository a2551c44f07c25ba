#pragma once
#include <string>

#include "core/exception.h"

/// What the action throws, or "no failure".
template <class Action>
std::string FailureMessage(Action&& action) {
    try {
        action();
    } catch (const RException& failure) {
        return failure.GetMessage().ToUTF8();
    }
    return "no failure";
}
