#pragma once
#include <functional>
#include <optional>

#include "gui/controls/content_data.h"

class RControl;
class RXmlItem;

enum class RPresetButtons {
    Full,      ///< "Presets", previous and next
    IconOnly,  ///< the first of them, without its text
    None,      ///< for owners that open the window from a menu of their own
};

/// How one kind of presets is offered to the user.
struct RPresetOptions {
    RPresetButtons buttons = RPresetButtons::Full;
    bool random = false;           ///< a "Random" button in front of the others
    bool opensMenu = false;        ///< "Presets" drops a menu down, in place of opening the window
    bool exchangesOnline = false;  ///< the window runs the exchange, when that is switched on and due
    /// For kinds whose presets have no names: what `shower` shows for a plain preset, or nothing to leave it
    /// out.
    std::function<std::optional<RContentDataPtr>(const RXmlItem& preset, const RControl& shower)>
        makePicture = {};
};
