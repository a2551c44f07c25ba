/*
 * Keeps one colour in step across a palette, a field, seven trackers and a text. The colour sits
 * behind a value reference, while hue, saturation and value live in the field. `SetColorRef` goes
 * from the colour to the field, `SetChannels` from the channels to the colour, and both end in
 * `ShowColor`, which refreshes the controls. A colour change by the user goes through one of these
 * two and is then posted. Both use the field, the trackers and the text box, so those must have
 * been built first.
 */
#include "gui/controls/color_editor.h"

#include "core/clipboard.h"
#include "core/translate.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/color_button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/controls/tracker.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "values/value_number.h"
#include "xml/xml_item.h"

namespace {
constexpr const char* kClipboardFormat = "SundrelColor";
constexpr const char* kPalette[] = {"808080", "FF0000", "FFFF00", "00FF00", "00FFFF", "0000FF",
                                    "FF00FF", "FFFFFF", "000000", "800000", "808000", "008000",
                                    "008080", "000080", "800080", "404040"};
constexpr int kPaletteColumns = 8, kNarrowestTracker = 64;
constexpr RPoint kSmallestSample{32, 32}, kSwatchSize{48, 24};

// Pointers to members let one loop build all four trackers. The name serves as the control's name
// and, translated, as its label.
constexpr std::pair<const char*, uint8_t RColor::*> kColorChannels[] = {
    {"Red", &RColor::red}, {"Green", &RColor::green}, {"Blue", &RColor::blue}, {"Alpha", &RColor::alpha}};
constexpr const char* kFieldChannels[] = {"Hue", "Saturation", "Value"};
}  // namespace

RColorEditor::RColorEditor(RControl* parent, const RString& name, RValueRef<RColor> edited)
    : RPanel(parent, name), color(std::move(edited)) {
    flags.saveSubControlState = false;
    AddCaptionButton("copy", RStdIcon::ClipboardCopy).OnClick.Connect(this, &RColorEditor::OnCopy);
    AddCaptionButton("paste", RStdIcon::ClipboardPaste).OnClick.Connect(this, &RColorEditor::OnPaste);
    AddPalette();
    field = &AddLayout<RLayoutLeft>().Add<RColorEditorField>("field");
    field->OnNotify.Connect(this, &RColorEditor::OnFieldChanged);
    AddChannels();
    hex = &AddLabeled<REdit>(*this, RTranslate("Hex"), "hex");
    hex->OnNotify.Connect(this, &RColorEditor::OnHexEntered);
    // Sets the colour to itself, to bring the finished field, trackers and text in line with it.
    SetColorRef(color);
    AddPresetBar(*this);
}

void RColorEditor::AddPalette() {
    RLayout& grid = AddLayout<RLayoutGrid>(kPaletteColumns);
    // Sixteen colours in eight columns make two rows. The buttons need no names, since the click
    // handler takes the colour from the sender.
    for (const char* text : kPalette)
        grid.Add<RColorButton>(RString(), RColor::FromHexString(text))
            .OnClick.Connect(this, &RColorEditor::OnSwatchClicked);
}

void RColorEditor::AddChannels() {
    RLayout& grid = AddLayout<RLayoutGrid>(2);
    for (const auto& [name, member] : kColorChannels) {
        grid.Add<RStatic>(RString(name) + "label", RTranslate(name));
        AddTracker(name, {[this, member] { return GetColorValue().*member; },
                          [this, member](int value) {
                              RColor changed = GetColorValue();
                              // Relies on the range 0 to 255 given in `AddTracker`; 300 would wrap
                              // round to 44.
                              changed.*member = static_cast<uint8_t>(value);
                              SetColor(changed);
                          }});
    }
    for (int i = 0; i < RColorEditorField::kChannelCount; i++) {
        const char* name = kFieldChannels[i];
        // Only hue starts on. The boxes join in the order of the channels, because
        // `OnFieldModeChanged` takes the index of the selected one as the channel.
        auto& mode =
            grid.Add<RCheckBox>(RString(name) + "label", RTranslate(name), int{i == RColorEditorField::kHue});
        mode.layoutRatio.x = 0;
        mode.OnNotify.Connect(this, &RColorEditor::OnFieldModeChanged);
        modes.Add(mode);
        // Goes by `SetChannels`, not `SetColor`, so the channels that weren't moved stay exactly
        // as they were.
        AddTracker(name, {[this, i] { return field->GetChannels()[i]; },
                          [this, i](int value) {
                              Channels changed = field->GetChannels();
                              changed[i] = static_cast<uint8_t>(value);
                              SetChannels(changed);
                          }});
    }
}

void RColorEditor::AddTracker(const char* name, RValueRef<int> channel) {
    auto value = std::make_unique<RValueNumber<int>>(std::move(channel), 0, 255);
    value->standard = 128;
    value->step = 1;
    value->maximumStep = 10;
    // The last layout has to be the grid of `AddChannels`, so no other layout may be added before
    // its loops are done.
    auto& tracker = GetLastLayout()->Add<RTracker>(name, std::move(value));
    tracker.layoutRatio.y = 0;
    tracker.minimalClientSize.x = kNarrowestTracker;
    tracker.flags.useParentHelp = true;
    tracker.OnNotify.Connect(this, &RColorEditor::OnTrackerChanged);
    trackers.push_back(&tracker);
}

// --- The colour ---

void RColorEditor::SetColorRef(RValueRef<RColor> reference) {
    color.TakeOver(std::move(reference));
    const RColor::HSV hsv = GetColorValue().RGBToHSV();
    const auto [hue, saturation, value] = field->GetChannels();
    // A grey has no hue, and black no saturation either, so the field's old ones stay. With 120,
    // 200, 90 in the field, 000000 gives 120, 200, 0, while 808080 keeps the 120 and takes
    // saturation 0.
    field->SetChannels({hsv.saturation ? hsv.hue : hue, hsv.value ? hsv.saturation : saturation, hsv.value});
    ShowColor();
}

/// They are not read back from the colour, whose rounding would swallow small steps.
void RColorEditor::SetChannels(const Channels& channels) {
    RColor changed = RColorEditorField::ToColor(channels);
    // The channels hold no alpha, so it is carried over; otherwise a move in the field would lose
    // it.
    changed.alpha = GetColorValue().alpha;
    color.set(changed);
    field->SetChannels(channels);
    ShowColor();
}

void RColorEditor::ShowColor() {
    // The trackers read the colour and the field, so both must be up to date by now.
    for (RTracker* tracker : trackers) tracker->Update();
    if (!typing) hex->SetText(GetColorValue().ToHexString());
    Invalidate();
}

// Typed text, a paste, a preset and a restored state all end here, and so all are announced.
void RColorEditor::TakeText(const RString& text) {
    SetColor(RColor::FromHexString(text));
    PostNotify();
}

void RColorEditor::OnSwatchClicked(const ROnClickParams& click) {
    SetColor(static_cast<RColorButton*>(click.sender)->GetColorValue());
    PostNotify();
}

void RColorEditor::OnFieldChanged(const ROnNotifyParams&) {
    SetChannels(field->GetChannels());
    PostNotify();
}

void RColorEditor::OnFieldModeChanged(const ROnNotifyParams&) {
    // With no box on, the index is -1, which is raised to 0 before the cast.
    field->SetMode(static_cast<RColorEditorField::Channel>(std::max(modes.GetSelectedIndex(), 0)));
}

void RColorEditor::OnHexEntered(const ROnNotifyParams&) {
    typing = true;  // a text that is half done stays as it is
    TakeText(hex->GetText());
    typing = false;
}

// --- Clipboard, presets, description and state ---

void RColorEditor::CopyColor() const {
    RXmlItem item("RColor");
    item.SetText(GetColorValue().ToHexString());
    Guarded("RColorEditor::CopyColor",
            [&] { item.SaveToClipboard(RClipboard::RegisterFormat(kClipboardFormat)); });
}

void RColorEditor::PasteColor() {
    const RWeakPtr<RControl> self = this;
    RXmlItem item;
    Guarded("RColorEditor::PasteColor",
            [&] { item.LoadFromClipboard(RClipboard::RegisterFormat(kClipboardFormat)); });
    // The item is local and outlives the editor; `self` tells whether members may still be used.
    // An empty text, as when nothing was loaded, leaves the colour alone.
    if (self && !item.GetText().IsEmpty()) TakeText(item.GetText());
}

void RColorEditor::WritePreset(RXmlItem& preset) const {
    // `ReadPreset` and `MakeSwatchContent` read this same attribute, so its name has to change in
    // all three.
    preset.SetAttribute("value", GetColorValue().ToHexString());
}

void RColorEditor::ReadPreset(const RXmlItem& preset) {
    TakeText(preset.GetAttribute("value"));
}

RContentDataPtr RColorEditor::MakeSwatchContent(const RXmlItem& preset) const {
    return MakeSwatches(std::array{RColor::FromHexString(preset.GetAttribute("value"))},
                        GetStyle().Scale(kSwatchSize));
}

void RColorEditor::Load(const RXmlItem& element) {
    RPanel::Load(element);
    // Unlike a preset or a paste, this isn't announced.
    if (const RString* text = element.FindAttribute("color")) SetColor(RColor::FromHexString(*text));
}

bool RColorEditor::StoreState(RXmlItem& state) const {
    const bool stored = RPanel::StoreState(state);
    if (color.IsGuarded()) return stored;
    state.SetAttribute("color", GetColorValue().ToHexString());
    return true;
}

void RColorEditor::LoadState(const RXmlItem& state) {
    RPanel::LoadState(state);
    if (!flags.saveSubControlState) return;
    if (!color.IsGuarded()) TakeText(state.GetAttribute("color", GetColorValue().ToHexString()));
    OnFieldModeChanged({});
}

RPoint RColorEditor::GetContentSize() const {
    return GetStyle().Scale(kSmallestSample);
}

/// The room that the controls leave shows the colour.
void RColorEditor::DrawContent(RDrawer& drawer) {
    drawer.FillRectangle(GetFrameRect(), GetColorValue());
}
