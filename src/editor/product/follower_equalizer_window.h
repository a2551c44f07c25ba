#pragma once
#include "gui/controls/window.h"

class BrivokelAudioEffectPlugin;

/// The equalizer in front of the effect's level follower, with its switch.
class FollowerEqSettings final : public RWindow {
public:
    explicit FollowerEqSettings(BrivokelAudioEffectPlugin& effect);
};
