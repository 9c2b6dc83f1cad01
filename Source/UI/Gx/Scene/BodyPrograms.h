#pragma once

#include "UI/Gx/Device/RenderPrograms.h"
#include "UI/Gx/Lighting/ShadowTechnique.h"

#include <array>
#include <vector>

namespace UI::Gx {

struct LightSourceCategory;

/// The programs that draw bodies.
class BodyPrograms : private ProgramTable {
public:
    /// [0] for vertices at rest, [1] for those that joints move.
    using ByJoints = std::array<Ref<ProgramHandle>, 2>;

    struct Surface {
        Ref<ProgramHandle> vertex;
        std::array<Ref<ProgramHandle>, 4> fragment; ///< 1 for what shines + 2 in a mirror
    };

    explicit BodyPrograms(ShaderProgramCache& cache) : ProgramTable(cache), cache_(cache) {}

    /// Into the G-buffer. Made when a body first needs it.
    const Surface& GetSurface(bool hasTangents, bool hasTextureCoordinates, bool hasJoints);
    /// For materials without pictures. Software renderers would read pictures that aren't there.
    const Surface& GetPlainSurface(bool hasJoints);
    /// For one view of a lamp, or for the six of a cube at once, which not every device can do.
    const ByJoints& GetShadow(bool isCube);
    /// What measures the light of a group of lamps. Without lamps there is none to measure.
    Ref<ProgramHandle> GetHeatmap(const LightSourceCategory* lights, ShadowTechnique technique);

    const ByJoints faceVS = GetByJoints("ViewportColorVS");
    const Ref<ProgramHandle> faceFS = Get("ViewportColorFS");
    const Ref<ProgramHandle> pictureVS = Get("ViewportUnlitTextureVS");
    const Ref<ProgramHandle> pictureFS = Get("ViewportUnlitTextureFS");
    const ByJoints lineVS = GetByJoints("ViewportColorLineVS");
    const Ref<ProgramHandle> lineFS = Get("ViewportColorLineFS");
    const ByJoints selectionVS = GetByJoints("ViewportSelectionVS");
    const Ref<ProgramHandle> selectionFS = Get("ViewportSelectionFS");
    const Ref<ProgramHandle> multiSelectionFS = Get("ViewportMultiSelectionFS");
    const Ref<ProgramHandle> heatmapVS = Get("HeatmapShadingVS");

private:
    ByJoints GetByJoints(const char* name) {
        return {Get(name, "DONT_USE_JOINTS_0"), Get(name, "USE_JOINTS_0")};
    }

    Surface MakeSurface(std::vector<const char*> defines, bool hasJoints, bool isPlain);

    ShaderProgramCache& cache_;
    std::array<Surface, 8> surfaces_; ///< tangents + 2 texture coordinates + 4 joints
    std::array<Surface, 2> plainSurfaces_;
    std::array<ByJoints, 2> shadows_; ///< [1] for cubes
};

} // namespace UI::Gx
