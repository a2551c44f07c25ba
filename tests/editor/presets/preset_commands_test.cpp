#include <future>

#include "editor/presets/loudness_batch.h"
#include "editor/presets/web_commands.h"
#include "loopback_server.h"
#include "platform/clock.h"
#include "plugin/plugin_settings.h"
#include "preset_fixture.h"
#include "streams/memory_stream.h"

namespace {

std::string Reply(const std::string& body) {
    return "HTTP/1.0 200 OK\nContent-Length: " + std::to_string(body.size()) + "\n\n" + body;
}

std::string OfferOfOnePreset() {
    RXmlItem offer("all");
    RXmlItem& preset = offer.AddSubItem("preset");
    preset.SetAttribute("name", "Gift");
    preset.SetAttribute("ExchangeIndex", 1);
    RMemoryStream compressed;
    offer.SaveToCompressedStream(compressed);
    return Reply(std::string(compressed.GetBytes()));
}

struct PresetCommands : PresetUser<EditorFixture> {
    static void UseService(int port) {
        const RString folder = RFile::GetSystemPath(RFile::SystemPath::userdata);
        RFile::CreatePath(folder);
        ChangeConfiguration(folder, kPluginConfiguration, [&](RXmlItem& item) {
            item.SetAttribute("WebServiceHost", RString("http://127.0.0.1:") + RString::FromInteger(port));
        });
    }
    void Start(std::function<void()> command) {
        Run(std::move(command));
        Pump();
    }
    /// The service works on a thread of its own.
    void WaitFor(const char* title) {
        for (int i = 0; i < 2000 && Top().GetCaption() != title; i++) {
            usleep(5000);
            Pump();
        }
        ASSERT_EQ(Top().GetCaption(), title);
    }
};

}  // namespace

TEST_F(PresetCommands, TheWindowExchangesWhenThatIsOnAndDue) {
    LoopbackServer server({OfferOfOnePreset()});
    UseService(server.port);
    for (const auto& [isOn, rows] : {std::pair{false, ""}, {true, "[Gift]|"}, {true, "[Gift]|"}}) {
        kOnlinePresetExchange.Set(isOn);
        ClickCaption(Editor(), "presetbutton");
        WaitFor("Presets");
        EXPECT_EQ(Rows(), rows);
        Click("closebutton");
    }
    EXPECT_EQ(server.Finish().size(), 1u);
}

TEST_F(PresetCommands, ExchangeNowTellsHowItWent) {
    LoopbackServer server({OfferOfOnePreset(), OfferOfOnePreset()});
    UseService(server.port);
    for (const char* outcome : {"1 presets have been added.", "There are no new presets"}) {
        Start([&] { ExchangePresetsNow(Editor(), plugin.GetPresets()); });
        WaitFor("Information");
        EXPECT_TRUE(CloseBox().starts_with(outcome)) << outcome;
    }
}

TEST_F(PresetCommands, ASilentServiceDoesNotHoldTheHost) {
    plugin.GetPresets().AddPreset("Mine");
    std::promise<void> hangUp;
    TcpServer server([&](TcpServer::Connection) { hangUp.get_future().wait(); });
    UseService(server.Port());
    Start([&] { ExchangePresetsNow(Editor(), plugin.GetPresets()); });
    EXPECT_EQ(Top().GetCaption(), "Wait please...");
    hangUp.set_value();
    WaitFor("Error");
    EXPECT_EQ(CloseBox(), "Could not access the preset exchange server.");
    EXPECT_EQ(Stored(plugin.GetPresets()), "Mine|");
}

TEST_F(PresetCommands, ClosingTheEditorEndsARequest) {
    std::promise<void> hangUp;
    TcpServer server([&](TcpServer::Connection) { hangUp.get_future().wait(); });
    UseService(server.Port());
    Start([&] { ExchangePresetsNow(Editor(), plugin.GetPresets()); });
    const uint64_t start = platform::Milliseconds();
    CloseEditor();
    EXPECT_LT(platform::Milliseconds() - start, 1000u);
    hangUp.set_value();
}

TEST_F(PresetCommands, FormsSendWhatWasEnteredAndKeepItOnlyUntilItIsSent) {
    LoopbackServer server({Reply(""), Reply("Too many notes"), Reply("")});
    UseService(server.port);
    Start([&] { AskAndSubmitPreset(Editor(), plugin); });
    Type("Ann");
    Field("note").SetText("Wobbly");
    Click("okbutton");
    WaitFor("Information");
    CloseBox();

    Start([&] { AskAndSendNote(Editor()); });
    Field("text").SetText("Hello");
    Field("email").SetText("me");
    Click("okbutton");
    WaitFor("Error");
    EXPECT_EQ(CloseBox(), "Too many notes");
    Click("okbutton");  // the form is back
    WaitFor("Information");
    CloseBox();
    Start([&] { AskAndSendNote(Editor()); });
    Click("okbutton");
    WaitFor("Error");
    EXPECT_EQ(CloseBox(), "You did not specify any note.");
    Click("cancelbutton");
    Start([&] { AskAndSubmitPreset(Editor(), plugin); });
    Click("cancelbutton");

    const std::vector<std::string>& requests = server.Finish();
    ASSERT_EQ(requests.size(), 3u);
    for (const auto& [request, text] :
         {std::pair{0, "Name%3A%20Ann%0ANotes%3A%20Wobbly"}, {2, "text=Hello"}, {2, "email=me"}})
        EXPECT_NE(requests[request].find(text), std::string::npos)
            << text << " in " << requests[request].substr(0, 400);
}

TEST_F(PresetCommands, TheLoudnessBatchListensToEachPresetUntilItIsCancelled) {
    RPresetManager& presets = plugin.GetPresets();
    RPluginParameterInfo& gain =
        *std::ranges::find_if(plugin.GetEffect().description.parameters, &RPluginParameterInfo::outputGain);
    gain.value = -12;
    for (const char* name : {"a", "b", "c"}) presets.AddPreset(name);
    const auto listen = [&] {
        Play(Noise(5 * 48000));
        Advance(5000);
    };

    Hold(RModifier::Ctrl | RModifier::Shift);
    MoveTo(Editor(), {5, 5});
    Start([&] { EXPECT_FALSE(RunLoudnessBatchIfAsked(Editor(), plugin)); });
    Hold(RModifier::Keys);
    MoveTo(Editor(), {6, 6});
    Start([&] { RunLoudnessBatchIfAsked(Editor(), plugin); });
    Hold(0);
    listen();
    Click("cancel");
    CloseBox();
    listen();
    EXPECT_EQ(CloseBox(), "Processing has been cancelled.");
    for (int i = 0; i < 3; i++) {
        presets.LoadPresetAt(i);
        EXPECT_EQ(gain.value > -11, i < 2) << i;
    }
}
