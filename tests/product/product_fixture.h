#pragma once
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "play_through.h"
#include "product/effect_factory.h"
#include "temp_folder.h"

/// The whole plug-in as a host gets it, with a user's folder of its own.
class ProductTest : public testing::Test {
protected:
    static constexpr double kRate = 48000;
    using Settings = std::vector<std::pair<const char*, const char*>>;

    ProductTest() {
        setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
        Renew();
    }
    ~ProductTest() override { unsetenv("XDG_DATA_HOME"); }

    /// Goes on with a new instance.
    void Renew() {
        plugin = CreateBrivokelPlugin();
        plugin->SetHostSampleRate(kRate);
        plugin->InitProcessing();
    }
    int IndexOf(const char* name) const {
        const int index = plugin->FindParameterByNameExact(name);
        EXPECT_GE(index, 0) << name;
        return index;
    }
    /// Sets a parameter as a host does that knows its text.
    void Set(const char* name, const char* text) {
        const int index = IndexOf(name);
        plugin->SetParameter(index, plugin->ParseParameterValueName(index, text), false);
    }
    /// Settings that hold from the first sample on.
    void Start(const Settings& settings) {
        for (const auto& [name, text] : settings) Set(name, text);
        plugin->InitProcessing();
    }
    /// The parameters of the effect itself, without those of the layers around it.
    std::vector<int> GetEffectParameters() const {
        std::vector<int> indices;
        // Hosts have the newer ones behind all others.
        const int last = IndexOf("Shape - Smoothness");
        const int newer = IndexOf("Follower Eq - Equalizer band 1 - Enable 1");
        for (int i = 0; i < plugin->GetParameterCount(); i++) {
            const std::string id = plugin->GetParameterID(i).ToUTF8();
            if (i <= last || i >= newer || id.starts_with("Shape - ")) indices.push_back(i);
        }
        return indices;
    }
    std::string TextOf(const char* name) const {
        return plugin->GetParameterValueName(IndexOf(name)).ToUTF8();
    }

    RXmlItem Save() {
        RXmlItem state("settings");
        plugin->Store(RXmlContext::Store(state));
        return state;
    }
    void Load(RXmlItem state) { plugin->Store(RXmlContext::Load(state)); }

    /// Plays one signal on both channels.
    std::vector<Signal> Play(const Signal& signal, const std::vector<int>& blocks = {256}) {
        return PlayThrough(*plugin, {{0, signal}, {1, signal}}, static_cast<int>(signal.size()), blocks);
    }
    static Signal Sine(double frequency, double amplitude, int length) {
        Signal signal(length);
        for (int i = 0; i < length; i++)
            signal[i] = static_cast<float>(amplitude *
                                           std::sin(2 * std::numbers::pi * frequency * (i + 0.5) / kRate));
        return signal;
    }

    TempFolder folder;
    std::unique_ptr<RAudioPlugin> plugin;
};
