/*
 * Copies the attributes of a markup tag into the fields of its item, with one overload for each
 * kind of item. A short-lived reader wraps the tag and offers an operation for each kind of value.
 * They all end in Read, which converts and assigns only when the attribute is there, so defaults
 * set earlier in the item survive.
 */
#include "gui/layout/stml/stml_attributes.h"

#include <functional>

#include "values/identifiers.h"
#include "xml/xml_item.h"

namespace {
/// Each operation leaves its field alone when the tag lacks the attribute.
class Attributes {
public:
    explicit Attributes(const RXmlItem& tag) : tag(tag) {}

    // The parser's result may differ in type from the field: the source of an image is assigned
    // enum values as well as plain numbers.
    template <class Field, class Parse>
    void Read(const char* name, Field& field, Parse parse) const {
        if (const RString* value = tag.FindAttribute(name)) field = parse(*value);
    }
    /// Of a number that is too large, the low bits count.
    template <class Integer>
    void Number(const char* name, Integer& field, int base = 10) const {
        // An unsigned 8-bit field that is given 300 ends up with 44, whereas a bool becomes true
        // for any number but 0.
        Read(name, field,
             [base](const RString& value) { return static_cast<Integer>(value.ToInteger(base)); });
    }
    // The caller has to name the enum, since the field does not determine it: the same image
    // source takes an RStdBitmap or an RStdIcon.
    template <class Enum, class Field>
    void Name(const char* name, Field& field, const RNameTable& names) const {
        Read(name, field, [&](const RString& value) { return static_cast<Enum>(names.Find(value, 0)); });
    }
    void Real(const char* name, double& field) const { Read(name, field, std::mem_fn(&RString::ToDouble)); }
    void Color(const char* name, RColor& field) const { Read(name, field, RColor::FromHexString); }
    void Size(const char* name, RSTMLSize& field) const { Read(name, field, RSTMLSize::Parse); }

    void Fill(RSTMLItem& item) const {
        Number("invert", item.invert);
        // Hexadecimal, like the alpha of a border, so "80" means 128; the alpha of a line is
        // decimal.
        Number("fillalpha", item.fillAlpha, 16);
        Color("fill", item.fill);
    }
    void Frame(RSTMLFrame& frame) const {
        Number("padding", frame.padding);
        Number("border", frame.border);
        Number("borderalpha", frame.borderAlpha, 16);
    }
    void Object(RSTMLObject& object) const {
        Size("width", object.width);
        Size("height", object.height);
        Name<RObjectLayout>("align", object.align, kHorizontalObjectLayouts);
        Name<RObjectLayout>("valign", object.valign, kVerticalObjectLayouts);
    }

private:
    // A reference, so the reader must not outlive the tag; each one here lasts for a single
    // LoadAttributes call.
    const RXmlItem& tag;
};

/// Four characters as one number, the first in the lowest byte.
uint32_t PackKey(const RString& id) {
    uint32_t key = 0;
    // "ab" gives 0x6261. Shorter ids leave the upper bytes 0, and characters after the fourth are
    // ignored, so "save1" and "save2" share a key. The mask keeps a negative character from
    // setting the bits above its own byte.
    for (int i = 0; i < std::min(id.Length(), 4); i++) key |= (id[i] & 0xFFu) << 8 * i;
    return key;
}
}  // namespace

void LoadAttributes(RSTMLParagraph& paragraph, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Number("singleline", paragraph.singleLine);
    read.Fill(paragraph);
}

void LoadAttributes(RSTMLTableRow& row, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Size("height", row.height);
    read.Number("cellspaces", row.cellSpaces);
    read.Frame(row.frame);
}

void LoadAttributes(RSTMLTableCell& cell, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Size("width", cell.width);
    read.Name<RObjectLayout>("valign", cell.valign, kVerticalObjectLayouts);
    read.Number("autosize", cell.autosize);
    read.Frame(cell.frame);
    read.Fill(cell);
}

void LoadAttributes(RSTMLImage& image, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Object(image);
    // The last of these that is there holds.
    read.Name<RStdBitmap>("bitmap", image.source, kStdBitmaps);
    read.Name<RStdIcon>("icon", image.source, kStdIcons);
    // Yields the same type as "number" below, so the id "ab" and the number 25185 stand for the
    // same key.
    read.Read("id", image.source, PackKey);
    read.Read("number", image.source,
              [](const RString& value) { return static_cast<uint32_t>(value.ToInteger()); });
}

void LoadAttributes(RSTMLLine& line, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Object(line);
    read.Number("size", line.size);
    // A name from the table of standard colours, while rectangles and indicators take hexadecimal
    // colours.
    read.Name<RStdColor>("color", line.color, kStdColors);
    read.Number("alpha", line.alpha);
    read.Number("hspace", line.hspace);
    read.Number("vspace", line.vspace);
}

void LoadAttributes(RSTMLRectangle& rectangle, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Object(rectangle);
    read.Color("color", rectangle.color);
    read.Color("bordercolor", rectangle.borderColor);
}

void LoadAttributes(RSTMLIndicator& indicator, const RXmlItem& tag) {
    const Attributes read(tag);
    read.Object(indicator);
    read.Color("color", indicator.color);
    read.Color("bordercolor", indicator.borderColor);
    // These four are stored as written, without being ordered or clamped against each other.
    read.Real("value", indicator.value);
    read.Real("min", indicator.min);
    read.Real("max", indicator.max);
    read.Real("middle", indicator.middle);
}
