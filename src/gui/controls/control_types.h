#pragma once
#include <cstdint>

/// What the style takes a control for; stored by the names of `kControlTypes`. An empty control paints
/// nothing.
enum class RControlType {
    Empty,
    NoBackground,
    Window,
    Panel,
    Control,
    Static,
    Button,
    CaptionButton,
    CheckBox,
    Tracker,
    Rotator,
    Knob,
    HScrollBar,
    VScrollBar,
    Edit,
    Switcher,
    ProgressBar,
    ListBox,
    TreeControl,
    TabSet,
    Menu,
    MenuBar,
};
constexpr int kControlTypeCount = 22;

enum class RCaptionType { None, Small, Normal, Large };

/// The standard buttons that a caption bar may show, as bits.
enum RCaptionButtons : uint8_t {
    kCaptionClose = 1,
    kCaptionMaximize = 2,
    kCaptionMinimize = 4,
    kCaptionHelp = 8,
};

/// How a window ended. Menus and some dialogs answer other numbers too.
enum RModalValue : int { kModalNone, kModalOk, kModalCancel, kModalYes, kModalNo };

enum class RCheckState : uint8_t { Off, On, Grayed };

/// Directions in which something can usefully grow, as bits.
enum RStretch : uint8_t { kStretchX = 1, kStretchY = 2, kStretchBoth = 3 };

/// Edges of a window, as bits.
enum REdges : uint8_t { kEdgeLeft = 1, kEdgeRight = 2, kEdgeTop = 4, kEdgeBottom = 8 };

/// What decides how a control looks just now, as bits.
enum RDrawState : uint8_t { kDrawEnabled = 1, kDrawFocused = 2, kDrawHighlighted = 4, kDrawClicked = 8 };

enum class RStdCursor {
    Arrow,
    Wait,
    Cross,
    IBeam,
    Link,
    No,
    Pen,
    Eraser,
    Selection,
    Move,
    Size,
    ArrowUD,
    ArrowLR,
    Hollow,
};
