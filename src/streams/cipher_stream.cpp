/*
 * Cuts written bytes into blocks, encodes each full one and passes it on, and decodes blocks again
 * as a reader asks for them. A derived class sets the block sizes first and supplies the coding of
 * single blocks, while the chaining happens here. Both directions use the same buffers and the
 * same memory of the block before, so one object serves either writing or reading at a time.
 */
#include "streams/cipher_stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/translate.h"

namespace {
void Mix(std::span<uint8_t> bytes, std::span<const uint8_t> other) {
    for (size_t i = 0; i < bytes.size(); i++) bytes[i] ^= other[i];
}
}  // namespace

void RCryptoStream::SetKeyLength(int) {
    ThrowMissing("set crypto key length");
}

void RCryptoStream::SetKeyText(const RString&) {
    ThrowMissing("set crypto-stream key in text form");
}

// Also starts the chain afresh. `ready` has to go, as it points into the buffers that are set up
// anew.
void RCryptoStream::SetBlockSizes(int plainSize, int cipherSize) {
    plain.assign(plainSize, 0);
    cipher.assign(cipherSize, 0);
    lastPlain = plain;
    lastCipher = cipher;
    gathered = 0;
    ready = {};
}

void RCryptoStream::CheckSizes() const {
    if (plain.empty()) throw RException(RTranslate("Buffering stream has not been initialized."), 258);
}

void RCryptoStream::Write(const void* data, int count) {
    CheckSizes();
    std::span bytes(static_cast<const uint8_t*>(data), std::max(count, 0));
    while (!bytes.empty()) {
        const size_t taken = std::min(bytes.size(), plain.size() - gathered);
        std::copy_n(bytes.begin(), taken, plain.begin() + gathered);
        bytes = bytes.subspan(taken);
        gathered += taken;
        if (gathered < plain.size()) return;
        if (chained) {
            // Kept before the mixing, since a short last block is mixed with the plain bytes.
            lastPlain = plain;
            Mix(plain, lastCipher);
        }
        EncodeBlock(plain, cipher);
        lastCipher = cipher;
        target.Write(cipher.data(), static_cast<int>(cipher.size()));
        gathered = 0;
    }
}

void RCryptoStream::Finish() {
    if (gathered == 0) return;
    if (chained) {
        // With blocks of 8, 20 bytes give two blocks and 4 more bytes, so 20 come out; without
        // chaining, zeros would make it 24.
        Mix({plain.data(), gathered}, lastPlain);
        target.Write(plain.data(), static_cast<int>(gathered));
        gathered = 0;
    } else {
        const std::vector<uint8_t> zeros(plain.size() - gathered);
        Write(zeros.data(), static_cast<int>(zeros.size()));
    }
}

bool RCryptoStream::ReadBlock() {
    const int got = target.Read(cipher.data(), static_cast<int>(cipher.size()));
    if (got <= 0) return false;
    // A short read counts as the end of the data. Mixing with `lastPlain` again undoes what
    // `Finish` did.
    if (got < static_cast<int>(cipher.size())) {
        if (!chained) ThrowReadError();
        Mix({cipher.data(), size_t(got)}, lastPlain);
        ready = {cipher.data(), size_t(got)};
        return true;
    }
    DecodeBlock(cipher, plain);
    if (chained) {
        Mix(plain, lastCipher);
        lastPlain = plain;
        lastCipher = cipher;
    }
    ready = plain;
    return true;
}

int RCryptoStream::Read(void* data, int count) {
    CheckSizes();
    auto* bytes = static_cast<uint8_t*>(data);
    int total = 0;
    while (total < count && (!ready.empty() || ReadBlock())) {
        const size_t taken = std::min<size_t>(ready.size(), count - total);
        std::copy_n(ready.begin(), taken, bytes + total);
        ready = ready.subspan(taken);
        total += static_cast<int>(taken);
    }
    return total;
}
