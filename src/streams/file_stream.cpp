/*
 * Reads and writes local files and turns failures of the platform's file into exceptions. The
 * replacing stream writes under another name: its constructor opens the new file, the inherited
 * methods fill it, and the commit closes it and moves it over the old one. Without a commit the
 * destructor deletes the new file.
 */
#include "streams/file_stream.h"

#include <algorithm>

#include "core/exception.h"
#include "core/file.h"
#include "core/string_format.h"
#include "core/translate.h"
#include "platform/random.h"

void RStdFileStream::Throw(const char* message, int code) const {
    throw RException(RStringFormat(RTranslate(message)) << name, code);
}

void RStdFileStream::ThrowWriteError() const {
    Throw("Error writing to file \"{0}\". Probably disk full.", 256);
}

void RStdFileStream::ThrowCreateError() const {
    Throw("File \"{0}\" could not be created. Make sure there is no write-protected file already existing.",
          257);
}

void RStdFileStream::Open(const RString& newName, Mode mode) {
    // Closing comes before the name changes, so a failure to write the old file is reported under
    // the old name.
    Close();
    if (!newName.IsEmpty()) name = newName;
    const std::string path = name.ToUTF8();
    // A write-protected file, which could not be opened, can still be replaced.
    if (mode == Mode::Create) platform::DeleteFile(path);
    OpenPath(path, mode);
}

void RStdFileStream::OpenPath(const std::string& path, Mode mode) {
    // An empty path is never tried and ends in the same exceptions as a failed opening.
    if (!path.empty() && file.Open(path, mode)) return;
    if (mode == Mode::Create) ThrowCreateError();
    Throw("File \"{0}\" could not be open. Make sure it exists.", 257);
}

void RStdFileStream::Close() {
    if (!file.Close()) ThrowWriteError();
}

platform::File& RStdFileStream::GetFile() const {
    if (!file.IsOpen()) throw RException(RTranslate("File stream is not initialized."), 258);
    return file;
}

void RStdFileStream::Write(const void* data, int count) {
    if (!GetFile().Write(data, std::max(count, 0))) ThrowWriteError();
}

int RStdFileStream::Read(void* data, int count) {
    const std::optional<size_t> read = GetFile().Read(data, std::max(count, 0));
    if (!read) Throw("Error reading from file \"{0}\".", 256);
    return static_cast<int>(*read);
}

void RStdFileStream::Seek(int64_t offset, RSeekOrigin origin) {
    CheckOrigin(origin);
    // Indexed by the value of the origin, so the order must match that of `RSeekOrigin`.
    constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    if (!GetFile().Seek(offset, kOrigins[static_cast<int>(origin)]))
        throw RException(RTranslate("Could not perform file seek."), 256);
}

int64_t RStdFileStream::GetPosition() const {
    return GetFile().GetPosition();
}

int64_t RStdFileStream::GetSize() const {
    return GetFile().GetSize();
}

void RStdFileStream::Flush() {
    if (!GetFile().Flush()) ThrowWriteError();
}

void RStdFileStream::Truncate() {
    if (!GetFile().Truncate(GetPosition())) ThrowWriteError();
}

RReplacingFileStream::RReplacingFileStream(const RString& newName) {
    // Users keep files in shared folders and link to them. A link must not become a file of its own.
    name = RString::FromFileName(platform::FollowLinks(newName.ToUTF8()));
    if (platform::IsWriteProtected(name.ToUTF8())) ThrowCreateError();  // the folder alone would let us
    // A name of its own: two programs may save the same file at once.
    uint64_t unique = 0;
    platform::FillWithSecureRandom(&unique, sizeof unique);
    // Without a name the path stays empty, and `OpenPath` throws.
    if (!name.IsEmpty()) path = (name + "." + RString::FromUnsigned(unique, 16) + ".new").ToUTF8();
    OpenPath(path, Mode::Create);
    GetFile().TakeRightsOf(name.ToUTF8());
}

RReplacingFileStream::~RReplacingFileStream() {
    // `Commit` clears the path, so only a file that was not put in place is deleted.
    if (!path.empty()) platform::DeleteFile(path);
}

void RReplacingFileStream::Commit() {
    // The bytes must be on the disk before the new file takes the old one's name, or a crash could
    // leave neither content. The result is looked at after closing, so the file does not stay open
    // when the flush fails.
    const bool written = GetFile().FlushToDisk();
    Close();
    if (!written) ThrowWriteError();
    if (!platform::Replace(path, name.ToUTF8())) ThrowCreateError();
    path.clear();
}

void RFile::CopyToStream(const RString& path, RStream& target) {
    // A file that does not exist copies nothing and throws nothing.
    if (Exists(path)) RStdFileStream(path, RStdFileStream::Mode::Read).CopyTo(target);
}
