/*
 * Shows a knob or a button for each multiparameter that has a visible name, in panels by group.
 * Update lists what should be there, compares it with what is shown and rebuilds only on a
 * difference, so repeated calls leave the controls alone. Building relies on the list being sorted
 * by group, because a new panel starts wherever the group changes.
 */
#include "editor/modulation/active_preset_controls.h"

#include <cmath>

#include "core/translate.h"
#include "effect/modulation/multiparameter.h"
#include "gui/controls/button.h"
#include "gui/controls/knob.h"
#include "gui/controls/static.h"
#include "gui/layout/side_layout.h"

namespace {

constexpr const char* kNoEditor =
    "<l1>No editor available</l1><p>There are no named multiparameters, therefore there are no controls "
    "here.<p>Switch to the edit mode to define some.";
constexpr char16_t kHiddenMark = u'*';
constexpr int kLongestCaption = 32;  // or a name could make the editor wider than the screen
constexpr RPoint kButtonSize{120, 80}, kGroupGap{8, 8};

/// In the middle of a cell, at its own size.
template <class Control, class... Arguments>
Control& AddCentered(RControl& cell, Arguments&&... arguments) {
    auto& control = cell.AddClient<Control>(std::forward<Arguments>(arguments)...);
    control.layoutRatio = {};
    control.layoutPlacement = RAlignment::Center;
    return control;
}

}  // namespace

void RActivePresetControls::Update() {
    std::vector<Entry> entries = ListEntries();
    if (entries == shown) return;
    WithoutLayout([&] {
        DeleteChildren();
        BuildActivePresetEditor(entries);
    });
    shown = std::move(entries);
    if (!IsLaidOut()) return;
    // The new controls may need another minimal size than the old ones.
    GetParent()->DetectMinimalSize();
    GetRoot().Refresh();
}

std::vector<RActivePresetControls::Entry> RActivePresetControls::ListEntries() const {
    std::vector<Entry> entries;
    for (RMultiParameter& multiParameter : multiParameters) {
        const RMultiParameterTexts texts(multiParameter);
        // The test for an empty name comes first, as the next one reads the first character.
        if (!texts.name.IsEmpty() && texts.name[0] != kHiddenMark)
            entries.push_back({&multiParameter, texts, multiParameter.IsSwitch()});
    }
    // Stable, so that multiparameters keep their order within a group. Case is ignored here and
    // when the panels are built, so "Filter" and "filter" share one.
    std::ranges::stable_sort(entries, [](const Entry& a, const Entry& b) {
        return a.texts.group.CompareNoCase(b.texts.group) < 0;
    });
    return entries;
}

void RActivePresetControls::BuildActivePresetEditor(const std::vector<Entry>& entries) {
    if (entries.empty()) {
        AddCentered<RStatic>(*this, "NoEditor", RContentDataPtr::CreateWithSTML(RTranslate(kNoEditor)));
        return;
    }
    // The number comes from all entries together, not from each group: 10 entries give 4 columns,
    // and a group of 6 among them fills rows of 4 and 2.
    const auto columns = static_cast<size_t>(std::ceil(std::sqrt(entries.size())));
    RLayout& all = AddLayout<RLayoutVertical>();
    RLayout *rows = &all, *row = nullptr;
    // Starts empty, so entries without a group, which sort first, go into the outer layout without
    // a panel.
    RString group;
    for (const Entry& entry : entries) {
        if (entry.texts.group.CompareNoCase(group) != 0) {
            if (row) all.Add<RSpacer>("spacer", kGroupGap);
            group = entry.texts.group;
            auto& panel = all.Add<RPanel>(group);
            panel.SetCaption(group);
            rows = &panel.AddLayout<RLayoutVertical>();
            // Makes the next cell start a row in the new panel instead of going on in the old
            // one's last row.
            row = nullptr;
        }
        if (!row || row->GetControls().size() == columns)
            row = &rows->Add<RContainer>().AddLayout<RLayoutHorizontal>();
        RControl& cell = row->Add<RContainer>(entry.texts.name);
        (entry.isSwitch ? AddButton : AddKnob)(cell, entry).SetHelp(EscapeMarkup(entry.texts.info));
    }
}

RControl& RActivePresetControls::AddButton(RControl& cell, const Entry& entry) {
    // The control is named after the full text; only the caption is cut to 32 characters.
    auto& button = AddCentered<RButton>(cell, entry.texts.name, entry.texts.name.Mid(0, kLongestCaption));
    button.minimalClientSize = kButtonSize;
    TieSwitch(button, *entry.multiParameter);
    return button;
}

RControl& RActivePresetControls::AddKnob(RControl& cell, const Entry& entry) {
    RLayout& column = AddCentered<RContainer>(cell, entry.texts.name).AddLayout<RLayoutVertical>();
    column.Add<RStatic>(
        "Label", RContent::CreateText(entry.texts.name.Mid(0, kLongestCaption), kCenteredCaptionText), true);
    auto& knob = column.Add<RRotator>(entry.texts.name);
    knob.layoutPlacement = RAlignment::Center;
    TieValue(knob, *entry.multiParameter);
    return knob;
}
