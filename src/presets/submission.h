#pragma once
#include "presets/maker_service.h"
#include "presets/preset_manager.h"

// Messages from the user to the maker. They return when the service has accepted them and throw its refusal.

/// A note about the program.
void SendNote(const RMakerService& service, const RString& note, const RString& email);

/// What the user tells about himself with a preset; every field may be empty.
struct RPresetAuthor {
    RString name, email, website, notes;
    void StoreAuthor(RXmlItem& item) const;
};
/// Proposes the plug-in's present settings as a preset.
void SubmitPreset(const RMakerService& service, RPresetTarget& plugin, const RPresetAuthor& author);
