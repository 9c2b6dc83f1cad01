#include "ExpectNear.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/Copies/CloneSelectionOperation.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::Composite::Vector3f;

class CopiesTest : public OperationTest {};

TEST_F(CopiesTest, StandInARow) {
    LightingFixture& lamp = AddLamp(At(2));
    Select({&lamp});
    Duplicate(*project, {.offset = {1, 0, 0}}, 3);
    ASSERT_EQ(project->objects.GetCount(), 4);
    for (uint32_t i = 0; i < 4; ++i) {
        const Object& object = *project->objects.At(i);
        ExpectNear(object.GetTransformation().GetTranslation(), {2 + static_cast<float>(i), 0, 0});
        EXPECT_EQ(object.selected.Get(), i > 0);
    }
    Select({&lamp});
    Duplicate(*project, {.offset = {0, 1, 0}, .angles = {0, 90, 0}, .pivot = {1, 0, 0}}, 2);
    ExpectNear(project->objects.GetLast()->GetTransformation().GetTranslation(), {0, 2, 0});
}

TEST_F(CopiesTest, RideOnACopyOfTheirMotionFixture) {
    MotionFixture& hoist = Add<MotionFixture>();
    LightingFixture& lamp = AddLamp();
    Group& group = Add<Group>();
    LightingFixture& member = AddLamp({}, &group);
    lamp.motionFixture.Set(&hoist, false);
    member.motionFixture.Set(&hoist, false);
    const auto copy = [&](std::initializer_list<Object*> objects) {
        const uint32_t first = project->objects.GetCount();
        Select(objects);
        Duplicate(*project, {}, 1);
        return first;
    };
    const uint32_t alone = copy({&lamp});
    EXPECT_EQ(project->objects.At(alone)->motionFixture.Get(), &hoist);
    const uint32_t together = copy({&lamp, &group, &hoist});
    ASSERT_EQ(project->objects.GetCount(), together + 3);
    // In the order of the project: the hoist, the lamp, the group.
    const Object* const copiedHoist = project->objects.At(together);
    EXPECT_EQ(copiedHoist->GetOrigin(), hoist.GetIdentity());
    EXPECT_EQ(project->objects.At(together + 1)->motionFixture.Get(), copiedHoist);
    EXPECT_EQ(
        static_cast<const Group*>(project->objects.At(together + 2))->members.At(0)->motionFixture.Get(),
        copiedHoist);
    EXPECT_EQ(lamp.motionFixture.Get(), &hoist);
}

TEST_F(CopiesTest, BringWhatTheyNeedIntoAnotherProject) {
    AddLayer(U"Unused");
    Layer& layer = AddLayer(U"Scenery");
    TextureGenerator& generator = *project->textureGenerators.Append(
        std::make_unique<TextureGenerator>(project.get(), TextureGenerator::Kind::Matrix));
    Material& material = *project->materials.Append(std::make_unique<Material>(project.get()));
    material.textureGenerator.Set(&generator, false);
    MotionFixture& hoist = Add<MotionFixture>();
    Static& wall = Add<Static>();
    wall.layer.Set(&layer, false);
    wall.motionFixture.Set(&hoist, false);
    wall.material.material.Set(material.Clone(project.get()), false);

    const std::unique_ptr<Project> other = Project::Create();
    const uint32_t layers = other->layers.GetCount();
    const CloneSelectionOperation::Options options{.source = project.get(),
                                                   .layers = CloneSelectionOperation::Layers::Used,
                                                   .flag = CloneSelectionOperation::Flag::Marked,
                                                   .matrix = At(1)};
    for (int i = 0; i < 2; ++i)
        CloneSelectionOperation::Run({&hoist, &wall}, *other, options);
    EXPECT_EQ(other->layers.GetCount(), layers + 1);
    EXPECT_EQ(other->materials.GetCount(), 1);
    ASSERT_EQ(other->objects.GetCount(), 4);
    const auto& copy = static_cast<const Static&>(*other->objects.At(1));
    EXPECT_EQ(copy.layer.Get()->name.Get(), U"Scenery");
    EXPECT_EQ(copy.motionFixture.Get(), other->objects.At(0));
    EXPECT_EQ(copy.material.material.Get()->textureGenerator.Get(), other->textureGenerators.At(0));
    EXPECT_EQ(copy.GetTransformation(), At(1));
    EXPECT_TRUE(copy.marked.Get() && !copy.selected.Get());
}

} // namespace
} // namespace Model::Operations
