#include "hosts/host_state.h"

#include "streams/zlib_stream.h"

namespace {
/// Hands out single bytes, so that a reader that works ahead takes nothing of what follows.
class ByteByByte : public RStream {
public:
    explicit ByteByByte(RStream& stream) : stream(stream) {}
    int Read(void* data, int count) override { return stream.Read(data, count > 0); }

private:
    RStream& stream;
};
}  // namespace

void SaveHostState(RAudioPlugin& plugin, RMemoryStream& state) {
    RXmlItem settings("settings");
    plugin.Store(RXmlContext::Store(settings));
    settings.SaveToCompressedStream(state);
    state.Compact();
}

void LoadHostState(RAudioPlugin& plugin, RStream& state) {
    RMemoryStream text;
    ByteByByte bytes(state);
    RZLibStream(bytes, false).CopyTo(text);
    text.Seek(0);
    RXmlItem settings;
    if (!settings.LoadFromStream(text)) throw RException("Invalid file contents. There are no settings.");
    plugin.Store(RXmlContext::Load(settings));
}
