#include "editor/presets/preset_kind.h"

#include "core/exception.h"
#include "core/translate.h"
#include "gui/dialogs/text_prompt.h"
#include "presets/preset_file.h"

std::optional<RContentDataPtr> DescribePreset(const RXmlItem& preset, const RPresetOptions& options,
                                              const RControl& shower) {
    if (options.makePicture)
        return Guarded("DescribePreset", std::optional<RContentDataPtr>(),
                       [&] { return options.makePicture(ExpandPreset(preset), shower); });
    if (const std::optional<RString> name = GetPresetName(preset)) return RContentDataPtr(*name);
    return std::nullopt;
}

bool AskNewPresetName(std::optional<RString>& name, const RPresetOptions& options, int count,
                      RControl& asker) {
    name.reset();
    if (options.makePicture) return true;
    const RWeakPtr<RControl> owner = &asker;
    name = RTranslate("Preset ") + RString::FromInteger(count + 1);
    do {
        name = REditTextDialog::AskText(owner, RTranslate("Enter name of the new preset"), *name);
        if (!name || !owner) return false;
    } while (name->IsEmpty());
    return true;
}
