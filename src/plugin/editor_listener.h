#pragma once
#include "plugin/audio_plugin.h"

class RParameterToEditContainer;

/// What an open editor hears from its plug-in object.
class REditorListener {
public:
    /// A parameter's controls are out of date. Called on any thread, also within a block: only take note.
    virtual void NeedUpdateEditor(RAudioPlugin::AutomationAdapter& parameter) = 0;
    /// Every adapter noted so far may be deleted now.
    virtual void ForgetParameters() = 0;
    /// The targets of a modulator or a multiparameter are about to be replaced; no control may go on using
    /// their records. Called with the processing lock held: only take note.
    virtual void ForgetTargets(const RParameterToEditContainer& /*targets*/) {}
    /// Everything may have changed.
    virtual void Refresh() = 0;

protected:
    ~REditorListener() = default;
};
