#pragma once
#include <cstdint>

#include "core/object.h"
#include "core/string.h"

/// Where a seek counts from.
enum class RSeekOrigin { Begin, Current, End };

/// What ended the reading of a line into a buffer.
enum class RLineStatus { LineEnd, BufferFull, NothingLeft };

/// Every source and target of bytes. A class implements what its medium can do; anything else throws and
/// names the missing service. A stream that wraps another one never owns it.
class RStream : public RObject {
public:
    RStream() = default;
    RStream(const RStream&) = delete;
    RStream& operator=(const RStream&) = delete;

    /// Writes all bytes or throws.
    virtual void Write(const void* data, int count);
    /// Returns the number of bytes read; fewer than asked for mean that there are no more at the moment.
    virtual int Read(void* data, int count);
    virtual void Seek(int64_t offset, RSeekOrigin origin = RSeekOrigin::Begin);
    virtual int64_t GetPosition() const;
    virtual int64_t GetSize() const;
    virtual void Flush();
    virtual bool IsEnd() const;
    virtual void Truncate();
    virtual bool IsOpen() const { return true; }
    /// The stream that this one wraps.
    virtual RStream* GetSubstream() const;
    /// Writes so many zeros.
    void WriteFill(int count);

    /// Writes the text as UTF-8.
    virtual void WriteText(const RString& text);
    void WriteLine(const RString& text);
    /// Reads a line without its end, as far as it fits in front of a closing zero; the rest comes next time.
    virtual RLineStatus ReadLine(char* buffer, int size);
    /// Reads a line of any length without its end; false when nothing was left.
    bool ReadLine(RString& line);
    /// The same, but a line has to come.
    RString ReadLine();
    /// The rest of the stream as 8-bit text without control characters other than tab and line feed.
    RString ReadAllText(bool rewind = false);
    /// Copies the rest of this stream.
    void CopyTo(RStream& destination);
    /// Reads exactly `count` bytes or throws "Could not read required data from stream.".
    void ReadExactly(void* data, int count);
    [[noreturn]] static void ThrowReadError();

protected:
    [[noreturn]] static void ThrowMissing(const char* service);
    static void CheckOrigin(RSeekOrigin origin);
};
