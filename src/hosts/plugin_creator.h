#pragma once
#include <memory>

#include "plugin/audio_plugin.h"
#include "plugin/editor_view.h"

/// Makes the plug-in object that an adapter presents; null when that is impossible.
using RPluginCreator = std::unique_ptr<RAudioPlugin> (*)();
