/*
 * Checks the smoke volume: how finely its mesh is divided, how it fits itself around the objects
 * of a project, and how DMX levels drive its density and variation. Fitting and levels both write
 * to the smoke's own properties, so undo, redo, removal and read locks have to leave these in step
 * with their sources. The tests therefore walk through such steps in a fixed order, each building
 * on the state before it.
 */
#include "Model/Base/Scenery/Smoke.h"

#include "DemoProject/Builder.h"
#include "ExpectNear.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/TestObject.h"

#include <cmath>

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;

class SmokeTest : public RecordTest {
protected:
    template <typename T>
    T& Add() {
        return static_cast<T&>(*project->objects.Append(std::make_unique<T>(project.get())));
    }
    Static& AddBox(const Vector3f& size, const Vector3f& centre) {
        return static_cast<Static&>(
            *project->objects.Append(Builder::MakeBox(*project, size, At(centre.x, centre.y, centre.z))));
    }
    // The place is compared as centre and size, so a volume from y = -5 to 10 reads as centre 2.5
    // and height 15.
    static void ExpectPlace(const Smoke& smoke, const Vector3f& centre, const Vector3f& size) {
        ExpectNear(smoke.GetTransformation().GetTranslation(), centre);
        ExpectNear({smoke.width.Get(), smoke.height.Get(), smoke.depth.Get()}, size);
    }
};

// A volume of a by b by c cells has 4 * (ab + bc + ca) triangles. 400 by 8 by 8 gives 100 by 2 by
// 2 cells, 404 turns to coarser ones, 10 by 1 by 1, and 5000 gives 100 by 1 by 1. Zero, negative
// and non-finite sizes fall back to one cell with 12 triangles, while 1e9 gives no mesh.
TEST_F(SmokeTest, CellsGrowWithTheVolume) {
    const struct {
        float width, height, depth;
        uint32_t faces;
    } cases[] = {
        {10, 10, 10, 48}, {400, 8, 8, 4 * (200 + 200 + 4)},  {404, 8, 8, 4 * (10 + 10 + 1)},
        {0, 0, 0, 12},    {5000, 8, 8, 4 * (100 + 100 + 1)}, {-5, NAN, INFINITY, 12},
        {1e9f, 1, 1, 0},
    };
    auto& smoke = Add<Smoke>();
    for (const auto& [width, height, depth, faces] : cases) {
        smoke.width.Set(width, false);
        smoke.height.Set(height, false);
        smoke.depth.Set(depth, false);
        EXPECT_EQ(smoke.body->model.Get()->GetModel().GetFaceCount(), faces) << width;
    }
}

// The fit leaves 4 at each side, 5 below and 10 above. An empty project counts as a point at the
// origin: 8 wide, y from -5 to 10. The box of 10 by 4 by 10 makes that 18 wide and y from -5 to
// 14, hence centre 4.5 and height 19.
TEST_F(SmokeTest, FollowsTheVenue) {
    auto& smoke = Add<Smoke>();
    smoke.FitToProject(false);
    ExpectPlace(smoke, {0, 2.5f, 0}, {8, 15, 8});
    Static& box = AddBox({10, 4, 10}, {0, 2, 0});
    // Until autoSize is on, new objects do not change the volume.
    ExpectPlace(smoke, {0, 2.5f, 0}, {8, 15, 8});
    // Drops the earlier steps, so that the next undo can revert nothing but the switch and the fit
    // that comes with it.
    project->GetUndo().Clear();
    smoke.autoSize.Set(true, true);
    ExpectPlace(smoke, {0, 4.5f, 0}, {18, 19, 18});
    project->GetUndo().Undo();
    ExpectPlace(smoke, {0, 2.5f, 0}, {8, 15, 8});
    project->GetUndo().Redo();
    ExpectPlace(smoke, {0, 4.5f, 0}, {18, 19, 18});

    // The highest object rises by 1 m.
    Static& lamp = AddBox({1, 1, 1}, {0, 9.5f, 0});
    // The lamp's top is at 10, so the volume now ends at 20: height 25, centre 7.5.
    ExpectPlace(smoke, {0, 7.5f, 0}, {18, 25, 18});
    lamp.SetTransformation(At(0, 10.5f, 0), true);
    ExpectPlace(smoke, {0, 8, 0}, {18, 26, 18});
    project->GetUndo().Undo();
    ExpectPlace(smoke, {0, 7.5f, 0}, {18, 25, 18});

    box.drawingUnit.Set(200, false); // Larger than any venue.
    // The box is now 2000 wide, and the fitted width stops at 1000.
    EXPECT_EQ(smoke.width.Get(), 1000);
}

TEST_F(SmokeTest, FollowsItsUniverse) {
    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    auto& smoke = Add<Smoke>();
    // The smoke starts at the third last channel: two make up the density, one is left for the
    // upper byte of the variation, and its lower byte falls outside and counts as 0. So 128 gives
    // 128 * 256 = 32768.
    smoke.patch.channel.Set(509, false);
    const auto set = [&universe](std::initializer_list<uint8_t> levels) {
        uint32_t channel = 509;
        for (const uint8_t level : levels)
            universe.SetChannelLevel(channel++, level);
    };
    set({255, 255, 128});
    EXPECT_EQ(smoke.density.Get(), 0.15f);
    // Patching takes over the levels already there, without waiting for a new one.
    smoke.patch.universe.Set(&universe, false);
    EXPECT_EQ(smoke.density.Get(), 1);
    EXPECT_FLOAT_EQ(smoke.variation.Get(), 32768 / 65535.0f) << "its last channel is behind the universe";

    smoke.density.Set(0.5f, true); // The user may change it until the next level.
    set({255});
    // A level equal to the one before is no change and does not overwrite the user's value.
    EXPECT_EQ(smoke.density.Get(), 0.5f);
    {
        // The block ends the lock before TakeReceivedLevels, which then brings in the levels held
        // back meanwhile.
        const DocumentReadLock lock(project.get());
        set({0, 0, 0});
    }
    EXPECT_EQ(smoke.density.Get(), 0.5f) << "nobody may write while somebody reads";
    project->TakeReceivedLevels();
    EXPECT_EQ(smoke.density.Get(), 0);
    EXPECT_EQ(smoke.variation.Get(), 0);

    // The smoke is the only entry in objects, the universe has its own list. Undo keeps the
    // removed smoke alive, so the reference stays usable.
    project->objects.RemoveAt(0);
    set({51});
    // While it is out of the project the smoke ignores levels; on its return it catches up with
    // the current 51.
    EXPECT_EQ(smoke.density.Get(), 0);
    project->GetUndo().Undo();
    EXPECT_FLOAT_EQ(smoke.density.Get(), 51 * 256 / 65535.0f);
}

TEST_F(SmokeTest, IsAsBeforeWhenItsPatchIsUndone) {
    DmxUniverse& dark = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    auto& smoke = Add<Smoke>();
    // Two rounds, so that an undo which spoils the remembered values shows in the second. All
    // levels of the new universe are 0, and so is the density while patched.
    for (int i = 0; i < 2; ++i) {
        smoke.patch.universe.Set(&dark, true);
        EXPECT_EQ(smoke.density.Get(), 0);
        project->GetUndo().Undo();
        EXPECT_EQ(smoke.density.Get(), 0.15f);
        EXPECT_EQ(smoke.variation.Get(), 0.75f);
    }
    project->GetUndo().Redo();
    EXPECT_EQ(smoke.density.Get(), 0);
}

TEST_F(SmokeTest, OlderOnesHadHarderEdges) {
    Smoke smoke(project.get());
    smoke.edgeSoftness.Store(0.9f);
    EXPECT_EQ(Read<Smoke>(Write(smoke))->edgeSoftness.Get(), 0.9f);
    // Version 230000021 has no softness of its own in the record, so reading gives 0.3 whatever
    // was stored. Writer and reader must be given the same version.
    EXPECT_EQ(Read<Smoke>(Write(smoke, 230000021), 230000021)->edgeSoftness.Get(), 0.3f);
    EXPECT_EQ(static_cast<const Smoke&>(*smoke.Clone(*project)).edgeSoftness.Get(), 0.5f);
}

} // namespace
} // namespace Model::Base
