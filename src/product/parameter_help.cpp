/*
 * Holds the help texts of the parameters as tables of string constants. An entry has no key: its
 * position is the link to its parameter, and Parameters::Fill pairs row i of a settings table with
 * text i here, translates the text and hands it to the record. Four entries of the filter's table
 * share one text with placeholders, which Fill completes afterwards. The header has to stay
 * included: it declares the tables extern and gives their lengths, and without it these constants
 * would be visible in this file only.
 */
#include "product/parameter_help.h"

#include <iterator>

/// For the setting that the range belongs to: {0} at the beginning of a text, {1} within it.
static constexpr const char* kRangeHelp =
    "<name>{0} range</name> controls to which extent the {1} is modulated. With 0% no modulation occurs and "
    "the filter {1} is defined by <reference>{0}</reference> parameter only. If you increase the range "
    "however, the filter {1} will cycle around the central {1} according to the control signal "
    "(LFO/follower). Values above 0% make the filter {1} ABOVE its center when the control signal is above 0 "
    "and vice versa. Values below 0% make the filter {1} BELOW its center when the control signal is above 0 "
    "and vice versa. This makes it easy to modulate each parameter differently.";

// Follows the order of `kOutput` in parameters.cpp. The texts describe the stages of
// ROutputSection::Process, which saturates, then applies the gain and clips last, so a new order
// there needs new words here. Pieces without a comma between them become one string, which is why
// a piece ends with a space where its sentence goes on. Without the comma after the gain's text,
// entry 2 would hold two texts and entry 3 would be null.
constexpr const char* kOutputHelp[] = {
    "<name>Dry/wet</name> defines ratio between dry and wet signals. 100% means fully processed, 0% means no "
    "processing at all. Note that values in between may causes some phase shifting effects.",
    "<name>Saturation</name> controls the output saturation performed before the output gain. This "
    "saturation algorithm is different to the algorithm used in filter output section. This way you can also "
    "combine both filter and output saturation to get even dirtier sound.",
    "<name>Gain</name> defines output gain being applied after saturation and before the output clipper. "
    "This parameter should be used to adjust the output level, however since the output clipper is located "
    "after this stage, it can also be used to control level of output clipping (if requested at all).",
    "<name>Clipping</name> enables an optional clipper being the completely last item in the chain. It can "
    "be used to remove potential peaks the filter may cause especially with wild settings. As a hard clipper "
    "it can also be used as another distortion stage, however be cautious with it.",
};

// Has one entry for each row of `kFilter`, from the panel at 0 to the MIDI offset at 17. Every
// filter uses the same texts, so none of them can name a filter's number. The shared range text
// stands at 7, 9, 11 and 13, right behind the texts of frequency, resonance, gain and character,
// because a range's record follows that of its setting. Fill puts names into these four only;
// braces in another entry would stay as they are.
constexpr const char* kFilterHelp[] = {
    "<name>Filter panel</name> contains settings for the particular filter.",
    "<name>Drive</name> controls input distortion of the filter. This creates higher harmonics, which are "
    "then processed with the original signal through the filter. Usually the drier the input signal is, the "
    "more drive may be used to make the signal richer before any filtering occurs. When applied on already "
    "rich signal, the results may simply be too dirty. However when applied on a rich yet harmonic signal "
    "(such as a sawtooth wave), only existing harmonics will be added, so the effect won't be in creating "
    "additional harmonics and rather changing their levels resulting in a different spectrum. It is highly "
    "advised to use the plugin's upsampling feature in order to minimize disharmonic components created by "
    "aliasing.",
    "<name>Drive mode</name> controls input distortion character. Essentially this controls the levels of "
    "different harmonics.",
    "<name>Saturation</name> controls the output saturation performed before the output gain. This provides "
    "another enrichment performed after the filtering.<example>For example, you may have a simple sine wave "
    "on the input, processed through the input distorting, which adds several harmonics. A filtering using a "
    "low-pass filter may then remove most of the higher harmonics content. Saturation may then be used to "
    "generate some of the harmonics back.</example>",
    "<name>Output gain</name> defines output gain applied after the filter. This could be useful for "
    "controlling input to next stages - next filter, global saturation. The rule of thumb is - the higher "
    "the <reference>Drive</reference> or filter <reference>Gain</reference>, the lower this output gain "
    "should be to compensate. <example>For example, you may set a high drive followed by a Sub-X with high "
    "gain in the first filter. Its' input distortion will generate lots of higher harmonics as well as "
    "change the output level, and the filter would increase the level even more. This could easily be more "
    "than +20dB, which when fed to the following filter's distortion or global saturation, may be unusable "
    "as each of these nonlinear processors would be immediately overdriven. Therefore you can use output "
    "gain to compensate for this. </example>",
    "<name>Clip</name> enables an optional clipper placed after the filter's output gain. It can be used to "
    "remove potential peaks the filter may cause especially with wild settings. As a hard clipper it can "
    "also be used as another distortion stage, however be cautious with it.",
    "<name>Frequency</name> controls filter central frequency.",
    kRangeHelp,
    "<name>Resonance</name> controls the filter central resonance. Note that it is used only for some "
    "filters.",
    kRangeHelp,
    "<name>Gain</name> controls the central gain of the filter. Note that it is used only for some filters.",
    kRangeHelp,
    "<name>Character</name> controls the central character of the filter. Note that it is used only for some "
    "filters. Character affects some additional filter specific features, such as dispersion of harmonics. "
    "For polymorph filters character actually controls the internal structure of the filter and any change "
    "to this value completely changes the algorithm providing maximum unique sound combinations. Therefore "
    "character modulation is not available for polymorph filters.",
    kRangeHelp,
    "<name>Trim</name> defines minimum of the control signal (LFO/follower), which will set the minimum "
    "filter values. This is a very specific feature, which essentially modifies the processing and finds its "
    "use in several aplications, such as wobbling basses.<example>For example, set a full saw shape in the "
    "LFO and let it modulate the filter frequency of a LP filter. This makes the filter change create the "
    "obvious saw low-pass filtering. However it turns out that keeping the minimum filter frequency longer "
    "isn't a bad idea at all. To do this just increase the trim parameter. You can imagine that it cuts off "
    "the bottom of each saw.</example>",
    "<name>Quality</name> controls the ratio between audio quality and CPU requirements.",
    "<name>Type</name> defines type of the filter. Note that different filters may consume different amounts "
    "of CPU. <value>Low-pass, high-pass, band-pass and notch</value> filters are available with slopes from "
    "6dB/oct to 120dB/oct. <value>Peak and shelf</value> filters are similar to those used in equalizers. "
    "<p><value>Harmonics</value> filters are complex combinations of peak filters designed to process "
    "multiple harmonics of the base frequency. <value>Linear</value> harmonics filters affect linear "
    "multiplies of the base frequency, while normal harmonics filters only affect power-2 multiplies, hence "
    "octaves above the base. <value>Swap</value> versions cause inverted gain for odd and even harmonics. "
    "<p><value>Sub-X, over-X and band-X</value> filters are specialized complex combinations of other "
    "filters originally designed for wobbling basses. <p><value>Formant</value> filters are filters "
    "emphasizing vowel sounds. <p><value>Comb and diffuser</value> filters are complex comb filtering "
    "processors with pretty wild and fat response. <p><value>Polymorph</value> filters are generic "
    "polymorphic filters, which change its internal structure according to <reference>character</reference> "
    "parameter and provide a huge number of unique sound combinations. However these are also the most "
    "computationally demanding.",
    "",
};

// Goes with the rows of `kFollower`, the panel first and the side-chain switch last. Its length is
// the distance from FollowerPanel to OscillatorPanel, so a new parameter needs a place between
// those two, a row and a text, all at the same position. With only the row added, the comparison
// of sizes in Fill stops the build. Two texts in the wrong order would pass, as nothing compares a
// text with its parameter's name.
constexpr const char* kFollowerHelp[] = {
    "<name>Follower panel</name> contains parameters of the input level follower.",
    "<name>Depth</name> defines how much the level follower controls the filters. For 0% the filters are "
    "fully LFO based. For 100% the LFO is disabled and only follower is relevant.",
    "<name>Attack</name> defines level follower attack time, thus how quickly the level can rise.",
    "<name>Release</name> defines level follower release time, thus how quickly the level can fall.",
    "<name>RMS length</name> defines window length used for smoothing the input. In most cases the input "
    "waveform contains lots of separate peaks and short transients. RMS can be used to smoothen them out.",
    "<name>Max level</name> defines the maximum level assumed on the input, which causes the filters to have "
    "maximum frequency, Q and gain.",
    "<name>Side-chain button</name> enables the side-chain for the follower. Normally the follower is driven "
    "by the same signal which is filtered. By enabling this option you can plug anything into the plugin's "
    "sidechain and follower will be driven by the level of it.",
};

// Entry 1 has to stay although Fill does not read it, since the row at that position in
// `kOscillator` has a null key and is skipped. Taken out, it would move the text on phase
// difference from 2 to 1, away from its record at OscillatorPanel + 2. The table ends before Sync,
// so parameters from there on get no text here.
constexpr const char* kOscillatorHelp[] = {
    "<name>LFO panel</name> contains parameters of the low-frequency oscillator.",
    "",  // the rate brings its own
    "<name>Phase difference</name> defines phase difference between particular channels. This is very simple "
    "and often practical way to accomplish some kind of stereo expansion.",
    "<name>Invert button</name> inverts the oscillator shape vertically.",
};

// The header fixes the length of each table, and entries left out at the end become null. So a
// look at the last one is enough: with three texts in a table of four, entry 3 is null and the
// build stops. One text too many is rejected by the compiler itself. A null written further up
// would pass. The tables have to be constexpr to be read at this point.
static_assert(*std::rbegin(kOutputHelp) && *std::rbegin(kFilterHelp) && *std::rbegin(kFollowerHelp) &&
                  *std::rbegin(kOscillatorHelp),
              "a parameter has no text");
