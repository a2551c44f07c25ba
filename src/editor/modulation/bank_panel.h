#pragma once
#include "gui/controls/panel.h"

class RButton;
class RColorBox;
class REditor;
class RMenu;
class RMultiParameter;
class RScroller;
class RSetting;
class RTargetListPanel;

/// The banks of a multiparameter: a column of values for each, with the commands for one bank and for all.
class RBankPanel final : public RPanel {
public:
    RBankPanel(RControl* parent, const RString& key, RMultiParameter& multiParameter,
               const RTargetListPanel& targets);
    ~RBankPanel() override;

private:
    struct Column {
        RControl* whole;
        RColorBox* indicator;
        RControl* values;  // a row for each target
    };

    RSetting SettingOf(int bank, int target) const;
    RButton& AddCommand(RLayout& layout, const char* key, const RContentDataPtr& content, const char* help,
                        std::function<void()> command);
    /// Then tells the host of the value, but not of the targets that follow it.
    void Run(const std::function<void()>& command);
    void AddCommandsForAll();
    void AddColumn(RLayout& row, int bank);

    void UpdateColumns();
    void SetRowCount(int bank, int count);
    void UpdateBankIndicators();

    void RandomizeBank(int bank);
    void ShowBankProcessMenu(int bank);
    void ComputeAutoGain();

    REditor& editor;
    RMultiParameter& multiParameter;
    const RTargetListPanel& targets;
    RScroller* scroller;
    std::vector<Column> columns;
    int shownBanks = -1, shownRows = -1;
    std::unique_ptr<RMenu> menu;
};
