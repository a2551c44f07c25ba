/*
 * Checks that the user's settings are kept in files and not in the plug-in object, and that the
 * standards apply where those files are absent or unreadable. The fixture sends the data folder to
 * a temporary place through an environment variable, so the tests write nothing into the real one.
 * Each test then sets values through one path and reads them through another.
 */
#include "plugin/plugin_settings.h"

#include <gtest/gtest.h>

#include <fstream>

#include "module/module.h"
#include "temp_folder.h"
#include "test_plugin.h"

namespace {

/// Gives the user's settings a folder of their own.
class PluginSettings : public testing::Test {
protected:
    // The body runs once folder exists, and the destructor clears the variable before the folder
    // goes. The variable belongs to the whole process, so these tests cannot share it with others
    // running at the same time.
    PluginSettings() { setenv("XDG_DATA_HOME", folder.Path().c_str(), 1); }
    ~PluginSettings() override { unsetenv("XDG_DATA_HOME"); }
    TempFolder folder;
};

TEST_F(PluginSettings, OutliveTheInstance) {
    TestPlugin plugin;
    plugin.defaultEditorMode = 2;
    EXPECT_EQ(plugin.GetEditorMode(), 2);
    EXPECT_EQ(plugin.GetDefaultSize().width, 0);
    EXPECT_FALSE(kSurround.Get());
    EXPECT_TRUE(kConfirmationEnabled.Get());

    plugin.SetEditorMode(1);
    plugin.SetDefaultSize({900, 600});
    kSurround.Set(true);
    kConfirmationEnabled.Set(false);
    EXPECT_EQ(plugin.GetEditorMode(), 1);
    EXPECT_EQ(plugin.GetDefaultSize().height, 600);
    EXPECT_TRUE(kSurround.Get());
    EXPECT_FALSE(kConfirmationEnabled.Get());
    plugin.ResetDefaultSize();
    EXPECT_EQ(plugin.GetDefaultSize().height, 0);
    // The editor mode is shared by plug-ins of different names, so it survives the new name. The
    // default size is kept under an attribute that ends in the name.
    plugin.name = "Another";
    EXPECT_EQ(plugin.GetEditorMode(), 1);

    // Writes to the file behind the plug-in's back: the getters have to read it again to answer
    // with the new height, the second number of the pair.
    ChangeConfiguration(GetModuleDataPath(), kGlobalConfiguration, [](RXmlItem& item) {
        item.SetAttribute("EditorMode", "buttons");
        item.SetAttribute("DefaultSizeAnother", "900;601");
    });
    EXPECT_EQ(plugin.GetEditorMode(), 2);
    EXPECT_EQ(plugin.GetDefaultSize().height, 601);
}

TEST_F(PluginSettings, HaveStandardsWhereNoFolderCanBeMade) {
    // A device is not a folder, so nothing can be created below it.
    setenv("XDG_DATA_HOME", "/dev/null", 1);
    const TestPlugin plugin;
    EXPECT_EQ(plugin.GetDefaultSize().width, 0);
    EXPECT_TRUE(kConfirmationEnabled.Get());
}

TEST_F(PluginSettings, NewInstancesStartFromTheDefaultSettings) {
    TestPlugin plugin;
    EXPECT_FALSE(plugin.LoadDefaultSettings());
    // A new plug-in starts with a gain of 1, so the 0.25 found later has to come from the stored
    // settings.
    plugin.gain.value = 0.25;
    plugin.SetDefaultSettingsToCurrent();
    TestPlugin fresh;
    EXPECT_TRUE(fresh.LoadDefaultSettings());
    EXPECT_EQ(fresh.gain.value, 0.25);
}

TEST_F(PluginSettings, ADamagedFileIsPutAsideBeforeItIsReplaced) {
    const std::string path = GetModuleDataPath().ToUTF8() + "/" + kGlobalConfiguration;
    // The stream is a temporary and closes at the end of this statement, so the text is on disk
    // before the plug-in reads it. The element is left unclosed, which makes it invalid XML.
    std::ofstream(path) << "<Configuration EditorMode=\"Knobs\"";
    TestPlugin plugin;
    EXPECT_EQ(plugin.GetEditorMode(), 0);
    // Reading leaves the standards in force; it is after this first write that the damaged text is
    // expected under its new name.
    plugin.SetDefaultSize({5, 6});
    EXPECT_EQ(plugin.GetDefaultSize().height, 6);
    EXPECT_TRUE(std::ifstream(path + ".damaged").good());
}

}  // namespace
