#pragma once
#include <string>

namespace platform::x11 {

/// Makes this process the clipboard's owner; false when the server cannot be reached.
///
/// Other programs are answered by one thread with a connection of its own, from the first call until the
/// library is unloaded: some hosts ask a new owner at once, and wait on the thread that runs the editor.
bool OfferOnClipboard(const std::string& format, const std::string& bytes);

}  // namespace platform::x11
