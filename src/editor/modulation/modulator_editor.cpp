/*
 * Builds the window of one modulator: caption buttons, a tab and a page for each mode, and beside
 * them the parameters that the modulator moves. The controls are tied to the modulator's own
 * settings, which live outside the window. Copy, paste and the undo of the random button share one
 * pair of functions that turn the modulator into an XML item and back. Loading takes the plugin's
 * state lock first and its processing lock second. Values replaced by a paste, a preset or an undo
 * are sent to the host afterwards.
 */
#include "editor/modulation/modulator_editor.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/modulator_pages.h"
#include "editor/modulation/target_list_panel.h"
#include "editor/presets/preset_bar.h"
#include "gui/controls/tab_set.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "gui/lists/list_box.h"
#include "module/module.h"
#include "platform/keys.h"

namespace {

/// In the order of `RLFOMode`.
constexpr struct {
    const char* name;
    void (*fill)(RControl& page, RLFO& modulator);
} kPages[] = {
    {"Normal", FillNormalPage}, {"Follower", FillFollowerPage}, {"Envelope", FillEnvelopePage},
    {"Random", FillRandomPage}, {"Pitch", FillPitchPage},
};

constexpr const char* kModeHelp =
    "<name>Mode</name> defines the way the modulator works. <value>Normal</value> mode uses a standard "
    "oscillator to drive the parameters. <value>Follower</value> mode uses level of input signal. "
    "<value>Envelope</value> generates an envelope using MIDI notes or following input signal level. "
    "<value>Random</value> generates randomized output which is however the same everytime you render the "
    "song. <value>Pitch</value> detects and follows pitch of the input.";
constexpr const char* kRandomHelp =
    "<name>Random button</name> generates random settings. Note that unlike copy & paste, presets & "
    "randomization does NOT affect the set of parameters being modified, hence it serves to optimize "
    "adjustment of modulator behaviour assuming you already specified set of parameters to control.<p>If you "
    "hold <control>Shift</control>, the plugin will undo previous randomization.";
constexpr const char* kReadHelp =
    "<name>R button</name> enables automation read. This way you can actually automate the modulation value. "
    "First you use <reference>W button</reference> to record the modulator value. After that you can modify "
    "it anyhow and enable automation read to override the normal modulator behaviour. Note that the results "
    "may be different when automation is used with potentially lower audio quality and slower respose.";
constexpr const char* kWriteHelp =
    "<name>W button</name> enables automation write. This way you can actually automate the modulation "
    "value. Use the button to record the modulator value. After that you can modify it anyhow and enable "
    "automation read to override the normal modulator behaviour. Note that the results may be different when "
    "automation is used with potentially lower audio quality and slower respose.";
constexpr const char* kRestoreHelp =
    "<name>Restore when disabled button</name> makes the LFO restore the original parameter values when "
    "disabled by automation or modulation. Normally when you manually disable the LFO, the original values "
    "are restored as it is usually desired. However when you control the LFO enable state by automation or "
    "modulation, you may or may not want this to happen.";

void AddSwitch(RControl& owner, const char* key, const char* caption, const char* help,
               const RSetting& setting) {
    RCaptionButton& button = owner.AddCaptionButton(key, caption);
    button.help = RTranslate(help);
    Tie(owner, button, setting);
}

}  // namespace

RString LFOEditor::GetTitle(const RLFO& modulator) {
    // The index counts from 0 but the title from 1: index 0 gives "Modulator 1".
    return RTranslate("Modulator ") + RString::FromInteger(modulator.index + 1);
}

LFOEditor::LFOEditor(RControl& owner, RLFO& modulator)
    : RWindow(&owner, "ModulatorEditor" + RString::FromInteger(modulator.index + 1), GetTitle(modulator)),
      modulator(modulator),
      clipboard({.name = "SundrelModulator",
                 .readWrite =
                     [this](const RXmlContext& xml) {
                         // One function serves both directions. Copying fills the item it is
                         // given, and pasting reads from it; unreadable data leaves LoadModulator
                         // as an exception, with the old settings back in place.
                         if (xml.IsSaving())
                             xml.GetItem() = StoreModulator();
                         else
                             LoadModulator(xml.GetItem());
                     },
                 .copyKey = "ModulatorCopy",
                 .pasteKey = "ModulatorPaste"}) {
    SetHelp(RModule::GetInstance().LoadDocumentation("FModulator"));
    flags.saveSubControlState = false;
    minimalClientSize.x = 300;
    AddCaptionButtons();

    RLayout& row = AddLayout<RLayoutHorizontal>();
    AddModes(row.Add<RContainer>("CRight"));
    AddTargets(row);

    // A paste or a preset changes many values at once without passing through their controls, so
    // the host is told of the modulator's own parameters together.
    const auto tellHost = [](LFOEditor* self, auto&) { SendOwnParameters(self->modulator); };
    clipboard.OnChange.Connect(this, tellHost);
    modulator.presets.onChange.Connect(this, tellHost);
}

void LFOEditor::AddCaptionButtons() {
    RCaptionButton& random = AddCaptionButton("random", RTranslate("Random"));
    random.help = RTranslate(kRandomHelp);
    random.separated = true;
    random.OnClick.Connect(this, &LFOEditor::OnRandom);
    clipboard.AttachButtons(*this, true, false);
    CreatePresetBar(*this, modulator.presets);
    AddSwitch(*this, "AutomationR", " R ", kReadHelp, modulator.settings.automationRead);
    AddSwitch(*this, "AutomationW", " W ", kWriteHelp, modulator.settings.automationWrite);
}

void LFOEditor::AddModes(RControl& holder) {
    RLayout& column = holder.AddLayout<RLayoutVertical>();
    RTabSet& tabs = column.Add<RTabSet>("Mode", /*fitAllButtons*/ true);
    tabs.layoutRatio.y = 0;
    tabs.SetFont(RStdFont::Large1);
    tabs.SetHelp(RTranslate(kModeHelp));

    RLayout& pages = column.Add<RPanel>("ModePanel").AddLayout<RLayoutSwitch>();
    // Page and tab are added in the same pass so that both have the index of their mode. Envelope
    // is the third entry, so its tab has index 2, which is what the mode setting then gets. A new
    // mode needs its entry at the matching place in kPages.
    for (const auto& [name, fill] : kPages) {
        RControl& page = pages.Add<RContainer>(name);
        fill(page, modulator);
        tabs.AddItem(RContent::CreateText(RTranslate(name), kCenteredCaptionText), &page);
    }
    const RSetting mode = modulator.settings.mode;
    tabs.BindSelected(mode.As<int>());
    // Keeps the tabs in step when the mode changes by other means than a click on them.
    Follow(tabs, mode);
}

void LFOEditor::AddTargets(RLayout& row) {
    auto& panel =
        row.Add<RTargetListPanel>("LFOParameters", modulator.targets, RTargetListPanel::Owner::Modulator);
    AddSwitch(panel, "RestoreWhenDisabled", "Restore when disabled", kRestoreHelp,
              modulator.settings.restoreWhenDisabled);

    RLayout& column = panel.AddLayout<RLayoutVertical>();
    RListBox& list = panel.AddList(column);
    list.layoutRatio.y = 0;
    list.minimumVisibleRows = 8;

    RControl& settings = column.Add<RContainer>("ParameterSettings");
    settings.layoutRatio.y = 0;
    settings.AddLayout<RLayoutGrid>(2);
    panel.AddParameterButton(settings);
    panel.AddRange(settings);
    panel.AddShape(column);
}

RXmlItem LFOEditor::StoreModulator() const {
    RXmlItem settings("Modulator");
    // LoadModulator calls this while it already holds the state lock, so the lock has to let the
    // same thread take it again.
    const RLocker state(modulator.targets.plugin.stateLock);
    modulator.ReadWriteXML(RXmlContext::Store(settings), true);
    return settings;
}

// All or nothing: the present state is stored first, and if reading fails halfway it is read back
// before the error goes on to the caller. OnRandom, for one, runs this inside RunOrShowError.
void LFOEditor::LoadModulator(RXmlItem& settings) {
    RAudioPlugin& plugin = modulator.targets.plugin;
    const RLocker state(plugin.stateLock);
    RXmlItem before = StoreModulator();
    // Taken only after the snapshot is made, so that this lock is not held while XML is written.
    // Keep the order, state before processing: MultiParameterEditor::ReadWriteClipboard uses the
    // same one, and two threads taking them in opposite orders could deadlock.
    const RLocker processing(plugin.processingLock);
    // Asked for before reading starts, so it also happens when the load fails and is rolled back.
    // The listener may be null.
    if (plugin.editorListener) plugin.editorListener->Refresh();
    try {
        modulator.ReadWriteXML(RXmlContext::Load(settings), true);
    } catch (...) {
        modulator.ReadWriteXML(RXmlContext::Load(before), true);
        throw;
    }
}

// A plain click randomizes, and a click with Shift takes that back. Only one step is kept: after
// two plain clicks, Shift returns to the result of the first, and another click with Shift finds
// randomUndo empty and does nothing.
void LFOEditor::OnRandom(const ROnItemParams<RCaptionButton*>&) {
    RMessageDialog::RunOrShowError(this, [this] {
        if (!(GetMouseKeyState() & RModifier::Shift)) {
            // The snapshot has to be complete before Randomize changes anything.
            randomUndo = StoreModulator();
            modulator.StoreUnused(*randomUndo);
            modulator.presets.Randomize();
        } else if (std::optional<RXmlItem> undo = std::exchange(randomUndo, {})) {
            // The exchange has already emptied randomUndo, so a load that throws uses up the undo
            // as well.
            LoadModulator(*undo);
            SendOwnParameters(modulator);
        }
    });
}
