/*
 * Builds the asset path of a compiled shader from its kind, its name and a hash over its defines.
 */
#include "UI/Gx/Device/ProgramNames.h"

#include "Core/SuperFastHash.h"

#include <array>
#include <cstdio>
#include <cstring>

namespace UI::Gx {

uint32_t HashDefines(const std::vector<const char*>& defines) {
    uint32_t hash = Core::SuperFastHashSeed;
    for (const char* define : defines)
        Core::UpdateSuperFastHash(hash, define, static_cast<int32_t>(std::strlen(define)));
    return hash;
}

std::string GetProgramItem(ProgramKind kind, const std::string& name,
                           const std::vector<const char*>* defines) {
    std::string item = kind == ProgramKind::Vertex ? "Gx/Shaders/{0}_VSMain_vs_5_0{1}.cso"
                                                   : "Gx/Shaders/{0}_FSMain_ps_5_0{1}.cso";
    std::array<char, 16> suffix{};
    if (defines)
        std::snprintf(suffix.data(), suffix.size(), "_0x%08x", HashDefines(*defines));
    // Done before the name goes in, so that a {1} within a name isn't mistaken for this place.
    // Without a list the suffix is empty; an empty list still gives the seed as its hash.
    item.replace(item.find("{1}"), 3, suffix.data());
    return item.replace(item.find("{0}"), 3, name);
}

} // namespace UI::Gx
