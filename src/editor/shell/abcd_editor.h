#pragma once

class REditor;

/// Lets the user blend the snapshots A to D by dragging a point between them, which waits. Only OK keeps the
/// result.
void EditABCDMorphing(REditor& editor);
