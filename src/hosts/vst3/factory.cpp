#include "hosts/vst3/factory.h"

#include <cstring>

#include "hosts/vst3/adapter.h"

using namespace vst3;

namespace {
constexpr char kClassId[] = "TqvnHexuLorpLorp";

ClassInfo2 MakeClassInfo() {
    ClassInfo2 info{};
    std::memcpy(info.id.bytes, kClassId, sizeof info.id.bytes);
    info.cardinality = kManyInstances;
    std::strcpy(info.category, "Audio Module Class");
    std::strcpy(info.name, "Brivokel");
    std::strcpy(info.subCategories, "Fx|Filter");
    std::strcpy(info.version, "7.10");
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
    std::strcpy(info->vendor, "Sundrel");
    info->flags = kUnicodeTexts;
    return kOk;
}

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
    if (std::memcmp(classId->bytes, kClassId, sizeof classId->bytes) != 0) return kNoInterface;
    return Guarded("CreateVST3Instance", kFalse, [&] {
        RAudioPluginVST3Adapter* adapter = RAudioPluginVST3Adapter::Create(create, createView);
        if (!adapter) return kFalse;
        const Result result = adapter->queryInterface(interfaceId, out);
        adapter->release();
        return result;
    });
}
