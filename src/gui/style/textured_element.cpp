/*
 * Turns one element of a style definition into pictures, sizes and colours for each state.
 * Settings are passed down by copying: the element's values go to each state and a state's
 * geometry to its frames, and attributes found further down overwrite them. Pictures are loaded,
 * adjusted and tinted once, while reading. ScalePictures comes after reading and changes the
 * pictures themselves, so a second call would scale them again.
 */
#include "gui/style/textured_element.h"

#include "gui/style/definition_values.h"
#include "values/identifiers.h"

namespace {
// In the order of State, since Read uses the same index for names, images and alphas. Each name is
// both a child item and, with alpha added, an attribute such as hlalpha.
constexpr const char* kStateNames[] = {"normal",  "focused",   "hl",      "focusedhl",
                                       "clicked", "clickedhl", "disabled"};

void ReadValue(const RXmlItem& item, const RString& name, RBitmapFill& fill) {
    if (const RString text = item.GetAttribute(name); !text.IsEmpty())
        fill = static_cast<RBitmapFill>(ParseBitmapFill(text));
}

void AdjustColors(RBitmap& picture, const RXmlItem& item) {
    const float contrast = ValueOr(item, "changecontrast", 1.0f);
    const float brightness = ValueOr(item, "changebrightness", 0.0f);
    // Both are fractions, multiplied by 255 and cut to whole numbers: a contrast of 1.5 becomes
    // 382, a brightness of -0.1 becomes -25.
    if (contrast != 1 || brightness != 0)
        picture.ChangeContrast(static_cast<int>(contrast * 255), static_cast<int>(brightness * 255));
    const float offset = ValueOr(item, "changesaturation", 0.0f);
    const float factor = ValueOr(item, "multiplysaturation", 1.0f);
    if (offset != 0 || factor != 1) picture.ChangeSaturation(static_cast<int>(offset), factor);
}
}  // namespace

void ReadValue(const RXmlItem& item, const RString& name, RColorOp& op) {
    if (const RString text = item.GetAttribute(name); !text.IsEmpty())
        op = static_cast<RColorOp>(ParseColorOp(text));
}

void RTexturedStyleFrame::Geometry::Read(const RXmlItem& item) {
    ReadValue(item, "minw", minimalSize.x);
    ReadValue(item, "minh", minimalSize.y);
    ReadValue(item, "hcorner", layout.corner.x);
    ReadValue(item, "vcorner", layout.corner.y);
    ReadValue(item, "vfill", layout.vfill);
    ReadValue(item, "hfill", layout.hfill);
    ReadValue(item, "fill", layout.fill);
    for (int i = 0; i < kMainColorCount; i++)
        ReadValue(item, "changecolortomain" + RString::FromInteger(i), mainColorWeights[i]);
    ReadValue(item, "colorizewithsaturation", colorizeWithSaturation);
}

RColor RTexturedStyleFrame::Geometry::Tinted(RColor color, const RMainColors& mainColors) const {
    for (int i = 0; i < kMainColorCount; i++) {
        if (mainColorWeights[i] == 0) continue;
        // Each tint works on the result of the one before, so the order of the main colours
        // matters.
        color = Colorized(color, mainColors[i].Faded(mainColorWeights[i]), colorizeWithSaturation);
    }
    return color;
}

void RTexturedStyleFrame::Load(const RXmlItem& item, const RStyleSource& source) {
    geometry.Read(item);
    const RPoint corner = geometry.layout.corner;
    // Room for two corners and at least one pixel between them: a corner of 4 by 6 asks for 9 by
    // 13. This counts the corner as written, before LimitCorners may shrink it.
    geometry.minimalSize = Max(geometry.minimalSize, corner + corner + RPoint{1, 1});
    bitmap = source.tables.LoadResourceImage(source.definition, item.GetRequiredAttribute("id"), false);
    LimitCorners();
    AdjustColors(bitmap, item);
    for (RColor& pixel : bitmap.GetPixels()) pixel = geometry.Tinted(pixel, source.tables.mainColors);
}

void RTexturedStyleFrame::LimitCorners() {
    RPoint& corner = geometry.layout.corner;
    // Half, rounded down, keeps opposite corners from overlapping: a picture 9 wide allows corners
    // of 4. Negative ones become 0.
    corner = Min(Max(corner, {}), {bitmap.GetWidth() / 2, bitmap.GetHeight() / 2});
}

void RTexturedStyleImage::Paint::Read(const RXmlItem& item) {
    ReadValue(item, "width", size.x);
    ReadValue(item, "height", size.y);
    ReadValue(item, "minimalsizebycorners", minimalSizeByCorners);
    ReadValue(item, "cornersize", cornerSize);
    ReadValue(item, "op", op);
    ReadValue(item, "alpha", alpha);
    ReadValue(item, "color", color);
    ReadValue(item, "rectanglecolor", rectangleColor);
    ReadValue(item, "rectangleborderx", rectangleBorder.x);
    ReadValue(item, "rectanglebordery", rectangleBorder.y);
}

void RTexturedStyleImage::Read(const RXmlItem& item, RTexturedStyleFrame::Geometry geometry,
                               const RStyleSource& source) {
    paint.Read(item);
    gradient = static_cast<int8_t>(ValueOr<uint8_t>(item, "Gradient", 16));
    geometry.Read(item);
    frames.clear();
    for (const RXmlItem& child : item.GetSubItems())
        if (child.GetName().EqualsNoCase("image")) frames.emplace_back(geometry).Load(child, source);
    // The picture's size replaces any width and height that were read.
    if (!frames.empty()) paint.size = frames.front().bitmap.GetSize();
    // The frames were tinted in Load; these two colours use the state's own geometry.
    for (RColor* color : {&paint.color, &paint.rectangleColor})
        *color = geometry.Tinted(*color, source.tables.mainColors);
}

RTexturedStyleElement::RTexturedStyleElement() {
    // GetNormal dereferences this without a check, so it must exist even in an element that is
    // never read, such as a part of a dial that the style lacks.
    images[State::Normal].emplace();
    alphas.fill(255);
}

void RTexturedStyleElement::Read(const RXmlItem& item, const RStyleSource& source) {
    RTexturedStyleFrame::Geometry geometry;
    geometry.Read(item);
    RTexturedStyleImage inherited;
    inherited.paint.Read(item);

    // Asked for first so that a definition without it fails before any image changes; the loop
    // would otherwise leave the normal image empty.
    item.GetRequiredSubItem("normal");
    for (size_t i = 0; i < images.size(); i++) {
        const RString name = kStateNames[i];
        images[i].reset();
        if (const RXmlItem* state = item.FindSubItem(name))
            images[i].emplace(inherited).Read(*state, geometry, source);
        alphas[i] = ValueOr<uint8_t>(item, name + "alpha", 255);
    }
    border = {ValueOr(item, "borderx", 0), ValueOr(item, "bordery", 0)};
    contentOffset = {ValueOr(item, "contentoffsetx", 0), ValueOr(item, "contentoffsety", 0)};
}

void RTexturedStyleElement::ScalePictures(double factor) {
    if (factor == 1) return;
    const auto scaled = [&](RPoint size) {
        return RPoint{ScaleLength(size.x, factor), ScaleLength(size.y, factor)};
    };
    for (std::optional<RTexturedStyleImage>& image : images) {
        if (!image) continue;
        image->paint.size = scaled(image->paint.size);
        for (RTexturedStyleFrame& frame : image->frames) {
            const RPoint size = Max(scaled(frame.bitmap.GetSize()), {1, 1});
            frame.bitmap.Resize(size.x, size.y);
            frame.geometry.minimalSize = scaled(frame.geometry.minimalSize);
            frame.geometry.layout.corner = scaled(frame.geometry.layout.corner);
            // Picture and corners are each scaled to whole numbers on their own, so the limit must
            // be applied again, and only after Resize.
            frame.LimitCorners();
        }
    }
}

RPoint RTexturedStyleElement::GetNaturalSize() const {
    const RTexturedStyleImage& normal = GetNormal();
    if (normal.frames.empty()) return normal.paint.size;
    if (!normal.paint.minimalSizeByCorners) return normal.frames.back().bitmap.GetSize();
    RPoint largest;
    // Taken per direction over all frames: minimal sizes of 9 by 5 and 7 by 12 give 9 by 12.
    for (const RTexturedStyleFrame& frame : normal.frames) largest = Max(largest, frame.geometry.minimalSize);
    return largest;
}

RPoint RTexturedStyleElement::GetPictureSize() const {
    return GetNormal().frames.empty() ? RPoint{} : GetNormal().frames.front().bitmap.GetSize();
}
