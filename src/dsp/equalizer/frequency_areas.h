#pragma once
#include <vector>

#include "core/color.h"

class RXmlContext;

/// Named, coloured stretches of the audible frequencies, in rows. An equalizer stores them for its editor.
struct RFrequencyAreas {
    struct Area {
        RString text;
        double start = 2, end = 2;  ///< decimal logarithms of hertz
        RColor color{0, 0, 255, 100};
        int row = 0, rowSpan = 1;
        int state = 3;  ///< two bits; either of them shows the area

        bool IsShown() const { return state != 0; }
    };

    std::vector<Area> areas;
    int rowHeight = 20;
    bool fromTop = false;   ///< else row 0 lies at the bottom
    bool reversed = false;  ///< the order of the rows that are in use
    bool fitRows = false;   ///< those rows fill the plot
    double areaOpacity = 0.5;

    void ReadWriteXML(const RXmlContext& xml);
};
