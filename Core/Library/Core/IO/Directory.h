#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

namespace Core::IO::Directory {

struct FileInfo {
    Types::String directory; ///< as it was passed
    Types::String name;
    int64_t lastWriteTime = 0; ///< 100 ns since the beginning of 1601
    bool isDirectory = false;
    uint64_t size = 0; ///< 0 for a folder
};

bool Exists(const Types::String& path);

/// One level: the parent must exist.
bool Create(const Types::String& path);

/// Files and folders, by name without regard to case. With a suffix, only the names that end with it in
/// either case. Names that are no text are passed over.
std::vector<FileInfo> GetFiles(const Types::String& directory, const Types::String& suffix = {});

} // namespace Core::IO::Directory
