#pragma once
#include "plugin/editor_view.h"

/// The editor of a plug-in that `CreateBrivokelPlugin` has made, on the user's desktop.
std::unique_ptr<REditorView> CreateEditorView(RAudioPlugin& plugin);
