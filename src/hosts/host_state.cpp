#include "hosts/host_state.h"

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
    /// Back to what was read before.
    void Seek(int64_t offset, RSeekOrigin origin) override { taken.Seek(offset, origin); }
    int64_t GetPosition() const override { return taken.GetPosition(); }

private:
    RStream& stream;
    RMemoryStream taken;
};
}  // namespace

void SaveHostState(RAudioPlugin& plugin, const RHostCopies& copies, RMemoryStream& state) {
    RXmlItem settings("settings");
    plugin.Store(RXmlContext::Store(settings));
    copies.Store(settings);
    settings.SaveToCompressedStream(state);
    state.Compact();
}

void LoadHostState(RAudioPlugin& plugin, RHostCopies& copies, RStream& state, RParameterMoves& moves) {
    RXmlItem settings;
    ByteByByte bytes(state);
    settings.LoadFromCompressedStream(bytes);
    plugin.FinishRequests();  // a preset that was asked for before must not replace the state
    moves.DropAll();
    plugin.Store(RXmlContext::Load(settings));
    copies.Load(settings);
}
