#pragma once
#include <array>
#include <atomic>
#include <vector>

#include "plugin/editor_listener.h"

/// What has happened in the plug-in since the editor last looked. Taking note neither waits nor allocates.
class REditorNotes final : public REditorListener {
public:
    explicit REditorNotes(int parameterCount) : parameters(parameterCount) {}

    void NeedUpdateEditor(RAudioPlugin::AutomationAdapter& parameter) override;
    void ForgetParameters() override;
    void ForgetTargets(const RParameterToEditContainer& owner) override;
    void Refresh() override { everything = true; }

    /// Each once.
    struct Taken {
        bool everything = false;
        std::vector<const RParameterToEditContainer*> targets;
        std::vector<RAudioPlugin::AutomationAdapter*> parameters;
    };
    Taken Take();

private:
    static constexpr int kMostTargetLists = 16;

    std::vector<std::atomic<RAudioPlugin::AutomationAdapter*>> parameters;  // by their first index
    std::array<std::atomic<const RParameterToEditContainer*>, kMostTargetLists> targets{};
    std::atomic<bool> everything = false, anyParameter = false;
};
