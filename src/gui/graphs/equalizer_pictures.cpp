/*
 * Supplies the colours and pictures of equalizer bands and filter types. Each picture getter keeps
 * its images in a function-local static array, filled from the module's resources on the first
 * call and reused after that.
 */
#include "gui/graphs/equalizer_pictures.h"

#include "dsp/equalizer/equalizer.h"
#include "gui/raster/bitmap.h"
#include "gui/raster/image_files.h"
#include "module/module.h"
#include "streams/memory_stream.h"

namespace {

// Indexed by the numeric value of FilterType, so the order must follow that enum; two of the
// pictures serve two types each.
constexpr const char* kTypeImages[] = {"eqpeak",    "eqlowshelf", "eqhighshelf", "eqlowpass", "eqhighpass",
                                       "eqlowpass", "eqhighpass", "eqbandpass",  "eqnotch"};

void LoadImage(RBitmap& image, const RString& resource) {
    RMemoryStream file;
    RModule::GetInstance().LoadResource(resource).CopyTo(file);
    // The copy leaves the stream at its end, and the picture is read from the start.
    file.Seek(0);
    LoadTGA(image, file);
}

auto LoadEqualizerPointImages() {
    std::array<RBitmap, REqualizerProcessor::kBands> images;
    Guarded("LoadEqualizerPointImages", [&] {
        for (int band = 0; band < REqualizerProcessor::kBands; band++) {
            LoadImage(images[band], "eqeqpoint" + RString::FromInteger(band + 1));
            images[band].Colorize(GetBandColor(band));
        }
    });
    return images;
}

auto LoadTypeImages() {
    std::array<RBitmap, std::size(kTypeImages)> images;
    // Guarded one by one, so that a picture that fails does not keep the later ones from loading.
    for (size_t type = 0; type < images.size(); type++)
        Guarded("LoadTypeImages", [&] { LoadImage(images[type], kTypeImages[type]); });
    return images;
}

}  // namespace

RColor GetBandColor(int band) {
    constexpr uint8_t kHues[] = {0, 31, 63, 95, 127, 159, 191, 223};
    // The hues repeat after eight bands: band 9 takes entry 1, hue 31.
    return RColor::HSVToRGB(kHues[band % std::size(kHues)], 120, 240);
}

const RBitmap& GetBandPointImage(int band) {
    static const auto images = LoadEqualizerPointImages();
    return images.at(band);
}

const RBitmap& GetBandTypeImage(RAudioFilters::FilterType type) {
    static const auto images = LoadTypeImages();
    return images.at(static_cast<size_t>(type));
}
