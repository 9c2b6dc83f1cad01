#pragma once

#include "UI/Gx/Device/Renderer.h"

#include <cstdint>
#include <unordered_map>

namespace UI::Gx {

/// Programs by name and defines. Each is made when it is first asked for; one that can't be made stays none.
class ShaderProgramCache {
public:
    explicit ShaderProgramCache(Renderer& renderer) : renderer_(renderer) {}

    /// The instanced name counts only for the first who asks.
    const Ref<ProgramHandle>& GetProgram(const ProgramDescriptor& descriptor);

private:
    Renderer& renderer_;
    std::unordered_map<uint64_t, Ref<ProgramHandle>> programs_; ///< by the hashes of name and defines
};

} // namespace UI::Gx
