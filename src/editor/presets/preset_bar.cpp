/*
 * Puts preset buttons on a control's caption and turns their clicks into calls on the preset
 * manager. The calls that load presets run inside RunOrShowError, so a failure is shown and does
 * not escape the handler. The handlers refresh nothing themselves: the manager's onChange leads to
 * OnPresetApplied, which does it for presets applied by other ways too.
 */
#include "editor/presets/preset_bar.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/preset_kind.h"
#include "editor/presets/preset_menu.h"
#include "editor/presets/preset_window.h"
#include "editor/presets/web_commands.h"
#include "gui/dialogs/message_dialog.h"
#include "platform/keys.h"

RPresetBar& CreatePresetBar(RControl& parent, RPresetManager& manager, RPresetOptions options) {
    return parent.AddOwnedObject<RPresetBar>(parent, manager, std::move(options));
}

RPresetBar::RPresetBar(RControl& parent, RPresetManager& manager, RPresetOptions wanted)
    : parent(parent), manager(manager), options(std::move(wanted)) {
    // Connected ahead of the early return below, so a bar without preset buttons still refreshes
    // its parent.
    manager.onChange.Connect(this, &RPresetBar::OnPresetApplied);
    if (options.random)
        AddButton("Random", RTranslate("Random"),
                  "<name>Random button</name> generates random settings using existing presets.",
                  &RPresetBar::OnRandom)
            .separated = true;
    if (options.buttons == RPresetButtons::None) return;

    const bool full = options.buttons == RPresetButtons::Full;
    presetsButton = &AddButton(
        "presetbutton",
        full ? RContentDataPtr::CreateWithText(RTranslate("Presets"), RStdIcon::Process) : RStdIcon::Process,
        "<name>Presets button</name> displays a window where you can load and manage available presets. Hold "
        "<control>Ctrl</control> to load a random preset instead.",
        options.opensMenu ? &RPresetBar::OnPresetsMenuButton : &RPresetBar::OnPresetsButton);
    if (full) {
        AddButton("presetprevious", RStdIcon::Left,
                  "<name><img icon=left> button</name> loads previous preset.",
                  &RPresetBar::OnPreviousPreset);
        AddButton("presetnext", RStdIcon::Right, "<name><img icon=right> button</name> loads next preset.",
                  &RPresetBar::OnNextPreset);
    }
    // The separator belongs to the last button of the group: "presetnext" in the full form, the
    // presets button itself otherwise.
    parent.GetCaptionButtons().back()->separated = true;
}

// Defined here because deleting through the unique_ptr needs the complete RPresetWindow, which the
// header only declares.
RPresetBar::~RPresetBar() = default;

RCaptionButton& RPresetBar::AddButton(const char* key, const RContentDataPtr& content, const char* help,
                                      void (RPresetBar::*handler)(const Click&)) {
    RCaptionButton& button = parent.AddCaptionButton(key, content);
    button.help = RTranslate(help);
    button.OnClick.Connect(this, handler);
    return button;
}

void RPresetBar::OpenPresetWindow() {
    // Closing the old window and exchanging presets can both let other code run, and the bar may
    // be deleted meanwhile. So `self` is tested again after each of them, before a member is
    // touched.
    const RWeakPtr<RPresetBar> self = this;
    if (window) window->CloseWindow();  // which stores the view for the new one
    if (self && options.exchangesOnline) ExchangePresetsIfDue(parent, manager);
    if (!self) return;
    // The new window is built before the assignment deletes the earlier one, so for a moment both
    // exist.
    window = std::make_unique<RPresetWindow>(parent, manager, options);
    window->ShowModeless(&parent);
}

void RPresetBar::Randomize() {
    RMessageDialog::RunOrShowError(&parent, [this] { manager.Randomize(); });
}

RPresetFilter RPresetBar::MakeFilter() const {
    // Holds `this`, so the filter may not outlive the bar. Where the options make pictures, each
    // preset tested has its picture made just to learn whether it has one.
    return [this](const RXmlItem& preset) { return DescribePreset(preset, options, parent).has_value(); };
}

void RPresetBar::OnPresetsButton(const Click&) {
    if (!(parent.GetMouseKeyState() & RModifier::Ctrl)) return OpenPresetWindow();
    // The filter keeps the random choice among presets that the window would list.
    RMessageDialog::RunOrShowError(&parent, [this] { manager.LoadRandomPreset(MakeFilter()); });
}

void RPresetBar::OnPresetsMenuButton(const Click&) {
    // Stays false if the menu throws, so an error message is not followed by the window. The
    // window opens only after RunOrShowError has returned, outside its error handling.
    bool wantsWindow = false;
    RMessageDialog::RunOrShowError(&parent, [&] { wantsWindow = ShowPresetMenu(parent, manager, options); });
    if (wantsWindow) OpenPresetWindow();
}

void RPresetBar::OnPreviousPreset(const Click&) {
    RMessageDialog::RunOrShowError(&parent, [this] { manager.LoadAdjacentPreset(-1, MakeFilter()); });
}

void RPresetBar::OnNextPreset(const Click&) {
    RMessageDialog::RunOrShowError(&parent, [this] { manager.LoadAdjacentPreset(1, MakeFilter()); });
}

void RPresetBar::OnPresetApplied(const ROnNotifyParams&) {
    // There may be no current editor when a preset is applied; the parent is refreshed regardless.
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
    parent.Refresh();
}
