#include "editor/shell/main_editor.h"

void BuildEditorFrame(REditor&) {}
