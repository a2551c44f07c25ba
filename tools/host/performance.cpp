/*
 * Drives a hosted plug-in by a script: settings, state changes, MIDI and a repeating row of notes
 * are handed over while a sound runs through it in blocks. Performer holds the running state of
 * one such pass. Perform uses it without waiting and writes the result back into the sound;
 * PlayDuring uses it in real time on a second thread and drops what comes out. The plug-in starts
 * when a Performer is made and stops when it goes, so blocks can be played only in between.
 */
#include "host/performance.h"

#include <algorithm>
#include <functional>
#include <thread>

#include "core/string_format.h"
#include "streams/memory_stream.h"
#include "xml/xml_item.h"

namespace {
constexpr double kBeatsPerSecond = 2;

RString Text(const std::string& text) {
    return RString::FromUTF8(text);
}
std::string Lowered(const std::string& text) {
    return Text(text).ToLowerCopy().ToUTF8();
}
}  // namespace

// Compares without regard to case. A full match wins at once, even after partial ones: "mix" finds
// "Mix" though "Reverb Mix" came before it. Partial matches are gathered and do only when there is
// exactly one.
int FindParameter(HostedPlugin& plugin, const std::string& name) {
    std::vector<int> found;
    for (int i = 0; i < plugin.GetParameterCount(); i++) {
        const std::string candidate = Lowered(plugin.GetParameterName(i));
        if (candidate == Lowered(name)) return i;
        if (candidate.find(Lowered(name)) != std::string::npos) found.push_back(i);
    }
    if (found.empty()) throw RException(RStringFormat("There is no parameter \"{0}\".") << Text(name));
    if (found.size() == 1) return found[0];
    RString examples;
    for (size_t i = 0; i < std::min<size_t>(found.size(), 3); i++)
        examples += "\n  " + Text(plugin.GetParameterName(found[i]));
    throw RException(RStringFormat("\"{0}\" fits {1} parameters, for example:{2}")
                     << Text(name) << static_cast<int>(found.size()) << examples);
}

void Set(HostedPlugin& plugin, const Setting& setting) {
    const int index = FindParameter(plugin, setting.name);
    plugin.SetParameter(index, plugin.ParseParameter(index, setting.value));
}

// The plug-in's state is read as compressed XML, the changes as plain text. Attributes of the root
// are set one by one, but an element replaces the whole one of its name, so whatever it leaves out
// is gone from the state.
void ChangeState(HostedPlugin& plugin, const std::string& xml) {
    const auto read = [](const std::string& bytes, auto load) {
        RMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
        RXmlItem item;
        load(item, stream);
        return item;
    };
    RXmlItem state = read(plugin.SaveState(), std::mem_fn(&RXmlItem::LoadFromCompressedStream));
    const RXmlItem changes = read(xml, [](RXmlItem& item, RStream& text) { item.LoadFromStream(text); });
    for (const auto& attribute : changes.GetAttributes()) state.SetAttribute(attribute.name, attribute.value);
    for (const RXmlItem& item : changes.GetSubItems()) state.GetOrAddSubItem(item.GetName()) = item;
    RMemoryStream changed;
    state.SaveToCompressedStream(changed);
    if (!plugin.LoadState(std::string(changed.GetBytes()))) throw RException("The plug-in took no state.");
}

namespace {

constexpr int kBlock = 512;

/// Keeps the plug-in running, and plays it one block after the other.
class Performer {
public:
    // The block keeps raw pointers into `in` and `out`, so neither may be resized later.
    Performer(HostedPlugin& plugin, const Performance& performance, const RAudioSampleBuffer& sound)
        : plugin(plugin),
          performance(performance),
          sound(sound),
          in(sound.ChannelCount(), std::vector<float>(kBlock)),
          out(in) {
        const int channels = sound.ChannelCount();
        if (channels < 1 || channels > 2)
            throw RException(RStringFormat("The sound has {0} channels; the plug-in takes one or two.")
                             << channels);
        // The channels are settled before the start, because a plug-in may switch on its buses
        // there.
        plugin.SetChannels(channels, channels);
        plugin.Start(sound.sampleRate, kBlock);
        for (int c = 0; c < channels; c++) {
            block.inputs[0].push_back(in[c].data());
            block.outputs[0].push_back(out[c].data());
        }
        block.song.playing = true;
    }
    ~Performer() { plugin.Stop(); }

    /// Gives the channels that came out. Silence follows the sound's end.
    const std::vector<std::vector<float>>& Play(int start, int frames) {
        const double framesPerBeat = sound.sampleRate / kBeatsPerSecond;
        // A sound that is played over and over comes back to 0 here, and the notes begin again
        // with it. The moves do not: each is made once.
        if (start == 0) beat = 0;
        block.frames = frames;
        block.song.quarterNotes = start / framesPerBeat;
        block.midi.clear();
        // Moves wait for the start of a block: at 48000 Hz one at 0.01 s is due at frame 480 and
        // comes with the block at 512. The frames in its MIDI count from that block's start.
        for (; move != performance.moves.end() && move->seconds * sound.sampleRate <= start; ++move) {
            if (!move->state.empty()) ChangeState(plugin, move->state);
            for (const Setting& setting : move->settings) Set(plugin, setting);
            block.midi.insert(block.midi.end(), move->midi.begin(), move->midi.end());
        }
        // Handles one beat in a block at most. At 48000 Hz beat 1 falls on frame 24000, which is
        // frame 448 of the block that starts at 23552. The note before it ends on the same frame,
        // ahead of the new one.
        if (!performance.notes.empty() && start + frames > beat * framesPerBeat) {
            const int frame = std::max(static_cast<int>(beat * framesPerBeat) - start, 0);
            if (pitch >= 0) block.midi.push_back({frame, {0x80, static_cast<uint8_t>(pitch), 0}});
            pitch = performance.notes[beat++ % performance.notes.size()];
            block.midi.push_back({frame, {0x90, static_cast<uint8_t>(pitch), 100}});
        }
        for (int c = 0; c < sound.ChannelCount(); c++)
            for (int i = 0; i < frames; i++)
                in[c][i] = start + i < sound.Length() ? sound.Channel(c)[start + i] : 0;
        plugin.Process(block);
        return out;
    }

private:
    HostedPlugin& plugin;
    const Performance& performance;
    const RAudioSampleBuffer& sound;
    std::vector<std::vector<float>> in, out;
    SoundBlock block{.inputs = {{}}, .outputs = {{}}};
    std::vector<Move>::const_iterator move = performance.moves.begin();
    // `pitch` is the note that sounds, or -1 before the first.
    int beat = 0, pitch = -1;
};

}  // namespace

void Perform(HostedPlugin& plugin, const Performance& performance, RAudioSampleBuffer& sound,
             const std::function<void(double)>& progress) {
    // Has to come before the Performer, whose start may already tell the plug-in how it will be
    // run.
    plugin.isOffline = true;
    Performer performer(plugin, performance, sound);
    // The additional frames push out what the plug-in still holds back at the sound's end.
    const int latency = plugin.GetLatency(), end = sound.Length() + latency;
    for (int start = 0; start < end; start += kBlock) {
        const int frames = std::min(kBlock, end - start);
        const auto& out = performer.Play(start, frames);
        // Drops the first `latency` frames. With 700, the block at 0 gives nothing, and frame 188
        // of the block at 512 becomes frame 0 of the sound. Writing in place works because Play
        // has read this block's input by now, and writing never gets ahead of reading.
        for (int c = 0; c < sound.ChannelCount(); c++)
            for (int i = std::max(latency - start, 0); i < frames; i++)
                sound.Channel(c)[start + i - latency] = out[c][i];
        progress(double(start + frames) / end);
    }
}

void PlayDuring(HostedPlugin& plugin, const std::vector<int>& notes, const RAudioSampleBuffer& sound,
                const std::function<void()>& work) {
    const Performance performance{.notes = notes};
    Performer performer(plugin, performance, sound);
    // Declared after the performer, so it is stopped and joined first, even when `work` throws.
    // Only then does the performer stop the plug-in.
    const std::jthread player([&](const std::stop_token& stop) {
        // At least one block, so that the remainder below never divides by zero. A shorter sound
        // is filled up with silence.
        const int length = std::max(sound.Length(), kBlock);
        const auto begin = std::chrono::steady_clock::now();
        for (int64_t played = 0; !stop.stop_requested();) {
            // The last block is cut at the end, so that the next one starts at exactly 0.
            const int start = static_cast<int>(played % length), frames = std::min(kBlock, length - start);
            performer.Play(start, frames);
            played += frames;
            // Counts from the beginning and not from the last block, so that delays do not add up.
            std::this_thread::sleep_until(begin +
                                          std::chrono::duration<double>(double(played) / sound.sampleRate));
        }
    });
    work();
}
