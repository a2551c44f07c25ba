#pragma once
#include <functional>

#include "presets/maker_service.h"
#include "presets/preset_manager.h"

constexpr int kExchangeSteps = 5;
/// Told how many steps are done, for whoever shows it. The first is reaching the service.
using RExchangeProgress = std::function<void(int stepsDone)>;

/// Fetches the presets that the service has for this kind and offers it the user's own ones. Returns how many
/// were added; throws when the service could not be used. Takes seconds: the file stays free for others
/// meanwhile.
int PerformOnlinePresetExchange(const RPresetManager& manager, const RMakerService& service,
                                const RExchangeProgress& progress = {});

/// Whether the last exchange is more than so many days ago, or nobody knows when it was.
bool IsPresetExchangeDue(const RXmlItem& root, int intervalDays = 7);
