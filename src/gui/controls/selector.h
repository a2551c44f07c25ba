#pragma once
#include "gui/controls/content_data.h"
#include "gui/controls/control.h"
#include "values/value_holder.h"

/// A row or a column of equal cells of which one is selected. The user's choice posts `OnNotify`.
///
/// Its items are the choices of a value, or are added one by one and counted by an integer. After a change of
/// either from outside, call `Update`.
class RSelector : public RControl {
public:
    RSelector(RControl* parent, const RString& name, RValueHolder value = {});

    /// Replaces all items.
    void SetValue(RValueHolder newValue);
    RValue* GetValue() const { return value.Get(); }
    void AddItem(RContentDataPtr content);
    int GetItemCount() const { return static_cast<int>(items.size()); }

    int GetSelected() const { return Limit(selected.get()); }
    void SetSelected(int index, bool notify = false);
    /// Add the items first: the index is limited to them.
    void SetSelectedRef(RValueRef<int> reference, bool notify = false);

    /// In own coordinates; empty for an index without an item.
    RRect GetItemRect(int index) const;
    /// -1 beside the items.
    int HitTestItem(RPoint own) const;

    void Update() override;
    void Arrange() override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    RPoint GetContentSize() const override;
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;

    bool vertical = false;
    bool bevelled = false;      ///< the selected cell is a solid gradient
    bool alwaysTinted = false;  ///< not only while it has the focus

private:
    int Limit(int index) const { return std::max(std::min(index, GetItemCount() - 1), 0); }
    bool KeepsState() const;
    void DrawSelection(RDrawer& drawer, const RRect& cell) const;
    void SetHoveredItem(int index);

    std::vector<RContentDataPtr> items;
    RValueRef<int> selected = 0;
    RValueHolder value;
    int hoveredItem = -1, paintedItem = -1;
};
