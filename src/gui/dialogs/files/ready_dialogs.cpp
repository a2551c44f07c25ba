/*
 * Asks for the path of a file along one chain: a question with fixed texts fills an RFileQuestion,
 * AskFileToOpen or AskFileToSave adds the mode, and AskFile builds the dialog and waits for its
 * answer. The helpers for audio, style and preset files hold what related questions have in
 * common, so that these differ at most in title and mode.
 */
#include "gui/dialogs/files/ready_dialogs.h"

#include "core/translate.h"
#include "gui/dialogs/files/file_dialog.h"

namespace {
// The dialog lives on the stack for one question, with a single kind of file as its filter.
std::optional<RString> AskFile(RControl& asker, RFileDialog::Mode mode, const RFileQuestion& question) {
    RFileDialog dialog(question.name, mode, question.title, {{question.description, question.extensions}});
    return dialog.Ask(asker);
}

// Analysing a file and loading a sample share this name, and with it the remembered folder;
// separate names would part them.
RFileQuestion AudioFile(const RString& title) {
    return {"AudioFileAnalysis", RTranslate(title), RTranslate("Audio files"), "wav;mp3;flac"};
}

RFileQuestion StyleDefinition(const RString& title) {
    return {"BaseStyleLoadDialog", RTranslate(title), RTranslate("Style definition files"), "rrf"};
}

RFileQuestion PresetFolder(const RString& title) {
    return {"ExportPresets", RTranslate(title), RTranslate("Preset directories"), "rpresets"};
}
}  // namespace

std::optional<RString> AskFileToOpen(RControl& asker, const RFileQuestion& question) {
    return AskFile(asker, RFileDialog::Mode::Open, question);
}

std::optional<RString> AskFileToSave(RControl& asker, const RFileQuestion& question) {
    return AskFile(asker, RFileDialog::Mode::Save, question);
}

std::optional<RString> AskManualFile(RControl& asker) {
    return AskFileToSave(asker, {"generatedocumentation", "Generate documentation", "HTM files", "htm"});
}

std::optional<RString> AskAudioFileToAnalyse(RControl& asker) {
    return AskFileToOpen(asker, AudioFile("Analyse audio file"));
}

std::optional<RString> AskCustomSampleFile(RControl& asker) {
    return AskFileToOpen(asker, AudioFile("Load custom sample"));
}

std::optional<RString> AskStyleDefinitionToLoad(RControl& asker) {
    return AskFileToOpen(asker, StyleDefinition("Load style definition"));
}

std::optional<RString> AskStyleDefinitionToSave(RControl& asker) {
    return AskFileToSave(asker, StyleDefinition("Save style definition"));
}

std::optional<RString> AskPresetFolderToImport(RControl& asker) {
    return AskFileToOpen(asker, PresetFolder("Import preset directory"));
}

std::optional<RString> AskPresetFolderToExport(RControl& asker) {
    return AskFileToSave(asker, PresetFolder("Export preset directory"));
}
