/*
 * Draws a waveform into a bitmap once and copies that bitmap on later paints. Setting samples or
 * changing the mapping frees the bitmap, and the next Paint renders it again from the current view
 * and settings.
 */
#include "gui/graphs/audio_image_graph.h"

#include "audiofile/sample_buffer.h"
#include "gui/graphs/graph_editor.h"
#include "gui/raster/drawer.h"

// Keeps the pointer without copying the samples. Passing the same buffer again still forces a new
// rendering.
void RAudioImageGraph::SetSamples(const RAudioSampleBuffer* newSample) {
    sample = newSample;
    image.Free();
}

void RAudioImageGraph::Paint(RGraphEditor& editor, RDrawer& drawer) {
    const RRect& plot = editor.GetPlotRect();
    if (!sample || plot.IsEmpty()) return;
    // A freed image no longer has the plot's size, so this one test covers both a resize and an
    // invalidated image.
    if (image.GetSize() != plot.Size()) RenderImage(editor);
    drawer.BitBlt(plot, image, {}, imageOpacity);
}

void RAudioImageGraph::RenderImage(const RGraphEditor& editor) {
    constexpr RColor kClearWhite{255, 255, 255, 0}, kBlack{0, 0, 0, 240};
    image.CreateDIB(editor.GetPlotRect().Width(), editor.GetPlotRect().Height());
    std::ranges::fill(image.GetPixels(), kClearWhite);
    const RGraphArea& view = editor.GetView();

    const auto opaque = [&](RStdColor index) {
        RColor result = editor.GetColor(index);
        result.alpha = 255;
        return result;
    };
    const RColor mono = monoColor ? opaque(*monoColor) : kBlack;
    const RGraphRange &time = vertical ? view.y : view.x, &values = vertical ? view.x : view.y;
    // With 48000 frames, a view from 0.25 to 0.5 draws frames 12000 to 24000. Clamping keeps a
    // view beyond the ends inside the buffer.
    const auto frameAt = [&](double fraction) {
        return static_cast<int>(sample->Length() * RGraphRange{}.Clamp(fraction));
    };
    DrawWaveform(*sample, image,
                 {.first = frameAt(time.minimum),
                  .last = frameAt(time.maximum),
                  .values = scale == RWaveformScale::Linear ? RGraphRange{-1, 1}.Part(values) : values,
                  .scale = scale,
                  .vertical = vertical,
                  .evenColor = sample->ChannelCount() == 1 ? mono : opaque(RStdColor::Blue),
                  .oddColor = opaque(RStdColor::Red)});
}
