#pragma once
#include "gui/lists/tree_control.h"
#include "presets/preset_library.h"

/// One folder of a preset file.
class RPresetFolderNode final : public RTreeItem {
public:
    /// With nodes for all folders within. They are open, unless they were closed in the `earlier` node.
    RPresetFolderNode(const RPresetFolderTree& source, RTreeItem* earlier);

    RContentDataPtr GetContent() const override;
    RString GetIdentity() const override;

    const RXmlItem& element;
    const RPresetFolder folder;
};

/// The folders of a preset file, one of them the current one. Nothing here is announced.
class RPresetFolderTreeControl final : public RTreeControl {
public:
    using RTreeControl::RTreeControl;

    /// Shows another document, which has to live until the next. The view stays as it is.
    void ShowDocument(const RXmlItem& document, const RPresetFolder& current);
    RPresetFolderNode& GetCurrent() const;
    void SelectFolderOf(const RXmlItem& preset);

protected:
    void LoadItems(const RXmlItem&) override {}

private:
    /// As far as the way leads. Where a position does not fit, the last folder of the name is taken.
    void SelectFolder(const RPresetFolder& folder);
    void Select(RTreeItem& node);
};
