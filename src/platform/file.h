#pragma once
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// Files and folders. Paths are UTF-8; a failed call leaves its reason in `LastErrorText` (error.h).
namespace platform {

/// An open file with a buffer. Reading and writing may follow each other in any order.
class File {
public:
    enum class Mode {
        Read,    ///< an existing regular file
        Update,  ///< an existing file, to read and write
        Create,  ///< an empty file, to read and write
    };
    bool Open(const std::string& path, Mode mode);
    /// False when the last bytes could not be written.
    bool Close();
    bool IsOpen() const { return file != nullptr; }

    /// The bytes read, fewer than `count` at the end of the file; nothing after a failure.
    std::optional<size_t> Read(void* data, size_t count);
    bool Write(const void* data, size_t count);
    /// `origin` is SEEK_SET, SEEK_CUR or SEEK_END.
    bool Seek(int64_t offset, int origin = SEEK_SET);
    int64_t GetPosition() const;
    int64_t GetSize();
    /// Gives the file the access rights of another one, if that exists and the disk knows rights.
    void TakeRightsOf(const std::string& other);
    bool Truncate(int64_t size);
    /// Hands the buffer to the system; `FlushToDisk` waits until a power cut cannot lose it any more.
    bool Flush();
    bool FlushToDisk();

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    enum class Access { None, Read, Write };
    bool Turn(Access access);

    std::unique_ptr<std::FILE, Closer> file;
    Access last = Access::None;
};

enum class FileKind { Missing, File, Folder };
/// What a path leads to; links are followed.
FileKind GetFileKind(const std::string& path);
/// No folder, and no device or pipe either, which could keep a reader waiting for ever.
bool IsRegularFile(const std::string& path);
bool IsLink(const std::string& path);
/// Whether nothing is there for certain; the kind is also `Missing` when the disk gives no answer.
bool IsMissing(const std::string& path);
/// The path that a link leads to in the end, whether something is there or not; else the path itself.
std::string FollowLinks(const std::string& path);
bool IsReadable(const std::string& path);
/// Whether something is there that must not be changed.
bool IsWriteProtected(const std::string& path);

struct FolderEntry {
    std::string name;
    bool isFolder;
    bool isLink;  ///< `isFolder` then tells what the link leads to
};
/// The entries in the order of the system, without "." and "..".
std::optional<std::vector<FolderEntry>> ListFolder(const std::string& path);

/// Also succeeds when another program has created the folder meanwhile.
bool CreateFolder(const std::string& path);
/// Refuses a name that is taken.
bool Rename(const std::string& from, const std::string& to);
/// Replaces what has the new name, so that at no moment neither exists.
bool Replace(const std::string& from, const std::string& to);
/// Deletes a file or a link, never what the link leads to.
bool DeleteFile(const std::string& path);
bool RemoveFolder(const std::string& path);

std::string GetCurrentFolder();

}  // namespace platform
