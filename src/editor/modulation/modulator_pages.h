#pragma once

class RControl;
class RLFO;

// Each fills an empty page of the modulator's window with the settings of one mode.
void FillNormalPage(RControl& page, RLFO& modulator);
void FillFollowerPage(RControl& page, RLFO& modulator);
void FillEnvelopePage(RControl& page, RLFO& modulator);
void FillRandomPage(RControl& page, RLFO& modulator);
void FillPitchPage(RControl& page, RLFO& modulator);
