#pragma once
#include <functional>

#include "gui/controls/caption_button.h"

class RControl;
class RXmlContext;

/// Caption buttons that carry the settings of one object over the clipboard, or through a file.
///
///     RClipboardManager clipboard{{.name = "EqBand", .readWrite = [this](const RXmlContext& xml) { ... }}};
///     clipboard.AttachButtons(*this, true, false);
class RClipboardManager final : public REventTarget, public RWatched {
public:
    struct Description {
        RString name;  ///< of the clipboard format, and of the element
        /// Both directions; it takes whatever lock the object needs.
        std::function<void(const RXmlContext& xml)> readWrite;
        RString filterDescription = {}, fileExtensions = {};
        RString loadTitle = {}, saveTitle = {};
        bool refreshOwner = true;
        const char *copyKey = "copy", *pasteKey = "paste";
    };
    explicit RClipboardManager(Description description) : description(std::move(description)) {}

    /// The owner outlives the manager, or has it as a member.
    void AttachButtons(RControl& newOwner, bool copyPaste, bool loadSave);

    /// Posted after a paste or a load.
    REvent<ROnNotifyParams> OnChange;

private:
    using Click = ROnItemParams<RCaptionButton*>;

    RXmlItem Store() const;
    void Apply(RXmlItem& settings);
    void OnCopy(const Click&);
    void OnPaste(const Click&);
    void OnLoad(const Click&);
    void OnSave(const Click&);

    const Description description;
    RControl* owner = nullptr;
};
