#pragma once
#include <array>
#include <memory>

/// Leads from one version of a sound to another within a hundredth of a second, for a filter that has to
/// start from silence.
class RCrossfade {
public:
    /// Ends a fade.
    void SetProcessingFormat(int newChannelCount, double sampleRate, int longestBlock);
    void Start() { left = length; }
    void Stop() { left = 0; }
    bool IsRunning() const { return left > 0; }

    /// Keeps a copy of the channels. It may be changed and is the other version.
    float* const* Copy(const float* const* channels, int count);
    /// For a version that starts from silence: what begins suddenly would click again in every echo.
    void FadeIn(float* const* channels, int count) const;
    /// Leads from the copy to the channels.
    void Mix(float* const* channels, int count);

private:
    int channelCount = 0;
    std::unique_ptr<float[]> memory;
    std::array<float*, 8> copies{};
    int length = 1, left = 0;  // in samples
};
