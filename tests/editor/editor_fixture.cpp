/*
 * Drives the whole plug-in and its editor in place of a host. The fixture connects the plug-in to
 * the recording host, prepares processing and opens the editor; its helpers then change parameters
 * or state as a host would, and let the editor catch up through Idle. Work on the editor itself
 * goes through Run. The recording host collects the calls that come back, for the tests to count
 * and compare.
 */
#include "editor_fixture.h"

#include "gui/controls/button.h"
#include "gui/controls/caption_button.h"
#include "gui/style/style.h"
#include "product/effect_factory.h"

void RecordingHost::Record(Call call) {
    EXPECT_FALSE(RWindowSystem::IsOnAnyStack()) << "the host was called from the editor's stack";
    const RLocker locker(lock);
    calls.push_back(call);
}

// Resizing is not written to the call list. A refusal leaves the last accepted size in place.
bool RecordingHost::ChangeEditorSize(REditorSize newSize) {
    if (allowsResizing) size = newSize;
    return allowsResizing;
}

std::vector<double> RecordingHost::ValuesOf(int index) const {
    std::vector<double> values;
    for (const Call& call : calls)
        if (call.kind == Call::Value && call.index == index) values.push_back(call.value);
    return values;
}

int RecordingHost::Count(Call::Kind kind) const {
    return std::ranges::count(calls, kind, &Call::kind);
}

EditorFixture::EditorFixture()
    : ownPlugin(RSundrelAudioEffectPlugin::Create(BrivokelAudioEffectPluginInterface)) {
    // The host is declared before the plug-in, so it is destroyed after it and this pointer stays
    // valid throughout the plug-in's life.
    plugin.adapter = &host;
    plugin.SetHostSampleRate(kRate);
    plugin.InitProcessing();
    OpenEditor();
}

EditorFixture::~EditorFixture() {
    CloseEditor();
    Run([this] { editor.reset(); });
}

void EditorFixture::OpenEditor() {
    Run([this] {
        // The editor object survives CloseEditor and is opened again here, so listeners connected
        // to it stay connected.
        if (!editor) editor = std::make_unique<REditor>(plugin);
        editor->OpenIn(kHostWindow);
    });
}

void EditorFixture::CloseEditor() {
    EndWaits();
    if (editor) Run([this] { editor->CloseInHost(); });
}

void EditorFixture::SetMode(RValueControlKind mode) {
    plugin.SetEditorMode(static_cast<int>(mode));
    Run([this] { editor->RebuildContents(); });
}

void EditorFixture::Idle() {
    // Requests are finished before the idle period passes, so that the editor's idle work finds
    // their results.
    plugin.FinishRequests();
    Advance(REditor::kIdlePeriod);
    Pump();
}

RControl& EditorFixture::PanelOf(int place) const {
    return Find(*editor, "Group" + RString::FromInteger(place));
}

int EditorFixture::IndexOf(const char* parameter) const {
    const int index = plugin.FindParameterByNameExact(parameter);
    // A missing name fails the test but does not stop it; the negative index is still returned.
    EXPECT_GE(index, 0) << parameter;
    return index;
}

void EditorFixture::Automate(const char* parameter, double position) {
    plugin.SetParameter(IndexOf(parameter), position, false);
    Idle();
}

std::string EditorFixture::TextOf(const char* parameter) const {
    return plugin.GetParameterValueName(IndexOf(parameter)).ToUTF8();
}

RXmlItem EditorFixture::SaveState() const {
    RXmlItem state("settings");
    plugin.Store(RXmlContext::Store(state));
    return state;
}

void EditorFixture::LoadState(RXmlItem state) {
    plugin.Store(RXmlContext::Load(state));
    Idle();
}

std::vector<Signal> EditorFixture::Play(const Signal& signal) {
    return PlayThrough(plugin, {{0, signal}, {1, signal}}, static_cast<int>(signal.size()), {256});
}

RControl& EditorFixture::CaptionButton(RControl& owner, const RString& key) {
    for (const auto& button : owner.GetCaptionButtons())
        if (button->name == key)
            if (RControl* shown = owner.GetStyle().GetCaptionButton(owner, *button)) return *shown;
    throw std::runtime_error("no such caption button: " + key.ToUTF8());
}
