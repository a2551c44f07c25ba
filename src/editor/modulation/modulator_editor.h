#pragma once
#include <optional>

#include "editor/presets/clipboard_manager.h"
#include "gui/controls/window.h"
#include "xml/xml_item.h"

class RLFO;

/// The window of one modulator: a page for each of its modes, and beside them its targets.
class LFOEditor final : public RWindow {
public:
    LFOEditor(RControl& owner, RLFO& modulator);

    static RString GetTitle(const RLFO& modulator);

private:
    void AddCaptionButtons();
    void AddModes(RControl& holder);
    void AddTargets(RLayout& row);

    // The whole modulator, with its switch and its targets.
    RXmlItem StoreModulator() const;
    /// Settings that cannot be read throw, and leave everything as it was.
    void LoadModulator(RXmlItem& settings);
    void OnRandom(const ROnItemParams<RCaptionButton*>&);

    RLFO& modulator;
    RClipboardManager clipboard;
    std::optional<RXmlItem> randomUndo;
};
