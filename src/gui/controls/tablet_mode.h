#pragma once
#include "core/atomic_value.h"

/// While it is on, controls never move the pointer: a pen or a finger would not go along.
inline constinit RAtomicValue<bool> tabletMode = false;
