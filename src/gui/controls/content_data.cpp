// Making and changing captions; content_painting.cpp measures and paints them.
#include "gui/controls/content_data.h"

#include "gui/layout/stml/stml.h"
#include "values/identifiers.h"
#include "xml/xml_attributes.h"
#include "xml/xml_entities.h"

namespace {
RContentDataPtr CreateImage(RContentData::Image image, RImageFlags flags) {
    RContentDataPtr content;
    content.Edit().image = std::move(image);
    content.Edit().imageFlags = flags;
    return content;
}

RContentDataPtr CreateTextAndImage(const RString& text, RContentData::Image image, RImagePosition position) {
    RContentDataPtr content = CreateImage(std::move(image), RImageFlags::Center);
    content.Edit().SetText(text);
    content.Edit().imagePosition = position;
    return content;
}
}  // namespace

void RContentData::Clear() {
    RContentData cleared;
    cleared.alignment = alignment;
    *this = std::move(cleared);
}

void RContentData::SetText(const RString& newText) {
    text = newText;
    textProvider = nullptr;
}

void RContentData::SetObject(RSTML document) {
    Clear();
    markup = std::make_shared<const RSTML>(std::move(document));
}

void RContentData::SetMarkup(const RString& markupText) {
    SetObject(RSTML(markupText, HasFlag(textFlags, RTextFlags::SingleLine)));
}

void RContentData::SetExtent(RPoint newBorders) {
    borders = newBorders;
    hasOwnBorders = true;
}

void RContentData::LoadAttributes(const RXmlItem& element) {
    if (const RString* markupText = element.FindAttribute("stml")) {
        SetMarkup(*markupText);
    } else {
        if (const RString* newText = element.FindAttribute("text")) SetText(*newText);
        if (const RString* icon = element.FindAttribute("icon"))
            image = static_cast<RStdIcon>(kStdIcons.Find(*icon, 0));
        else if (const RString* bitmap = element.FindAttribute("bitmap"))
            image = static_cast<RStdBitmap>(kStdBitmaps.Find(*bitmap, 0));
    }
    if (const RString* name = element.FindAttribute("font"))
        font = static_cast<RStdFont>(kStdFonts.Find(*name, 0));
    if (const RString* name = element.FindAttribute("alignment"))
        alignment = static_cast<RAlignment>(ParseAlignment(*name));
    ReadAttribute(element, "borderx", borders.x);
    ReadAttribute(element, "bordery", borders.y);
    ReadAttribute(element, "spacebetweentextandbitmap", textImageSpace);
}

bool RContentData::IsEmpty() const {
    return !paintCallback && !painter && !markup && std::holds_alternative<std::monostate>(image) &&
           GetText().IsEmpty();
}

RContentDataPtr::RContentDataPtr(const RString& text) : RContentDataPtr(RContent::CreateText(text)) {}

RContentDataPtr::RContentDataPtr(RStdIcon icon) : RContentDataPtr(RContent::CreateImageIndex(icon)) {}

const RContentData& RContentDataPtr::operator*() const {
    static const RContentData empty;
    return data ? *data : empty;
}

RContentData& RContentDataPtr::Edit() {
    if (data.use_count() != 1) data = std::make_shared<RContentData>(**this);
    return *data;
}

RContentDataPtr RContentDataPtr::CreateWithText(const RString& text, RStdIcon icon, RImagePosition position) {
    return CreateTextAndImage(text, icon, position);
}

RContentDataPtr RContentDataPtr::CreateWithTextAndBitmap(const RString& text, RStdBitmap bitmap,
                                                         RImagePosition position) {
    return CreateTextAndImage(text, bitmap, position);
}

RContentDataPtr RContentDataPtr::CreateFromLiteral(const RString& text, const RBitmap* bitmap,
                                                   RImagePosition position) {
    return CreateTextAndImage(text, bitmap, position);
}

RContentDataPtr RContentDataPtr::CreateWithMask(const RString& text, const RAlphaMask* mask, RStdColor color,
                                                RImagePosition position) {
    RContentDataPtr content = CreateTextAndImage(text, mask, position);
    content.Edit().imageColor = color;
    return content;
}

RContentDataPtr RContentDataPtr::CreateWithSTML(const RString& markup, bool singleLine) {
    return CreateWithSTML(RSTML(markup, singleLine));
}

RContentDataPtr RContentDataPtr::CreateWithSTML(RSTML document) {
    RContentDataPtr content;
    content.Edit().SetObject(std::move(document));
    return content;
}

RContentDataPtr RContent::CreateText(const RString& text, RTextFlags flags) {
    RContentDataPtr content;
    content.Edit().SetText(text);
    content.Edit().textFlags = flags;
    return content;
}

RContentDataPtr RContent::CreateImageIndex(RStdIcon icon, RImageFlags flags) {
    return CreateImage(icon, flags);
}

RContentDataPtr RContent::CreateStdIcon(RStdBitmap bitmap, RImageFlags flags) {
    return CreateImage(bitmap, flags);
}

RContentDataPtr RContent::CreateReference(const RBitmap* bitmap, RImageFlags flags) {
    return CreateImage(bitmap, flags);
}

RContentDataPtr RContent::CreateBitmap(const RAlphaMask* mask, RStdColor color, RImageFlags flags) {
    RContentDataPtr content = CreateImage(mask, flags);
    content.Edit().imageColor = color;
    return content;
}

RString EscapeMarkup(const RString& text) {
    return RString::FromWide(RXmlEntityTable::Escape(text));
}
