#pragma once
#include "gui/controls/check_box.h"
#include "gui/controls/window.h"

class REditor;
class RSundrelAudioEffectPlugin;
struct RStoredSwitch;

/// The switches that are no parameters: those of this instance, and those that all instances share. Every
/// change counts at once.
class RSettingsWindow final : public RWindow {
public:
    explicit RSettingsWindow(REditor& editor);

private:
    void AddGeneralPanel(RControl& panel);
    void AddChannelPanel(RControl& panel);
    void AddProtectionPanel(RControl& panel);
    /// The notice is shown after every change.
    void Keep(RCheckBox& box, const RStoredSwitch& stored, const char* notice = nullptr);

    RSundrelAudioEffectPlugin& plugin;
    RCheckBoxGroup channelModes, protectionLevels;
};
