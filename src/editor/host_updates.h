#pragma once
#include <functional>
#include <vector>

class RLFO;
class RMultiParameter;
class RParameterToEditContainer;
class RPluginParameterInfo;

// These tell the host, and nobody else: whatever is learning does not take it for a parameter that was
// touched.

void SendOwnParameters(const RPluginParameterInfo& record);
// After an edit that replaces all settings of one of these, such as a paste; not the parameters of its
// targets.
void SendOwnParameters(RLFO& modulator);
void SendOwnParameters(RMultiParameter& multiParameter);

/// Runs an edit, then sends whatever parameters it has changed. No block moves one meanwhile.
void EditAndTellHost(const std::function<void()>& edit);

// Learning changes the ranges that hosts see of a list of targets again and again until it is done.
std::vector<double> ReadRanges(RParameterToEditContainer& targets);
/// Those that are different from what was read before.
void SendRanges(RParameterToEditContainer& targets, const std::vector<double>& before);
