/*
 * Saves a song from the plug-in in the editor, opens it in new instances over VST 2.4 and VST3,
 * and compares parameters and targets. The fixture keeps two records of what the host side knows:
 * `known` for a host that relies on what it set or heard, and `copies`, which is saved along with
 * the state. Both are updated from the recorded host calls, so ListenAsHost() has to run before
 * they are used. After LoadState() returns the plug-in to its start, both must be filled again.
 */
#include <numeric>
#include <random>

#include "host/hosted_plugin.h"
#include "hosts/host_state.h"
#include "hosts/vst2/adapter.h"
#include "hosts/vst3/factory.h"
#include "multiparameter_fixture.h"
#include "product/effect_factory.h"

namespace {

// Does not own the plug-in. It is valid as long as the hosted instance that was opened last, and
// lets the tests look inside it.
RAudioPlugin* created;  // by the last call
std::unique_ptr<RAudioPlugin> CreatePlugin() {
    auto plugin = CreateBrivokelPlugin();
    created = plugin.get();
    return plugin;
}
std::unique_ptr<HostedPlugin> OpenOverVst2() {
    return OpenVst2([](vst2::Callback host) { return RAudioPluginVSTAdapter::Create(host, CreatePlugin); });
}
std::unique_ptr<HostedPlugin> OpenOverVst3() {
    return OpenVst3([]() -> vst3::PluginFactory* {
        // One factory serves all openings. addRef() gives each caller a reference of its own to
        // release.
        static RPluginFactory factory(CreatePlugin);
        factory.addRef();
        return &factory;
    });
}

/// A song that is saved, and opened by hosts that send parameters again behind the state. Some send what the
/// plug-in answered when the song was saved, rounded as text and in any order. Others go by what they set or
/// were told of last, which may be older than the state, and send only what differs from the plug-in's
/// answer.
class Reopening : public MultiParameterFixture {
public:
    // The values are also the indices into kSends, so both must keep the same order.
    enum Sends { Answers, Differences, Nothing };
    static constexpr const char* kSends[] = {"all answers", "what differs from old values", "nothing"};

    /// `values` are those that the host has.
    void SendAgain(HostedPlugin& reopened, Sends sends, const std::vector<double>& values) {
        std::vector<int> order(values.size());
        std::iota(order.begin(), order.end(), 0);
        // The generator has a fixed seed, so a failing order comes again in the next run.
        if (sends == Answers) std::ranges::shuffle(order, chance);
        for (int i : order)
            if (sends == Answers)
                reopened.SetParameter(i, std::round(values[i] * 1e6) / 1e6);
            else if (sends == Differences && std::abs(values[i] - reopened.GetParameter(i)) > 1e-6)
                reopened.SetParameter(i, values[i]);
    }

    /// As a control in the editor does.
    void Edit(const char* parameter, std::initializer_list<double> positions) {
        for (double position : positions)
            Run([&] {
                plugin.SetParameter(IndexOf(parameter), position, false);
                // Tells the host, which is how the position later gets into `known`.
                plugin.SendAutomation(IndexOf(parameter), position);
            });
    }
    void Learn(RControl& button, const char* parameter, std::initializer_list<double> positions) {
        constexpr int kClearAndLearn = 1;
        Click(Find(button, "Menu"));
        Choose(kClearAndLearn);
        // The positions moved through while learning become the range of the target, and the click
        // below ends learning.
        Edit(parameter, positions);
        Click(button, {Middle(button).x, 8});
    }
    static std::vector<double> ReadParameters(const RAudioPlugin& plugin) {
        std::vector<double> values;
        for (int i = 0; i < plugin.GetParameterCount(); i++) values.push_back(plugin.GetParameter(i));
        return values;
    }
    /// Of the reopened instance.
    static void ExpectParameters(const std::vector<double>& wanted) {
        for (int i = 0; i < std::ssize(wanted); i++)
            EXPECT_NEAR(created->GetParameter(i), wanted[i], 1e-6) << created->GetParameterName(i).ToUTF8();
    }
    /// The targets' names with their ranges.
    static std::string ReadTargets(RAudioPlugin& plugin) {
        std::string text;
        const auto add = [&](const RParameterToEditContainer& targets) {
            for (int i = 0; i < targets.GetCount(); i++) {
                text += "\n" + targets.Get(i).parameterName.ToUTF8();
                for (const auto& record : targets.Get(i).records)
                    text += " " + RString::FromDouble(record.value, 4).ToUTF8();
            }
        };
        RModulation& modulation = static_cast<RSundrelAudioEffectPlugin&>(plugin).modulation;
        // Brings the targets up to date before they are read. Without it, the texts of two
        // instances could differ for no other reason than that.
        modulation.SyncTargets();
        for (const RLFO& modulator : modulation.modulators) add(modulator.targets);
        for (const RMultiParameter& multiParameter : modulation.multiParameters) add(multiParameter.targets);
        return text;
    }

    // Hides the Play() of the base class. Input and output share one buffer, which starts as
    // silence.
    void Play(HostedPlugin& reopened, int blocks = 1) {
        std::vector<float> sound(64);
        const BusChannels bus{sound.data(), sound.data()};
        for (int i = 0; i < blocks; i++)
            reopened.Process({.frames = 64, .inputs = {bus, bus}, .outputs = {bus}});
    }
    void ListenAsHost() {
        // Takes the calls out of the host, so that none is heard twice.
        for (const RecordingHost::Call& call : std::exchange(host.calls, {}))
            if (call.kind == RecordingHost::Call::Value) {
                known[call.index] = call.value;
                copies.Tell(call.index, call.value);
            }
    }
    /// As a host's adapter does.
    void AutomateAsHost(const char* parameter, double value) {
        // Earlier messages of the plug-in come first, or they would overwrite the newer value that
        // is set here.
        ListenAsHost();
        known[IndexOf(parameter)] = value;
        // Passes the value on to the plug-in only if the copies ask for it.
        if (copies.Take(IndexOf(parameter), value)) Automate(parameter, value);
    }
    std::string Save() {
        // The copies become part of the state, so they must know the latest values first.
        ListenAsHost();
        RMemoryStream state;
        SaveHostState(plugin, copies, state);
        return std::string(state.GetBytes());
    }

    std::vector<double> known = ReadParameters(plugin);  // to a host that does not ask
    RHostCopies copies;
    std::mt19937 chance{5};
    Reopening() { copies.Prepare(plugin); }
};

TEST_F(Reopening, BringsBackTheSongThatWasSaved) {
    const RXmlItem untouched = SaveState();
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"a target deleted in front of others",
         [&] {
             OpenWindow();
             for (const char* parameter : {kFrequency, "Saturation", "Gain"}) {
                 Click("add");
                 Pick(parameter);
             }
             auto& list = Find<RListBox>(Top(), "List");
             for (int row : {2, 3}) {
                 ClickRow(list, row);
                 // Rows 2 and 3 get different values, about 0.286 and 0.429. If the remaining
                 // target took over those of the deleted one, ReadTargets() would show it.
                 Run([&] { Find<RControlValue>("Value").SetNormalizedValue(row / 7.0); });
             }
             ClickRow(list, 2);
             Click("delete");
         }},
        {"ranges learned by a modulator",
         [&] {
             Learn(ModulatorButton(0), "Filter 1 - Resonance", {0.25, 0.5});
         }},
        {"a parameter set after its multiparameter",
         [&] {
             Learn(StripButton(0), kFrequency, {0.125, 0.75});
             Edit("MultiParameter 1", {0.25});
             // Lies outside the learned range of 0.125 to 0.75, so a multiparameter that moves its
             // target again on opening would be noticed.
             Edit(kFrequency, {0.875});
         }},
        {"a parameter set before its multiparameter",
         [&] {
             Learn(StripButton(0), kFrequency, {0.125, 0.75});
             // The targets follow without a message to the host, which still has the 0.75 from
             // learning. A host that goes by old values sends that again behind the state.
             Edit("MultiParameter 1", {0.25});
         }},
        {"a type that a multiparameter chose",
         [&] {
             Learn(StripButton(0), "Filter 1 - Type", {0.1, 0.9});
             Edit("MultiParameter 1", {0.3});
         }},
        {"a bank that was chosen",
         [&] {
             Learn(StripButton(0), kFrequency, {0.125, 0.75});
             first.mode = RMultiParameterMode::Banks;
             // Index 2 is the third bank, the one that "3/Load" chooses below.
             first.targets.Get(0).bankValues[2] = 0.25f;
             OpenMultiParameter();
             Click("3/Load");
             Run([&] { Top().CloseWindow(); });
         }},
        {"a parameter moved under a modulator that was switched off afterwards",
         [&] {
             Learn(ModulatorButton(0), kFrequency, {0.25, 0.5});
             Click(Find(ModulatorButton(0), "enable0"));
             Edit(kFrequency, {0.75});
             Click(Find(ModulatorButton(0), "enable0"));
         }},
        {"a controller attached to a multiparameter",
         [&] {
             ChooseFromPencil(0, 2);
             Run([&] { Top().CloseWindow(); });
         }},
        {"a parameter that the host heard nothing of, as from a controller",
         [&] { plugin.SetParameter(IndexOf("Gain"), 0.3, false); }},
        {"a multiparameter that moves another one",
         [&] {
             // A chain: the first multiparameter moves the second, and that one moves the
             // frequency.
             Learn(StripButton(1), kFrequency, {0.125, 0.75});
             Learn(StripButton(0), "MultiParameter 2", {0.25, 0.5});
             Edit("MultiParameter 1", {1});
         }},
    };
    for (const auto& [what, use] : cases) {
        // Calls left from the previous case must not get into `known`.
        host.calls.clear();
        use();
        const std::vector<double> saved = ReadParameters(plugin);
        const std::string song = Save();
        for (const auto& open : {OpenOverVst2, OpenOverVst3})
            for (Sends sends : {Differences, Answers}) {
                SCOPED_TRACE(std::string(what) + (open == OpenOverVst2 ? ", VST 2.4, " : ", VST3, ") +
                             kSends[sends]);
                std::string state = song;
                // Hosts that send all answers use the values at the time of saving. The others use
                // what they set or heard last.
                std::vector<double> sent = sends == Answers ? saved : known;
                // Each round loads what the previous instance saved, so that small deviations
                // would add up and show.
                for (int times = 0; times < 3; times++) {
                    const auto reopened = open();
                    EXPECT_TRUE(reopened->LoadState(state));
                    SendAgain(*reopened, sends, sent);
                    Play(*reopened);
                    EXPECT_EQ(ReadTargets(*created), ReadTargets(plugin));
                    ExpectParameters(saved);
                    // Such a host asks anew at each saving, while the old values of the other kind
                    // stay as they are.
                    if (sends == Answers) sent = ReadParameters(*created);
                    state = reopened->SaveState();
                }
            }
        // Undoes the case, and then the host's records have to follow the restored plug-in.
        LoadState(untouched);
        known = ReadParameters(plugin);
        copies.Prepare(plugin);
    }
}

// A glide goes on where it was, and what waited for a block when the song was saved has not been missed.
TEST_F(Reopening, EndsWhereTheSavedInstanceEnds) {
    constexpr const char *kSwitch = "MultiParameter 1", *kModulator = "LFO 1 - Enabled";
    const auto play = [this](double seconds) {
        // The base class has to be named, because Reopening::Play() hides its function.
        EditorFixture::Play(Signal(static_cast<size_t>(seconds * kRate)));
    };
    const auto click = [this] { Click(Find(StripButton(0), "switch")); };
    using Mode = RMultiParameterMode;
    // The glide takes 0.1 seconds, as set below. Playing 0.05 stops it halfway up, and 0.15 lets a
    // switch arrive but catches a trigger halfway down again.
    const struct {
        const char* what;
        Mode mode;
        std::function<void()> use;
    } cases[] = {
        {"clicked before any block", Mode::Switch, click},
        {"clicked twice before any block", Mode::Switch, [&] { click(), click(); }},
        {"on its way up", Mode::Switch, [&] { click(), play(0.05); }},
        {"on its way down", Mode::Switch, [&] { click(), play(0.15), click(), play(0.05); }},
        {"turned round", Mode::Switch, [&] { click(), play(0.05), click(); }},
        {"a trigger before any block", Mode::Trigger, click},
        {"a trigger on its way up", Mode::Trigger, [&] { click(), play(0.05); }},
        {"a trigger on its way down", Mode::Trigger, [&] { click(), play(0.15); }},
        {"automated before any block", Mode::Switch, [&] { AutomateAsHost(kSwitch, 1); }},
        {"a trigger automated before any block", Mode::Trigger, [&] { AutomateAsHost(kSwitch, 1); }},
        {"automated within a bypass", Mode::Switch,
         [&] { plugin.bypass = true, play(0.05), AutomateAsHost(kSwitch, 1), play(0.05); }},
        {"moved by a controller", Mode::Switch, [&] { Automate(kSwitch, 1); }},
        {"a glide that a snapshot interrupted", Mode::Switch,
         [&] { click(), play(0.05), plugin.SwitchSnapshot(1), play(0.05), plugin.SwitchSnapshot(0); }},
        {"moved to another place", Mode::Switch,
         [&] { AutomateAsHost(kSwitch, 1), plugin.modulation.MoveMultiParameter(0, 1); }},
        {"a modulator switched off before any block", Mode::Switch,
         [&] {
             Learn(ModulatorButton(0), "Filter 1 - Resonance", {0.25, 0.5});
             // With this setting, switching off brings back the target's own value. The song is
             // saved before a block could do that.
             plugin.modulation.modulators[0].settings.restoreWhenDisabled = true;
             // The box flips the state, so it is clicked only if learning left the modulator off.
             if (!plugin.modulation.modulators[0].IsEnabled()) Click(Find(ModulatorButton(0), "enable0"));
             play(0.05);
             AutomateAsHost(kModulator, 0);
         }},
    };
    const RXmlItem untouched = SaveState();
    for (const auto& [what, mode, use] : cases) {
        Learn(StripButton(0), kFrequency, {0.125, 0.75});
        first.mode = mode;
        first.switchTime.value = 0.1;
        AutomateAsHost(kSwitch, 0);
        // Twice the length of the glide, so that each case starts from rest at 0.
        play(0.2);
        use();
        const std::string song = Save();
        // Saving must not change the instance, or the second result would differ.
        EXPECT_EQ(Save(), song) << what;
        // Taken before the playing below moves the parameters on. Save() has just brought `known`
        // up to date.
        const std::vector<double> answers = ReadParameters(plugin), heard = known;
        // Lifted here and in the reopened instance alike, so that both play to their end under the
        // same conditions.
        plugin.bypass = false;
        // Longer than a trigger needs to go up and down again, 0.2 seconds.
        play(0.3);
        const std::vector<double> end = ReadParameters(plugin);
        for (const auto& open : {OpenOverVst2, OpenOverVst3})
            for (Sends sends : {Answers, Differences, Nothing}) {
                SCOPED_TRACE(std::string(what) + (open == OpenOverVst2 ? ", VST 2.4, " : ", VST3, ") +
                             kSends[sends]);
                const auto reopened = open();
                EXPECT_TRUE(reopened->LoadState(song));
                // Checked before the host sends anything: the state alone must give the same
                // answers, even in the middle of a glide.
                ExpectParameters(answers);
                SendAgain(*reopened, sends, sends == Answers ? answers : heard);
                created->bypass = false;
                // These 16000 frames give the glide time to end, being a third of a second at
                // 48000 Hz.
                Play(*reopened, 250);
                ExpectParameters(end);
            }
        LoadState(untouched);
        known = ReadParameters(plugin);
        copies.Prepare(plugin);
    }
}

// Only what a host sends first is an echo of the past.
TEST_F(Reopening, ObeysAutomationThatComesLater) {
    Learn(StripButton(0), kFrequency, {0.125, 0.75});
    Edit("MultiParameter 1", {0.25});
    const std::string song = Save();
    const int index = IndexOf(kFrequency);
    const double saved = plugin.GetParameter(index);
    // The host still has the 0.75 from learning, while the multiparameter has moved the frequency
    // since. Without this difference the test would prove nothing.
    ASSERT_NE(saved, known[index]);
    for (const auto& open : {OpenOverVst2, OpenOverVst3})
        for (bool isOffline : {false, true}) {
            const auto reopened = open();
            reopened->isOffline = isOffline;
            reopened->Start(48000, 64);
            reopened->LoadState(song);
            // In real time, the first sending is taken as an echo and the saved value stays, while
            // the same value after a block is obeyed. Offline the list is {false, false}, so the
            // first one counts already.
            for (bool isRepeated : {!isOffline, false}) {
                reopened->SetParameter(index, known[index]);
                Play(*reopened);
                EXPECT_NEAR(reopened->GetParameter(index), isRepeated ? saved : known[index], 1e-6);
            }
        }
}

}  // namespace
