/*
 * Takes the kind of a program from the end of its name, gets it from the cache and records in
 * complete_ whether that worked.
 */
#include "UI/Gx/Device/RenderPrograms.h"

#include <string_view>

namespace UI::Gx {

Ref<ProgramHandle> ProgramTable::Get(const char* name, const char* define) {
    // Has to live until the cache has answered, as the descriptor only points to it.
    const std::vector<const char*> defines{define};
    const Ref<ProgramHandle>& program = cache_.GetProgram(
        {.kind = std::string_view(name).ends_with("VS") ? ProgramKind::Vertex : ProgramKind::Fragment,
         .name = name,
         .defines = define ? &defines : nullptr});
    complete_ = complete_ && program;
    return program;
}

} // namespace UI::Gx
