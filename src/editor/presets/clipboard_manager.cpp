/*
 * Carries an object's settings through one XML element, to and from the clipboard or a file. Store
 * and Apply run the same `readWrite` callback in opposite directions, and the button handlers add
 * the file questions and error messages around them. AttachButtons has to come first, because it
 * sets the owner that Apply and the handlers use.
 */
#include "editor/presets/clipboard_manager.h"

#include "core/clipboard.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "gui/controls/control.h"
#include "gui/dialogs/files/ready_dialogs.h"
#include "gui/dialogs/message_dialog.h"
#include "xml/xml_context.h"

namespace {

RFileQuestion MakeQuestion(const RClipboardManager::Description& description, const RString& title,
                           const char* usualTitle) {
    return {description.name + "io", title.IsEmpty() ? RTranslate(usualTitle) : title,
            description.filterDescription, description.fileExtensions};
}

void UseFile(RControl* owner, const RString& path, const char* failure, const std::function<void()>& use) {
    // The lambda returns true only once `use` has finished. If `use` throws, the fallback false
    // leads to the message with the path in it.
    const bool done = Guarded("RClipboardManager::UseFile", false, [&] {
        use();
        return true;
    });
    if (!done) RMessageDialog::ShowError(RString(RStringFormat(RTranslate(failure)) << path), owner);
}

}  // namespace

void RClipboardManager::AttachButtons(RControl& newOwner, bool copyPaste, bool loadSave) {
    owner = &newOwner;
    const auto add = [&](const char* key, RStdIcon icon, void (RClipboardManager::*handler)(const Click&)) {
        owner->AddCaptionButton(key, icon).OnClick.Connect(this, handler);
    };
    if (copyPaste) {
        add(description.copyKey, RStdIcon::ClipboardCopy, &RClipboardManager::OnCopy);
        add(description.pasteKey, RStdIcon::ClipboardPaste, &RClipboardManager::OnPaste);
    }
    if (loadSave) {
        add("load", RStdIcon::Load, &RClipboardManager::OnLoad);
        add("save", RStdIcon::Save, &RClipboardManager::OnSave);
    }
    // Marks the last button added here. Without the check, a call that adds none would mark
    // someone else's button or reach into an empty list.
    if (copyPaste || loadSave) owner->GetCaptionButtons().back()->separated = true;
}

RXmlItem RClipboardManager::Store() const {
    RXmlItem settings(description.name);
    description.readWrite(RXmlContext::Store(settings));
    return settings;
}

void RClipboardManager::Apply(RXmlItem& settings) {
    // If reading throws, neither the refresh nor OnChange follows, and the calling handler shows
    // the error.
    description.readWrite(RXmlContext::Load(settings));
    if (description.refreshOwner) owner->Refresh();
    OnChange.Post({this});
}

void RClipboardManager::OnCopy(const Click&) {
    // Copy and paste register the format under the same name, so managers with equal names can
    // exchange settings.
    RMessageDialog::RunOrShowError(
        owner, [this] { Store().SaveToClipboard(RClipboard::RegisterFormat(description.name)); });
}

void RClipboardManager::OnPaste(const Click&) {
    RMessageDialog::RunOrShowError(owner, [this] {
        RXmlItem settings;
        settings.LoadFromClipboard(RClipboard::RegisterFormat(description.name));
        Apply(settings);
    });
}

void RClipboardManager::OnLoad(const Click&) {
    // The file question waits, and this manager may be gone when it returns, so `self` is tested
    // before any member is used.
    const RWeakPtr<RClipboardManager> self = this;
    const auto path = AskFileToOpen(*owner, MakeQuestion(description, description.loadTitle, "Load"));
    if (!path || !self) return;
    UseFile(owner, *path, "Error loading file \"{0}\".", [&] {
        RXmlItem settings;
        settings.LoadFromWholeFile(*path);
        Apply(settings);
    });
}

void RClipboardManager::OnSave(const Click&) {
    const RWeakPtr<RClipboardManager> self = this;
    const auto path = AskFileToSave(*owner, MakeQuestion(description, description.saveTitle, "Save"));
    // Store runs after the path was chosen, so the file gets the settings as they are then, not as
    // they were at the click.
    if (path && self) UseFile(owner, *path, "Error saving file \"{0}\".", [&] { Store().SaveToFile(*path); });
}
