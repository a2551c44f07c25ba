/*
 * Checks how controls are placed, painted and given mouse and key events, by way of a small
 * coloured control that counts its paints, clicks and capture losses and lists the events it
 * hears. Each test fills a fresh window, shows it, makes gestures through the fixture and then
 * reads those counters or the pixels. Since the counters add up from the start, tests reset them
 * or compare totals after the steps that matter.
 */
#include <random>

#include "control_fixture.h"
#include "gui/controls/panel.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/switch_layout.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"

namespace {
/// A patch of colour that notes what happens to it.
class Patch : public RControl {
public:
    // Rectangles include their last row and column, so the default place is 30 by 20.
    Patch(RControl* parent, const RString& name, RRect place = {0, 0, 29, 19})
        : RControl(parent, name, RControlType::NoBackground) {
        position = place.TopLeft();
        size = minimalClientSize = place.Size();
        OnClick.Connect(this, &Patch::Count);
    }
    void DrawContent(RDrawer& drawer) override {
        // Counted before the throw, so a paint that fails counts as well.
        paints++;
        if (fails) throw std::runtime_error("cannot paint");
        drawer.FillRectangle(GetOwnRect(), color);
    }
    bool OnSystemEvent(const RSystemEvent& event) override {
        heard.push_back(event.kind);
        if (event.kind != fatal) return RControl::OnSystemEvent(event);
        // The call may delete this control and the member function with it, so a copy on the stack
        // is run. Nothing of the object may be touched afterwards, which is why the base class is
        // not called.
        const auto deletesThis = onFatal;
        deletesThis();
        return false;
    }
    void OnCaptureLost() override {
        losses++;
        RControl::OnCaptureLost();
    }
    bool Heard(RSystemEvent::Kind kind) const { return std::count(heard.begin(), heard.end(), kind) > 0; }
    void Count(const ROnClickParams&) { clicks++; }

    RColor color{10, 20, 200};
    int paints = 0, clicks = 0, losses = 0;
    bool fails = false;
    std::vector<RSystemEvent::Kind> heard;
    std::optional<RSystemEvent::Kind> fatal;
    std::function<void()> onFatal;
};

class Control : public ControlFixture {
public:
    Control() { window->flags.keepsSizeWhenNotResizable = true; }
    void Show() {
        window->Show();
        Pump();
    }
    std::unique_ptr<RWindow> window = std::make_unique<RWindow>(nullptr, "", "Window", RPoint{300, 240});
};

TEST_F(Control, TakesItsPlaceInACell) {
    struct {
        RPoint ratio, border;
        RAlignment placement;
        RRect expected;
    } const cases[] = {
        {{100, 100}, {2, 3}, RAlignment::Left, {2, 3, 97, 36}},
        {{0, 0}, {2, 3}, RAlignment::Left | RAlignment::Top, {2, 3, 11, 12}},
        {{0, 0}, {0, 0}, RAlignment::Right | RAlignment::Bottom, {89, 29, 98, 38}},
        {{0, 0}, {7, 7}, RAlignment::Center, {45, 15, 54, 24}},
    };
    // The cell is 100 by 40. A ratio of 100 fills it up to the border: 2 to 97 across, 3 to 36
    // down. A ratio of 0 leaves the patch at 10 by 10; centred, it starts at (100 - 10) / 2 = 45
    // and (40 - 10) / 2 = 15, and the border of 7 does not shift it.
    for (const auto& [ratio, border, placement, expected] : cases) {
        Patch& patch = window->AddClient<Patch>("", RRect{0, 0, 9, 9});
        patch.layoutRatio = ratio, patch.layoutBorder = border, patch.layoutPlacement = placement;
        patch.PlaceInRect({0, 0, 99, 39});
        EXPECT_EQ(patch.GetRect(), expected);
    }
}

TEST_F(Control, GrowsAroundFreeChildrenAndStaysAboveThatSize) {
    RControl& box = window->Add<RContainer>();
    box.Add<Patch>("", RRect{10, 10, 59, 29});
    box.Add<Patch>("", RRect{0, 0, 199, 199}).SetVisible(false);
    Show();
    // The visible child ends at column 59 and row 29, which needs 60 by 30; the hidden one of 200
    // by 200 does not count. A width of 10 is then raised to 60, while the height of 100 stands.
    EXPECT_EQ(box.minimalSize, (RPoint{60, 30}));
    box.SetSize({10, 100});
    EXPECT_EQ(box.size, (RPoint{60, 100}));
}

TEST_F(Control, PaintsOnlyWhatIsStaleAndOutlivesAFailure) {
    Patch &first = window->Add<Patch>("a"), &second = window->Add<Patch>("b", RRect{50, 0, 79, 19});
    Show();
    // Showing the window has painted both already, so counting starts anew. Two invalidations
    // before one Pump must give a single paint.
    first.paints = second.paints = 0;
    first.Invalidate();
    first.Invalidate();
    Pump();
    EXPECT_EQ(first.paints, 1);
    EXPECT_EQ(second.paints, 0);

    // The paint below fails on purpose; a report hook like that of WindowFixture would make it a
    // test failure. What matters is that the other patch still gets its new colour.
    SetExceptionReportHook(nullptr);
    first.fails = true;
    second.color = {1, 2, 3};
    window->Invalidate();
    EXPECT_EQ(PixelAt(second, {5, 5}), second.color);
}

TEST_F(Control, APartialRepaintGivesTheWholePicture) {
    // The fixed seed repeats the same tree and the same changes in every run, so a failing step
    // can be found again.
    std::mt19937 random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    std::vector<RControl*> parents{window.get()};
    std::vector<Patch*> patches;
    for (int i = 0; i < 30; i++) {
        RControl& parent = *parents[below(static_cast<int>(parents.size()))];
        const RRect place = RRect::FromSize({below(60), below(40)}, {20 + below(90), 20 + below(70)});
        Patch& patch = parent.Add<Patch>("", place);
        // Patches keep their random size, so children may reach beyond their parents and the
        // clipping is tested too.
        patch.flags.growsToFitFreeChildren = false;
        if (i % 5 == 0) patch.SetControlType(RControlType::Empty);
        // The first six patches can hold later ones, which nests the tree several levels deep.
        if (i < 6) parents.push_back(&patch);
        patches.push_back(&patch);
    }
    Show();
    for (int step = 0; step < 60; step++) {
        Patch& patch = *patches[below(30)];
        patch.color = {uint8_t(random()), uint8_t(random()), uint8_t(random()), uint8_t(random())};
        patch.Invalidate();
        if (step % 4 == 0) patch.SetVisible(!patch.IsVisible());
        if (step % 7 == 0) patch.Resize({20 + below(90), 20 + below(70)});
        Pump();
        // A copy, made before the whole window is painted again. If the partial repaint left a
        // stale or wrongly stacked pixel, the two pictures differ.
        const RBitmap partial = TopWindow().GetPicture();
        window->Invalidate();
        Pump();
        ASSERT_TRUE(std::ranges::equal(partial.GetPixels(), TopWindow().GetPicture().GetPixels())) << step;
    }
}

TEST_F(Control, AClickIsAPressAndAReleaseOnTheSameControl) {
    Patch &first = window->Add<Patch>("a"), &above = window->Add<Patch>("b");
    Show();
    Click(first);
    EXPECT_EQ(first.clicks, 1);
    // One drag presses on the patch and releases elsewhere, the next does the reverse; neither is
    // a click.
    Drag(first, {5, 5}, {100, 100});
    Drag(first, {100, 100}, {5, 5});
    EXPECT_EQ(first.clicks, 1);
    EXPECT_FALSE(first.IsLeftPressed());
    first.SetEnabled(false);
    Click(first);
    // Both patches have the same default place, so the sum also shows that a click on the disabled
    // one does not fall through to the other.
    EXPECT_EQ(first.clicks + above.clicks, 1);
}

TEST_F(Control, HidingOrDisablingEndsAPress) {
    RControl& box = window->Add<RContainer>();
    Patch& patch = box.Add<Patch>("a");
    Show();
    // The change is made to the parent, so the patch has to lose its press, focus and capture
    // through an ancestor, and be told exactly once.
    for (const auto change : {&RControl::SetVisible, &RControl::SetEnabled}) {
        patch.losses = 0;
        Press(patch, {5, 5});
        (box.*change)(false);
        EXPECT_EQ(patch.losses, 1);
        EXPECT_FALSE(patch.IsLeftPressed() || patch.HasFocus() || TopWindow().HasCapture());
        (box.*change)(true);
        // The box is usable again by now, so the release does reach a working patch, and still
        // must not complete the click that was cut off.
        Release();
    }
    EXPECT_EQ(patch.clicks, 0);
}

TEST_F(Control, APageThatIsSwitchedAwayLosesMouseAndKeys) {
    auto& pages = window->AddLayout<RLayoutSwitch>();
    Patch &first = pages.Add<Patch>("a"), &second = pages.Add<Patch>("b");
    pages.ShowOnly(&first);
    Show();
    Press(first, {5, 5});
    pages.ShowOnly(&second);
    // The patch itself was not hidden by its own call; the switch of pages has to tell it and end
    // its press.
    EXPECT_TRUE(first.Heard(RSystemEvent::Hidden));
    EXPECT_FALSE(first.IsLeftPressed() || first.HasFocus());
}

TEST_F(Control, AHandlerMayDeleteItsControlOrItsWindow) {
    using Event = RSystemEvent;
    // The first round deletes only the box around the patch, the second the whole window, each
    // time from within the event named by kind.
    for (const bool whole : {false, true}) {
        for (const auto kind :
             {Event::MouseEnter, Event::MouseMove, Event::LeftButtonDown, Event::FocusIn, Event::LeftButtonUp,
              Event::KeyDown, Event::FocusOut, Event::MouseLeave, Event::Hidden}) {
            window = std::make_unique<RWindow>(nullptr, "", "Window");
            // Gives the focus another place to start and to go, so that the click brings FocusIn
            // to the patch under test and Tab brings FocusOut.
            window->Add<Patch>("first", RRect{100, 0, 129, 19});
            RControl& box = window->Add<RContainer>();
            const RWeakPtr<Patch> patch = &box.Add<Patch>("a");
            Show();
            // Set after showing, so only the gestures below can set it off. The click covers
            // entering, moving, pressing, focus and releasing; Tab covers the key and the loss of
            // focus; then come leaving and hiding.
            patch->fatal = kind;
            patch->onFatal = [&] { whole ? window.reset() : window->DeleteChild(box); };
            Click(*patch);
            if (window) PressKey(RKey::Tab);
            MoveOutside();
            if (window) window->Close();
            // The weak pointer is empty only if the handler ran, so this also proves that the
            // event arrived.
            EXPECT_FALSE(patch) << kind;
        }
    }
}

TEST_F(Control, TabGoesRoundTheTreeAndSkipsWhatCannotBeUsed) {
    RLayout& row = window->AddLayout<RLayoutTop>();
    RLayout& inner = row.Add<RPanel>().AddLayout<RLayoutTop>();
    inner.Add<Patch>("a");
    inner.Add<Patch>("off").SetEnabled(false);
    inner.Add<Patch>("b");
    row.Add<Patch>("hidden").SetVisible(false);
    row.Add<Patch>("c");
    Show();
    RString order = window->GetFocusedControl()->GetName();
    // The unary plus makes an int of the constant, as the zeros are, so the list has one element
    // type.
    for (const uint8_t keys : {0, 0, 0, +RModifier::Shift, +RModifier::Shift}) {
        PressKey(RKey::Tab, keys);
        order += window->GetFocusedControl()->GetName();
    }
    // Focus starts on a; three Tabs give b, c and a again, then Shift goes back round to c and b.
    // The panel is no stop of its own.
    EXPECT_EQ(order.ToUTF8(), "abcacb");
}

TEST_F(Control, AnEarlyShortcutKeepsItsKeyFromTheFocusedControl) {
    struct Listener : REventTarget {
        void Hear(const ROnKeyboardShortcutParams& params) { ids.push_back(params.id); }
        std::vector<uint32_t> ids;
    } listener;
    Patch& patch = window->Add<Patch>("a");
    window->OnKeyboardShortcut.Connect(&listener, &Listener::Hear,
                                       {.key = 'S', .modifiers = RModifier::Ctrl, .stage = 1, .id = 1});
    window->OnKeyboardShortcut.Connect(&listener, &Listener::Hear, {.key = 'T', .id = 2});
    window->OnKeyboardShortcut.Connect(&listener, &Listener::Hear, {.key = RKey::Tab, .id = 3});
    Show();
    PressKey('S', RModifier::Ctrl);
    // Checked before any other key, because the later ones may well be heard by the patch.
    EXPECT_FALSE(patch.Heard(RSystemEvent::KeyDown));
    PressKey('S', RModifier::Ctrl | RModifier::Shift);
    PressKey('T');
    PressKey(RKey::Tab);
    // Ctrl+Shift+S is not taken for Ctrl+S, so 1 appears once. T is heard at the default stage,
    // but Tab never gets as far as its shortcut, so 3 is missing.
    EXPECT_EQ(listener.ids, (std::vector<uint32_t>{1, 2}));
}
}  // namespace
