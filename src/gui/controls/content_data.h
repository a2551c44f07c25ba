#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <variant>

#include "core/color.h"
#include "core/string.h"
#include "gui/raster/drawing_enums.h"
#include "gui/raster/geometry.h"

class RAlphaMask;
class RBitmap;
class RContentData;
class RDrawer;
class RSTML;
class RXmlItem;

/// One line, centred vertically: at the left, or in the middle.
constexpr RTextFlags kCaptionText = RTextFlags::Middle | RTextFlags::SingleLine;
constexpr RTextFlags kCenteredCaptionText = kCaptionText | RTextFlags::Center;

/// Where a picture stands beside its text.
enum class RImagePosition { Right, Left, Below, Above };

/// Content that measures and paints itself, inside the borders. Copies of a record share it.
class RContentPainter {
public:
    virtual ~RContentPainter() = default;
    virtual bool IsMultiLine() const { return false; }
    virtual void Paint(const RContentData& content, RDrawer& drawer, const RRect& rect) const = 0;
    virtual RPoint GetSize(const RContentData& content, const RDrawer& drawer) const = 0;
    // Unless overridden these answer from `GetSize`.
    virtual int GetWidthForHeight(const RContentData& content, const RDrawer& drawer, int height) const;
    virtual int GetHeightForWidth(const RContentData& content, const RDrawer& drawer, int width,
                                  int& usedWidth) const;
    virtual int GetMinimalWidth(const RContentData& content, const RDrawer& drawer) const;
    virtual int GetHeight(const RContentData& content, const RDrawer& drawer) const;
};

/// A caption: a text, a picture or both; or styled text; or whatever a painter draws, which holds over the
/// others. Measuring and painting never change it. All sizes include its borders.
class RContentData {
public:
    /// Bitmaps and masks have to outlive the record; `attachment` can keep them. A mask is painted in
    /// `imageColor`.
    using Image = std::variant<std::monostate, const RBitmap*, const RAlphaMask*, RStdIcon, RStdBitmap,
                               std::function<const RBitmap*()>>;

    /// Keeps the alignment only.
    void Clear();
    RString GetText() const { return textProvider ? textProvider() : text.value_or(RString()); }
    /// Drops the text provider.
    void SetText(const RString& newText);
    // These two clear the record first.
    void SetObject(RSTML document);
    /// Paragraphs are single lines when `textFlags` said so. Broken markup shows as far as it can be read.
    void SetMarkup(const RString& markupText);
    const RSTML* GetMarkup() const { return markup.get(); }
    /// Borders in place of the style's.
    void SetExtent(RPoint newBorders);
    void LoadAttributes(const RXmlItem& element);

    bool IsEmpty() const;
    /// Whether the height depends on the width.
    bool IsWrapping() const;
    RPoint GetSize(const RDrawer& drawer) const;
    int GetHeightForWidth(const RDrawer& drawer, int width, int* usedWidth = nullptr) const;
    int GetWidthForHeight(const RDrawer& drawer, int height) const;
    int GetMinimalWidth(const RDrawer& drawer) const;
    /// With nothing wrapped.
    int GetHeight(const RDrawer& drawer) const;
    /// Nothing is painted outside the rectangle.
    void Paint(RDrawer& drawer, const RRect& rect) const;

    /// Of the whole in its rectangle. Left and top leave it all the room in their direction.
    RAlignment alignment = RAlignment::Left | RAlignment::Top;

    RTextFlags textFlags = RTextFlags::Middle;
    RStdFont font = RStdFont::OfControl;
    RStdColor textColor = RStdColor::Text;
    std::optional<RColor> explicitTextColor;  ///< holds over `textColor`
    uint8_t textOpacity = 255;
    std::function<RString()> textProvider;

    Image image;
    RImageFlags imageFlags = RImageFlags::Center;
    RImagePosition imagePosition = RImagePosition::Left;
    RStdColor imageColor = RStdColor::Shape;
    uint8_t imageOpacity = 255;
    int textImageSpace = 0;  ///< counts when it is more than the style's

    /// Takes no room of its own, and holds over `painter`.
    std::function<void(const RContentData& content, RDrawer& drawer, const RRect& rect)> paintCallback;
    std::shared_ptr<const RContentPainter> painter;
    /// Lives for as long as the record or a copy of it does.
    std::shared_ptr<const void> attachment;

private:
    template <class Action>
    auto WithPainter(const RDrawer& drawer, Action action) const;
    RPoint GetBorders(const RDrawer& drawer) const;
    RRect PlaceBlock(const RDrawer& drawer, const RRect& rect) const;

    std::optional<RString> text;  // an empty text still is a line high
    std::shared_ptr<const RSTML> markup;
    RPoint borders;
    bool hasOwnBorders = false;
};

/// A caption as controls, menus and rows hold it: never null and cheap to copy. `->` reads; `Edit` changes
/// this holder's caption and nobody else's.
///
///     RContentDataPtr caption = "Reset";
///     caption.Edit().font = RStdFont::Bold;
class RContentDataPtr {
public:
    /// An empty caption.
    RContentDataPtr() = default;
    /// A text stands for one line of it, as `RContent::CreateText` makes it; it is not read as markup.
    RContentDataPtr(const RString& text);
    RContentDataPtr(const char* literal) : RContentDataPtr(RString(literal)) {}
    RContentDataPtr(RStdIcon icon);

    // A text with a picture. The text wraps unless `textFlags` is changed.
    static RContentDataPtr CreateWithText(const RString& text, RStdIcon icon,
                                          RImagePosition position = RImagePosition::Left);
    static RContentDataPtr CreateWithTextAndBitmap(const RString& text, RStdBitmap bitmap,
                                                   RImagePosition position = RImagePosition::Left);
    static RContentDataPtr CreateFromLiteral(const RString& text, const RBitmap* bitmap,
                                             RImagePosition position = RImagePosition::Left);
    static RContentDataPtr CreateWithMask(const RString& text, const RAlphaMask* mask, RStdColor color,
                                          RImagePosition position = RImagePosition::Left);
    /// Texts that are not the program's own go through `EscapeMarkup` on their way into markup.
    static RContentDataPtr CreateWithSTML(const RString& markup, bool singleLine = false);
    static RContentDataPtr CreateWithSTML(RSTML document);

    const RContentData& operator*() const;
    const RContentData* operator->() const { return &**this; }
    /// Good until this holder is copied or assigned to.
    RContentData& Edit();
    RString GetText() const { return (**this).GetText(); }

private:
    std::shared_ptr<RContentData> data;
};

/// Makers of captions that are only a text or only a picture.
struct RContent {
    static RContentDataPtr CreateText(const RString& text, RTextFlags flags = kCaptionText);
    static RContentDataPtr CreateImageIndex(RStdIcon icon, RImageFlags flags = RImageFlags::Center);
    static RContentDataPtr CreateStdIcon(RStdBitmap bitmap, RImageFlags flags = RImageFlags::Center);
    static RContentDataPtr CreateReference(const RBitmap* bitmap, RImageFlags flags = RImageFlags::Center);
    static RContentDataPtr CreateBitmap(const RAlphaMask* mask, RStdColor color = RStdColor::Shape,
                                        RImageFlags flags = RImageFlags::Center);
};

/// A text as markup that shows just this text. Whatever users, presets or files supply goes through it before
/// it is put into styled text.
RString EscapeMarkup(const RString& text);
