#pragma once
#include "dsp/equalizer/equalizer.h"
#include "editor/presets/clipboard_manager.h"
#include "gui/controls/window.h"

class RSetting;

/// Everything about one band of an equalizer. It edits the band in place; closing it takes nothing back.
class RBandWindow final : public RWindow {
public:
    /// `onEdited` makes the band heard; it is called after every edit, without a lock held.
    RBandWindow(REqualizerProcessor& equalizer, int index, std::function<void()> onEdited);

private:
    template <class T>
    RSetting SettingOf(T& field);
    RBandPoint CopyBand() const;
    void ReadWriteBand(const RXmlContext& xml);

    void AddTypeButtons();
    void AddGeneralPanel(int index);
    void AddHarmonicsPanel();
    void UpdateTypeButtons();

    RSynchronizer& bandLock;
    RBandPoint& band;
    const std::function<void()> onEdited;
    RClipboardManager clipboard;
    std::vector<RButton*> typeButtons;
    std::optional<std::pair<RAudioFilters::FilterType, int>> shownTypeAndOrder;
};
