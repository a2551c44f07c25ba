#include "editor/product/midi_follow_panel.h"

#include "core/translate.h"
#include "editor/shapes/note_range_rows.h"
#include "gui/controls/tracker.h"
#include "gui/layout/side_layout.h"
#include "product/filter_follow_midi.h"

RFilterFollowMIDIProcessorEditor::RFilterFollowMIDIProcessorEditor(RControl* parent,
                                                                   RFilterFollowMIDIProcessor& processor,
                                                                   RPluginParameterInfo& offset)
    : RPanel(parent, "RFilterFollowMIDIProcessorEditor") {
    const RString title = RTranslate("MIDI follow settings");
    SetCaption(title);
    if (!parent) {
        SetControlType(RControlType::Window);
        InitializeWindow(nullptr, title, true);
    }
    SetHelp(
        RTranslate("<name>MIDI follow settings panel</name> configures MIDI follow feature, which sets up "
                   "filter frequency according to MIDI notes being pressed."));
    minimalClientSize.x = 300;
    layoutRatio.y = 0;
    AddFeatureSwitch(*this, processor.isOn);

    AddLayout<RLayoutTop>();
    AddRow(*this, MakeOnlyFirstRow(processor.noteOnOnlyFirst));
    RControl& offsetControl = AddNoteRangeRows(
        *this, processor, "adjust the filter frequency",
        {"Offset", "Offset",
         "<name>Offset</name> defines offset from the default MIDI note frequency in semitones.", offset,
         AsNumber<RValueNumber<double>>(offset.minimum, offset.maximum, offset.value, {},
                                        "{+0.02} semitones")});
    // Beside the track its text would lose its sign.
    if (auto* tracker = dynamic_cast<RTracker*>(&offsetControl)) tracker->hasValueButton = false;
}
