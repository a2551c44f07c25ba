#pragma once
#include "gui/dialogs/window_menu.h"
#include "gui/graphs/envelope_graph.h"
#include "values/value_ref.h"

class RButton;
class RSelector;

/// The settings of some points of a curve, and what can be done with them. Changes count at once. The menu
/// closes by itself when points come or go behind its back.
class REnvelopeGraphMenu : public RWindowMenu {
public:
    /// The points are given by their numbers; `position` is where "Insert point" puts one.
    REnvelopeGraphMenu(RGraphEditor& editor, REnvelopeGraph& graph, RPoint position,
                       std::vector<uint32_t> numbers, bool canInsert);

    /// Shows the menu at the pointer and waits. The editor and the graph may be gone afterwards.
    void ExecuteMenu();
    void OnTimer() override;

private:
    enum Result { kInsertPoint = 10, kClearPoints = 12 };
    using Points = std::vector<RGraphPoint*>;

    void AddListRows(const RControlPointList& list, bool canInsert);
    void AddSnapBox(RLayout& row, const char* key, const char* title, bool vertical);
    void AddPointRows(const RControlPointList& list);
    void AddCurvaturePanel(const RGraphPoint& first);
    void AddSmoothingPanel(const RGraphPoint& first);
    RValueRef<int> ListSwitch(int8_t RControlPointList::*setting);
    /// Shows `start` until the user chooses, which changes all points.
    RValueRef<int> PointSetting(int start, std::function<void(RGraphPoint&, int)> write);
    RValueRef<int> PointFlag(bool start, RGraphPoint::Flag flag);

    /// Works on the list under its lock; false, and the menu closes, when it is no longer the one it was.
    bool WithList(const std::function<void(RControlPointList&)>& work);
    /// The same for a change of the menu's points, which is announced.
    void Edit(const std::function<void(RControlPointList&, const Points&)>& change);

    void OnGridMenu(const ROnClickParams& params);
    void OnStepSequencer(const ROnClickParams&);
    void OnDistribute(const ROnClickParams&);
    void OnRandomize(const ROnClickParams&);
    void OnClearCurvature(const ROnClickParams&);
    void OnClearSmoothing(const ROnClickParams&);
    void OnCurvatureChange(const ROnNotifyParams&);
    void ClearPoints();

    RWeakPtr<RGraphEditor> editor;
    RWeakPtr<REnvelopeGraph> graph;
    const RPoint mousePosition;
    const std::vector<uint32_t> numbers;
    uint64_t knownPoints = 0;
    RButton* verticalGridButton = nullptr;
    RSelector* typeSelector = nullptr;
};
