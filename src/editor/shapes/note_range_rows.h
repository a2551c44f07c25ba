#pragma once
#include "editor/setting_rows.h"

// What the panels have in common that choose the notes to which something listens.

struct RNoteRange;

void AddFeatureSwitch(RControl& panel, const RSetting& onOff);
RSettingRow MakeOnlyFirstRow(const RSetting& onlyFirst);
/// Velocities, notes, the panel's `own` row and the channel, in grids of their own. `purpose` ends the help
/// texts. Returns the control of `own`.
RControl& AddNoteRangeRows(RControl& panel, RNoteRange& range, const RString& purpose,
                           const RSettingRow& own);
/// "All", or 1 to 16.
RValueMaker AsMIDIChannel();
