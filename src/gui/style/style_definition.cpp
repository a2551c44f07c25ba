/*
 * Builds a style's tables from its XML definition. The constructor fixes the order: the size
 * factors come first, because control sizes, metrics, pictures and fonts are multiplied by them
 * while they are read, and the metrics follow the control sizes, because they widen those of the
 * check box. Fonts come from an installed face if one opens, otherwise from the definition itself.
 * Once built, the tables also work out the alpha for a draw state.
 */
#include "gui/style/style_definition.h"

#include "core/exception.h"
#include "gui/raster/image_files.h"
#include "gui/style/definition_values.h"
#include "values/identifiers.h"
#include "xml/xml_document.h"

namespace {
// The other metrics stay as they are at every size. Lists and trees scale their rows themselves.
constexpr RStdMetric kScaledWidths[] = {RStdMetric::VSplitterSize,     RStdMetric::XSpaceInRContent,
                                        RStdMetric::XBorderInRContent, RStdMetric::WindowBorderSizeX,
                                        RStdMetric::MaxStdIconSizeX,   RStdMetric::MaxStdBitmapSizeX};
// The check box sizes are single numbers and follow the vertical factor alone.
constexpr RStdMetric kScaledHeights[] = {
    RStdMetric::HSplitterSize,    RStdMetric::MaxStdIconSizeY,         RStdMetric::MaxStdBitmapSizeY,
    RStdMetric::CheckBoxIconSize, RStdMetric::ListBoxItemCheckBoxSize, RStdMetric::TreeItemCheckBoxSize};

/// Between 1 and this factor, a picture is better left sharp than made a little larger.
constexpr double kSmallestEnlargement = 1.5;

// An empty prefix reads plain "x" and "y". Each falls back by itself, so a definition may give
// only one of them.
RPoint ReadSize(const RXmlItem& item, const RString& prefix, RPoint missing) {
    return {ValueOr(item, prefix + "x", missing.x), ValueOr(item, prefix + "y", missing.y)};
}

/// An element that may be left out.
const RXmlItem& SubItemOrEmpty(const RXmlItem& item, const RString& name, const RXmlItem& empty) {
    // The result may refer to the caller's `empty`, which therefore has to outlive it.
    const RXmlItem* found = item.FindSubItem(name);
    return found ? *found : empty;
}

/// The first of the element's faces that is installed; null when there is none.
const RXmlItem* OpenSystemFace(RFont& font, const RXmlItem& element) {
    for (const RXmlItem& face : element.GetSubItems()) {
        const RString name = face.GetAttribute("name");
        if (!face.GetName().EqualsNoCase("face") || name.IsEmpty()) continue;
        // A face that does not load is passed over, so the order of the faces is the order of
        // preference. The element is returned because it may carry a size of its own.
        try {
            font.LoadSystemFont(name, ValueOr(face, "bold", false), ValueOr(face, "italic", false), true);
            return &face;
        } catch (const RException&) {
        }
    }
    return nullptr;
}

void OpenEmbeddedFace(RFont& font, const RXmlItem& element, const RXmlDocument& definition) {
    RMemoryStream file;
    definition.GetAttachment(element.GetRequiredAttribute("id")).LendTo(file);
    font.LoadFromMemory(file.GetData(), static_cast<int>(file.GetSize()));
    font.SetSyntheticStyle(ValueOr(element, "bold", false), ValueOr(element, "italic", false));
}

/// Some faces come only in certain sizes.
void SetLargestPossibleSize(RFont& font, float height, float width) {
    if (height < 1 && width < 1) return;
    // Each refusal takes a tenth off the height: 12, 10.8, 9.72 and so on. The width stays as
    // asked. Below a height of 1 it gives up without an error.
    do {
        try {
            return font.SetSize(height, width);
        } catch (const RException&) {
            height *= 0.9f;
        }
    } while (height >= 1);
}
}  // namespace

RString GetMainColorName(int index) {
    return "maincolor" + RString::FromInteger(index);
}

RStyleTables::RStyleTables(const RXmlDocument& definition) {
    for (int i = 0; i < kMainColorCount; i++)
        mainColors[i] = ValueOr(definition, GetMainColorName(i), RColor{255, 255, 255, 255});
    iconColor = RequiredValue<RColor>(definition, "iconcolor");
    // Everything below that scales depends on these two.
    resizeX = ReadSizeFactor(definition, "ResizeX");
    resizeY = ReadSizeFactor(definition, "ResizeY");
    ReadSizes(definition);
    ReadMetrics(definition);

    const auto loadAll = [&](std::span<RBitmap> pictures, const char* prefix, const RNameTable& names,
                             const char* inversion) {
        // One flag counts for the whole set. The pixels are inverted after loading, so on the
        // picture as already scaled.
        const bool invert = ValueOr(definition, inversion, false);
        for (int i = 0; i < names.Count(); i++) {
            pictures[i] = LoadResourceImage(definition, prefix + names.NameOf(i), true);
            if (invert)
                for (RColor& pixel : pictures[i].GetPixels()) pixel = pixel.Inverted();
        }
    };
    loadAll(icons, "icon", kStdIcons, "inverticons");
    loadAll(bitmaps, "bitmap", kStdBitmaps, "invertbitmaps");

    ReadFonts(definition);
    ReadCursors(definition);
    ReadColors(definition);
    ReadContentRendering(definition);
}

void RStyleTables::ReadSizes(const RXmlItem& root) {
    const RXmlItem& defaults = root.GetRequiredSubItem("defaultcontrolsizes");
    const RXmlItem& minimals = root.GetRequiredSubItem("minimalcontrolsizes");
    // Each list falls back on the general size of the other one; existing styles count on it.
    const RPoint usualMinimal = ReadSize(defaults, "", {12, 12});
    const RPoint usualDefault = ReadSize(minimals, "", {12, 12});
    // Types before Panel keep the sizes they were constructed with.
    for (int i = static_cast<int>(RControlType::Panel); i < kControlTypeCount; i++) {
        const RString name = kControlTypes.NameOf(i);
        types[i].minimalSize = ReadSize(minimals, name, usualMinimal);
        // Without a default of its own, a type gets at least its minimal size. With a minimal
        // width of 40 and a general one of 12 that is 40, or 60 after a factor of 1.5. The minimal
        // size itself is not scaled.
        const RPoint size = ReadSize(defaults, name, Max(usualDefault, types[i].minimalSize));
        types[i].defaultSize = {ScaleLength(size.x, resizeX), ScaleLength(size.y, resizeY)};
    }
}

void RStyleTables::ReadMetrics(const RXmlItem& root) {
    for (int i = 0; i < kStdMetrics.Count(); i++) ReadValue(root, kStdMetrics.NameOf(i), metrics[i]);
    // Scaled in place, so this may run only once on the values read; a metric missing from the
    // definition has its default scaled.
    for (const RStdMetric metric : kScaledWidths) metrics[metric] = ScaleLength(metrics[metric], resizeX);
    for (const RStdMetric metric : kScaledHeights) metrics[metric] = ScaleLength(metrics[metric], resizeY);
    // Needs the icon size after scaling and the control sizes from `ReadSizes`. The box becomes at
    // least as wide as its icon; the 0 is there to leave the height alone.
    Type& checkBox = types[RControlType::CheckBox];
    for (RPoint* size : {&checkBox.defaultSize, &checkBox.minimalSize})
        *size = Max(*size, {metrics[RStdMetric::CheckBoxIconSize], 0});
}

RBitmap RStyleTables::LoadResourceImage(const RXmlDocument& definition, const RString& name,
                                        bool scale) const {
    // A missing attachment leaves this single pixel, so the caller gets a picture in any case.
    RBitmap picture(1, 1);
    if (RXmlAttachment* attachment = definition.FindAttachment(name))
        LoadTGAFromAttachment(picture, *attachment);
    // Shrinking on either axis is enough to scale, while enlarging needs a factor of 1.5 on at
    // least one. 1.25 by 1.25 stays as it is; 1.25 by 1.5 is scaled on both axes.
    if (scale && (std::min(resizeX, resizeY) < 1 || std::max(resizeX, resizeY) >= kSmallestEnlargement))
        picture.Resize(ScaleLength(picture.GetWidth(), resizeX), ScaleLength(picture.GetHeight(), resizeY));
    return picture;
}

void RStyleTables::ReadFonts(const RXmlDocument& definition) {
    const RXmlItem& list = definition.GetRequiredSubItem("fonts");
    for (int i = 0; i < kStdFonts.Count(); i++) {
        // A definition without "large4" gets it from "large3" at three times the size: a height of
        // 12 becomes 36, before the size factor.
        const bool derived = i == static_cast<int>(RStdFont::Large4) && !list.FindSubItem("large4");
        const RXmlItem& element = list.GetRequiredSubItem(derived ? "large3" : kStdFonts.NameOf(i));
        double height = ValueOr(element, "height", 12.0);
        double width = ValueOr(element, "width", 0.0);
        if (const RXmlItem* face = OpenSystemFace(fonts[i], element)) {
            // A system face may replace the element's size with one that suits it; the embedded
            // face uses the element's.
            ReadValue(*face, "height", height);
            ReadValue(*face, "width", width);
        } else {
            OpenEmbeddedFace(fonts[i], element, definition);
        }
        const double factor = derived ? 3 : 1;
        SetLargestPossibleSize(fonts[i], static_cast<float>(height * factor * resizeY),
                               static_cast<float>(width * factor * resizeX));
        // Taken as it stands, without the size factors.
        fonts[i].SetLetterSpacing(ValueOr(element, "spacebetweenchars", 0));
    }
}

void RStyleTables::ReadCursors(const RXmlDocument& definition) {
    for (int i = 0; i < kStdCursors.Count(); i++) {
        RXmlAttachment& attachment = definition.GetAttachment("cursor" + kStdCursors.NameOf(i));
        RBitmap picture;
        LoadTGAFromAttachment(picture, attachment);
        // Cursor pictures are not scaled, so the hot spot counts in the pixels of the stored
        // picture.
        cursors[i] = RCursor(picture, ReadSize(attachment.GetItem(), "hot", {}),
                             ValueOr<uint8_t>(attachment.GetItem(), "minalpha", 50));
    }
}

void RStyleTables::ReadColors(const RXmlItem& root) {
    const RXmlItem empty;
    // The empty item does not make the colours optional, as each is still required of it. Only the
    // four alpha factors may be missing and then keep their defaults.
    const RXmlItem& item = SubItemOrEmpty(root, "colors", empty);
    for (int i = 0; i < kStdColors.Count(); i++)
        colors[i] = RequiredValue<RColor>(item, kStdColors.NameOf(i));
    ReadValue(item, "disabledalpha", disabledAlpha);
    ReadValue(item, "focusedalpha", focusedAlpha);
    ReadValue(item, "highlightedalpha", highlightedAlpha);
    ReadValue(item, "clickedalpha", clickedAlpha);
}

void RStyleTables::ReadContentRendering(const RXmlItem& root) {
    const RXmlItem empty;
    const RXmlItem& list = SubItemOrEmpty(root, "contentrendering", empty);
    for (int i = 0; i < kControlTypeCount; i++) {
        const RXmlItem& item = SubItemOrEmpty(list, kControlTypes.NameOf(i), empty);
        // 255 stands for a missing attribute. Only 0 and 1 set the flag; other values leave it as
        // it was.
        const uint8_t invert = ValueOr<uint8_t>(item, "invert", 255);
        if (invert <= 1) types[i].invert = invert == 1;
        ReadValue(item, "textshadowalpha", types[i].textShadowAlpha);
    }
}

// The factors multiply, so states add up, and a disabled control is still affected by focus,
// highlight and click. An alpha of 200 with 0.5 for disabled and 1.5 for highlighted gives 150.
// Factors may exceed 1, so the product is clamped before the cast: 200 at 1.5 gives 255, not 300
// cut to eight bits.
uint8_t RStyleTables::GetStateAlpha(uint8_t alpha, uint8_t state) const {
    float factor = state & kDrawEnabled ? 1 : disabledAlpha;
    if (state & kDrawFocused) factor *= focusedAlpha;
    if (state & kDrawHighlighted) factor *= highlightedAlpha;
    if (state & kDrawClicked) factor *= clickedAlpha;
    return static_cast<uint8_t>(std::clamp(alpha * factor, 0.0f, 255.0f));
}
