#pragma once
#include "hosts/vst3/interface.h"

/// An object that the host lends to the plug-in for a call or for the instance's life.
template <class Interface>
class Lent : public Interface {
public:
    vst3::Result queryInterface(const vst3::Id* id, void** out) override {
        const bool known = *id == vst3::Unknown::kId || *id == Interface::kId;
        *out = known ? static_cast<Interface*>(this) : nullptr;
        return known ? vst3::kOk : vst3::kNoInterface;
    }
    uint32_t addRef() override { return 1; }
    uint32_t release() override { return 1; }
};
