/*
 * Describes the library's one plug-in to VST3 hosts and builds adapters for it. Both class queries
 * copy the same record, made afresh from kProduct at each call, and createInstance checks the
 * host's class id against the very bytes which that record announces.
 */
#include "hosts/vst3/factory.h"

#include <cstring>

#include "core/product.h"
#include "hosts/vst3/adapter.h"

using namespace vst3;

namespace {
ClassInfo2 MakeClassInfo() {
    // Fields not set below, flags and vendor, stay zero.
    ClassInfo2 info{};
    std::memcpy(info.id.bytes, kProduct.vst3Id, sizeof info.id.bytes);
    info.cardinality = kManyInstances;
    std::strcpy(info.category, "Audio Module Class");
    std::strcpy(info.name, kProduct.name);
    std::strcpy(info.subCategories, kProduct.vst3Categories);
    std::strcpy(info.version, kProduct.version);
    std::strcpy(info.sdkVersion, "VST 3.5.2");
    return info;
}
}  // namespace

Result RPluginFactory::queryInterface(const Id* id, void** out) {
    const bool known = *id == Unknown::kId || *id == PluginFactory::kId || *id == PluginFactory2::kId;
    *out = known ? this : nullptr;
    if (known) addRef();
    return known ? kOk : kNoInterface;
}

Result RPluginFactory::getFactoryInfo(FactoryInfo* info) {
    *info = {};
    std::strcpy(info->vendor, kProduct.maker);
    info->flags = kUnicodeTexts;
    return kOk;
}

// The assignment slices the record: only the ClassInfo part, 116 of its 440 bytes, reaches the
// host's smaller structure.
Result RPluginFactory::getClassInfo(int32_t index, ClassInfo* info) {
    if (index != 0) return kInvalidArgument;
    *info = MakeClassInfo();
    return kOk;
}

Result RPluginFactory::getClassInfo2(int32_t index, ClassInfo2* info) {
    if (index != 0) return kInvalidArgument;
    *info = MakeClassInfo();
    return kOk;
}

Result RPluginFactory::createInstance(const Id* classId, const Id* interfaceId, void** out) {
    *out = nullptr;
    if (std::memcmp(classId->bytes, kProduct.vst3Id, sizeof classId->bytes) != 0) return kNoInterface;
    return Guarded("RPluginFactory::createInstance", kFalse, [&] {
        RAudioPluginVST3Adapter* adapter = RAudioPluginVST3Adapter::Create(create, createView);
        if (!adapter) return kFalse;
        const Result result = adapter->queryInterface(interfaceId, out);
        // Gives up the reference held here, which leaves the one that queryInterface took for the
        // host.
        adapter->release();
        return result;
    });
}
