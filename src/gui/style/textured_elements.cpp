/*
 * Builds the looks of the control types from the style definition and then answers which look, and
 * which caption, belongs to a type. The constructor reads group by group; a missing required part
 * ends it with an exception, except in the two dials, whose reading is guarded. Pictures of marks
 * and dials are resized once they are read. Since natural sizes come from the finished elements,
 * AmendSizes has to follow the constructor; it fits the sizes in the style tables to them.
 */
#include "gui/style/textured_elements.h"

#include "core/exception.h"
#include "gui/style/definition_values.h"
#include "values/identifiers.h"
#include "xml/xml_document.h"

namespace {
// The part may be an element, a caption or a whole group; it only needs a matching Read.
template <class Part>
void ReadRequired(Part& part, const RXmlItem& item, const RString& name, const RStyleSource& source) {
    part.Read(item.GetRequiredSubItem(name), source);
}

void ReadOptional(RTexturedStyleElement& element, const RXmlItem& item, const RString& name,
                  const RStyleSource& source) {
    // A part that was never read keeps its default, whose normal state exists but has no frames,
    // so its picture measures 0 by 0.
    if (const RXmlItem* found = item.FindSubItem(name)) element.Read(*found, source);
}
}  // namespace

void RTexturedStyleCaption::Read(const RXmlItem& item, const RStyleSource& source) {
    RTexturedStyleElement::Read(item, source);
    ReadValue(item, "captiontextcolor", textColor);
    ReadValue(item, "captiontextop", textOp);
    font = static_cast<RStdFont>(kStdFonts.Find(item.GetAttribute("captionfont"), 0));
    // This also serves as the picture's height when none is given, so the unscaled value is kept:
    // scaling the scaled one would count the factor twice. With 20 and a factor of 1.5, both
    // heights become 30.
    const int unscaled = RequiredValue<int>(item, "captionheight");
    height = ScaleLength(unscaled, source.tables.resizeY);
    imageHeight = ScaleLength(ValueOr(item, "captionimageheight", unscaled), source.tables.resizeY);
    // Borders and offsets are kept as written; only the two heights above are scaled here.
    ReadValue(item, "topborder", topBorder);
    ReadValue(item, "contenttopborder", contentTop);
    ReadValue(item, "contentbottomborder", contentBottom);
    ReadValue(item, "contentleftborder", contentLeft);
    ReadValue(item, "contentrightborder", contentRight);
    ReadValue(item, "captiontextoffset", textOffset);
    ReadValue(item, "backgroundundercaption", backgroundUnderCaption);
    ReadValue(item, "centertext", centerText);
}

void RTexturedStyleCaptionedElement::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(image, item, "image", source);
    ReadRequired(small, item, "smallcaption", source);
    ReadRequired(normal, item, "normalcaption", source);
    ReadRequired(large, item, "largecaption", source);
}

void RTexturedStyleButtonElement::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(image, item, "image", source);
    ReadValue(item, "contentmovex", contentMove.x);
    ReadValue(item, "contentmovey", contentMove.y);
}

void RTexturedStyleCheckElements::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(image, item, "image", source);
    ReadRequired(marks[RCheckState::On], item, "on", source);
    ReadRequired(marks[RCheckState::Off], item, "off", source);
    ReadRequired(marks[RCheckState::Grayed], item, "grayed", source);
}

void RTexturedStyleTrackerElements::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(image, item, "image", source);
    ReadRequired(selector, item, "selector", source);
    ReadValue(item, "selectoroverlay", selectorOverlay);
    ReadValue(item, "bordersize", borderSize);
    if (!ValueOr(item, "enablevaluebutton", false)) return;
    ReadRequired(valueButton.emplace(), item, "valuebutton", source);
    // Its text grows with the size factor.
    if (auto& frames = valueButton->GetNormal().frames; !frames.empty()) {
        // Only the first frame's minimal width is changed, not its height: 30 becomes 45 at a
        // factor of 1.5.
        int& width = frames.front().geometry.minimalSize.x;
        width = ScaleLength(width, source.tables.resizeX);
    }
}

void RTexturedStyleDialElements::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadOptional(image, item, "image", source);
    ReadOptional(selector, item, "selector", source);
    ReadOptional(valueButton, item, "valuebutton", source);
    ReadValue(item, "baseangle", baseAngle);
    ReadValue(item, "selectorratio", selectorRatio);
}

void RTexturedStyleScrollBarElements::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(image, item, "image", source);
    ReadRequired(locator, item, "locator", source);
    arrowSize = RequiredValue<int>(item, "arrowsize");
}

void RTexturedStyleItemElements::Read(const RXmlItem& group, const RStyleSource& source) {
    ReadRequired(image, group, "image", source);
    ReadRequired(item, group, "item", source);
    ReadRequired(selectedItem, group, "selecteditem", source);
}

void RTexturedStyleSelectionElements::Read(const RXmlItem& item, const RStyleSource& source) {
    ReadRequired(selector, item, "selector", source);
    ReadRequired(selectedItem, item, "selecteditem", source);
}

RTexturedElements::RTexturedElements(const RStyleSource& source) {
    const RXmlItem& root = source.definition;
    const auto read = [&](auto& group, const char* name) { ReadRequired(group, root, name, source); };
    // Styles from before there were dials stay usable.
    const auto tryToRead = [&](RTexturedStyleDialElements& dial, const char* name, const char* operation) {
        Guarded(operation, [&] {
            // Filled completely before it replaces the dial, so a failure halfway leaves the
            // default dial and not a mix of read and unread parts.
            RTexturedStyleDialElements whole;
            read(whole, name);
            dial = std::move(whole);
        });
    };

    read(window, "window");
    read(panel, "panel");
    read(control, "control");
    read(edit, "edit");
    read(menu, "menu");
    read(button, "button");
    read(captionButton, "captionbutton");
    read(checkBox, "checkbox");
    // The fallback reads the checkbox item a second time, so the radio button owns its pictures
    // and the loop below scales each set once.
    read(radioButton, root.FindSubItem("radiobutton") ? "radiobutton" : "checkbox");
    // The marks grow by the height factor in both directions; the image elements of the two groups
    // are not resized.
    for (RTexturedStyleCheckElements* group : {&checkBox, &radioButton})
        for (RTexturedStyleElement& mark : group->marks) mark.ScalePictures(source.tables.resizeY);
    read(tracker, "tracker");
    read(progressBar, "progressbar");
    tryToRead(rotator, "rotator", "Load rotator");
    tryToRead(knob, "knob", "Load knob");
    ScaleDials(source.tables.resizeY);
    read(hScrollBar, "hscrollbar");
    read(vScrollBar, "vscrollbar");
    read(tabSet, "tabset");
    read(menuBar, "menubar");

    const RXmlItem& icons = root.GetRequiredSubItem("controlcheckbox");
    for (const RCheckState check : {RCheckState::On, RCheckState::Off, RCheckState::Grayed}) {
        const RString& id =
            icons.GetRequiredAttribute("icon" + kCheckBoxStates.NameOf(static_cast<int>(check)));
        checkIcons[check] = source.tables.LoadResourceImage(source.definition, id, false);
    }
    ReadValue(icons, "alpha", checkIconAlpha);

    read(listSelection, "listcontrol");
    // The same item that gave the menu its image and captions above also holds its selector and
    // selected item.
    read(menuSelection, "menu");

    const RXmlItem& tree = root.GetRequiredSubItem("treecontrol");
    ReadValue(tree, "linecolor", treeLineColor);
    ReadValue(tree, "fillcolor", treeFillColor);
    ReadValue(tree, "parentcrossoffset", parentCrossOffset);

    const RXmlItem& splitter = root.GetRequiredSubItem("splitter");
    ReadRequired(vSplitter, splitter, "vimage", source);
    ReadRequired(hSplitter, splitter, "himage", source);
}

/// Dials grow in both directions, to stay round, and push their text aside.
void RTexturedElements::ScaleDials(double factor) {
    // The rotator's own picture is not resized; only the vertical offset of its content follows
    // the factor.
    rotator.selector.ScalePictures(factor);
    rotator.valueButton.ScalePictures(factor);
    rotator.image.contentOffset.y = ScaleLength(rotator.image.contentOffset.y, factor);

    // Noted before scaling, as the growth is the difference: a picture 40 wide becomes 60 at a
    // factor of 1.5, so the content moves 20 to the right.
    const int dialWidth = knob.image.GetPictureSize().x;
    knob.image.ScalePictures(factor);
    knob.selector.ScalePictures(factor);
    const int growth = knob.image.GetPictureSize().x - dialWidth;
    knob.image.contentOffset.x += growth;
    // The value button's picture stays as loaded and gives the size of the whole knob: with a
    // growth of 20 and a factor of 1.5, 100 by 48 becomes 120 by 72.
    const RPoint face = knob.valueButton.GetPictureSize();
    knobSize = {face.x + growth, ScaleLength(face.y, factor)};
}

void RTexturedElements::AmendSizes(RStyleTables& tables) const {
    using enum RControlType;
    // These sizes are only ever raised, per direction: 20 by 10 with a natural size of 16 by 22
    // becomes 20 by 22. The result of FindMainElement is dereferenced unchecked, so a type added
    // here needs a case there or in FindCaptioned.
    for (const RControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker, ProgressBar})
        for (RPoint* size : {&tables.types[type].defaultSize, &tables.types[type].minimalSize})
            *size = Max(*size, FindMainElement(type)->GetNaturalSize());
    // Knobs take the computed size outright, whatever the definition set.
    tables.types[Knob].defaultSize = tables.types[Knob].minimalSize = knobSize;
}

const RTexturedStyleCaptionedElement* RTexturedElements::FindCaptioned(RControlType type) const {
    using enum RControlType;
    // List boxes and trees share the look of the plain control, and switchers that of the edit
    // field.
    switch (type) {
        case Window:
            return &window;
        case Panel:
            return &panel;
        case Control:
        case ListBox:
        case TreeControl:
            return &control;
        case Edit:
        case Switcher:
            return &edit;
        case Menu:
            return &menu;
        default:
            return nullptr;
    }
}

const RTexturedStyleCaption* RTexturedElements::FindCaption(RControlType type, RCaptionType caption) const {
    const RTexturedStyleCaptionedElement* group = FindCaptioned(type);
    // Null means that there is no caption to draw: either none is asked for or the type's look has
    // none.
    if (!group || caption == RCaptionType::None) return nullptr;
    if (caption == RCaptionType::Small) return &group->small;
    return caption == RCaptionType::Normal ? &group->normal : &group->large;
}

const RTexturedStyleElement* RTexturedElements::FindMainElement(RControlType type) const {
    // Captioned types are settled here, so the switch lists only the rest; a type found in neither
    // gives null.
    if (const RTexturedStyleCaptionedElement* group = FindCaptioned(type)) return &group->image;
    using enum RControlType;
    switch (type) {
        case Button:
            return &button.image;
        case CaptionButton:
            return &captionButton.image;
        case CheckBox:
            return &checkBox.image;
        case Tracker:
            return &tracker.image;
        case ProgressBar:
            return &progressBar.image;
        case Rotator:
            return &rotator.image;
        case Knob:
            return &knob.image;
        case HScrollBar:
            return &hScrollBar.image;
        case VScrollBar:
            return &vScrollBar.image;
        case TabSet:
            return &tabSet.image;
        case MenuBar:
            return &menuBar.image;
        default:
            return nullptr;
    }
}
