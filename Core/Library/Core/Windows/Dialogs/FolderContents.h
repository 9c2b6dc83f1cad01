#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

namespace Core::Windows::Dialogs {

class FileFilter;

struct FolderItem {
    Types::String name;
    bool isFolder = false;
    uint64_t size = 0;
    int64_t lastWriteTime = 0; ///< 100 ns since the beginning of 1601

    Types::String GetSizeText() const; ///< "12 KB"; empty for a folder
    Types::String GetTimeText() const; ///< "2024-03-05 09:04", where the user is
};

/// What a file dialog lists: all folders and the files that match, folders first, both in natural order
/// without regard to case. Hidden names are left out.
std::vector<FolderItem> ReadFolder(const Types::String& path, const FileFilter* filter);

// Folders by their absolute paths, without a "/" at the end

/// Relative paths count from the other one. "." and ".." are worked out.
Types::String MakeFullPath(const Types::String& folder, const Types::String& path);
Types::String GetParentFolder(const Types::String& path); ///< of "/" too
bool CanListFolder(const Types::String& path);

/// Where a search can begin: the home folder, the file system, and media that are mounted now.
struct FolderPlace {
    Types::String title;
    Types::String path;
};
std::vector<FolderPlace> FindPlaces();

} // namespace Core::Windows::Dialogs
