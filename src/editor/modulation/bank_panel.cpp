/*
 * Shows the stored values of a multiparameter as one column per bank and offers commands that
 * load, save, randomize, move, sort and reverse banks. Columns for the largest possible number of
 * banks are made once and then shown or hidden, while their value rows are added and deleted as
 * targets come and go. Button commands and menu choices pass through Run, which shows errors,
 * tells the host if the multiparameter itself moved and asks for a refresh. The target list panel
 * supplies the rows and the selection, so it has to outlive this panel.
 */
#include "editor/modulation/bank_panel.h"

#include "core/random.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/parameter_chooser.h"
#include "editor/modulation/target_list_panel.h"
#include "editor/setting_rows.h"
#include "editor/shell/gain_compensation_run.h"
#include "gui/controls/button.h"
#include "gui/controls/color_box.h"
#include "gui/controls/scroller.h"
#include "gui/controls/value_button.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/lists/menu.h"

namespace {

constexpr const char* kPanelHelp =
    "<name>Bank control panel</name> contains tools to access the banks between which the multiparameter is "
    "interpolating. The multiparameter stores parameter values for each bank. Here you can load and save "
    "these values. By clicking the <reference><img icon=save> button</reference> button you overwrite a "
    "bank's settings. Typical approach to define the multiparameter's behaviour is to set the number of "
    "banks, then go to the plugin editor, set all associated parameters to the values you'd like to have in "
    "bank A and click the save button for bank A, then modify the parameters to whatever you want in bank B "
    "and click the save button for bank B, etc. If you want to change say bank C, you for click the "
    "<reference><img icon=load> button</reference> for bank C, which restores all parameter values for that "
    "bank, then change whatever you need and resave the settings.";
constexpr const char* kCountHelp =
    "<name>Number of banks</name> controls the number of settings the multiparameter stores for all "
    "parameters. By changing multiparameter value all associated parameters are then modified according to "
    "these settings. Note that when you change number of banks, multiparameter will behave differently, "
    "because the multiparameter's range from 0% to 100% will be distributed between a different number of "
    "presets, hence if you automated the multiparameter value in your host for example, this is usually not "
    "desired.";
constexpr const char* kAutoGainHelp =
    "<name>Auto-gain button</name> automatically sets up main plugin gain to ensure all banks provide "
    "similar output loudness. To use it, ensure the main gain parameter is attached to the multiparameter, "
    "enable playback of your sound material and press this button. It will take several seconds to complete "
    "depending on number of banks you use.";

// Interpolation needs two banks: with only one, the place computed in UpdateBankIndicators would
// be 0 for every value.
constexpr int kFewestBanks = 2, kUsualBanks = 4;
constexpr int kLitOpacity = 128;  // the number stays readable

}  // namespace

RBankPanel::RBankPanel(RControl* parent, const RString& key, RMultiParameter& multiParameter,
                       const RTargetListPanel& targets)
    : RPanel(parent, key), editor(REditor::Current()), multiParameter(multiParameter), targets(targets) {
    SetCaption(RTranslate("Bank control"));
    SetHelp(RTranslate(kPanelHelp));
    AddRow(*this, {"Banks", "Number of banks", kCountHelp, multiParameter.bankCount,
                   AsNumber<RValueNumber<int>>(kFewestBanks, RTargetParameter::kMaxBanks, kUsualBanks),
                   RRowControl::Tracker});
    AddCommandsForAll();
    AddLayout<RLayoutOccupyBorder>(0, 8, 0, 0);

    scroller = &AddClient<RScroller>("Scroller", RScroller::kBothBars);
    RLayout& row = scroller->GetContainer().AddLayout<RLayoutHorizontal>();
    // The columns have to exist before the followers below are set up, for both of those update
    // functions walk through them.
    for (int bank = 0; bank < RTargetParameter::kMaxBanks; bank++) AddColumn(row, bank);

    Follow(
        *this, [&] { return multiParameter.bankCount.Get(); }, [this] { UpdateColumns(); });
    Follow(
        *this, [&] { return multiParameter.value.value.Get(); }, [this] { UpdateBankIndicators(); });
}

RBankPanel::~RBankPanel() = default;

RSetting RBankPanel::SettingOf(int bank, int target) const {
    // The explicit reference in the return type matters: without it the lambda would return a
    // copy, and the setting could not reach the stored bank value.
    return targets.SettingOf(
        [bank](RTargetParameter & found) -> auto& { return found.bankValues[bank]; }, target);
}

RButton& RBankPanel::AddCommand(RLayout& layout, const char* key, const RContentDataPtr& content,
                                const char* help, std::function<void()> command) {
    auto& button = layout.Add<RButton>(key, content);
    button.SetHelp(RTranslate(help));
    // The command is copied into the handler, since the parameter is gone by the time of a click.
    button.OnClick.Connect(this, [command](RBankPanel* self, auto&) { self->Run(command); });
    return button;
}

void RBankPanel::Run(const std::function<void()>& command) {
    RMultiParameter& owner = multiParameter;  // the panel may go while a command waits
    // Commands such as loading a bank may or may not move the multiparameter, so the value is
    // remembered and the host hears of it only if it differs afterwards.
    const double before = owner.value.value;
    // Nothing after this call may use a member. That is why the value is read through the local
    // reference and the editor is fetched anew instead of through the editor field.
    RMessageDialog::RunOrShowError(this, command);
    if (owner.value.value != before) SendOwnParameters(owner.value);
    REditor::Current().ShowSettingsSoon();
}

void RBankPanel::AddCommandsForAll() {
    const auto sorting = [](RStdIcon icon) {
        RContentDataPtr content = RTranslate("Sort banks");
        content.Edit().image = icon;
        return content;
    };
    RLayout& row = AddLayout<RLayoutTop>();
    // The selection is read when the button is clicked, not when it is built, so sorting follows
    // what is selected in the target list at that moment. The last argument is false for
    // increasing and true for decreasing order.
    AddCommand(row, "SortUp", sorting(RStdIcon::Up),
               "<name><img icon=up> Sort banks button</name> reorders the banks so that values of selected "
               "parameters are increasing.",
               [this] { multiParameter.SortBanks(targets.GetSelected(), false); });
    AddCommand(row, "SortDown", sorting(RStdIcon::Down),
               "<name><img icon=down> Sort banks button</name> reorders the banks so that values of selected "
               "parameters are decreasing.",
               [this] { multiParameter.SortBanks(targets.GetSelected(), true); });
    AddCommand(row, "Reverse", RTranslate("Reverse"),
               "<name>Reverse button</name> reverses the order of banks, so that the first bank contains "
               "values of the previously last one and vice versa.",
               [this] { multiParameter.ReverseBanks(); });
    // Decided once, when the panel is built: a plug-in without an output gain has nothing for this
    // command to set.
    if (editor.plugin.FindOutputGain())
        AddCommand(row, "Auto-gain", RTranslate("Auto-gain"), kAutoGainHelp, [this] { ComputeAutoGain(); });
}

void RBankPanel::AddColumn(RLayout& row, int bank) {
    const RString number = RString::FromInteger(bank + 1);
    RControl& whole = row.Add<RContainer>(number);
    RLayout& column = whole.AddLayout<RLayoutVertical>();

    auto& indicator = column.Add<RColorBox>(number, RContent::CreateText(number, kCenteredCaptionText), true);
    indicator.SetFont(RStdFont::Bold);
    indicator.color = RStdColor::Highlight;
    indicator.radius = 3;
    indicator.layoutRatio.y = 0;
    // A braced list is evaluated from left to right, so the buttons are added in the order written
    // here. The loop then applies the same settings to all four.
    for (RButton* button : {
             &AddCommand(column, "Load", RStdIcon::Load,
                         "<name><img icon=load> button</name> loads the bank settings by settings all "
                         "associated parameters to the values in particular bank.",
                         [=, this] { multiParameter.LoadBank(bank); }),
             &AddCommand(column, "Save", RStdIcon::Save,
                         "<name><img icon=save> button</name> saves the bank settings by storing current "
                         "values of all associated parameters into the particular bank.",
                         [=, this] { multiParameter.SaveBank(bank); }),
             &AddCommand(column, "Random", "R", "<name>R button</name> loads random settings to the bank.",
                         [=, this] { RandomizeBank(bank); }),
             &AddCommand(column, "Process", RStdIcon::Process,
                         "<name><img icon=Process> button</name> provides some additional options related to "
                         "the bank.",
                         [=, this] { ShowBankProcessMenu(bank); }),
         }) {
        button->layoutRatio.y = 0;
        // The columns repeat the same buttons, so those of the first bank stand for all in the
        // documentation.
        button->flags.documented = bank == 0;
    }
    column.Add<RSpacer>("Spacer", RPoint{4, 4});
    RControl& values = column.Add<RContainer>("values");
    values.AddLayout<RLayoutVertical>();
    // The constructor adds the columns in bank order, so the index in this vector is the bank
    // number. UpdateColumns, SetRowCount and UpdateBankIndicators depend on that.
    columns.push_back({&whole, &indicator, &values});
}

// --- Following the banks ---

/// Only what is in use has rows, for learning a whole preset leaves a thousand targets.
void RBankPanel::UpdateColumns() {
    const int banks = multiParameter.bankCount;
    const int rows = multiParameter.mode == RMultiParameterMode::Banks ? targets.GetTargetCount() : 0;
    // Rows are rebuilt only when a count changes. Both remembered counts start at -1, which no
    // real count equals, so the first call gets through.
    if (banks != shownBanks || rows != shownRows) {
        shownBanks = banks;
        shownRows = rows;
        WithoutLayout([&] {
            for (int bank = 0; bank < std::ssize(columns); bank++) {
                columns[bank].whole->SetVisible(bank < banks);
                // A hidden bank gives up its rows too. With 3 of the banks in use and 10 targets,
                // the first three columns have 10 rows and the others none.
                SetRowCount(bank, bank < banks ? rows : 0);
            }
        });
        scroller->Update();
    }
    // Runs even if the counts are the same, because sorting, reversing or saving changes the
    // values and not the number of rows.
    for (const Column& column : columns)
        for (RControl& value : column.values->GetChildren()) value.Update();
}

// Adds or deletes rows at the end only. Each row keeps its index in its key and in its captured
// lambda, so the remaining ones must not shift: going from 5 to 3 deletes rows 4 and 3, and going
// back adds 3 and 4. The list is a reference to the live children, which lets the loop see its
// count shrink.
void RBankPanel::SetRowCount(int bank, int count) {
    RControl& values = *columns[bank].values;
    const RList<RControl>& rows = values.GetChildren();
    while (rows.Count() > count) values.DeleteChild(*rows[rows.Count() - 1]);
    for (int row = rows.Count(); row < count; row++) {
        // The parameter is passed as a function of the row and not as a fixed number, since
        // another target may take that row later.
        const RValueMaker makeValue = AsPositionOf([this, row] { return targets.GetParameterOf(row); });
        values.GetLastLayout()
            ->Add<RValueButton>(RString::FromInteger(row), makeValue(SettingOf(bank, row)))
            .layoutRatio.y = 0;
    }
}

/// The two banks around the value share the light.
void RBankPanel::UpdateBankIndicators() {
    constexpr int kFull = 255;
    // The value from 0 to 1 is spread over the gaps between banks. With 4 banks and a value of 0.5
    // the place is 1.5, so below is 1 and share is 128. Bank index 1 then gets light 127 and
    // opacity 63, bank index 2 light 128 and opacity 64, and the others 0.
    const double place = (multiParameter.bankCount - 1) * multiParameter.value.value;
    const int below = static_cast<int>(place);
    const int share = static_cast<int>((place - below) * kFull + 0.5);
    for (int bank = 0; bank < std::ssize(columns); bank++) {
        // At the value 1 with 4 banks, below is 3 and share is 0: the last bank has the full
        // light, and nothing goes to a bank after it.
        const int light = bank == below ? kFull - share : bank == below + 1 ? share : 0;
        columns[bank].indicator->SetOpacity(light * kLitOpacity / kFull);
    }
}

// --- Commands ---

void RBankPanel::RandomizeBank(int bank) {
    // Chance moves everything, so it gets an instance that neither the listener nor the host knows of.
    const std::unique_ptr<RSundrelAudioEffectPlugin> twin = editor.plugin.CreateTwin();
    // The twin starts from the current settings, so whatever the random functions leave alone
    // keeps its present value.
    RXmlItem settings;
    editor.plugin.StorePreset(settings);
    twin->LoadPreset(std::move(settings));
    const int choice = twin->GenerateRandomSettingsSmart();
    // The test for 0 comes first, so that NextBelow is not asked for a number below zero choices.
    if (choice == 0 || RRandom::NextBelow(choice) == 0) twin->GenerateRandomSettings(1);

    // Only the values of the targets are taken from the twin; the rest of its settings goes away
    // with it.
    for (int row = 0; row < targets.GetTargetCount(); row++)
        SettingOf(bank, row).Set(twin->GetParameter(targets.GetParameterOf(row)));
    // The bank is loaded once it is complete, so the new values are heard at once and not just
    // stored.
    multiParameter.LoadBank(bank);
}

void RBankPanel::ShowBankProcessMenu(int bank) {
    // The menu is kept in a field because it is still open when this function has returned.
    // Opening another replaces it.
    menu = std::make_unique<RMenu>(nullptr, "PresetProcessMenu");
    // The item identifiers are bank indices from 0, while the texts count from 1. The bank's own
    // place is listed but disabled, so the numbering has no gap.
    for (int place = 0; place < multiParameter.bankCount; place++)
        menu->AddItem(RTranslate("Move to bank ") + RString::FromInteger(place + 1), RStdIcon::Process, place)
            .enabled = place != bank;
    menu->OnChoice.Connect(this, [bank](RBankPanel* self, auto& choice) {
        // The click that opened the menu has already gone through Run, so the choice, which comes
        // later, needs a Run of its own.
        self->Run([&] { self->multiParameter.MoveBank(bank, static_cast<int>(choice.item)); });
    });
    menu->ShowModeless(this);
}

void RBankPanel::ComputeAutoGain() {
    // A click during a measurement is ignored, so two runs cannot overlap.
    if (editor.plugin.IsMeasuringGain()) return;
    Guarded("RBankPanel::ComputeAutoGain", [this] {
        // The progress object has to live as long as the computation, whose callback uses it by
        // reference.
        RGainProgress progress(GetRoot(), multiParameter.bankCount, true);
        editor.plugin.ComputeAutoGain(multiParameter, [&](int) { progress.Listen(); });
    });
}
