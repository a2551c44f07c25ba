/*
 * Turns the elements of a description into objects by looking their names up in tables.
 * `CreateChildren` walks the sub-items: a layout is added to the parent and its element is walked
 * in turn for the same parent, while a control is created first and then loads itself from its
 * element. The built-in tables are constant and need no lock; the registered creators are shared
 * between threads and are touched only under the mutex.
 */
#include "gui/layout/xml_loader.h"

#include <mutex>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/color_button.h"
#include "gui/controls/color_editor.h"
#include "gui/controls/combo_edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/panel.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/splitter.h"
#include "gui/controls/static.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/tracker.h"
#include "gui/controls/vector_editor.h"
#include "gui/controls/zoomer.h"
#include "gui/dialogs/files/directory_tree.h"
#include "gui/dialogs/files/file_list_box.h"
#include "gui/dialogs/files/file_selector.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/corner_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/switch_layout.h"
#include "gui/lists/menu_bar.h"
#include "gui/lists/tree_control.h"
#include "xml/xml_item.h"

namespace {
using LayoutCreator = RLayout& (*)(RControl& owner);

// Gives each layout class a plain function of the same signature, so that its address fits into
// the table.
template <class T>
RLayout& Layout(RControl& owner) {
    return owner.AddLayout<T>();
}
// `RXmlLoader::Control` can pass on only constants that are template arguments. The second text is
// not one of them, so the edit controls have this creator instead.
template <class T>
RControl& EditWithKeyboard(RControl& parent) {
    return parent.Add<T>(RString(), RString(), true);
}

// `CreateChildren` looks here before it looks for controls, so a control registered under one of
// these names would never be created from a description.
constexpr std::pair<const char*, LayoutCreator> kLayouts[] = {
    {"grid", Layout<RLayoutGrid>},         {"top", Layout<RLayoutTop>},
    {"left", Layout<RLayoutLeft>},         {"right", Layout<RLayoutRight>},
    {"bottom", Layout<RLayoutBottom>},     {"corner", Layout<RLayoutCorner>},
    {"vertical", Layout<RLayoutVertical>}, {"horizontal", Layout<RLayoutHorizontal>},
    {"overlay", Layout<RLayoutSwitch>},    {"occupyborder", Layout<RLayoutOccupyBorder>},
};

constexpr std::pair<const char*, RXmlLoader::Creator> kControls[] = {
    {"control", RXmlLoader::Control<RControl>},
    {"panel", RXmlLoader::Control<RPanel>},
    {"container", RXmlLoader::Control<RContainer>},
    {"static", RXmlLoader::Control<RStatic>},
    {"multilinestatic", RXmlLoader::Control<RStaticMultiLine>},
    {"button", RXmlLoader::Control<RButton>},
    {"repeaterbutton", RXmlLoader::Control<RRepeaterButton>},
    {"checkbox", RXmlLoader::Control<RCheckBox>},
    {"comboedit", RXmlLoader::Control<RComboEdit>},
    {"edit", EditWithKeyboard<REdit>},
    {"multilineedit", EditWithKeyboard<RMultiLineEdit>},
    {"tabset", RXmlLoader::Control<RTabSet>},
    {"progressbar", RXmlLoader::Control<RProgressBar>},
    {"scrollbar", RXmlLoader::Control<RScrollBar>},
    {"tracker", RXmlLoader::Control<RTracker>},
    {"rotator", RXmlLoader::Control<RRotator>},
    {"knob", RXmlLoader::Control<RKnob>},
    {"zoomer", RXmlLoader::Control<RZoomer>},
    {"splitter", RXmlLoader::Control<RSplitter>},
    {"switcher", RXmlLoader::Control<RSwitcher>},
    {"vector2deditor", RXmlLoader::Control<RVector2DEditor>},
    {"listbox", RXmlLoader::Control<RListBox>},
    {"menubar", RXmlLoader::Control<RMenuBar>},
    {"treecontrol", RXmlLoader::Control<RTreeControl>},
    {"directorytree", RXmlLoader::Control<RDirectoryTreeControl>},
    {"filelistbox", RXmlLoader::Control<RFileListBox>},
    {"fileselector", RXmlLoader::Control<RFileSelector>},
    {"coloreditor", RXmlLoader::Control<RColorEditor>},
    {"colorselectbutton", RXmlLoader::Control<RColorSelectButton>},
    // "grapheditor" and "signalgeneratoreditor" come through `Register`
};

// Editors may run on different threads.
std::mutex registryMutex;
// Guarded by `registryMutex`. Only the pointer to a name is kept, so the text has to live as long
// as the program, as a literal does.
std::vector<std::pair<const char*, RXmlLoader::Creator>> registered;

// Null when no row has the name. The return type is taken from `rows[0]` without evaluating it, so
// an empty `registered` is fine.
template <class Rows>
auto FindCreator(const Rows& rows, const RString& name) -> decltype(rows[0].second) {
    for (const auto& [element, creator] : rows)
        if (name.EqualsNoCase(element)) return creator;
    return nullptr;
}

// Built-in names win over registered ones. The lock ends with the search, before the caller runs
// the creator, so a control that loads children of its own can come back here without a deadlock.
RXmlLoader::Creator FindControlCreator(const RString& name) {
    if (const auto creator = FindCreator(kControls, name)) return creator;
    const std::lock_guard lock(registryMutex);
    return FindCreator(registered, name);
}

// The control is already a child of its parent when it gets here. After a failure it is deleted,
// so the reference is dead once an exception leaves this function.
void LoadControl(RControl& control, const RXmlItem& element, bool addToLayout) {
    RControl& parent = *control.GetParent();
    try {
        control.Load(element);
        RLayout* layout = parent.GetLastLayout();
        // Asked after `Load`, so the answer reflects what loading has done. The client control of
        // the parent stays out of the layout, and so does any control while the parent has no
        // layout.
        if (!addToLayout || !layout || parent.GetClientControl() == &control) return;
        layout->Insert(control);
        layout->LoadControlFromXml(control, element);
    } catch (...) {
        parent.DeleteChild(control);
        throw;
    }
}
}  // namespace

// The pointers lead into the description, which has to outlive them. Without an element "items"
// the result is empty.
std::vector<const RXmlItem*> RXmlLoader::GetItems(const RXmlItem& element) {
    std::vector<const RXmlItem*> found;
    if (const RXmlItem* list = element.FindSubItem("items"))
        for (const RXmlItem& item : list->GetSubItems())
            if (item.GetName().EqualsNoCase("item")) found.push_back(&item);
    return found;
}

// Search and insertion share one lock; otherwise two threads could both miss a name and both add
// it. A second creator for a name is dropped without an error, even if the letter case differs.
void RXmlLoader::Register(const char* element, Creator creator) {
    const std::lock_guard lock(registryMutex);
    if (!FindCreator(registered, element)) registered.emplace_back(element, creator);
}

void RXmlLoader::CreateChildren(RControl& parent, const RXmlItem& element, bool addToLayout) {
    for (const RXmlItem& item : element.GetSubItems()) {
        if (const LayoutCreator createLayout = FindCreator(kLayouts, item.GetName())) {
            // A layout is not a parent itself: the controls inside its element become children of
            // `parent` and join the layout through `GetLastLayout`. That is why the layout has to
            // exist before the recursion, which always passes true.
            createLayout(parent).LoadFromXml(item);
            CreateChildren(parent, item, true);
        } else if (const Creator create = FindControlCreator(item.GetName())) {
            // The recursion does not enter a control's element; what is inside is left to its
            // `Load`.
            LoadControl(create(parent), item, addToLayout);
        }
    }
}
