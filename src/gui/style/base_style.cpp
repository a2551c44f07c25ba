/*
 * Keeps a style in two forms: the XML definition, which is loaded, changed and stored, and the
 * tables, which Initialize reads from it. Questions about colours, fonts, metrics and sizes are
 * answered from the tables, so a new definition has no effect on them before the next Initialize.
 * Sizes are put together from borders, content offset and caption height, which a derived style
 * supplies. Loading and initialising both build their result aside and move it into place once
 * nothing can fail any more.
 */
#include "gui/style/base_style.h"

#include "core/exception.h"
#include "core/file.h"
#include "gui/controls/control.h"
#include "gui/style/definition_values.h"
#include "module/module.h"
#include "streams/file_stream.h"

namespace {
bool HasCaption(const RControl& control) {
    return control.GetCaptionType() != RCaptionType::None;
}
}  // namespace

RBaseStyle::RBaseStyle() = default;
RBaseStyle::~RBaseStyle() = default;

// Gives a changeable document even from a const method, since the pointer does not pass its
// constness on. Callers that write must be non-const themselves.
RXmlDocument& RBaseStyle::CheckResources() const {
    if (!definition) throw RException("Style resources have not been loaded.");
    return *definition;
}

void RBaseStyle::LoadResources(RStream& stream) {
    auto loaded = std::make_unique<RXmlDocument>();
    loaded->LoadFromStream(stream);
    // The trial tables are thrown away. Reading them here lets a useless definition fail while the
    // old one is still in place; `keep` is false so that the derived style holds on to nothing
    // either.
    RStyleTables trial(*loaded);
    ReadElements(*loaded, trial, false);
    definition = std::move(loaded);
}

// Prefers the built-in resource and falls back to a file beside the module, then to one in the
// current directory. The first file that exists decides: if LoadResources refuses it, the
// exception goes to the caller and the other folder is not tried.
void RBaseStyle::LoadDefinitionArchive() {
    RModule& module = RModule::GetInstance();
    try {
        // Our own needs no trial, which would double the time until the first editor shows.
        auto builtIn = std::make_unique<RXmlDocument>();
        RMemoryStream bytes;
        module.LoadResource("rstyle").LendTo(bytes);
        builtIn->LoadFromMemoryStream(bytes);
        definition = std::move(builtIn);
        return;
    } catch (const RException&) {
    }
    for (const RString& folder : {RPath::GetDirectory(module.GetPath()), RPath::GetCurrentDirectory()}) {
        const RString path = RPath::Combine(folder, "rstyle.rrf");
        if (!RFile::Exists(path)) continue;
        RStdFileStream file(path, RStdFileStream::Mode::Read);
        return LoadResources(file);
    }
    throw RException("No style definition has been found.");
}

void RBaseStyle::StoreResources(RStream& stream) const {
    CheckResources().SaveToStream(stream);
}

// A main colour that the item does not mention keeps its value in the definition.
void RBaseStyle::ApplyConfiguration(const RXmlItem& item) {
    RXmlItem& root = CheckResources();
    for (int i = 0; i < kMainColorCount; i++)
        if (const RString* color = item.FindAttribute(GetMainColorName(i)))
            root.SetAttribute(GetMainColorName(i), *color);
    for (const char* name : {"ResizeX", "ResizeY"}) root.SetAttribute(name, ReadSizeFactor(item, name));
}

void RBaseStyle::StoreConfiguration(RXmlItem& item) const {
    const RXmlItem& root = CheckResources();
    for (int i = 0; i < kMainColorCount; i++)
        item.SetAttribute(GetMainColorName(i), root.GetRequiredAttribute(GetMainColorName(i)));
    item.SetAttribute("ResizeX", tables.resizeX);
    item.SetAttribute("ResizeY", tables.resizeY);
}

void RBaseStyle::SetMainColor(int index, RColor color) {
    RXmlItem& root = CheckResources();
    // The document is checked before this and `at` throws for a bad index, so a refused call
    // changes nothing. GetMainColor shows the new colour at once, whereas the colours in
    // `tables.colors` wait for Initialize.
    tables.mainColors.at(index) = color;
    for (int i = 0; i < kMainColorCount; i++)
        root.SetAttribute(GetMainColorName(i), tables.mainColors[i].ToHexString());
}

void RBaseStyle::Initialize() {
    if (!definition) LoadDefinitionArchive();
    // The new tables are complete before they replace the old ones, so an exception from
    // ReadElements leaves the current tables in use.
    RStyleTables read(*definition);
    ReadElements(*definition, read, true);
    tables = std::move(read);
}

const RFont& RBaseStyle::GetFont(RStdFont font) const {
    // OfControl names no font of its own here and is answered with the normal one.
    return tables.fonts[font == RStdFont::OfControl ? RStdFont::Normal : font];
}

// Without a control the table's colour comes back as it is, and `state` plays no part. With one,
// brightness follows the inversion and alpha follows the state.
RColor RBaseStyle::GetColor(RStdColor index, const RControl* control, uint8_t state) const {
    RColor color = tables.colors[index];
    if (!control) return color;

    // The two flags cancel each other: content that is inverted already and is painted over a
    // selection counts as not inverted.
    const bool inverted = control->flags.contentInverted != control->flags.paintedOverSelection;
    const auto valueOf = [&](RColor of) {
        return inverted ? 255 - of.RGBToHSV().value : of.RGBToHSV().value;
    };
    auto hsv = color.RGBToHSV();
    // This depends on the order of the enumeration, where the signal colours start at Red. A
    // signal of brightness 255 beside text of 30 becomes 170 + 10 = 180; inverted, the text counts
    // as 225 and the result is 170 + 75 = 245.
    if (index >= RStdColor::Red) {
        // Signal colours lean towards the brightness of the text, which suits the background.
        hsv.value = static_cast<uint8_t>(2 * hsv.value / 3 + valueOf(tables.colors[RStdColor::Text]) / 3);
        color = RColor::HSVToRGB(hsv.hue, hsv.saturation, hsv.value);
    } else if (inverted) {
        hsv.value = static_cast<uint8_t>(valueOf(color));
        color = RColor::HSVToRGB(hsv.hue, hsv.saturation, hsv.value);
    }
    // The conversions above work on hue, saturation and value alone, so alpha is taken from the
    // table again.
    color.alpha = tables.GetStateAlpha(tables.colors[index].alpha, state);
    return color;
}

uint8_t RBaseStyle::GetTextShadowAlpha(const RControl& control) const {
    return tables.types[control.GetControlType()].textShadowAlpha;
}

int RBaseStyle::ScaleX(int length) const {
    return ScaleLength(length, tables.resizeX);
}

int RBaseStyle::ScaleY(int length) const {
    return ScaleLength(length, tables.resizeY);
}

// A root control has the window borders from the metrics; others have those of their type.
RPoint RBaseStyle::GetBorders(const RControl& control) const {
    if (!control.IsRoot()) return GetBorders(control.GetControlType());
    return {GetMetric(RStdMetric::WindowBorderSizeX), GetMetric(RStdMetric::WindowBorderSizeY)};
}

/// What a control without a caption needs around its content.
RPoint RBaseStyle::GetFrameSize(const RControl& control) const {
    const RPoint border = GetBorders(control);
    return border + border + GetContentOffset(control.GetControlType());
}

// The top is set to the caption's height, not moved by it, so the caption takes the place of the
// top border. Without a caption the rectangle stays as it is.
void RBaseStyle::AdjustRectForCaption(const RControl& control, RRect& rect) const {
    if (HasCaption(control))
        rect.top = GetCaptionHeight(control.GetControlType(), control.GetCaptionType(), control.IsRoot());
}

int RBaseStyle::GetOuterSize(const RControl& control, bool vertical, int inner) const {
    const RPoint frame = GetFrameSize(control);
    return inner + (vertical ? frame.y : frame.x);
}

// An inner size of 0 makes GetOuterSize return the bare frame. With borders of 3 and an offset of
// 2 the frame is 8, and an outer size of 100 leaves 92.
int RBaseStyle::GetInnerSize(const RControl& control, bool vertical, int outer) const {
    return outer - GetOuterSize(control, vertical, 0);
}

void RBaseStyle::GetClientRects(const RControl& control, RRect& frame, RRect& content) const {
    const RPoint border = GetBorders(control);
    frame = control.GetOwnRect().Grown(-border.x, -border.y);
    AdjustRectForCaption(control, frame);
    // This style draws no line between the two, so the content fills the whole frame.
    content = frame;
}

RPoint RBaseStyle::GetMinimalClientSize(const RControl& control) const {
    return tables.types[control.GetControlType()].minimalSize - GetFrameSize(control);
}

RPoint RBaseStyle::GetDefaultSize(const RControl& control) const {
    return GetDefaultSize(control.GetControlType());
}

RPoint RBaseStyle::GetDefaultSize(RControlType type) const {
    return Max(tables.types[type].defaultSize, tables.types[type].minimalSize);
}

RPoint RBaseStyle::GetSizeForClientSize(const RControl& control, RPoint client, bool) const {
    // A caption stands in the place of the top border.
    RRect inside{.top = GetBorders(control).y};
    // The frame size contains the top border already, so only the difference is added: a caption
    // of 20 above a border of 3 adds 17, and no caption adds 0.
    const int topBorder = inside.top;
    AdjustRectForCaption(control, inside);
    return client + GetFrameSize(control) + RPoint{0, inside.top - topBorder};
}

bool RBaseStyle::HitTest(const RControl& control, RPoint point) const {
    return control.GetVisibleRect().Contains(point);
}

// Only the height is compared. Without a caption the strip of the top border answers instead.
bool RBaseStyle::HitTestCaption(const RControl& control, RPoint point) const {
    const RControlType type = control.GetControlType();
    return point.y < (HasCaption(control) ? GetCaptionHeight(type, control.GetCaptionType(), false)
                                          : GetBorders(type).y);
}

// The nearest type with a setting decides, starting at the control itself and going up through its
// parents. When none has one, the content is not inverted.
void RBaseStyle::UpdateContentInversion(RControl& control) {
    std::optional<bool> invert;
    for (const RControl* asked = &control; asked && !invert; asked = asked->GetParent())
        invert = tables.types[asked->GetControlType()].invert;
    control.flags.contentInverted = invert.value_or(false);
}
