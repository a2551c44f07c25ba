#pragma once

class REditor;

/// The "Set" button: makes the output gain what the gain compensation finds. Where that is switched off, it
/// listens for four seconds first, which waits.
void OnSetAGC(REditor& editor);
