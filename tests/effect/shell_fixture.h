/*
 * Gives a test a temporary user's folder, creates plug-ins that store their files there, and turns
 * their states into XML items and text that can be compared.
 */
#pragma once
#include <gtest/gtest.h>

#include "effect/plugin_shell.h"
#include "small_effect.h"
#include "streams/memory_stream.h"
#include "temp_folder.h"

/// Makes plug-ins around the small effect, with a user's folder of their own.
class ShellTest : public testing::Test {
protected:
    using Plugin = RSundrelAudioEffectPlugin;
    // The folder member exists before this body runs, and the variable has to be set before the
    // first Create.
    ShellTest() { setenv("XDG_DATA_HOME", folder.Path().c_str(), 1); }
    ~ShellTest() override { unsetenv("XDG_DATA_HOME"); }

    static std::unique_ptr<Plugin> Create() { return Plugin::Create(&SmallEffect::Entry); }
    static SmallEffect& EffectOf(Plugin& plugin) { return static_cast<SmallEffect&>(plugin.GetEffect()); }
    static RXmlItem Save(RAudioPlugin& plugin) {
        RXmlItem state("settings");
        plugin.Store(RXmlContext::Store(state));
        return state;
    }
    // Takes a copy, so the caller can load the same state again.
    static void Load(RAudioPlugin& plugin, RXmlItem state) { plugin.Store(RXmlContext::Load(state)); }
    static std::string Text(const RXmlItem& item) {
        RMemoryStream stream;
        item.SaveToStream(stream);
        return std::string(stream.GetBytes());
    }

    TempFolder folder;
};
