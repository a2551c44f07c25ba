/*
 * Checks an editor whose vector has length one or is zero. Vectors arrive from a description, from
 * a bound variable, from the mouse and from a stored state, and the bound variable is read
 * directly to see what the editor wrote.
 */
#include "gui/controls/vector_editor.h"

#include "described_window.h"

using VectorEditorTest = DescribedWindow;

namespace {
void ExpectVector(RPointF vector, double x, double y) {
    EXPECT_NEAR(vector.x, x, 1e-9);
    EXPECT_NEAR(vector.y, y, 1e-9);
}
}  // namespace

TEST_F(VectorEditorTest, PointsAtTheMouseWithLengthOne) {
    auto& editor = Show<RVector2DEditor>("<vector2deditor id='it' clientlayout='1' value='3,4'/>");
    // The length of 3,4 is 5, which gives 0.6 and 0.8.
    ExpectVector(editor.GetVector(), 0.6, 0.8);
    RPointF outside{0, -5};
    // Binding already rewrites the outside variable to length one.
    editor.BindVector(outside);
    ExpectVector(outside, 0, -1);

    const RRect& area = editor.GetFrameRect();
    const RPoint center{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    editor.yUp = true;
    // The centre has no direction, so the vector becomes zero instead of being divided by a length
    // of zero.
    Click(editor, center);
    ExpectVector(outside, 0, 0);
    EXPECT_EQ(notifications, 1);
    // The offset has length 200, giving 0.6 and 0.8. With y pointing up, a move down the screen
    // makes y negative.
    Drag(editor, center, center + RPoint{120, 160});
    // The button is up again, so this move must not change the vector.
    MoveTo(editor, center);
    ExpectVector(outside, 0.6, -0.8);

    RXmlItem state;
    editor.StoreState(state);
    // Cleared so that the value checked next can come only from the stored state.
    outside = {};
    editor.LoadState(state);
    ExpectVector(outside, 0.6, -0.8);
}

TEST_F(VectorEditorTest, ReadsTwoNumbers) {
    ExpectVector(RVector2DEditor::ParseVector("0.5;0.25"), 0.5, 0.25);
    // A missing second number counts as zero, and parsing alone does not scale to length one.
    ExpectVector(RVector2DEditor::ParseVector("2"), 2, 0);
}
