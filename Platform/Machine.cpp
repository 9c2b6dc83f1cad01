#include "Platform/Machine.h"

#include <cstdlib>
#include <fstream>

#include <sys/resource.h>

namespace Platform {

std::string GetMachineId() {
    std::ifstream file("/etc/machine-id");
    std::string id;
    std::getline(file, id);
    return id == "uninitialized" ? "" : id; // before the first start of the system has ended
}

std::string GetLocaleName(const char* category) {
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
