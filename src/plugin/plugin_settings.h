#pragma once
#include "xml/configuration.h"

/// A switch that outlives the host's run and counts for every instance on the machine.
struct RStoredSwitch {
    const char* file;
    const char* key;
    bool standard;

    bool Get() const;
    void Set(bool on) const;
    bool IsStored() const;
};

/// Whether hosts see the parameters in the order of their keys. It decides every number that a song stores.
constexpr RStoredSwitch kAutomationCompatibilityMode{kGlobalConfiguration, "AutomationCompatibilityMode",
                                                     true};
/// Whether new instances have eight channels in a bus.
constexpr RStoredSwitch kSurround{kPluginConfiguration, "Surround", false};
constexpr RStoredSwitch kConfirmationEnabled{kPluginConfiguration, "ConfirmationEnabled", true};
constexpr RStoredSwitch kOnlinePresetExchange{kPluginConfiguration, "OnlinePresetExchange", false};
