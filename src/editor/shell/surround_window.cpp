/*
 * Fills a grid cell by cell, so the order of the calls alone decides where a cell ends up. A
 * header row comes first, then one row per channel with its check box, its number and its speaker
 * in each layout of the table. The boxes are tied to the plug-in's own flags, and a change
 * prepares processing anew.
 */
#include "editor/shell/surround_window.h"

#include "core/translate.h"
#include "editor/setting.h"
#include "gui/controls/check_box.h"
#include "gui/controls/panel.h"
#include "gui/controls/static.h"
#include "gui/layout/grid_layout.h"

namespace {

constexpr int kChannels = RAudioPlugin::kBusStride;

constexpr struct {
    const char *name, *key;
    const char* speakers[kChannels];
} kLayouts[] = {
    {"5.1", "51", {"L", "R", "C", "LFe", "L surr", "R surr"}},
    {"6.1", "61", {"L", "R", "C", "LFe", "L surr", "R surr", "C surround"}},
    {"7.1", "71", {"L", "R", "C", "LFe", "L surr", "R surr", "L center", "R center"}},
};

}  // namespace

RSurroundSettingsWindow::RSurroundSettingsWindow(RControl* owner, RAudioPlugin& plugin)
    : RWindow(owner, "SurroundSettings", RTranslate("Surround settings")) {
    auto& grid = AddClient<RPanel>("EnabledChannels").AddLayout<RLayoutGrid>(2 + std::size(kLayouts));
    const auto addText = [&](const RString& key, const RString& text) -> RControl& {
        return grid.Add<RStatic>(key, RContent::CreateText(text, kCenteredCaptionText), true);
    };

    grid.SkipCells(1);
    addText("Number", RTranslate("Channel")).SetFont(RStdFont::Bold);
    for (const auto& layout : kLayouts) addText(layout.name, layout.name).SetFont(RStdFont::Bold);

    for (int c = 0; c < kChannels; c++) {
        const RString number = RString::FromInteger(c + 1);
        auto& box = grid.Add<RCheckBox>("check" + number);
        box.layoutRatio.x = 0;
        Tie(box, RSetting(plugin.surroundChannels[c]).Afterwards([&plugin] { plugin.InitProcessing(); }));
        addText("index" + number, number);
        // A layout without this channel must still use up its cell, or all later cells would move
        // one place forward. Channel 7 has a gap under 5.1, "C surround" under 6.1 and "L center"
        // under 7.1.
        for (const auto& layout : kLayouts)
            if (layout.speakers[c])
                addText(layout.key + number, layout.speakers[c]);
            else
                grid.SkipCells(1);
    }
}
