#include "control_fixture.h"
#include "gui/lists/list_box.h"

using ListBoxGrowth = ControlFixture;

TEST_F(ListBoxGrowth, NarrowColumnsDoNotWidenTheWindowEachTimeItIsMeasured) {
    RWindow window(nullptr, {}, "List", {300, 200});
    RListBox& list = window.AddClient<RListBox>("List");
    list.computeColumnCount = true;
    list.columnWidth = 5;
    window.Show();
    const int width = window.GetWidth();
    for (int i = 0; i < 3; i++) window.ResetMinimalSize();
    EXPECT_EQ(window.GetWidth(), width);
}
