/*
 * Times filling a list control and a tree control with 10,000 rows, then paging through them.
 * Lists hands Measure a fill function for each control, and Measure builds a window around the
 * control that paints into a bitmap.
 */
#include "bench.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/window.h"
#include "gui/lists/list_box.h"
#include "gui/lists/tree_control.h"
#include "gui/window/bitmap_display.h"
#include "gui/window/window_system.h"

namespace {

constexpr int kRows = 10'000;

RString NameOf(int row) {
    return "Preset " + RString::FromInteger(row);
}

/// Both times include the painting of a window of 400 x 600 pixels.
template <class Control, class Fill>
void Measure(const char* name, Fill fill) {
    RWindowSystem system(std::make_unique<RBitmapDisplay>());
    const RWindowSystem::Scope current(&system);
    RWindow window(nullptr, {}, name, {400, 600});
    Control& control = window.AddClient<Control>("rows");
    window.Show();

    const double filling = Microseconds([&] {
        fill(control);
        system.Tick();
    });
    RScrollBar& bar = control.GetScrollBar();
    const double scrolling = Microseconds([&] {
        // Goes back to the top once a further page would pass the end, so that repeated runs keep
        // scrolling instead of standing still at the bottom.
        bar.GetPosition() + bar.GetPageSize() > bar.GetMaximum() ? bar.Home(true) : bar.PageDown(true);
        system.Tick();
    });
    std::printf("%-12s %10.2f %14.2f\n", name, filling / 1000, scrolling / 1000);
}

void Lists() {
    std::printf("%-12s %10s %14s\n", "10,000 rows", "fill, ms", "one page, ms");
    Measure<RListBox>("list", [](RListBox& list) {
        // Starting from an empty list keeps a repeated run from piling up rows.
        list.Clear();
        for (int row = 0; row < kRows; row++) list.AddItem<RStringListBoxItem>(NameOf(row));
    });
    Measure<RTreeControl>("tree", [](RTreeControl& tree) {
        RTreeItem& root = tree.SetRoot<RTreeControlItem>("Root");
        // Starts at 1 because the root is the first of the 10,000 rows.
        for (int row = 1; row < kRows; row++) root.AddChild<RTreeControlItem>(NameOf(row));
        tree.Update();
    });
}

Topic lists{"lists", &Lists};

}  // namespace
