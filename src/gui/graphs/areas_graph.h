#pragma once
#include <vector>

#include "core/lock.h"
#include "gui/graphs/graph.h"

/// Named, coloured stretches of an axis of audible frequencies, in rows.
class RAreasGraph : public RGraph {
public:
    struct Area {
        RString text;
        double start = 2, end = 2;  ///< decimal logarithms of hertz
        RColor color{0, 0, 255, 100};
        int row = 0, rowSpan = 1;
        bool shown = true;
    };

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;

    std::vector<Area> areas;
    RLock lock;  ///< for other threads that change the areas
    int rowHeight = 20;
    bool fromTop = false;   ///< else row 0 lies at the bottom
    bool reversed = false;  ///< the order of the rows that are in use
    bool fitRows = true;    ///< those rows fill the plot
    double areaOpacity = 0.5;
};
