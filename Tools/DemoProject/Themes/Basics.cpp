/*
 * Fills three rows of the collection: two planes, a group of three risers, and a camera. The
 * functions work on the project that the builder holds. AddGroup also changes the current scene
 * for a while and puts the former one back, so that whatever is added later meets the scene it had
 * before.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;

namespace {

void AddPlanes(Builder& builder) {
    builder.AddPlane(builder.project->objects, {}, 12, 8);
    builder.AddPlane(builder.project->objects, {}, 4, 6);
}

void AddCamera(Builder& builder) {
    std::unique_ptr<Camera> camera = Camera::CreateDefault(builder.project.get());
    // Has to come before the move, which leaves the pointer empty.
    builder.Identify(*camera);
    builder.project->objects.AppendWithoutUndo(std::move(camera));
}

/// Three risers that stand elsewhere at night.
void AddGroup(Builder& builder) {
    Project& project = *builder.project;
    auto& risers = builder.AddObject<Group>();
    for (int i = 0; i < 3; ++i) {
        const auto step = static_cast<float>(i);
        // Half a unit higher and one further back each time: y is 0.5, 1 and 1.5, z is -2, -3 and
        // -4.
        builder.AddPlane(risers.members, {0, 0.5f * (step + 1), -2 - step}, 4, 1);
    }
    risers.CenterOnMembers();
    risers.unit.Set(U"1", false);
    risers.includeInScenes.Set(true, false);

    Scene* const day = project.currentScene.Get();
    // The second scene, so two must exist by now. The shift by 4 along x is made while it is
    // current.
    project.currentScene.Set(project.scenes.At(1), false);
    const Matrix4f matrix = Matrix4f::CreateTranslation(4, 0, 0);
    risers.Transform(PlotSpace::World, matrix, Object::TransformMode::AboutOrigin, false);
    for (Object* const member : risers.members)
        member->Transform(PlotSpace::World, matrix, Object::TransformMode::AboutOrigin, false);
    project.currentScene.Set(day, false);
}

} // namespace

const Theme Basics{
    .rows = {{"planes", {2020000009, 2022000020, 2024000004}, AddPlanes},
             {"groups", {2022000002, 2022000013, 2022000020, 2024000004, 2024000007}, AddGroup},
             {"cameras",
              {230000019, 230000020, 230000023, 240000008, 240000016, 2019000009, 2020000019, 2021000009,
               2021000015, 2022000016, 2024000021},
              AddCamera}},
};
