#pragma once
#include <memory>

#include "core/event.h"

class REditor;
class RMenu;
class RPresetBar;

/// The commands that concern all modulators: their common switch, new settings by chance, and presets.
class RModulatorsMenu final : public REventTarget {
public:
    enum Command : int64_t { Presets = 0, Randomize = 2, RandomizeEnabled = 3, SwitchAll = 5 };

    explicit RModulatorsMenu(REditor& editor);
    ~RModulatorsMenu() override;

    /// At the pointer, without waiting.
    void Show();

private:
    void OnModulatorsMenu(const ROnItemParams<int64_t>& choice);
    void TellHost();

    REditor& editor;
    RPresetBar& presets;
    std::unique_ptr<RMenu> menu;
};
