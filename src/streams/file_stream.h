#pragma once
#include "platform/file.h"
#include "streams/stream.h"

/// A file of the local file system.
class RStdFileStream : public RStream {
public:
    /// `Create` makes a new file in place of an existing one.
    using Mode = platform::File::Mode;

    RStdFileStream() = default;
    RStdFileStream(const RString& name, Mode mode) { Open(name, mode); }

    /// An empty name opens the last file again.
    void Open(const RString& name, Mode mode);
    /// Throws when the last bytes did not reach the file; the destructor cannot tell.
    void Close();

    void Write(const void* data, int count) override;
    int Read(void* data, int count) override;
    void Seek(int64_t offset, RSeekOrigin origin = RSeekOrigin::Begin) override;
    int64_t GetPosition() const override;
    int64_t GetSize() const override;
    void Flush() override;
    bool IsEnd() const override { return GetPosition() >= GetSize(); }
    void Truncate() override;
    bool IsOpen() const override { return file.IsOpen(); }

protected:
    [[noreturn]] void Throw(const char* message, int code) const;
    [[noreturn]] void ThrowWriteError() const;
    [[noreturn]] void ThrowCreateError() const;
    /// The file, which must be open.
    platform::File& GetFile() const;
    void OpenPath(const std::string& path, Mode mode);

    RString name;

private:
    mutable platform::File file;  // asking for the size writes what is pending
};

/// Writes a new file beside an old one, which stays as it was until `Commit` puts the new one in its place.
class RReplacingFileStream : public RStdFileStream {
public:
    explicit RReplacingFileStream(const RString& name);
    /// Without a `Commit` nothing has happened.
    ~RReplacingFileStream() override;
    /// Returns when the new content is safely on the disk.
    void Commit();

private:
    std::string path;
};
