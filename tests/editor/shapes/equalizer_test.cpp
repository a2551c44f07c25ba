/*
 * Works the follower's equalizer through its graph and the windows of its bands. Each test
 * compares up to three results of an action: the response calculated from the filter sections, the
 * values sent to the host and the colours of single pixels. Positions are given as frequency and
 * gain and turned into pixels by the graph itself. Open() or Show() must come first, since they
 * set the graph that the helpers use.
 */
#include "../editor_fixture.h"
#include "editor/shapes/equalizer_editor.h"
#include "gui/controls/button.h"
#include "gui/graphs/equalizer_pictures.h"
#include "gui/layout/side_layout.h"
#include "product/effect.h"

namespace {

using RAudioFilters::FilterType;

class EqualizerWindows : public EditorFixture {
protected:
    void Open() {
        Click(CaptionButton(PanelOf(Parameters::FollowerPanel), "Equalizer"));
        graph = &Find<REqualizerEditor>("EqEditor");
    }
    void OpenEnabled() {
        Open();
        Click(CaptionButton(Top(), "Enabled"));
    }
    // The horizontal axis is the base-10 logarithm of the frequency, so 1000 Hz lies at 3. The
    // gain is in dB.
    RPoint At(double hertz, double gain) const {
        return graph->bandGraph.ToHitPixel({std::log10(hertz), gain});
    }
    // A band already stores the logarithm of its frequency, which is undone here because At()
    // takes hertz.
    RPoint PointOf(int band) const {
        return At(std::pow(10, equalizer.bands[band].x), equalizer.bands[band].y);
    }
    // Calculates the gain in dB from the current filters, so no audio has to be played.
    double Heard(double hertz) { return equalizer.GetSections().GainAt(hertz); }
    /// By the role's place among the seven of a band.
    std::vector<double> Sent(int band, int role) const {
        // The bands follow each other in the host's list; the gain of band 3, role 2, is at
        // firstIndex + 7 * 3 + 2 = firstIndex + 23.
        return host.ValuesOf(Editor().GetEffect().GetEqualizerAutomation().firstIndex + 7 * band + role);
    }
    void OpenBand(int band) { Click(*graph, PointOf(band), RModifier::RightButton); }
    RButton& TypeButton(const char* row, int column) {
        return dynamic_cast<RButton&>(*Find(RString("bandtype/") + row).GetChildren()[column]);
    }
    void Set(const char* key, double position) {
        Run([&] { Find<RControlValue>(key).SetNormalizedValue(position); });
        Pump();
    }
    std::string Shown(const char* key) { return Find<RControlValue>(key).GetContent().GetText().ToUTF8(); }

    /// In a bare window, as an owner with other wishes has it.
    RWindow& Show(const REqualizerEditor::Options& options) {
        Run([&] {
            graph = &window.Create(&Editor(), "Holder", "Holder", RPoint{600, 400})
                         .AddClient<REqualizerEditor>(equalizer, options);
            window->Show();
        });
        return *window.Get();
    }

    ROwnedWindow<RWindow> window;
    // The signal belongs to the effect and not to the editor, so the response can still be read
    // after CloseEditor().
    RControlSignal& signal = Editor().GetEffect().GetControlSignal();
    REqualizerProcessor& equalizer = signal.equalizer;
    // Counted from 0 here, while the host and the captions call it band 4.
    RBandPoint& peak = equalizer.bands[3];
    // Points into the window opened last and is of no use once that has closed.
    REqualizerEditor* graph = nullptr;
};

TEST_F(EqualizerWindows, ADraggedBandIsHeardDrawnAndSentAsOneGesture) {
    Open();
    Drag(*graph, PointOf(3), At(2000, 12));
    EXPECT_EQ(peak.y, 0) << "the equalizer is off";
    Click(CaptionButton(Top(), "Enabled"));
    EXPECT_TRUE(signal.equalizerOn);

    // At 2100 Hz, beside the dragged point, 7 dB comes to lie under the new curve of 12 dB and 16
    // dB stays above it.
    const RColor below = PixelAt(*graph, At(2100, 7)), above = PixelAt(*graph, At(2100, 16));
    Drag(*graph, PointOf(3), At(2000, 12));
    EXPECT_NEAR(Heard(2000), 12, 0.3);
    EXPECT_NEAR(Heard(20), 0, 0.1);
    EXPECT_NE(PixelAt(*graph, At(2100, 7)), below);
    EXPECT_EQ(PixelAt(*graph, At(2100, 16)), above);
    // The gain runs from -24 to +24 dB, so 12 dB is sent as 36 / 48 = 0.75.
    EXPECT_NEAR(Sent(3, 2).back(), 0.75, 0.01);
    EXPECT_EQ(host.Count(RecordingHost::Call::Begin), 2) << "frequency and gain, and nothing else";
    EXPECT_EQ(host.Count(RecordingHost::Call::End), 2);

    Automate("Follower Eq - Equalizer band 4 - Gain 4", 0.5);
    EXPECT_EQ(PixelAt(*graph, At(2100, 7)), below);
}

TEST_F(EqualizerWindows, KeysHoldAnAxisOrSlowTheDrag) {
    OpenEnabled();
    const auto dragWith = [&](uint8_t keys) {
        const RBandPoint before = peak;
        Press(*graph, PointOf(3));
        // Pressed after the mouse button, so the key acts on a drag that has already started.
        Hold(keys);
        MoveBy({100, -20});
        Release();
        Hold(0);
        return RPointF{peak.x - before.x, peak.y - before.y};
    };
    const RPointF fine = dragWith(RModifier::Ctrl);
    // The same movement gives more than 0.3 sideways and more than 2 upwards when an axis is held
    // instead, so Ctrl slows both.
    EXPECT_NEAR(fine.x, 0.15, 1e-9);
    EXPECT_NEAR(fine.y, 0.48, 1e-9);
    const RPointF shift = dragWith(RModifier::Shift), alt = dragWith(RModifier::Alt);
    EXPECT_TRUE(shift.x == 0 && shift.y > 2);
    EXPECT_TRUE(alt.x > 0.3 && alt.y == 0);
    // Aims far outside the graph; the band must stop at the lowest frequency and the highest gain.
    Drag(*graph, PointOf(3), {-500, -500});
    EXPECT_TRUE(peak.x == kMinLogFrequency && peak.y == kMaxBandGain);
}

TEST_F(EqualizerWindows, HandlesAndTheWheelSetWidthAndDynamicGain) {
    OpenEnabled();
    const double standard = peak.q;
    // The handles lie 30 pixels beside and above the point: the left one sets the width, the upper
    // one the dynamic gain.
    const RPoint left = PointOf(3) - RPoint{30, 0}, above = PointOf(3) - RPoint{0, 30};
    Press(*graph, left);
    MoveBy({20, 0});
    Release();
    // Pulling the handle 20 pixels towards the point takes 0.1 off q, and the two steps of the
    // wheel then give 0.05 back.
    EXPECT_NEAR(peak.q, standard - 0.1, 1e-9);
    Wheel(*graph->GetNativeWindow(), graph->GetWindowOrigin() + PointOf(3), 2);
    EXPECT_NEAR(Sent(3, 3).back(), standard - 0.05, 1e-9);
    // On the handle a right click restores the default and opens no band window, as it would on
    // the point.
    Click(*graph, left, RModifier::RightButton);
    EXPECT_EQ(peak.q, standard);
    EXPECT_EQ(CountShownWindows(), 2);

    // The same drag is made twice: with the handle hidden nothing may happen, with it shown 50
    // pixels make 12 dB.
    for (const bool shown : {false, true}) {
        graph->bandGraph.dynamicGain.shown = shown;
        Press(*graph, above);
        MoveBy({0, -50});
        Release();
        EXPECT_NEAR(peak.dynamicGain, shown ? 12 : 0, 1e-9);
    }
}

TEST_F(EqualizerWindows, ADoubleClickSwitchesABandOrMakesAPeakOfTheNearestFreeOne) {
    OpenEnabled();
    DoubleClick(*graph, PointOf(3));
    EXPECT_EQ(Sent(3, 0), std::vector{0.0});
    // Nothing lies at this place, so the free band nearest to 40 Hz moves there and becomes a
    // peak, whatever type it had.
    DoubleClick(*graph, At(40, -12));
    EXPECT_EQ(equalizer.bands[0].type, FilterType::Peak);
    EXPECT_NEAR(Heard(40), -12, 0.3);
    EXPECT_EQ(equalizer.bandUnderEdit, -1);
}

TEST_F(EqualizerWindows, ListeningEndsWithTheButtonAPresetOrTheWindow) {
    OpenEnabled();
    // A plain press beside the bands changes nothing. With Shift the surroundings of 200 Hz are
    // heard alone, until the button is released.
    Press(*graph, At(200, 12));
    EXPECT_NEAR(Heard(10000), 0, 1e-6);
    Release();
    Hold(RModifier::Shift);
    Press(*graph, At(200, 12));
    EXPECT_NEAR(Heard(200), 0, 0.1);
    EXPECT_LT(Heard(10000), -20);
    Release();
    Hold(0);
    EXPECT_NEAR(Heard(10000), 0, 1e-6);

    // Set before the state is saved, so that loading it below keeps bands audible alone while they
    // are dragged.
    equalizer.autoListen = true;
    const RXmlItem state = SaveState();
    const auto holdBand = [&] {
        Press(*graph, PointOf(3));
        MoveBy({5, -5});
        EXPECT_LT(Heard(20), -20) << "the band is heard alone";
    };
    holdBand();
    // Loading in the middle of a drag must end it: the next movement may not change the band,
    // though the button is still down.
    LoadState(state);
    MoveBy({5, -5});
    EXPECT_EQ(peak.y, 0);
    EXPECT_NEAR(Heard(20), 0, 1e-6);
    Release();

    holdBand();
    // Closes the editor with the button still held. The band has been moved a little, hence the
    // wider tolerance.
    CloseEditor();
    EXPECT_NEAR(Heard(20), 0, 0.01);
}

TEST_F(EqualizerWindows, ReopeningTakesNothingFromTheWindowsLastTime) {
    const RXmlItem flat = SaveState();
    OpenEnabled();
    Drag(*graph, PointOf(3), At(2000, 12));
    OpenBand(3);
    CloseEditor();
    OpenEditor();
    // Loaded while the equalizer's window is closed, so the window must show these values on
    // opening and not bring back its last 12 dB.
    LoadState(flat);
    OpenEnabled();
    OpenBand(3);
    EXPECT_EQ(Shown("Gain"), "0.00 dB");
    EXPECT_EQ(peak.y, 0);
}

TEST_F(EqualizerWindows, StoredAreasAreDrawn) {
    Open();
    const RColor inside = PixelAt(*graph, At(150, 15)), outside = PixelAt(*graph, At(5500, 15));
    RXmlItem settings;
    RXmlItem& areas = settings.GetOrAddSubItem("Areas");
    areas.SetAttribute("MaximizeRows", 1);
    RXmlItem& area = areas.AddSubItem("Item");
    area.SetAttribute("Color", "FF0000FF");
    // The edge is given on the logarithmic axis: 3 is 1000 Hz, so 150 Hz lies within the area and
    // 5500 Hz outside.
    area.AddSubItem("Max").SetAttribute("value", 3);
    equalizer.ReadWriteXML(RXmlContext::Load(settings));
    // Sends the areas through saving and loading, so both are covered as well as the drawing.
    LoadState(SaveState());
    EXPECT_GT(PixelAt(*graph, At(150, 15)).red, inside.red + 50);
    EXPECT_EQ(PixelAt(*graph, At(5500, 15)), outside);
}

TEST_F(EqualizerWindows, TheTypeOfABandDecidesWhatCanBeSet) {
    OpenEnabled();
    OpenBand(0);
    OpenBand(3);
    // The editor, the equalizer and one band window, which the second click turned from band 0 to
    // band 3.
    EXPECT_EQ(CountShownWindows(), 3);
    EXPECT_EQ(Top().GetCaption(), "Band 4 settings");
    const struct {
        const char* row;
        int column;
        FilterType type;
        bool gain, order, q;
    } cases[] = {{"7", 0, FilterType::BandPass, false, false, true},
                 {"1", 1, FilterType::HighShelf, true, false, true},
                 {"5", 0, FilterType::LowPass6, false, true, false}};
    for (const auto& c : cases) {
        Click(TypeButton(c.row, c.column));
        // The number of the type is sent as a fraction of 8: type n goes out as n / 8.
        EXPECT_EQ(Sent(3, 4).back(), int(c.type) / 8.0);
        EXPECT_EQ(std::tuple(Find("Gain").IsEnabled(), Find("Order").IsEnabled(), Find("Q").IsEnabled()),
                  std::tuple(c.gain, c.order, c.q));
    }
    const double once = Heard(8000);
    // The second of ten steps. It runs the filter twice in a row, which doubles its gain in dB at
    // every frequency.
    Set("Order", 1.0 / 9);
    EXPECT_EQ(Shown("Order"), "24 dB/oct");
    EXPECT_NEAR(Heard(8000), 2 * once, 1e-6);

    Automate("Follower Eq - Equalizer band 4 - Type 4", 0);
    EXPECT_TRUE(TypeButton("0", 0).IsSwitched());
    EXPECT_FALSE(TypeButton("5", 0).IsSwitched());
    // A double click chooses the type and also closes the band's window.
    DoubleClick(TypeButton("7", 1), {20, 10});
    EXPECT_EQ(peak.type, FilterType::Notch);
    EXPECT_EQ(CountShownWindows(), 2);
}

TEST_F(EqualizerWindows, ABandIsSetInItsWindowAndPastedIntoAnother) {
    SetMode(RValueControlKind::Knob);
    OpenEnabled();
    OpenBand(3);
    double position = 0;
    // The positions rise by an eighth, from 0.125 for the frequency to 0.625 for the depth, so
    // swapped parameters would show.
    for (const char* key : {"freq", "Q", "Gain", "Semitones", "Depth"}) Set(key, position += 0.125);
    Set("maxcount", 0.2);
    // Mirrors the gain from 0.375 to 0.625, that is from -6 to +6 dB, which is why role 2 is
    // expected at 0.625 below.
    Click(CaptionButton(Find("settings"), "InvertGain"));
    Click(CaptionButton(Find("Harmonics"), "Linear"));
    Click("Harmonics/Harmonics/2");
    Click(CaptionButton(Top(), "copy"));
    Click("okbutton");

    OpenBand(5);
    Click(CaptionButton(Top(), "paste"));
    EXPECT_EQ(Shown("Gain"), "+6.00 dB");
    for (const int band : {3, 5}) {
        for (const auto& [role, value] : {std::pair(1, 0.125), {3, 0.25}, {2, 0.625}, {6, 0.5}, {5, 0.625}})
            EXPECT_NEAR(Sent(band, role).back(), value, 1e-6) << band << " " << role;
        const RBandPoint::Harmonics& harmonics = equalizer.bands[band].harmonics;
        EXPECT_TRUE(harmonics.linear && harmonics.enabled[1] && !harmonics.enabled[2]);
        EXPECT_EQ(harmonics.maxCount, 4);
    }
    // Both bands now lie at the same frequency with 6 dB each, which add up to 12.
    EXPECT_NEAR(Heard(std::pow(10, peak.x)), 12, 0.5);
}

TEST_F(EqualizerWindows, PassFiltersAreDraggedOnlyWhereTheirLinesAreShown) {
    OpenEnabled();
    // The line of the pass filter would be at the edge, one pixel in from which the drag starts.
    // Here it is not shown, so nothing may be caught.
    Drag(*graph, At(20, 12) + RPoint{1, 0}, At(200, 12));
    EXPECT_NEAR(Heard(200), 0, 0.1);

    const RXmlItem state = SaveState();
    Show({.showsPassFilters = true});
    Drag(*graph, At(20, 12) + RPoint{1, 0}, At(200, 12));
    Drag(*graph, At(20000, 12) - RPoint{1, 0}, At(5000, 12));
    // At its corner frequency a pass filter is 3 dB down, so each line must have arrived where it
    // was dropped.
    EXPECT_NEAR(Heard(200), -3, 0.3);
    EXPECT_NEAR(Heard(5000), -3, 0.3);

    LoadState(state);
    // If a line were still at 200 Hz, this drag would catch it and take it to 500 Hz.
    Drag(*graph, At(200, 12), At(500, 12));
    EXPECT_NEAR(Heard(200), 0, 0.1) << "the line has gone back with the state";
}

TEST_F(EqualizerWindows, AnOwnerMayHoldChangesBackStoreTheBandsAndShowTwoResponses) {
    Show({.showsSecondResponse = true});
    REqualizerBandGraph& bands = graph->bandGraph;
    RXmlItem flat;
    bands.StoreXML(flat);
    const RColor ground = PixelAt(*graph, At(1100, 4));

    // Now the band follows the mouse only on the graph; the filters change when the button is
    // released.
    bands.notifiesAtOnce = false;
    Press(*graph, PointOf(3));
    MoveTo(*graph, At(1000, 12));
    EXPECT_NEAR(Heard(1000), 0, 0.1);
    Release();
    EXPECT_NEAR(Heard(1000), 12, 0.3);
    const RColor filled = PixelAt(*graph, At(1100, 4));
    EXPECT_GT(filled.green - ground.green, filled.blue - ground.blue) << "only the second response is green";

    // Loading the bands takes effect without a drag, even while changes are held back.
    Run([&] { bands.LoadXML(flat); });
    EXPECT_NEAR(Heard(1000), 0, 0.1);
}

TEST_F(EqualizerWindows, TheControlsOfASlotFollowTheirBand) {
    RWindow& holder = Show({});
    RButton *image, *link, *gain, *q;
    Run([&] {
        RLayout& row = holder.AddLayout<RLayoutBottom>();
        // The pointers are filled inside Run() and used after it, so the buttons must exist by the
        // time it returns.
        for (RButton** button : {&image, &link, &gain, &q}) *button = &row.Add<RButton>("slot");
        graph->SetSlotControls(3, {image, link, gain, q});
    });
    EXPECT_TRUE(link->IsEnabled() && gain->IsEnabled() && q->IsEnabled());

    const struct {
        FilterType type;
        bool gain, q;
    } cases[] = {{FilterType::LowPass6, false, false},
                 {FilterType::Notch, false, true},
                 {FilterType::Peak, true, true}};
    for (const auto& wanted : cases) {
        Automate("Follower Eq - Equalizer band 4 - Type 4", static_cast<int>(wanted.type) / 8.0);
        // Compares addresses: the button has to show the shared picture of the type, not a copy.
        EXPECT_EQ(std::get<const RBitmap*>(image->GetContent()->image), &GetBandTypeImage(wanted.type));
        EXPECT_EQ(gain->IsEnabled(), wanted.gain);
        EXPECT_EQ(q->IsEnabled(), wanted.q);
    }
    // Switches the band off, after which the slot's link must be disabled, whatever the type
    // allows.
    DoubleClick(*graph, PointOf(3));
    EXPECT_FALSE(link->IsEnabled());
}

}  // namespace
