/*
 * Shows the progress of work that runs on the same stack as the window, so the work itself has to
 * give the editor time. SetPosition and SetInfo first throw if the work is cancelled, then update
 * the window, and finally call LetOthersRun, which hands control to the host at intervals. A
 * confirmed Cancel merely sets a flag, as does closing the window; the next check turns it into an
 * exception within the work.
 */
#include "gui/dialogs/progress_window.h"

#include "core/date_time.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "gui/controls/button.h"
#include "gui/controls/panel.h"
#include "gui/controls/panel_gradient.h"
#include "gui/controls/progress_bar.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/window/window_system.h"

namespace {
constexpr int kMargin = 8, kStatisticsWidth = 250, kInfoHeight = 40;
constexpr RPoint kInfoBorder{10, 10}, kBarBorder{3, 3};
constexpr uint64_t kMillisecondsBetweenPauses = 100;
constexpr int kSecond = 1000;
constexpr double kLeastFractionToEstimate = 1e-8;

[[noreturn]] void ThrowCancelled() {
    throw RException(RTranslate("Processing has been cancelled."));
}

RContentDataPtr Lines(const RString& text) {
    return RContent::CreateText(text, RTextFlags::Middle);
}
}  // namespace

RProgressWindow::RProgressWindow(RControl* owner, const RContentDataPtr& info,
                                 const RProgressOptions& options)
    : RWindow(owner, {}, options.title.IsEmpty() ? RTranslate("Wait please...") : options.title),
      startTime(GetWindowSystem().Milliseconds()),
      lastPause(startTime) {
    // Escape must not close the window, since OnClosed counts as cancelling and would skip the
    // question that OnCancel asks. Without a caption there is no title to drag, so the window
    // moves by its body.
    flags.autoSaveState = flags.closeOnEscape = flags.movedByTitleOnly = false;
    SetCaptionType(RCaptionType::None);

    auto& header = AddLayout<RLayoutTop>().Add<RPanelGradient>("gradient", GetCaption());
    header.bottom = header.top;  // flat, like a caption bar
    header.EditContent().SetExtent({kMargin, kMargin});
    header.SetFont(RStdFont::Large3);
    AddLayout<RLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);

    auto& cancel = AddLayout<RLayoutBottom>().Add<RButton>(
        "cancel", RContentDataPtr::CreateWithText(RTranslate("Cancel"), RStdIcon::Cancel));
    cancel.OnClick.Connect(this, &RProgressWindow::OnCancel);
    cancel.SetVisible(options.showCancel);
    AddStatistics();

    RLayout& column = AddLayout<RLayoutVertical>();
    for (Level& level : levels) {
        level.info = &column.Add<RStatic>("info", &level == &levels[0] ? info : "", true);
        level.info->layoutBorder = kInfoBorder;
        level.info->minimalClientSize.y = kInfoHeight;
        level.bar = &column.Add<RProgressBar>("progress", options.minimum, options.maximum);
        level.bar->layoutRatio.y = 0;
        level.bar->layoutBorder = kBarBorder;
    }
    levels[0].position = options.start;
    // Comes after the start position is set and the bars and statistics exist, because it uses
    // them all through UpdateBars.
    SetBarCount(options.levels);
    SetTimer(kSecond);
}

void RProgressWindow::AddStatistics() {
    auto& container = AddLayout<RLayoutBottom>().Add<RContainer>("StatisticsContainer");
    container.AddLayout<RLayoutLeft>().Add<RStatic>("image", RContent::CreateStdIcon(RStdBitmap::Notice));
    RLayout& row = container.AddLayout<RLayoutHorizontal>();
    statistics = &row.Add<RStatic>("Statistics");
    statistics->minimalClientSize.x = kStatisticsWidth;
    customLine = &row.Add<RStatic>("CustomStatistics");
}

void RProgressWindow::ShowNow() {
    ShowModeless();
    UpdateWindow();
}

void RProgressWindow::SetBarCount(int count) {
    // A count of 0 becomes 1, and 9 becomes 4. Levels beyond the count are hidden, not removed.
    levelCount = std::clamp(count, 1, kMostLevels);
    WithoutLayout([&] {
        for (int i = 0; i < kMostLevels; i++) {
            levels[i].info->SetVisible(i < levelCount);
            levels[i].bar->SetVisible(i < levelCount);
        }
    });
    UpdateBars();
    ResetMinimalSize();
}

void RProgressWindow::SetPosition(double wanted, int index) {
    ThrowProcessingCancelled();
    Level& level = levels.at(index);
    const double minimum = level.bar->minimum;
    // On a range of 0 to 10, 12 becomes 10 and -3 becomes 0. With this order of arguments a value
    // that is not a number ends at the minimum.
    const double limited = std::max(minimum, std::min(wanted, level.bar->maximum));
    if (limited == minimum) startTime = GetWindowSystem().Milliseconds();
    // Deeper levels restart only when the position really changes; reporting the same one again
    // leaves them alone.
    if (std::exchange(level.position, limited) != limited) {
        for (int i = index + 1; i < levelCount; i++) levels[i].position = minimum;
        UpdateBars();
    }
    LetOthersRun();
}

void RProgressWindow::SetInfo(const RContentDataPtr& info, int index) {
    ThrowProcessingCancelled();
    ShowText(*levels.at(index).info, info);
    UpdateStatistics();
    UpdateWindow();
    LetOthersRun();
}

/// A bar moves on by the fraction that the level below it has done.
void RProgressWindow::UpdateBars() {
    // Runs from the deepest level up, since each bar needs the fraction below it. A step of 1
    // stands for the whole range below: with ranges of 0 to 10, level 0 at 3 and level 1 at 5, the
    // carry is 0.5 and the upper bar gets 3.5.
    double carry = 0;
    for (int i = levelCount - 1; i >= 0; i--) {
        levels[i].bar->SetValue(levels[i].position + carry);
        carry = levels[i].bar->GetNormalizedPosition();
    }
    if (!IsWindowVisible()) UpdateStatistics();  // later it is enough to do so before painting
}

void RProgressWindow::UpdateStatistics() {
    const double fraction = std::min(levels[0].bar->GetNormalizedPosition(), 1.0);
    const auto elapsed = static_cast<int64_t>(GetWindowSystem().Milliseconds() - startTime) / kSecond;
    RString estimated, remaining;
    if (fraction > kLeastFractionToEstimate) {
        // After 30 seconds a fraction of 0.25 gives a total of 120, of which 90 remain. With
        // hardly any progress both texts stay empty, which also avoids dividing by zero.
        const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / fraction);
        estimated = FormatDuration(total);
        remaining = FormatDuration(total - elapsed);
    }
    ShowText(*statistics, Lines(RStringFormat(RTranslate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"))
                                << FormatDuration(elapsed) << estimated << remaining));
    if (!customStatistics.IsEmpty()) ShowText(*customLine, Lines(customStatistics));
}

void RProgressWindow::ShowText(RStatic& line, const RContentDataPtr& text) {
    line.SetContent(text);
    const RPoint room = line.GetFrameRect().Size();
    // True when the text is wider or higher than its line: 300 by 20 in a room of 250 by 40 gives
    // 300 by 40. A text that fits asks for no new size.
    if (Max(line.GetContentSize(), room) != room) ResetMinimalSize();
}

void RProgressWindow::LetOthersRun() {
    RWindowSystem& system = GetWindowSystem();
    if (system.Milliseconds() - lastPause < kMillisecondsBetweenPauses) return;
    UpdateStatistics();
    const RWeakPtr<RControl> self = this;
    system.LetHostRun();
    // The window may have been deleted during the pause, so no member may be touched before this
    // test.
    if (!self) ThrowCancelled();
    // Read again after the pause, so that time spent in the host does not count towards the next
    // interval.
    lastPause = system.Milliseconds();
    ThrowProcessingCancelled();
}

bool RProgressWindow::IsCancelled() const {
    return cancelled || GetWindowSystem().IsClosing();
}

void RProgressWindow::ThrowProcessingCancelled() const {
    if (IsCancelled()) ThrowCancelled();
}

void RProgressWindow::OnCancel(const ROnClickParams&) {
    const RWeakPtr<RControl> self = this;
    // The question is a wait too, so self is tested after it and before the member is written.
    if (RMessageDialog::AskQuestion(RTranslate("Are you sure you want to cancel the operation?"), this) &&
        self)
        cancelled = true;
}

// Work that nobody sees could not be stopped, and its owner may be gone.
void RProgressWindow::OnClosed() {
    cancelled = true;
    RWindow::OnClosed();
}
