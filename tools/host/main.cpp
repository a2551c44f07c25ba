// A small host for the plug-in: loads it as a music program does and passes sound through it.
#include <chrono>
#include <cstdio>

#include "core/file.h"
#include "core/string_format.h"
#include "host/demonstration.h"
#include "host/editor_window.h"
#include "host/plugin_library.h"
#include "host/wav_file.h"
#include "streams/file_stream.h"
#include "streams/memory_stream.h"
#include "values/units.h"

namespace {

constexpr char kHelp[] =
    R"(usage: ./dev run [OPTIONS] [SONG]

Passes a sound file through the plug-in and writes the result beside it, in place of an earlier one.
Without a file it plays a short phrase that shows what the plug-in does.

  --editor            show the editor while the sound passes through, unheard, until its window
                      is closed; --list and --save then give what was set in it
  --list              show the parameters and their values
  --set "NAME=VALUE"  set a parameter, for example --set "Filter 1 - Frequency=300 Hz";
                      a part of the name is enough when no other parameter has it
  --notes "A3 C4 E4"  play notes to the plug-in, a beat each, over and over
  --load FILE         begin with a saved state
  --save FILE         save the state
  --vst2              use VST 2.4 in place of VST3; values are then numbers from 0 to 1
)";

struct Options {
    std::string song, load, save;
    std::vector<Setting> settings;
    std::vector<int> notes;
    bool editor = false, list = false, help = false;
    PluginLibrary::Interface interface = PluginLibrary::Interface::Vst3;

    // The song is left out, because only PlayPhrase asks this and it runs without one.
    bool HasWishes() const { return !load.empty() || !settings.empty() || !notes.empty(); }
};

RString Text(const std::string& text) {
    return RString::FromUTF8(text);
}

std::vector<int> ReadNotes(const std::string& text) {
    std::vector<int> notes;
    // Each round takes the text up to the next space or comma. "A3, C4" yields A3, then an empty
    // piece between comma and space that is skipped, then C4. Without a further separator,
    // find_first_of gives npos and min turns it into the end of the text.
    for (size_t end, start = 0; start < text.size(); start = end + 1) {
        end = std::min(text.find_first_of(" ,", start), text.size());
        if (end == start) continue;
        const RString name = Text(text.substr(start, end - start));
        const auto note = kNote.read(name);
        // The reader may accept names beyond MIDI's range of 0 to 127, so the limits are checked
        // here.
        if (!note || *note < 0 || *note > 127) throw RException(RStringFormat("\"{0}\" is no note.") << name);
        notes.push_back(static_cast<int>(*note));
    }
    return notes;
}

// Settings add up in the order given, while a repeated --notes, --load or --save replaces the
// earlier one. Arguments behind --help are still read, so a wrong one there throws.
Options ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; i++) {
        const std::string argument = arguments[i];
        // Moves the loop's own index on, so the value is not read again as an option and may
        // itself begin with a dash.
        const auto next = [&]() -> std::string {
            if (++i < count) return arguments[i];
            throw RException(RStringFormat("Something is missing behind {0}.") << Text(argument));
        };
        if (argument == "--help" || argument == "-h") {
            options.help = true;
        } else if (argument == "--editor") {
            options.editor = true;
        } else if (argument == "--list") {
            options.list = true;
        } else if (argument == "--set") {
            const std::string setting = next();
            // Splits at the first equals sign, so a value may contain more of them but a name
            // cannot.
            const size_t equals = setting.find('=');
            if (equals == std::string::npos)
                throw RException(RStringFormat("\"{0}\" is not of the form NAME=VALUE.") << Text(setting));
            options.settings.push_back({setting.substr(0, equals), setting.substr(equals + 1)});
        } else if (argument == "--notes") {
            options.notes = ReadNotes(next());
        } else if (argument == "--load") {
            options.load = next();
        } else if (argument == "--save") {
            options.save = next();
        } else if (argument == "--vst2") {
            options.interface = PluginLibrary::Interface::Vst2;
        } else if (argument.starts_with("-")) {
            throw RException(RStringFormat("There is no option {0}; --help lists them.") << Text(argument));
        } else if (!options.song.empty()) {
            throw RException("One song at a time, please.");
        } else {
            options.song = argument;
        }
    }
    return options;
}

/// Says how far long work is, a few times on one line.
class Progress {
public:
    // Expects the finished part from 0 to 1 and rounds down to tens: 0.37 prints as 30 %. Nothing
    // appears in the first second, so short work stays silent, and a ten already told is not
    // repeated. The output goes to stderr, apart from the results.
    void operator()(double part) {
        const int tens = static_cast<int>(part * 10);
        if (tens == told || std::chrono::steady_clock::now() - begin < std::chrono::seconds(1)) return;
        std::fprintf(stderr, "%s%d %%", told < 0 ? "" : ", ", tens * 10);
        told = tens;
    }
    // Ends the line only when something was written on it.
    ~Progress() {
        if (told >= 0) std::fprintf(stderr, "\n");
    }

private:
    const std::chrono::steady_clock::time_point begin = std::chrono::steady_clock::now();
    int told = -1;
};

std::string ReadFile(const std::string& path) {
    RStdFileStream file(Text(path), RStdFileStream::Mode::Read);
    RMemoryStream bytes;
    file.CopyTo(bytes);
    return std::string(bytes.GetBytes());
}
void WriteFile(const std::string& path, const std::string& bytes) {
    RReplacingFileStream file(Text(path));
    file.Write(bytes.data(), static_cast<int>(bytes.size()));
    file.Commit();
}

// Falls back to the bare number when the plug-in has no text for the value.
void Show(HostedPlugin& plugin, int index) {
    const std::string name = plugin.GetParameterName(index), text = plugin.GetParameterText(index);
    if (text.empty())
        std::printf("%s = %g\n", name.c_str(), plugin.GetParameter(index));
    else
        std::printf("%s = %s\n", name.c_str(), text.c_str());
}

RAudioSampleBuffer LoadSong(const RString& song) {
    if (!RFile::Exists(song)) throw RException(RStringFormat("There is no file {0}.") << song);
    RAudioSampleBuffer sound;
    // The reader's own message need not say which file it means, so it is passed on with the name
    // in front.
    try {
        ReadSong(sound, song);
    } catch (const RException& exception) {
        throw RException(RStringFormat("{0} cannot be read. {1}") << song << exception.GetMessage());
    }
    return sound;
}

void RunEditor(HostedPlugin& plugin, const Options& options) {
    // Created before the sound is loaded, so a missing display is reported at once.
    HostWindow window;
    const RAudioSampleBuffer sound = options.song.empty() ? MakePhrase(1) : LoadSong(Text(options.song));
    // ShowEditor returns only when the user has closed the window, so the work handed over here
    // lasts as long as the editor is open.
    PlayDuring(plugin, options.notes, sound, [&] { ShowEditor(plugin, window); });
}

void PassSong(HostedPlugin& plugin, const Options& options) {
    const RString song = Text(options.song);
    RAudioSampleBuffer sound = LoadSong(song);
    // Perform works in place: the buffer that held the song holds the result afterwards.
    Perform(plugin, {.notes = options.notes}, sound, Progress());
    // "song.wav" becomes "song-filtered.wav", so the source is not overwritten.
    const RString result = RPath::RemoveExtension(song) + "-filtered.wav";
    WriteWavFile(sound, result);
    std::printf("The result is in %s\n", result.ToUTF8().c_str());
}

void PlayPhrase(HostedPlugin& plugin, const Options& options) {
    const std::vector<Passage> own = {{"with your settings", {}}};
    // The demonstration sets parameters itself and would override what the user asked for. With
    // wishes of their own, users hear the phrase once, in a single passage without moves.
    const std::vector<Passage>& passages = options.HasWishes() ? own : GetDemonstration();
    Performance performance{.notes = options.notes};
    for (size_t i = 0; i < passages.size(); i++)
        for (const Move& move : passages[i].moves) {
            Move later = move;
            // Moves count from the start of their passage, while the performance counts from the
            // start of the sound. A move at 1 s in the third passage lands at 2 * 4 + 1 = 9 s.
            later.seconds += i * Passage::kSeconds;
            performance.moves.push_back(later);
        }
    // One phrase for each passage keeps the sound as long as the moves: seven passages make 28
    // seconds.
    RAudioSampleBuffer sound = MakePhrase(static_cast<int>(passages.size()));
    Perform(plugin, performance, sound, Progress());

    std::printf("%s is a filter that moves. The same two bars, and how bright they sound:\n\n",
                plugin.name.c_str());
    for (size_t i = 0; i < passages.size(); i++) {
        const double start = i * Passage::kSeconds;
        std::printf("  %2.0f s  %s  %s\n", start, DrawBrightness(sound, start, Passage::kSeconds).c_str(),
                    passages[i].what);
    }
    const RString path = RPath::CombineWithDirectoryOf(Text(platform::GetOwnPath()), "phrase.wav");
    WriteWavFile(sound, path);
    std::printf("\nListen to it: %s\nYour own sound: ./dev run song.wav (more with --help)\n",
                path.ToUTF8().c_str());
}

void Run(const Options& options) {
    // The plug-in library is looked for beside this program, whatever the current directory is.
    const RString library = RPath::CombineWithDirectoryOf(Text(platform::GetOwnPath()), "Brivokel.so");
    const PluginLibrary plugins(library.ToUTF8(), options.interface);
    // Declared after the library, so it is destroyed first, while the library object still exists.
    const auto plugin = plugins.Open();

    // The state comes before the settings, so that --set changes what was loaded and not the other
    // way round.
    if (!options.load.empty() && !plugin->LoadState(ReadFile(options.load)))
        throw RException(RStringFormat("{0} holds no state of this plug-in.") << Text(options.load));
    for (const Setting& setting : options.settings) Set(*plugin, setting);
    // A block of 0 frames carries no sound, but values set above may wait for the next block;
    // without it the lines below could show old ones.
    plugin->Process({});  // brings the parameters
    // Prints the full name, so someone who gave only a part of it sees which parameter was meant.
    for (const Setting& setting : options.settings) Show(*plugin, FindParameter(*plugin, setting.name));
    // Has to run before the list and the saving, which report what the user changed in the editor.
    if (options.editor) RunEditor(*plugin, options);
    if (options.list)
        for (int i = 0; i < plugin->GetParameterCount(); i++) Show(*plugin, i);
    if (!options.save.empty()) {
        WriteFile(options.save, plugin->SaveState());
        std::printf("The state is in %s\n", options.save.c_str());
    }

    // The editor has already had its sound. Otherwise a song is processed even beside --list or
    // --save, while the phrase plays only when neither was asked for.
    if (options.editor) return;
    if (!options.song.empty())
        PassSong(*plugin, options);
    else if (!options.list && options.save.empty())
        PlayPhrase(*plugin, options);
}

}  // namespace

// Errors raised as RException anywhere below end here as one line on stderr and exit code 1.
int main(int count, char** arguments) {
    try {
        const Options options = ReadOptions(count, arguments);
        if (options.help)
            std::printf("%s", kHelp);
        else
            Run(options);
        return 0;
    } catch (const RException& exception) {
        std::fprintf(stderr, "%s\n", exception.GetMessage().ToUTF8().c_str());
        return 1;
    }
}
