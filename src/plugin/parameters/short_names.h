#pragma once
#include "core/array.h"
#include "core/string.h"

class RAudioPlugin;

/// A name of at most `length` characters for every parameter, for hosts that restore parameters by
/// their names. An ID is cut where that is enough to tell it from the others; else its front is shortened.
RArray<RString> MakeShortParameterNames(const RAudioPlugin& plugin, int length);
