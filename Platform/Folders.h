#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Where things are, by UTF-8 paths. Nothing here throws: a failure is an empty text or false.
namespace Platform {

/// As it was when the program was loaded, also after the file was replaced.
const std::string& GetExecutablePath();

std::string GetHomeFolder();

/// Where the media are that the user has put in.
std::vector<std::string> GetMediaFolders();

/// Where programs keep the user's settings. Created when missing.
std::string GetConfigurationFolder();

/// One level: the parent must exist.
bool CreateFolder(const std::string& path);

struct FolderEntry {
    std::string name;     ///< as the system gives it, which need not be UTF-8
    uint64_t size = 0;    ///< 0 for a folder
    int64_t modified = 0; ///< Unix time in units of 100 ns
    bool isFolder = false;
};

/// Files and folders, in no order. Links count as what they lead to.
std::vector<FolderEntry> ListFolder(const std::string& path);

/// In the user's file manager, if there is one.
void ShowFolder(const std::string& path);

} // namespace Platform
