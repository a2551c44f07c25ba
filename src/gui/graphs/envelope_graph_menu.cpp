/*
 * Builds and runs the menu for the points under the cursor and for the list as a whole. The menu
 * stays open without the lock, so it holds its points by number and each change goes through
 * WithList, which takes the lock and compares the numbering with the one last known. If the points
 * were changed by others, or the graph or editor is gone, the window closes and nothing is edited.
 * Edit adds the search for the points and the notification; settings of the list go through
 * WithList and just update the view. Inserting and clearing wait until the modal loop has
 * returned.
 */
#include "gui/graphs/envelope_graph_menu.h"

#include <unordered_set>

#include "core/random.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/panel.h"
#include "gui/controls/selector.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/segment_icons.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"
#include "values/identifiers.h"

namespace {
constexpr int kWatchPeriod = 50;  // milliseconds
// Both ends lie within what UnitLabels in the graph accepts, so each choice gets its labels.
constexpr int kFewestGridLines = 3, kMostGridLines = 16;
constexpr double kRandomShare = 0.1;  // of the range
// Indexed by the state of the check box: 0 is off, 1 is on.
constexpr const char* kSmoothingTypeHelp[] = {"Slower, but usually gives less unnecessary curving.",
                                              "Faster, but can give unnecessary curving."};

RLayout& NewRow(RControl& parent) {
    return parent.AddLayout<RLayoutTop>();
}

RCheckBox& AddCheck(RLayout& row, const char* key, const char* title, const char* info,
                    RValueRef<int> state) {
    return row.Add<RCheckBoxWithInfo>(key, RTranslate(title), RTranslate(info), std::move(state));
}

RButton& AddButton(RLayout& row, const char* key, const char* title, const char* info, RStdIcon icon) {
    return row.Add<RButtonWithInfo>(key, RTranslate(title), RTranslate(info), icon);
}

RPanel& AddPanel(RControl& parent, const char* name) {
    RPanel& panel = NewRow(parent).Add<RPanel>(name);
    panel.SetCaption(RTranslate(name), RCaptionType::Small);
    return panel;
}

// The pointers lead into the list and come in its order, not in that of the numbers. They are good
// just while the lock is held and the array is not rearranged. Numbers that are no longer there
// are left out.
std::vector<RGraphPoint*> FindPoints(RControlPointList& list, const std::vector<uint32_t>& numbers) {
    const std::unordered_set<uint32_t> wanted(numbers.begin(), numbers.end());
    std::vector<RGraphPoint*> points;
    for (RGraphPoint& point : list.points)
        if (wanted.contains(point.number)) points.push_back(&point);
    return points;
}
}  // namespace

// --- Building ---

REnvelopeGraphMenu::REnvelopeGraphMenu(RGraphEditor& editor, REnvelopeGraph& graph, RPoint position,
                                       std::vector<uint32_t> pointNumbers, bool canInsert)
    : RWindowMenu("EnvelopeMenu"),
      editor(&editor),
      graph(&graph),
      mousePosition(position),
      numbers(std::move(pointNumbers)) {
    // A copy, so that the lock is not held while the controls are built. The pointers in points
    // lead into this copy and must not be kept beyond the constructor.
    RControlPointList list = *graph.GetPoints();
    // The state that WithList compares with from now on.
    knownPoints = list.NumberPoints();
    const Points points = FindPoints(list, numbers);
    const int count = static_cast<int>(points.size());

    AdoptStyle(&editor);
    // The first case wins. In a list of 5 points, 5 give "all points", 1 gives "Point properties"
    // and 3 give "Properties of 3 points"; the single point of a list of one counts as all.
    SetCaption(count == list.points.Count() ? RTranslate("Properties of all points")
               : count == 1                 ? RTranslate("Point properties")
                                            : RStringFormat(RTranslate("Properties of {0} points")) << count);
    SetControlType(RControlType::Window);
    AddOkCancel(false);

    RLayout& row = NewRow(*this);
    AddCheck(row, "DrawingMode", "Drawing mode",
             "Drawing mode hides smoothing and curvatures and lets you draw the shape.",
             ListSwitch(&RControlPointList::drawingMode));
    const auto isLocked = [](const RGraphPoint* point) { return point->flags & RGraphPoint::Excluded; };
    // The box starts ticked if all the points are locked. A mixed set starts unticked, and a
    // change by the user gives all of them the same state.
    AddCheck(row, "Locked", "Locked", "Locked points cannot be moved or changed.",
             PointFlag(std::ranges::all_of(points, isLocked), RGraphPoint::Excluded));
    AddListRows(list, canInsert);
    // The rows below take their first values from points[0], so there has to be one.
    if (points.empty()) {
        AddLayout<RLayoutOccupyBorder>(0, 2, 0, 0);
        return;
    }
    AddPointRows(list);
    AddCurvaturePanel(*points[0]);
    AddSmoothingPanel(*points[0]);
}

void REnvelopeGraphMenu::AddListRows(const RControlPointList& list, bool canInsert) {
    RLayout& snapping = NewRow(*this);
    // Snapping is offered just for an axis whose grid has lines to snap to.
    if (editor->GetGridX().GetLineCount() > 0) AddSnapBox(snapping, "SnaptogridX", "Snap to grid X", false);
    if (editor->GetGridY().GetLineCount() > 0) AddSnapBox(snapping, "SnaptogridY", "Snap to grid Y", true);

    RLayout& row = NewRow(*this);
    if (canInsert) {
        RButton& insert =
            AddButton(row, "Insert", "Insert point", "Creates a point at mouse position.", RStdIcon::Pencil);
        // The button has no handler: its value ends the modal loop, and ExecuteMenu inserts the
        // point afterwards.
        insert.modalValue = kInsertPoint;
        insert.SetEnabled(list.points.Count() < graph->maximumPoints);
    }
    if (graph->askForSteps)
        AddButton(row, "StepSequencer", "Step sequencer", "Generates the envelope from step sequencer.",
                  RStdIcon::Process)
            .OnClick.Connect(this, &REnvelopeGraphMenu::OnStepSequencer);
}

void REnvelopeGraphMenu::AddSnapBox(RLayout& row, const char* key, const char* title, bool vertical) {
    RCheckBox& box =
        AddCheck(row, key, title, "In snap to grid mode most operations are moved to the nearest grid.",
                 ListSwitch(vertical ? &RControlPointList::snapToGridY : &RControlPointList::snapToGridX));
    RButton& button = box.AddLayout<RLayoutRight>().Add<RButton>("Menu", RStdIcon::Process);
    button.OnClick.Connect(this, &REnvelopeGraphMenu::OnGridMenu);
    // Both buttons share OnGridMenu, which tells them apart by this pointer.
    if (vertical) verticalGridButton = &button;
}

void REnvelopeGraphMenu::AddPointRows(const RControlPointList& list) {
    RLayout& row = NewRow(*this);
    // Distributing leaves the outer two points in place, so with two there would be nothing to
    // move.
    if (numbers.size() > 2)
        AddButton(row, "Distribute", "Distribute points", "Makes all points equally spaced.",
                  RStdIcon::Process)
            .OnClick.Connect(this, &REnvelopeGraphMenu::OnDistribute);
    AddButton(row, "Randomize", "Randomize", "Modifies Y coordinates slightly.", RStdIcon::Process)
        .OnClick.Connect(this, &REnvelopeGraphMenu::OnRandomize);
    RButton& clear = AddButton(row, "Clear", "Clear points", "Deletes all points.", RStdIcon::Delete);
    // As with inserting, the work is done by ExecuteMenu after the window has closed.
    clear.modalValue = kClearPoints;
    clear.SetEnabled(list.points.Count() > graph->minimumPoints);
}

void REnvelopeGraphMenu::AddCurvaturePanel(const RGraphPoint& first) {
    RPanel& panel = AddPanel(*this, "Curvature");
    typeSelector = &NewRow(panel).Add<RSelector>("Value");
    typeSelector->SetControlType(RControlType::NoBackground);
    // Items are added in the order of the types, so the selected index is the type itself.
    // PointSetting and OnCurvatureChange both depend on that.
    for (int type = 0; type < kGraphPointTypeCount; type++) {
        // The item is given a pointer to the icon, so the menu owns the bitmap and keeps it alive.
        const RBitmap& icon = AddOwnedObject<RBitmap>(
            DrawSegmentIcon(static_cast<RGraphPointType>(type), editor->GetColor(RStdColor::Shape)));
        RContentDataPtr item =
            RContentDataPtr::CreateFromLiteral(kGraphPointTypes.NameOf(type), &icon, RImagePosition::Above);
        item.Edit().textFlags = kCenteredCaptionText;
        typeSelector->AddItem(item);
    }
    typeSelector->SetSelectedRef(
        PointSetting(first.type, [](RGraphPoint& point, int type) { point.type = type; }));
    typeSelector->OnNotify.Connect(this, &REnvelopeGraphMenu::OnCurvatureChange);
    // Called once by hand to give the type shown at the start its help text.
    OnCurvatureChange({});
    AddButton(NewRow(panel), "Clear", "Clear curvature",
              "Makes the curvature default value, thus straight line.", RStdIcon::Delete)
        .OnClick.Connect(this, &REnvelopeGraphMenu::OnClearCurvature);
}

void REnvelopeGraphMenu::AddSmoothingPanel(const RGraphPoint& first) {
    RPanel& panel = AddPanel(*this, "Smoothing");
    // The boxes show the state of the first point, even if the others differ.
    const auto flag = [&](RGraphPoint::Flag bit) { return PointFlag(first.flags & bit, bit); };
    RLayout& row = NewRow(panel);
    AddCheck(row, "LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides.",
             flag(RGraphPoint::OneSmoothing));
    AddCheck(row, "Proportional", "Proportional",
             "If enabled the smoothing area size will be defined by the smaller side.",
             flag(RGraphPoint::SymmetricWindow));
    RCheckBox& faster = AddCheck(
        NewRow(panel), "FasterSmoothness", "Faster smoothing",
        "Enables slightly faster algorithm, which can however often cause unnecessary curving.",
        PointSetting(first.smoothingType, [](RGraphPoint& point, int on) { point.smoothingType = on; }));
    const auto showHelp = [](RCheckBox* box, const ROnNotifyParams&) {
        box->SetHelp(RTranslate(kSmoothingTypeHelp[box->IsChecked()]));
    };
    faster.OnNotify.Connect(&faster, showHelp);
    // The handler runs on changes alone, so the first help text is set here.
    showHelp(&faster, {});
    AddButton(NewRow(panel), "Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled.",
              RStdIcon::Delete)
        .OnClick.Connect(this, &REnvelopeGraphMenu::OnClearSmoothing);
}

RValueRef<int> REnvelopeGraphMenu::ListSwitch(int8_t RControlPointList::*setting) {
    // The list is read afresh at each look, under the lock. Without a graph the switch shows as
    // off.
    return {[=, this] { return graph && (*graph->GetPoints()).*setting != 0; },
            [=, this](int on) {
                // The lock is released when WithList returns, so Update can take it again.
                // Listeners are not told, as a switch does not move a point.
                if (WithList([&](RControlPointList& list) { list.*setting = on != 0; })) graph->Update();
            }};
}

RValueRef<int> REnvelopeGraphMenu::PointSetting(int start, std::function<void(RGraphPoint&, int)> write) {
    // Reader and writer share this value, which outlives the call because both hold it. The
    // control shows what was last chosen here and does not read the points again, as several of
    // them may differ. Until the user changes it, each point keeps its own setting.
    const auto shown = std::make_shared<int>(start);
    return {[shown] { return *shown; },
            [=, this](int value) {
                *shown = value;
                Edit([&](RControlPointList&, const Points& points) {
                    for (RGraphPoint* point : points) write(*point, value);
                });
            }};
}

RValueRef<int> REnvelopeGraphMenu::PointFlag(bool start, RGraphPoint::Flag flag) {
    return PointSetting(start, [flag](RGraphPoint& point, int on) {
        // Only the one bit changes: with flags 0101 and flag 0100, switching off leaves 0001. The
        // cast is there because the bit operations are done in int.
        point.flags = static_cast<uint8_t>(on ? point.flags | flag : point.flags & ~flag);
    });
}

// --- Showing ---

void REnvelopeGraphMenu::ExecuteMenu() {
    SetOwner(editor);
    PrepareForDisplay();
    MoveOnScreen(editor->GetScreenOrigin() + mousePosition);
    // Lets the menu notice changes from outside even while the user does nothing in it.
    SetTimer(kWatchPeriod);
    const int result = ShowModal();
    KillTimer();
    // Graph and editor may have ended while the menu was open, so both are checked again. The
    // insertion goes by position, not by number, so it does not need the numbering to be
    // unchanged.
    if (result == kInsertPoint && editor && graph) graph->InsertPointAt(*editor, mousePosition);
    // Goes through Edit, so nothing is deleted if the points have changed since the menu last saw
    // them.
    if (result == kClearPoints) ClearPoints();
}

void REnvelopeGraphMenu::OnTimer() {
    // Empty work: the check in WithList is what counts, and it closes the window when the points
    // are no longer the known ones.
    WithList([](RControlPointList&) {});
}

// Runs the work under the lock, and returns true just when it was run. The work must not call
// anything that takes the lock again, such as Update; callers do that afterwards.
bool REnvelopeGraphMenu::WithList(const std::function<void(RControlPointList&)>& work) {
    if (graph && editor) {
        const REnvelopeGraph::Access list = graph->GetPoints();
        if (list->NumberPoints() == knownPoints) {
            work(*list);
            // The work may have added, removed or moved points, so the state is noted anew.
            // Otherwise the menu would take its own edit for one from outside and close.
            knownPoints = list->NumberPoints();
            return true;
        }
    }
    // Reached after the block above has released the lock.
    CloseWindow();
    return false;
}

void REnvelopeGraphMenu::Edit(const std::function<void(RControlPointList&, const Points&)>& change) {
    // The points are searched for at each edit, as their addresses may have changed since the last
    // one. The notification waits until the lock is free.
    if (WithList([&](RControlPointList& list) { change(list, FindPoints(list, numbers)); }))
        graph->NotifyChanged();
}

// --- Commands ---

void REnvelopeGraphMenu::OnGridMenu(const ROnClickParams& params) {
    const auto units = params.sender == verticalGridButton ? &RControlPointList::overrideUnitsY
                                                           : &RControlPointList::overrideUnitsX;
    int current = 0;
    // Just reads the present value, to tick its item. If the list has changed, the menu is closing
    // and there is nothing to ask.
    if (!WithList([&](RControlPointList& list) { current = list.*units; })) return;
    RMenu menu;
    const auto add = [&](const RString& text, int lines) {
        menu.AddItem(text, lines == current ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff, lines);
    };
    add(RTranslate("Disable"), 0);
    for (int lines = kFewestGridLines; lines <= kMostGridLines; lines++)
        add(RString::FromInteger(lines), lines);
    // The user may take any time here, so the lock is not held, and the second WithList checks the
    // points again before it writes. No choice leaves the units as they are.
    const std::optional<int64_t> chosen = menu.Ask(*this);
    if (chosen && WithList([&](RControlPointList& list) { list.*units = static_cast<int>(*chosen); }))
        graph->Update();
}

void REnvelopeGraphMenu::OnStepSequencer(const ROnClickParams&) {
    if (!graph) return;
    // A copy, as the graph may end while the window is open.
    REnvelopeGraph::Steps steps = graph->steps;
    // Range and base are taken from the graph each time, as they may have changed since the steps
    // were kept. The levels stay as the user left them.
    steps.range = graph->GetRange().y;
    steps.base = steps.range.Clamp(graph->fillBase);
    // The first time there are 8 steps, all level with the base.
    if (steps.count == 0) {
        steps.count = 8;
        steps.levels.fill(static_cast<float>(steps.base));
    }
    const RWeakPtr<RControl> self = this;
    // The function is copied before the call, because the graph's own one would be destroyed with
    // the graph while it runs.
    const bool confirmed = std::function(graph->askForSteps)(*this, steps);
    // Either may have ended while the window was open. The menu is checked first, since reading
    // graph needs the menu to exist.
    if (!self || !graph) return;
    // Kept even when the user cancelled, so that the next time starts from the same steps.
    graph->steps = steps;
    if (!confirmed) return;
    Edit([&](RControlPointList& list, const Points&) {
        list.points.Clear();
        // One point stands at the start of each step. With 8 steps over 0 to 1 they are at 0,
        // 0.125 and so on up to 0.875, and none is put at the end. Levels are clamped, as they may
        // come from a time with another range.
        for (int i = 0; i < steps.count; i++)
            list.points.Append({.x = list.minX + (list.maxX - list.minX) * i / steps.count,
                                .y = steps.range.Clamp(steps.levels[i]),
                                .type = GraphStairs});
    });
    // The numbers held by the menu belong to points that have just been replaced, so it does not
    // stay open.
    EndModal(kModalOk);
}

void REnvelopeGraphMenu::OnDistribute(const ROnClickParams&) {
    Edit([](RControlPointList& list, const Points& points) {
        const int last = static_cast<int>(points.size()) - 1;
        // The outer points stay and those between get equal distances: x values of 0, 0.1, 0.9 and
        // 1 become 0, 1/3, 2/3 and 1. With fewer than three points the loop does not run, so there
        // is no division by zero.
        for (int i = 1; i < last; i++)
            points[i]->x = points[0]->x + i * ((points[last]->x - points[0]->x) / last);
        // A moved point may have passed others that are not in the set. After sorting, the
        // pointers may lead to different points and must not be used again.
        list.SortPoints();
        list.ValidatePoints();
    });
}

void REnvelopeGraphMenu::OnRandomize(const ROnClickParams&) {
    Edit([](RControlPointList& list, const Points& points) {
        for (RGraphPoint* point : points)
            point->y += RRandom::NextNoise() * (list.maxY - list.minY) * kRandomShare;
        list.ValidatePoints();
    });
}

void REnvelopeGraphMenu::OnClearCurvature(const ROnClickParams&) {
    Edit([](RControlPointList&, const Points& points) {
        // Zero is the middle of the -1 to 1 that a curvature drag can set.
        for (RGraphPoint* point : points) point->cx = point->c = 0;
    });
}

void REnvelopeGraphMenu::OnClearSmoothing(const ROnClickParams&) {
    Edit([](RControlPointList&, const Points& points) {
        for (RGraphPoint* point : points) point->smoothX1 = point->smoothX2 = 0;
    });
}

void REnvelopeGraphMenu::OnCurvatureChange(const ROnNotifyParams&) {
    // The selected index is used as the type, so an item has to be selected; the constructor sees
    // to that before the first call.
    typeSelector->SetHelp(RTranslate(kGraphPointTypeInfos[typeSelector->GetSelected()].help));
}

void REnvelopeGraphMenu::ClearPoints() {
    // Locked points are passed over and stay. The index of each other point comes from its
    // distance to the start of the array.
    Edit([](RControlPointList& list, const Points& points) {
        // From the end, so that the others stay where they are.
        for (auto point = points.rbegin(); point != points.rend(); ++point)
            if (!(*point)->IsLocked()) list.points.RemoveAt(static_cast<int>(*point - list.points.Data()));
    });
}
