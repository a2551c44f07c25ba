/*
 * Fills a row with one learn button per multiparameter and sets a slider or a switch into the foot
 * of each. Behind each button stands an object owned by the editor, which the button calls for its
 * caption, its window and its extra menu items. Those items attach a MIDI controller or move the
 * multiparameter to another place. Each object stays bound to one element of the modulation's
 * array, so the elements must keep their addresses while the editor lives.
 */
#include "editor/modulation/multiparameter_strip.h"

#include "core/translate.h"
#include "editor/editor.h"
#include "editor/host_updates.h"
#include "editor/modulation/learn_button.h"
#include "editor/modulation/midi_settings_window.h"
#include "editor/modulation/multiparameter_controls.h"
#include "editor/modulation/multiparameter_editor.h"
#include "editor/setting.h"
#include "gui/controls/panel.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "gui/lists/menu.h"
#include "gui/style/style.h"

namespace {

constexpr const char* kButtonHelp =
    "<name>Multiparameter button</name> displays settings of the multiparameter. Click on it using your "
    "right mouse button or use the <reference><img icon=pencil> button</reference> to display additional "
    "menu with learning capabilities - <reference>Learn</reference> activates the learning mode, "
    "<reference>Clear & learn</reference> also deletes all associated parameters and then activates the "
    "learning mode. After that every parameter you touch will be associated to the modulator including the "
    "range you moved. Learning mode is then stopped by clicking the modulator button.";
constexpr const char* kPencilHelp =
    "<name><img icon=Pencil> button</name> shows <reference>smart learn</reference> menu. You can also use "
    "right mouse button. In smart learn mode the multiparameter does not work and rather records your "
    "actions. You can use every automatable parameter and use it normally. When you change a parameter, the "
    "plugin associates it with the multiparameter and also records the interval of values you "
    "set.<p><example>For example, to record a frequency slider and make a multiparameter control it from 1Hz "
    "to 10Hz, just enable the smart learn mode, click the slider the move it from 1Hz to 10Hz. Then disable "
    "the learning mode by clicking on the button.</example><p>The multiparameter menu also contains items "
    "for reordering - this can be useful for creating active-presets. Note that this feature can cause "
    "problems when the multiparameter controls other multiparameters, these associations won't be preserved.";

constexpr uint8_t kOpacityWhileOff = 127;

/// One multiparameter's place in the strip, with the windows that are opened from there.
class RMultiParameterButton {
public:
    RMultiParameterButton(REditor& editor, RLayout& row, RMultiParameter& multiParameter);

private:
    // These ids continue after the learn button's own. kFirstPlace has to stay last, because the
    // index of a place is added to it: kFirstPlace + 3 asks for a move to index 3.
    enum Item : int64_t { kAttachController = RLearnButton::kFirstOwnItem, kFirstPlace };

    RString GetCaption() const;
    void AddEditors(RControl& holder);
    void AddContextMenuItems(RMenu& menu) const;
    void OnContextMenuItem(int64_t item);
    void AttachController();
    void MoveTo(int place);

    REditor& editor;
    RMultiParameter& multiParameter;
    ROwnedWindow<MultiParameterEditor> window;
    ROwnedWindow<ControllerEditor> midiSettings;
};

RMultiParameterButton::RMultiParameterButton(REditor& editor, RLayout& row, RMultiParameter& multiParameter)
    : editor(editor), multiParameter(multiParameter) {
    // The callbacks capture `this`, so the object must neither move nor go before the button stops
    // calling. Inside them `this->editor` is spelt out because the bare name would mean the
    // constructor's parameter, which is not captured.
    auto& button = row.Add<RLearnButton>(
        "multiparam" + RString::FromInteger(multiParameter.index), multiParameter.targets,
        RLearnButtonOwner{
            .getCaption = [this] { return GetCaption(); },
            .openEditor = [this] { window.Create(this->editor, this->multiParameter).Show(); },
            .closeEditor = [this] { window.Close(); },
            .help = kButtonHelp,
            .pencilHelp = kPencilHelp,
            .documented = multiParameter.index == 0,
            .addMenuItems = [this](RMenu& menu) { AddContextMenuItems(menu); },
            .onMenuItem = [this](int64_t item) { OnContextMenuItem(item); },
        });
    RLayout& foot = button.AddLayout<RLayoutBottom>();
    foot.space = -button.GetStyle().GetMetric(RStdMetric::DefLayoutSpace);  // it would come off the caption
    AddEditors(foot.Add<RContainer>("Editors"));
}

RString RMultiParameterButton::GetCaption() const {
    const RString name = RMultiParameterTexts(multiParameter).name;
    return name.IsEmpty() ? GetMultiParameterTitle(multiParameter.index) : name;
}

void RMultiParameterButton::AddEditors(RControl& holder) {
    auto& kinds = holder.AddLayout<RLayoutSwitch>();
    auto& tracker = kinds.Add<RTracker>("value");
    tracker.layoutRatio.y = 100;
    TieValue(tracker, multiParameter);

    // Both states use the same icon, so the lower opacity is what tells off from on.
    RContentDataPtr off = RStdIcon::Enable;
    off.Edit().imageOpacity = kOpacityWhileOff;
    auto& button = kinds.Add<RButton>("switch", off);
    button.SetSwitchedContent(RStdIcon::Enable);
    TieSwitch(button, multiParameter);

    // Both controls are made once, and a change of kind only swaps which one is visible. The
    // references captured here name controls that belong to the layout, so they outlive this
    // function; a plain local captured the same way would not.
    Follow(
        holder, [this] { return multiParameter.IsSwitch(); },
        [&, this] {
            const bool isSwitch = multiParameter.IsSwitch();
            tracker.SetVisible(!isSwitch);
            button.SetVisible(isSwitch);
        });
}

void RMultiParameterButton::AddContextMenuItems(RMenu& menu) const {
    menu.AddItem(RTranslate("Attach MIDI controller"),
                 RTranslate("Opens MIDI settings, selects a free parameter and activates MIDI learn."),
                 RStdIcon::Process, kAttachController);
    menu.AddSeparator();
    // Labels count from 1 and ids from 0, so index 2 reads "Multiparameter 3" and carries
    // kFirstPlace + 2. The own place is listed but disabled; it is recognised by address, which
    // works because `multiParameter` refers into this same array.
    for (const RMultiParameter& place : editor.plugin.modulation.multiParameters)
        menu.AddItem(RTranslate("Reorder -> Multiparameter ") + RString::FromInteger(place.index + 1),
                     RStdIcon::Process, kFirstPlace + place.index)
            .enabled = &place != &multiParameter;
}

void RMultiParameterButton::OnContextMenuItem(int64_t item) {
    RMessageDialog::RunOrShowError(&editor, [&] {
        // Any id other than kAttachController is taken for a place, so a further command needs its
        // own branch ahead of the subtraction.
        if (item == kAttachController) return AttachController();
        MoveTo(static_cast<int>(item - kFirstPlace));
    });
}

void RMultiParameterButton::MoveTo(int place) {
    RModulation& modulation = editor.plugin.modulation;
    modulation.MoveMultiParameter(multiParameter.index, place);
    editor.ShowSettingsSoon();
    // The move has been made by now, so what is sent is the new content. Moving 4 to 1 or 1 to 4
    // both send places 1 to 4, ends included, since those between may have shifted too.
    // std::minmax returns references to its arguments, so both must be variables and not
    // temporaries.
    const auto [from, to] = std::minmax(multiParameter.index, place);
    for (int moved = from; moved <= to; moved++) SendOwnParameters(modulation.multiParameters[moved]);
}

void RMultiParameterButton::AttachController() {
    int row = 0;
    // The row is carried out of the edit by reference, and the window is told to learn it only
    // once the edit is finished.
    EditAndTellHost([&] { row = editor.plugin.assignments.AttachController(multiParameter.value.name); });
    ShowControllerEditor(midiSettings).LearnController(row);
}

}  // namespace

void BuildMultiParameterButtons(RControl& container) {
    REditor& editor = REditor::Current();
    RLayout& row = container.AddLayout<RLayoutTop>();
    // Taken by reference, because the button object keeps a reference to the element; a copy would
    // be gone after each pass.
    for (RMultiParameter& multiParameter : editor.plugin.modulation.multiParameters)
        editor.AddOwnedObject<RMultiParameterButton>(editor, row, multiParameter);
}
