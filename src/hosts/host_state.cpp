#include "hosts/host_state.h"

#include "streams/zlib_stream.h"

namespace {
/// Hands out single bytes, so that a reader that works ahead takes nothing of what follows.
class ByteByByte : public RStream {
public:
    explicit ByteByByte(RStream& stream) : stream(stream) {}
    int Read(void* data, int count) override {
        if (const int again = taken.Read(data, count > 0)) return again;
        const int got = stream.Read(data, count > 0);
        taken.Write(data, got);
        return got;
    }
    void StartAgain() { taken.Seek(0); }

private:
    RStream& stream;
    RMemoryStream taken;
};
}  // namespace

void SaveHostState(RAudioPlugin& plugin, RMemoryStream& state) {
    RXmlItem settings("settings");
    plugin.Store(RXmlContext::Store(settings));
    settings.SaveToCompressedStream(state);
    state.Compact();
}

void LoadHostState(RAudioPlugin& plugin, RStream& state) {
    RMemoryStream inflated;
    ByteByByte bytes(state);
    RStream* text = &inflated;
    try {
        RZLibStream(bytes, false).CopyTo(inflated);
        inflated.Seek(0);
    } catch (const RException&) {
        // Text that was never compressed is as good.
        bytes.StartAgain();
        text = &bytes;
    }
    RXmlItem settings;
    if (!settings.LoadFromStream(*text)) throw RException("Invalid file contents. There are no settings.");
    plugin.FinishRequests();  // a preset that was asked for before must not replace the state
    plugin.Store(RXmlContext::Load(settings));
}
