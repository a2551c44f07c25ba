/*
 * Holds the curve's list, or the way to find somebody else's, and connects it to the editor that
 * shows it. Access is the way to the points: it takes the lock, asks the finder and falls back on
 * the graph's own list. Changes go through a short-lived Access, and listeners and the editor are
 * told after it has ended, since Update itself takes the lock again. UpdateMapping remembers the
 * editor, which Update and the destructor then use.
 */
#include "gui/graphs/envelope_graph.h"

#include "gui/graphs/graph_editor.h"

namespace {
constexpr int kFewestUnits = 3, kMostUnits = 100;

constexpr const char* kUsage[] = {
    "<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you can "
    "move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you can setup "
    "tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If there is a "
    "<i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to drag more "
    "accurately. Hold <control>Ctrl</control> to create a new point and remove any points above or below.",
    "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
    "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will be "
    "set. If there is a <i>smoothing controller</i>, zero size will be set.",
    "<control>Right mouse button</control> shows a context menu relevant to object under the cursor or the "
    "entire selection. Hold <control>Ctrl</control> to create or remove any points above or below.",
    "<control>Middle mouse button</control> drag creates a new point and removes any points above or below. "
    "It is equal to holding Ctrl and dragging using left mouse button.",
    "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is "
    "selected, the entire selection is modified.",
    "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected points.",
};

const RAxisRenderer* UnitLabels(RAxisRendererIntegers& labels, int units) {
    // Null means no override. That covers 0, which the grid menu stores for "Disable".
    if (units < kFewestUnits || units > kMostUnits) return nullptr;
    // The labels are built again only when their number differs, as this runs at each mapping. For
    // 16 units they run from 1 to 16.
    if (std::ssize(labels.GetLabels()) != units) labels.SetRange(1, units, 1);
    return &labels;
}
}  // namespace

// The locker is declared before the list, so it is initialised first and the finder runs with the
// lock held. Swapping the two members would break that.
REnvelopeGraph::Access::Access(const REnvelopeGraph& graph)
    : locker(graph.listLock), list(graph.findList ? graph.findList() : nullptr) {
    if (!list) list = &graph.ownList;
}

REnvelopeGraph::~REnvelopeGraph() {
    // The editor's axes may point at unitsX and unitsY, which end with this graph.
    if (shownIn) shownIn->axisX.overridingRenderer = shownIn->axisY.overridingRenderer = nullptr;
}

// --- The list ---

void REnvelopeGraph::SetList(RControlPointList* list, RSynchronizer* lock) {
    SetList([list] { return list; }, lock);
}

void REnvelopeGraph::SetList(ListFinder finder, RSynchronizer* lock) {
    findList = std::move(finder);
    listLock = lock;
    // The own list is emptied, so that a finder that returns null shows no leftovers from an
    // earlier CreateOwnList.
    ownList = {};
    // The drag knows its point by a number from the old list, which could mean another point in
    // the new one.
    EndDrag();
    Update();
}

void REnvelopeGraph::CreateOwnList(RControlPointList list) {
    // Without a finder, Access falls back on ownList.
    findList = nullptr;
    listLock = nullptr;
    ownList = std::move(list);
    EndDrag();
    Update();
}

void REnvelopeGraph::Update() {
    // Nothing to do until UpdateMapping has run once, or when the editor is gone. The mapping is
    // redone because the ranges and units belong to the list and may have changed with it.
    if (!shownIn) return;
    UpdateMapping(*shownIn);
    shownIn->Invalidate();
}

void REnvelopeGraph::NotifyChanged() {
    OnNotify.Post({this});
    Update();
}

void REnvelopeGraph::SetModified(bool changed) {
    if (notifiesAtOnce)
        OnNotify.Post({this});
    else
        modified = changed;
}

bool REnvelopeGraph::AnnounceModified() {
    // The flag is cleared before anybody is told, so a listener that leads back here does not
    // cause a second post.
    if (!std::exchange(modified, false)) return false;
    OnNotify.Post({this});
    return true;
}

void REnvelopeGraph::InsertPointAt(RGraphEditor& editor, RPoint pixel) {
    // The Access is a temporary of the condition and ends with it, so the lock is free by the time
    // NotifyChanged runs.
    if (MakeCanvas(editor, *GetPoints()).InsertPointAt(pixel)) NotifyChanged();
}

// --- In an editor ---

RGraphArea REnvelopeGraph::GetRange() const {
    const Access list = GetPoints();
    return {{list->minX, list->maxX}, {list->minY, list->maxY}};
}

void REnvelopeGraph::UpdateMapping(RGraphEditor& editor) {
    RGraphWithRanges::UpdateMapping(editor);
    shownIn = &editor;
    // Both values are read under one lock, which is released before the editor's axes are touched.
    const RPoint units = [&] {
        const Access list = GetPoints();
        return RPoint{list->overrideUnitsX, list->overrideUnitsY};
    }();
    editor.axisX.overridingRenderer = UnitLabels(unitsX, units.x);
    editor.axisY.overridingRenderer = UnitLabels(unitsY, units.y);
}

// The canvas works on the given list in place, so the Access or the copy behind the list has to
// outlive it.
REnvelopeCanvas REnvelopeGraph::MakeCanvas(const RGraphEditor& editor, RControlPointList& list) const {
    REnvelopeCanvas canvas(list, {editor.MapX({list.minX, list.maxX}), editor.GetGridX()},
                           {editor.MapY({list.minY, list.maxY}), editor.GetGridY()});
    canvas.minimumPoints = minimumPoints;
    canvas.maximumPoints = maximumPoints;
    return canvas;
}

void REnvelopeGraph::Describe(RXmlItem& info) const {
    for (const char* line : kUsage) RGraphEditor::AddUsage(info, line);
}

// --- Storing. Text is made and read aside, as a block may be waiting for the lock. ---

bool REnvelopeGraph::StoreXML(RXmlItem& item) const {
    CopyList().ReadWriteXML(RXmlContext::Store(item));
    return true;
}

void REnvelopeGraph::LoadXML(const RXmlItem& item) {
    RXmlItem source = item;
    RControlPointList loaded = CopyList();
    loaded.ReadWriteXML(RXmlContext::Load(source));
    // Just the swap needs the lock. The old points end up in loaded and are freed at the end of
    // the function, after the lock is released.
    std::swap(*GetPoints(), loaded);
}

void REnvelopeGraph::StorePreset(RXmlItem& preset) const {
    // The ranges go beside the points, so that a reader can tell which ranges the preset was made
    // for.
    const auto [x, y] = GetRange();
    preset.SetAttribute("minx", x.minimum);
    preset.SetAttribute("maxx", x.maximum);
    preset.SetAttribute("miny", y.minimum);
    preset.SetAttribute("maxy", y.maximum);
    StoreXML(preset);
}

void REnvelopeGraph::LoadPreset(const RXmlItem& preset) {
    LoadXML(preset);
    // LoadXML replaces the list silently, so the listeners and the mapping are brought up to date
    // here, with the lock free.
    NotifyChanged();
}
