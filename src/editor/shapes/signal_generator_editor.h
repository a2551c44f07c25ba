#pragma once
#include "editor/owned_window.h"
#include "editor/setting.h"
#include "gui/controls/value_control.h"

class REnvelopeEditor;
class RHarmonicsGraphs;
class RLayoutGrid;
class RMenu;
class RPresetBar;
class RShapeAutomation;
class RSignalGenerator;
class RSignalGeneratorEditorAdvanced;
class RSignalGeneratorEditorHarmonicsGenerator;
class RSignalGeneratorPresets;
class RStepSequencerEditor;

/// Edits a modulation shape: a mix of built-in and drawn shapes, or a sum of harmonics.
///
///     layout.Add<RSignalGeneratorEditor>("Shape", &modulator.shape, editor.GetMode());
///
/// It brings its preset buttons along, shows what others do to the generator, and sends its own edits to the
/// host where the generator has parameters. `OnNotify` is posted after every edit.
class RSignalGeneratorEditor : public RControl {
public:
    enum class Rows { OneSetting, TwoSettings };

    /// The generator outlives the editor; without one it edits its own. Knobs are shown as trackers.
    RSignalGeneratorEditor(RControl* parent, const RString& name, RSignalGenerator* edited = nullptr,
                           RValueControlKind kind = RValueControlKind::Tracker, Rows rows = Rows::OneSetting);
    ~RSignalGeneratorEditor() override;
    /// Lets descriptions have "signalgeneratoreditor" elements.
    static void RegisterCreator();

    RSignalGenerator& GetGenerator() const { return generator; }
    /// After an edit of the generator's settings: makes it heard and seen, and announces it. Blocks go on
    /// meanwhile, so no lock is held.
    void RebuildShape();
    /// The same with new harmonics, from the settings of their generator and the sample.
    void RegenerateHarmonics();
    /// The setting, with a rebuild after each of its edits and then the event, if there is one.
    RSetting Rebuilding(const RSetting& setting, REvent<ROnNotifyParams>* event = nullptr);

    /// Rebuilds and shows the shape, and announces nothing.
    void Update() override;
    uint8_t GetResizableDirections() const override { return kStretchBoth; }
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    void Describe(RXmlItem& info) const override;
    bool HasHelpContent() const override { return true; }

    // What the user has changed.
    REvent<ROnNotifyParams> OnMainSettingsChanged;  ///< shape, smoothness or one of the two depths
    REvent<ROnNotifyParams> OnPhaseChanged;         ///< on the picture
    REvent<ROnNotifyParams> OnOperationsChanged;
    REvent<ROnNotifyParams> OnEnvelopeChanged;
    REvent<ROnNotifyParams> OnHarmonicsGeneratorChanged;
    REvent<ROnItemParams<int>> OnStepLevelChanged, OnStepTypeChanged;
    REvent<ROnItemParams<int>> OnAddedLevelChanged, OnAddedPhaseChanged;  ///< 0 is the second harmonic
    REvent<ROnItemParams<int>> OnMagnitudeChanged, OnHarmonicPhaseChanged;

private:
    using Handler = void (RSignalGeneratorEditor::*)(const ROnClickParams&);

    // signal_generator_pages.cpp
    void AddModeButtons();
    void FillNormalPage(RValueControlKind kind, Rows rows);
    void FillHarmonicsPage();
    RControlValue& AddMainControl(RLayoutGrid& grid, RValueControlKind kind, const char* key,
                                  const char* caption, double& variable, const RValueMaker& value);
    void AddEditButton(RLayoutGrid& grid, Handler handler);

    void FollowGenerator();
    void ShowGenerator();
    void OnSettingsReplaced(const ROnNotifyParams&);
    void OnPresetApplied(const ROnNotifyParams&);
    void OnConvertToHarmonics(const ROnClickParams&);
    void OnRandomize(const ROnClickParams&);
    void OnAdvanced(const ROnClickParams&);
    void OnHarmonicsGenerator(const ROnClickParams&);
    void OnEditSignalShape(const ROnClickParams&);
    void OnStepSequencer(const ROnClickParams&);
    void ShowSignalTypeMenu(const ROnClickParams&);
    void OnSignalTypeChosen(const ROnItemParams<int64_t>& choice);

    /// Shapes are built in this one; it is the edited one too when there is no other.
    const std::unique_ptr<RSignalGenerator> ownGenerator;
    RSignalGenerator& generator;
    const std::unique_ptr<RSignalGeneratorPresets> presets;
    RPresetBar* presetBar = nullptr;
    std::unique_ptr<RShapeAutomation> automation;  // null outside of a plug-in's editor
    unsigned shownRevision = 0;

    RControl *normalPage = nullptr, *harmonicsPage = nullptr, *convertButton = nullptr;
    std::vector<RControl*> mainControls;
    std::unique_ptr<RHarmonicsGraphs> harmonicsGraphs;
    std::unique_ptr<RMenu> signalTypeMenu;
    ROwnedWindow<RSignalGeneratorEditorAdvanced> advancedWindow;
    ROwnedWindow<RSignalGeneratorEditorHarmonicsGenerator> harmonicsWindow;
    ROwnedWindow<REnvelopeEditor> envelopeWindow;
    ROwnedWindow<RStepSequencerEditor> stepsWindow;
};
