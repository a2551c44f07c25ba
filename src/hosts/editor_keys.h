#pragma once

class REditorView;

/// Gives the editor a key in the terms of both interfaces: a character, a number for the other keys, or both.
bool HandleEditorKey(REditorView& view, int character, int keyCode, bool down);
