/*
 * Lets a test address controls by name and use them at points counted from their own corner. Each
 * action finds the native window of the control, shifts the point by the control's place in that
 * window, and passes both to the action of the same name in WindowFixture. A control must
 * therefore be in a native window before it is clicked or pictured.
 */
#pragma once
#include "gui/controls/control_window.h"
#include "gui/controls/window.h"
#include "window_fixture.h"

/// A person who finds controls by their keys, and uses them.
class ControlFixture : public WindowFixture {
public:
    using WindowFixture::Click;
    using WindowFixture::DoubleClick;
    using WindowFixture::Drag;
    using WindowFixture::MoveTo;
    using WindowFixture::Picture;
    using WindowFixture::Press;
    using WindowFixture::SavePicture;
    using WindowFixture::Wheel;

    /// The window in front of all others.
    RControl& Top() { return *RControlWindow::ControlOf(&TopWindow().GetClient()); }

    /// The first control of a name, at any depth; "Filter/Gain" is a "Gain" somewhere in a "Filter".
    static RControl* FindOrNull(const RControl& within, const RString& path) {
        const int slash = path.Find(u'/');
        for (RControl& child : within.GetChildren()) {
            // The whole path is compared first, so a control whose own name contains a slash can
            // be found too.
            if (child.GetName() == path) return &child;
            const bool onTheWay = slash > 0 && child.GetName() == path.Mid(0, slash);
            // The search goes depth first. For "Filter/Gain", a child "Filter" is searched for
            // "Gain" alone, at any depth, and other children for the full path. The first match
            // ends the search.
            if (RControl* found = FindOrNull(child, onTheWay ? path.Mid(slash + 1) : path)) return found;
        }
        return nullptr;
    }
    /// Ends the test when there is none of this kind.
    template <class T = RControl>
    static T& Find(const RControl& within, const RString& path) {
        // The cast turns a null pointer into null, so one check covers a missing control and one
        // of another type. A first match of the wrong type is not passed over for a later one.
        T* found = dynamic_cast<T*>(FindOrNull(within, path));
        if (!found) throw std::runtime_error("no such control: " + path.ToUTF8());
        return *found;
    }
    template <class T = RControl>
    T& Find(const RString& path) {
        return Find<T>(Top(), path);
    }

    // Points are the control's own.
    static RPoint Middle(const RControl& control) {
        return {control.GetWidth() / 2, control.GetHeight() / 2};
    }
    // The using declarations above keep the base class's overloads visible; without them, this
    // name would hide the one it calls.
    void MoveTo(RControl& control, RPoint point) { MoveTo(WindowOf(control), InWindow(control, point)); }
    void Press(RControl& control, RPoint point, uint8_t button = RModifier::LeftButton) {
        Press(WindowOf(control), InWindow(control, point), button);
    }
    void Click(RControl& control, RPoint point, uint8_t button = RModifier::LeftButton) {
        Click(WindowOf(control), InWindow(control, point), button);
    }
    void Click(RControl& control) { Click(control, Middle(control)); }
    /// In the window in front.
    void Click(const RString& path) { Click(Find(path)); }
    void RightClick(RControl& control) { Click(control, Middle(control), RModifier::RightButton); }
    void DoubleClick(RControl& control, RPoint point) {
        DoubleClick(WindowOf(control), InWindow(control, point));
    }
    void Drag(RControl& control, RPoint from, RPoint to, uint8_t button = RModifier::LeftButton) {
        Drag(WindowOf(control), InWindow(control, from), InWindow(control, to), button);
    }
    void Wheel(RControl& control, int notches) {
        Wheel(WindowOf(control), InWindow(control, Middle(control)), notches);
    }

    /// Of the control's whole window.
    RBitmap Picture(RControl& control) { return Picture(WindowOf(control)); }
    void SavePicture(RControl& control, const std::string& path) { SavePicture(WindowOf(control), path); }
    // Takes a picture of the whole window for one pixel. To compare many pixels, call Picture once
    // and read from that.
    RColor PixelAt(RControl& control, RPoint point) {
        const RPoint place = InWindow(control, point);
        return Picture(control).At(place.x, place.y);
    }

private:
    static RNativeWindow& WindowOf(RControl& control) { return *control.GetNativeWindow(); }
    static RPoint InWindow(const RControl& control, RPoint point) {
        // With its origin at (10, 20) in the window, a control's point (5, 5) becomes (15, 25).
        return control.GetWindowOrigin() + point;
    }
};
