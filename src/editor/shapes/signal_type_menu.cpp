/*
 * Builds a two-column menu in which each built-in shape is an item with a small picture drawn from
 * the shape's own table. The pictures are made once, in the constructor, in the menu's style
 * colours. Below the shapes come two commands, and a choice is told apart by its identifier alone.
 */
#include "editor/shapes/signal_type_menu.h"

#include "core/translate.h"
#include "dsp/shapes/shape_tables.h"
#include "gui/raster/bitmap.h"
#include "gui/style/style_drawer.h"
#include "values/identifiers.h"

namespace {

constexpr int kPictureWidth = 54, kMiddleRow = 12, kColumns = 2;
constexpr uint8_t kFillOpacity = 100;

std::shared_ptr<RBitmap> MakePicture(const RShape& shape, const RControl& menu) {
    auto picture = std::make_shared<RBitmap>(kPictureWidth, 2 * kMiddleRow + 1);
    RStyleDrawer drawer(menu, picture.get());
    const RColor color = drawer.GetColor(RStdColor::Shape);
    RColor background = color, line = color;
    // Same colour, no opacity: only the curve and its fill will show.
    background.alpha = 0;
    line.alpha = 255;
    std::ranges::fill(picture->GetPixels(), background);

    const auto heightAt = [&](int x) { return shape[x * kShapeLength / kPictureWidth] * kMiddleRow; };
    for (int x = 0; x < kPictureWidth; x++) {
        // A sample of 1 gives row 0, 0 the middle row 12, and -1 row 24, the last of the 25. The
        // fill runs from there to the middle.
        const int row = kMiddleRow - static_cast<int>(heightAt(x));
        drawer.FillRectangle({x, std::min(row, kMiddleRow), x, std::max(row, kMiddleRow)},
                             color.Faded(kFillOpacity), RColorOp::Overlay);
    }
    drawer.MoveToF({0, kMiddleRow - heightAt(0)});
    for (int x = 1; x < kPictureWidth; x++)
        drawer.LineToF({static_cast<double>(x), kMiddleRow - heightAt(x)}, line, RColorOp::Overlay);
    return picture;
}

}  // namespace

RSignalTypeMenu::RSignalTypeMenu(RControl& owner) : RMenu(&owner, "SignalTypeMenu") {
    columnCount = kColumns;
    // Shape numbers serve as identifiers, so they must stay below kPresets, which is 100.
    for (int shape = 0; shape < RShapeTables::kShapeCount; shape++) {
        const auto picture = MakePicture(RShapeTables::Get().shapes[shape], *this);
        auto content =
            RContentDataPtr::CreateFromLiteral(kSignalGeneratorShapes.NameOf(shape), picture.get());
        content.Edit().textFlags = kCaptionText;
        // The content was given a bare pointer; the attachment shares ownership, so the bitmap
        // outlives this pass of the loop.
        content.Edit().attachment = picture;
        AddItem(content, shape);
    }
    // One for each column, so that the commands start on a new row.
    for (int column = 0; column < kColumns; column++) AddSeparator();
    AddItem(RTranslate("Presets"), RTranslate("Shows preset manager window."), RStdIcon::Process, kPresets);
    AddItem(RTranslate("Randomize"), RTranslate("Generates random settings using presets."),
            RStdIcon::Process, kRandomize);
}
