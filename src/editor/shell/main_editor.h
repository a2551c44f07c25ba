#pragma once

class REditor;

/// Adds the shell's part around the contents: its caption buttons and the column at the right edge.
void BuildEditorFrame(REditor& editor);
