#pragma once
#include <vector>

#include "gui/controls/content_data.h"
#include "gui/graphs/graph_mapping.h"

struct RLabelRecord {
    RContentDataPtr text;
    double value = 0;                 ///< a fraction of the whole axis
    std::vector<double> minorValues;  ///< grid lines between this label and the next
};

/// Where labels and grid lines go in one strip.
struct RAxisLayout {
    struct Line {
        double pixel, value;
    };
    struct Label : Line {
        RContentDataPtr text;
        RRect rect;
    };

    std::vector<Label> visible;  ///< ascending
    std::vector<Line> extraLines;
    bool extraGrid = false;  ///< `extraLines` take the place of even subdivisions
};

struct RAxisSettings {
    enum class Side { BottomOrRight, TopOrLeft };

    int gap = 10;  ///< the least between two labels
    bool ticks = true;
    Side side = Side::BottomOrRight;  ///< of the ticks
    int tickLength = 2;
};

/// The labels of an axis. It leaves out those that would come too close to another.
class RAxisRenderer {
public:
    /// Values grow to the right or upwards; `view` is the part of the axis that the strip shows.
    RAxisLayout Layout(const RDrawer& drawer, const RRect& strip, bool vertical, int gap,
                       const RGraphRange& view = {}) const;
    /// The whole axis, with its ticks.
    void Paint(RDrawer& drawer, const RRect& strip, bool vertical, const RAxisSettings& settings) const;
    const std::vector<RLabelRecord>& GetLabels() const { return labels; }

protected:
    std::vector<RLabelRecord> labels;  ///< ascending
    bool extraGrid = false;  ///< labels that do not fit, or else the minor values, become grid lines
};

/// Labels of one's own.
class RAxisRendererList : public RAxisRenderer {
public:
    void Clear() { labels.clear(); }
    /// In ascending order.
    RLabelRecord& AddLabel(const RString& text, double value);

protected:
    /// Whole numbers that span the axis. There are none for a step below 1.
    void SetNumbers(int first, int last, int step, const char* unit);
};

class RAxisRendererIntegers : public RAxisRendererList {
public:
    void SetRange(int first, int last, int step) { SetNumbers(first, last, step, ""); }
};

class RAxisRendererPercents : public RAxisRendererList {
public:
    void SetRange(int first, int last, int step) { SetNumbers(first, last, step, "%"); }
};

/// Decibels on the scale of the peak meters: the square root of the amplitude.
class RAxisRendererVolumedB : public RAxisRendererList {
public:
    explicit RAxisRendererVolumedB(int maximumDecibels = 0);
};

/// Decibels at even distances.
class RAxisRendererVolumedBValues : public RAxisRendererList {
public:
    void SetRange(double minimum, double maximum, int step, bool withUnit);
};

/// Takes decimal logarithms of hertz.
class RAxisRendererFrequencyLog : public RAxisRendererList {
public:
    explicit RAxisRendererFrequencyLog(const RGraphRange& range = kAudibleLogFrequencies);
};
