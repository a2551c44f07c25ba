#pragma once
#include <optional>
#include <vector>

#include "gui/style/style_definition.h"

class RDrawer;

/// What elements are read from and tinted with.
struct RStyleSource {
    const RXmlDocument& definition;
    const RStyleTables& tables;
};

/// How a picture is cut into nine parts, of which only the corners keep their size.
struct RNinePartLayout {
    RPoint corner;
    RBitmapFill fill = RBitmapFill::Stretch;   ///< the centre
    RBitmapFill hfill = RBitmapFill::Stretch;  ///< the top and bottom edges
    RBitmapFill vfill = RBitmapFill::Stretch;
};
void DrawNinePart(RDrawer& drawer, const RRect& dest, const RBitmap& picture, const RNinePartLayout& layout,
                  uint8_t alpha, RColorOp op);

/// One picture of a state, for rectangles of at least a certain size.
struct RTexturedStyleFrame {
    /// What a frame inherits from its state, and the state from its element.
    struct Geometry {
        RPoint minimalSize;
        RNinePartLayout layout;
        std::array<uint8_t, kMainColorCount> mainColorWeights{};
        bool colorizeWithSaturation = true;

        void Read(const RXmlItem& item);
        RColor Tinted(RColor color, const RMainColors& mainColors) const;
    };

    void Load(const RXmlItem& item, const RStyleSource& source);
    /// Only corners that the picture has can be drawn.
    void LimitCorners();

    Geometry geometry;
    RBitmap bitmap;
};

/// What an element looks like in one state: a picture, and a coloured rectangle over it.
struct RTexturedStyleImage {
    /// What a state inherits from its element.
    struct Paint {
        RPoint size;
        bool minimalSizeByCorners = false;
        int cornerSize = 0;
        RColorOp op = RColorOp::Alphablend;
        uint8_t alpha = 255;
        RColor color{.alpha = 0}, rectangleColor{.alpha = 0};
        RPoint rectangleBorder;

        void Read(const RXmlItem& item);
    };

    void Read(const RXmlItem& item, RTexturedStyleFrame::Geometry geometry, const RStyleSource& source);
    void Draw(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha) const;
    /// Centred and never enlarged.
    void DrawAligned(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha) const;

    Paint paint;  ///< its size is that of the first frame, if there is one
    int8_t gradient = 16;
    std::vector<RTexturedStyleFrame> frames;

private:
    const RTexturedStyleFrame* FindFrame(const RRect& rect) const;
    void DrawColorRectangle(RDrawer& drawer, const RRect& rect, uint8_t elementAlpha, int gradientStep) const;
};

/// One part of a control, such as a button's face or a scroll bar's thumb, in all its states.
class RTexturedStyleElement {
public:
    enum class State {
        Normal,
        Focused,
        Highlighted,
        FocusedHighlighted,
        Clicked,
        ClickedHighlighted,
        Disabled
    };

    RTexturedStyleElement();
    void Read(const RXmlItem& item, const RStyleSource& source);
    /// For what cannot be stretched in one direction alone.
    void ScalePictures(double factor);

    void Draw(RDrawer& drawer, const RRect& rect, uint8_t state) const;
    void DrawAligned(RDrawer& drawer, const RRect& rect, uint8_t state) const;
    /// The image for `RDrawState` bits: the nearest one that the definition gives.
    const RTexturedStyleImage& ChooseImage(uint8_t state) const;
    uint8_t ChooseAlpha(uint8_t state) const;

    RTexturedStyleImage& GetNormal() { return *images[State::Normal]; }
    const RTexturedStyleImage& GetNormal() const { return *images[State::Normal]; }
    /// The least that a control of this look should measure.
    RPoint GetNaturalSize() const;
    /// Of the normal state's first frame; 0 without one.
    RPoint GetPictureSize() const;

    RPoint border, contentOffset;

private:
    REnumArray<std::optional<RTexturedStyleImage>, State::Disabled> images;
    REnumArray<uint8_t, State::Disabled> alphas;
};

/// Leaves the operation alone when the attribute is missing or empty.
void ReadValue(const RXmlItem& item, const RString& name, RColorOp& op);
