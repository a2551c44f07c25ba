/*
 * Supplies the rows shared by panels that pick notes by velocity, number and channel. The caller
 * hands in its range, a phrase for the help texts and one row of its own; the rows bind to the
 * range's fields, so it must outlive them.
 */
#include "editor/shapes/note_range_rows.h"

#include "editor/editor.h"
#include "plugin/midi/note_range.h"

namespace {
constexpr int kHighestNote = 127;
// "All" comes first, so that each other entry stands at the index equal to its channel number:
// "16" is at 16.
constexpr const char* kChannels[] = {"All", "1",  "2",  "3",  "4",  "5",  "6",  "7", "8",
                                     "9",   "10", "11", "12", "13", "14", "15", "16"};
}  // namespace

RValueMaker AsMIDIChannel() {
    return AsChoice(kChannels);
}

void AddFeatureSwitch(RControl& panel, const RSetting& onOff) {
    AddCaptionSwitch(panel, onOff, "enabled",
                     "<name><img icon=enable> button</name> enables or disables the feature.");
}

RSettingRow MakeOnlyFirstRow(const RSetting& onlyFirst) {
    return {"NoteOnOnlyFirst", "Note-on only first",
            "<name>Note-on only first</name> controls if the MIDI reset should occur when a note is pressed "
            "only if it is the first note (thus no other note is being held).",
            onlyFirst};
}

RControl& AddNoteRangeRows(RControl& panel, RNoteRange& range, const RString& purpose,
                           const RSettingRow& own) {
    // Composes the help from its parts: "minimum note" and "reset the oscillator" give "defines
    // the minimum note to reset the oscillator."
    const auto limit = [&](const char* key, const RString& caption, const char* meaning,
                           const RSetting& setting, const RValueMaker& value) {
        const RString help = "<name>" + caption + "</name> defines the " + meaning + " to " + purpose + ".";
        return RSettingRow{key, caption, help, setting, value};
    };
    const auto velocity = [](double standard) { return AsNumber<RValuePercents>(0, 1, standard); };
    const auto note = [](int standard) { return AsNumber<RValueNumber<int>>(0, kHighestNote, standard); };

    AddGrid(panel, 2, 4);
    // The standards are the ends of the ranges, so by default no velocity or note is shut out.
    AddRows(panel,
            {
                limit("MinVelocity", "Min velocity", "minimum velocity", range.minVelocity, velocity(0)),
                limit("MaxVelocity", "Max velocity", "maximum velocity", range.maxVelocity, velocity(1)),
                limit("MinNote", "Min note", "minimum note", range.minNote, note(0)),
                limit("MaxNote", "Max note", "maximum note", range.maxNote, note(kHighestNote)),
            });
    RControl& ownControl = AddRow(panel, own);
    // With knobs the channel starts another grid; otherwise it joins the layout of the rows above.
    // This needs a current editor.
    if (REditor::Current().GetMode() == RValueControlKind::Knob) AddGrid(panel, 2, 2);
    AddRow(panel,
           {"Channel", "Channel", "<name>Channel</name> defines note MIDI channel to reset the oscillator.",
            range.channel, AsMIDIChannel()});
    return ownControl;
}
