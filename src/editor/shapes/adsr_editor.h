#pragma once
#include "dsp/envelopes/adsr.h"
#include "editor/shapes/curve_graph.h"
#include "gui/controls/panel.h"
#include "gui/controls/value_control.h"

class RLayoutSwitch;
class RSelector;
class RSetting;

struct RADSREditorOptions {
    RValueControlKind kind = RValueControlKind::Tracker;  ///< value buttons stand in for knobs
    bool graphBeside = false;                             ///< or else below the controls
    bool narrow = false;                                  ///< one setting in a line
    RControl* captionOwner = nullptr;                     ///< shows the pencil in place of the editor
};

/// The stages of an envelope with a picture of it, or its attack and release as drawn curves. It makes edits
/// heard, tells the host and follows automation by itself; `OnNotify` is raised after every edit.
///
///     page.AddClient<RADSREditor>("Envelope.ADSR", adsr, RADSREditorOptions{.kind = editor.GetMode()})
///         .SetCaption(RTranslate("Shape"), RCaptionType::Small);
class RADSREditor : public RPanel {
public:
    RADSREditor(RControl* parent, const RString& key, RADSR& adsr, const RADSREditorOptions& options = {});
    /// Edits an envelope of its own.
    RADSREditor(RControl* parent, const RString& key, std::unique_ptr<RADSR> own,
                const RADSREditorOptions& options = {});

    void Update() override;

private:
    enum Part { Preview, Attack, Release };

    void AddNormalView(const RADSREditorOptions& options);
    void AddCustomView(const RADSREditorOptions& options);
    RSetting Heard(const RSetting& setting);
    RControlPointList MakePreview() const;
    void Announce();
    void OnPartChosen(const ROnNotifyParams&);
    void OnCurveDrawn(const ROnNotifyParams&);

    std::unique_ptr<RADSR> own;
    RADSR& adsr;
    RLayoutSwitch& views;
    RContainer &normalView, &customView;
    RCurveGraph normalGraph, customGraph;
    RSelector* selector = nullptr;
    Part attachedPart = Preview;
};
