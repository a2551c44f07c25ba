#pragma once
#include <array>

#include "gui/controls/content_data.h"
#include "gui/controls/window.h"

class RProgressBar;
class RStatic;

struct RProgressOptions {
    double minimum = 0, maximum = 1, start = 0;  ///< the range is that of every level
    bool showCancel = true;
    int levels = 1;
    RString title = {};
};

/// Shows how long work on the editor's stack gets on, in up to four nested levels.
///
///     RProgressWindow progress(this, "Reading presets", {.maximum = count});
///     progress.ShowNow();
///     for (...) progress.AddPosition(1);
///
/// A report lets the editor and the host run now and then, so it is a wait: hold no lock across it. It throws
/// "Processing has been cancelled." when the user has cancelled, or the owner or the editor has gone.
class RProgressWindow : public RWindow {
public:
    static constexpr int kMostLevels = 4;

    RProgressWindow(RControl* owner, const RContentDataPtr& info, const RProgressOptions& options = {});

    void ShowNow();
    void SetBarCount(int count);

    // The reports. A new position takes the deeper levels back to their start; the minimum restarts the
    // clock.
    void SetPosition(double position, int level = 0);
    void AddPosition(double distance, int level = 0) {
        SetPosition(levels.at(level).position + distance, level);
    }
    void SetInfo(const RContentDataPtr& info, int level = 0);

    bool IsCancelled() const;
    void ThrowProcessingCancelled() const;

    uint8_t GetResizableDirections() const override { return 0; }
    void OnTimer() override { UpdateStatistics(); }
    void OnClosed() override;

    RString customStatistics;  ///< shown beside the times

private:
    struct Level {
        RStatic* info = nullptr;
        RProgressBar* bar = nullptr;
        double position = 0;
    };

    void AddStatistics();
    void UpdateBars();
    void UpdateStatistics();
    void ShowText(RStatic& line, const RContentDataPtr& text);
    void LetOthersRun();
    void OnCancel(const ROnClickParams&);

    std::array<Level, kMostLevels> levels;
    int levelCount = 1;
    RStatic *statistics, *customLine;
    uint64_t startTime, lastPause;
    bool cancelled = false;
};
