#pragma once
#include "editor/presets/preset_options.h"
#include "gui/controls/caption_button.h"

class RPresetManager;
class RPresetWindow;

/// The caption buttons that lead to one kind of presets, and the window that they open.
///
/// After a preset was applied, by whatever way, the parent is refreshed and tied controls show their
/// settings. Whoever has more to do connects `manager.onChange`.
class RPresetBar final : public REventTarget, public RWatched {
public:
    RPresetBar(RControl& parent, RPresetManager& manager, RPresetOptions options);
    ~RPresetBar() override;

    /// Takes the place of an earlier one. Waits when an exchange is due.
    void OpenPresetWindow();
    /// What the Random button does; a failure is shown, which waits.
    void Randomize();

    RCaptionButton* presetsButton = nullptr;  ///< its help may be replaced

private:
    using Click = ROnItemParams<RCaptionButton*>;

    RCaptionButton& AddButton(const char* key, const RContentDataPtr& content, const char* help,
                              void (RPresetBar::*handler)(const Click&));
    void OnRandom(const Click&) { Randomize(); }
    void OnPresetsButton(const Click&);
    void OnPresetsMenuButton(const Click&);
    void OnPreviousPreset(const Click&);
    void OnNextPreset(const Click&);
    void OnPresetApplied(const ROnNotifyParams&);
    /// Passes what the window has a row for. The others do not fit.
    RPresetFilter MakeFilter() const;

    RControl& parent;
    RPresetManager& manager;
    const RPresetOptions options;
    std::unique_ptr<RPresetWindow> window;
};

/// Appends the buttons to the caption of `parent`, which keeps the bar among its owned objects. The manager
/// outlives the parent or is a member of it.
///
///     CreatePresetBar(*this, modulator.presets);
///     CreatePresetBar(panel, group.manager, {.buttons = RPresetButtons::IconOnly, .random = true});
RPresetBar& CreatePresetBar(RControl& parent, RPresetManager& manager, RPresetOptions options = {});
