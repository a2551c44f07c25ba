/*
 * Paints the channels of a range of frames over each other into a bitmap. DrawWaveform limits the
 * range and makes one painter per channel, which joins the samples by lines when there are no more
 * of them than pixels along the time, and otherwise draws the extremes of the samples behind each
 * pixel. Values pass through the chosen scale and are then mapped to a pixel across. Softening
 * comes last, once for the whole picture.
 */
#include "gui/graphs/waveform.h"

#include <cmath>

#include "audiofile/sample_buffer.h"
#include "gui/raster/bitmap.h"
#include "numeric/vector/vector.h"

namespace {
constexpr uint8_t kPixelAlpha = 240;
constexpr float kSoftening = 0.2f;

// Indexed by RWaveformScale, so the order must match that of the enumeration.
constexpr double (*kScales[])(double) = {AudioImageScaleLinear, RSpectrumScale::Linear, RSpectrumScale::Power,
                                         RSpectrumScale::Decibel90, RSpectrumScale::Decibel120};

double DecibelScale(double value, double quietest, double decibels) {
    // The test also keeps 0 away from the logarithm. With 90 decibels a value of 0.1 gives -20 /
    // 90 + 1, about 0.78.
    return std::abs(value) < quietest ? 0 : 20 * std::log10(std::abs(value)) / decibels + 1;
}

/// Draws one channel. Places are along the time and across it.
class ChannelPainter {
public:
    ChannelPainter(RBitmap& image, const RWaveformSettings& settings, RColor color)
        : image(image),
          settings(settings),
          color(color),
          length(settings.vertical ? image.GetHeight() : image.GetWidth()),
          breadth(settings.vertical ? image.GetWidth() : image.GetHeight()),
          factor(static_cast<double>(breadth) / (static_cast<float>(settings.values.maximum) -
                                                 static_cast<float>(settings.values.minimum))) {}

    void Draw(std::span<const float> samples) {
        // Equal limits of the values divide by 0, and then nothing is drawn.
        if (!std::isfinite(factor)) return;
        if (std::ssize(samples) <= length)
            DrawJoined(samples);
        else
            DrawExtremes(samples);
    }

private:
    int Across(float value) const {
        const double scaled = kScales[static_cast<int>(settings.scale)](std::isfinite(value) ? value : 0);
        return TruncateToPixel((settings.values.maximum - scaled) * factor);
    }
    RPoint At(int x, int across) const { return settings.vertical ? RPoint{across, x} : RPoint{x, across}; }

    void DrawJoined(std::span<const float> samples) {
        const int64_t steps = std::ssize(samples) - 1;
        // One sample has no steps to divide by, so it becomes a straight line along the whole
        // length.
        if (steps == 0)
            return image.DrawAntialiasedLine(At(0, Across(samples[0])), At(length, Across(samples[0])),
                                             color);
        RPoint pen = At(settings.vertical ? length - 1 : 0, breadth / 2);
        for (int64_t i = 0; i <= steps; i++) {
            const auto along = static_cast<int>((settings.vertical ? steps - i : i) * length / steps);
            const RPoint point = At(along, Across(samples[i]));
            if (point != pen) image.DrawAntialiasedLine(std::exchange(pen, point), point, color);
        }
    }

    /// Each line reaches its predecessor, so that the wave has no gaps.
    void DrawExtremes(std::span<const float> samples) {
        float previousLow = 0, previousHigh = 0;
        for (int along = 0; along < length; along++) {
            // With more samples than pixels each range holds at least one, without gaps or
            // overlaps: 10 samples on 4 pixels give 0-2, 2-5, 5-7 and 7-10, the ends excluded.
            const int64_t from = along * std::ssize(samples) / length;
            const int64_t to = (along + 1) * std::ssize(samples) / length;
            float low = 0, high = 0;
            VecMinMax_F32(&samples[from], static_cast<int32_t>(to - from), &low, &high);
            if (std::isnan(low) || std::isnan(high)) low = high = 0;
            // After a column from 0.2 to 0.3, one from 0.5 to 0.6 has its low moved down to 0.3.
            low = std::min(std::max(low, -1.f), previousHigh);
            high = std::max(std::min(high, 1.f), previousLow);
            previousLow = low;
            previousHigh = high;

            // On a scale without signs a wave that crosses zero touches the edge.
            if (settings.scale == RWaveformScale::Linear || low >= 0 || high <= 0)
                Modulate(along, Across(high), Across(low));
            else
                Modulate(along, Across(std::max(-low, high)), breadth - 1);
        }
    }

    // Takes the two ends in either order and cuts them to the picture. Time is flipped here for
    // vertical pictures, whereas DrawJoined does so itself.
    void Modulate(int along, int a, int b) {
        const int strength = (color.alpha + 1) * 255 >> 8;
        for (int across = std::max(std::min(a, b), 0); across <= std::min(std::max(a, b), breadth - 1);
             across++) {
            const RPoint place = At(settings.vertical ? length - 1 - along : along, across);
            RColor& pixel = image.At(place.x, place.y);
            for (const auto part : {&RColor::blue, &RColor::green, &RColor::red}) {
                // Multiplies, so white takes on the colour and overlapping channels darken: red
                // 200 with alpha 255 on white gives a product of 200 and, after the blend, 199.
                const int under = pixel.*part, product = (under + 1) * (color.*part) >> 8;
                pixel.*part = static_cast<uint8_t>((product * strength + (255 - strength) * under) >> 8);
            }
            pixel.alpha = kPixelAlpha;
        }
    }

    RBitmap& image;
    const RWaveformSettings& settings;
    const RColor color;
    const int length, breadth;
    // Declared after breadth, since members are initialised in this order and its value is
    // computed from breadth.
    const double factor;
};
}  // namespace

double RSpectrumScale::Linear(double value) {
    return std::abs(value);
}

double RSpectrumScale::Power(double value) {
    return value * value;
}

double RSpectrumScale::Decibel90(double value) {
    return DecibelScale(value, 3.16227766e-5, 90);
}

double RSpectrumScale::Decibel120(double value) {
    return DecibelScale(value, 1e-6, 120);
}

void DrawWaveform(const RAudioSampleBuffer& sample, RBitmap& image, const RWaveformSettings& settings) {
    if (image.IsEmpty()) throw RException("Bitmap is not initialized.");
    if (sample.Length() == 0) return;
    // Frames outside the sample are cut off, and a last before first shows one frame: of 100
    // frames, 90 to 500 shows 90 to 99.
    const int first = std::clamp(settings.first, 0, sample.Length() - 1);
    const int last = std::clamp(settings.last, first, sample.Length() - 1);
    for (int channel = 0; channel < sample.ChannelCount(); channel++)
        ChannelPainter(image, settings, channel % 2 == 0 ? settings.evenColor : settings.oddColor)
            .Draw({sample.Channel(channel) + first, sample.Channel(channel) + last + 1});
    image.Soften(kSoftening);
}
