#pragma once
#include "core/array.h"
#include "core/string.h"

class RControl;

namespace RHelp {
/// Writes the manual of a control and all within it as an HTML file, and beside it the folder "images" and
/// "styles.css", unless there is one. The manual of the editor bears the product's name and has its
/// introduction. A failure throws, and leaves what was written.
void WriteManual(RControl& control, const RString& file, bool isEditor = false);

/// Files of HTML that every manual takes in behind its controls. A product may add to them.
RArray<RString>& GetDocumentationFiles();
}  // namespace RHelp
