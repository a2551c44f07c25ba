#pragma once

class REditor;

/// Fills the empty editor with the effect layer's part: presets, parameters, modulators and multiparameters.
void CreateEditorContents(REditor& editor);
