#pragma once
#include <span>

#include "gui/controls/content_data.h"

class RControl;
class RXmlItem;

/// A part of the toolkit that has presets. Their files and windows are a higher layer's, which sets the maker
/// of preset bars; without one there are no presets.
class RPresetClient {
public:
    /// Gives the control its caption buttons. The client lives as long as that control.
    using BarMaker = void (*)(RControl& captioned, RPresetClient& client);
    static void SetBarMaker(BarMaker maker);

    /// The name of its preset file.
    virtual const char* GetPresetKind() const = 0;
    virtual void WritePreset(RXmlItem& preset) const = 0;
    /// Shows and announces the change itself.
    virtual void ReadPreset(const RXmlItem& preset) = 0;
    /// Stands for a preset in lists and menus, as these presets have no names.
    virtual RContentDataPtr MakeSwatchContent(const RXmlItem& preset) const = 0;

protected:
    ~RPresetClient() = default;
    void AddPresetBar(RControl& captioned);
    /// Patches of one size, side by side.
    static RContentDataPtr MakeSwatches(std::span<const RColor> colors, RPoint size);
};
