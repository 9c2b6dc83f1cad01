/*
 * Checks what happens to links, places and selection when objects are duplicated, cloned into
 * another project or replaced by a sample. The fixtures supply a project and helpers that add and
 * select objects; the tests run an operation and then look at the project by position, since new
 * objects are appended at the end. The tests of replacing undo a step and go on with the same
 * references, which relies on undo bringing back the very objects and not copies.
 */
#include "ExpectNear.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/Copies/CloneSelectionOperation.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "Model/Operations/Copies/ReplaceOperation.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

class CopiesTest : public OperationTest {};

TEST_F(CopiesTest, StandInARow) {
    LightingFixture& lamp = AddLamp(At(2));
    Select({&lamp});
    // Each copy takes the offset once more than the one before: x is 3, 4 and 5. The selection
    // goes from the lamp to the copies.
    Duplicate(*project, {.offset = {1, 0, 0}}, 3);
    ASSERT_EQ(project->objects.GetCount(), 4);
    for (uint32_t i = 0; i < 4; ++i) {
        const Object& object = *project->objects.At(i);
        ExpectNear(object.GetTransformation().GetTranslation(), {2 + static_cast<float>(i), 0, 0});
        EXPECT_EQ(object.selected.Get(), i > 0);
    }
    Select({&lamp});
    // The second copy is turned twice by 90 degrees round x = 1, which takes the lamp from x = 2
    // to x = 0, and raised twice by 1.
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
        // Copies are appended, so the count before is the position of the first one.
        const uint32_t first = project->objects.GetCount();
        Select(objects);
        Duplicate(*project, {}, 1);
        return first;
    };
    // The hoist isn't among the copied objects, so the copy rides on the original.
    const uint32_t alone = copy({&lamp});
    EXPECT_EQ(project->objects.At(alone)->motionFixture.Get(), &hoist);
    const uint32_t together = copy({&lamp, &group, &hoist});
    // The copied member is inside the copy of its group and doesn't count here.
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
    // The wall holds a clone and not the listed material; the texture generator has to follow it
    // into the other project all the same.
    wall.material.material.Set(material.Clone(project.get()), false);

    const std::unique_ptr<Project> other = Project::Create();
    // A new project may have layers of its own, so only the difference counts.
    const uint32_t layers = other->layers.GetCount();
    const CloneSelectionOperation::Options options{.source = project.get(),
                                                   .layers = CloneSelectionOperation::Layers::Used,
                                                   .flag = CloneSelectionOperation::Flag::Marked,
                                                   .matrix = At(1)};
    // The second run copies both objects again but finds the layer and the material already there:
    // four objects, yet only one new layer and one material.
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

class ReplaceTest : public OperationTest {
protected:
    using FixtureTypes = LightingFixture::FixtureTypes;

    std::unique_ptr<LightingFixture> Make(FixtureTypes type, const String& name) {
        auto lamp = LightingFixture::Create(project.get(), type);
        lamp->name.Store(name);
        return lamp;
    }
    // Marks what ReplaceOperation::Run replaces when it gets a single sample.
    void Highlight(std::initializer_list<Object*> objects) {
        for (Object* const object : objects)
            object->highlighted.Store(true);
    }
};

TEST_F(ReplaceTest, LampsKeepTheirAccessories) {
    LightingFixture& plain = AddLamp(At(1));
    LightingFixture& carrier = AddLamp(At(2));
    carrier.definition.acceptsFrontMount = true;
    carrier.frontMount.Set(Make(FixtureTypes::FrontMountMirror, U"Old mirror"), false);
    const LightingFixture* const mirror = carrier.frontMount.Get();
    MotionFixture& rider = Add<MotionFixture>();
    rider.motionFixture.Set(&plain, false);
    const Core::Types::Uuid identity = plain.GetIdentity();

    const auto sample = Make(FixtureTypes::Conventional, U"New");
    Highlight({&plain, &carrier});
    ReplaceOperation::Run(*project, *sample); // It can't carry a mirror.
    const auto& first = static_cast<const LightingFixture&>(*project->objects.GetLast());
    EXPECT_EQ(first.name.Get(), U"New");
    EXPECT_EQ(first.GetTransformation(), At(1));
    EXPECT_EQ(first.GetIdentity(), identity);
    EXPECT_EQ(rider.motionFixture.Get(), &first);
    EXPECT_TRUE(first.selected.Get());
    // The carrier was second and is now first: plain is gone, and the carrier has stayed because
    // the sample can't take its mirror.
    EXPECT_EQ(project->objects.At(0), &carrier);

    // A sample of a mirror goes into the mount of the highlighted lamp instead of replacing the
    // lamp. The sample ends with this statement, so the name read below is that of a copy.
    ReplaceOperation::Run(*project, *Make(FixtureTypes::FrontMountMirror, U"New mirror"));
    EXPECT_EQ(carrier.frontMount->name.Get(), U"New mirror");
    EXPECT_EQ(carrier.frontMount->host.Get(), &carrier);
    EXPECT_TRUE(carrier.frontMount->selected.Get() && !carrier.selected.Get());
    project->GetUndo().Undo();
    EXPECT_EQ(carrier.frontMount.Get(), mirror);

    // Now the sample can carry a mirror, so the carrier is replaced too. The old mirror itself
    // moves over, with its host changed, and undo gives it back.
    sample->definition.acceptsFrontMount = true;
    Highlight({&carrier});
    ReplaceOperation::Run(*project, *sample);
    const auto& second = static_cast<const LightingFixture&>(*project->objects.GetLast());
    EXPECT_EQ(second.frontMount.Get(), mirror);
    EXPECT_EQ(mirror->host.Get(), &second);
    project->GetUndo().Undo();
    EXPECT_EQ(mirror->host.Get(), &carrier);
}

TEST_F(ReplaceTest, DrawnLampsBecomeRealOnes) {
    BodyModelBuilder builder;
    builder.AddBox({1, 2, 3});
    const auto mesh = StoredBodyModel::Share(builder.Finish(), nullptr);
    const auto addBox = [&](const Matrix4f& place, Group* group = nullptr) -> Static& {
        Static& box = Add<Static>(place, group);
        box.body->model.Set(mesh, false);
        return box;
    };
    const Matrix4f turned = Matrix4f::CreateRotationY(0.5f);
    Static& drawn = addBox(turned * At(5, 3, 0));
    drawn.drawingName.Set(U"Lamp 12", false);
    Group& group = Add<Group>();
    Static& member = addBox(At(0, 5), &group);
    addBox(At(2, 5), &group);
    MotionFixture sample(project.get());
    sample.motionType = MotionFixture::MotionType::Construct; // Half a metre in each direction.
    Highlight({&drawn, &group, &member});
    ReplaceOperation::Run(*project, sample);
    ASSERT_EQ(project->objects.GetCount(), 2); // The members have gone with their group.
    const Matrix4f place = project->objects.At(0)->GetTransformation();
    // The construct's half height is added to the height of the box: 3 + 0.5. The turn of the box
    // is kept.
    ExpectNear(place.GetTranslation(), {5, 3.5f, 0});
    ExpectNear(place.GetAxis(0), turned.GetAxis(0));
    // The group is replaced as one: x is the middle between its boxes at 0 and 2, and y is 5 +
    // 0.5.
    ExpectNear(project->objects.At(1)->GetTransformation().GetTranslation(), {1, 5.5f, 0});

    project->GetUndo().Undo();
    const auto lamp = Make(FixtureTypes::Conventional, U"New");
    Select({&drawn});
    ReplaceOperation::Run(*project, [&](const Object& old) {
        // The function chooses the sample for an object, and null leaves the object alone. The
        // owner of an object directly in the project has no owner itself, whereas a member belongs
        // to its group, so the boxes in the group stay.
        return old.GetKind() == Object::Kind::Static && !old.GetOwner()->GetOwner() ? lamp.get() : nullptr;
    });
    ASSERT_EQ(project->objects.GetCount(), 2);
    const auto& made = static_cast<const LightingFixture&>(*project->objects.GetLast());
    EXPECT_EQ(made.identityText.Get(), U"Lamp 12");
    EXPECT_TRUE(made.selected.Get());
}

} // namespace
} // namespace Model::Operations
