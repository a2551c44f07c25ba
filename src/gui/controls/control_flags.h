#pragma once

/// The options of a control. Builders set them directly, before the window shows.
struct RControlFlags {
    // Input.
    bool tabStop = true;
    bool receivesMouse = true;
    bool transparentToCursor = false;  ///< shows its parent's cursor and never repaints for mouse or focus
    bool hoverRedraw = false;          ///< repaints when the mouse enters, leaves or presses
    bool showsPressedState = true;
    bool clickable = false;      ///< shows the link cursor and raises `OnLeftPress`
    bool postsOwnClick = false;  ///< decides by itself when to post `OnClick`
    bool noCaptureOnPress = false;
    bool acceptsDroppedFiles = false;
    bool enablesChildren = true;
    bool ignoresChildrenSetting = false;   ///< stays enabled in a parent that does not enable its children
    bool enabledInDisabledParent = false;  ///< but not when what is around the parent is disabled
    bool popupOpen = false;                ///< gets the mouse although its popup has the focus

    // Painting.
    bool textShadow = true;
    bool contentInverted = false;  ///< set by the style
    bool paintedOverSelection = false;

    // Place and size.
    bool overlay = false;     ///< placed from its parent's corner, above the layouts
    bool unscrolled = false;  ///< ignores its scroll offset while a layout places it
    bool kept = false;        ///< survives `DeleteChildren` from an index above 0
    bool collapsable = false;
    bool plastic = false;  ///< width and height follow from each other
    bool plasticAdaptSize = false;
    bool adaptSize = true;
    bool childrenSizesAdapted = true;
    bool autoDetectMinimalSize = true;
    bool styleSized = true;
    bool growsToFitFreeChildren = true;
    bool layoutsDecideMinimalSize = true;
    bool minimalSizeFixed = false;
    bool sizedToMinimum = false;
    bool layoutRatioFromMinimalSize = false;
    bool layoutSaveRatio = false;

    // Stored state.
    bool enableSaveState = true;  ///< takes part in its parent's state
    bool saveSubControlState = true;

    // Help.
    bool useParentHelp = false;
    bool selfDocumented = false;  ///< its help describes it as a whole
    bool helpListsItems = true;   ///< its help lists its caption buttons
    bool documented = true;       ///< part of the manual

    // Windows only.
    bool closeOnEscape = true;
    bool closesOnFocusLoss = false;
    bool confirmClose = false;
    bool takesMouseWhileInactive = false;
    bool childWindow = false;  ///< the native window lies within its owner's
    bool f1Help = true;
    bool resizableX = true, resizableY = true;
    bool keepsSizeWhenNotResizable = false;
    bool movable = true;
    bool movedByTitleOnly = true;
    bool moveToScreenCenter = true;
    bool autoSaveState = true;
    bool savesStateOnlyOnConfirmation = false;
    bool saveWindowPos = true, saveWindowSize = true;
};
