#pragma once
#include "gui/graphs/graph.h"
#include "gui/graphs/waveform.h"
#include "gui/raster/bitmap.h"

/// The waveform of a sample. It is drawn once for each size and view, and then only copied.
class RAudioImageGraph : public RGraph {
public:
    /// Also after the samples or the settings below have changed; the caller repaints the editor. The buffer
    /// stays the owner's, and does not change while the editor paints.
    void SetSamples(const RAudioSampleBuffer* newSample);

    void UpdateMapping(RGraphEditor&) override { image.Free(); }
    void Paint(RGraphEditor& editor, RDrawer& drawer) override;

    uint8_t imageOpacity = 200;
    RWaveformScale scale = RWaveformScale::Linear;
    bool vertical = false;  ///< time runs upwards
    /// Of a sample with one channel, which otherwise is black. Several channels are blue and red.
    std::optional<RStdColor> monoColor;

private:
    void RenderImage(const RGraphEditor& editor);

    const RAudioSampleBuffer* sample = nullptr;
    RBitmap image;
};
