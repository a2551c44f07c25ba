/*
 * Shows the controls of one effect at a time and swaps them when another effect is set. SetGroup
 * clears the old controls, takes the new effect, has its controls built into the areas that
 * BuildAreas lays out, and brings the fitting page to the front. The pages are a plain container
 * and, on request, a scroller; GetBase chooses between them by the present effect, so its answer
 * can change with the effect. Edits reach the effect and the panel's listeners through the
 * settings made by GetSetting.
 */
#include "editor/shell/plugin_parameters.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "gui/controls/scroller.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"

// Members are initialized in the order of their declaration, and pages must come before the
// scroller and the plain container, which are added to it.
RPluginParameters::RPluginParameters(RControl* parent, const RString& name, bool framed, bool scrollable)
    : RPanel(parent, name, framed),
      pages(AddLayout<RLayoutSwitch>()),
      scroller(scrollable ? &pages.Add<RScroller>("container", RScroller::kVerticalBar) : nullptr),
      fillContainer(pages.Add<RContainer>("fillcontainer")) {
    if (scroller) scroller->flags.useParentHelp = true;
    pages.ShowOnly(scroller ? scroller : &fillContainer, false);
}

bool RPluginParameters::Scrolls() const {
    // An effect that fills the panel gets the plain container even where a scroller exists.
    // Without an effect an existing scroller stays in front.
    return scroller && !(plugin && plugin->description.fillPanel);
}

RControl& RPluginParameters::GetBase() const {
    return Scrolls() ? scroller->GetContainer() : fillContainer;
}

RControl* RPluginParameters::FindControl(int index) const {
    const auto found = controls.find(index);
    return found == controls.end() ? nullptr : found->second;
}

bool RPluginParameters::Clear() {
    // The advanced window goes first, as its controls are tied to the same effect. The map and the
    // area pointers are emptied before the controls they point to are deleted.
    advancedWindow.Close();
    controls.clear();
    userArea = rightArea = nullptr;
    return GetBase().DeleteChildren();
}

void RPluginParameters::SetGroup(RPlugin* newPlugin, bool advanced) {
    // Setting the same effect again does nothing, so changed options or another value of advanced
    // take hold only when the effect changes, if need be by way of null.
    if (newPlugin == plugin) return;
    bool hadFocus = false;
    WithoutLayout([&] {
        // Must run while plugin is still the old effect. Otherwise GetBase could pick the other
        // page, and the old controls would survive.
        hadFocus = Clear();
        plugin = newPlugin;
        if (plugin) BuildControls(advanced);
        pages.ShowOnly(Scrolls() ? scroller : &fillContainer, false);
    });
    if (!IsLaidOut()) return;
    if (Scrolls())
        scroller->Update();
    else
        fillContainer.DetectMinimalSize();
    Refresh();
    if (hadFocus) GetBase().MoveFocusNext();
}

RControl& RPluginParameters::BuildAreas() {
    RControl& base = GetBase();
    const RPluginDescription& description = plugin->description;
    if (simpleLayout) return base.AddLayout<RLayoutLeft>().Add<RContainer>("standard");
    // Here the effect's own controls share one container with the parameters, and there is no
    // right area.
    if (!description.customAreas) return *(userArea = &base);

    RLayout* column = nullptr;
    if (description.splitAreas) {
        RLayout& halves = base.AddLayout<RLayoutHorizontal>();
        RControl& left = halves.Add<RContainer>("left");
        rightArea = &halves.Add<RContainer>("right");
        if (description.fixedRightArea)
            rightArea->layoutRatio.x = 0;
        else
            left.flags.layoutRatioFromMinimalSize = rightArea->flags.layoutRatioFromMinimalSize = true;
        column = &left.AddLayout<RLayoutVertical>();
    } else if (description.fixedRightArea) {
        rightArea = &base.AddLayout<RLayoutRight>().Add<RContainer>("right");
        column = &base.AddLayout<RLayoutVertical>();
    } else {
        column = &base.AddLayout<RLayoutLeft>();
        rightArea = &base.AddClient<RContainer>("right");
    }
    RControl& standard = column->Add<RContainer>("standard");
    // Zero keeps the parameters at their own height and leaves the rest of the column to the user
    // area.
    standard.layoutRatio.y = 0;
    userArea = &column->Add<RContainer>("user");
    return standard;
}

RSetting RPluginParameters::GetSetting(int index) {
    RPluginParameterInfo& record = plugin->description.parameters[index];
    RSetting setting(record);
    // Of the others the effect hears through their host parameter.
    if (!record.adapter)
        setting = setting.Then([effect = plugin, index] {
            RDispatchArguments arguments(index);
            effect->Dispatch(EffectOperation::ParameterChanged, arguments);
        });
    return setting.Afterwards([this, index] { OnParameterEdited.Post({this, index}); });
}

void RPluginParameters::OnAdvancedButton(const ROnClickParams&) {
    if (advancedWindow) return advancedWindow->ActivateWindow();
    // This second panel is built as advanced and therefore gets no button for advanced settings,
    // so such windows do not nest.
    RPluginParameters& window =
        advancedWindow.Create(nullptr, REditor::Current().plugin.name + "Advanced", true, true);
    window.SetControlType(RControlType::Window);
    window.InitializeWindow(&GetRoot(), RTranslate("Advanced settings"), true);
    window.SetGroup(plugin, true);
    window.OnParameterEdited.Connect(this, [](RPluginParameters* panel, const auto& edit) {
        // Listeners get this panel as the sender, also when the edit was made in the window.
        panel->OnParameterEdited.Fire({panel, edit.item});
    });
    window.Show();
}
