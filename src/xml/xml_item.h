#pragma once
#include <memory>
#include <type_traits>

#include "core/array.h"
#include "core/string.h"

class RStream;

/// One element of an XML document: the form of every stored state, preset and settings file.
/// Names are compared without regard to case and accents. Numbers are the caller's business: an item holds
/// text.
class RXmlItem {
public:
    struct Attribute {
        RString name, value;
    };
    /// As many elements may stand inside each other in a document, because every walk over a tree recurses.
    static constexpr int kDeepest = 256;

    RXmlItem() = default;
    explicit RXmlItem(const RString& name) : name(name) {}
    /// Copies the whole subtree; the copy has no parent.
    RXmlItem(const RXmlItem& other);
    RXmlItem& operator=(const RXmlItem& other);
    /// Moves everything but the place in a tree.
    RXmlItem(RXmlItem&& other);
    RXmlItem& operator=(RXmlItem&& other);

    const RString& GetName() const { return name; }
    void SetName(const RString& newName) { name = newName; }
    const RString& GetText() const { return text; }
    void SetText(const RString& newText) { text = newText; }
    /// Adds a piece behind a blank.
    void AppendText(const RString& piece);
    RXmlItem* GetParent() const { return parent; }
    /// Removes name, text, attributes and sub-items.
    void Clear();

    /// Sorted by name.
    const RArray<Attribute>& GetAttributes() const { return attributes; }
    /// Null when there is none.
    const RString* FindAttribute(const RString& attribute) const;
    bool HasAttribute(const RString& attribute) const { return FindAttribute(attribute) != nullptr; }
    RString GetAttribute(const RString& attribute, const RString& missing = {}) const;
    const RString& GetRequiredAttribute(const RString& attribute) const;
    void SetAttribute(const RString& attribute, const RString& value);
    void SetAttribute(const RString& attribute, const char* value) {
        SetAttribute(attribute, RString(value));
    }
    /// Decimal for integers and flags, 12 significant digits for reals.
    template <class T>
    requires std::is_arithmetic_v<T>
    void SetAttribute(const RString& attribute, T value) {
        if constexpr (std::is_floating_point_v<T>)
            SetAttribute(attribute, RString::FromDouble(value, 12));
        else if constexpr (std::is_signed_v<T> || std::is_same_v<T, bool>)
            SetAttribute(attribute, RString::FromInteger(value));
        else
            SetAttribute(attribute, RString::FromUnsigned(value));
    }
    void RemoveAttribute(const RString& attribute);
    /// Takes attributes in any order. Two of the same name both stay, the later one first.
    void SetAttributes(RArray<Attribute> list);

    const RList<RXmlItem>& GetSubItems() const { return subItems; }
    RXmlItem* FindSubItem(const RString& item) const;
    RXmlItem& GetRequiredSubItem(const RString& item) const;
    RXmlItem& GetOrAddSubItem(const RString& item);
    RXmlItem* FindSubItemByAttribute(const RString& item, const RString& attribute,
                                     const RString& value) const;
    RXmlItem& AddSubItem(const RString& item);
    RXmlItem& AddSubItem(std::unique_ptr<RXmlItem> item, int index = INT_MAX);
    std::unique_ptr<RXmlItem> TakeSubItem(int index);
    void RemoveSubItems(const RString& item);

    // Storage (xml_storage.cpp). A load that fails leaves the item as it was.
    /// False, and an item without contents, when the stream holds nothing but blanks. A document that ends
    /// early is taken as far as it goes; `isWhole` tells whether its root element was read and closed.
    bool LoadFromStream(RStream& stream, bool* isWhole = nullptr);
    /// Takes plain XML as well. Throws when compressed data grows beyond 64 MB or a million elements.
    void LoadFromCompressedStream(RStream& stream);
    /// The compact layout breaks no lines within elements; the other one is made for people.
    void SaveToStream(RStream& stream, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedStream(RStream& stream, const RString& encoding = "utf-8") const;
    void LoadFromFile(const RString& path, bool* isWhole = nullptr);
    /// Throws when the document ends early: for what takes the place of the user's data.
    void LoadFromWholeFile(const RString& path);
    // An existing file is replaced when the new content is safely on the disk.
    void SaveToFile(const RString& path, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedFile(const RString& path, const RString& encoding = "utf-8") const;
    // Under a format from `RClipboard::RegisterFormat`.
    void LoadFromClipboard(uint32_t format);
    void SaveToClipboard(uint32_t format) const;

private:
    RString name, text;
    RArray<Attribute> attributes;
    RList<RXmlItem> subItems;
    RXmlItem* parent = nullptr;
};
