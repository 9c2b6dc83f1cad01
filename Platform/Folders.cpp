/*
 * Asks the system where things are and what a folder holds. The configuration folder comes from
 * the environment, or else from the home folder, which in turn falls back on the user database.
 * The program's own path is read once, during static initialisation, and kept. Listing goes one
 * level deep, and showing a folder is left to another program, whose end a separate thread awaits.
 */
#include "Platform/Folders.h"

#include "Platform/Files.h"
#include "Platform/Threads.h"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <memory>

#include <dirent.h>
#include <mntent.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Platform {
namespace {

std::string ReadExecutablePath() {
    std::string path(4096, 0);
    const ssize_t length = readlink("/proc/self/exe", path.data(), path.size());
    // readlink writes no terminating zero, so its count sets the length; a failure, -1, leaves the
    // path empty.
    path.resize(length > 0 ? static_cast<size_t>(length) : 0);
    return path;
}

/// Reads the path while the program is loaded. Later the link may end in " (deleted)".
const std::string& pathAtLoad = GetExecutablePath();

/// With all parents; readable by the user alone.
bool CreateFolders(const std::string& path) {
    // Tries the folder itself first and climbs only when a parent is missing. For "/a/b/c" with
    // only "/a" there, "/a/b" is made and then "/a/b/c". EEXIST is fine each time, as another
    // program may have been quicker.
    if (mkdir(path.c_str(), 0700) == 0 || errno == EEXIST)
        return true;
    const size_t slash = path.find_last_of('/');
    if (errno != ENOENT || slash == std::string::npos || slash == 0)
        return false;
    return CreateFolders(path.substr(0, slash)) && (mkdir(path.c_str(), 0700) == 0 || errno == EEXIST);
}

std::string GetVariable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

} // namespace

const std::string& GetExecutablePath() {
    static const std::string path = ReadExecutablePath();
    return path;
}

std::string GetHomeFolder() {
    std::string home = GetVariable("HOME");
    if (!home.empty())
        return home;
    std::array<char, 16384> buffer;
    passwd entry{};
    passwd* found = nullptr;
    // The texts in `entry` lie in `buffer`, so the folder is copied into the result before that
    // goes. `found` stays null when the user has no entry.
    getpwuid_r(getuid(), &entry, buffer.data(), buffer.size(), &found);
    return found && found->pw_dir ? found->pw_dir : "";
}

std::vector<std::string> GetMediaFolders() {
    std::vector<std::string> folders;
    const std::unique_ptr<FILE, decltype(&endmntent)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
    if (!mounts)
        return folders;
    std::array<char, 4096> buffer;
    mntent entry{};
    while (getmntent_r(mounts.get(), &entry, buffer.data(), static_cast<int>(buffer.size()))) {
        // Copied, because the next round overwrites the buffer that `mnt_dir` points into.
        const std::string folder = entry.mnt_dir;
        // The closing slashes demand a folder below: "/mnt/disk" counts, "/mnt" itself does not.
        if (folder.starts_with("/media/") || folder.starts_with("/run/media/") || folder.starts_with("/mnt/"))
            folders.push_back(folder);
    }
    return folders;
}

std::string GetConfigurationFolder() {
    std::string folder = GetVariable("XDG_CONFIG_HOME");
    if (!folder.starts_with('/')) { // relative paths don't count there
        folder = GetHomeFolder();
        if (folder.empty())
            return folder;
        folder += "/.config";
    }
    return CreateFolders(folder) ? folder : "";
}

bool CreateFolder(const std::string& path) {
    return IsValidName(path) && mkdir(GetSystemPath(path).c_str(), 0777) == 0;
}

std::vector<FolderEntry> ListFolder(const std::string& path) {
    std::vector<FolderEntry> entries;
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(GetSystemPath(path).c_str()), closedir);
    if (!folder)
        return entries;
    while (const dirent* entry = readdir(folder.get())) {
        const std::string name = entry->d_name;
        struct stat status {};
        // Asked relative to the open folder, and with links followed: one that leads nowhere fails
        // and is left out.
        if (name == "." || name == ".." || fstatat(dirfd(folder.get()), entry->d_name, &status, 0) != 0)
            continue;
        // 1 s and 500,000,000 ns give 10,000,000 + 5,000,000 = 15,000,000.
        const int64_t modified = status.st_mtim.tv_sec * int64_t{10'000'000} + status.st_mtim.tv_nsec / 100;
        const bool isFolder = S_ISDIR(status.st_mode);
        const uint64_t size = isFolder ? 0 : static_cast<uint64_t>(status.st_size);
        entries.push_back({name, size, modified, isFolder});
    }
    return entries;
}

void ShowFolder(const std::string& path) {
    std::string program = "xdg-open";
    const std::string known = GetSystemPath(path);
    // "-x" becomes "./-x", which is the same folder.
    std::string argument = known.starts_with('-') ? "./" + known : known; // never an option
    char* arguments[] = {program.data(), argument.data(), nullptr};
    pid_t process = 0;
    // Without the wait, the ended process would stay behind as a zombie. Its number is captured by
    // value, since this function returns long before.
    if (posix_spawnp(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0)
        RunDetached("Folder", [process] { waitpid(process, nullptr, 0); }); // As long as the window lasts.
}

} // namespace Platform
