#pragma once
#include <array>
#include <cstdint>

#include "core/array.h"
#include "core/atomic_value.h"

/// Where the host's song stands. Positions count quarter notes.
struct RTimeInfo {
    double tempo = 120;  // beats per minute
    double songPosition = 0;
    double barStart = 0;
    int numerator = 4, denominator = 4;
};

/// The transport as the host adapters write it for every block.
struct RTransport : RTimeInfo {
    double cycleStart = -1, cycleEnd = -1;  // -1 without a loop
    bool playing = false;
    bool changed = false;         // it has started or stopped with this block
    bool positionJumped = false;  // while it plays
};

struct RMIDINoteEvent {
    int delta = 0;    // sample offset in the block
    double time = 0;  // quarter notes
    uint8_t channel = 0, note = 0;
    double velocity = 0;
    bool on = false;
    // Filled in by the processor that counts the notes, with this event counted.
    int heldOnNote = 0, heldOnChannel = 0;
    bool sustain = false;
};

/// Receives MIDI, one operation for each kind of event, and passes every event on to its sub-processors.
/// `delta` is a sample offset in the block, `time` a position in quarter notes; channels count from 0.
class RMIDIProcessorBase {
public:
    static constexpr uint8_t kWholeChannel = 255;

    RMIDIProcessorBase() = default;
    RMIDIProcessorBase(const RMIDIProcessorBase&) = delete;
    RMIDIProcessorBase& operator=(const RMIDIProcessorBase&) = delete;
    virtual ~RMIDIProcessorBase() = default;

    virtual void ProcessNote(const RMIDINoteEvent& event);
    virtual void ProcessAllNotesOff(int delta, double time);
    virtual void ProcessMonoMode(int delta, double time, uint8_t channel);
    /// The note is `kWholeChannel` for channel pressure; pressures are 0 to 1.
    virtual void ProcessAftertouch(int delta, double time, uint8_t channel, uint8_t note, double pressure);
    virtual void ProcessProgramChange(int delta, double time, uint8_t channel, uint8_t program);
    /// 0 to 1.
    virtual void ProcessVolume(int delta, double time, uint8_t channel, double volume);
    /// -1 to 1.
    virtual void ProcessPan(int delta, double time, uint8_t channel, double pan);
    /// -1 to 1.
    virtual void ProcessPitchBend(int delta, double time, uint8_t channel, double bend);
    /// 0 to 1; returns whether somebody handled the controller.
    virtual bool ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller,
                                       double value);

    RArray<RMIDIProcessorBase*> subProcessors;    // not owned
    uint32_t channelMask = 0xFFFFFFFF;            // bit n: takes events of channel n
    const RAtomicValue<bool>* enabled = nullptr;  // null: always

    // The last ones that came, on whichever channel; known to the thread that plays alone.
    double lastVolume = 0.5, lastPan = 0, lastBend = 0;

private:
    template <class Call>
    void PassOn(uint8_t channel, Call&& call);
};

/// Root of a tree of MIDI receivers: decodes the host's bytes and knows which notes are held.
class RMIDIProcessor : public RMIDIProcessorBase {
public:
    static constexpr uint8_t kSustainController = 64;

    void ProcessAllNotesOff(int delta, double time) override;
    bool ProcessMIDIController(int delta, double time, uint8_t channel, uint8_t controller,
                               double value) override;
    /// Decodes one short message of 3 bytes; returns whether it was of a kind handled here.
    bool ProcessMIDIEvent(int delta, const uint8_t* bytes);
    /// Counts a note that a host sent in structured form, then passes it to `ProcessNote`.
    void ProcessNotePerform(RMIDINoteEvent event);
    /// Notes of the channel that are released while its pedal is down sound on until it comes up.
    void MoveSustainPedal(int delta, double time, uint8_t channel, bool down);

    /// By a key or the pedal.
    bool IsAnyNoteHeld() const;

    void SendNote(int delta, uint8_t channel, uint8_t note, double velocity, bool on);
    /// Takes a message of 4 bytes; there is no output here.
    virtual void SendMIDIEvent(int delta, const uint8_t* message);

    RTransport transport;
    /// The rate at which the plug-in processes: the host's rate times the upsampling factor.
    RAtomicValue<double> sampleRate = 44100.0;

private:
    static constexpr int kChannels = 17;  // the last one only through structured events
    static constexpr int kNotes = 128;
    struct Channel {
        std::array<int, kNotes> held{}, pendingOff{};
        int heldNotes = 0;
        bool sustain = false;
    };
    bool DecodeMIDIEvent(int delta, const uint8_t* bytes);
    void ReleaseNote(int delta, double time, uint8_t channel, uint8_t note);

    std::array<Channel, kChannels> channels;
};
