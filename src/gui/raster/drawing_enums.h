#pragma once
#include <cstdint>

// Stored by name: the values are the positions in the tables of values/identifiers.h.

/// How a painted colour is combined with the pixel under it. `None` paints nothing.
enum class RColorOp {
    None,
    Alphablend,
    Modulate,
    Copy,
    Overlay,
    Color,
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow,
};

/// How a picture covers a rectangle. `HPattern` repeats it along x and stretches it along y.
enum class RBitmapFill : uint8_t { Stretch, HPattern, VPattern, Pattern };

/// Where a block of content lies in a control; centred in each direction that has no flag.
enum class RAlignment : uint8_t { Center = 0, Left = 1, Right = 2, Top = 4, Bottom = 8 };

/// Where `AlignedBitBlt` puts a picture; centred in each direction that has no flag.
enum class RImageFlags : uint8_t {
    Center = 0,
    Left = 1,
    Right = 2,
    FillWidth = 4,
    Top = 8,
    Bottom = 16,
    FillHeight = 32,
};

/// How a text is laid out in a rectangle: one of the first four, one of the next three, and `SingleLine`.
enum class RTextFlags : uint8_t {
    Left = 0,
    Center = 1,
    Right = 2,
    Justify = 3,
    Top = 0,
    Bottom = 4,
    Middle = 8,
    SingleLine = 16,
};

/// Specialize it to give an enumeration `|`, `&` and `HasFlag`.
template <class Enum>
inline constexpr bool kIsFlagSet = false;
template <>
inline constexpr bool kIsFlagSet<RAlignment> = true;
template <>
inline constexpr bool kIsFlagSet<RImageFlags> = true;
template <>
inline constexpr bool kIsFlagSet<RTextFlags> = true;

template <class Enum>
requires kIsFlagSet<Enum>
constexpr Enum operator|(Enum a, Enum b) {
    return static_cast<Enum>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}
template <class Enum>
requires kIsFlagSet<Enum>
constexpr Enum operator&(Enum a, Enum b) {
    return static_cast<Enum>(static_cast<unsigned>(a) & static_cast<unsigned>(b));
}
template <class Enum>
requires kIsFlagSet<Enum>
constexpr bool HasFlag(Enum flags, Enum flag) {
    return (flags & flag) != Enum{};
}

/// `Left`, `Center`, `Right` or `Justify`.
constexpr RTextFlags HorizontalPart(RTextFlags flags) {
    return flags & RTextFlags::Justify;
}

/// The direction in which a gradient's colour changes.
enum class RGradientDirection { Horizontal = 1, Vertical = 2 };

// What a painter may ask of the style.

enum class RStdFont {
    OfControl = -1,  // the one that the painted control has chosen
    Normal,
    Bold,
    Italic,
    Small,
    Large1,
    Large2,
    Large3,
    Large4,
};
enum class RStdColor { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
enum class RStdBitmap { Yes, No, Notice, Question, Exclamation };
enum class RStdIcon {
    Left,
    Right,
    Up,
    Down,
    Add,
    Delete,
    MoveUp,
    MoveDown,
    Duplicate,
    Report,
    List,
    Eye,
    Plus,
    Minus,
    Mul,
    Div,
    Close,
    Maximize,
    Unmaximize,
    Minimize,
    Help,
    Collapse,
    Load,
    Save,
    SaveAs,
    DeleteFile,
    Directory,
    DirectoryUp,
    Cancel,
    Ok,
    Default,
    Enable,
    Pencil,
    Selector,
    Eraser,
    Arrow,
    ClipboardCopy,
    ClipboardPaste,
    Process,
    Play,
    Pause,
    ZoomIn,
    ZoomOut,
    ZoomDefault,
    Bullet1,
    Bullet2,
    Bullet3,
    CheckBoxOff,
    CheckBoxOn,
    CheckBoxGrayed,
    Www,
    Mail,
    Phone,
};
/// The style lists its metrics.
enum class RStdMetric;
