/*
 * Joins the hashes of defines and name into one key and calls the renderer only for a new key, so
 * failures aren't retried.
 */
#include "UI/Gx/Device/ShaderProgramCache.h"

namespace UI::Gx {

const Ref<ProgramHandle>& ShaderProgramCache::GetProgram(const ProgramDescriptor& descriptor) {
    const uint64_t defines = descriptor.defines ? HashDefines(*descriptor.defines) : 0;
    const auto [program, isNew] = programs_.try_emplace(defines << 32 | HashDefines({descriptor.name}));
    if (isNew)
        program->second = renderer_.CreateProgram(descriptor);
    return program->second;
}

} // namespace UI::Gx
