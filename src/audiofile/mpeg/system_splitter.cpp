#include "audiofile/mpeg/system_splitter.h"

#include <algorithm>

namespace mp3dec {

namespace {

enum StartCode { EndCode = 0xB9, PackHeader = 0xBA, SystemHeader = 0xBB };

class Splitter {
public:
    Splitter(std::span<const uint8_t> data, int wanted) : rest(data), wanted(wanted) {}

    /// Moves to the next payload of the wanted stream; false at the end or when the stream makes no sense.
    bool nextpacket(std::span<const uint8_t>& payload) {
        while (rest.size() >= 4) {
            if (rest[0] != 0 || rest[1] != 0 || rest[2] != 1) {
                Skip(1);
                continue;
            }
            const int code = rest[3];
            Skip(4);
            if (code == wanted) return ReadPacket(payload);
            if (code == EndCode) return false;
            if (code == PackHeader) Skip(8);
            if (code == SystemHeader && !ReadSystemHeader()) return false;
            if (code > SystemHeader) Skip(ReadLength());
        }
        return false;
    }

private:
    int At(size_t index) const { return index < rest.size() ? rest[index] : 0; }
    void Skip(int64_t count) { rest = rest.subspan(std::clamp<int64_t>(count, 0, rest.size())); }
    int ReadLength() {
        const int length = At(0) << 8 | At(1);
        Skip(2);
        return length;
    }

    /// Whether the wanted stream is listed.
    bool ReadSystemHeader() {
        int left = ReadLength() - 6;
        Skip(6);
        while (left >= 3 && At(0) & 0x80 && At(0) != wanted) {
            Skip(3);
            left -= 3;
        }
        if (left < 1) return false;
        Skip(left);
        return true;
    }

    /// The payload follows stuffing bytes, buffer sizes and time stamps.
    bool ReadPacket(std::span<const uint8_t>& payload) {
        const int length = ReadLength();
        const auto packet = rest.first(std::min<size_t>(length, rest.size()));
        Skip(length);
        const auto at = [&](size_t index) { return index < packet.size() ? packet[index] : 0; };
        size_t start = 0;
        while (at(start) == 0xFF) ++start;
        if (at(start) >> 6 == 1) start += 2;
        if (at(start) >> 4 == 2)
            start += 5;
        else if (at(start) >> 4 == 3)
            start += 10;
        else if (at(start) == 0x0F)
            start += 1;
        else
            return false;
        payload = packet.subspan(std::min(start, packet.size()));
        return true;
    }

    std::span<const uint8_t> rest;
    int wanted;
};

}  // namespace

std::vector<uint8_t> SplitSystemStream(std::span<const uint8_t> data, int wantedStream) {
    Splitter splitter(data, wantedStream);
    std::vector<uint8_t> stream;
    std::span<const uint8_t> payload;
    while (splitter.nextpacket(payload)) stream.insert(stream.end(), payload.begin(), payload.end());
    return stream;
}

}  // namespace mp3dec
