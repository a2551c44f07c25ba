/*
 * Wraps C streams and the system's calls for paths, reporting failures by return value and errno.
 * `last` remembers whether the stream was last read or written: Turn uses it to put a seek between
 * the two, and Flush to see whether output may be waiting. What asks the system about the open
 * file or resizes it goes through Flush first, since the system doesn't know the buffer.
 */
#include "platform/file.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

namespace platform {

bool File::Open(const std::string& path, Mode mode) {
    Close();
    // A missing file passes the check below, so that fopen itself fails and sets the reason.
    const FileKind kind = GetFileKind(path);
    // The C library opens folders, too, and waits for the other end of a pipe.
    if (mode == Mode::Read && kind != FileKind::Missing && !IsRegularFile(path)) {
        errno = kind == FileKind::Folder ? EISDIR : EINVAL;
        return false;
    }
    // In the order of Mode, which is the index. The "e" keeps the file from being inherited by
    // programs that are started.
    constexpr const char* kModes[] = {"rbe", "r+be", "w+be"};
    file.reset(std::fopen(path.c_str(), kModes[static_cast<int>(mode)]));
    return IsOpen();
}

bool File::Close() {
    last = Access::None;
    // Releasing first keeps the deleter from closing the stream a second time. Without an open
    // file this succeeds.
    return !file || std::fclose(file.release()) == 0;
}

bool File::Turn(Access access) {
    // The C library wants a seek between reading and writing.
    if (last != access && last != Access::None && !Seek(0, SEEK_CUR)) return false;
    last = access;
    return true;
}

std::optional<size_t> File::Read(void* data, size_t count) {
    if (!Turn(Access::Read)) return {};
    const size_t read = std::fread(data, 1, count, file.get());
    const bool failed = read < count && std::ferror(file.get());
    // The end-of-file mark would otherwise stick and hide bytes that are appended later. The error
    // has to be looked at before this.
    std::clearerr(file.get());
    if (failed) return {};
    return read;
}

bool File::Write(const void* data, size_t count) {
    return Turn(Access::Write) && std::fwrite(data, 1, count, file.get()) == count;
}

bool File::Seek(int64_t offset, int origin) {
    last = Access::None;
    return fseeko(file.get(), offset, origin) == 0;
}

int64_t File::GetPosition() const {
    return ftello(file.get());
}

int64_t File::GetSize() {
    struct stat status;
    // Without the flush, bytes still in the buffer would be missing from the size. Any failure
    // gives -1.
    return Flush() && fstat(fileno(file.get()), &status) == 0 ? status.st_size : -1;
}

void File::TakeRightsOf(const std::string& other) {
    struct stat status;
    // The mask drops the set-user, set-group and sticky bits: 04755 becomes 0755.
    if (stat(other.c_str(), &status) == 0) fchmod(fileno(file.get()), status.st_mode & ACCESSPERMS);
}

bool File::Truncate(int64_t size) {
    // Bytes left in the buffer would be written after the cut and could lengthen the file again.
    return Flush() && ftruncate(fileno(file.get()), size) == 0;
}

bool File::Flush() {
    return last != Access::Write || std::fflush(file.get()) == 0;
}

bool File::FlushToDisk() {
    return Flush() && fsync(fileno(file.get())) == 0;
}

FileKind GetFileKind(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return FileKind::Missing;
    // Devices and pipes count as File here; IsRegularFile tells them apart.
    return S_ISDIR(status.st_mode) ? FileKind::Folder : FileKind::File;
}

bool IsRegularFile(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

bool IsLink(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

bool IsMissing(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) != 0 && errno == ENOENT;
}

std::string FollowLinks(const std::string& path) {
    constexpr int kMostLinks = 40;  // they may lead in a circle
    std::filesystem::path place = path;
    for (int i = 0; i < kMostLinks; i++) {
        std::error_code noLink;
        const std::filesystem::path target = std::filesystem::read_symlink(place, noLink);
        if (noLink) break;
        // A relative target counts from the link's folder, an absolute one replaces the whole
        // path: /a/b leading to ../c gives /a/../c, leading to /x gives /x.
        place = place.parent_path() / target;
    }
    return place;
}

bool IsReadable(const std::string& path) {
    return access(path.c_str(), R_OK) == 0;
}

bool IsWriteProtected(const std::string& path) {
    // A missing file is not protected, but any other refusal counts, such as a read-only disk.
    return access(path.c_str(), W_OK) != 0 && errno != ENOENT;
}

std::optional<std::vector<FolderEntry>> ListFolder(const std::string& path) {
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(path.c_str()), closedir);
    if (!folder) return {};
    std::vector<FolderEntry> entries;
    while (const dirent* entry = readdir(folder.get())) {
        const std::string name = entry->d_name;
        if (name == "." || name == "..") continue;
        if (entry->d_type == DT_REG || entry->d_type == DT_DIR) {  // spares two questions to the disk
            entries.push_back({name, entry->d_type == DT_DIR, false});
            continue;
        }
        // Reached for links and for disks that don't tell the type.
        const std::string full = path + "/" + name;
        entries.push_back({name, GetFileKind(full) == FileKind::Folder, IsLink(full)});
    }
    return entries;
}

bool CreateFolder(const std::string& path) {
    return mkdir(path.c_str(), 0777) == 0 || (errno == EEXIST && GetFileKind(path) == FileKind::Folder);
}

bool Rename(const std::string& from, const std::string& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    // These two mean that the disk or the kernel doesn't know the flag; other errors are real
    // refusals.
    if (errno != EINVAL && errno != ENOSYS) return false;
    // Some network disks cannot refuse by themselves.
    struct stat status;
    // lstat also finds a link that leads nowhere, whose name is taken all the same.
    if (lstat(to.c_str(), &status) == 0) {
        errno = EEXIST;
        return false;
    }
    return Replace(from, to);
}

bool Replace(const std::string& from, const std::string& to) {
    return rename(from.c_str(), to.c_str()) == 0;
}

bool DeleteFile(const std::string& path) {
    return unlink(path.c_str()) == 0;
}

bool RemoveFolder(const std::string& path) {
    return rmdir(path.c_str()) == 0;
}

std::string GetCurrentFolder() {
    // With null, getcwd allocates as much as the path needs, which free has to give back.
    const std::unique_ptr<char, void (*)(void*)> folder(getcwd(nullptr, 0), std::free);
    return folder ? folder.get() : "";
}

}  // namespace platform
