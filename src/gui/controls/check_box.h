#pragma once
#include <array>

#include "gui/controls/content_control.h"
#include "values/value_ref.h"

class RCheckBoxGroup;

/// A box with a caption. The mouse and Enter toggle it, and it posts `OnNotify`.
///
///     column.Add<RCheckBox>("sync", "Sync to host", settings.sync);
class RCheckBox : public RControlContent {
public:
    /// A picture in place of the style's mark.
    struct Image {
        const RBitmap* bitmap = nullptr;
        uint8_t alpha = 255;
    };

    /// The state is a flag, or the number of an `RCheckState`.
    RCheckBox(RControl* parent, const RString& name, RContentDataPtr content = {}, RValueRef<int> state = 0);

    RCheckState GetCheck() const;
    bool IsChecked() const { return GetCheck() == RCheckState::On; }
    // Not announced. In a group, any change makes this box the one that is on.
    void SetCheck(RCheckState check);
    void SetChecked(bool on) { SetCheck(on ? RCheckState::On : RCheckState::Off); }
    void SetCheckRef(RValueRef<int> reference);
    /// Does what the user's click does.
    void Toggle();

    bool IsRadioButton() const { return group != nullptr; }
    const Image& GetOwnImage() const { return ownImages[static_cast<size_t>(GetCheck())]; }

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& item) const override;
    void LoadState(const RXmlItem& item) override;
    RPoint GetContentSize() const override;
    void AdjustClientRects(RRect& frame, RRect& content) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint, const RCursor*&) const override { return RStdCursor::Link; }

    bool threeState = false;         ///< toggling passes through the grayed state
    std::array<Image, 3> ownImages;  ///< by `RCheckState`

private:
    friend class RCheckBoxGroup;

    void Write(RCheckState check);
    int GetBoxWidth() const;

    RValueRef<int> state;
    RCheckState defaultState;
    RWeakPtr<RCheckBoxGroup> group;
};

/// Makes radio buttons of check boxes. Group and members may end in any order.
class RCheckBoxGroup : public RWatched {
public:
    /// Of those that are on when they join, the first stays on.
    void Add(RCheckBox& box);
    /// Null, or -1, while none is on. Indices count in the order of `Add`.
    RCheckBox* GetSelected() const;
    int GetSelectedIndex() const;
    /// Not announced.
    void Select(const RCheckBox& box);

private:
    std::vector<RWeakPtr<RCheckBox>> members;
};

/// A check box with an explanation under its title. Both are markup.
class RCheckBoxWithInfo : public RCheckBox {
public:
    RCheckBoxWithInfo(RControl* parent, const RString& name, const RString& title, const RString& info,
                      RValueRef<int> state = 0);
};
