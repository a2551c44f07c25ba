#pragma once
#include "gui/controls/edit.h"

/// A text field with a menu of proposals.
class RComboEdit : public REdit {
public:
    explicit RComboEdit(RControl* parent, const RString& name = {}, const RString& text = {});
    ~RComboEdit() override;

    void SetItems(const RArray<RString>& texts);
    void ShowMenu();

    bool OnSystemEvent(const RSystemEvent& event) override;
    void Describe(RXmlItem& info) const override;
    void Load(const RXmlItem& element) override;

private:
    void OnMenuButtonClick(const ROnClickParams&) { ShowMenu(); }
    void OnMenuItem(const ROnItemParams<int64_t>& choice);

    RArray<RString> proposals;
    std::unique_ptr<RMenu> menu;
};
