#include <filesystem>
#include <fstream>
#include <thread>

#include "core/file.h"
#include "editor/editor_settings.h"
#include "gui/layout/layout.h"
#include "gui/style/shared_style.h"
#include "loopback_server.h"
#include "module/module.h"
#include "plugin/plugin_settings.h"
#include "product/effect_factory.h"
#include "shell_fixture.h"

namespace {

/// The only program that can be started writes down what it was to open, in place of browser and mail client.
class PluginMenu : public ShellFixture {
public:
    PluginMenu() {
        std::ofstream(home / "xdg-open") << "#!/bin/sh\nprintf %s \"$1\" > " << home / "opened"
                                         << "\n";
        std::filesystem::permissions(home / "xdg-open", std::filesystem::perms::owner_all);
        setenv("PATH", home.Path().c_str(), 1);
    }
    ~PluginMenu() override { setenv("PATH", earlierPath.c_str(), 1); }

    static void Configure(const char* key, const RString& value) {
        ChangeConfiguration(RFile::GetSystemPath(RFile::SystemPath::userdata), kPluginConfiguration,
                            [&](RXmlItem& item) { item.SetAttribute(key, value); });
    }
    /// Until no thread works for a command any more: it has ended, or shows a window.
    void Await() {
        while (windowSystem.IsHandlerWaiting() && &Top() == &Editor()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Pump();
        }
    }
    std::string Opened() {
        Await();
        std::ifstream file(home / "opened");
        return {std::istreambuf_iterator<char>(file), {}};
    }
    RCheckBox& Box(const char* panel, int index) {
        return dynamic_cast<RCheckBox&>(*Find(panel).GetLayouts().at(index)->GetControls().at(0));
    }

    const std::string earlierPath = getenv("PATH");
};

TEST_F(PluginMenu, AModeRebuildsTheEditorWithItsFrame) {
    const size_t captionButtons = Editor().GetCaptionButtons().size();
    Choose(Buttons);
    EXPECT_EQ(Editor().GetMode(), RValueControlKind::Button);
    EXPECT_EQ(plugin.GetEditorMode(), 2);
    EXPECT_EQ(Editor().GetCaptionButtons().size(), captionButtons);
    EXPECT_EQ(host.size.width, Editor().GetWidth());
}

TEST_F(PluginMenu, DefaultsAreStoredAndResetOnlyOnYes) {
    Choose(SetDefaultSize);
    Answer();
    SaveStyleConfiguration();
    for (const bool yes : {false, true}) {
        Choose(ResetDefaultSize);
        Answer(yes);
        EXPECT_EQ(plugin.GetDefaultSize().width, yes ? 0 : Editor().GetWidth());
        EXPECT_EQ(RFile::Exists(GetStyleConfigurationPath()), !yes);
    }
    Answer();

    plugin.SetUpsamplingFactor(3);
    Choose(SetDefaultSettings);
    EXPECT_EQ(Answer(), "Default settings have successfuly been set.");
    EXPECT_EQ(RSundrelAudioEffectPlugin::Create(BrivokelAudioEffectPluginInterface)->GetUpsamplingFactor(),
              3);
}

TEST_F(PluginMenu, TheStyleIsSavedWhenItsWindowCloses) {
    Choose(Style);
    EXPECT_FALSE(RFile::Exists(GetStyleConfigurationPath()));
    PressKey(RKey::Escape);
    EXPECT_TRUE(RFile::Exists(GetStyleConfigurationPath()));
}

TEST_F(PluginMenu, WhatCouldNotBeSavedIsNoSuccess) {
    const std::string folder = GetModuleDataPath().ToUTF8();
    std::filesystem::remove_all(folder);
    std::ofstream{std::filesystem::path(folder + "/").parent_path()};
    for (const Command command : {SetDefaultSize, SetDefaultSettings}) {
        Choose(command);
        EXPECT_EQ(Top().GetCaption(), "Error");
        Answer();
    }
}

TEST_F(PluginMenu, LinksNeedAnAddressAndAProgram) {
    for (const Command command : {CheckForUpdates, Home, Tutorials, MailSupport}) {
        Choose(command);
        EXPECT_TRUE(Answer().starts_with("There is no")) << command;
    }
    EXPECT_EQ(Opened(), "");

    Configure("WebServiceHost", "localhost:81");
    Configure("SupportAddress", "help@localhost");
    const std::pair<Command, const char*> links[] = {
        {Home, "http://localhost:81/plugins/product.php?id=Brivokel"},
        {Tutorials, "http://localhost:81/audiotutorials/"},
        {MailSupport, "mailto:help@localhost?subject=Brivokel"}};
    for (const auto& [command, address] : links) {
        Choose(command);
        EXPECT_EQ(Opened(), address);
    }

    std::filesystem::remove(home / "xdg-open");
    for (const Command command : {Home, MailSupport}) {
        Choose(command);
        Await();
        EXPECT_TRUE(Answer().starts_with("Could not open")) << command;
    }
}

TEST_F(PluginMenu, ContactAndSubmissionOpenTheirForms) {
    for (const auto& [command, form] : {std::pair{ContactSupport, "note"}, {SubmitPreset, "SendPreset"}}) {
        Choose(command);
        EXPECT_EQ(Top().GetName(), form);
        Click("cancelbutton");
    }
}

TEST_F(PluginMenu, TheUpdateCheckOffersEveryOtherVersion) {
    const std::string nothing = "No new updates have been found.";
    const std::pair<std::string, std::string> cases[] = {
        {"200 OK\n\nok\r\n7.10\r\n", nothing},
        {"200 OK\n\n<html>\n7.11\n", nothing},
        {"404 Not Found\n\nOK\n7.11\n", ""},
        {"200 OK\n\nOK\n", ""},
        {"200 OK\n\nOK\n7.09\n",
         "There is a newer version 7.09 available. Would you like to proceed to the download page?"},
    };
    for (const auto& [reply, message] : cases) {
        EXPECT_EQ(Opened(), "");
        LoopbackServer server({"HTTP/1.0 " + reply});
        Configure("WebServiceHost", "127.0.0.1:" + RString::FromInteger(server.port));
        Choose(CheckForUpdates);
        Await();
        EXPECT_EQ(&Top() == &Editor() ? "" : Answer(), message) << reply;
        EXPECT_TRUE(server.Finish().at(0).starts_with("GET /updatecheck.php?cmd=check&product=Brivokel "));
    }
    EXPECT_TRUE(Opened().ends_with("/updatecheck.php?cmd=redirect&product=Brivokel"));
}

TEST_F(PluginMenu, TheSharedSwitchesAreStoredAtOnce) {
    EXPECT_TRUE(kOnlinePresetExchange.IsStored());
    const struct {
        const char* key;
        RStoredSwitch stored;
        bool hasNotice;
    } cases[] = {{"enableonlinepresetexchange", kOnlinePresetExchange, false},
                 {"showconfirmations", kConfirmationEnabled, false},
                 {"automationcompatibilitymode", kAutomationCompatibilityMode, true},
                 {"TabletMode", {kPluginConfiguration, "TabletMode", false}, false},
                 {"SurroundActivated", kSurround, true}};
    for (const auto& [key, stored, hasNotice] : cases)
        for (const bool expected : {!stored.standard, stored.standard}) {
            Choose(Settings);
            Click(key);
            if (hasNotice) Answer();
            EXPECT_EQ(stored.Get(), expected) << key;
            PressKey(RKey::Escape);
        }
}

TEST_F(PluginMenu, TheChoicesOfTheSettingsFollowTheInstance) {
    plugin.maxLFOBlockSize = 100;
    const RXmlItem state = SaveState();
    Choose(Settings);
    EXPECT_FALSE(Box("Channel", 7).IsEnabled());
    EXPECT_FALSE(FindOrNull(Top(), "SurroundSettings"));
    Click(Box("Channel", 3));
    Click(Box("Modulator", 3));
    EXPECT_EQ(plugin.GetChannelCounts().processedOutputs, 1);
    EXPECT_EQ(plugin.maxLFOBlockSize, 8);
    EXPECT_FALSE(Box("Channel", 0).IsChecked());

    LoadState(state);
    EXPECT_TRUE(Box("Channel", 0).IsChecked());
    for (int i = 0; i < 5; i++) EXPECT_FALSE(Box("Modulator", i).IsChecked());
}

TEST_F(PluginMenu, ASurroundChannelThatIsOffPassesUnchanged) {
    kSurround.Set(true);
    Choose(Settings);
    Click(Box("Channel", 7));
    Click("SurroundSettings");
    EXPECT_FALSE(FindOrNull(Top(), "517"));
    EXPECT_EQ(Find<RControlContent>("718").GetContent().GetText(), "R center");
    Click("check2");
    const std::vector<Signal> heard = Play();
    EXPECT_NE(heard[0], Noise(1024));
    EXPECT_EQ(heard[1], Noise(1024));
}

}  // namespace
