#pragma once
#include "core/string.h"

/// How numbers are shown with their units, in value controls, axes, meters and the host's parameter list.
/// units.h pairs these with their reading.

/// In Hz. Notes count an octave higher here than in standard MIDI: note 57 is 440 Hz.
double FrequencyOfNote(double note);
double NoteOfFrequency(double hertz);

/// 0.5 gives "50.0%".
RString FormatPercentsFrom01(double fraction);
/// A linear gain: 0.5 gives "-6.02 dB", 0 gives "silence".
RString FormatVolumeDB(double gain);
RString FormatVolumeDBNumber(double gain);
/// "440 Hz", "12.5 kHz" from 10000 Hz on.
RString FormatFrequency(double hertz, const RString& separator = " ");
RString FormatFrequencyFromLog10(double log10Hertz, const RString& separator = " ");
/// The nearest note of a frequency: "A4 (+20 cents)".
RString FormatNoteWithCents(double hertz);
/// "C5" for note 60.
RString FormatNote(int note);
/// -1 is "100% left", 0 "center".
RString FormatPan(double position);
/// 0.25 gives "90° (25.0%)".
RString FormatDegreesFrom01(double turn);
RString FormatMilliseconds(double seconds);
/// A position between the built-in shapes of the signal generator: "75% Sine, 25% Harmonics".
RString FormatShapeMix(double position);
/// What the curvatures of a graph point mean for its type: "35%", "16 stairs".
RString FormatCurveShape(int pointType, double curvature, double secondCurvature);
