#pragma once
#include <map>

#include "editor/owned_window.h"
#include "editor/setting.h"
#include "gui/controls/panel.h"

class RLayoutSwitch;
class RPlugin;
class RScroller;

/// The user has changed the parameter with this index in the effect's table.
using ROnPluginParameterChangeParams = ROnItemParams<int>;

/// Shows the parameters of an effect as their records describe them: in groups, rows and grids for the
/// editor's mode, and the advanced ones in a window of their own. The controls are tied to the records.
class RPluginParameters : public RPanel {
public:
    RPluginParameters(RControl* parent, const RString& name, bool framed = false, bool scrollable = false);

    /// Replaces all controls; null leaves none. The effect outlives them.
    void SetGroup(RPlugin* newPlugin, bool advanced = false);

    /// What shows a record: for a group its panel. Null for one that is not here, or stands in a caption.
    RControl* FindControl(int index) const;
    // For the effect's own controls. Only an effect that asks for areas has a right one.
    RControl* GetUserArea() const { return userArea; }
    RControl* GetRightArea() const { return rightArea; }

    /// Also for edits in the advanced window.
    REvent<ROnPluginParameterChangeParams> OnParameterEdited;

    // Options for the next `SetGroup`.
    bool everyGroupCollapsible = false;
    bool simpleLayout = false;  ///< the parameters at the left, and no areas

private:
    class Builder;

    bool Clear();
    /// The container that is shown for the present effect.
    RControl& GetBase() const;
    bool Scrolls() const;
    /// Returns the container for the parameters.
    RControl& BuildAreas();
    void BuildControls(bool advanced);
    RSetting GetSetting(int index);
    void OnAdvancedButton(const ROnClickParams&);

    RPlugin* plugin = nullptr;
    RLayoutSwitch& pages;
    RScroller* scroller;
    RControl& fillContainer;
    RControl *userArea = nullptr, *rightArea = nullptr;
    std::map<int, RControl*> controls;
    ROwnedWindow<RPluginParameters> advancedWindow;
};
