/*
 * Draws the luminous openings of lamps, once into the G-buffer and once as light added to the
 * picture. Both functions walk the groups of lights, build a matrix for each lamp with one of the
 * Place functions and leave the drawing to Openings. That class prepares the encoder when it is
 * made and puts it back when it goes, and its programs must be chosen before anything is drawn.
 * Lights of the sphere kind count as panels, tubes or balls, depending on whether they have a beam
 * and a wide opening.
 */
#include "UI/Gx/Lighting/ApertureEmitters.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cstring>

namespace UI::Gx {

namespace {

using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;
using OpeningShape = LightBeam::OpeningShape;

/// See ApertureMask.glsl.
uint32_t GetShapeCode(uint32_t apertureType) {
    // Ribs come before the shape: a ribbed round type gives 3, not 1.
    const auto& type = Model::Base::ApertureType::Get(apertureType);
    if (type.isRibbed)
        return 3;
    switch (type.shape) {
    case OpeningShape::Round:
        return 1;
    case OpeningShape::RingSector:
        return 5;
    default:
        return 4;
    }
}

// Where they are

/// From 0 to 1 across the face, whose openings have their places in it.
Matrix4f PlaceFace(const Vector3f& centre, const Vector3f& right, const Vector3f& down,
                   const Vector3f& outwards) {
    // The matrix maps 0 to this corner and 1 to the opposite one. With the centre at 0, right (2,
    // 0, 0) and down (0, -2, 0), the corner is (-1, 1, 0) and the far end (1, -1, 0).
    const Vector3f corner = centre - (right + down) * 0.5f;
    return {{right.x, right.y, right.z, 0, down.x, down.y, down.z, 0, outwards.x, outwards.y, outwards.z, 0,
             corner.x, corner.y, corner.z, 1}};
}

// The columns of the view's rotation are the camera's axes in the world, so no inverse is needed.
// The second one points up and is negated to point down. An extent of at least 0.01 keeps the face
// from shrinking to a point.
Matrix4f PlaceFace(const LightBeamInstance& light) {
    const Matrix4f& view = light.optics.view;
    const float extent = std::max(light.beam.GetExtent(), 0.01f);
    return PlaceFace(light.optics.lensCentre, Vector3f{view.m[0], view.m[4], view.m[8]} * extent,
                     Vector3f{view.m[1], view.m[5], view.m[9]} * -extent, light.optics.direction);
}

/// Of a panel, which shines to all sides before it.
Matrix4f PlaceFace(const LightSphereInstance& light) {
    // The face spans the lamp's first and third axis and looks against the second.
    const Matrix4f& place = light.GetState().parameters.transformation;
    const float extent = std::max(light.beam->GetExtent(), 0.01f);
    return PlaceFace(place.GetTranslation(), place.GetAxis(0) * extent, place.GetAxis(2) * extent,
                     place.GetAxis(1) * -1);
}

// Tubes and balls glow a little before their bodies: tubes are larger, and ApertureBallVertex.glsl brings
// balls nearer. Their meshes have the length and the radius 1.

Matrix4f PlaceBall(const LightSphereInstance& light) {
    // Takes the position and the radius, but no rotation, which a ball wouldn't show.
    const auto& parameters = light.GetState().parameters;
    Matrix4f place = Matrix4f::CreateTranslation(parameters.transformation.GetTranslation());
    place.m[0] = place.m[5] = place.m[10] = parameters.radius;
    return place;
}

// The size is applied before the lamp's own transformation, so it stretches the mesh along the
// lamp's axes. The 0.002 is added to the radius alone; the length stays.
Matrix4f PlaceTube(const LightSphereInstance& light) {
    const auto& parameters = light.GetState().parameters;
    Matrix4f size;
    size.m[0] = parameters.openingSize.x;
    size.m[5] = size.m[10] = parameters.openingSize.y + 0.002f;
    return size * parameters.transformation;
}

// Drawing them

/// All openings of a lamp are one draw, and so are those of equal lamps.
class Openings {
public:
    // Resets the draw state, so whatever a caller wants to change, such as blending, has to be set
    // after this.
    Openings(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources)
        : encoder_(encoder), programs_(resources.programCache),
          plane_(view.mainLit ? "DONT_USE_REFLECTION_PLANE_FILTER" : "USE_REFLECTION_PLANE_FILTER") {
        encoder.SetListOptions(false, true, sizeof(Data));
        encoder.ResetDrawState();
        encoder.state.depthTest = DepthTest::LessOrEqual;
        // Pulls the openings towards the eye, so that they pass the depth test against the lamp's
        // body in the same plane.
        encoder.state.depthBias = -2;
        encoder.state.slopeScaledDepthBias = -2;
    }
    // Also ends the blending that RenderApertureEmitters sets, and takes away the lights and the
    // list options, so that later draws don't inherit them.
    ~Openings() {
        encoder_.ResetDrawState();
        encoder_.SetLights(nullptr);
        encoder_.SetListOptions(false, false, 0);
    }

    // Stays in force until the next choice of programs, so it is called once for a whole run of
    // lamps.
    void SetPrograms(const char* vertex, const char* fragment, const char* define = nullptr) {
        encoder_.state.vertexProgram =
            programs_.GetProgram({.name = vertex, .instancedName = "ApertureInstancedVS"});
        SetFragmentProgram(fragment, define);
    }
    void SetTubePrograms() {
        // For tubes, the vertex program depends on the reflection plane, too; for faces and balls,
        // just the fragment program does.
        const std::vector<const char*> defines{plane_};
        encoder_.state.vertexProgram =
            programs_.GetProgram({.name = "ApertureTubeEmissiveVS", .defines = &defines});
        SetFragmentProgram("ApertureTubeEmissiveFS");
    }

    void SetBallPrograms() {
        encoder_.state.vertexProgram = programs_.GetProgram({.name = "ApertureBallVS"});
        SetFragmentProgram("ApertureTubeEmissiveFS");
    }

    // Six vertices, or two triangles, for each cell: a lamp with 12 openings takes 72.
    void DrawFace(const LightSourceGroup& group, uint32_t slot, const LightBeam& beam, const Matrix4f& face) {
        const uint32_t shape = GetShapeCode(beam.GetDefinition().apertureType);
        Draw(group, slot, {.shape = shape, .area = beam.GetArea()}, face, 6 * CountCells(group, beam));
    }
    // The shape field carries the number of cells here. The area is that of the tube seen from the
    // side, length times diameter: 1.5 long with a radius of 0.02 gives 0.06.
    void DrawTube(const LightSourceGroup& group, const LightSphereInstance& light) {
        constexpr uint32_t CellVertices = 60;
        const auto& [length, radius] = light.GetState().parameters.openingSize;
        const uint32_t cells = CountCells(group, *light.beam);
        Draw(group, light.slot, {.shape = cells, .area = 2 * length * radius}, PlaceTube(light),
             CellVertices * cells);
    }

    // 1728 vertices, which are 576 triangles. The shape and the area keep their defaults, so Draw
    // raises the area to its minimum.
    void DrawBall(const LightSourceGroup& group, const LightSphereInstance& light) {
        constexpr uint32_t Vertices = 24 * 12 * 6;
        Draw(group, light.slot, {}, PlaceBall(light), Vertices);
    }

private:
    // Copied byte by byte into the data of the draw, so the order and the types of the fields must
    // match what the shaders read.
    struct Data {
        uint32_t slot = 0;
        uint32_t firstCell = 0;
        uint32_t shape = 0; ///< of tubes: how many cells
        float area = 0;     ///< as the eye sees it
    };

    static uint32_t CountCells(const LightSourceGroup& group, const LightBeam& beam) {
        // A lamp has room for cellLimit cells. More would run into those of the next slot.
        return std::min(beam.GetDefinition().apertures.GetCount(), group.category.cellLimit);
    }

    void SetFragmentProgram(const char* name, const char* define = nullptr) {
        // The define for the reflection plane is always there; the one for the kind of light is
        // added if given.
        std::vector<const char*> defines{plane_};
        if (define)
            defines.push_back(define);
        encoder_.state.fragmentProgram =
            programs_.GetProgram({.kind = ProgramKind::Fragment, .name = name, .defines = &defines});
    }

    void Draw(const LightSourceGroup& group, uint32_t slot, Data data, const Matrix4f& place,
              uint32_t vertices) {
        data.slot = slot;
        // With a limit of 64, slot 3 owns the cells from 192 to 255.
        data.firstCell = slot * group.category.cellLimit;
        // Keeps the area above zero, also for balls, which pass none.
        data.area = std::max(data.area, 1e-6f);
        std::memcpy(encoder_.perDrawData.data(), &data, sizeof(data));
        encoder_.SetLights(group.lightList);
        encoder_.state.modelMatrix = place;
        encoder_.Draw(Primitive::TriangleList, vertices, 0);
    }

    RenderCommandEncoder& encoder_;
    ShaderProgramCache& programs_;
    const char* const plane_;
};

// Together with IsPanel this sorts the sphere lights: with a beam, a light is either a tube or a
// panel; without one it is neither, and is drawn as a ball.
bool IsTube(const LightSphereInstance& light) {
    return light.beam && light.GetState().parameters.isWideOpening;
}
bool IsPanel(const LightSphereInstance& light) {
    return light.beam && !light.GetState().parameters.isWideOpening;
}

} // namespace

// Covers flat faces only, those of beams and panels. Tubes and balls appear in
// RenderApertureEmitters alone.
void RenderApertureGBuffer(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                           const LightSources& lights) {
    Openings openings(encoder, view, resources);
    openings.SetPrograms("ApertureGBufferVS", "ApertureGBufferFS");
    for (const std::unique_ptr<LightSourceGroup>& group : lights.GetGroups()) {
        for (const LightBeamInstance* const light : group->beams)
            if (!light->isHidden)
                openings.DrawFace(*group, light->slot, light->beam, PlaceFace(*light));
        for (const LightSphereInstance* const light : group->spheres)
            if (IsPanel(*light) && !light->isHidden)
                openings.DrawFace(*group, light->slot, *light->beam, PlaceFace(*light));
    }
}

void RenderApertureEmitters(RenderCommandEncoder& encoder, const ViewState& view, RenderResources& resources,
                            const LightSources& lights) {
    Openings openings(encoder, view, resources);
    // Adds the light, weighted by its alpha, to what is there. It must come after Openings is
    // made, which resets the draw state.
    encoder.SetBlendFunction(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::One,
                             BlendFactor::One);
    for (const std::unique_ptr<LightSourceGroup>& group : lights.GetGroups()) {
        // Dark ones, too, as FirstDraws.h explains: first all, then one, since one alone has another program.
        const uint32_t frame = group->emissiveFrames[view.mainLit]++;
        // For a group of 10, the first frame may draw 10 dark lamps, the second one, and later
        // frames none. Main pictures and others are counted apart, as their programs differ.
        uint32_t darkOnes = frame == 0 ? group->GetCount() : frame == 1 ? 1 : 0;
        // Each dark lamp that gets through uses up one of the count, so this may be asked once per
        // lamp, and only after its kind has been checked: otherwise a tube would use up the share
        // of a panel. The test for more than 0 keeps the unsigned count from wrapping.
        const auto isDrawn = [&darkOnes](const auto& light) {
            return light.HasVisibleOutput() || (darkOnes > 0 && darkOnes-- > 0);
        };
        // The lamps are drawn kind by kind, as each kind needs programs of its own. The count of
        // dark ones runs on through all four loops.
        openings.SetPrograms("ApertureEmissiveVS", "ApertureEmissiveArrayFS", "USE_BEAM_LIGHT");
        for (const LightBeamInstance* const light : group->beams)
            if (isDrawn(*light))
                openings.DrawFace(*group, light->slot, light->beam, PlaceFace(*light));
        openings.SetPrograms("ApertureEmissiveVS", "ApertureEmissiveArrayFS", "USE_OMNI_LIGHT");
        for (const LightSphereInstance* const light : group->spheres)
            if (IsPanel(*light) && isDrawn(*light))
                openings.DrawFace(*group, light->slot, *light->beam, PlaceFace(*light));
        openings.SetTubePrograms();
        for (const LightSphereInstance* const light : group->spheres)
            if (IsTube(*light) && isDrawn(*light))
                openings.DrawTube(*group, *light);
        openings.SetBallPrograms();
        // A light without a beam has no openings to place, so the whole ball glows.
        for (const LightSphereInstance* const light : group->spheres)
            if (!light->beam && isDrawn(*light))
                openings.DrawBall(*group, *light);
    }
}

} // namespace UI::Gx
