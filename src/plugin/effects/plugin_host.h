#pragma once
#include <functional>
#include <memory>

#include "plugin/effects/effect_interface.h"

/// The host's side of an effect: creates it through its entry function, hears its messages and ends it.
class RPluginHost {
public:
    enum Result { Created = 0, NoEntryFunction = 4, NoInstance = 5, NoDescription = 6 };

    ~RPluginHost();
    RPluginHost(const RPluginHost&) = delete;
    RPluginHost& operator=(const RPluginHost&) = delete;

    /// -1 when there is no effect to answer.
    int64_t Call(int64_t operation, RDispatchArguments& arguments) const;

    RPluginDescription& GetDescription() const { return *description; }
    RAudioEffectPlugin& GetEffect() const { return *effect; }
    const RString& GetName() const { return name; }

    /// Receivers of the messages 1 to 7, on the thread that sends. The argument is the parameter's index for
    /// `EffectMessage::ParameterChanged`, else the message's number.
    std::array<std::function<void(int)>, 8> handlers;

private:
    friend class RPluginSystem;
    RPluginHost(const RString& name, RDispatchEntry entry) : entry(entry), name(name) {}
    Result Create();
    int64_t OnMessage(int64_t message, const RDispatchArguments& arguments);
    static int64_t EntryThunk(void* host, int64_t message, RDispatchArguments* arguments);

    RDispatchEntry entry;
    void* instance = nullptr;
    RPluginDescription* description = nullptr;
    RAudioEffectPlugin* effect = nullptr;
    RString name;
};

class RPluginSystem {
public:
    /// Fills `host` only when the result is `Created`.
    static RPluginHost::Result CreatePlugin(const RString& name, RDispatchEntry entry,
                                            std::unique_ptr<RPluginHost>& host);
};
