/*
 * Tests the ready-made graphs by drawing them without a grid and looking at single pixels, and by
 * editing them with the mouse. Lines, bars and steps write straight into values that belong to the
 * test or to a generator, and tell of it through events that the fixture collects. Areas and
 * waveforms are only looked at, in each of several settings. After a plain field of a graph has
 * changed, the editor is invalidated so that the next look sees a fresh picture.
 */
#include <cmath>

#include "dsp/shapes/signal_generator.h"
#include "graph_window.h"
#include "gui/controls/zoomer.h"
#include "gui/graphs/areas_graph.h"
#include "gui/graphs/audio_image_graph.h"
#include "gui/graphs/bar_graph.h"
#include "gui/graphs/line_graph.h"

namespace {
struct Graphs : GraphWindow {
    Graphs() { HideGrid(); }
    void Count(const ROnNotifyParams&) { changes++; }
    void Note(const ROnItemParams<int>& change) { items.push_back(change.item); }

    int changes = 0;
    std::vector<int> items;
};

RAudioSampleBuffer Sine(int frames, double cycles, double amplitude) {
    RAudioSampleBuffer sample;
    sample.Resize(1, frames);
    for (int i = 0; i < frames; i++)
        sample.Channel(0)[i] = static_cast<float>(amplitude * std::sin(2 * M_PI * cycles * i / frames));
    return sample;
}
}  // namespace

TEST_F(Graphs, ALineIsGrabbedWithinThreePixelsAndKeepsToItsRange) {
    // The line holds the logarithm. From 20 to 20000 Hz are three decades over 300 steps, so 200
    // Hz lies at 100 and 2000 Hz at 200.
    double frequency = std::log10(200);
    RLineGraphVerticalLogFrequency line;
    line.value = &frequency;
    line.OnChange.Connect(this, &Graphs::Count);
    editor.AddGraph(line);
    Show({301, 201});
    EXPECT_TRUE(IsPainted(InPlot(100, 50)));

    // Four steps beside the line is a miss, two steps is a hit.
    Drag(editor, InPlot(104, 50), InPlot(200, 50));
    EXPECT_EQ(changes, 0);
    Drag(editor, InPlot(102, 50), InPlot(200, 50));
    EXPECT_NEAR(frequency, std::log10(2000), 1e-9);
    EXPECT_GT(changes, 0);
    EXPECT_FALSE(IsPainted(InPlot(220, 50)));  // the label is gone
    Drag(editor, InPlot(200, 50), InPlot(-30, 50));
    EXPECT_EQ(frequency, std::log10(20));

    // A drag whose release never comes.
    Press(editor, InPlot(0, 50));
    // Disabling the editor has to end the drag, otherwise the move below would still take the line
    // along.
    editor.SetEnabled(false);
    editor.SetEnabled(true);
    MoveTo(editor, InPlot(150, 50));
    EXPECT_EQ(frequency, std::log10(20));
}

TEST_F(Graphs, BarsAreDrawnWithTheLeftButtonAndResetWithTheRight) {
    std::array<float, 256> values{};
    int count = 4;
    RBarGraph bars;
    bars.Bind(values, count);
    bars.valueRange = {-1, 1};
    bars.OnItemChange.Connect(this, &Graphs::Note);
    editor.AddGraph(bars);
    Show({400, 200});

    Press(editor, InPlot(10, 149));
    MoveTo(editor, InPlot(150, -12));
    // The stroke is filled in per bar: from -12 at bar 1 to 192 at place 4 the heights rise by 68,
    // giving 56 for bar 2 and 124 for bar 3. In the range these are -0.43 and 0.25. Place 4 lies
    // beyond the last bar and stays untouched.
    MoveTo(editor, InPlot(405, 192));  // in one leap, and beyond the last bar
    Release();
    // The button is up, so this move must not draw.
    MoveTo(editor, InPlot(250, 20));
    EXPECT_EQ(std::vector(values.begin(), values.begin() + 5),
              (std::vector<float>{0.5, -1, -0.43f, 0.25, 0}));
    EXPECT_EQ(items, (std::vector{0, 1, 2, 3}));
    EXPECT_TRUE(IsPainted(InPlot(50, 145)) && IsPainted(InPlot(150, 5)));
    // The bar stands on 0, which is halfway up, and ends at 150. Points just above its end and
    // just below its base are therefore empty.
    EXPECT_FALSE(IsPainted(InPlot(50, 155)) || IsPainted(InPlot(50, 95)));
    Click(editor, InPlot(150, 180), RModifier::RightButton);
    EXPECT_EQ(values[1], 0);
    EXPECT_NE(values[2], 0) << "a new stroke is not joined to the last";
    Press(editor, InPlot(350, 20), RModifier::RightButton);
    MoveTo(editor, InPlot(10, 20));
    Release(RModifier::RightButton);
    // A drag with the right button resets the bars it leaps over as well.
    EXPECT_EQ(std::ranges::count(values, 0), std::ssize(values));

    // In a zoomed view the bar still comes to the mouse.
    editor.GetZoomerY().SetRange(0, 1, 0.5, 0.5, true);
    Pump();
    Click(editor, InPlot(350, 99));
    // The view covers -1 to 0, and the click is in its middle.
    EXPECT_EQ(values[3], -0.5);

    // 201 bars on 400 pixels leave each less than two pixels.
    count = 201;  // too narrow to hit
    items.clear();
    Click(editor, InPlot(350, 99));
    EXPECT_TRUE(items.empty());
}

TEST_F(Graphs, ADrawnStepGetsTheChosenType) {
    const auto generator = std::make_unique<RSignalGenerator>();
    auto& steps = generator->settings.steps;
    RStepSequencerGraph graph;
    graph.Bind(steps.levels, steps.count);
    graph.generator = generator.get();
    graph.OnStepTypeChange.Connect(this, &Graphs::Note);
    editor.AddGraph(graph);
    Show({400, 200});

    Click(editor, InPlot(10, 149));
    graph.stepType = 3;
    Click(editor, InPlot(110, 49));
    EXPECT_EQ(std::pair(steps.levels[0], steps.levels[2]), std::pair(0.75f, 0.25f));
    // The unary plus promotes the stored types to int.
    EXPECT_EQ(std::pair(+steps.types[0], +steps.types[2]), std::pair(0, 3));
    // The first step already had type 0, so it is not reported although its level changed.
    EXPECT_EQ(items, std::vector{2});
}

TEST_F(Graphs, AreasLieInTheirRows) {
    RAreasGraph graph;
    // The first two areas take the left and the right third of the plot, the second with its ends
    // given in reverse. The third would cover the whole width, but its state of 0 keeps it out of
    // the picture and its row out of the fitting.
    graph.areas = {{.text = "", .start = std::log10(20), .end = std::log10(200), .row = 2},
                   {.text = "", .start = std::log10(20000), .end = std::log10(2000), .row = 3},
                   {.text = "", .start = 1, .end = 5, .row = 9, .state = 0}};
    editor.AddGraph(graph);
    Show({301, 201});
    const struct {
        bool fit, reversed, fromTop;
        int lowRow, highRow;  // a height at which each of the two areas lies
    } cases[] = {{true, false, false, 2, 198},
                 {true, true, false, 198, 2},
                 {false, false, false, 50, 70},
                 {false, true, true, 130, 150}};
    for (const auto& c : cases) {
        graph.fitRows = c.fit;
        graph.reversed = c.reversed;
        graph.fromTop = c.fromTop;
        // The fields are set directly, so nothing else asks for a new picture.
        editor.Invalidate();
        EXPECT_TRUE(IsPainted(InPlot(50, c.lowRow)) && IsPainted(InPlot(250, c.highRow))) << c.lowRow;
        EXPECT_FALSE(IsPainted(InPlot(50, c.highRow)) || IsPainted(InPlot(150, c.lowRow))) << c.lowRow;
    }
}

TEST_F(Graphs, AWaveformFollowsItsSampleTheScaleAndTheView) {
    // At 100 frames to a pixel, five whole cycles fall into each column, so the first half is a
    // solid band from 50 to 150.
    RAudioSampleBuffer sample = Sine(40000, 2000, 0.5);
    std::fill(sample.Channel(0) + 20000, sample.Channel(0) + 40000, 0.f);
    // Lies in the silent half at pixel 300 and must neither show nor spoil the picture.
    sample.Channel(0)[30000] = NAN;
    RAudioImageGraph graph;
    graph.SetSamples(&sample);
    editor.AddGraph(graph);
    Show({400, 200});
    EXPECT_TRUE(IsPainted(InPlot(100, 55)) && IsPainted(InPlot(100, 145)));
    EXPECT_FALSE(IsPainted(InPlot(100, 40)) || IsPainted(InPlot(100, 160)) || IsPainted(InPlot(300, 145)));

    graph.scale = RWaveformScale::Square;
    graph.SetSamples(&sample);
    editor.Invalidate();
    // The scale now starts at the bottom and squares the amplitude: 0.5 * 0.5 = 0.25, which is 50
    // of 200 steps.
    EXPECT_TRUE(IsPainted(InPlot(100, 1)) && IsPainted(InPlot(100, 45)));
    EXPECT_FALSE(IsPainted(InPlot(100, 60)) || IsPainted(InPlot(300, 45)));
    editor.GetZoomerX().SetRange(0, 1, 0, 0.5, true);
    Pump();
    // With half of the sample in view, pixel 300 shows frame 15000, which is still in the sine.
    EXPECT_TRUE(IsPainted(InPlot(300, 45)));
}

TEST(Waveform, FewSamplesAreJoinedInBothDirections) {
    RAudioSampleBuffer ramp;
    ramp.Resize(1, 2);
    ramp.Channel(0)[1] = 1;
    for (const bool vertical : {false, true}) {
        RBitmap image(40, 40);
        DrawWaveform(ramp, image,
                     {.last = 9, .values = {-1, 1}, .vertical = vertical, .evenColor = {}, .oddColor = {}});
        const auto alphaAt = [&](int along, int across) {
            return vertical ? image.At(across, 40 - along).alpha : image.At(along, across).alpha;
        };
        EXPECT_GT(alphaAt(20, 10), 128) << vertical;
        EXPECT_EQ(alphaAt(20, 20), 0) << vertical;
    }
    // The sign does not matter: 0.001 is -60 dB, 30 of 90 above the floor, or 60 of 120. At -100
    // dB the shorter scale has reached 0.
    EXPECT_NEAR(RSpectrumScale::Decibel90(-0.001), 1.0 / 3, 1e-12);
    EXPECT_NEAR(RSpectrumScale::Decibel120(0.001), 0.5, 1e-12);
    EXPECT_EQ(RSpectrumScale::Decibel90(1e-5), 0);
}
