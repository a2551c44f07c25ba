#pragma once
#include <optional>

#include "gui/controls/content_control.h"
#include "values/value_ref.h"

/// The usual buttons of dialogs: each has its caption, icon and modal value.
enum class RStdButtonKind { Ok, Cancel, Close, Yes, No, Process };

/// Posts `OnClick` when the mouse or Enter lets go of it. A switchable one first toggles and posts
/// `OnNotify`.
///
///     row.Add<RButton>("reset", "Reset").OnClick.Connect(this, &RMyWindow::OnReset);
///     row.Add<RButton>("solo", "Solo", settings.solo).OnNotify.Connect(this, &RMyWindow::OnSolo);
class RButton : public RControlContent {
public:
    /// When a button of the type `NoBackground` tints its area.
    enum class Overlay { WhenActive, Always, Never };

    RButton(RControl* parent, const RString& name, RContentDataPtr content = {});
    RButton(RControl* parent, const RString& name, RStdButtonKind kind);
    /// A switchable one.
    RButton(RControl* parent, const RString& name, RContentDataPtr content, RValueRef<bool> switched);

    /// Does what the user's click does; tells whether anybody listens. `point` is in the window.
    virtual bool Click(RPoint point = {});
    /// Bold, and pressed by an Enter that no other control uses.
    void SetDefault();
    bool IsPressed() const { return heldByMouse || heldByKey || IsSwitched(); }

    // Switching. None of these is announced.
    bool IsSwitched() const;
    /// A radio button toggles whatever the argument says, as far as `unswitchable` lets it.
    void SetSwitched(bool on);
    void SetSwitchedRef(RValueRef<bool> reference);
    /// Shown in place of the caption while the button is on.
    void SetSwitchedContent(RContentDataPtr newContent);
    /// Makes it a radio button, which is on while the variable holds `value`.
    void SetRadioRef(RValueRef<int> variable, int value);
    /// The same on the variable of another radio button.
    void JoinRadio(const RButton& fellow, int value);
    void SetSwitchedValue(int value);
    void SetUnswitchedValue(int value);

    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    RContentDataPtr GetDisplayContent() const override;
    uint8_t GetDrawState() const override;
    void DrawBackground(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    bool OnUnhandledEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint, const RCursor*&) const override { return RStdCursor::Link; }

    int modalValue = kModalNone;  ///< a click ends the window with it
    bool switchable = false;
    bool unswitchable = false;  ///< a click switches a radio button off again
    Overlay overlay = Overlay::WhenActive;
    RStdColor highlightColor = RStdColor::Shape;

protected:
    /// The first of mouse and key went down.
    virtual void OnPress(RPoint /*point*/) {}
    /// One of them let go: on the button, or beside it or against the user's will.
    virtual void OnRelease(RPoint point, bool onButton);
    void OnContentChanged(RContentDataPtr& stored) override;

private:
    struct Radio;

    bool KeepsState() const;
    void Hold(bool& holder, RPoint point);
    void LetGo(bool& holder, RPoint point, bool onButton);
    bool OnKeyEvent(const RSystemEvent& event);
    void EnterRadio(std::shared_ptr<Radio> group, int value);

    RValueRef<bool> switched = false;
    std::optional<RContentDataPtr> switchedContent;
    std::shared_ptr<Radio> radio;
    int switchedValue = 0, unswitchedValue = -1;
    bool heldByMouse = false, heldByKey = false, isDefault = false;
};

/// Clicks when it is pressed, and ever faster while it is held.
class RRepeaterButton : public RButton {
public:
    RRepeaterButton(RControl* parent, const RString& name, RContentDataPtr content = {});

    void OnTimer() override;

    int initialInterval = 200, minimalInterval = 40;  ///< milliseconds

protected:
    void OnPress(RPoint point) override;
    void OnRelease(RPoint, bool) override { KillTimer(); }

private:
    int interval = 0;
};

/// A large button that explains itself. Title and info are markup.
class RButtonWithInfo : public RButton {
public:
    RButtonWithInfo(RControl* parent, const RString& name, const RString& title, const RString& info,
                    std::optional<RStdIcon> icon = {});
};
