/*
 * Settles how a preset is shown and named, by picture if the options have `makePicture` and by
 * name otherwise.
 */
#include "editor/presets/preset_kind.h"

#include "core/exception.h"
#include "core/translate.h"
#include "gui/dialogs/text_prompt.h"
#include "presets/preset_file.h"

namespace {
/// Rows are as high as what they show; this makes them easy to hit, and lets the selection show around a
/// picture.
constexpr RPoint kRowBorder{4, 3};
}  // namespace

std::optional<RContentDataPtr> DescribePreset(const RXmlItem& preset, const RPresetOptions& options,
                                              const RControl& shower) {
    std::optional<RContentDataPtr> content;
    // An exception in here leaves `content` empty, so one damaged preset loses its row and the
    // rest of the list survives.
    if (options.makePicture)
        Guarded("DescribePreset", [&] { content = options.makePicture(ExpandPreset(preset), shower); });
    else if (const std::optional<RString> name = GetPresetName(preset))
        content = *name;
    if (content) content->Edit().SetExtent(kRowBorder);
    return content;
}

bool AskNewPresetName(std::optional<RString>& name, const RPresetOptions& options, int count,
                      RControl& asker) {
    name.reset();
    if (options.makePicture) return true;
    const RWeakPtr<RControl> owner = &asker;
    // With a count of 4 the first suggestion ends in 5. An empty answer brings the question again,
    // and a cancel or a vanished owner ends the loop.
    name = RTranslate("Preset ") + RString::FromInteger(count + 1);
    do {
        name = REditTextDialog::AskText(owner, RTranslate("Enter name of the new preset"), *name);
        if (!name || !owner) return false;
    } while (name->IsEmpty());
    return true;
}
