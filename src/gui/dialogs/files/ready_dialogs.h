#pragma once
#include <optional>

#include "core/string.h"

class RControl;

// Each function shows the file dialog in front of `asker` and waits for the full path of a file. There is
// none when the user cancels, when the editor closes, or when `asker` was deleted meanwhile. The dialog has
// already asked whether an existing file may be replaced; reading and writing are the caller's.
//
//     if (const auto path = AskCustomSampleFile(*this)) LoadSample(*path);

/// What is asked for. Texts are shown as they are given.
struct RFileQuestion {
    RString name;  ///< dialogs of one name remember one folder
    RString title;
    RString description;  ///< of the kind of file
    RString extensions;   ///< without dots, joined by ";"
};
std::optional<RString> AskFileToOpen(RControl& asker, const RFileQuestion& question);
std::optional<RString> AskFileToSave(RControl& asker, const RFileQuestion& question);

std::optional<RString> AskManualFile(RControl& asker);
std::optional<RString> AskAudioFileToAnalyse(RControl& asker);
std::optional<RString> AskCustomSampleFile(RControl& asker);
std::optional<RString> AskStyleDefinitionToLoad(RControl& asker);
std::optional<RString> AskStyleDefinitionToSave(RControl& asker);
std::optional<RString> AskPresetFolderToImport(RControl& asker);
std::optional<RString> AskPresetFolderToExport(RControl& asker);
