/*
 * Reads the preset file, offers its presets in a popup menu and carries out the choice. The result
 * tells the caller whether to open the preset window: true for Edit, and also when the file is
 * absent or cannot be read. Adding, applying or leaving the menu gives false.
 */
#include "editor/presets/preset_menu.h"

#include "core/file.h"
#include "core/translate.h"
#include "editor/presets/preset_kind.h"
#include "gui/lists/menu.h"
#include "presets/preset_manager.h"

namespace {
// Presets are known by their places in the menu.
constexpr int64_t kEdit = INT_MAX, kAdd = kEdit + 1;
}  // namespace

bool ShowPresetMenu(RControl& anchor, RPresetManager& manager, const RPresetOptions& options) {
    RXmlItem document;
    const bool wasRead = Guarded("ShowPresetMenu", false, [&] {
        const RPresetLibrary library = manager.GetLibrary();
        document = library.Read();
        return RFile::Exists(library.GetPath());
    });
    if (!wasRead) return true;

    RMenu menu(&anchor);
    // These point into `document`, which therefore has to stay unchanged until the chosen preset
    // is applied.
    std::vector<const RXmlItem*> listed;
    for (const RXmlItem& element : document.GetSubItems()) {
        if (!IsPreset(element)) continue;
        if (const std::optional<RContentDataPtr> content = DescribePreset(element, options, menu)) {
            // The id is the index that the preset is about to get in `listed`, not its place in
            // the document: if the first of three is skipped, the second gets 0.
            menu.AddItem(*content, std::ssize(listed));
            listed.push_back(&element);
        }
    }
    const RString editText = RTranslate("Shows a preset editor providing additional features.");
    menu.AddItem("Add", editText, RStdIcon::Add, kAdd);
    menu.AddItem("Edit", editText, RStdIcon::Process, kEdit);
    menu.AddItem("Close", RTranslate("Closes this menu."), RStdIcon::Close, RMenu::kNothing);

    const std::optional<int64_t> choice = menu.Ask(anchor);
    // No choice gives false and Edit gives true, so past this line `choice` holds a value.
    if (!choice || choice == kEdit) return choice.has_value();
    std::optional<RString> name;
    if (choice == kAdd && !AskNewPresetName(name, options, 0, anchor)) return false;
    if (choice == kAdd)
        manager.AddPreset(name, {}, false);
    else
        manager.ApplyPresetNode(*listed[*choice]);
    return false;
}
