#pragma once

class RBitmap;
class RControl;
class REditor;

/// Where the plug-in has active presets, its editor has two views: a simple one with their list, a control
/// for each named multiparameter and the meters, and the full one. Builds the first and gives the empty
/// container of the second; null without active presets. The picture outlives the editor.
RControl* BuildActivePresetsPanel(REditor& editor, const RBitmap* picture = nullptr);
