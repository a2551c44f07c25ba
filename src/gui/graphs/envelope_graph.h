#pragma once
#include <array>
#include <functional>

#include "core/event.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/envelope_drag.h"
#include "gui/graphs/graph.h"

class RControl;

/// A curve through points that the user draws. It shows a list of its own, or edits somebody else's in place.
///
///     graph.SetList(&settings.envelope, generator.GetLock());
///     graph.OnNotify.Connect(this, &RMyWindow::OnShapeChanged);
///     editor.AddGraph(graph);
class REnvelopeGraph : public RGraphWithRanges {
public:
    /// For a list that may be replaced while it is shown. It is asked with the lock held; null while none is
    /// there.
    using ListFinder = std::function<RControlPointList*()>;

    /// The list, with its lock held for as long as this lives.
    class Access {
    public:
        explicit Access(const REnvelopeGraph& graph);
        RControlPointList& operator*() const { return *list; }
        RControlPointList* operator->() const { return list; }

    private:
        RLocker locker;
        RControlPointList* list;
    };

    /// What the step sequencer of the menu edits. It is kept for the next time, but not stored.
    struct Steps {
        int count = 0;  ///< 0 before the first time
        std::array<float, 32> levels{};
        RGraphRange range;
        double base = 0;
    };

    REnvelopeGraph() { SetFlag(GraphEmphasis); }
    ~REnvelopeGraph() override;

    // These end a drag. The lock is held for every look at the list, and never while anybody is told.
    void SetList(RControlPointList* list, RSynchronizer* lock = nullptr);
    void SetList(ListFinder finder, RSynchronizer* lock);
    void CreateOwnList(RControlPointList list = {});
    Access GetPoints() const { return Access(*this); }
    /// The list was changed from outside.
    void Update();
    /// The same, and the listeners hear of it.
    void NotifyChanged();
    /// As a click in the menu does.
    void InsertPointAt(RGraphEditor& editor, RPoint pixel);

    void StorePreset(RXmlItem& preset) const;
    void LoadPreset(const RXmlItem& preset);
    /// A small picture of a preset; none for one that was made for other ranges (envelope_preview.cpp).
    std::optional<RContentDataPtr> CreatePreview(const RXmlItem& preset, const RControl& control) const;
    static void DrawPreview(const RControlPointList& list, RDrawer& drawer, RColorOp op);

    RGraphArea GetRange() const override;
    void UpdateMapping(RGraphEditor& editor) override;
    void Paint(RGraphEditor& editor, RDrawer& drawer) override;
    bool OnMouseEvent(RGraphEditor& editor, const RSystemEvent& event) override;
    void OnCaptureLost(RGraphEditor& editor) override;
    std::optional<RStdCursor> GetCursor(const RGraphEditor& editor, RPoint point) const override;
    void Describe(RXmlItem& info) const override;
    bool StoreXML(RXmlItem& item) const override;
    void LoadXML(const RXmlItem& item) override;

    /// Posted when the user has changed the curve.
    REvent<ROnNotifyParams> OnNotify;
    bool notifiesAtOnce = true;  ///< or else when the button is released
    int minimumPoints = 0, maximumPoints = RControlPointList::kMostPoints;
    double fillBase = 0;
    std::function<RString(RPointF value)> pointText;  ///< of a dragged point, in place of the editor's
    Steps steps;
    /// Shows a step sequencer and waits; true when the user confirmed. The menu offers none without it.
    std::function<bool(RControl& owner, Steps& steps)> askForSteps;

private:
    REnvelopeCanvas MakeCanvas(const RGraphEditor& editor, RControlPointList& list) const;
    RControlPointList CopyList() const { return *GetPoints(); }
    void SetModified(bool changed);
    bool AnnounceModified();
    void EndDrag();
    void ShowDrag(RGraphEditor& editor, RDrawer& drawer, const REnvelopeCanvas& canvas) const;

    // envelope_graph_input.cpp
    struct Input;
    enum class Outcome;
    Outcome Handle(REnvelopeCanvas& canvas, const Input& input);
    Outcome OnLeftButtonDown(REnvelopeCanvas& canvas, const Input& input);
    Outcome OnDoubleClick(REnvelopeCanvas& canvas, const Input& input);
    Outcome OnMove(REnvelopeCanvas& canvas, const Input& input);
    void ShowMenu(RGraphEditor& editor, RPoint pixel);

    ListFinder findList;
    RSynchronizer* listLock = nullptr;
    mutable RControlPointList ownList;
    RWeakPtr<RGraphEditor> shownIn;
    RAxisRendererIntegers unitsX, unitsY;

    std::optional<REnvelopeDrag> drag;
    RPoint lastPosition;
    uint64_t knownPoints = 0;  // what `NumberPoints` said after the last step of the mouse
    bool interrupted = false;  // the buttons that are held were pressed on other points
    bool modified = false;
};
