/*
 * Lays out, byte for byte, what a VST 2.4 host and a plug-in hand each other in memory. The host
 * drives an instance through the function pointers in Effect, where the dispatcher takes an
 * Operation as its number; the plug-in calls back through a Callback with a HostOperation. Notes
 * travel as an EventList of Event records and the song position as a TimeInfo. Both sides are
 * built separately, so fields must keep their order, width and padding; the assertions catch a
 * change of the sizes they check.
 */
#pragma once
#include <cstddef>
#include <cstdint>

/// The binary contract with VST 2.4 hosts: records, operation numbers and flags. Plain C on both sides.
namespace vst2 {

struct Effect;
using Callback = intptr_t (*)(Effect* effect, int32_t operation, int32_t index, intptr_t value, void* pointer,
                              float option);

/// What the host sees of one instance. The plug-in allocates it zeroed and frees it when the host closes the
/// effect.
struct Effect {
    int32_t magic;
    Callback dispatcher;
    void (*process)(Effect*, float** inputs, float** outputs, int32_t frames);
    void (*setParameter)(Effect*, int32_t index, float value);
    float (*getParameter)(Effect*, int32_t index);
    int32_t programCount, parameterCount, inputCount, outputCount;
    int32_t flags;
    intptr_t hostReserved[2];
    int32_t latency;
    int32_t obsolete[2];
    float obsoleteRatio;
    void* object;
    void* user;
    int32_t uniqueId, version;
    void (*processReplacing)(Effect*, float** inputs, float** outputs, int32_t frames);
    void (*processDouble)(Effect*, double** inputs, double** outputs, int32_t frames);
    uint8_t reserved[56];
};
// Holds with 8-byte pointers and alignment: four bytes of padding follow magic and flags, which
// puts object at 96, user at 104 and uniqueId at 112.
static_assert(sizeof(Effect) == 192 && offsetof(Effect, uniqueId) == 112);

constexpr int32_t kMagic = 0x56737450;
enum EffectFlags : int32_t {
    kHasEditor = 0x1,
    kCanReplace = 0x10,
    kStateIsChunk = 0x20,
    kIsInstrument = 0x100,
};

/// Host to plug-in.
enum class Operation : int32_t {
    // The numbers cross the binary border as they are, so an entry must keep its value and gaps
    // such as 9 must stay open.
    Open = 0,
    Close = 1,
    SetProgram = 2,
    GetProgram = 3,
    SetProgramName = 4,
    GetProgramName = 5,
    GetParameterLabel = 6,
    GetParameterDisplay = 7,
    GetParameterName = 8,
    SetSampleRate = 10,
    SetBlockSize = 11,
    MainsChanged = 12,
    EditGetRectangle = 13,
    EditOpen = 14,
    EditClose = 15,
    EditIdle = 19,
    Identify = 22,
    GetChunk = 23,
    SetChunk = 24,
    ProcessEvents = 25,
    CanBeAutomated = 26,
    TextToParameter = 27,
    GetProgramNameIndexed = 29,
    GetInputProperties = 33,
    GetOutputProperties = 34,
    GetCategory = 35,
    SetSpeakerArrangement = 42,
    SetBypass = 44,
    GetEffectName = 45,
    GetVendorString = 47,
    GetProductString = 48,
    GetVendorVersion = 49,
    CanDo = 51,
    GetTailSize = 52,
    GetParameterProperties = 56,
    GetInterfaceVersion = 58,
    EditKeyDown = 59,
    EditKeyUp = 60,
    GetSpeakerArrangement = 69,
};
constexpr intptr_t kIdentity = 0x4E764566;
constexpr intptr_t kInterfaceVersion = 2400;
constexpr intptr_t kCategoryEffect = 1;

/// Plug-in to host.
enum class HostOperation : int32_t {
    Automate = 0,
    Version = 1,
    WantMidi = 6,
    GetTime = 7,
    ProcessEvents = 8,
    IoChanged = 13,
    SizeWindow = 15,
    GetProcessLevel = 23,
    BeginEdit = 43,
    EndEdit = 44,
};
constexpr intptr_t kOffline = 4;  // a process level

struct EditorRectangle {
    int16_t top, left, bottom, right;
};

struct Event {
    int32_t type, recordSize, frame, flags;
};
constexpr int32_t kMidiType = 1;

// Starts with the fields of Event, so a list can point to it as one; check type against kMidiType
// before casting back.
struct MidiEvent : Event {
    int32_t noteLength, noteOffset;
    uint8_t bytes[4];
    int8_t detune;
    uint8_t offVelocity;
    uint8_t reserved[2];
};
static_assert(sizeof(MidiEvent) == 32);

/// Followed in memory by further pointers when `count` asks for them.
struct EventList {
    int32_t count;
    intptr_t reserved;
    // Declared with one element but indexed up to count: with 8-byte pointers the third pointer
    // lies at 16 + 2 * 8 = 32, beyond the 24 bytes of the struct, so whoever builds a longer list
    // must allocate the extra room.
    Event* events[1];
};
static_assert(offsetof(EventList, events) == 16);

struct TimeInfo {
    double framePosition, sampleRate, nanoseconds, quarterNotes, tempo, barStart, cycleStart, cycleEnd;
    int32_t beatsPerBar, beatUnit, smpteOffset, smpteRate, framesToClock, flags;
};
static_assert(sizeof(TimeInfo) == 88);
enum TimeFlags : int32_t {
    kTransportChanged = 0x1,
    kTransportPlaying = 0x2,
    kCycleActive = 0x4,
    kRecording = 0x8,
    // A Valid bit vouches for its fields in TimeInfo; without the bit their contents mean nothing,
    // so test it before reading them.
    kQuarterNotesValid = 0x200,
    kTempoValid = 0x400,
    kBarStartValid = 0x800,
    kCycleValid = 0x1000,
    kTimeSignatureValid = 0x2000,
};

struct PinProperties {
    char label[64];
    int32_t flags, arrangement;
    char shortLabel[8];
    uint8_t reserved[48];
};
static_assert(sizeof(PinProperties) == 128);

struct Speaker {
    float azimuth, elevation, radius, reserved;
    char name[64];
    int32_t type;
    uint8_t future[28];
};
struct SpeakerArrangement {
    int32_t type, channelCount;
    Speaker speakers[8];
};
// Eight bytes of header and eight speakers of 112 bytes: 8 + 8 * 112 = 904.
static_assert(sizeof(SpeakerArrangement) == 904);

}  // namespace vst2
