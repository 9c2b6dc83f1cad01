/*
 * Answers questions about folders through the platform layer, converting paths and names between
 * String and the platform's byte strings.
 */
#include "Core/IO/Directory.h"

#include "Core/Types/DateTime.h"
#include "Platform/Files.h"
#include "Platform/Folders.h"

#include <algorithm>

namespace Core::IO::Directory {
namespace {

using Types::String;

// Lowers only the text: the suffix must be in lower case already, as GetFiles prepares it once for
// all names.
bool EndsWith(const String& text, const String& suffix) {
    return text.ToLower().GetView().ends_with(suffix.GetView());
}

} // namespace

bool Exists(const String& path) {
    return Platform::GetPathKind(path.ToStdString()) == Platform::PathKind::Folder;
}

bool Create(const String& path) {
    return Platform::CreateFolder(path.ToStdString());
}

std::vector<FileInfo> GetFiles(const String& directory, const String& suffix) {
    std::vector<FileInfo> files;
    const String lowerSuffix = suffix.ToLower();
    for (const auto& entry : Platform::ListFolder(directory.ToStdString())) {
        const String name = String::FromUtf8(entry.name);
        // Only a name that turns back into the same bytes can be used to find its entry again.
        const bool isText = name.ToStdString() == entry.name; // some malformed names can be decoded too
        if (isText && EndsWith(name, lowerSuffix))
            files.push_back(
                {directory, name, entry.modified + Types::DateTime::UnixEpoch, entry.isFolder, entry.size});
    }
    // Names equal but for case, such as "a.txt" and "A.txt", are ordered by exact comparison, so
    // the result doesn't depend on the order of the platform's listing.
    std::ranges::sort(files, [](const FileInfo& a, const FileInfo& b) {
        const int order = a.name.Compare(b.name, false);
        return order ? order < 0 : a.name < b.name;
    });
    return files;
}

} // namespace Core::IO::Directory
