#pragma once
#include "gui/controls/panel.h"

class RButton;
class RTexturedStyle;
struct RTexturedStyleCaption;

/// The child that the textured style puts into a caption bar to hold its buttons. From the right: close,
/// maximize, minimize, collapse, help, then the control's own caption buttons from the last to the first.
class RCaptionBar : public RContainer {
public:
    explicit RCaptionBar(RControl* owner);

    /// Null until the control was arranged with a caption.
    static RCaptionBar* Of(const RControl& control);
    /// Makes, hides or arranges the control's bar.
    static void Update(RControl& control, const RTexturedStyle& style);
    static void Remove(RControl& control);
    /// How wide a control with a caption has to be for its text to stay clear of its buttons.
    static int GetNeededWidth(const RControl& control, const RTexturedStyle& style);

    RButton* FindButton(const RCaptionButton& object) const;
    /// Paints on the owner, as the bar paints nothing itself.
    void DrawCaptionText(RDrawer& drawer, const RTexturedStyleCaption& caption, RColor color) const;

private:
    struct Slot;
    struct StandardButton;
    struct OwnButton {
        RWeakPtr<RCaptionButton> object;
        RButton* button;
    };

    static std::vector<Slot> ListSlots(const RControl& control, const RTexturedStyle& style);
    void PlaceButtons(const RTexturedStyle& style);
    RButton& MakeButton(const RString& name);
    RButton* FindButton(const StandardButton& kind) const;
    RButton& EnsureButton(const StandardButton& kind);
    RButton& EnsureButton(RCaptionButton& object, int index);

    void OnCloseClick(const ROnClickParams&);
    void OnMaximizeClick(const ROnClickParams&);
    void OnMinimizeClick(const ROnClickParams&);
    void OnCollapseClick(const ROnClickParams&);
    void OnHelpClick(const ROnClickParams&);
    void OnHelpRightClick(const ROnClickParams&);
    void OnOwnButtonClick(const ROnClickParams& click);
    void OnCaptionDoubleClick(const ROnClickParams&);
    bool AreAllModifiersHeld() const;

    static const StandardButton kStandardButtons[];

    RControl& owner;
    std::vector<OwnButton> ownButtons;
    int freeWidth = 0;  // what the buttons leave for the text
};
