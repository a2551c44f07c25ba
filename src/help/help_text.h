#pragma once
#include "core/string.h"

/// Help texts are styled text with tags of their own, such as "name", "control" and "value".
namespace RHelpText {
/// What gives those tags their look; it stands in front of a page.
extern const char* const kPrologue;
/// The tags become elements with the classes that the manual's stylesheet knows. Nothing else changes.
void ToHTML(RString& text);
/// What the first name tag encloses; empty without one.
RString FindTitle(const RString& text);
}  // namespace RHelpText
