/*
 * Opens a modal window in which a handle dragged over a square blends the first four snapshots. A
 * mouse event moves the handle, its place becomes two fractions from 0 to 1, and these go straight
 * to the morph object, so the plugin's settings already change during the drag. For that reason
 * the settings are backed up before the window opens. Once it has closed, the backup is restored,
 * handed over with a move to another snapshot, or dropped.
 */
#include "editor/shell/abcd_editor.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "editor/editor.h"
#include "effect/settings/snapshot_morph.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/raster/drawer.h"
#include "gui/style/style.h"
#include "gui/window/system_event.h"

namespace {

constexpr int kCorners = RSnapshotMorph::kCorners;
constexpr int kSide = 300, kHandleRadius = 8, kCornerSide = 16;
constexpr int kCentreRadius = 3, kDotRadius = 2;
constexpr uint8_t kLineOpacity = 80, kHandleOpacity = 60, kBackingOpacity = 170;
constexpr RColor kBlack{0, 0, 0, 255};

constexpr const char* kReplaceQuestion =
    "Preset {0} is currently selected, which means that the changes you have made using ABCD morphing will "
    "replace it. ABCD morphing uses presets A,B,C and D, so next time you use it you would be morphing "
    "different presets, because you are going to change one of them.<p><p><b>Would you like to select preset "
    "E, so that the ABCD settings will be preseved?";

// Index 0 gives A and 3 gives D.
RString LetterOf(int snapshot) {
    RString letter;
    return letter += static_cast<char16_t>(u'A' + snapshot);
}

/// The square with its handle.
class RMorphField final : public RControl {
public:
    RMorphField(RControl* parent, const RString& name, RSundrelAudioEffectPlugin& plugin)
        : RControl(parent, name, RControlType::NoBackground), morph(plugin) {
        minimalClientSize = {kSide, kSide};
        // Snapshot 2 gives x = 0 and y = 1, the lower left corner, where DrawSquare writes C. From
        // the fifth snapshot on there is no such corner and the handle stays in the middle.
        // ApplyMorph isn't called here.
        if (const int snapshot = plugin.GetCurrentSnapshot(); snapshot < kCorners) {
            x = snapshot % 2;
            y = snapshot / 2;
        }
    }

    bool HasMorphed() const { return hasMorphed; }

    uint8_t GetResizableDirections() const override { return kStretchBoth; }

    bool OnSystemEvent(const RSystemEvent& event) override {
        const RPoint point = ToOwn(event.Position());
        if (event.kind == RSystemEvent::LeftButtonDown && GetFrameRect().Contains(point)) {
            // A press beside the handle first brings the handle to the pointer. A press on it
            // moves nothing, and the offset taken next keeps the handle from jumping by a few
            // pixels when the drag begins.
            if (!IsOnHandle(point)) MoveHandle(point);
            grabOffset = point - GetHandle();
        } else if (event.kind == RSystemEvent::LeftButtonUp) {
            grabOffset.reset();
        } else if (event.kind == RSystemEvent::MouseMove && grabOffset) {
            // The pointer may leave the square during a drag, as MoveHandle clamps the result.
            MoveHandle(point - *grabOffset);
        } else {
            return RControl::OnSystemEvent(event);
        }
        // A release without a drag also ends here and counts as handled.
        return true;
    }

    // Without this a drag whose button release never arrives would go on with the next mouse move.
    void OnCaptureLost() override {
        grabOffset.reset();
        RControl::OnCaptureLost();
    }

    RStdCursor GetCursorAt(RPoint point, const RCursor*& custom) const override {
        if (grabOffset) return RStdCursor::Hollow;
        return IsOnHandle(point) ? RStdCursor::Move : RControl::GetCursorAt(point, custom);
    }

    void DrawContent(RDrawer& drawer) override {
        DrawSquare(drawer);
        const RColor color = drawer.GetColor(RStdColor::Shape);
        // It starts on a corner, whose label is as pale as itself.
        drawer.FillCircle(GetHandle(), GetHandleRadius(), kBlack.Faded(kBackingOpacity));
        drawer.FillCircle(GetHandle(), GetHandleRadius(), color.Faded(kHandleOpacity));
        drawer.Circle(GetHandle(), GetHandleRadius(), color);
        drawer.FillCircle(GetHandle(), GetStyle().ScaleY(kDotRadius), color);
    }

private:
    int GetHandleRadius() const { return GetStyle().ScaleY(kHandleRadius); }
    /// Where the handle's centre is at A, and how far it can go.
    RPoint GetOrigin() const {
        return {GetFrameRect().left + GetHandleRadius(), GetFrameRect().top + GetHandleRadius()};
    }
    RPoint GetWay() const {
        const int margins = 2 * GetHandleRadius() - 1;
        // At least 1 in both directions, because MoveHandle divides by it even when the square is
        // smaller than the handle.
        return Max(GetFrameRect().Size() - RPoint{margins, margins}, {1, 1});
    }
    RPoint GetHandle() const {
        // The cast cuts off the fraction: x = 0.5 on a way of 285 pixels gives 142.
        return GetOrigin() + RPoint{static_cast<int>(GetWay().x * x), static_cast<int>(GetWay().y * y)};
    }
    bool IsOnHandle(RPoint point) const {
        const RPoint distance = point - GetHandle();
        // The larger of the two distances counts, so the handle is grabbed within the square
        // around its circle, corners included.
        return std::max(std::abs(distance.x), std::abs(distance.y)) <= GetHandleRadius();
    }

    void MoveHandle(RPoint centre) {
        const RPoint gone = centre - GetOrigin();
        x = std::clamp(static_cast<double>(gone.x) / GetWay().x, 0.0, 1.0);
        y = std::clamp(static_cast<double>(gone.y) / GetWay().y, 0.0, 1.0);
        Invalidate();
        // ApplyMorph runs on each call, whatever the flag holds, and an earlier true survives a
        // later false. Otherwise Cancel could skip the restore it needs.
        hasMorphed |= morph.ApplyMorph(x, y);
    }

    void DrawSquare(RDrawer& drawer) const {
        const RRect& square = GetFrameRect();
        const RColor color = drawer.GetColor(RStdColor::Blue), faint = color.Faded(kLineOpacity);
        const int left = square.left, top = square.top, right = square.right - 1, bottom = square.bottom - 1;
        const RPoint centre{(left + right) / 2, (top + bottom) / 2};
        const RPoint lines[][2] = {{{left, top}, {right, bottom}},
                                   {{right, top}, {left, bottom}},
                                   {{centre.x, top}, {centre.x, bottom}},
                                   {{left, centre.y}, {right, centre.y}}};
        for (const auto& line : lines) drawer.PolyLine(line, faint);
        drawer.Circle(centre, kCentreRadius, faint);

        const RPoint label = GetStyle().Scale(RPoint{kCornerSide, kCornerSide});
        for (int i = 0; i < kCorners; i++) {
            // The remainder picks the column and the quotient the row: 1 is B at the upper right,
            // 2 is C at the lower left. The constructor places the handle by the same rule, so
            // both must change together.
            const RRect corner = RRect::FromSize(
                {i % 2 ? square.right - label.x : left, i / 2 ? square.bottom - label.y : top}, label);
            drawer.FillRectangle(corner, color);
            drawer.AlignedTextOut(drawer.GetFont(), corner, LetterOf(i), kCenteredCaptionText, kBlack);
        }
    }

    RSnapshotMorph morph;
    // Fractions of the way and not pixels, so the handle keeps its relative place when the window
    // is stretched.
    double x = 0.5, y = 0.5;
    std::optional<RPoint> grabOffset;  // from the handle's centre to the pointer, during a drag
    bool hasMorphed = false;
};

class RABCDEditor final : public RWindow {
public:
    explicit RABCDEditor(REditor& editor)
        : RWindow(&editor, "ABCDEditor", RTranslate("ABCD morphing")),
          field(AddClient<RMorphField>("Square", editor.plugin)) {
        AddOkCancel();
    }

    const RMorphField& field;
};

}  // namespace

void EditABCDMorphing(REditor& editor) {
    RSundrelAudioEffectPlugin& plugin = editor.plugin;
    const int snapshot = plugin.GetCurrentSnapshot(), loadedStates = plugin.loadedStates;
    // Must come before the window, whose handle writes into the plugin at once.
    RXmlItem before = plugin.BackUpSettings();
    RABCDEditor window(editor);
    const bool confirmed = window.ShowModal() == kModalOk;

    // After a program change the settings from before belong to another snapshot, after a load to another
    // song.
    const auto isStillCurrent = [&] {
        return plugin.GetCurrentSnapshot() == snapshot && plugin.loadedStates == loadedStates;
    };
    // Neither the backup nor the question fits any more, so whatever is loaded now stays as it is.
    if (!isStillCurrent()) return;
    if (!confirmed) {
        // After Cancel without a morph there is nothing to take back.
        if (window.field.HasMorphed()) plugin.RestoreSettings(std::move(before));
    } else if (snapshot < kCorners) {
        // Asked just when the current snapshot is one of the corners, since OK would then change a
        // source of the next morph. Yes moves to index 4, which is E, and passes the backup along.
        // With No the blend stays in the current snapshot.
        const RString question = RStringFormat(RTranslate(kReplaceQuestion)) << LetterOf(snapshot);
        // The question waits as well, so a program change or a load may have come in the meantime.
        // Hence the second check.
        if (RMessageDialog::AskQuestion(RContentDataPtr::CreateWithSTML(question), &editor) &&
            isStillCurrent())
            plugin.MoveToSnapshot(kCorners, std::move(before));
    }
    editor.ShowSettingsSoon();
}
