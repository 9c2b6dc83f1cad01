#include "UI/Gx/Lighting/ApertureEmitters.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/ViewState.h"
#include "UI/Gx/Lighting/LightSources.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace UI::Gx {

namespace {

using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using OpeningShape = LightBeam::OpeningShape;

/// See ApertureMask.glsl.
uint32_t GetShapeCode(uint32_t apertureType) {
    if (apertureType == 3)
        return 3;
    switch (Model::Base::LightingFixtureLightSource::GetOpeningShape(apertureType)) {
    case OpeningShape::Round:
        return 1;
    case OpeningShape::RingSector:
        return 5;
    default:
        return 4;
    }
}

/// From 0 to 1 across the face, whose openings have their places in it.
Matrix4f PlaceFace(const Vector3f& centre, const Vector3f& right, const Vector3f& down,
                   const Vector3f& outwards) {
    const Vector3f corner = centre - (right + down) * 0.5f;
    return {{right.x, right.y, right.z, 0, down.x, down.y, down.z, 0, outwards.x, outwards.y, outwards.z, 0,
             corner.x, corner.y, corner.z, 1}};
}

Matrix4f PlaceFace(const LightBeamInstance& light) {
    const Matrix4f& view = light.optics.view;
    const float extent = std::max(light.beam.GetExtent(), 0.01f);
    return PlaceFace(light.optics.lensCentre, Vector3f{view.m[0], view.m[4], view.m[8]} * extent,
                     Vector3f{view.m[1], view.m[5], view.m[9]} * -extent, light.optics.direction);
}

/// All openings of a lamp are one draw, and those of equal lamps, too.
class Openings {
public:
    Openings(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources)
        : encoder_(encoder), resources_(resources),
          plane_(view.mainLit ? "DONT_USE_REFLECTION_PLANE_FILTER" : "USE_REFLECTION_PLANE_FILTER") {
        encoder.SetListOptions(false, true, sizeof(Data));
        encoder.ResetDrawState();
        encoder.state.depthTest = DepthTest::LessOrEqual;
        encoder.state.depthBias = -2;
        encoder.state.slopeScaledDepthBias = -2;
    }
    ~Openings() {
        encoder_.ResetDrawState();
        encoder_.SetLights(nullptr);
        encoder_.SetListOptions(false, false, 0);
    }

    void SetPrograms(const char* vertex, const char* fragment, const char* define = nullptr) {
        encoder_.state.vertexProgram =
            resources_.programCache.GetProgram({.name = vertex, .instancedName = "ApertureInstancedVS"});
        std::vector<const char*> defines{plane_};
        if (define)
            defines.push_back(define);
        encoder_.state.fragmentProgram = resources_.programCache.GetProgram(
            {.kind = ProgramKind::Fragment, .name = fragment, .defines = &defines});
    }

    void Draw(const LightSourceGroup& group, uint32_t slot, const LightBeam& beam, const Matrix4f& face) {
        const LightBeam::Definition& definition = beam.GetDefinition();
        const uint32_t limit = group.category.cellLimit;
        const Data data{slot, slot * limit, GetShapeCode(definition.apertureType),
                        std::max(beam.GetArea(), 1e-6f)};
        std::memcpy(encoder_.perDrawData.data(), &data, sizeof(data));
        encoder_.SetLights(group.lightList);
        encoder_.state.modelMatrix = face;
        encoder_.Draw(Primitive::TriangleList, 6 * std::min(definition.apertures.GetCount(), limit), 0);
    }

private:
    struct Data {
        uint32_t slot;
        uint32_t firstCell;
        uint32_t shape;
        float area;
    };

    RenderCommandEncoder& encoder_;
    RenderResources& resources_;
    const char* const plane_;
};

} // namespace

void RenderApertureGBuffer(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                           const LightSources& lights) {
    Openings openings(encoder, view, resources);
    openings.SetPrograms("ApertureGBufferVS", "ApertureGBufferFS");
    for (const std::unique_ptr<LightSourceGroup>& group : lights.GetGroups())
        for (const LightBeamInstance* const light : group->beams)
            if (!light->isHidden)
                openings.Draw(*group, light->slot, light->beam, PlaceFace(*light));
}

void RenderApertureEmitters(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                            const LightSources& lights) {
    Openings openings(encoder, view, resources);
    encoder.SetBlendFunction(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::One,
                             BlendFactor::One);
    openings.SetPrograms("ApertureEmissiveVS", "ApertureEmissiveArrayFS", "USE_BEAM_LIGHT");
    for (const std::unique_ptr<LightSourceGroup>& group : lights.GetGroups())
        for (const LightBeamInstance* const light : group->beams)
            if (light->HasVisibleOutput())
                openings.Draw(*group, light->slot, light->beam, PlaceFace(*light));
}

} // namespace UI::Gx
