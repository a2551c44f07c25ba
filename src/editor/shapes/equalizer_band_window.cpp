/*
 * Edits one band of an equalizer in place, taking the band's lock anew for each read or write. A
 * control's edit goes through `SettingOf`, which writes the field, clamps the band and then runs
 * `onEdited`. A band from the clipboard goes through `ReadWriteBand`, which replaces the whole
 * band and runs the same callback. What the window draws from several fields, such as the type
 * buttons, comes from `CopyBand`, so that those fields belong together.
 */
#include "editor/shapes/equalizer_band_window.h"

#include "core/string_format.h"
#include "core/translate.h"
#include "editor/setting_rows.h"
#include "editor/shapes/ending_drags.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/static.h"
#include "gui/graphs/equalizer_pictures.h"
#include "gui/layout/border_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/side_layout.h"
#include "gui/layout/stml/stml.h"
#include "values/value_list.h"

using RAudioFilters::FilterType;

namespace {

// Indexed by the band's order, which starts at zero: order 0 is 12 dB/oct, order 1 is 24 dB/oct,
// and order 9 is 120 dB/oct.
constexpr const char* kOrders[] = {"12 dB/oct", "24 dB/oct", "36 dB/oct", "48 dB/oct",  "60 dB/oct",
                                   "72 dB/oct", "84 dB/oct", "96 dB/oct", "108 dB/oct", "120 dB/oct"};
// One name is for the single filter and one for each further copy. Raising `kMostCopies` without
// adding a name stops the build here, before an order could run past the table.
static_assert(std::size(kOrders) == RBandPoint::kMostCopies + 1);

void AddGap(RControl& window) {
    window.AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
}

/// For a label and a wide control, below the values: these may stand three in a line.
void BeginWideRow(RControl& panel, const RLayoutGrid& grid) {
    // A grid of two columns already has room for a label and a control per line, so the row just
    // continues in it. With three columns, say, a new grid of two begins.
    if (grid.GetColumns() != 2) panel.AddLayout<RLayoutGrid>(2);
}

}  // namespace

// The index counts from zero and the title from one, so index 0 opens "Band 1 settings". The
// window keeps references to the equalizer's lock and band, not copies, so the equalizer has to
// outlive it.
RBandWindow::RBandWindow(REqualizerProcessor& equalizer, int index, std::function<void()> onEdited)
    : RWindow(nullptr, "EqBandSettings", RStringFormat(RTranslate("Band {0} settings")) << index + 1, {},
              true),
      bandLock(equalizer.settingsLock),
      band(equalizer.bands[index]),
      onEdited(std::move(onEdited)),
      clipboard({.name = "EqBand",
                 .readWrite = [this](const RXmlContext& xml) { ReadWriteBand(xml); },
                 .filterDescription = RTranslate("Equalizer band"),
                 .fileExtensions = "reqb"}) {
    flags.saveSubControlState = false;
    SetHelp(
        RTranslate("<name>Band settings</name> window contains settings for the particular band and can be "
                   "displayed by right-clicking on a band or from a band list (if provided)."));
    clipboard.AttachButtons(*this, true, false);
    AddTypeButtons();
    AddGap(*this);
    AddGeneralPanel(index);
    AddGap(*this);
    AddHarmonicsPanel();
    AddGap(*this);
    AddOkCancel(false);
    EndDragsWithNewSettings(*this);
}

// --- The band ---

template <class T>
RSetting RBandWindow::SettingOf(T& field) {
    // The lambdas below capture `field` by reference, which binds them to the band's own member
    // and not to this call's parameter. They also use the window, so the setting must not be used
    // after the window is gone. Values pass as double whatever the field's type is: a true reads
    // as 1.
    const RSetting plain = RSetting(field).Unlocked();
    // Not by `plain`, which takes the state lock: a saving host holds that while it waits for the band's.
    const auto get = [this, &field] {
        const RLocker lock(bandLock);
        return static_cast<double>(field);
    };
    const auto set = [this, plain](double value) {
        // The write and the clamp share one lock, so another holder of it never meets the band
        // between the two.
        const RLocker lock(bandLock);
        plain.Set(value);
        band.Clamp();
    };
    // The lock is local to `set` and is released when that returns, so `onEdited` runs without it
    // and may take it again.
    return RSetting(get, set).Unlocked().Afterwards(onEdited);
}

RBandPoint RBandWindow::CopyBand() const {
    // The copy is made before the lock is released, as locals are destroyed only after the return
    // value is built. Callers can then read several fields that belong together without holding
    // anything.
    const RLocker lock(bandLock);
    return band;
}

/// Through a copy: a damaged text leaves the band as it was.
void RBandWindow::ReadWriteBand(const RXmlContext& xml) {
    // The lock is held for the copy alone, not while the XML is read or written. On saving, the
    // copy is all that is needed.
    RBandPoint copy = CopyBand();
    copy.ReadWriteXML(xml);
    // Saving has changed nothing, so there is nothing to store or announce.
    if (xml.IsSaving()) return;
    {
        // This block exists to release the lock before `onEdited` is called.
        const RLocker lock(bandLock);
        band = copy;
    }
    onEdited();
}

// --- The type ---

void RBandWindow::AddTypeButtons() {
    RContainer& panel = AddLayout<RLayoutTop>().Add<RContainer>("bandtype");
    RLayout& rows = panel.AddLayout<RLayoutVertical>();
    const RSetting typeSetting = SettingOf(band.type);
    RLayout* row = nullptr;
    // The number of a type serves as its button's place in `typeButtons`, so the types have to run
    // from 0 to `Notch` without a gap. Type 0 opens the first row, 1 opens the next and 2 joins
    // it, 3 opens another and 4 joins that. A type numbered above `Notch` would get no button.
    for (int type = 0; type <= static_cast<int>(FilterType::Notch); type++) {
        // The peak stands alone, the others in pairs.
        if (!row || type % 2 == 1)
            row = &rows.Add<RContainer>(RString::FromInteger(type)).AddLayout<RLayoutHorizontal>();
        RButton& button = row->Add<RButton>(RString());
        button.minimalClientSize.y = 35;
        // Captured by value: each button needs its own number and its own copy of the setting, as
        // both locals are gone by the time it is clicked.
        button.OnClick.Connect(this, [=](auto*, auto&) { typeSetting.Set(type); });
        button.OnDoubleClick.Connect(this, [this](auto*, auto&) { EndModal(kModalOk); });
        typeButtons.push_back(&button);
    }
    // Watches the band and not the clicks, so a type that arrives from the clipboard or from
    // elsewhere switches the buttons too.
    Follow(
        *this, [=] { return typeSetting.Get(); }, [this] { UpdateTypeButtons(); });
}

void RBandWindow::UpdateTypeButtons() {
    const RBandPoint now = CopyBand();
    const std::pair typeAndOrder(now.type, now.order);
    // Stores the new pair and compares the previous one in a single step. The optional is empty at
    // first, so the first call fills the buttons in any case. The order belongs to the pair
    // because every caption is formatted with it; a change of slope alone has to rewrite them.
    if (std::exchange(shownTypeAndOrder, typeAndOrder) == typeAndOrder) return;
    WithoutLayout([&] {
        for (size_t i = 0; i < typeButtons.size(); i++) {
            const auto type = static_cast<FilterType>(i);
            // The image numbered 0 in this text is the one that `AddImage` supplies below. The
            // order is passed plus one, as order 0 already means one filter.
            RSTML caption("<tr><td autosize=1><img number=0><td><b>" +
                          FormatFilterTypeName(type, now.order + 1, "<p><i>"));
            caption.AddImage(0, &GetBandTypeImage(type));
            typeButtons[i]->SetContent(RContentDataPtr::CreateWithSTML(std::move(caption)));
            typeButtons[i]->SetSwitched(type == now.type);
        }
    });
    Refresh();
}

// --- The panels ---

void RBandWindow::AddGeneralPanel(int index) {
    RPanel& panel = AddPanel(
        *this, {"settings", "General",
                "<name>General panel</name> contains standard filter settings such as frequency or Q.",
                RCaptionType::Normal});
    // The button and the Gain row share this setting, so an inverted gain is clamped and announced
    // just like one set by hand.
    const RSetting gain = SettingOf(band.y);
    RCaptionButton& invert = panel.AddCaptionButton("InvertGain", RTranslate("Invert gain"));
    invert.help =
        RTranslate("<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB.");
    invert.OnClick.Connect(this, [=](auto*, auto&) { gain.Set(0 - gain.Get()); });  // never a negative zero

    // Turns a flag of `RBandTypeInfo` into a condition for `EnabledIf`. The condition asks for the
    // band's type each time it is called, so the result follows a change of type; reading the flag
    // once here would freeze it.
    const auto typeHas = [this](bool RBandTypeInfo::*property) {
        return [this, property] { return BandTypeInfo(CopyBand().type).*property; };
    };
    const RLayoutGrid& grid = AddGrid(panel, 2, 6);
    AddRows(panel, {
                       {"freq", "Frequency",
                        "<name>Frequency</name> defines band central frequency, which has different meaning "
                        "depending of filter type.",
                        SettingOf(band.x),
                        AsNumber<RValueFrequencyLog>(kMinLogFrequency, kMaxLogFrequency,
                                                     REqualizerProcessor::DefaultFrequencyOf(index))},
                       {"Q", "Q",
                        "<name>Q</name> defines bandwidth. Note that Q is an engineering term and the higher "
                        "it is, the lower the bandwidth. Therefore our implementation is trying to be more "
                        "user-friendly, and by increasing the value (thus to the right), the bandwidth is "
                        "increased as well. The editor still displays the Q value correctly.",
                        SettingOf(band.q).EnabledIf(typeHas(&RBandTypeInfo::hasQ)),
                        [](const RSetting& width) { return std::make_unique<RValueQ>(width.As<double>()); }},
                       {"Gain", "Gain",
                        "<name>Gain</name> defines how the particular frequencies are amplified or "
                        "attenuated. This parameter is used only by peak and shelf filters.",
                        gain.EnabledIf(typeHas(&RBandTypeInfo::hasGain)),
                        AsNumber<RValueNumber<double>>(-kMaxBandGain, kMaxBandGain, 0, {}, "{+0.2} dB")},
                   });
    BeginWideRow(panel, grid);
    AddRow(panel,
           {"Order", "Order",
            "<name>Order</name> can potentially duplicate some of the filters creating steeper ones. By "
            "default, the order is 12 dB/oct using 2-pole filters. By specifying 24 dB/oct the plugin uses "
            "4-pole filters instead etc.",
            SettingOf(band.order).EnabledIf(typeHas(&RBandTypeInfo::hasSlope)), [](const RSetting& order) {
                // The stored number is the index into `kOrders`, so the standard of 0 stands for
                // 12 dB/oct.
                auto names = std::make_unique<RValueEnum>(order.As<int>(), kOrders);
                names->standard = 0;
                return names;
            }});
}

void RBandWindow::AddHarmonicsPanel() {
    RBandPoint::Harmonics& harmonics = band.harmonics;
    // A default-constructed set supplies the standard values of the rows below, which keeps them
    // equal to what a new band starts with.
    const RBandPoint::Harmonics standard;
    RPanel& panel =
        AddPanel(*this, {"Harmonics", "Harmonics",
                         "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands "
                         "created at defined higher frequencies. This is often useful to remove natural "
                         "noises, which usually bring some harmonics with them etc.",
                         RCaptionType::Normal});
    panel.minimalClientSize.x = 450;
    RCaptionButton& linear = panel.AddCaptionButton("Linear", RTranslate("Linear"));
    linear.help = RTranslate(
        "<name>Linear button</name> enables the linear harmonics spacing. When the band frequency is say "
        "100Hz, then in the default logarithmic mode the harmonics are 200Hz, 400Hz, 800Hz etc. This is "
        "suitable, because the filters themselves are logarithmic, however harmonics generated by physical "
        "instruments are not spaced this way, but rather 200Hz, 300Hz, 400Hz, 500Hz etc. In linear mode the "
        "harmonics work this way, but note that then there is only a limited set of harmonics and Q is "
        "modified to approximate a reasonable behaviour, which is not always possible.");
    Tie(panel, linear, SettingOf(harmonics.linear));

    const RLayoutGrid& grid = AddGrid(panel, 2, 6);
    AddRows(panel,
            {
                {"Depth", "Depth",
                 "<name>Depth</name> defines gain of the created harmonics. With maximum depth, all "
                 "harmonics will have the same gain as the original band. Lower value makes higher harmonics "
                 "have lower gain. Negative depth may even make one have positive and the other negative "
                 "gain and is particulary useful for creative effects.",
                 SettingOf(harmonics.depth), AsNumber<RValuePercents>(-1, 1, standard.depth)},
                {"Semitones", "Semitones",
                 "<name>Semitones</name> defines frequency of the harmonics. For example if the band is at "
                 "100Hz and number of semitones is 12 (default), then the first harmonic will be at 200Hz "
                 "(12 semitones higher), second at 400Hz etc., thus logarithmically spaced harmonics. When "
                 "linearily spaced harmonics are enabled, this merely changes the ratio between them. In "
                 "this mode, 100Hz is followed by 200Hz, 300Hz, 400Hz, 500Hz etc.",
                 SettingOf(harmonics.semitones),
                 AsNumber<RValueNumber<double>>(1, 48, standard.semitones, {}, "{0.02}")},
                {"maxcount", "Maximal count",
                 "<name>Maximal count</name> defines maximum number of harmonics created.",
                 SettingOf(harmonics.maxCount),
                 AsNumber<RValueNumber<int>>(1, RBandPoint::kMostHarmonics, standard.maxCount)},
            });

    // The row of boxes needs the width, so it gets a line of two columns, as the order does in the
    // general panel.
    BeginWideRow(panel, grid);
    RContainer& switches = AddLabeled<RContainer>(panel, RTranslate("Harmonics"), "Harmonics");
    RLayout& row = switches.AddLayout<RLayoutTop>();
    // There is a box for each possible harmonic, whatever the maximal count is set to. Box `i`
    // switches `enabled[i]`, so box 0 is the first harmonic and not the band itself.
    for (int i = 0; i < RBandPoint::kMostHarmonics; i++) {
        RCheckBox& box = row.Add<RCheckBox>(RString::FromInteger(i));
        box.layoutRatio.x = 0;
        if (i == 0)
            box.SetHelp(
                RTranslate("<name>Harmonics checkboxes</name> are useful to manually turn on/off particular "
                           "harmonics."));
        Tie(box, SettingOf(harmonics.enabled[i]));
    }
}
