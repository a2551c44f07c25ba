/*
 * Ends drags within a control when the editor's settings are replaced; without an editor nothing
 * is connected.
 */
#include "editor/shapes/ending_drags.h"

#include "editor/editor.h"

void EndDragsWithNewSettings(RControl& control) {
    if (REditor* editor = REditor::CurrentOrNull())
        editor->OnSettingsReplaced.Connect(&control,
                                           [](RControl* control, auto&) { control->EndCaptureWithin(); });
}
