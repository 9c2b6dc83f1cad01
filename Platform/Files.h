#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

/// Files of the local system, by UTF-8 paths. Paths may separate folders by "/" or "\". Nothing here throws:
/// a failure is false, 0 or Missing.
namespace Platform {

/// An open file. 0 stands for none.
using FileNumber = int;

/// Regular files only. While the file is open, nobody can open it for writing.
FileNumber OpenFileForReading(const std::string& path);

/// Creates the file, or empties an existing one. Fails while anybody has the file open, and then leaves it
/// whole. Where there is a file at `model`, the new one gets its group and its rights, and from root its
/// owner.
FileNumber OpenFileForWriting(const std::string& path, const std::string& model = {});

/// The whole count, or failure.
[[nodiscard]] bool ReadFile(FileNumber file, void* data, size_t size);
[[nodiscard]] bool WriteFile(FileNumber file, const void* data, size_t size);

[[nodiscard]] bool SetFilePosition(FileNumber file, uint64_t position);
uint64_t GetFileSize(FileNumber file);

/// What was written reaches the disk first, unless flush is false. False when some of it may be lost; the
/// file is closed all the same.
[[nodiscard]] bool CloseFile(FileNumber file, bool flush = true);

enum class PathKind { Missing, File, Folder };
PathKind GetPathKind(const std::string& path);

/// 0 for a folder.
uint64_t GetFileSize(const std::string& path);

/// These two never overwrite: an existing destination is a failure and stays as it is.
[[nodiscard]] bool CopyFile(const std::string& source, const std::string& destination);
[[nodiscard]] bool MoveFile(const std::string& source, const std::string& destination);

/// Puts the source in the destination's place in one step: whoever looks, also after a crash, finds either
/// the old file or the new one. Both must be on the same file system.
[[nodiscard]] bool ReplaceFile(const std::string& source, const std::string& destination);
/// Whether a file can be put there. Write-protected ones stay, and so do devices and pipes.
bool CanReplaceFile(const std::string& path);

/// What a link leads to; else the path itself.
std::string FollowLinks(const std::string& path);

/// Files only.
bool DeleteFile(const std::string& path);

/// Halves of surrogate pairs that stand alone are no characters: names with them could not be typed or read.
/// Nothing is created that has one.
bool IsValidName(const std::string& path);

/// The path as the system takes it: "/" between folders. For those who hand paths to the system themselves.
std::string GetSystemPath(std::string path);

} // namespace Platform
