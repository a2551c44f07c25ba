/*
 * Sets up a control from the attributes of an XML element. Two tables pair attribute names with
 * flags and coordinates that are simply stored, while the rest mostly go through setters because a
 * change there has further effects. An absent attribute generally leaves the current value, so
 * defaults given in a constructor survive. Children are created last.
 */
#include "gui/controls/control.h"
#include "gui/layout/xml_loader.h"
#include "values/identifiers.h"
#include "xml/xml_item.h"

namespace {
// clang-format off
constexpr std::pair<const char*, bool RControlFlags::*> kFlags[] = {
    {"tabstop", &RControlFlags::tabStop},
    {"autodetectminimalsize", &RControlFlags::autoDetectMinimalSize},
    {"overlaycontrol", &RControlFlags::overlay},
    {"adaptsize", &RControlFlags::adaptSize},
    {"plastic", &RControlFlags::plastic},
    {"plasticadaptsize", &RControlFlags::plasticAdaptSize},
    {"collapsable", &RControlFlags::collapsable},
    {"layoutsaveratio", &RControlFlags::layoutSaveRatio},
    {"useparenthelp", &RControlFlags::useParentHelp},
    {"closeonescape", &RControlFlags::closeOnEscape},
    {"movetoscreencenter", &RControlFlags::moveToScreenCenter},
    {"autosavestate", &RControlFlags::autoSaveState},
    {"savewindowpos", &RControlFlags::saveWindowPos},
    {"savewindowsize", &RControlFlags::saveWindowSize},
    {"enablesavestate", &RControlFlags::enableSaveState},
    {"savesubcontrolstate", &RControlFlags::saveSubControlState},
};
/// Each is two attributes, which end in "x" and "y".
constexpr std::pair<const char*, RPoint RControl::*> kPairs[] = {
    {"pos", &RControl::position},
    {"size", &RControl::size},
    {"minclientsize", &RControl::minimalClientSize},
    {"layoutratio", &RControl::layoutRatio},
    {"layoutborder", &RControl::layoutBorder},
};
// clang-format on
}  // namespace

void RControl::Load(const RXmlItem& element) {
    const auto number = [&](const RString& key, int missing) {
        // Presence is tested apart from the value, so an explicit 0 can clear a flag while an
        // absent attribute keeps it.
        const RString* text = element.FindAttribute(key);
        return text ? static_cast<int>(text->ToInteger()) : missing;
    };
    for (const auto& [key, flag] : kFlags) flags.*flag = number(key, flags.*flag);
    // The halves are independent: with a size of 100 by 50, `sizex` of 200 alone gives 200 by 50.
    // Position and size are in place before SetVisible, whose check of IsShown needs them.
    for (const auto& [key, pair] : kPairs)
        this->*pair = {number(RString(key) + "x", (this->*pair).x),
                       number(RString(key) + "y", (this->*pair).y)};

    if (const RString* text = element.FindAttribute("id")) SetName(*text);
    SetVisible(number("visible", visible));
    if (const RString* text = element.FindAttribute("controltype"))
        SetControlType(static_cast<RControlType>(kControlTypes.Find(*text, 0)));
    SetEnabled(number("enabled", enabled));
    if (const RString* text = element.FindAttribute("font"))
        SetFont(static_cast<RStdFont>(kStdFonts.Find(*text, 0)));
    SetCollapsed(number("collapsed", collapsed));
    if (parent && number("clientlayout", 0)) parent->SetClientControl(this);
    if (const RString* text = element.FindAttribute("layoutplacement"))
        layoutPlacement = static_cast<RAlignment>(ParseAlignment(*text));
    if (const RString* text = element.FindAttribute("caption")) SetCaption(*text);
    if (const RString* text = element.FindAttribute("captiontype"))
        SetCaptionType(static_cast<RCaptionType>(kCaptionTypes.Find(*text, 0)));
    // Absence counts as 1 here, so an explicit 0 is needed to skip this. The other standard
    // buttons keep their bits.
    if (number("showhelp", 1)) SetShowHelp(standardButtons | kCaptionHelp);
    help = element.GetAttribute("help", help);
    // By now this control has its own type, font and state, so the children are created in a
    // finished parent.
    RXmlLoader::CreateChildren(*this, element, false);
}
