/*
 * Builds the text of a help page as styled text. The constructor climbs from the control that was
 * asked to the one that describes it, then gathers that one's help, the help of its parts and the
 * usage into `body`. GetMarkup puts the prologue in front only on request, so an empty body still
 * means that there is no help.
 */
#include "help/help_page.h"

#include "core/translate.h"
#include "gui/controls/caption_button.h"
#include "gui/controls/control.h"
#include "help/control_info.h"
#include "help/help_text.h"

namespace {

constexpr const char* kHint =
    "Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key is captured"
    " by another application, try using Ctrl+F1, Shift+F1 or another combination.";

/// Behind a low, empty line.
RString Entry(const RString& help) {
    // Empty help stays empty, for callers test the joined text for emptiness.
    return help.IsEmpty() ? help : "<justify><s/></justify>" + help;
}

RString Heading(const char* text) {
    return "<center invert=1 singleline=1><l2>" + RTranslate(text) + "</l2></center>";
}

RString UsageSection(const RControlInfo& info) {
    RString text = Heading("General control usage") + "<tr><td><justify></justify>" + info.typeDescription;
    for (const RString& line : info.usage) text += "<li>" + line + "</li>";
    return text + "</td></tr>";
}

}  // namespace

RHelpPage::RHelpPage(RControl& asked) : described(&asked) {
    RControlInfo info(asked);
    // If a control and its parent both leave their help to the one around them, `described` ends
    // at the grandparent, and `info` has taken in all three. The root ends the climb.
    while (described->flags.useParentHelp && !described->IsRoot()) {
        described = described->GetParent();
        info.Add(*described);
    }

    body = Entry(info.help);
    if (const RString parts = CollectChildHelp(*described); !parts.IsEmpty())
        body += parts + "<p/><p><i><cgreen>" + RTranslate(kHint) + "</cgreen></i></p>";

    // Without usage there is nothing to set the help apart from, so it needs no heading.
    if (info.typeDescription.IsEmpty() && info.usage.IsEmpty()) return;
    if (!body.IsEmpty()) body = Heading("Control meaning") + body + "<p/>";
    body += UsageSection(info);
}

RString RHelpPage::GetMarkup() const {
    return RHelpText::kPrologue + body;
}

RString CollectChildHelp(const RControl& control) {
    RString text;
    if (!control.flags.helpListsItems) return text;
    for (const auto& button : control.GetCaptionButtons())
        if (button->visible) text += Entry(button->help);
    // A group gives the help of its members in place of its own. If it is hidden or undocumented,
    // its members drop out with it.
    for (const RControl& child : control.GetChildren())
        if (child.IsVisible() && child.flags.documented)
            text += IsHelpGroup(child) ? CollectChildHelp(child) : Entry(RControlInfo(child).help);
    return text;
}
