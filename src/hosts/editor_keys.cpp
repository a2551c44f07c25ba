/*
 * Turns a key from a host into one call of the editor's view, as a character or as a virtual key,
 * and returns false for a key it does not know.
 */
#include "hosts/editor_keys.h"

#include "platform/keys.h"
#include "plugin/editor_view.h"

namespace {

constexpr uint32_t kHelpKey = 47;

uint32_t VstKeyCodeToVirtualKey(int keyCode) {
    constexpr struct {
        int code;
        uint32_t key;
    } keys[] = {
        {1, RKey::Backspace}, {2, RKey::Tab},     {4, RKey::Enter},   {6, RKey::Escape},    {7, RKey::Space},
        {8, RKey::PageDown},  {9, RKey::End},     {10, RKey::Home},   {11, RKey::Left},     {12, RKey::Up},
        {13, RKey::Right},    {14, RKey::Down},   {15, RKey::PageUp}, {16, RKey::PageDown}, {18, RKey::Print},
        {19, RKey::Enter},    {21, RKey::Insert}, {22, RKey::Delete}, {23, kHelpKey},
    };
    // Several codes may share a key: 4 and 19 both give Enter.
    for (const auto& [code, key] : keys)
        if (code == keyCode) return key;
    return RKey::None;
}

}  // namespace

bool HandleEditorKey(REditorView& view, int character, int keyCode, bool down) {
    // A character wins, and the key code beside it is ignored.
    if (character != 0) return view.SendKey(static_cast<char16_t>(character), RKey::None, down);
    const uint32_t key = VstKeyCodeToVirtualKey(keyCode);
    // Sent as a character, so that code 7 arrives just like a typed space.
    if (key == RKey::Space) return view.SendKey(u' ', RKey::None, down);
    return key != RKey::None && view.SendKey(0, key, down);
}
