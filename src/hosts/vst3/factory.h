#pragma once
#include <atomic>

#include "hosts/plugin_creator.h"
#include "hosts/vst3/interface.h"

/// Tells VST3 hosts what this library holds, one plug-in, and makes instances of it.
class RPluginFactory final : public vst3::PluginFactory2 {
public:
    explicit RPluginFactory(RPluginCreator create, REditorViewCreator createView = nullptr)
        : create(create), createView(createView) {}

    vst3::Result queryInterface(const vst3::Id* id, void** out) override;
    /// The factory lives as long as the library; the count only tells hosts what they expect.
    uint32_t addRef() override { return ++references; }
    uint32_t release() override { return --references; }

    vst3::Result getFactoryInfo(vst3::FactoryInfo* info) override;
    int32_t countClasses() override { return 1; }
    vst3::Result getClassInfo(int32_t index, vst3::ClassInfo* info) override;
    vst3::Result getClassInfo2(int32_t index, vst3::ClassInfo2* info) override;
    vst3::Result createInstance(const vst3::Id* classId, const vst3::Id* interfaceId, void** out) override;

private:
    const RPluginCreator create;
    const REditorViewCreator createView;
    std::atomic<uint32_t> references = 0;
};
