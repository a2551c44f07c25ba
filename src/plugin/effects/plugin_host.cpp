/*
 * Connects a host to an effect through one entry function in each direction. Create links the two,
 * then fetches the description and the object, which the getters dereference without a test;
 * CreatePlugin therefore hands out a host only when all steps succeeded. Messages come back
 * through EntryThunk to the handlers.
 */
#include "plugin/effects/plugin_host.h"

RPluginHost::~RPluginHost() {
    // Set as soon as Connect succeeds, so an effect is also ended when a later step of Create
    // failed.
    if (instance) {
        RDispatchArguments none;
        Call(EffectOperation::End, none);
    }
}

int64_t RPluginHost::Call(int64_t operation, RDispatchArguments& arguments) const {
    return entry ? entry(instance, operation, &arguments) : -1;
}

RPluginHost::Result RPluginHost::Create() {
    if (!entry) return NoEntryFunction;
    RDispatchArguments link(this, reinterpret_cast<void*>(&EntryThunk));
    // The effect may send messages from here on, before the description is known.
    instance = reinterpret_cast<void*>(Call(EffectOperation::Connect, link));
    if (!instance) return NoInstance;

    RDispatchArguments none;
    description = reinterpret_cast<RPluginDescription*>(Call(EffectOperation::GetDescription, none));
    if (!description) return NoDescription;
    Call(EffectOperation::Attached, none);
    effect = reinterpret_cast<RAudioEffectPlugin*>(Call(EffectOperation::GetObject, none));
    return Created;
}

int64_t RPluginHost::EntryThunk(void* host, int64_t message, RDispatchArguments* arguments) {
    return static_cast<RPluginHost*>(host)->OnMessage(message, *arguments);
}

int64_t RPluginHost::OnMessage(int64_t message, const RDispatchArguments& arguments) {
    // The handlers are indexed by message number; entry 0 is never called.
    if (message < 1 || message >= static_cast<int64_t>(handlers.size())) return -1;
    const auto& handler = handlers[message];
    if (handler)
        handler(message == EffectMessage::ParameterChanged ? arguments.Int(0) : static_cast<int>(message));
    // A known message without a receiver still counts as answered.
    return 0;
}

RPluginHost::Result RPluginSystem::CreatePlugin(const RString& name, RDispatchEntry entry,
                                                std::unique_ptr<RPluginHost>& host) {
    std::unique_ptr<RPluginHost> created(new RPluginHost(name, entry));
    const RPluginHost::Result result = created->Create();
    if (result == RPluginHost::Created) host = std::move(created);
    return result;
}
