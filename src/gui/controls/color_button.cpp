/*
 * Draws a button as a colour swatch, and lets one kind of it edit the colour in a modal window.
 * `EditColor` remembers the colour, opens an editor on a copy and waits; meanwhile
 * `OnEditorColorChanged` carries each edit to the button and its listeners. When the editor
 * closes, its final colour or the remembered one is set and announced once more.
 */
#include "gui/controls/color_button.h"

#include "core/translate.h"
#include "gui/controls/color_editor.h"
#include "gui/controls/window.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "gui/window/window_system.h"
#include "xml/xml_item.h"

namespace {
constexpr RPoint kSwatchSize{32, 16};
constexpr int kSwatchMargin = 4;
}  // namespace

RColorButton::RColorButton(RControl* parent, const RString& name, RValueRef<RColor> color)
    : RButton(parent, name), color(std::move(color)) {}

void RColorButton::SetColorRef(RValueRef<RColor> reference) {
    color.TakeOver(std::move(reference));
    Invalidate();
}

void RColorButton::ReadColor(const RXmlItem& item) {
    // A missing attribute leaves the colour as it is.
    if (const RString* text = item.FindAttribute("color")) SetColor(RColor::FromHexString(*text));
}

void RColorButton::Load(const RXmlItem& element) {
    RButton::Load(element);
    ReadColor(element);
}

bool RColorButton::StoreState(RXmlItem& state) const {
    // Goes straight to `RControl`, so nothing that `RButton` would store is written; `LoadState`
    // passes it by in the same way.
    const bool stored = RControl::StoreState(state);
    if (color.IsGuarded()) return stored;
    state.SetAttribute("color", GetColorValue().ToHexString());
    return true;
}

void RColorButton::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    if (!color.IsGuarded()) ReadColor(state);
}

RPoint RColorButton::GetContentSize() const {
    return GetStyle().Scale(kSwatchSize);
}

void RColorButton::DrawContent(RDrawer& drawer) {
    RRect area = GetFrameRect();
    GetStyle().AdjustContentRect(*this, area);
    area = area.Grown(-kSwatchMargin, -kSwatchMargin);
    const RColor outline = GetColor(RStdColor::Shape);
    RColor fill = GetColorValue();
    fill.alpha = outline.alpha;  // so it fades with a disabled button
    drawer.Rectangle(area, outline);
    // One pixel smaller on each side, so that the outline stays visible around the fill.
    drawer.FillRectangle(area.Grown(-1, -1), fill);
}

RColorSelectButton::RColorSelectButton(RControl* parent, const RString& name, RValueRef<RColor> color)
    : RColorButton(parent, name, std::move(color)) {
    OnClick.Connect(this, &RColorSelectButton::EditColor);
}

void RColorSelectButton::EditColor(const ROnClickParams&) {
    const RColor earlier = GetColorValue();
    RColorEditor editor(nullptr, GetName() + "Editor", RColor(earlier));
    editor.SetControlType(RControlType::Window);
    editor.SetCaptionType(RCaptionType::Normal);
    editor.InitializeWindow(this, RTranslate("Select a color"));
    RWindow::AddOkCancelButtonsTo(editor).first->SetFocus();  // or Enter would pick from the palette
    editor.OnNotify.Connect(this, &RColorSelectButton::OnEditorColorChanged);

    // The button may end while the modal window runs, so no member is touched after it until this
    // has been checked.
    const RWeakPtr<RControl> self = this;
    const bool confirmed = editor.ShowModal() == kModalOk;
    if (!self) return;
    // Read from the editor itself, so the result doesn't hang on a notification that hasn't
    // arrived.
    SetColor(confirmed ? editor.GetColorValue() : earlier);
    // A closing editor delivers nothing any more, and the listeners have to take the edits back too.
    GetWindowSystem().IsClosing() ? Notify() : PostNotify();
}

void RColorSelectButton::OnEditorColorChanged(const ROnNotifyParams& params) {
    // The cast holds because `EditColor` connects this to nothing but its editor.
    SetColor(static_cast<RColorEditor*>(params.sender)->GetColorValue());
    PostNotify();
}
