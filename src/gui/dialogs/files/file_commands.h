#pragma once
#include <optional>

#include "gui/controls/button.h"

// What the commands under the directory tree and under the file list share.

RButton& AddCommandButton(RLayout& row, const RString& name, const RString& caption, bool plain);

// These wait, and give no answer when `asker` has gone meanwhile.

/// Without the blanks around it; a blank one counts as none.
std::optional<RString> AskName(RControl& asker, const RString& prompt, const RString& offered = {});
std::optional<RString> AskNewName(RControl& asker, const RString& name, bool isFolder);
bool ConfirmDeletion(RControl& asker, const RString& name, bool isFolder);

/// The order of names in tree and list. Those that differ only in case or accents keep one too.
int CompareFileNames(const RString& a, const RString& b);
