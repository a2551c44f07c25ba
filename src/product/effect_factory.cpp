/*
 * Creates the effect on demand: a call without an object makes one and hands it the operation at
 * once.
 */
#include "product/effect_factory.h"

#include "effect/plugin_shell.h"
#include "product/effect.h"

int64_t BrivokelAudioEffectPluginInterface(void* object, int64_t operation, RDispatchArguments* arguments) {
    return Guarded("BrivokelAudioEffectPluginInterface", int64_t{0}, [&] {
        // The object must have been passed on as an `RAudioEffectPlugin` pointer, since the cast
        // from void adjusts nothing.
        RAudioEffectPlugin* effect =
            object ? static_cast<RAudioEffectPlugin*>(object) : new BrivokelAudioEffectPlugin;
        return effect->Dispatch(operation, *arguments);
    });
}

std::unique_ptr<RAudioPlugin> CreateBrivokelPlugin() {
    return RSundrelAudioEffectPlugin::Create(&BrivokelAudioEffectPluginInterface);
}
