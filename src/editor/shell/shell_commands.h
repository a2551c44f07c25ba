#pragma once

class REditor;

// What the buttons of the frame do with all settings at once.

/// New settings by chance. Ctrl stays near the present ones, Alt does without the presets, and Shift takes
/// the last time back.
void OnRandomClicked(REditor& editor);
void CopySettings(REditor& editor);
/// Nothing happens when the clipboard holds something else.
void PasteSettings(REditor& editor);
/// The snapshot before the current one; B while there was none.
void SelectPreviousSnapshot(REditor& editor);
