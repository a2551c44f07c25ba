#include "editor/product/follower_equalizer_window.h"

#include "core/translate.h"
#include "editor/setting_rows.h"
#include "editor/shapes/equalizer_editor.h"
#include "product/effect.h"

FollowerEqSettings::FollowerEqSettings(BrivokelAudioEffectPlugin& effect)
    : RWindow(nullptr, "FollowerEqSettings", RTranslate("Follower equalizer"), {}, true) {
    flags.saveSubControlState = false;
    RControlSignal& signal = effect.GetControlSignal();
    const REqualizerEditor::Options options{.automation = &effect.GetEqualizerAutomation()};
    AddClient<REqualizerEditor>(signal.equalizer, options).minimalClientSize = {500, 300};
    AddCaptionSwitch(*this, RSetting(signal.equalizerOn).Afterwards([this] { PostNotify(); }), "Enabled",
                     "<name><img icon=enable> button</name> enables or disables the follower equalizer. It "
                     "is disabled by default to lower CPU consumption.");
}
