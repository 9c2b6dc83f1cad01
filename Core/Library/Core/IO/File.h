#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <tuple>

namespace Core::IO {

/// A file by its path, open for reading, for writing, or not at all. One thread at a time.
///
/// Paths may separate folders by "/" or "\". No operation reports more than failure.
class File : public ReferenceCounted {
public:
    explicit File(Types::String path) : path_(std::move(path)) {}
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    ~File() override { std::ignore = Close(); }

    const Types::String& GetPath() const { return path_; }

    /// True at once when it is open so already; false while it is open for writing. Meanwhile nobody can
    /// write it.
    [[nodiscard]] bool OpenRead();
    /// Creates the file or empties it; fails while anybody reads or writes it. With `skipFlush`, closing
    /// doesn't wait for the disk; the value counts also when the file is open already.
    [[nodiscard]] bool OpenWrite(std::optional<bool> skipFlush = {});

    /// The whole count, or failure.
    [[nodiscard]] bool Read(void* data, uint32_t size);
    [[nodiscard]] bool Write(const void* data, uint32_t size);

    [[nodiscard]] bool SetPosition(uint64_t offset);
    uint64_t GetSize() const;

    /// False when something of what was written may be lost. The file can be opened again.
    [[nodiscard]] bool Close();

    // Operations on paths

    /// False for a folder.
    static bool Exists(const Types::String& path);
    /// 0 for a folder and when there is no such file.
    static uint64_t GetSize(const Types::String& path);
    /// Copying and moving never overwrite.
    [[nodiscard]] static bool Copy(const Types::String& source, const Types::String& destination);
    [[nodiscard]] static bool Move(const Types::String& source, const Types::String& destination);
    /// Puts the source in the destination's place in one step, so that a crash leaves the old file or the new
    /// one.
    [[nodiscard]] static bool Replace(const Types::String& source, const Types::String& destination);
    /// A new file in the place of the old one, in one step: whatever happens, one of them is there and whole.
    /// It has the old one's group and rights. False: it is the old one, or none.
    [[nodiscard]] static bool Rewrite(const Types::String& path, const std::function<bool(File&)>& write);
    static bool Delete(const Types::String& path);

    // Parts of paths

    /// "show.tvp" of "C:\data\show.tvp". A path of one part comes back unchanged.
    static Types::String GetNamePart(const Types::String& path);
    /// "C:\data" of "C:\data\show.tvp"; null for a path of one part.
    static Types::String GetDirectoryPart(const Types::String& path);
    /// "tvp" of "C:\data\show.tvp"; null when the name has none.
    static Types::String GetExtension(const Types::String& path);
    /// A path without an extension gains this one.
    static Types::String ReplaceExtension(const Types::String& path, const Types::String& extension);

private:
    Types::String path_;
    int readFile_ = 0; ///< numbers of the platform's open files; 0 is none
    int writeFile_ = 0;
    bool skipFlush_ = false;
};

} // namespace Core::IO
