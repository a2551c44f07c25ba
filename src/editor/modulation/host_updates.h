#pragma once

class RLFO;
class RMultiParameter;

// After an edit that replaces all settings of one of these, such as a paste: tells the host its own
// parameters, not those of its targets. Nothing learns from it.
void SendOwnParameters(RLFO& modulator);
void SendOwnParameters(RMultiParameter& multiParameter);
