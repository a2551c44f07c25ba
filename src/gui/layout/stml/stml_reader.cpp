// The tags of styled text; stml_attributes.cpp has their attributes.
//
//   b i s l1 l2 l3 l4 normal             fonts
//   cd cred cgreen cblue clight cdark    colours; "ci" marks text, "alpha" fades it
//   p left center right justify          paragraphs; an alignment holds for those that follow too
//   tr td li                             a row, its cells, an item with a bullet
//   img hline rectangle indicator        objects; only an image stands within the text
//   tagset                               gives the tags up to its end a name, which then is a tag itself
//
// Other tags are passed over.
#include "gui/layout/stml/stml_reader.h"

#include "core/name_table.h"
#include "gui/layout/stml/stml_attributes.h"
#include "xml/markup_parser.h"

namespace {
// The positions are the values of `RStdFont`, `RStdColor` and `RTextFlags`.
constexpr const char* kFontTags[] = {"normal", "b", "i", "s", "l1", "l2", "l3", "l4"};
constexpr const char* kColorTags[] = {"cd", "", "", "clight", "cdark", "cred", "cgreen", "cblue"};
constexpr const char* kAlignmentTags[] = {"left", "center", "right", "justify"};

/// Every walk over the items recurses.
constexpr size_t kDeepestRows = 32;

/// A setting that opening tags push and closing tags take back, whichever tag pushed it.
template <class T>
class StyleStack {
public:
    explicit StyleStack(T base) : entries{base} {}
    const T& Top() const { return entries.back(); }
    void Change(T value, bool closing) {
        if (!closing)
            entries.push_back(value);
        else if (entries.size() > 1)
            entries.pop_back();
    }

private:
    std::vector<T> entries;
};

class Reader : public RMLParser {
public:
    Reader(RSTMLContainer& document, bool singleLine) : document(document), singleLine(singleLine) {}

private:
    struct TagSet {
        struct Entry {
            RXmlItem tag;
            bool closing;
        };
        RString name;
        std::vector<Entry> entries = {};
        bool inUse = false;
    };

    bool OnElement(const RXmlItem& tag, bool closing) override;
    bool OnText(const RString& text) override;

    // These tell whether the tag is one of theirs.
    bool ReadStyleTag(const RXmlItem& tag, bool closing);
    bool ReadParagraphTag(const RXmlItem& tag, bool closing);
    bool ReadTableTag(const RXmlItem& tag, bool closing);
    bool ReadObjectTag(const RXmlItem& tag);

    void ApplyTagSets(const RString& name, bool closing);
    void NewParagraph();
    /// The last run, empty and in the current style.
    RSTMLRun& NewRun();
    RSTMLTableRow& OpenRow();
    void CloseRow();
    void OpenListItem(const RXmlItem& tag);
    void Enter(RSTMLContainer* target);

    RSTMLContainer& document;
    const bool singleLine;
    RSTMLContainer* container = &document;  // null between the cells of a row, where nothing is taken
    RSTMLParagraph* paragraph = nullptr;    // null when the next text starts one
    std::vector<RSTMLTableRow*> openRows;

    RTextFlags alignment = RTextFlags::Justify;
    StyleStack<std::optional<RStdFont>> fonts{{}};
    StyleStack<std::optional<RStdColor>> colors{{}};
    StyleStack<uint8_t> alphas{255};
    int markDepth = 0;

    std::vector<TagSet> tagSets;
    bool recording = false;  // into the last tag set
};

bool Is(const RXmlItem& tag, const char* name) {
    return tag.GetName().EqualsNoCase(name);
}

bool Reader::OnElement(const RXmlItem& tag, bool closing) {
    if (Is(tag, "tagset")) {
        recording = !closing;
        if (recording) tagSets.push_back({tag.GetAttribute("name")});
    } else if (recording) {
        tagSets.back().entries.push_back({tag, closing});
    } else if (!ReadStyleTag(tag, closing) && !ReadParagraphTag(tag, closing) &&
               !ReadTableTag(tag, closing) && (closing || !ReadObjectTag(tag))) {
        ApplyTagSets(tag.GetName(), closing);
    }
    return false;
}

bool Reader::OnText(const RString& text) {
    if (!container) return false;
    if (!paragraph) NewParagraph();
    RSTMLRun& run = paragraph->runs.back();
    const bool startsParagraph = paragraph->runs.size() == 1 && run.IsEmpty();
    run.text += text;
    if (startsParagraph) run.text.TrimLeft();
    return false;
}

bool Reader::ReadStyleTag(const RXmlItem& tag, bool closing) {
    if (const int font = RNameTable(kFontTags).Find(tag.GetName(), -1); font >= 0)
        fonts.Change(static_cast<RStdFont>(font), closing);
    else if (const int color = RNameTable(kColorTags).Find(tag.GetName(), -1); color >= 0)
        colors.Change(static_cast<RStdColor>(color), closing);
    else if (Is(tag, "alpha"))
        alphas.Change(static_cast<uint8_t>(tag.GetAttribute("value", "255").ToInteger()), closing);
    else if (Is(tag, "ci"))
        markDepth += closing ? -1 : 1;
    else
        return false;
    if (container) NewRun();
    return true;
}

bool Reader::ReadParagraphTag(const RXmlItem& tag, bool closing) {
    const int chosen = RNameTable(kAlignmentTags).Find(tag.GetName(), -1);
    if (chosen < 0 && !Is(tag, "p")) return false;
    paragraph = nullptr;
    if (closing) return true;
    if (chosen >= 0) alignment = static_cast<RTextFlags>(chosen);
    if (container) {
        NewParagraph();
        LoadAttributes(*paragraph, tag);
    }
    return true;
}

bool Reader::ReadTableTag(const RXmlItem& tag, bool closing) {
    if (Is(tag, "tr")) {
        if (closing && !openRows.empty()) CloseRow();
        if (!closing && container) LoadAttributes(OpenRow(), tag);
    } else if (Is(tag, "li")) {
        if (closing) CloseRow();
        if (!closing && container) OpenListItem(tag);
    } else if (Is(tag, "td")) {
        if (openRows.empty()) return true;
        RSTMLTableCell* cell = closing ? nullptr : &openRows.back()->AddCell();
        if (cell) LoadAttributes(*cell, tag);
        Enter(cell);
    } else {
        return false;
    }
    return true;
}

bool Reader::ReadObjectTag(const RXmlItem& tag) {
    if (Is(tag, "img")) {
        if (!container) return true;
        auto image = std::make_unique<RSTMLImage>();
        LoadAttributes(*image, tag);
        NewRun().object = std::move(image);
        NewRun();
    } else if (Is(tag, "hline")) {
        if (container) LoadAttributes(container->Add<RSTMLLine>(), tag);
        paragraph = nullptr;
    } else if (Is(tag, "rectangle")) {
        if (container) LoadAttributes(container->Add<RSTMLRectangle>(), tag);
    } else if (Is(tag, "indicator")) {
        if (container) LoadAttributes(container->Add<RSTMLIndicator>(), tag);
    } else {
        return false;
    }
    return true;
}

void Reader::ApplyTagSets(const RString& name, bool closing) {
    // No "tagset" is ever recorded, so the list stays as it is meanwhile.
    for (TagSet& set : tagSets) {
        if (set.inUse || !set.name.EqualsNoCase(name)) continue;
        set.inUse = true;
        if (closing) {
            for (auto entry = set.entries.rbegin(); entry != set.entries.rend(); ++entry)
                if (!entry->closing) OnElement(entry->tag, true);
        } else {
            for (const TagSet::Entry& entry : set.entries) OnElement(entry.tag, entry.closing);
        }
        set.inUse = false;
    }
}

void Reader::NewParagraph() {
    paragraph = &container->Add<RSTMLParagraph>();
    paragraph->alignment = alignment;
    paragraph->singleLine = singleLine;
    NewRun();
}

RSTMLRun& Reader::NewRun() {
    if (!paragraph) NewParagraph();
    std::vector<RSTMLRun>& runs = paragraph->runs;
    if (runs.empty() || !runs.back().IsEmpty()) runs.emplace_back();
    runs.back().style = {fonts.Top(), colors.Top(), alphas.Top(), markDepth > 0};
    return runs.back();
}

RSTMLTableRow& Reader::OpenRow() {
    if (openRows.size() == kDeepestRows) Fail("Tables are nested too deeply.");
    openRows.push_back(&container->Add<RSTMLTableRow>());
    Enter(nullptr);
    return *openRows.back();
}

void Reader::CloseRow() {
    if (openRows.empty()) throw RException("Index out of range.");
    openRows.pop_back();
    // The outer row has a cell: the closed one stood in it.
    Enter(openRows.empty() ? &document : openRows.back()->cells.back().get());
}

void Reader::OpenListItem(const RXmlItem& tag) {
    RSTMLTableRow& row = OpenRow();
    RSTMLTableCell& bullet = row.AddCell();
    bullet.autosize = true;
    bullet.valign = RObjectLayout::Center;
    const int64_t size = tag.GetAttribute("size", "2").ToInteger();
    bullet.Add<RSTMLImage>().source = size == 1   ? RStdIcon::Bullet1
                                      : size == 2 ? RStdIcon::Bullet2
                                                  : RStdIcon::Bullet3;
    Enter(&row.AddCell());
}

void Reader::Enter(RSTMLContainer* target) {
    container = target;
    paragraph = nullptr;
}
}  // namespace

void ReadSTML(const RString& markup, bool singleLine, RSTMLContainer& document) {
    RMLInput input(markup);
    Reader(document, singleLine).Parse(input);
}
