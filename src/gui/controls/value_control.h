#pragma once
#include <array>
#include <optional>

#include "gui/controls/content_control.h"
#include "values/value_holder.h"

/// How an editor shows its numbers, in the order of the editor modes.
enum class RValueControlKind { Tracker, Knob, Button };

/// Base of the controls that show and edit a value, or two that are the ends of an interval. All gestures are
/// here (value_control_input.cpp); the five kinds only choose among them and paint.
///
/// An edit is written to the value and then announced by `OnNotify`.
///
/// After a change from outside, call `Update`. It announces nothing, lets a drag go on, and repaints only if
/// there is something new to see, so it may be called on every tick.
class RControlValue : public RControlContent {
public:
    /// Positions from 0 to 1. A single value fills from 0 to `high`.
    struct Range {
        double low = 0, high = 0;
        friend bool operator==(const Range&, const Range&) = default;
    };

    /// Makes a control with its caption in the last layout of `parent`, or in a new grid of two columns.
    /// It takes two cells.
    static RControlValue& CreateValueControl(RControl& parent, RValueControlKind kind,
                                             RContentDataPtr caption, const RString& name,
                                             RValueHolder value);
    /// The same where there is no room for knobs.
    static RControlValue& CreateTrackerOrButton(RControl& parent, RValueControlKind kind,
                                                RContentDataPtr caption, const RString& name,
                                                RValueHolder value);

    /// Null when there is none, or it is gone.
    RValue* GetValue(bool second = false) const { return values[second].Get(); }
    /// Ends a drag, which was meant for the earlier value.
    void SetValue(RValueHolder value, RValueHolder secondValue = {});
    /// As of the last `Update`, like the caption.
    Range GetShownRange() const { return shown; }
    bool IsDragging() const { return drag.has_value(); }

    // What the user can do. Each is announced if it changes something.
    void StepValue(int steps, bool second = false);
    void IncrementValue(int steps);
    void SetNormalizedValue(double position, bool second = false);
    void ResetToDefault();
    /// To the next choice, or the previous one, and round at the ends.
    void StepChoice(int direction);
    /// Opens a prompt in which the value is typed.
    void AskValue(bool second = false);
    bool HasChoices() const;
    void ShowChoiceMenu();

    void Update() override;
    void Arrange() override;
    void Load(const RXmlItem& element) override;
    bool StoreState(RXmlItem& state) const override;
    void LoadState(const RXmlItem& state) override;
    bool HasHelpContent() const override { return true; }
    uint8_t GetResizableDirections() const override { return kStretchX; }
    void DrawContent(RDrawer& drawer) override;
    bool OnSystemEvent(const RSystemEvent& event) override;
    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override;

    bool textEditEnabled = true, choiceMenuEnabled = true;
    uint8_t barOpacity = 0;  ///< of a bar behind the caption that shows the position

protected:
    /// What sets the gestures of one kind apart. Unless said otherwise, the left button turns the value: it
    /// drags up and down while the pointer stays where it is.
    struct Manner {
        bool follows = false;  ///< the value goes where the pointer is, and is turned only with Ctrl
        bool opensMenu = false, cycles = false;  ///< a click does so in place of a drag
        int stepsPerPixel = 4, stepsPerNotch = 1;
        bool middleButtonTurns = false;
        bool escapeRestores = true;
        bool doubleClickAsks = false;
        bool choosesOnly = false;  ///< no drag, reset or prompt; of the keys only Up, Down and Enter
    };

    RControlValue(RControl* parent, const RString& name, RControlType type, RValueHolder value,
                  RValueHolder secondValue = {});

    virtual Manner GetManner() const { return {}; }
    /// Where a click asks for the value as text.
    virtual RRect GetTextRect() const { return {}; }
    /// The help that sliders, dials and value buttons have in common.
    void DescribeDragging(RXmlItem& info, const RString& typeName, const RString& description) const;

private:
    struct Drag {
        uint8_t button = 0;    // whose release ends it
        bool follows = false;  // the right button moves the second value then
        RPoint anchor;
        std::array<double, 2> start{};
    };
    /// What the open prompt is about.
    struct Question {
        bool second = false;
        RString offered;
    };

    /// Runs a change of the value, if there is one, and announces it if it answers true.
    void Edit(bool second, const std::function<bool(RValue&)>& change);
    void Announce();
    void Choose(int index);
    void OnChoiceMenuNotify(const ROnItemParams<int64_t>& params);
    void OnValueText(const ROnStringParams& params);

    bool HandleInput(const RSystemEvent& event, const Manner& manner);
    bool HandleChooserInput(const RSystemEvent& event);
    bool OnButtonDown(const RSystemEvent& event, const Manner& manner);
    bool OnButtonUp(const RSystemEvent& event, const Manner& manner);
    void OnDragMove(const RSystemEvent& event, const Manner& manner);
    bool OnKey(const RSystemEvent& event, const Manner& manner);
    bool AsksForText(RPoint point, uint8_t modifiers) const;
    bool MeansSecond(const RSystemEvent& event) const;
    void BeginDrag(const RSystemEvent& event, bool follows);
    void EndDrag();
    void RestoreDragStart();

    std::array<RValueHolder, 2> values;
    Range shown;
    std::optional<Drag> drag;
    Question question;
    bool pressIsSpent = false;        // it has dragged or opened something, so its release is no click
    std::unique_ptr<RControl> popup;  // the menu or prompt that was opened last
};
