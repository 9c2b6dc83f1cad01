/*
 * Moves fixtures by request or by a live construct and checks where the objects that ride on them
 * end up. Add and AddRider build the chain in the project, the manager runs frames, and Move sends
 * a point through the rider's relative transformation. A requested motion reaches the riders one
 * frame late, so those tests do a long run to finish the motion and then a short one to pass it
 * on. The live tests find their construct by its path key, and one of them changes it from a
 * second thread.
 */
#include "Model/Base/Fixtures/MotionFixture.h"

#include "ExpectNear.h"
#include "LiveSources.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Scene.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/TestObject.h"
#include "Model/RealTime/TestMechanics.h"

#include <atomic>
#include <thread>

namespace Model::Base {
namespace {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using MotionType = MotionFixture::MotionType;

class MotionFixtureTest : public RecordTest {
protected:
    ~MotionFixtureTest() override { // The manager goes before the project.
        project->GetUndo().Clear();
        project->objects.Clear();
    }

    MotionFixture& Add(MotionType type, const Vector3f& place = {}) {
        auto fixture = std::make_unique<MotionFixture>(project.get());
        fixture->motionType = type;
        fixture->transformation.Store(Matrix4f::CreateTranslation(place));
        return static_cast<MotionFixture&>(*project->objects.Append(std::move(fixture)));
    }
    Object& AddRider(MotionFixture& fixture) {
        Object& rider = *project->objects.Append(std::make_unique<TestObject>(project.get()));
        rider.motionFixture.Set(&fixture, false);
        return rider;
    }
    // Tells where a point that is carried along ends up. If nothing moves the rider, the point
    // comes back unchanged.
    static Vector3f Move(const Object& rider, const Vector3f& point) {
        return rider.GetRelativeTransformation().TransformPoint(point);
    }

    RealTime::TestManager manager;
};

TEST_F(MotionFixtureTest, TakesItsRidersAlong) {
    MotionFixture& hoist = Add(MotionType::Travel);
    hoist.xRange.Set(4, false);
    hoist.zRange.Set(2, false);
    MotionFixture& revolve = Add(MotionType::Rotation, {1, 0, 0});
    // The rider hangs on the revolve and the revolve on the hoist, so the rider has to get both
    // motions, the turn first.
    revolve.motionFixture.Set(&hoist, false);
    Object& rider = AddRider(revolve);

    hoist.RequestFeature(Fixture::MotionXFeature, 0, 2, false, nullptr);
    // 9 is beyond the range of 2, so the hoist stops at 2.
    hoist.RequestFeature(Fixture::MotionZFeature, 0, 9, false, nullptr);
    manager.Run(5000);
    EXPECT_EQ(hoist.GetFeatureValue(Fixture::MotionXFeature, 0), 2);
    EXPECT_EQ(hoist.GetFeatureValue(Fixture::MotionZFeature, 0), 2);
    manager.Run(16); // The riders follow at the beginning of the next frame.
    ExpectNear(Move(revolve, {}), {2, 0, 2});
    // The centre of the turn is at x = 1 and the point 1 beyond it. The half-turn takes it to x =
    // 0, and the hoist adds 2 in x and in z.
    ExpectNear(Move(rider, {2, 0, 0}), {2, 0, 2}); // Half-way round, and then along.

    revolve.RequestFeature(Fixture::MotionRotationFeature, 0, 0, false, nullptr);
    manager.Run(5000);
    manager.Run(16);
    // At rotation 0 the point stays at x = 2, and the hoist's 2 makes it 4.
    ExpectNear(Move(rider, {2, 0, 0}), {4, 0, 2});
    revolve.rotationOrigin.Set(90, false);
    manager.Run(16);
    // A quarter turn puts the point level with the centre at x = 1, and the hoist adds 2. Only x
    // is compared, as it is the same for either direction of the turn.
    EXPECT_NEAR(Move(rider, {2, 0, 0}).x, 3, 1e-5f);

    // The hoist was added first, so it is at index 0. What hung on it is free at once, without
    // another frame.
    project->objects.RemoveAt(0);
    ExpectNear(Move(revolve, {}), {});
}

/// In a group that hangs on a hoist.
TEST_F(MotionFixtureTest, CarriesLampsWithTheirAccessories) {
    using FixtureTypes = LightingFixture::FixtureTypes;
    const auto make = [&](FixtureTypes type) { return LightingFixture::Create(project.get(), type); };
    Scene& first = *project->scenes.Append(std::make_unique<Scene>(project.get()));
    Scene& second = *project->scenes.Append(std::make_unique<Scene>(project.get()));
    project->currentScene.Set(&first, false);
    MotionFixture& hoist = Add(MotionType::Travel);
    hoist.xRange.Set(4, false);
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    auto& lamp = static_cast<LightingFixture&>(*group.members.Append(make(FixtureTypes::Conventional)));
    lamp.yoke.Set(make(FixtureTypes::MovingYoke), false);
    lamp.frontMount.Set(make(FixtureTypes::FrontMountMirror), false);
    group.includeInScenes.Set(true, false);
    // Only the group hangs on the hoist. The lamp, its yoke and its mirror must get the motion
    // through the group.
    group.motionFixture.Set(&hoist, true);
    hoist.RequestFeature(Fixture::MotionXFeature, 0, 2, false, nullptr);
    manager.Run(5000);
    manager.Run(16);

    // The hoist's travel shows only in the relative transformation, which stays at x = 2 whatever
    // the height. The object's own transformation holds the height alone and has to be the same in
    // both scenes.
    const auto expectAt = [&](float height) {
        for (const Object* const object :
             std::initializer_list<const Object*>{&lamp, lamp.yoke.Get(), lamp.frontMount.Get()}) {
            ExpectNear(Move(*object, {}), {2, 0, 0});
            for (const Scene* const scene : {&first, &second})
                EXPECT_EQ(object->GetTransformation(scene), At(0, height, 0));
        }
    };
    lamp.Transform(PlotSpace::World, At(0, 1, 0), Object::TransformMode::AboutOrigin, true);
    expectAt(1);
    // One step takes back the move of the lamp and both accessories in both scenes, and one redo
    // brings it all back.
    project->GetUndo().Undo();
    expectAt(0);
    project->GetUndo().Redo();
    expectAt(1);
    // The yoke is written by itself after the redo, so its record must hold its own state for each
    // of the two scenes, at the new height.
    const auto read = Read<LightingFixture>(Write(*lamp.yoke.Get()), Newest);
    ASSERT_EQ(read->sceneStates.GetCount(), 2);
    for (const SceneState* const state : read->sceneStates)
        EXPECT_EQ(state->transformation.Get(), At(0, 1, 0));
}

TEST_F(MotionFixtureTest, KeepsWithinItsRange) {
    // The position is the share of the range that is reached, held between 0 and 1. With a range
    // of 2, a value of 3 gives 1 and thus 2. With a range of -2, a value of -1 gives 0.5 and thus
    // -1. A range of 0 leaves the fixture at 0 for values on either side.
    const struct {
        float range, value, position;
    } cases[] = {{2, 3, 1}, {2, -1, 0}, {0, 3, 1}, {0, -1, 0}, {-2, -1, 0.5f}, {4, 1, 0.25f}};
    for (const auto& [range, value, position] : cases) {
        MotionFixture& hoist = Add(MotionType::Travel);
        hoist.yRange.Set(range, false);
        // A value out of range is still accepted and then limited, whereas a feature that the
        // fixture lacks is refused, as pan is below.
        EXPECT_TRUE(hoist.RequestFeature(Fixture::MotionYFeature, 0, value, false, nullptr));
        manager.Run(5000);
        EXPECT_EQ(hoist.GetFeatureValue(Fixture::MotionYFeature, 0), position * range) << range;
        EXPECT_FALSE(hoist.GetFeatureValue(Fixture::MotionRotationFeature, 0));
        EXPECT_FALSE(hoist.RequestFeature(Fixture::PanFeature, 0, 1, false, nullptr));
    }
}

TEST_F(MotionFixtureTest, BoundsShowWhatItMoves) {
    MotionFixture& hoist = Add(MotionType::Travel, {1, 0, 0});
    hoist.yRange.Set(-3, false);
    // The negative range reaches down from the fixture's place, so y goes from -3 to 0 and the
    // minimum stays below the maximum. In x and z the box begins at the place and is 1 long.
    EXPECT_EQ(hoist.GetBounds({}), (Extent{{1, -3, 0}, {2, 0, 1}, true}));
    // A rotation shows a flat disc of radius 1 around its place, and a construct a cube of size 1
    // centred on it.
    EXPECT_EQ(Add(MotionType::Rotation).GetBounds({}), (Extent{{-1, 0, -1}, {1, 0, 1}, true}));
    EXPECT_EQ(Add(MotionType::Construct).GetBounds({}),
              (Extent{{-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f}, true}));
}

TEST_F(MotionFixtureTest, FollowsItsConstruct) {
    const LiveManager links(std::array{TestProvider::Create});
    Communication::Base::Provider& provider = *links->GetProviders().front();
    MotionFixture& tracker = Add(MotionType::Construct, {1, 2, 3});
    tracker.xOrigin.Set(0.5f, false);
    Object& rider = AddRider(tracker);
    // The key is set before there is a construct of that name. The fixture doesn't pick it up by
    // itself later, so the rider stays put until Reconnect.
    tracker.construct.Set({{}, U"Tracker/1", {}}, false);
    auto construct = std::make_unique<TestConstruct>(provider, U"Tracker/1");
    construct->SetTransformation(Matrix4f::CreateTranslation(10, 0, 0));
    manager.Run(16);
    ExpectNear(Move(rider, {1, 2, 3}), {1, 2, 3});
    tracker.Reconnect();
    construct->SetTransformation(Matrix4f::CreateTranslation(20, 0, 0));
    manager.Run(16);
    // The point is the tracker's own place, so it lands on the construct, less the origin: 20 -
    // 0.5 = 19.5. Its y and z become the construct's 0.
    ExpectNear(Move(rider, {1, 2, 3}), {19.5f, 0, 0}); // The construct tells an absolute place.
    // A place that isn't a number counts as none: the rider goes back to rest and doesn't stay at
    // the last good place.
    construct->SetTransformation(Matrix4f::CreateTranslation(NAN, 0, 0));
    manager.Run(16);
    ExpectNear(Move(rider, {1, 2, 3}), {1, 2, 3});
    // This moves the rider away again. Otherwise it would still be at rest from the bad place, and
    // the check after the construct's end would prove nothing.
    construct->SetTransformation(Matrix4f::CreateTranslation(20, 0, 0));
    manager.Run(16);
    construct = nullptr;
    manager.Run(16);
    ExpectNear(Move(rider, {1, 2, 3}), {1, 2, 3});
}

/// For the thread sanitizer, too.
TEST_F(MotionFixtureTest, NeverShowsAMixedPlace) {
    const LiveManager links(std::array{TestProvider::Create});
    TestConstruct construct(*links->GetProviders().front(), U"Tracker/1");
    MotionFixture& tracker = Add(MotionType::Construct);
    // Here the construct exists before the key is set, so no Reconnect is needed.
    tracker.construct.Set({{}, U"Tracker/1", {}}, false);
    const Object& rider = AddRider(tracker);
    std::atomic<bool> isRunning = true;
    std::thread live([&] {
        for (int i = 0; isRunning; ++i) {
            // All three coordinates get the same whole number, which a float holds exactly. A
            // place put together from two updates would show as unequal coordinates.
            const auto place = static_cast<float>(i % 1000);
            construct.SetTransformation(Matrix4f::CreateTranslation(place, place, place));
        }
    });
    float last = 0;
    int changes = 0;
    // Changes are counted, not frames, so the test ends only after the reader has seen the other
    // thread's updates 200 times.
    while (changes < 200) {
        manager.Run(16);
        const Vector3f place = Move(rider, {});
        EXPECT_EQ(place.x, place.y);
        EXPECT_EQ(place.x, place.z);
        changes += std::exchange(last, place.x) != place.x;
    }
    // The thread loops until the flag falls, so this must come before the join. The join in turn
    // ends its use of the construct before that is destroyed.
    isRunning = false;
    live.join();
}

TEST_F(MotionFixtureTest, RecordsAndCopiesAreWhole) {
    MotionFixture& fixture = Add(MotionType::Rotation);
    fixture.construct.Set({{}, U"Tracker/1", U"Name"}, false);
    fixture.rotationRange.Set(90, false);
    // The fixture is written as a plain Object and read back as its own type.
    const auto read = Read<MotionFixture>(Write<Object>(fixture));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->motionType, MotionType::Rotation);
    EXPECT_EQ(read->construct.Get().pathKey, U"Tracker/1");
    EXPECT_EQ(read->rotationRange.Get(), 90);
    // Reading enters the fixture in the context's list, once.
    EXPECT_EQ(context->motionFixtures.size(), 1);
    const auto clone = fixture.Clone(*project);
    // The motion type is a plain member and the range a property, so the clone is checked for one
    // of each.
    EXPECT_EQ(static_cast<const MotionFixture&>(*clone).motionType, MotionType::Rotation);
    EXPECT_EQ(static_cast<const MotionFixture&>(*clone).rotationRange.Get(), 90);
}

} // namespace
} // namespace Model::Base
