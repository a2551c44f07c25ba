/*
 * Builds the simple view of an editor whose plug-in has active presets and switches between it and
 * the container for the full view. Both are made at once and stay; the flag
 * activePresets.isEditing decides which one is visible, and both edit buttons are tied to it.
 * Choosing in the selector changes the current preset, which the plug-in then loads. The container
 * that is returned is still empty, for the caller to fill.
 */
#include "editor/modulation/active_preset_panel.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/modulation/active_preset_controls.h"
#include "editor/setting.h"
#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/color_box.h"
#include "gui/controls/selector.h"
#include "gui/controls/static.h"
#include "gui/graphs/peak_meter.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "module/module.h"

namespace {

constexpr const char* kMetersHelp =
    "<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels. The meter "
    "always shows actual channels being processed, thus in M/S mode, it shows mono and stereo channels. Each "
    "of the meters contains a box with maximum value. Click on the box to reset the value. "
    "<p><value>In</value> shows an input peak meter. <p><value>Out</value> shows an output peak meter. It is "
    "recommended to keep the output below 0dB.";

constexpr int kMargin = 10;
constexpr RPoint kMeterGap{2, 2};
// The axis and the reduction meter both take their lowest value from here, for their marks and
// bars must cover the same range.
constexpr int kLowestReduction = -20, kReductionStep = 5;  // decibels

void AddEditSwitches(REditor& editor, RLayout& column) {
    RContentDataPtr content = RTranslate("Edit");
    content.Edit().image = RStdIcon::Process;
    const RSetting isEditing = editor.plugin.activePresets.isEditing;

    // This switch belongs to the editor, the second one to the simple view. That view is hidden
    // while editing, so this is the one that leads back.
    RCaptionButton& inCaption = editor.AddCaptionButton("EditButton", content);
    inCaption.separated = true;
    inCaption.help = RModule::GetInstance().LoadDocumentation("FActivePresets");
    Tie(editor, inCaption, isEditing);

    auto& button = column.Add<RButton>("Edit", content);
    button.layoutRatio.y = 0;
    Tie(button, isEditing);
}

void AddSelector(RSundrelAudioEffectPlugin& plugin, RLayout& column) {
    auto& selector = column.Add<RSelector>("Selector");
    selector.vertical = selector.alwaysTinted = true;
    selector.SetFont(RStdFont::Bold);
    selector.layoutRatio.x = 0;
    selector.minimalClientSize.x = 100;
    for (int i = 0; i < plugin.activePresets.GetCount(); i++)
        selector.AddItem(RContent::CreateText(plugin.activePresets.GetName(i), kCenteredCaptionText));
    // Loading comes before resending, so that what goes out belongs to the preset just chosen.
    Tie(selector, RSetting(plugin.activePresets.current).Afterwards([&plugin] {
        plugin.LoadActivePreset();
        plugin.ResendAllAutomation();
    }));
}

void AddMeters(RSundrelAudioEffectPlugin& plugin, RLayout& place) {
    auto& panel = place.Add<RControl>("Meters", RControlType::NoBackground);
    panel.SetHelp(kMetersHelp);
    panel.layoutRatio.x = 0;
    panel.AddLayout<RLayoutOccupyBorder>(0, 0, 0, 4);
    RLayout& row = panel.AddLayout<RLayoutHorizontal>();

    const bool showsReduction = plugin.GetEffect().description.reportsGainReduction;
    if (showsReduction) {
        row.Add<RPeakMeter::AxisdBLogarithmic>(RAxisSettings{}, kLowestReduction, 0, kReductionStep);
        row.Add<RPeakMeter::GainReductionMeterLogarithmic>("R", plugin.meters).lowestDecibels =
            kLowestReduction;
        row.Add<RSpacer>("Spacer", kMeterGap);
    }
    row.Add<RPeakMeter::AxisdB>();
    row.Add<RPeakMeter::PeakMeter>("In", plugin.meters, RMeterGroup::In);
    row.Add<RSpacer>("Spacer", kMeterGap);
    // Twice as many input names as channels in a bus means that there is a side input: with 2
    // channels per bus, 4 names add this meter and 2 do not.
    if (plugin.inputChannelNames.Count() == 2 * plugin.channelsPerBus) {
        row.Add<RPeakMeter::PeakMeter>("Side", plugin.meters, RMeterGroup::Side);
        row.Add<RSpacer>("Spacer", kMeterGap);
    }
    row.Add<RPeakMeter::PeakMeter>("Out", plugin.meters, RMeterGroup::Out);
    // Without gain reduction the level axis is repeated at the far end; with it, the reduction
    // axis at the start is the second scale.
    if (!showsReduction) row.Add<RPeakMeter::AxisdB>(RAxisSettings{.side = RAxisSettings::Side::TopOrLeft});
}

void AddPicture(const RBitmap* picture, RLayout& place) {
    auto& frame = place.Add<RColorBox>("ImageBg");
    frame.explicitColor = RColor{};
    // A null picture still gets its frame, with empty content and hidden, so the structure of the
    // view is the same either way.
    frame.AddClient<RStatic>("Image", picture ? RContent::CreateReference(picture) : RContentDataPtr());
    frame.SetVisible(picture != nullptr);
}

}  // namespace

RControl* BuildActivePresetsPanel(REditor& editor, const RBitmap* picture) {
    RSundrelAudioEffectPlugin& plugin = editor.plugin;
    // Leaves before anything is added, so an editor without active presets keeps its layout
    // untouched.
    if (plugin.activePresets.GetCount() == 0) return nullptr;
    auto& views = editor.AddLayout<RLayoutSwitch>();
    RControl& simple = views.Add<RContainer>("ActivePresets");
    RControl& full = views.Add<RContainer>("ActivePresetsEditor");

    RLayout& column = simple.AddLayout<RLayoutLeft>();
    AddEditSwitches(editor, column);
    AddSelector(plugin, column);
    simple.AddLayout<RLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
    AddMeters(plugin, simple.AddLayout<RLayoutRight>());
    AddPicture(picture, simple.AddLayout<RLayoutLeft>());
    auto& controls = simple.AddClient<RActivePresetControls>("Editors", plugin.modulation.multiParameters);

    const RAtomicValue<bool>& isEditing = plugin.activePresets.isEditing;
    Follow(
        simple, [&] { return isEditing.Get(); },
        [&] {
            const bool showsAll = isEditing;
            // Names may have changed in the full view, so the controls are brought up to date
            // while the simple view is still hidden.
            if (!showsAll) controls.Update();
            simple.SetVisible(!showsAll);
            full.SetVisible(showsAll);
        });
    return &full;
}
