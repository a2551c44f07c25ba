#include "effect/settings/snapshot_morph.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "effect/plugin_shell.h"
#include "plugin/editor_listener.h"

namespace {

bool Differ(double a, double b) {
    constexpr double kSmallestStep = 0.00001;
    return std::abs(a - b) > kSmallestStep;
}

}  // namespace

RSnapshotMorph::RSnapshotMorph(RSundrelAudioEffectPlugin& plugin) : plugin(plugin) {
    // Loading the snapshots into the plug-in itself would silence it, and cut off what rings.
    const std::unique_ptr<RSundrelAudioEffectPlugin> twin = plugin.CreateTwin();
    RXmlItem state;
    plugin.Store(RXmlContext::Store(state));
    twin->Store(RXmlContext::Load(state));
    const auto read = [&](int snapshot) {
        twin->SwitchSnapshot(snapshot);
        // One that was left while a switch was on its way counts as at its end. A trigger also returns.
        for (RMultiParameter& each : twin->modulation.multiParameters)
            for (int way = 0; way < 2 && each.FollowSwitch(); way++) each.ProcessSwitching(INT_MAX);
        std::vector<double> values;
        for (int i = 0; i < twin->GetParameterCount(); i++) values.push_back(twin->GetParameter(i));
        return values;
    };

    const std::vector<double> live = read(plugin.GetCurrentSnapshot());
    const std::array corners{read(0), read(1), read(2), read(3)};
    for (int i = 0; i < std::ssize(live); i++) {
        const Parameter parameter{i, {corners[0][i], corners[1][i], corners[2][i], corners[3][i]}};
        // The others stay with whoever moves them: the host, a modulator.
        if (std::ranges::any_of(parameter.corners, [&](double corner) { return Differ(corner, live[i]); }))
            parameters.push_back(parameter);
    }
}

bool RSnapshotMorph::ApplyMorph(double x, double y) {
    std::vector<std::pair<int, double>> changes;
    {
        const RLocker state(plugin.stateLock), processing(plugin.processingLock);
        for (const auto& [index, corners] : parameters) {
            const auto [a, b, c, d] = corners;
            const double wanted = std::lerp(std::lerp(a, c, y), std::lerp(b, d, y), x);
            const double before = plugin.GetParameter(index);
            if (!Differ(wanted, before)) continue;
            plugin.SetParameter(index, wanted, true);
            // Switches and lists go in steps.
            if (const double now = plugin.GetParameter(index); now != before)
                changes.emplace_back(index, now);
        }
        if (changes.empty()) return false;
        plugin.ResetInterpolation();
        plugin.ParametersChanged();
        if (plugin.editorListener) plugin.editorListener->Refresh();
    }
    // The host may wait for its audio thread, and that for the lock.
    for (const auto& [index, value] : changes) plugin.SendAutomation(index, value);
    return true;
}
