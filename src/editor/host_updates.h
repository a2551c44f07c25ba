#pragma once

class RLFO;
class RMultiParameter;
class RPluginParameterInfo;

// These tell the host, and nobody else: whatever is learning does not take it for a parameter that was
// touched.

void SendOwnParameters(const RPluginParameterInfo& record);
// After an edit that replaces all settings of one of these, such as a paste; not the parameters of its
// targets.
void SendOwnParameters(RLFO& modulator);
void SendOwnParameters(RMultiParameter& multiParameter);
