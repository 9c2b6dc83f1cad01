/*
 * Supplies what the file dialog shows and where it can go: sorted folder listings, texts for size
 * and time, full paths and starting places. ReadFolder filters the entries, sorts them by prepared
 * keys and hands back the plain items. GetParentFolder works on the text of a path alone, while
 * CanListFolder asks the file system.
 */
#include "Core/Windows/Dialogs/FolderContents.h"

#include "Core/IO/Directory.h"
#include "Core/IO/File.h"
#include "Core/Phrases.h"
#include "Core/Types/DateTime.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Dialogs/FileFilter.h"
#include "Platform/Files.h"
#include "Platform/Folders.h"

#include <algorithm>
#include <filesystem>

namespace Core::Windows::Dialogs {

using Types::String;

String FolderItem::GetSizeText() const {
    if (isFolder)
        return U"";
    static constexpr const char* Units[] = {"%.0f B", "%.0f KB", "%.1f MB", "%.1f GB"};
    double length = static_cast<double>(size);
    size_t unit = 0;
    // Stops at the last unit, so 5 TB reads "5120.0 GB". 1536 bytes become 1.5 and, without
    // decimals, "2 KB".
    for (; length >= 1024 && unit + 1 < std::size(Units); ++unit)
        length /= 1024;
    return Types::StringFormatter(U"{0}").AppendPrintfArgument(Units[unit], length).ToString();
}

String FolderItem::GetTimeText() const {
    // The length of "2024-03-05 09:04"; what follows the minutes is cut off.
    constexpr uint32_t ToMinutes = 16;
    return Types::DateTime::FromFileTime(lastWriteTime).ToTimestampString().Substring(0, ToMinutes);
}

std::vector<FolderItem> ReadFolder(const String& path, const FileFilter* filter) {
    struct Entry {
        String order; ///< what is compared: made once, as sorting does that often
        FolderItem item;
    };
    std::vector<Entry> entries;
    for (const IO::Directory::FileInfo& file : IO::Directory::GetFiles(path)) {
        // Folders pass whatever the filter says, or the user couldn't walk through them to the
        // files.
        const bool isWanted = file.isDirectory || !filter || filter->Matches(file.name);
        if (!isWanted || file.name.StartsWith(U"."))
            continue;
        String order = file.name.ToLower();
        order.ReplaceAll(U"-", U" "); // In a date, it makes no number negative.
        entries.push_back({std::move(order), {file.name, file.isDirectory, file.size, file.lastWriteTime}});
    }
    // Folders come before files, then the keys decide. Names with equal keys, such as "a-b" and "a
    // b", keep the order in which they were read.
    std::ranges::stable_sort(entries, [](const Entry& a, const Entry& b) {
        return a.item.isFolder != b.item.isFolder ? a.item.isFolder : a.order.CompareNatural(b.order) < 0;
    });
    std::vector<FolderItem> items;
    items.reserve(entries.size());
    for (Entry& entry : entries)
        items.push_back(std::move(entry.item));
    return items;
}

String MakeFullPath(const String& folder, const String& path) {
    // An absolute right side replaces the folder. "/a/b" with "../c/" is normalized to "/a/c/",
    // and the last slash is cut below, except from "/" itself.
    const std::filesystem::path full =
        std::filesystem::path(folder.ToStdString()) / Platform::GetSystemPath(path.ToStdString());
    const std::string text = full.lexically_normal();
    return String::FromUtf8(text.size() > 1 && text.ends_with('/') ? text.substr(0, text.size() - 1) : text);
}

String GetParentFolder(const String& path) {
    return String::FromUtf8(std::filesystem::path(path.ToStdString()).parent_path().string());
}

bool CanListFolder(const String& path) {
    // With the error code, a missing or forbidden folder or a plain file gives false instead of an
    // exception.
    std::error_code error;
    std::filesystem::directory_iterator(path.ToStdString(), error);
    return !error;
}

std::vector<FolderPlace> FindPlaces() {
    std::vector<FolderPlace> places = {
        {GetPhrase(U"FileDialog", U"Home", U"Home"), String::FromUtf8(Platform::GetHomeFolder())},
        {GetPhrase(U"FileDialog", U"FileSystem", U"File system"), U"/"}};
    for (const std::string& folder : Platform::GetMediaFolders()) {
        const String path = String::FromUtf8(folder);
        if (!path.IsNull())
            places.push_back({IO::File::GetNamePart(path), path});
    }
    return places;
}

} // namespace Core::Windows::Dialogs
