#pragma once
#include <array>
#include <vector>

class RSundrelAudioEffectPlugin;

/// Blends the parameters of the snapshots A to D, which stand at the corners of a square: A and B above, C
/// and D below.
class RSnapshotMorph {
public:
    static constexpr int kCorners = 4;

    /// Reads the corners as they are now, of which nothing is heard.
    explicit RSnapshotMorph(RSundrelAudioEffectPlugin& plugin);

    /// Moves the plug-in to a place in the square, 0 to 1 from A, and tells host and editor. False when no
    /// parameter had to change.
    bool ApplyMorph(double x, double y);

private:
    struct Parameter {
        int index;
        std::array<double, kCorners> corners;
    };

    RSundrelAudioEffectPlugin& plugin;
    std::vector<Parameter> parameters;
};
