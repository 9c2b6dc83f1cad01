/*
 * Puts file numbers over Linux descriptors and reports failures by return value. The two openers
 * accept regular files only and take a lock without waiting, shared for reading and exclusive for
 * writing, which lasts until the file is closed. CopyFile is built from the reading and writing
 * functions here, MoveFile falls back on it where a rename can't do the work, and ReplaceFile
 * renames and then flushes the folder. Some steps decide by `errno`, so no other call may come
 * between them and the one that failed.
 */
#include "Platform/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <tuple>
#include <vector>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Platform {

namespace {

// Descriptor 0 is valid, file number 0 is not.
FileNumber ToNumber(int descriptor) {
    // A failed open, -1, becomes 0 and so means no file; CopyFile relies on that.
    return descriptor + 1;
}

int ToDescriptor(FileNumber file) {
    return file - 1;
}

int Open(const std::string& path, int flags, mode_t mode = 0666) {
    // Only creating is refused. A file that already has such a name can still be opened without
    // O_CREAT.
    if (flags & O_CREAT && !IsValidName(path))
        return -1;
    const std::string systemPath = GetSystemPath(path);
    // O_CLOEXEC keeps the descriptor, and the lock with it, out of programs that are started
    // meanwhile. O_NOCTTY keeps a terminal at that path from becoming the controlling one.
    return TEMP_FAILURE_RETRY(open(systemPath.c_str(), flags | O_CLOEXEC | O_NOCTTY, mode));
}

bool IsRegularFile(int descriptor) {
    struct stat status {};
    return fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
}

/// Some file systems know no locks: there the file is used without one.
bool Lock(int descriptor, int kind) {
    // LOCK_NB makes a held lock an immediate EWOULDBLOCK, the one error that counts as refusal.
    // These locks are advisory: they bind only those who ask for them too.
    return TEMP_FAILURE_RETRY(flock(descriptor, kind | LOCK_NB)) == 0 || errno != EWOULDBLOCK;
}

/// Up to size bytes; 0 at the end, negative on failure.
ssize_t ReadSome(int descriptor, void* data, size_t size) {
    return TEMP_FAILURE_RETRY(read(descriptor, data, size));
}

bool CopyContent(FileNumber source, FileNumber destination) {
    std::vector<char> buffer(256 * 1024);
    for (;;) {
        const ssize_t count = ReadSome(ToDescriptor(source), buffer.data(), buffer.size());
        if (count <= 0)
            return count == 0;
        if (!WriteFile(destination, buffer.data(), static_cast<size_t>(count)))
            return false;
    }
}

/// Only root can hand on the owner. A group that may not be handed on gives way to the user's own, which then
/// may do no more than everybody. File systems without rights have nothing to set.
void SetRights(int descriptor, const struct stat& model) {
    mode_t rights = model.st_mode & 0777;
    // The second try leaves the owner as it is and sets the group alone. If that fails as well,
    // the group keeps only the rights that everybody has: 0664 becomes 0644, and 0640 becomes
    // 0600.
    if (fchown(descriptor, model.st_uid, model.st_gid) != 0 &&
        fchown(descriptor, static_cast<uid_t>(-1), model.st_gid) != 0)
        rights &= ~S_IRWXG | (rights & S_IRWXO) << 3;
    // Comes last because the rights depend on which group the file got. Unlike the mode given to
    // open, these are not cut by the umask.
    std::ignore = fchmod(descriptor, rights);
}

std::string GetFolderOf(const std::string& path) {
    const std::string systemPath = GetSystemPath(path);
    const size_t separator = systemPath.rfind('/');
    // The slash stays, so that "/a" leads to "/" and not to an empty path. A bare name lies in the
    // current folder.
    return separator == std::string::npos ? "." : systemPath.substr(0, separator + 1);
}

/// A rename is safe only when the folder's own entry is on the disk.
void FlushFolderOf(const std::string& path) {
    const int descriptor = Open(GetFolderOf(path), O_RDONLY | O_DIRECTORY);
    if (descriptor < 0)
        return;
    // The result is dropped: the rename has already happened and could not be taken back here.
    fsync(descriptor);
    close(descriptor);
}

} // namespace

FileNumber OpenFileForReading(const std::string& path) {
    const int descriptor = Open(path, O_RDONLY | O_NONBLOCK); // A named pipe would wait for its writer.
    if (descriptor < 0)
        return 0;
    if (!IsRegularFile(descriptor) || !Lock(descriptor, LOCK_SH)) {
        close(descriptor);
        return 0;
    }
    posix_fadvise(descriptor, 0, 0, POSIX_FADV_SEQUENTIAL);
    return ToNumber(descriptor);
}

FileNumber OpenFileForWriting(const std::string& path, const std::string& model) {
    struct stat status {};
    const bool hasModel = stat(GetSystemPath(model).c_str(), &status) == 0 && S_ISREG(status.st_mode);
    // With a model, a new file starts out open to the user alone, until SetRights has given it the
    // right group. An existing file keeps its mode up to then.
    const int descriptor = Open(path, O_WRONLY | O_CREAT | O_NONBLOCK, hasModel ? 0600 : 0666);
    if (descriptor < 0)
        return 0;
    // Emptied only under the lock: somebody may be reading it.
    if (!IsRegularFile(descriptor) || !Lock(descriptor, LOCK_EX) || ftruncate(descriptor, 0) != 0) {
        close(descriptor);
        return 0;
    }
    if (hasModel)
        SetRights(descriptor, status);
    return ToNumber(descriptor);
}

bool ReadFile(FileNumber file, void* data, size_t size) {
    auto* next = static_cast<char*>(data);
    while (size > 0) {
        const ssize_t count = ReadSome(ToDescriptor(file), next, size);
        // The end of the file before `size` bytes is a failure too; what was read until then is
        // already in `data`.
        if (count <= 0)
            return false;
        next += count;
        size -= static_cast<size_t>(count);
    }
    return true;
}

bool WriteFile(FileNumber file, const void* data, size_t size) {
    const auto* next = static_cast<const char*>(data);
    while (size > 0) {
        // The system may take fewer bytes than offered, so the rest is offered again.
        const ssize_t count = TEMP_FAILURE_RETRY(write(ToDescriptor(file), next, size));
        if (count <= 0)
            return false;
        next += count;
        size -= static_cast<size_t>(count);
    }
    return true;
}

bool SetFilePosition(FileNumber file, uint64_t position) {
    return lseek(ToDescriptor(file), static_cast<off_t>(position), SEEK_SET) >= 0;
}

uint64_t GetFileSize(FileNumber file) {
    struct stat status {};
    return fstat(ToDescriptor(file), &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
}

bool CloseFile(FileNumber file, bool flush) {
    const int descriptor = ToDescriptor(file);
    // The descriptor itself tells whether it was opened for writing, so files that were only read
    // skip the costly fsync.
    const bool written = (fcntl(descriptor, F_GETFL) & O_ACCMODE) != O_RDONLY;
    const bool flushed = !written || !flush || fsync(descriptor) == 0;
    // On Linux the descriptor is gone even after EINTR. Closing again could hit a file that
    // another thread has just opened under the same number.
    const bool closed = close(descriptor) == 0 || errno == EINTR;
    return flushed && closed;
}

PathKind GetPathKind(const std::string& path) {
    struct stat status {};
    // Whatever makes stat fail counts as missing, also a link that leads nowhere or a folder that
    // may not be searched.
    if (stat(GetSystemPath(path).c_str(), &status) != 0)
        return PathKind::Missing;
    return S_ISDIR(status.st_mode) ? PathKind::Folder : PathKind::File;
}

uint64_t GetFileSize(const std::string& path) {
    struct stat status {};
    if (stat(GetSystemPath(path).c_str(), &status) != 0 || !S_ISREG(status.st_mode))
        return 0;
    return static_cast<uint64_t>(status.st_size);
}

bool CopyFile(const std::string& source, const std::string& destination) {
    const FileNumber from = OpenFileForReading(source);
    if (from == 0)
        return false;
    struct stat status {};
    fstat(ToDescriptor(from), &status);
    // O_EXCL makes an existing destination fail in the same step that would create it, so no other
    // program can slip in between.
    const FileNumber to = ToNumber(Open(destination, O_WRONLY | O_CREAT | O_EXCL, status.st_mode & 0777));
    const bool copied = to != 0 && CopyContent(from, to);
    std::ignore = CloseFile(from); // Nothing was written.
    if (to == 0)
        return false;
    // CloseFile stands first so that the file is closed even when copying failed.
    if (CloseFile(to) && copied)
        return true;
    // Reached only after this call created the destination, so no older file is lost.
    DeleteFile(destination);
    return false;
}

bool MoveFile(const std::string& source, const std::string& destination) {
    const std::string from = GetSystemPath(source);
    const std::string to = GetSystemPath(destination);
    if (!IsValidName(to))
        return false;
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0)
        return true;
    // Another file system, or one that can't rename without overwriting.
    if ((errno != EXDEV && errno != EINVAL && errno != ENOSYS) || !CopyFile(source, destination))
        return false;
    // A source that can't be deleted would leave the file in two places, so the copy goes again.
    if (DeleteFile(source))
        return true;
    DeleteFile(destination);
    return false;
}

bool ReplaceFile(const std::string& source, const std::string& destination) {
    if (!CanReplaceFile(destination) || !IsValidName(destination) ||
        rename(GetSystemPath(source).c_str(), GetSystemPath(destination).c_str()) != 0)
        return false;
    FlushFolderOf(destination);
    return true;
}

bool CanReplaceFile(const std::string& path) {
    const std::string systemPath = GetSystemPath(path);
    struct stat status {};
    const bool exists = stat(systemPath.c_str(), &status) == 0;
    const bool canExist = exists || errno != ENAMETOOLONG;
    // A rename changes the folder, not the file, and would pass over the file's own write
    // protection. Hence both are asked.
    return canExist && access(GetFolderOf(path).c_str(), W_OK) == 0 &&
           (!exists || (S_ISREG(status.st_mode) && access(systemPath.c_str(), W_OK) == 0));
}

std::string FollowLinks(const std::string& path) {
    std::error_code error;
    const std::filesystem::path link = GetSystemPath(path);
    if (!is_symlink(link, error))
        return path;
    // Follows a whole chain of links to a target that must exist; a dangling link gives back the
    // path as it came.
    const std::filesystem::path target = canonical(link, error);
    return error ? path : target.string();
}

bool DeleteFile(const std::string& path) {
    return unlink(GetSystemPath(path).c_str()) == 0;
}

bool IsValidName(const std::string& path) {
    for (size_t i = 1; i < path.size(); ++i) {
        // UTF-8 would write U+D800 to U+DFFF as ED and then A0 or more: ED A0 80 is refused, while
        // ED 9F BF, U+D7FF, passes. `errno` is set as a failing system call would do.
        if (path[i - 1] == '\xED' && static_cast<uint8_t>(path[i]) >= 0xA0) {
            errno = EILSEQ;
            return false;
        }
    }
    return true;
}

std::string GetSystemPath(std::string path) {
    std::ranges::replace(path, '\\', '/');
    return path;
}

} // namespace Platform
