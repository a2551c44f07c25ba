#pragma once
#include "audiofile/sample_buffer.h"
#include "core/string.h"
#include "host/hosted_plugin.h"

/// A parameter, by name or by a part of it that no other has, and the value that it gets.
struct Setting {
    std::string name, value;
};
struct Move {
    double seconds;
    std::vector<Setting> settings;
    std::string state;              // what `ChangeState` gets, if anything
    std::vector<MidiMessage> midi;  // played with the next block
};

/// What happens to the plug-in while a sound passes through it. The song runs at 120 beats a minute.
struct Performance {
    std::vector<Move> moves;  // in order
    std::vector<int> notes;   // a beat each, over and over
};

/// The parameter's index. Throws when the name fits none or several.
int FindParameter(HostedPlugin& plugin, const std::string& name);
void Set(HostedPlugin& plugin, const Setting& setting);
/// Puts the attributes and elements of an XML text in the place of those in the plug-in's state: for what no
/// parameter holds, such as which parameters a modulator moves.
void ChangeState(HostedPlugin& plugin, const std::string& xml);

/// Passes a sound of one or two channels through the plug-in. The result is in time with what went in.
/// `progress` is told the finished part, 0 to 1, again and again.
void Perform(HostedPlugin& plugin, const Performance& performance, RAudioSampleBuffer& sound,
             const std::function<void(double)>& progress);
/// Passes the sound through the plug-in at its true speed, over and over, on another thread while `work`
/// runs.
void PlayDuring(HostedPlugin& plugin, const std::vector<int>& notes, const RAudioSampleBuffer& sound,
                const std::function<void()>& work);
