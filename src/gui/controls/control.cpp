#include "gui/controls/control.h"

#include <atomic>

#include "core/translate.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/control_window.h"
#include "gui/controls/help_service.h"
#include "gui/controls/renderer.h"
#include "gui/layout/layout.h"
#include "gui/style/style.h"
#include "xml/xml_item.h"

namespace {
constinit std::atomic<int> unnamedControls = 0;
constinit std::atomic<RHelpService*> helpService = nullptr;

/// The help looks through containers that are not seen themselves.
bool HasChildWithHelp(const RControl& control) {
    for (const RControl& child : control.GetChildren()) {
        if (!child.IsVisible() || !child.flags.documented) continue;
        if (child.flags.selfDocumented || !child.GetHelp().IsEmpty()) return true;
        if (child.GetControlType() == RControlType::Empty && HasChildWithHelp(child)) return true;
    }
    return false;
}
}  // namespace

RHelpService* RHelpService::Get() {
    return helpService;
}

void RHelpService::Install(RHelpService* service) {
    helpService = service;
}

RControl::RControl(RControl* parent, const RString& name)
    : name(name.IsEmpty() ? RString::FromInteger(unnamedControls++) : name),
      numbered(name.IsEmpty()),
      parent(parent),
      root(parent ? parent->root : this) {}

RControl::RControl(RControl* parent, const RString& name, RControlType type) : RControl(parent, name) {
    InitializeType(type);
}

// What derived classes added is gone by now, and children may be bound to it: so from here on no handler of
// this object runs, and no child is asked anything.
RControl::~RControl() {
    DisconnectAll();
    EndWatching();
    KillTimer();
    DeleteOwnedObjects();
    if (window) RetireWindow();
    if (placingLayout) placingLayout->RemoveControl(*this);
    DeleteLayouts();
    if (styleData) GetStyle().ReleaseControl(*this);
    while (!children.IsEmpty()) children.RemoveAt(0);
    if (root->focusedControl == this) root->focusedControl = nullptr;
    if (!parent) return;
    if (parent->captureChild == this) parent->ReleaseMouseCapture();
    if (parent->hoverChild == this) parent->hoverChild = nullptr;
    if (parent->clientControl == this) parent->clientControl = nullptr;
}

void RControl::InitializeType(RControlType type) {
    controlType = type;
    size = GetStyle().GetDefaultSize(*this);
    minimalSize = {};
}

void RControl::SetName(const RString& newName) {
    name = newName;
    numbered = newName.IsEmpty();  // no element of a state file can be named so
}

void RControl::DeleteOwnedObjects() {
    // The lists are empty before the first destructor runs.
    std::exchange(ownedObjects, {}).clear();
    std::exchange(captionButtons, {}).clear();
}

void RControl::SetCaption(const RString& text, RCaptionType type) {
    if (std::exchange(captionContent, nullptr)) Invalidate();
    if (type == captionType && text == caption) return;
    caption = text;
    captionType = type;
    if (window) window->native.SetTitle(text);
    Refresh();
}

void RControl::SetCaptionType(RCaptionType type) {
    captionType = type;
    Refresh();
}

void RControl::ReplaceContentHolder(const RContentDataPtr& content) {
    captionContent = std::make_unique<RContentDataPtr>(content);
    Invalidate();
}

RContentDataPtr RControl::GetCaptionContent() const {
    return captionContent ? *captionContent
                          : RContent::CreateText(caption, RTextFlags::Middle | RTextFlags::SingleLine);
}

void RControl::SetShowHelp(uint8_t buttons) {
    if (std::exchange(standardButtons, buttons) != buttons) Refresh();
}

RCaptionButton& RControl::AddCaptionButton(const RString& buttonName, const RContentDataPtr& content) {
    return AddCaptionButton(std::make_unique<RCaptionButton>(buttonName, content));
}

RCaptionButton& RControl::AddCaptionButton(std::unique_ptr<RCaptionButton> button, int index) {
    index = std::clamp(index, 0, static_cast<int>(captionButtons.size()));
    return **captionButtons.insert(captionButtons.begin() + index, std::move(button));
}

void RControl::SetControlType(RControlType type) {
    controlType = type;
    Invalidate();
}

void RControl::SetFont(RStdFont newFont) {
    font = newFont;
    Invalidate();
}

const RFont& RControl::GetFont() const {
    return GetStyle().GetFont(font);
}

RStyle& RControl::GetStyle() const {
    return root->style ? *root->style : GetDefaultStyle();
}

void RControl::SetStyle(RStyle* newStyle) {
    if (newStyle == root->style) return;
    root->RefreshStyleRecursive();
    root->style = newStyle;
    root->ResetMinimalSize();
}

void RControl::AdoptStyle(const RControl* other) {
    if (other) SetStyle(other->root->style);
}

void RControl::RefreshStyleRecursive() {
    layer.reset();
    if (styleData) GetStyle().ReleaseControl(*this);
    for (RControl& child : children) child.RefreshStyleRecursive();
}

void RControl::Describe(RXmlItem& info) const {
    if (!help.IsEmpty()) info.SetAttribute("info", help);
}

void RControl::DescribeType(RXmlItem& info, const RString& typeName, const RString& description,
                            std::initializer_list<RString> usage) {
    info.SetAttribute("controlname", RTranslate(typeName));
    info.SetAttribute("control", RTranslate(description));
    for (const RString& line : usage) AddUsage(info, line);
}

void RControl::AddUsage(RXmlItem& info, const RString& line) {
    info.AddSubItem("controlitem").SetText(RTranslate(line));
}

void RControl::ShowHelp(bool manual, RControl* about) {
    if (parent) return root->ShowHelp(manual, about);
    RHelpService* service = RHelpService::Get();
    if (!service || !about) return;
    if (manual)
        service->GenerateDocumentation(*about);
    else
        service->ShowControlHelp(*about, RHelpService::Request::Key);
}

void RControl::DropUselessHelpButton() {
    if (captionType == RCaptionType::None || flags.useParentHelp || !help.IsEmpty() || HasHelpContent())
        return;
    if (!flags.selfDocumented) {
        for (const auto& button : captionButtons)
            if (button->visible && !button->help.IsEmpty()) return;
        if (HasChildWithHelp(*this)) return;
    }
    standardButtons &= ~kCaptionHelp;
}
