#pragma once
#include <optional>

#include "gui/controls/panel.h"
#include "gui/controls/window.h"

class RListBox;
class RSplitter;
class RTreeControl;
class RTreeItem;

/// Picks one of many named items: their groups stand in a tree, and beside it the items of the selected
/// group. Without groups one list fills the control.
class RStringListBoxWithTree : public RContainer {
public:
    RStringListBoxWithTree(RControl* parent, const RString& name, const RString& rootText);

    /// The last text is the item's name; those before it name its groups from the top down.
    void AddItem(const RArray<RString>& path, int64_t value);
    /// Throws when no item has the value.
    void SelectItem(int64_t value);
    /// Of the current row; a group may have none.
    std::optional<int64_t> GetValue() const;

    void Update() override;
    void Arrange() override;

    /// Posted for a double click on a list that has rows.
    REvent<ROnNotifyParams> OnItemActivated;

private:
    struct Entry {
        RTreeItem* group;
        RString name;
        int64_t value;
    };

    RListBox& GetShownList() const;
    void ShowGroups(bool show);
    template <class Params>
    void OnTreeChange(const Params&) {
        Update();
    }
    void OnListDoubleClick(const ROnClickParams&);

    RSplitter& splitter;
    RTreeControl& tree;
    RListBox &list, &singleList;
    std::vector<Entry> entries;
};

/// The selector in a window with OK and Cancel.
///
///     RStringListBoxWithTreeWindow window("ParameterSelector", "Select parameter", "Global");
///     window.selector.AddItem({"Filter 1", "Frequency"}, index);
///     if (const auto chosen = window.Ask(*this)) ...
class RStringListBoxWithTreeWindow : public RWindow {
public:
    RStringListBoxWithTreeWindow(const RString& name, const RString& title, const RString& rootText);
    /// Waits for the value. There is none either when `asker` was deleted meanwhile.
    std::optional<int64_t> Ask(RControl& asker);

    RStringListBoxWithTree& selector;

private:
    void OnItemActivated(const ROnNotifyParams&) { EndModal(kModalOk); }
};
