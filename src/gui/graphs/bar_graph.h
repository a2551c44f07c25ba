#pragma once
#include <span>

#include "core/event.h"
#include "gui/graphs/graph.h"

class RSignalGenerator;
class RSynchronizer;

/// A row of values as bars across the plot. The left button draws them, the right one resets them.
class RBarGraph : public RGraph {
public:
    /// Shows the first `newCount` values. Both stay the owner's, and other threads may use them meanwhile.
    void Bind(std::span<float> newValues, int& newCount);
    int GetCount() const;

    void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override;

    RGraphRange valueRange;         ///< from the bottom of the plot to its top
    double baseValue = 0;           ///< where bars start
    double narrowestBar = 2;        ///< in pixels; narrower ones are neither painted nor edited
    RSynchronizer* lock = nullptr;  ///< held to read and write, where blocks and loads use the values too
    /// The mouse has set the bar with this index.
    REvent<ROnItemParams<int>> OnItemChange;

protected:
    virtual void SetBar(int index, double value);

private:
    struct Geometry;

    std::span<float> values;
    int* count = nullptr;
    RPoint lastPoint;  // of the stroke
};

/// The levels of a step sequence; each step that is drawn gets the chosen type as well.
class RStepSequencerGraph : public RBarGraph {
public:
    static constexpr int kNoStepType = -1;

    RSignalGenerator* generator = nullptr;  ///< has the types; null leaves them alone
    int stepType = kNoStepType;
    /// A step has got its type; its level follows.
    REvent<ROnItemParams<int>> OnStepTypeChange;

protected:
    void SetBar(int index, double value) override;
};
