/*
 * Moves text and registered formats between the program and the desktop through the functions set
 * with `SetAccess`. Format numbers are translated into names first; both text formats share one
 * name and travel as UTF-8. A missing desktop, an unknown format or absent data ends in an
 * exception.
 */
#include "core/clipboard.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include "core/lock.h"
#include "platform/display.h"

namespace {

constexpr uint32_t kFirstNamedFormat = 0xC000;
// Not owned: the object must stay alive as long as it is set here.
constinit std::atomic<const RClipboard::Access*> desktop = nullptr;

constinit RLock namesLock;
// A name's index plus 0xC000 is its format number, so entries must never be removed or reordered.
constinit std::vector<RString> names;

bool IsText(uint32_t format) {
    return format == RClipboard::kUnicodeText || format == RClipboard::kText;
}

/// Empty for a number that was never given out.
std::string GetName(uint32_t format) {
    if (IsText(format)) return platform::kClipboardText;
    RLocker lock(namesLock);
    // Numbers below 0xC000 wrap around to a huge index and fail the test: 5 becomes 0xFFFF4005.
    const size_t index = format - kFirstNamedFormat;
    return index < names.size() ? names[index].ToUTF8() : "";
}

void Write(uint32_t format, std::string bytes) {
    // Read once, so that the pointer tested is also the one called if another thread changes
    // `desktop`.
    const RClipboard::Access* access = desktop;
    const std::string name = GetName(format);
    if (!access) throw RException("Error opening system clipboard. ");
    if (name.empty()) throw RException("Error accessing clipboard. ");
    access->write(name, std::move(bytes));
}

std::string Read(uint32_t format) {
    const RClipboard::Access* access = desktop;
    const std::string name = GetName(format);
    if (!access) throw RException("Error accessing clipboard. ");
    std::optional<std::string> bytes = name.empty() ? std::nullopt : access->read(name);
    if (!bytes) throw RException("No data present in clipboard. ");
    return std::move(*bytes);
}

RBuffer ToBuffer(const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    return RBuffer({bytes, bytes + size});
}

}  // namespace

void RClipboard::SetAccess(const Access* access) {
    desktop = access;
}

uint32_t RClipboard::RegisterFormat(const RString& name) {
    if (name.IsEmpty()) return 0;
    RLocker lock(namesLock);
    const size_t index = std::ranges::find(names, name) - names.begin();
    if (index == names.size()) names.push_back(name);
    return kFirstNamedFormat + index;
}

void RClipboard::SetData(uint32_t format, const RBuffer& data) {
    if (data.Size() <= 0) return;
    std::string bytes(reinterpret_cast<const char*>(data.Data()), data.Size());
    if (format == kText) return SetText(RString::FromNarrow(bytes.c_str()));
    if (format != kUnicodeText) return Write(format, std::move(bytes));
    // An odd last byte is dropped: 5 bytes give 2 units. Copying avoids reading the bytes through
    // a pointer that may be misaligned.
    std::u16string text(bytes.size() / sizeof(char16_t), 0);
    std::memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));
    // `c_str` ends the text at its first zero and supplies one when the data has none.
    SetText(RString::FromWide(text.c_str()));
}

RBuffer RClipboard::GetData(uint32_t format) {
    if (format == kUnicodeText) {
        const std::u16string text = GetText().ToWide();
        // The count includes the closing zero, so "ab" gives 6 bytes. Registered formats come back
        // without any addition.
        return ToBuffer(text.c_str(), (text.size() + 1) * sizeof(char16_t));
    }
    const std::string bytes = format == kText ? GetText().ToNarrow() + '\0' : Read(format);
    return ToBuffer(bytes.data(), bytes.size());
}

void RClipboard::SetText(const RString& text) {
    Write(kUnicodeText, text.ToUTF8());
}

RString RClipboard::GetText() {
    return RString::FromUTF8(Read(kUnicodeText).c_str());
}
