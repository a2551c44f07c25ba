#pragma once
#include "gui/style/textured_element.h"

// The elements of each kind of control, named as in a definition.

/// A caption bar of one size.
struct RTexturedStyleCaption : RTexturedStyleElement {
    void Read(const RXmlItem& item, const RStyleSource& source);
    /// The picture keeps its height; what exceeds the bar is cut off.
    void DrawBar(RDrawer& drawer, const RRect& bar, uint8_t state) const;
    /// Where text and buttons stand in a control of this width.
    RRect GetContentRect(int width) const {
        return {contentLeft, contentTop, width - 1 - contentRight, imageHeight - 1 - contentBottom};
    }

    RColor textColor{255, 255, 255, 255};
    RColorOp textOp = RColorOp::Alphablend;
    RStdFont font = RStdFont::Normal;
    int height = 0, topBorder = 0, imageHeight = 0, textOffset = 0;
    int contentLeft = 0, contentTop = 0, contentRight = 0, contentBottom = 0;
    bool backgroundUnderCaption = false;  ///< the background begins below the bar
    bool centerText = true;
};

struct RTexturedStyleCaptionedElement {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image;
    RTexturedStyleCaption small, normal, large;
};

struct RTexturedStyleButtonElement {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image;
    RPoint contentMove;  ///< while it is pressed
};

struct RTexturedStyleCheckElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image;
    REnumArray<RTexturedStyleElement, RCheckState::Grayed> marks;
};

struct RTexturedStyleTrackerElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image, selector;
    std::optional<RTexturedStyleElement> valueButton;
    bool selectorOverlay = false;  ///< the image lies under the selector too
    int borderSize = 0;
};

struct RTexturedStyleDialElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image, selector, valueButton;
    double baseAngle = 0.785398;  ///< half the gap at the bottom
    double selectorRatio = 0.5;
};

struct RTexturedStyleScrollBarElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image, locator;
    int arrowSize = 0;
};

struct RTexturedStyleItemElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement image, item, selectedItem;
};

struct RTexturedStyleSelectionElements {
    void Read(const RXmlItem& item, const RStyleSource& source);

    RTexturedStyleElement selector, selectedItem;
};

/// All that a textured style paints with.
struct RTexturedElements {
    RTexturedElements() = default;
    /// Throws when the definition is incomplete or damaged.
    explicit RTexturedElements(const RStyleSource& source);
    /// Makes the types at least as large as their pictures.
    void AmendSizes(RStyleTables& tables) const;

    /// Null for types without a caption bar.
    const RTexturedStyleCaptionedElement* FindCaptioned(RControlType type) const;
    const RTexturedStyleCaption* FindCaption(RControlType type, RCaptionType caption) const;
    /// The one that gives the type its borders; null for types that paint nothing.
    const RTexturedStyleElement* FindMainElement(RControlType type) const;

    RTexturedStyleCaptionedElement window, panel, control, edit, menu;
    RTexturedStyleButtonElement button, captionButton;
    RTexturedStyleCheckElements checkBox, radioButton;
    RTexturedStyleTrackerElements tracker, progressBar;
    RTexturedStyleDialElements rotator, knob;
    RTexturedStyleScrollBarElements hScrollBar, vScrollBar;
    RTexturedStyleItemElements tabSet, menuBar;
    REnumArray<RBitmap, RCheckState::Grayed> checkIcons;
    uint8_t checkIconAlpha = 255;
    RTexturedStyleSelectionElements listSelection, menuSelection;
    RColor treeLineColor{0, 0, 0, 0xA0}, treeFillColor{0xC0, 0xC0, 0xC0, 0xC0};
    int parentCrossOffset = 3;
    RTexturedStyleElement vSplitter, hSplitter;

private:
    void ScaleDials(double factor);

    RPoint knobSize;
};
