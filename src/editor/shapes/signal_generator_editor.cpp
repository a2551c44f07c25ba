/*
 * Runs the shape editor: it owns the presets, the pages for normal and harmonics mode, the further
 * windows and the link to the host's automation. An edit changes the generator's settings, then
 * RebuildShape updates the generator, shows it and notifies listeners; changes to harmonics pass
 * through RegenerateHarmonics first. Changes from outside are noticed by following the generator's
 * revision and are shown without a notification. Work on the settings comes before ShowGenerator,
 * and events and automation come after, so that they read the finished state.
 */
#include "editor/shapes/signal_generator_editor.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "editor/presets/preset_bar.h"
#include "editor/shapes/envelope_editor.h"
#include "editor/shapes/harmonics_graphs.h"
#include "editor/shapes/harmonics_window.h"
#include "editor/shapes/shape_automation.h"
#include "editor/shapes/signal_generator_advanced.h"
#include "editor/shapes/signal_type_menu.h"
#include "editor/shapes/step_sequencer_editor.h"
#include "effect/settings/settings_presets.h"
#include "gui/controls/panel.h"
#include "gui/layout/switch_layout.h"
#include "gui/layout/xml_loader.h"
#include "platform/keys.h"
#include "values/identifiers.h"

namespace {
// StoreState and LoadState have to use the same name, or a stored shape isn't found again.
constexpr const char* kStateItem = "value";
constexpr double kSlightAmount = 0.1;

constexpr const char* kDescription =
    "Signal-generator is an incredible way to select a custom shape. It has several predefined signal shapes "
    "you can select directly by clicking on it and selecting requested shape in menu displayed afterwards. "
    "Or you can use the main shape tracker to select a combination of adjacent signals what provides you "
    "inexhaustible number of resulting shapes. Then you can use the custom shapes to combine selected signal "
    "with anything you can draw using envelopes. You can also combine the results with a fully featured step "
    "sequencer. Smoothing may diminish abrupt edges generate from the step sequencer for example. Finally "
    "you can use advanced features to perform more complicated transformations, add harmonics and much more.";
}  // namespace

// With null for edited, the editor works on a generator of its own. Since the reference may point
// into ownGenerator, and the presets take that reference, the members must be initialised in this
// order.
RSignalGeneratorEditor::RSignalGeneratorEditor(RControl* parent, const RString& name,
                                               RSignalGenerator* edited, RValueControlKind kind, Rows rows)
    : RControl(parent, name, RControlType::Control),
      ownGenerator(std::make_unique<RSignalGenerator>()),
      generator(edited ? *edited : *ownGenerator),
      presets(std::make_unique<RSignalGeneratorPresets>(generator)) {
    flags.tabStop = false;
    SetCaptionType(RCaptionType::Normal);
    presetBar = &CreatePresetBar(*this, presets->manager, {.random = true});
    presets->manager.onChange.Connect(this, &RSignalGeneratorEditor::OnPresetApplied);

    AddModeButtons();
    RLayout& pages = AddLayout<RLayoutSwitch>();
    normalPage = &pages.Add<RContainer>("ModeNormal");
    FillNormalPage(kind, rows);
    harmonicsPage = &pages.Add<RContainer>("ModeHarmonics");
    FillHarmonicsPage();

    // Without a main editor there is no automation, which is why its later uses test for null.
    if (REditor* editor = REditor::CurrentOrNull()) {
        automation = std::make_unique<RShapeAutomation>(*this, *editor);
        editor->OnSettingsReplaced.Connect(this, &RSignalGeneratorEditor::OnSettingsReplaced);
    }
    Follow(
        *this, [this] { return generator.GetRevision(); }, [this] { FollowGenerator(); });
}

// Defined here, where the types held by unique_ptr are complete, as deleting them requires.
RSignalGeneratorEditor::~RSignalGeneratorEditor() = default;

void RSignalGeneratorEditor::RegisterCreator() {
    RXmlLoader::Register("signalgeneratoreditor", RXmlLoader::Control<RSignalGeneratorEditor>);
}

// --- Keeping sound and picture in step ---

void RSignalGeneratorEditor::Update() {
    // ownGenerator is handed over here even when another generator is edited, so it has to exist
    // in either case.
    generator.UpdateAside(*ownGenerator);
    ShowGenerator();
}

void RSignalGeneratorEditor::RebuildShape() {
    Update();
    PostNotify();
}

void RSignalGeneratorEditor::RegenerateHarmonics() {
    // The harmonics come before the shape, because the shape is rebuilt from them.
    generator.AnalyzeAside(*ownGenerator);
    RebuildShape();
}

// Wraps a setting so that an edit rebuilds the shape and then fires the event, if there is one.
// The pointer is kept for later edits, so the event must live as long as the setting's controls.
RSetting RSignalGeneratorEditor::Rebuilding(const RSetting& setting, REvent<ROnNotifyParams>* event) {
    return setting.Afterwards([this, event] {
        RebuildShape();
        if (event) event->Fire({this});
    });
}

void RSignalGeneratorEditor::FollowGenerator() {
    // While no block uses the shape, nobody else carries out what automation has asked for.
    if (generator.IsStale()) generator.UpdateAside(*ownGenerator);
    // UpdateAside may have raised the revision just above, so the comparison comes after it. No
    // notification is posted, as this is not an edit by the user.
    if (generator.GetRevision() != shownRevision) ShowGenerator();
}

void RSignalGeneratorEditor::ShowGenerator() {
    shownRevision = generator.GetRevision();
    harmonicsGraphs->UpdateLabels();
    const bool isNormal = RSetting(generator.settings.mode).As<int>().get() == RShapeSettings::Normal;
    // Both pages are tested, so a state with both visible or both hidden is put right too. In
    // normal mode with both visible, the second half is true and the harmonics page is hidden.
    // Refresh runs just when something was switched.
    if (isNormal != normalPage->IsVisible() || isNormal == harmonicsPage->IsVisible()) {
        normalPage->SetVisible(isNormal);
        harmonicsPage->SetVisible(!isNormal);
        convertButton->SetVisible(isNormal);
        Refresh();
    }
    for (RControl* control : mainControls) control->Update();
    Invalidate();
}

void RSignalGeneratorEditor::OnSettingsReplaced(const ROnNotifyParams&) {
    // What the user has begun was meant for the earlier shape.
    if (signalTypeMenu && signalTypeMenu->IsWindowVisible()) signalTypeMenu->Cancel();
    EndCaptureWithin();
}

void RSignalGeneratorEditor::OnPresetApplied(const ROnNotifyParams&) {
    // The preset may have replaced the steps, so an open step window takes a new backup before the
    // rest is told.
    if (stepsWindow) stepsWindow->RenewBackup();
    ShowGenerator();
    if (automation) automation->SendChanges();
    PostNotify();
}

// --- Commands. Windows stand beside the editor and leave it usable: depths are set there. ---

void RSignalGeneratorEditor::OnConvertToHarmonics(const ROnClickParams&) {
    {
        // One lock covers reading the shape and writing the harmonics, so the shape can't change
        // in between. It is released before the display and the host are updated.
        const RLocker lock(generator.GetLock());
        generator.HarmonicsFromShape(generator.GetShape());
    }
    ShowGenerator();
    if (automation) automation->SendChanges();
    PostNotify();
}

void RSignalGeneratorEditor::OnRandomize(const ROnClickParams&) {
    // With Ctrl held the amount is 0.1 instead of 1, for a variation of the present timbre.
    const double amount = GetMouseKeyState() & RModifier::Ctrl ? kSlightAmount : 1;
    {
        const RSettingsLock lock;
        generator.settings.harmonics.Randomize(amount);
    }
    RegenerateHarmonics();
    OnHarmonicsGeneratorChanged.Fire({this});
}

void RSignalGeneratorEditor::OnAdvanced(const ROnClickParams&) {
    advancedWindow.Create(*this).Show();
}

void RSignalGeneratorEditor::OnHarmonicsGenerator(const ROnClickParams&) {
    harmonicsWindow.Create(*this).Show();
}

void RSignalGeneratorEditor::OnEditSignalShape(const ROnClickParams&) {
    // The window is modal, and this editor may be destroyed before ShowModal returns. The weak
    // pointer is therefore tested before any member is used again.
    const RWeakPtr<RControl> self = this;
    REnvelopeEditor& window = envelopeWindow.Create("signalenvelopeeditor", RTranslate("Edit signal shape"),
                                                    generator.settings.envelope);
    window.OnNotify.Connect(this, [this](auto*, auto&) {
        RebuildShape();
        OnEnvelopeChanged.Fire({this});
    });
    window.ShowModal(&GetRoot());
    if (self) RebuildShape();  // Cancel has brought the earlier curve back
}

void RSignalGeneratorEditor::OnStepSequencer(const ROnClickParams&) {
    RStepSequencerEditor& window = stepsWindow.Create(generator);
    // A drawn step arrives with its index and is sent to the host by the automation through these
    // events. The general notification rebuilds the shape and lets SendStepChanges find what else
    // has changed.
    window.OnLevelDrawn.Connect(this, [this](auto*, auto& step) {
        OnStepLevelChanged.Fire({this, step.item});
    });
    window.OnTypeDrawn.Connect(this, [this](auto*, auto& step) {
        OnStepTypeChanged.Fire({this, step.item});
    });
    window.OnNotify.Connect(this, [this](auto*, auto&) {
        RebuildShape();
        if (automation) automation->SendStepChanges();
    });
    window.SetOwner(&GetRoot());
    window.Show();
}

void RSignalGeneratorEditor::ShowSignalTypeMenu(const ROnClickParams&) {
    // The menu is made on first use and then kept, so its choice is connected once and not again
    // at each opening.
    if (!signalTypeMenu) {
        signalTypeMenu = std::make_unique<RSignalTypeMenu>(*this);
        signalTypeMenu->OnChoice.Connect(this, &RSignalGeneratorEditor::OnSignalTypeChosen);
    }
    signalTypeMenu->ShowModeless(this);
}

void RSignalGeneratorEditor::OnSignalTypeChosen(const ROnItemParams<int64_t>& choice) {
    // The two special items are handled first; any other value is the number of a shape. It is set
    // through Rebuilding, so it acts like an edit with the tracker, including the event for the
    // automation.
    if (choice.item == RSignalTypeMenu::kPresets)
        presetBar->OpenPresetWindow();
    else if (choice.item == RSignalTypeMenu::kRandomize)
        presetBar->Randomize();
    else
        Rebuilding(generator.settings.shape, &OnMainSettingsChanged).Set(static_cast<double>(choice.item));
}

// --- Description, state and help ---

void RSignalGeneratorEditor::Load(const RXmlItem& element) {
    RControl::Load(element);
    const RString* type = element.FindAttribute("type");
    // Without the attribute the shape stays as it is. An unknown name gives -1 and throws before
    // anything is written.
    if (!type) return;
    const int shape = kSignalGeneratorShapes.Find(*type, -1);
    if (shape < 0)
        throw RException(RStringFormat("Invalid caption type identifier to parse ({0}).") << *type);
    WriteWhole(generator.settings.shape, shape);
    Update();
}

bool RSignalGeneratorEditor::StoreState(RXmlItem& state) const {
    RControl::StoreState(state);
    generator.Store(state.GetOrAddSubItem(kStateItem));
    return true;
}

void RSignalGeneratorEditor::LoadState(const RXmlItem& state) {
    RControl::LoadState(state);
    const RXmlItem* stored = state.FindSubItem(kStateItem);
    if (!stored) return;
    RXmlItem settings = *stored;  // reading may add to it
    generator.Load(settings);
    // The loaded settings are displayed without PostNotify, so restoring a state doesn't count as
    // an edit.
    ShowGenerator();
    if (REditor* editor = REditor::CurrentOrNull()) editor->ShowSettingsSoon();
}

void RSignalGeneratorEditor::Describe(RXmlItem& info) const {
    RControl::Describe(info);
    DescribeType(info, "Signal-generator editor", kDescription);
}
