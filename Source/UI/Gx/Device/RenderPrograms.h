#pragma once

#include "UI/Gx/Device/ShaderProgramCache.h"

namespace UI::Gx {

/// Makes programs by name and remembers whether one failed.
class ProgramTable {
public:
    bool IsComplete() const { return complete_; }

protected:
    explicit ProgramTable(ShaderProgramCache& cache) : cache_(cache) {}

    /// Names of vertex programs end in "VS", those of fragment programs in "FS".
    Ref<ProgramHandle> Get(const char* name, const char* define = nullptr);

private:
    ShaderProgramCache& cache_;
    bool complete_ = true;
};

/// The programs that are made at start-up. Whoever is the first to draw with one adds its line.
struct RenderPrograms : ProgramTable {
    explicit RenderPrograms(ShaderProgramCache& cache) : ProgramTable(cache) {}

    const Ref<ProgramHandle> screenspaceVS = Get("ScreenspaceVS");
    const Ref<ProgramHandle> bilinearInterpolationFS = Get("BilinearInterpolationFS");
};

} // namespace UI::Gx
