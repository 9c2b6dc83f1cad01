/*
 * Checks the body that an actor builds from its settings: its height and stance, the quality of
 * its meshes, the sharing of equal meshes, and its records. The fixture loads the packed resources
 * and makes them known through the services before any actor exists. Changing a property such as
 * the pose or the shoes rebuilds the parts, whose bounds and meshes the tests then read. Some
 * tests take the model resources away for a while, which leaves an actor without a head.
 */
#include "Model/Wizards/Actor.h"

#include "Assets/Pack.h"
#include "Core/Resource.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"

#include <gtest/gtest.h>

#include <set>
#include <tuple>
#include <utility>
#include <vector>

namespace Model::Wizards {
namespace {

using namespace Base;
using Core::Types::Composite::Extent;

class ActorTest : public RecordTest {
protected:
    ActorTest() {
        EXPECT_TRUE(Core::Resource::Initialize(Assets::Pack()));
        resources = ModelResources::Create();
        GetServices().modelResources = resources.get();
    }
    // The project belongs to the base class and outlives this destructor. Its objects and undo
    // steps therefore have to go first, while the resources that their meshes may come from are
    // still there.
    ~ActorTest() override {
        project->objects.Clear();
        project->GetUndo().Clear();
        GetServices().modelResources = nullptr;
        Core::Resource::Shutdown();
    }

    Actor& Add() {
        return static_cast<Actor&>(*project->objects.Append(std::make_unique<Actor>(project.get())));
    }
    // The mesh belongs to the model that the part holds, so the reference is good only until the
    // part gets another one.
    static const BodyModel& GetMesh(const WizardPart& part) { return part.body->model.Get()->GetModel(); }

    std::unique_ptr<const ModelResources> resources;
};

} // namespace

TEST_F(ActorTest, StandsOnItsSoles) {
    Actor& actor = Add();
    // The sole is the lowest point of the whole actor, shoes included, but the crown is that of
    // the skin alone, so hair does not count.
    const auto expectHeight = [&actor](float sole, float crown) {
        EXPECT_NEAR(actor.GetBounds({}).minimum.y, sole, 0.01f);
        EXPECT_NEAR(actor.skin->body->GetBounds({}).maximum.y, crown, 0.01f);
    };
    expectHeight(0.02f, 1.75f);
    actor.legsPose.Set(Actor::LegPoses::Upright, false);
    expectHeight(0, 1.75f);
    actor.shoeType.Set(Actor::ShoeStyles::HighHeels, false);
    // The heels lift the person by 0.042 while the soles stay on the floor at 0.
    expectHeight(0, 1.792f);
    actor.shoeType.Set(Actor::ShoeStyles::Plain, false);
    const Extent before = actor.GetBounds({});
    actor.height.Set(2, false);
    const Extent after = actor.GetBounds({});
    // All directions grow alike, by 2 / 1.75 or about 1.143, and not just the height.
    EXPECT_NEAR(after.maximum.y, before.maximum.y * 2 / 1.75f, 1e-4f);
    EXPECT_NEAR(after.maximum.x, before.maximum.x * 2 / 1.75f, 1e-4f);
    EXPECT_NEAR(after.minimum.z, before.minimum.z * 2 / 1.75f, 1e-4f);

    actor.legsPose.Set(Actor::LegPoses{2}, false); // sits
    actor.height.Set(1.75f, false);
    // The floor stays at 0 in these poses, so a sitting or leaping actor hangs above it: nothing
    // reaches lower than 0.34 or 0.61.
    EXPECT_NEAR(actor.GetBounds({}).minimum.y, 0.34f, 0.01f);
    actor.legsPose.Set(Actor::LegPoses{1}, false); // leaps
    EXPECT_NEAR(actor.GetBounds({}).minimum.y, 0.61f, 0.02f);
}

TEST_F(ActorTest, IsSmoothWithFewOutlines) {
    const Actor& actor = Add();
    uint32_t faceCount = 0;
    uint32_t outlineCount = 0;
    for (const WizardPart* const part : actor.GetParts()) {
        const BodyModel& mesh = GetMesh(*part);
        EXPECT_GT(mesh.GetFaceCount(), 0u) << part->partId;
        for (const auto& normal : mesh.normals)
            ASSERT_NEAR(normal.GetLength(), 1, 0.001f) << part->partId;
        faceCount += mesh.GetFaceCount();
        // An edge takes two indices, while a line is one entry.
        outlineCount += mesh.edgeIndices.GetCount() / 2 + mesh.lines.GetCount();
    }
    EXPECT_LT(faceCount, 16500u);
    EXPECT_LT(outlineCount, 647u); // or arms would be black on plans
}

// A mesh is closed when each edge of a triangle meets the same edge of a neighbour in the opposite
// direction. The test crosses out such pairs, and what is left over is a gap or a triangle that
// faces the wrong way.
TEST_F(ActorTest, ClothesHaveNoGaps) {
    GetServices().modelResources = nullptr; // for clothes alone
    Actor& actor = Add();
    for (uint32_t pose = 0; pose < 9; ++pose) {
        actor.armsPose.Set(Actor::ArmPoses{pose}, false);
        actor.legsPose.Set(Actor::LegPoses{pose}, false);
        for (const WizardPart* const part : {actor.shirt.Get(), actor.pants.Get()}) {
            using Point = std::tuple<float, float, float>;
            // A multiset, because the same edge may be open more than once at a time.
            std::multiset<std::pair<Point, Point>> open; // edges with a triangle on one side only
            const BodyModel& mesh = GetMesh(*part);
            const auto getPoint = [&mesh](uint32_t corner) {
                // Corners are compared exactly, so triangles that meet have to use the very same
                // numbers; a gap by rounding counts as a gap.
                const auto& [x, y, z] = mesh.positions[corner];
                return Point{x, y, z};
            };
            for (uint32_t i = 0; i < mesh.positions.GetCount(); ++i) {
                // Three positions in a row make a triangle: corners 0, 1 and 2 give the edges 0 to
                // 1, 1 to 2 and 2 back to 0.
                const std::pair edge{getPoint(i), getPoint(i % 3 == 2 ? i - 2 : i + 1)};
                if (const auto other = open.find({edge.second, edge.first}); other != open.end())
                    open.erase(other);
                else
                    open.insert(edge);
            }
            EXPECT_TRUE(open.empty()) << "pose " << pose << ", part " << part->partId;
        }
    }
}

TEST_F(ActorTest, EqualOnesShareWholeMeshes) {
    // Nobody else may get one without a head.
    GetServices().modelResources = nullptr;
    // This actor stays in the project, yet its meshes must not get into the store, where later
    // actors would find a skin without a head.
    const uint32_t faceCountWithoutHead = GetMesh(*Add().skin.Get()).GetFaceCount();
    GetServices().modelResources = resources.get();

    EXPECT_EQ(project->bodyModelStore->GetCount(), 0u);
    for (int i = 0; i < 9; ++i)
        Add();
    const Actor& last = Add();
    // Ten equal actors need eight meshes in all, one for each part.
    EXPECT_EQ(project->bodyModelStore->GetCount(), 8u);
    std::vector<uint32_t> keys;
    for (const WizardPart* const part : last.GetParts())
        keys.push_back(part->body->model.Get()->GetHash());
    // The hashes in the order of the parts. They are fixed here so that a change in what goes into
    // them does not pass unseen.
    EXPECT_EQ(keys, (std::vector<uint32_t>{0x4B26949F, 0xDA0CC3E4, 0x3CF7CFC4, 0x3EF1953B, 0xB429E188,
                                           0x388B3A2A, 0x9881B621, 0xC2C10BE7}));
    EXPECT_GT(GetMesh(*last.skin.Get()).GetFaceCount(), faceCountWithoutHead);
}

// Writes and reads the same actor at three versions. A pose that does not exist has to come back
// as 99 instead of being corrected, and a material set on the shirt has to keep its colour.
TEST_F(ActorTest, RecordsKeepThePerson) {
    Actor& actor = Add();
    EXPECT_EQ(Write(actor).size(), 557u);
    actor.beard.Set(true, false);
    actor.armsPose.Set(Actor::ArmPoses{99}, false); // From a file it may be anything.
    actor.shirt->material.material.Set(Material(project.get()).Clone(project.get()), false);
    actor.shirt->material.material->baseColor.Store(Core::Types::Color(0xFFFF0000));
    for (const uint32_t version : {240000016u, 240000018u, Newest}) {
        const auto copy = Read<Actor>(Write(actor, version), version);
        ASSERT_TRUE(copy) << version;
        EXPECT_TRUE(copy->beard.Get());
        EXPECT_FALSE(copy->moustache.Get());
        EXPECT_EQ(copy->armsPose.Get(), Actor::ArmPoses{99});
        EXPECT_EQ(copy->shirt->material.material->baseColor.Get().ToRgb8().value, 0xFFFF0000);
        // Before 240000018 the hair comes back with a material of its own, and from then on
        // without one.
        EXPECT_EQ(copy->hair->material.material.Get() != nullptr, version < 240000018); // Grey.
    }

    const auto old = ReadBlock<Wizard>(BlockTreeWriter("Actor"));
    ASSERT_TRUE(old);
    // The block has no values, so these are the colours an old actor gets by default, by the index
    // of the part. The table has no alpha, which is why the comparison masks the top byte.
    const std::pair<uint32_t, uint32_t> colors[] = {
        {0, 0x1F1310}, {1, 0xFFE9CA}, {4, 0xFFFFFF}, {5, 0x202020}, {6, 0x282828}};
    for (const auto& [part, color] : colors)
        EXPECT_EQ(static_cast<const Wizard&>(*old)
                          .GetParts()[part]
                          ->material.material->baseColor.Get()
                          .ToRgb8()
                          .value &
                      0xFFFFFF,
                  color);
}

} // namespace Model::Wizards
