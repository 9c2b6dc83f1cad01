/*
 * Builds a few meshes in code and places them as Static objects, some in the demo and some as
 * samples in a row of their own. The Build functions return finished meshes, which AddStatic
 * shares through the project's store and covers with plaster. AddMaterials has to run before that,
 * because the objects look up their materials by name.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Static.h"

#include <cmath>
#include <numbers>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// The grid has 16 rings from the lower pole to the upper one and 32 segments around the vertical
// axis. Each pole needs one triangle per segment instead of two, which makes 32 * (15 + 15) = 960
// triangles.
void AddBall(BodyModelBuilder& builder, const Vector3f& centre, float radius) {
    constexpr int Rings = 16;
    constexpr int Segments = 32;
    const auto getNormal = [](int ring, int segment) {
        const float height = std::numbers::pi_v<float> * static_cast<float>(ring) / Rings;
        // The modulo turns segment 32 back into 0, so the last column ends on exactly the points
        // where the first one starts, and rounding can't open a seam.
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(segment % Segments) / Segments;
        return Vector3f{std::sin(height) * std::sin(turn), -std::cos(height),
                        std::sin(height) * std::cos(turn)};
    };
    // The corners are unit vectors, so each serves both as the direction from the centre and as
    // the normal.
    const auto add = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        builder.AddTriangle({{centre + a * radius, centre + b * radius, centre + c * radius}, {a, b, c}},
                            {{}, {}, {}}, 0);
    };
    for (int segment = 0; segment < Segments; ++segment) {
        for (int ring = 0; ring < Rings; ++ring) {
            const Vector3f low = getNormal(ring, segment);
            const Vector3f high = getNormal(ring + 1, segment + 1);
            // At ring 0 both lower corners are the pole, and this triangle would have no area. The
            // same holds for the other triangle at the last ring, where the upper corners meet.
            if (ring > 0)
                add(low, getNormal(ring, segment + 1), high);
            if (ring + 1 < Rings)
                add(high, getNormal(ring + 1, segment), low);
        }
    }
}

/// 2 m high, with flat, round and double-curved faces to see light and shadows on.
StoredBodyModel::Mesh BuildPlinth() {
    BodyModelBuilder builder;
    // The matrix is for the box alone, which it lifts by half its height to stand on the floor.
    // What follows is given in its final place.
    builder.transform = true;
    builder.pointMatrix = Matrix4f::CreateTranslation(0, 0.1f, 0);
    builder.AddBox({0.6f, 0.2f, 0.6f});
    builder.transform = false;
    // The start cap would lie hidden on top of the box, at 0.2 m.
    builder.AddCylinder({.start = {0, 0.2f, 0},
                         .end = {0, 1.45f, 0},
                         .startDiameter = 0.4f,
                         .endDiameter = 0.4f,
                         .noStartCap = true,
                         .segmentCount = 32});
    builder.GetModel().tangents.Release(); // The ball has none.
    // Its lowest point is at 1.7 - 0.3 = 1.4 m, so it dips 5 cm into the cylinder and leaves no
    // gap.
    AddBall(builder, {0, 1.7f, 0}, 0.3f);
    builder.GetModel().RefineEdges(30, false);
    return builder.Finish();
}

/// A board that swings on its upper edge.
StoredBodyModel::Mesh BuildSign() {
    BodyModelBuilder builder;
    builder.AddBox({1, 0.5f, 0.05f});
    const auto mesh = builder.Finish()->Clone(nullptr);
    // Every vertex follows joint 0 with full weight, so the board moves as one stiff piece.
    for (uint32_t i = 0; i < mesh->positions.GetCount(); ++i)
        mesh->skinWeights.Add({{0}, {1}});
    constexpr uint32_t Hinge = 1;
    // The node sits on the upper edge, 0.25 m above the middle. The joint's matrix moves the
    // vertices down by as much first, so at rest the two cancel out and the board stays where it
    // was built.
    mesh->rig = BodyRig{.root = {.id = Hinge,
                                 .translation = {0, 0.25f, 0},
                                 .rotation = {0, 0, 0, 1},
                                 .scale = {1, 1, 1},
                                 .joint = BodyRigNode::Joint{0, Matrix4f::CreateTranslation(0, -0.25f, 0)}}};
    BodyAnimation swing{.identifier = 1, .name = U"Swing"};
    // A quaternion holds the sine and cosine of half the angle, so 0.25 stands for a swing of 0.5
    // radians, about 29 degrees, to either side. The last key equals the first, so that a repeat
    // doesn't jump.
    const float s = std::sin(0.25f), c = std::cos(0.25f);
    swing.samplers.push_back(
        {.times = {0, 1, 3, 4}, .values = {{0, 0, 0, 1}, {s, 0, 0, c}, {-s, 0, 0, c}, {0, 0, 0, 1}}});
    swing.channels = {{0, Hinge, BodyAnimation::Rotation}};
    mesh->animations.push_back(swing);
    mesh->Finish();
    return mesh;
}

Static& AddStatic(Builder& builder, const StoredBodyModel::Mesh& mesh) {
    Project& project = *builder.project;
    auto& item = builder.AddObject<Static>();
    item.body->model.Set(StoredBodyModel::Share(mesh, project.bodyModelStore.Get()), false);
    item.material.material.Set(builder.FindMaterial(U"Plaster").Clone(&project), false);
    return item;
}

void AddMaterials(Builder& builder) {
    Material& plaster = builder.AddNamed(builder.project->materials, U"Plaster");
    plaster.baseColor.Store(Core::Types::Color(0xFFE0E0E0));
    plaster.roughness.Store(1);
    Material& glass = builder.AddNamed(builder.project->materials, U"Glass");
    glass.baseColor.Store(Core::Types::Color(0xFFB0D8FF));
    glass.tint.Store(0.5f);
    glass.transparency.Store(0.9f);
    glass.roughness.Store(0.1f);
    glass.doubleSided.Store(false);
}

void AddPlinths(Builder& builder) {
    for (const float x : {-4.5f, 4.5f}) {
        Static& plinth = AddStatic(builder, BuildPlinth());
        plinth.layer.Set(builder.project->layers.At(0), false);
        plinth.SetTransformation(Matrix4f::CreateTranslation(x, 0, 0), false);
    }
}

/// On the stage, below the screen and behind most of the beams.
void AddPane(Builder& builder) {
    BodyModelBuilder pane;
    pane.AddBox({1.2f, 1.7f, 0.01f});
    Static& glass = AddStatic(builder, pane.Finish());
    glass.material.material.Set(builder.FindMaterial(U"Glass").Clone(builder.project.get()), false);
    glass.layer.Set(builder.project->layers.At(0), false);
    // With a height of 1.7 m, the lower edge comes to 1.85 - 0.85 = 1 m, the height at which
    // Wizards.cpp puts its actors.
    glass.SetTransformation(Matrix4f::CreateTranslation(-1, 1.85f, -0.8f), false);
}

void AddPlinthsAndPane(Builder& builder) {
    AddPlinths(builder);
    AddPane(builder);
}

void AddStatics(Builder& builder) {
    AddStatic(builder, BuildPlinth()).drawingName.Set(U"plinth.obj", false);
    BodyModelBuilder crate; // This one has tangents.
    crate.AddBox({1, 1, 1});
    AddStatic(builder, crate.Finish()).drawingUnit.Set(0.8f, false);
    AddStatic(builder, BuildSign());
}

} // namespace

const Theme Statics{
    .addResources = AddMaterials,
    .addToDemo = AddPlinthsAndPane,
    .rows = {{"statics", {230000007, 2020000016, 2021000010, 2024000008, 2024000012}, AddStatics}},
};
