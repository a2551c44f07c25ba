#pragma once
#include <functional>

#include "presets/preset_manager.h"

/// Loads every preset, has something done to the object and stores it back. Stops when a preset cannot be
/// loaded or stored, when another instance has changed the list, and when `process` answers false; returns
/// how many were stored.
int ProcessAllPresets(RPresetManager& manager, const std::function<bool(int index, int count)>& process);
