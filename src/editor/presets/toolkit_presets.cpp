#include "editor/presets/toolkit_presets.h"

#include "editor/presets/preset_bar.h"
#include "gui/controls/control.h"
#include "gui/controls/preset_client.h"
#include "presets/preset_manager.h"

namespace {

constexpr char kColors[] = "rcolor";

class ClientPresets final : private RPresetTarget {
public:
    explicit ClientPresets(RPresetClient& client) : manager(client.GetPresetKind(), *this), client(client) {}

    RPresetManager manager;

private:
    void StorePreset(RXmlItem& preset) override { client.WritePreset(preset); }
    bool LoadPreset(RXmlItem preset) override {
        client.ReadPreset(preset);
        return true;
    }

    RPresetClient& client;
};

void MakeBar(RControl& captioned, RPresetClient& client) {
    RPresetManager& manager = captioned.AddOwnedObject<ClientPresets>(client).manager;
    const auto makeSwatch = [&client](const RXmlItem& preset, const RControl&) {
        return client.MakeSwatchContent(preset);
    };
    CreatePresetBar(captioned, manager, {.random = manager.GetName() == kColors, .makePicture = makeSwatch});
}

}  // namespace

void OfferToolkitPresets() {
    RPresetClient::SetBarMaker(MakeBar);
}
