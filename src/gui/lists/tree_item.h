#pragma once
#include "core/array.h"
#include "gui/lists/list_item.h"

/// A node of a tree control. Its identity is its name among its siblings. Whoever adds, removes or opens
/// nodes updates the control afterwards; that forgets deleted nodes by itself.
class RTreeItem : public RListItem {
public:
    template <class T, class... Arguments>
    T& AddChild(Arguments&&... arguments) {
        return static_cast<T&>(AddChild(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    RTreeItem& AddChild(std::unique_ptr<RTreeItem> child, int index = INT_MAX);
    void RemoveChild(const RTreeItem& child);
    /// Children that are made on demand are made anew when they are next needed.
    void DeleteSubItems();
    /// The same, but the children live on with the caller, as roots.
    RList<RTreeItem> ReleaseSubItems();

    const RList<RTreeItem>& GetChildren();
    /// Those that exist now: this makes none.
    const RList<RTreeItem>& GetLoadedChildren() const { return children; }
    bool AreChildrenLoaded() const { return !loadsOnDemand || loaded; }
    /// Whether the node can be opened. Nodes that load on demand override it to answer without loading.
    virtual bool HasChildren() { return !GetChildren().IsEmpty(); }
    /// The first of exactly this name, else the first that differs in case or accents, else null.
    RTreeItem* FindChild(const RString& name);
    /// This node or the first below it, depth first, whose `data` is `id`.
    RTreeItem* FindById(int64_t id);

    RTreeItem* GetParent() const { return parent; }
    RTreeItem* GetNextSibling() const { return GetSibling(1); }
    RTreeItem* GetPreviousSibling() const { return GetSibling(-1); }
    int GetDepth() const { return parent ? parent->GetDepth() + 1 : 0; }
    /// Whether `other` is this node or lies below it.
    bool Contains(const RTreeItem* other) const;
    /// The names from below the root down to this node, as a path.
    virtual RString GetFullPath() const;

    bool IsOpen() const { return open; }
    /// Closing deletes children that were made on demand.
    void SetOpen(bool newOpen);

protected:
    /// A node starts open, unless it makes its children on demand.
    explicit RTreeItem(bool loadsOnDemand = false) : loadsOnDemand(loadsOnDemand), open(!loadsOnDemand) {}
    /// Adds the children of a node that loads on demand.
    virtual void LoadChildren() {}

private:
    RTreeItem* GetSibling(int distance) const;
    void NumberChildrenFrom(int index);

    RList<RTreeItem> children;
    RTreeItem* parent = nullptr;
    int place = 0;  // among the parent's children
    const bool loadsOnDemand;
    bool loaded = false;
    bool open;
};

/// A node with any caption.
class RTreeControlItem : public RTreeItem {
public:
    explicit RTreeControlItem(RContentDataPtr content = {}) : content(std::move(content)) {}
    RContentDataPtr GetContent() const override { return content; }
    RString GetIdentity() const override { return content.GetText(); }
    /// Takes itself and its children from a description; gives the last node marked as selected, or null.
    RTreeControlItem* LoadFromXml(const RXmlItem& element);

    RContentDataPtr content;
};
