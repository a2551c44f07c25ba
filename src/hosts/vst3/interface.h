/*
 * Fixes the structures and function tables through which a VST3 host and the plug-in call each
 * other. Each interface carries a sixteen-byte kId; a caller hands one to queryInterface and gets
 * a pointer whose functions it then calls by position. The host starts at the factory, and for
 * each block of audio passes a ProcessData that points to buffers, parameter changes, events and
 * transport. The editor comes from EditController::createView and reaches back to the host through
 * PlugFrame and RunLoop. The static_asserts stop the build when a structure changes size.
 */
#pragma once
#include <cstddef>
#include <cstdint>

/// The binary contract with VST3 hosts. An interface is a table of functions in a fixed order: its class
/// holds virtual functions only, and never a virtual destructor, which would shift the table.
namespace vst3 {

using Result = int32_t;
// Success is zero and kFalse is 1, so compare a Result with kOk; as a plain condition it would
// read the wrong way round.
constexpr Result kNoInterface = -1, kOk = 0, kFalse = 1, kInvalidArgument = 2, kNotImplemented = 3;

struct Id {
    uint8_t bytes[16];
    friend bool operator==(const Id& a, const Id& b) = default;
};
/// An identifier from its four groups of eight digits, in the order in which its bytes stand in memory.
constexpr Id MakeId(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    Id id{};
    const uint32_t groups[4] = {a, b, c, d};
    // Puts the highest byte of each group first, whatever the byte order of the machine. For i = 5
    // it takes groups[1] and shifts by 24 - 1 * 8 = 16, so 0x52114A1F gives 0x11.
    for (int i = 0; i < 16; i++) id.bytes[i] = static_cast<uint8_t>(groups[i / 4] >> (24 - i % 4 * 8));
    return id;
}

using Text128 = char16_t[128];

struct FactoryInfo {
    char vendor[64], url[256], email[128];
    int32_t flags;
};
struct ClassInfo {
    Id id;
    int32_t cardinality;
    char category[32], name[64];
};
// Begins with the whole ClassInfo, so its own fields start at byte 116: 4 for the flags, 128 and
// three times 64 for the texts make 440.
struct ClassInfo2 : ClassInfo {
    uint32_t flags;
    char subCategories[128], vendor[64], version[64], sdkVersion[64];
};
static_assert(sizeof(FactoryInfo) == 452 && sizeof(ClassInfo) == 116 && sizeof(ClassInfo2) == 440);
constexpr int32_t kUnicodeTexts = 0x10, kManyInstances = 0x7FFFFFFF;

enum Media : int32_t { kAudio = 0, kEvent = 1 };
enum Direction : int32_t { kInput = 0, kOutput = 1 };
enum BusType : int32_t { kMain = 0, kAuxiliary = 1 };
struct BusInfo {
    int32_t media, direction, channelCount;
    Text128 name;
    int32_t busType;
    uint32_t flags;
};
constexpr uint32_t kDefaultActive = 1;
struct RoutingInfo {
    int32_t media, bus, channel;
};
// The three integers end at byte 12 and the double has to start at 16, so four bytes of padding
// belong to the layout.
struct ProcessSetup {
    int32_t mode, sampleSize, maxFrames;
    double sampleRate;
};
constexpr int32_t kOffline = 2;  // a mode
// The count is followed by four bytes of padding. The 24 bytes asserted below hold only where
// pointers have eight bytes.
struct BusBuffers {
    int32_t channelCount;
    uint64_t silence;
    float** channels;
};
static_assert(sizeof(BusInfo) == 276 && sizeof(ProcessSetup) == 24 && sizeof(BusBuffers) == 24);

// Both the fields and the gaps between them count: state is followed by four bytes of padding, and
// framesToClock ends at 108, which the alignment of the doubles rounds up to 112.
struct ProcessContext {
    uint32_t state;
    double sampleRate;
    int64_t projectFrame, systemTime, continuousFrame;
    double quarterNotes, barStart, cycleStart, cycleEnd, tempo;
    int32_t beatsPerBar, beatUnit;
    uint8_t chordKey, chordRoot;
    int16_t chordMask;
    int32_t smpteSubframes;
    uint32_t framesPerSecond, rateFlags;
    int32_t framesToClock;
};
static_assert(sizeof(ProcessContext) == 112 && offsetof(ProcessContext, framesToClock) == 104);
// Bits that add up in ProcessContext::state. Look at the matching bit before using a field: 0x402
// means playing with a valid tempo, while barStart may hold anything.
enum ContextState : uint32_t {
    kPlaying = 0x2,
    kCycleActive = 0x4,
    kQuarterNotesValid = 0x200,
    kTempoValid = 0x400,
    kBarStartValid = 0x800,
    kTimeSignatureValid = 0x2000,
};

struct NoteOn {
    int16_t channel, pitch;
    float tuning, velocity;
    int32_t length, noteId;
};
// Velocity, noteId and tuning stand in another order than in NoteOn, so reading one through the
// other mixes them up.
struct NoteOff {
    int16_t channel, pitch;
    float velocity;
    int32_t noteId;
    float tuning;
};
// Refers to its bytes without holding them; a copied Event still points to the same memory.
struct DataEvent {
    uint32_t size, kind;
    const uint8_t* bytes;
};
// The type says which member of the union counts. The fields before it end at byte 20, but the
// pointer in DataEvent moves the union to 24; NoteOn's 20 bytes round up to 24, which makes 48.
struct Event {
    int32_t bus, frame;
    double quarterNotes;
    uint16_t flags, type;
    union {
        NoteOn noteOn;
        NoteOff noteOff;
        DataEvent data;
    };
};
static_assert(sizeof(Event) == 48 && offsetof(Event, noteOn) == 24);
enum EventType : uint16_t { kNoteOn = 0, kNoteOff = 1, kData = 2 };

// Each text takes 256 bytes, so the id and the three texts reach 772, stepCount fills up to 776
// and the double needs no padding.
struct ParameterInfo {
    uint32_t id;
    Text128 title, shortTitle, units;
    int32_t stepCount;
    double defaultValue;
    int32_t unitId, flags;
};
static_assert(sizeof(ParameterInfo) == 792);
constexpr int32_t kCanAutomate = 0x1, kIsBypass = 0x10000;

// Edges, not a position and a size: left 10 and right 650 make a width of 640.
struct ViewRectangle {
    int32_t left, top, right, bottom;
};

/// Speakers of a bus, one bit each.
using Arrangement = uint64_t;
// The number of set bits is the number of channels: 0x3 has two, and 0x737 has 3 + 2 + 3 = 8.
constexpr Arrangement kMono = 0x80000, kStereo = 0x3, kEightChannels = 0x737;

class Unknown {
public:
    // Every interface below hides this with a kId of its own, so Interface::kId in a template
    // names that interface and not its base.
    static constexpr Id kId = MakeId(0x00000000, 0x00000000, 0xC0000000, 0x00000046);
    // A pointer handed out here carries a reference that the caller must release.
    virtual Result queryInterface(const Id* id, void** out) = 0;
    virtual uint32_t addRef() = 0;
    virtual uint32_t release() = 0;

protected:
    // Keeps callers from deleting through an interface pointer, which would skip the destructor of
    // the real object; they let go with release.
    ~Unknown() = default;
};

// ---- What the plug-in offers.

class PluginFactory : public Unknown {
public:
    static constexpr Id kId = MakeId(0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F);
    virtual Result getFactoryInfo(FactoryInfo* info) = 0;
    virtual int32_t countClasses() = 0;
    virtual Result getClassInfo(int32_t index, ClassInfo* info) = 0;
    virtual Result createInstance(const Id* classId, const Id* interfaceId, void** out) = 0;
};
class PluginFactory2 : public PluginFactory {
public:
    static constexpr Id kId = MakeId(0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB);
    // New functions come after the inherited ones, so a host that knows only PluginFactory finds
    // its entries in their old places.
    virtual Result getClassInfo2(int32_t index, ClassInfo2* info) = 0;
};

// Component and EditController each derive from this without virtual inheritance. An object that
// implements both has two PluginBase parts, and a conversion to PluginBase or Unknown must say
// which way it goes.
class PluginBase : public Unknown {
public:
    static constexpr Id kId = MakeId(0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625);
    virtual Result initialize(Unknown* hostContext) = 0;
    virtual Result terminate() = 0;
};

class Stream;
class Component : public PluginBase {
public:
    static constexpr Id kId = MakeId(0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802);
    virtual Result getControllerClassId(Id* id) = 0;
    virtual Result setIoMode(int32_t mode) = 0;
    virtual int32_t getBusCount(int32_t media, int32_t direction) = 0;
    virtual Result getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) = 0;
    virtual Result getRoutingInfo(RoutingInfo* in, RoutingInfo* out) = 0;
    virtual Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t on) = 0;
    virtual Result setActive(uint8_t on) = 0;
    virtual Result setState(Stream* stream) = 0;
    virtual Result getState(Stream* stream) = 0;
};

struct ProcessData;
class AudioProcessor : public Unknown {
public:
    static constexpr Id kId = MakeId(0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D);
    virtual Result setBusArrangements(Arrangement* inputs, int32_t inputCount, Arrangement* outputs,
                                      int32_t outputCount) = 0;
    virtual Result getBusArrangement(int32_t direction, int32_t index, Arrangement* out) = 0;
    virtual Result canProcessSampleSize(int32_t size) = 0;
    virtual uint32_t getLatencySamples() = 0;
    virtual Result setupProcessing(ProcessSetup* setup) = 0;
    virtual Result setProcessing(uint8_t on) = 0;
    virtual Result process(ProcessData* data) = 0;
    virtual uint32_t getTailSamples() = 0;
};
// An answer of getTailSamples that stands for no end. It is the largest uint32_t, so adding to it
// wraps round.
constexpr uint32_t kInfiniteTail = 0xFFFFFFFF;

class ComponentHandler;
class PlugView;
class EditController : public PluginBase {
public:
    static constexpr Id kId = MakeId(0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E);
    virtual Result setComponentState(Stream* stream) = 0;
    virtual Result setControllerState(Stream* stream) = 0;
    virtual Result getControllerState(Stream* stream) = 0;
    virtual int32_t getParameterCount() = 0;
    virtual Result getParameterInfo(int32_t index, ParameterInfo* info) = 0;
    virtual Result getParamStringByValue(uint32_t id, double value, Text128 out) = 0;
    virtual Result getParamValueByString(uint32_t id, char16_t* text, double* out) = 0;
    // Normalized values run from 0 to 1, plain ones in the parameter's own unit; the host stores
    // and automates the normalized ones.
    virtual double normalizedParamToPlain(uint32_t id, double value) = 0;
    virtual double plainParamToNormalized(uint32_t id, double value) = 0;
    virtual double getParamNormalized(uint32_t id) = 0;
    virtual Result setParamNormalized(uint32_t id, double value) = 0;
    virtual Result setComponentHandler(ComponentHandler* handler) = 0;
    // The view arrives with one reference, which belongs to the host.
    virtual PlugView* createView(const char* name) = 0;
};

class MidiMapping : public Unknown {
public:
    static constexpr Id kId = MakeId(0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5);
    // Hosts deliver MIDI controllers as parameter changes; this tells them which parameter stands
    // for a controller.
    virtual Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller,
                                               uint32_t* id) = 0;
};

class ConnectionPoint : public Unknown {
public:
    static constexpr Id kId = MakeId(0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1);
    virtual Result connect(ConnectionPoint* other) = 0;
    virtual Result disconnect(ConnectionPoint* other) = 0;
    virtual Result notify(Unknown* message) = 0;
};

class PlugFrame;
class PlugView : public Unknown {
public:
    static constexpr Id kId = MakeId(0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29);
    virtual Result isPlatformTypeSupported(const char* type) = 0;
    // For kX11Window the parent is the window's number itself, cast to a pointer, and must not be
    // dereferenced.
    virtual Result attached(void* parent, const char* type) = 0;
    virtual Result removed() = 0;
    virtual Result onWheel(float distance) = 0;
    virtual Result onKeyDown(char16_t character, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result onKeyUp(char16_t character, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result getSize(ViewRectangle* size) = 0;
    virtual Result onSize(ViewRectangle* size) = 0;
    virtual Result onFocus(uint8_t on) = 0;
    virtual Result setFrame(PlugFrame* frame) = 0;
    virtual Result canResize() = 0;
    // The rectangle is question and answer in one: the view corrects it in place.
    virtual Result checkSizeConstraint(ViewRectangle* size) = 0;
};
constexpr char kEditorView[] = "editor", kX11Window[] = "X11EmbedWindowID";

class EventHandler : public Unknown {
public:
    static constexpr Id kId = MakeId(0x561E65C9, 0x13A0496F, 0x813A2C35, 0x654D7983);
    virtual void onFDIsSet(int descriptor) = 0;
};

class TimerHandler : public Unknown {
public:
    static constexpr Id kId = MakeId(0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9);
    virtual void onTimer() = 0;
};

// ---- What the host offers.

class PlugFrame : public Unknown {
public:
    static constexpr Id kId = MakeId(0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3);
    // The host may call the view's onSize before this returns, so the view must be ready to be
    // entered again.
    virtual Result resizeView(PlugView* view, ViewRectangle* size) = 0;
};

// A view gets it from its frame by queryInterface. Unregistering names only the handler, so keep
// the pointer that was registered.
class RunLoop : public Unknown {
public:
    static constexpr Id kId = MakeId(0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389);
    virtual Result registerEventHandler(EventHandler* handler, int descriptor) = 0;
    virtual Result unregisterEventHandler(EventHandler* handler) = 0;
    virtual Result registerTimer(TimerHandler* handler, uint64_t milliseconds) = 0;
    virtual Result unregisterTimer(TimerHandler* handler) = 0;
};

class Stream : public Unknown {
public:
    static constexpr Id kId = MakeId(0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B);
    // May move fewer bytes than asked for; done receives the number.
    virtual Result read(void* data, int32_t size, int32_t* done) = 0;
    virtual Result write(void* data, int32_t size, int32_t* done) = 0;
    virtual Result seek(int64_t position, int32_t origin, int64_t* newPosition) = 0;
    virtual Result tell(int64_t* position) = 0;
};

class EventList : public Unknown {
public:
    static constexpr Id kId = MakeId(0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44);
    virtual int32_t getEventCount() = 0;
    virtual Result getEvent(int32_t index, Event* event) = 0;
    virtual Result addEvent(Event* event) = 0;
};

// The changes of one parameter within a block, each point with its frame offset and normalized
// value.
class ParamValueQueue : public Unknown {
public:
    static constexpr Id kId = MakeId(0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA);
    virtual uint32_t getParameterId() = 0;
    virtual int32_t getPointCount() = 0;
    virtual Result getPoint(int32_t index, int32_t* frame, double* value) = 0;
    virtual Result addPoint(int32_t frame, double value, int32_t* index) = 0;
};

class ParameterChanges : public Unknown {
public:
    static constexpr Id kId = MakeId(0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D);
    virtual int32_t getParameterCount() = 0;
    virtual ParamValueQueue* getParameterData(int32_t index) = 0;
    virtual ParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) = 0;
};

class ComponentHandler : public Unknown {
public:
    static constexpr Id kId = MakeId(0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6);
    // An edit is a bracket: beginEdit, any number of performEdit, then endEdit for the same id, so
    // that the host can record it as one gesture.
    virtual Result beginEdit(uint32_t id) = 0;
    virtual Result performEdit(uint32_t id, double value) = 0;
    virtual Result endEdit(uint32_t id) = 0;
    virtual Result restartComponent(int32_t flags) = 0;
};
// A flag for restartComponent, which tells the host that its last answer from getLatencySamples no
// longer holds.
constexpr int32_t kLatencyChanged = 0x8;

// The counts are of buses; the channels of each are in its BusBuffers. Five integers end at byte
// 20, padding brings inputs to 24, and seven pointers of eight bytes make 80.
struct ProcessData {
    int32_t mode, sampleSize, frames, inputCount, outputCount;
    BusBuffers *inputs, *outputs;
    ParameterChanges *inputChanges, *outputChanges;
    EventList *inputEvents, *outputEvents;
    ProcessContext* context;
};
static_assert(sizeof(ProcessData) == 80 && offsetof(ProcessData, inputs) == 24);

}  // namespace vst3
