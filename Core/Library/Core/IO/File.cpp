/*
 * Wraps the platform's open files and path operations, and cuts paths into parts. OpenRead and
 * OpenWrite store the number of an open file, Read, Write and SetPosition need one, and Close
 * gives it back. Rewrite builds on these: it fills a new file beside the old one, closes it and
 * then puts it in place. The functions for parts of paths work on text alone and share
 * FindLastPart, once with folder separators and once with dots.
 */
#include "Core/IO/File.h"

#include "Core/Types/StringFormatter.h"
#include "Platform/Files.h"

#include <string_view>
#include <utility>

namespace Core::IO {

using Types::String;

namespace {

/// A part of a text, from `start` up to `end`.
struct Part {
    size_t start = 0;
    size_t end = 0;
};

/// The last run of characters without a separator. `hasOthers` tells whether there is one before it.
Part FindLastPart(std::u32string_view text, std::u32string_view separators, bool& hasOthers) {
    // Separators at the end are skipped first: "a/b/" gives the part from 2 to 3, "b". Those at
    // the start make no part, so in "/a" nothing stands before "a".
    const size_t last = text.find_last_not_of(separators);
    hasOthers = false;
    if (last == text.npos)
        return {};
    const size_t separator = text.find_last_of(separators, last);
    if (separator == text.npos)
        return {0, last + 1};
    hasOthers = text.find_first_not_of(separators) < separator;
    return {separator + 1, last + 1};
}

Part FindName(const String& path, bool& hasFolder) {
    return FindLastPart(path.GetView(), U"/\\", hasFolder);
}

/// An empty part when there is none.
Part FindExtension(const String& path) {
    bool ignored = false;
    const Part name = FindName(path, ignored);
    bool hasStem = false;
    const Part extension =
        FindLastPart(path.GetView().substr(name.start, name.end - name.start), U".", hasStem);
    // Positions in the name are moved back to the path: in "C:\data\show.tvp" the name starts at 8
    // and "tvp" at 5 within it, which gives 13 to 16. A name such as ".tvp" has no stem and so no
    // extension.
    return hasStem ? Part{name.start + extension.start, name.start + extension.end} : Part{};
}

String Cut(const String& text, const Part& part) {
    return text.Substring(static_cast<uint32_t>(part.start), static_cast<uint32_t>(part.end));
}

} // namespace

bool File::OpenRead() {
    if (readFile_)
        return true;
    if (writeFile_)
        return false;
    readFile_ = Platform::OpenFileForReading(path_.ToStdString());
    return readFile_;
}

bool File::OpenWrite(std::optional<bool> skipFlush) {
    // A call without a value keeps the earlier choice, as when FileStreamWriter calls this for
    // each piece.
    skipFlush_ = skipFlush.value_or(skipFlush_);
    if (!writeFile_)
        writeFile_ = Platform::OpenFileForWriting(path_.ToStdString());
    return writeFile_;
}

bool File::Read(void* data, uint32_t size) {
    return readFile_ && Platform::ReadFile(readFile_, data, size);
}

bool File::Write(const void* data, uint32_t size) {
    return writeFile_ && Platform::WriteFile(writeFile_, data, size);
}

bool File::SetPosition(uint64_t offset) {
    const int file = readFile_ ? readFile_ : writeFile_;
    return file && Platform::SetFilePosition(file, offset);
}

uint64_t File::GetSize() const {
    const int file = readFile_ ? readFile_ : writeFile_;
    return file ? Platform::GetFileSize(file) : 0;
}

bool File::Close() {
    // Both numbers are cleared as they are closed, so that a second Close, as from the destructor,
    // does nothing and returns true.
    if (const int file = std::exchange(readFile_, 0))
        std::ignore = Platform::CloseFile(file); // Nothing was written.
    const int file = std::exchange(writeFile_, 0);
    return !file || Platform::CloseFile(file, !skipFlush_);
}

bool File::Exists(const String& path) {
    return Platform::GetPathKind(path.ToStdString()) == Platform::PathKind::File;
}

uint64_t File::GetSize(const String& path) {
    return Platform::GetFileSize(path.ToStdString());
}

bool File::Copy(const String& source, const String& destination) {
    return Platform::CopyFile(source.ToStdString(), destination.ToStdString());
}

bool File::Move(const String& source, const String& destination) {
    return Platform::MoveFile(source.ToStdString(), destination.ToStdString());
}

bool File::Replace(const String& source, const String& destination) {
    return Platform::ReplaceFile(source.ToStdString(), destination.ToStdString());
}

namespace {

/// Where the new file is made: beside the old one. Its name gets no longer than a name may be.
String GetFreshPath(const String& path) {
    constexpr size_t LongestName = 255; // bytes
    const String ending = U".new";
    const size_t length = File::GetNamePart(path).ToStdString().size();
    // Each character takes at least one byte, so cutting 4 characters makes room for the 4 of the
    // ending. A name of 251 bytes just fits; one of 252 would reach 256 and is cut.
    const bool isLong = length + ending.GetLength() > LongestName;
    return path.Substring(0, path.GetLength() - (isLong ? ending.GetLength() : 0)) + ending;
}

} // namespace

bool File::Rewrite(const String& path, const std::function<bool(File&)>& write) {
    // A link stays a link: what it leads to is replaced.
    const String target = String::FromUtf8(Platform::FollowLinks(path.ToStdString()));
    File fresh(GetFreshPath(target));
    // Opened directly and not by OpenWrite, to name the file whose group and rights the new one
    // takes over.
    fresh.writeFile_ = Platform::OpenFileForWriting(fresh.path_.ToStdString(), target.ToStdString());
    if (!fresh.writeFile_) // Another program may be writing it: it stays.
        return false;
    const bool isWritten = write(fresh);
    // Close comes first, so that the file is closed also when write failed. Unless write chose
    // skipFlush, it waits for the disk before the new file takes the old one's place.
    if (fresh.Close() && isWritten && Replace(fresh.path_, target))
        return true;
    Delete(fresh.path_);
    return false;
}

bool File::Delete(const String& path) {
    return Platform::DeleteFile(path.ToStdString());
}

String File::GetNamePart(const String& path) {
    bool hasFolder = false;
    const Part name = FindName(path, hasFolder);
    return hasFolder ? Cut(path, name) : path;
}

String File::GetDirectoryPart(const String& path) {
    bool hasFolder = false;
    const Part name = FindName(path, hasFolder);
    // Separators at the very end count as part of the name: "a/b/" gives "a/".
    return hasFolder ? Cut(path, {0, path.GetLength() - (name.end - name.start) - 1}) : String();
}

String File::GetExtension(const String& path) {
    const Part extension = FindExtension(path);
    return extension.end ? Cut(path, extension) : String();
}

String File::ReplaceExtension(const String& path, const String& extension) {
    const Part old = FindExtension(path);
    // The dot stands at old.start - 1; it is cut off too, since the format adds one.
    return Types::Format(U"{0}.{1}", old.end ? Cut(path, {0, old.start - 1}) : path, extension);
}

} // namespace Core::IO
