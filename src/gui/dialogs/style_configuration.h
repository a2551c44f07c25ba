#pragma once
#include "gui/controls/preset_client.h"
#include "gui/controls/window.h"
#include "xml/xml_item.h"

class RBaseStyle;
class RListBox;
class RPanel;
class RTexturedStyle;

/// The window in which a style's main colours are chosen. Every change shows at once in all windows, and only
/// the Cancel button takes the changes back.
class RBaseStyleConfiguration : public RWindow, public RPresetClient {
public:
    RBaseStyleConfiguration(RControl* owner, RBaseStyle& style);

    /// Waits; tells whether anything was changed.
    bool Run();

    const char* GetPresetKind() const override { return "rbasestyleconfiguration"; }
    void WritePreset(RXmlItem& preset) const override;
    void ReadPreset(const RXmlItem& preset) override;
    RContentDataPtr MakeSwatchContent(const RXmlItem& preset) const override;

protected:
    struct WithoutContents {};
    RBaseStyleConfiguration(RControl* owner, RBaseStyle& style, WithoutContents);

    void AddMainColors(RControl& panel);
    void AddOkAndCancel(RLayout& row);
    /// Alters the definition and shows the result; a failure is shown instead, which waits.
    bool Change(const std::function<void()>& alter);
    /// Takes all changes back.
    virtual void Restore(const RXmlItem& saved);

private:
    void ShowChange();
    void OnMainColorChanged(const ROnNotifyParams&);
    void OnLoadDefinition(const ROnClickParams&);
    void OnSaveDefinition(const ROnClickParams&);
    void OnCancel(const ROnClickParams&);

    RBaseStyle& configured;
    RXmlItem savedConfiguration;
    bool changed = false;
};

/// The same with the choice among the installed styles, and the size.
class RTexturedStyleConfiguration : public RBaseStyleConfiguration {
public:
    RTexturedStyleConfiguration(RControl* owner, RTexturedStyle& style);

protected:
    void Restore(const RXmlItem& saved) override;

private:
    RPanel& AddGroup(const char* name, const char* caption);
    void AddStyles();
    void AddSize(RControl& panel, const char* name, const char* label, double& factor);
    void SelectCurrentStyle();
    RXmlItem GetWantedConfiguration() const;
    void OnStyleChanged(const ROnNotifyParams&);
    void OnSizeChanged(const ROnNotifyParams&);

    RTexturedStyle& textured;
    RListBox* styles;
    double sizeX, sizeY;
};
