/*
 * Asks the system for names and settings and raises the process's limit of open files. A failed
 * lookup gives an empty string; a failed raise is passed over.
 */
#include "Platform/Machine.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <string_view>

#include <sys/resource.h>
#include <unistd.h>

namespace Platform {

std::string GetMachineId() {
    std::ifstream file("/etc/machine-id");
    std::string id;
    std::getline(file, id);
    return id == "uninitialized" ? "" : id; // before the first start of the system has ended
}

std::string GetComputerName() {
    constexpr size_t MostBytes = 15;
    char name[256] = {};
    if (gethostname(name, sizeof name - 1) != 0)
        return "";
    const std::string_view text = name;
    // Without a dot, `find` gives the largest number and the 15 bytes decide:
    // "render-station-01.lan" becomes "render-station-".
    return std::string(text.substr(0, std::min(text.find('.'), MostBytes)));
}

std::string GetLocaleName(const char* category) {
    // The first variable that isn't empty wins, so LC_ALL overrules the category.
    for (const char* variable : {"LC_ALL", category, "LANG"}) {
        const char* name = std::getenv(variable);
        if (name && *name)
            return name;
    }
    return "";
}

void RaiseFileLimit() {
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0)
        return;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

} // namespace Platform
