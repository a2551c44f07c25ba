/*
 * Loads a list of two presets from a file and checks the view that shows a preset's own controls:
 * which ones appear, how they are arranged, and when the full editor takes its place. The controls
 * are built from the name, group, mode and info of the multiparameters, so the tests change those
 * and compare the window that results. Outline turns the built controls into a short text, which
 * makes a whole arrangement one comparison.
 */
#include "gui/controls/selector.h"
#include "multiparameter_fixture.h"
#include "xml/xml_binary.h"

namespace {

class ActivePresetView : public MultiParameterFixture {
public:
    /// The first has no named multiparameter, the second a knob and a switch.
    ActivePresetView() {
        RXmlItem list("presets");
        // Stores the settings as they are at the time of the call. So "Plain" has to be stored
        // before the multiparameters get their names.
        const auto store = [&](const RString& name) {
            RXmlItem settings("settings");
            plugin.StorePreset(settings);
            RXmlItem& item = list.AddSubItem("preset");
            item.SetAttribute("Name", name);
            SaveToItemText(item, settings, true);
        };
        store("Plain");
        AddTarget(all[0], kMix);
        all[0].name = "Amount";
        // Holds markup characters on purpose, as the second preset's name does: they have to
        // appear as text and not take effect.
        all[0].info = "<img icon=add> & more";
        AddTarget(all[1], kFrequency);
        all[1].name = "Open";
        all[1].mode = RMultiParameterMode::Switch;
        store("<b>Sweep");

        const RString path = RString::FromFileName(home / "list");
        list.SaveToFile(path);
        plugin.activePresets.ReadList(path);
        plugin.LoadActivePreset();
        SetMode(RValueControlKind::Tracker);
    }

    RControl& Controls() { return Find(Editor(), "ActivePresets/Editors"); }
    /// Panels in brackets, rows in parentheses.
    static std::string Outline(const RControl& holder) {
        std::string text;
        // A panel is written with its caption and then its content, so the panel for the caption
        // is passed over. A group a with one control Drive gives "[a( Drive)]".
        for (const RControl& child : holder.GetChildren())
            if (child.GetControlType() == RControlType::Panel)
                text += "[" + child.GetCaption().ToUTF8() + Outline(child) + "]";
            else if (child.GetName() == "CaptionPanel")
                continue;
            else if (child.GetLastLayout())
                text += "(" + Outline(child) + ")";
            else
                text += " " + child.GetName().ToUTF8();
        return text;
    }
};

TEST_F(ActivePresetView, AChosenPresetBringsItsControls) {
    EXPECT_TRUE(Find("NoEditor").IsShown());
    auto& selector = Find<RSelector>("Selector");
    Click(selector, CenterOf(selector.GetItemRect(1)));
    EXPECT_FALSE(host.ValuesOf(IndexOf(kMix)).empty());

    RControl& knob = Find(Controls(), "Amount/Amount/Amount");
    EXPECT_EQ(knob.GetHelp(), EscapeMarkup(first.info));
    Enter(knob, "30");
    EXPECT_DOUBLE_EQ(Get(kMix), 0.3);
    Click(Find(Controls(), "Open/Open"));
    EXPECT_EQ(host.ValuesOf(IndexOf("MultiParameter 2")).back(), 0);

    // The meter follows the sound with some delay, hence the 200 ms before it is read again.
    const std::string silent = TextIn(Editor(), "Meters/Out/Content");
    Play();
    Advance(200);
    EXPECT_NE(TextIn(Editor(), "Meters/Out/Content"), silent);
}

TEST_F(ActivePresetView, EditSwitchesAndStatesChooseTheView) {
    // Also requires that exactly one of the two views is shown, whichever it is.
    const auto showsAll = [&] {
        EXPECT_NE(Find("F1").IsShown(), Find("Selector").IsShown());
        return Find("F1").IsShown();
    };
    Click("ActivePresets/Edit");
    EXPECT_TRUE(showsAll());
    const RXmlItem editing = SaveState();
    Click(CaptionButton(Editor(), "EditButton"));
    EXPECT_FALSE(showsAll());
    // The state was saved while editing, so loading it has to bring the full view back.
    LoadState(editing);
    EXPECT_TRUE(showsAll());
}

TEST_F(ActivePresetView, ControlsStandInRowsAndGroups) {
    // The index is that of the multiparameter. Three controls stand as a row of two and a row of
    // one. An empty name or one that starts with an asterisk gives no control. Groups are sorted
    // and joined without regard to case, so a precedes B and "Main", "main" and "MAIN" are one;
    // controls without a group come first.
    const struct {
        const char *names[4], *groups[4], *outline;
    } cases[] = {
        {{"a", "b", "c", ""}, {"", "", "", ""}, "( a b)( c)"},
        {{"Cutoff", "*Hidden", "", "Drive"}, {"B", "", "", "a"}, "[a( Drive)] spacer[B( Cutoff)]"},
        {{"a", "b", "c", "d"}, {"Main", "", "main", "MAIN"}, "( b) spacer[Main( a c)( d)]"},
    };
    for (const auto& [names, groups, outline] : cases) {
        plugin.ChangeSettings([&](RXmlItem&) {
            for (RMultiParameter& each : all) {
                each.name = names[each.index];
                each.group = groups[each.index];
            }
        });
        Idle();
        EXPECT_EQ(Outline(Controls()), outline);
    }
    // Names of 2000 wide letters must not make the window's least width exceed 1366 pixels.
    for (RMultiParameter& each : all) each.name = RString::FromUTF8(std::string(2000, 'W'));
    Run([&] { Editor().RebuildContents(); });
    EXPECT_LE(Editor().minimalSize.x, 1366);
}

}  // namespace
