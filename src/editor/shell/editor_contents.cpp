#include "editor/shell/editor_contents.h"

#include "editor/editor.h"

void CreateEditorContents(REditor& editor) {
    editor.SetCaption(editor.plugin.name);
}
