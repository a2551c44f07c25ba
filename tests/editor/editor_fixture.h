#pragma once
#include "control_fixture.h"
#include "editor/editor.h"
#include "play_through.h"
#include "product/parameters.h"

/// A host that writes down what it is told, and fails the test when it is called from the editor's stack.
class RecordingHost final : public RAudioPluginAdapter {
public:
    struct Call {
        enum Kind { Begin, Value, End, Bypass, Latency } kind;
        int index = 0;
        double value = 0;
    };

    void SendAutomation(int index, double value) override { Record({Call::Value, index, value}); }
    void BeginEdit(int index) override { Record({Call::Begin, index}); }
    void EndEdit(int index) override { Record({Call::End, index}); }
    void SendBypassAutomation(bool bypass) override { Record({Call::Bypass, 0, double(bypass)}); }
    void ReportLatency() override { Record({Call::Latency}); }
    void GenerateMIDIEvent(int, const uint8_t*) override {}
    bool ChangeEditorSize(REditorSize newSize) override;

    /// The values that one parameter was sent with, oldest first.
    std::vector<double> ValuesOf(int index) const;
    int Count(Call::Kind kind) const;

    std::vector<Call> calls;
    REditorSize size;
    bool allowsResizing = true;

private:
    void Record(Call call);
    RLock lock;  // snapshots and presets may be loaded by another thread
};

/// The whole plug-in with its editor open in a host.
class EditorFixture : public ControlFixture {
public:
    static constexpr double kRate = 48000;

    EditorFixture();
    ~EditorFixture() override;

    REditor& Editor() const { return *editor; }
    void OpenEditor();
    void CloseEditor();
    /// Stores the mode and has the contents built in it.
    void SetMode(RValueControlKind mode);
    /// Lets the editor see what has happened in the plug-in, also what was only requested so far.
    void Idle();

    /// The panel whose parameter has this place in the effect's table.
    RControl& PanelOf(int place) const;
    RControl& PanelOfFilter(int filter) const {
        return PanelOf(Parameters::PlaceOf(filter, Parameters::FilterPanel));
    }

    /// By its ID, as in "LFO 1 - Frequency".
    int IndexOf(const char* parameter) const;
    /// As the host does; then `Idle`.
    void Automate(const char* parameter, double position);
    std::string TextOf(const char* parameter) const;
    RXmlItem SaveState() const;
    /// Then `Idle`.
    void LoadState(RXmlItem state);
    /// Plays one signal on both channels.
    std::vector<Signal> Play(const Signal& signal = Noise(1024));

    /// The button that the style made for one of a control's caption buttons.
    static RControl& CaptionButton(RControl& owner, const RString& key);

    RecordingHost host;

private:
    std::unique_ptr<RSundrelAudioEffectPlugin> ownPlugin;
    std::unique_ptr<REditor> editor;

public:
    RSundrelAudioEffectPlugin& plugin = *ownPlugin;
};
