#pragma once
#include "editor/presets/clipboard_manager.h"
#include "gui/controls/window.h"

class REditor;
class REditTextDialog;
class RMultiParameter;

/// The window of one multiparameter: its name and behaviour, its targets, and their ranges or banks. It
/// follows presets and snapshots; a state from the host closes it.
class MultiParameterEditor final : public RWindow {
public:
    MultiParameterEditor(REditor& editor, RMultiParameter& multiParameter);
    ~MultiParameterEditor() override;

private:
    void AddGlobalSettings();
    void AddTextField(RControl& panel, const char* key, const char* help, RString& text);
    void AddTargets();

    /// Settings that cannot be read throw, and leave everything as it was.
    void ReadWriteClipboard(const RXmlContext& xml);
    void OnSetDefault(const ROnClickParams&);
    void OpenInfoEditor(const ROnClickParams&);
    bool IsInfoReplaced() const;
    void OnInfoChanged(const ROnStringParams& params);
    void OnSettingsReplaced(const ROnNotifyParams&);

    REditor& editor;
    RMultiParameter& multiParameter;
    const int loadedStates;
    RClipboardManager clipboard;
    std::unique_ptr<REditTextDialog> infoEditor;
    // As they were when the dialog opened.
    int loadedSettings = 0;
    RString editedInfo;
};
