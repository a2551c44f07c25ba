/*
 * Runs the modal windows in which a style is edited in place: controls write straight into the
 * live style, or into size factors kept beside it, and a notification then rebuilds the style and
 * redraws the windows. The base constructor first stores the style's configuration, and Cancel
 * hands that copy to the virtual Restore. Changes made by the controls and by loading a definition
 * go through Change, which shows an error instead of letting it escape. The textured window adds a
 * style list and two sizes, and builds a complete wanted configuration from them before applying
 * it.
 */
#include "gui/dialogs/style_configuration.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "gui/controls/color_button.h"
#include "gui/controls/panel.h"
#include "gui/controls/static.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/list_box.h"
#include "gui/style/textured_style.h"
#include "streams/file_stream.h"
#include "values/unit_values.h"

namespace {
// Indexed by main colour, so the order has to match the numbers that GetMainColor and SetMainColor
// take.
constexpr const char* kMainColorLabels[kMainColorCount] = {"General control background",
                                                           "Control title background",
                                                           "Background of editors", "Highlight of selectors"};
constexpr const char* kWarning =
    "When you select different style, size of most control will change. However some of the properties "
    "cannot be "
    "adjusted correctly, so the style will be fully updated after you restart the application.";
constexpr int kColorColumns = 4, kColorButtonHeight = 32;
constexpr int kListRows = 8, kListWidth = 300;
constexpr RPoint kSwatchSize{24, 24};
// Factors of the normal size, which is 1. The way from 0.8 to 2 is 1.2, which makes 100 steps of
// 0.012.
constexpr double kSmallestSize = 0.8, kLargestSize = 2, kSizeStep = 0.012;

// Index 2 gives "value2". Writing, reading and picturing a preset share this key, so another form
// would leave the colours in presets already saved unfound.
RString GetPresetKey(int index) {
    return "value" + RString::FromInteger(index);
}

RButton& AddButton(RLayout& row, const char* name, RContentDataPtr caption, const char* help) {
    auto& button = row.Add<RButton>(name, std::move(caption));
    button.SetHelp(RTranslate(help));
    return button;
}
}  // namespace

// The window works on this very style, not on a copy, and lives just as long as the call.
bool RBaseStyle::ShowConfiguration(RControl* parent) {
    return RBaseStyleConfiguration(parent, *this).Run();
}

bool RTexturedStyle::ShowConfiguration(RControl* parent) {
    return RTexturedStyleConfiguration(parent, *this).Run();
}

// Builds no controls, so that a derived window can lay out its own. The snapshot is taken here,
// before there is a control that could alter the style.
RBaseStyleConfiguration::RBaseStyleConfiguration(RControl* owner, RBaseStyle& style, WithoutContents)
    : RWindow(owner, "RBaseStyleConfiguration", RTranslate("Style configuration")), configured(style) {
    flags.saveSubControlState = false;
    style.StoreConfiguration(savedConfiguration);
}

RBaseStyleConfiguration::RBaseStyleConfiguration(RControl* owner, RBaseStyle& style)
    : RBaseStyleConfiguration(owner, style, WithoutContents{}) {
    AddMainColors(*this);
    RLayout& row = AddLayout<RLayoutHorizontal>();
    AddButton(row, "loaddef", RTranslate("Load definition"),
              "<name>Load definition button</name> loads style resource from a file.")
        .OnClick.Connect(this, &RBaseStyleConfiguration::OnLoadDefinition);
    AddButton(row, "savedef", RTranslate("Save definition"),
              "<name>Save definition button</name> saves current style resource into a file.")
        .OnClick.Connect(this, &RBaseStyleConfiguration::OnSaveDefinition);
    AddOkAndCancel(row);
}

void RBaseStyleConfiguration::AddMainColors(RControl& panel) {
    AddPresetBar(panel);
    panel.AddLayout<RLayoutGrid>(kColorColumns);
    for (int i = 0; i < kMainColorCount; i++) {
        // The button reads and writes its colour through the style, so there is no second copy to
        // keep in step. The index is captured by value because these functions run long after the
        // loop has ended.
        auto& button = AddLabeled<RColorSelectButton>(
            panel, RTranslate(kMainColorLabels[i]), "maincoloreditor" + RString::FromInteger(i),
            RValueRef<RColor>([this, i] { return configured.GetMainColor(i); },
                              [this, i](RColor color) { configured.SetMainColor(i, color); }));
        button.SetCaption(RStringFormat(RTranslate("Main color {0}")) << i, RCaptionType::None);
        button.SetHelp(
            RTranslate("<name>Color button</name> shows a color editor to configure particular color."));
        button.minimalClientSize.y = kColorButtonHeight;
        button.flags.enableSaveState = false;
        button.OnNotify.Connect(this, &RBaseStyleConfiguration::OnMainColorChanged);
    }
}

// OK has nothing left to apply and just ends the window with its modal value. Cancel has a handler
// instead, since the style must be restored before the window ends.
void RBaseStyleConfiguration::AddOkAndCancel(RLayout& row) {
    auto& ok = AddButton(row, "ok", RStdIcon::Ok,
                         "<name><img icon=ok> button</name> accepts the settings and closes the window.");
    auto& cancel = AddButton(row, "cancel", RStdIcon::Cancel,
                             "<name><img icon=cancel> button</name> cancels any changes.");
    ok.layoutRatio.y = cancel.layoutRatio.y = 0;
    ok.modalValue = kModalOk;
    cancel.OnClick.Connect(this, &RBaseStyleConfiguration::OnCancel);
}

bool RBaseStyleConfiguration::Run() {
    ShowModal();
    return changed;
}

// Initialize comes first: if it throws, the flag stays as it was and no window is refreshed.
// Cancel comes through here too and does not reset the flag, so Run also returns true after a
// cancel.
void RBaseStyleConfiguration::ShowChange() {
    configured.Initialize();
    changed = true;
    configured.RefreshWindows();
    Invalidate();  // it may have another style itself
}

// Altering and showing form one guarded step: an exception from either ends in the message, and a
// throw in alter skips ShowChange. OnStyleChanged relies on the result to learn whether its style
// was taken.
bool RBaseStyleConfiguration::Change(const std::function<void()>& alter) {
    return RMessageDialog::RunOrShowError(this, [&] {
        alter();
        ShowChange();
    });
}

void RBaseStyleConfiguration::OnMainColorChanged(const ROnNotifyParams&) {
    Change([] {});  // the button has written its colour
}

// Restoring goes first, while the window is still open to show an error. Change reports a failure
// by its result, so EndModal is reached in that case too.
void RBaseStyleConfiguration::OnCancel(const ROnClickParams&) {
    Change([this] { Restore(savedConfiguration); });
    EndModal(kModalCancel);
}

void RBaseStyleConfiguration::Restore(const RXmlItem& saved) {
    configured.ApplyConfiguration(saved);
}

void RBaseStyleConfiguration::OnLoadDefinition(const ROnClickParams&) {
    const std::optional<RString> path = AskStyleDefinitionToLoad(*this);
    if (!path) return;
    Change([&] {
        try {
            RStdFileStream file(*path, RStdFileStream::Mode::Read);
            configured.LoadResources(file);
        } catch (const RException&) {
            // Replaces the reader's own error by one general message. It is thrown inside Change,
            // so it is shown there and the style is not initialized again.
            throw RException(RTranslate("Error loading specified style definition."));
        }
    });
}

void RBaseStyleConfiguration::OnSaveDefinition(const ROnClickParams&) {
    const std::optional<RString> path = AskStyleDefinitionToSave(*this);
    if (!path) return;
    // Goes around Change, as saving alters nothing that would need a redraw. Commit is last, so a
    // failure while storing skips it.
    RMessageDialog::RunOrShowError(this, [&] {
        RReplacingFileStream file(*path);
        configured.StoreResources(file);
        file.Commit();
    });
}

void RBaseStyleConfiguration::WritePreset(RXmlItem& preset) const {
    for (int i = 0; i < kMainColorCount; i++)
        preset.SetAttribute(GetPresetKey(i), configured.GetMainColor(i).ToHexString());
}

// A colour that the preset lacks keeps its present value. ShowChange is called directly, so an
// exception goes on to the caller instead of being shown here.
void RBaseStyleConfiguration::ReadPreset(const RXmlItem& preset) {
    for (int i = 0; i < kMainColorCount; i++)
        if (const RString* text = preset.FindAttribute(GetPresetKey(i)))
            configured.SetMainColor(i, RColor::FromHexString(*text));
    ShowChange();
}

// Takes the colours from the preset alone, so a preset can be pictured without touching the style.
RContentDataPtr RBaseStyleConfiguration::MakeSwatchContent(const RXmlItem& preset) const {
    RMainColors colors;
    for (int i = 0; i < kMainColorCount; i++)
        colors[i] = RColor::FromHexString(preset.GetAttribute(GetPresetKey(i)));
    return MakeSwatches(colors, GetStyle().Scale(kSwatchSize));
}

RTexturedStyleConfiguration::RTexturedStyleConfiguration(RControl* owner, RTexturedStyle& style)
    : RBaseStyleConfiguration(owner, style, WithoutContents{}),
      textured(style),
      sizeX(style.GetResizeX()),
      sizeY(style.GetResizeY()) {
    // The bottom strip is created first but filled last. The vertical layout must stay the last
    // one added to the window, because AddStyles and AddGroup find it through GetLastLayout.
    RLayout& foot = AddLayout<RLayoutBottom>();
    auto& warning = AddLayout<RLayoutVertical>().Add<RStaticMultiLine>("warning");
    warning.SetContent(RContentDataPtr::CreateWithSTML(RTranslate(kWarning)));
    warning.layoutRatio.y = 0;
    warning.flags.plastic = true;
    AddStyles();
    RPanel& sizes = AddGroup("size", "Size");
    AddSize(sizes, "resizex", "X", sizeX);
    AddSize(sizes, "resizey", "Y", sizeY);
    AddMainColors(AddGroup("colors", "Color settings"));
    AddOkAndCancel(foot);
}

RPanel& RTexturedStyleConfiguration::AddGroup(const char* name, const char* caption) {
    auto& panel = GetLastLayout()->Add<RPanel>(name);
    panel.SetCaption(RTranslate(caption));
    panel.layoutRatio.y = 0;
    return panel;
}

void RTexturedStyleConfiguration::AddStyles() {
    styles = &GetLastLayout()->Add<RListBox>("styles");
    styles->SetCaption(RTranslate("Available styles"));
    styles->minimumVisibleRows = kListRows;
    styles->minimalClientSize.x = kListWidth;
    for (const RString& name : textured.ListStyles()) styles->AddItem<RStringListBoxItem>(name);
    if (styles->GetCount() == 0)
        styles->AddItem<RStringListBoxItem>(RTexturedStyle::kDefaultName);  // built in
    SelectCurrentStyle();
    // Connected after the list is filled and the current style selected, so that neither sets off
    // a style change while the window is being built.
    styles->OnSelectionChange.Connect(this, &RTexturedStyleConfiguration::OnStyleChanged);
}

// The factor is captured by reference, so it must live as long as the tracker; both callers pass a
// member of this window. Moving the tracker writes just that number, and the style receives it in
// OnSizeChanged.
void RTexturedStyleConfiguration::AddSize(RControl& panel, const char* name, const char* label,
                                          double& factor) {
    // Bound by functions, so that a factor from the settings file is not rounded just for being shown.
    auto value = std::make_unique<RValueStepPercents>(
        RValueRef<double>([&factor] { return factor; }, [&factor](double wanted) { factor = wanted; }),
        kSmallestSize, kLargestSize);
    value->standard = 1;
    value->step = kSizeStep;
    // This is 0.12, a tenth of the way from the smallest to the largest size.
    value->maximumStep = 10 * kSizeStep;
    auto& tracker = AddLabeled<RTracker>(panel, RTranslate(label), name, std::move(value));
    tracker.layoutRatio.y = 0;
    tracker.OnNotify.Connect(this, &RTexturedStyleConfiguration::OnSizeChanged);
}

// An item with exactly the style's name takes precedence over the one found by text. Without an
// exact match the result of FindItemByText stands.
void RTexturedStyleConfiguration::SelectCurrentStyle() {
    int index = styles->FindItemByText(textured.GetStyleName());
    for (int i = 0; i < styles->GetCount(); i++)  // names may differ in their case alone
        if (styles->GetItem(i)->GetIdentity() == textured.GetStyleName()) index = i;
    styles->SetCurrentItem(index);
}

// Starts from the style's present configuration, so that whatever else it holds survives, and then
// overwrites the three values chosen in this window.
RXmlItem RTexturedStyleConfiguration::GetWantedConfiguration() const {
    RXmlItem wanted;
    textured.StoreConfiguration(wanted);
    wanted.SetAttribute("Style", styles->GetFocusedText());
    wanted.SetAttribute("ResizeX", sizeX);
    wanted.SetAttribute("ResizeY", sizeY);
    return wanted;
}

/// Never fails, or what was cancelled would be saved. Any file may be damaged: none is read without need, and
/// otherwise the style comes back as it came when the editor was opened.
void RTexturedStyleConfiguration::Restore(const RXmlItem& saved) {
    // With the same style still active, the base version is enough, and naming the class selects
    // it. Start is needed when another style has been chosen since the window was opened.
    if (saved.GetAttribute("Style") == textured.GetStyleName())
        textured.RBaseStyle::ApplyConfiguration(saved);
    else
        textured.Start(saved);
}

// If the chosen style cannot be applied, the selection goes back to the name the style still
// reports, so that the list agrees with it.
void RTexturedStyleConfiguration::OnStyleChanged(const ROnNotifyParams&) {
    if (!Change([this] { textured.ApplyConfiguration(GetWantedConfiguration()); })) SelectCurrentStyle();
}

void RTexturedStyleConfiguration::OnSizeChanged(const ROnNotifyParams&) {
    Change([this] { textured.RBaseStyle::ApplyConfiguration(GetWantedConfiguration()); });  // reads no file
}
