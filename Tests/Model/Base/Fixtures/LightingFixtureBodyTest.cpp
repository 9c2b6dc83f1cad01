/*
 * Generates the bodies of lighting fixtures and their accessories from shapes and checks the
 * meshes by volume, extent and attachment points. GetVolume also finds holes, so one number tells
 * both whether a surface is closed and whether it has the right size. Another test shows that
 * equal bodies in a project share one mesh through its store, which drops a mesh when no body uses
 * it.
 */
#include "Core/Types/Composite/Extent.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/RecordTest.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <map>

namespace Model::Base {
namespace {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using Accessory = LightingFixtureAccessoryBody;
using Kind = LightingFixtureBody::Kind;
using Shape = LightingFixtureBody::Shape;

/// In litres, when the surface has neither hole nor rim.
float GetVolume(const Body& body) {
    // Each three positions form a triangle. Together with the origin it spans a tetrahedron with a
    // signed volume, and over a closed surface the parts outside the body cancel out.
    const BodyModel& mesh = body.model.Get()->GetModel();
    using Point = std::array<long, 3>; // In hundredths of a millimetre.
    // Corners that differ only by rounding errors become the same key: 0.1234567 turns into 12346.
    const auto round = [](const Vector3f& p) {
        return Point{std::lround(p.x * 1e5f), std::lround(p.y * 1e5f), std::lround(p.z * 1e5f)};
    };
    std::map<std::pair<Point, Point>, int> edges;
    float volume = 0;
    for (uint32_t i = 0; i < mesh.positions.GetCount(); i += 3) {
        const Vector3f* const p = &mesh.positions[i];
        volume += p[0].Dot(p[1].Cross(p[2])) / 6;
        for (int corner = 0; corner < 3; ++corner) {
            const Point start = round(p[corner]);
            const Point end = round(p[(corner + 1) % 3]);
            // Neighbouring triangles run along their common edge in opposite directions. One adds
            // 1 to A-B and takes 1 from B-A, the other does the reverse, so both end at 0.
            ++edges[{start, end}];
            --edges[{end, start}];
        }
    }
    // An edge with anything left belongs to a hole, a rim or a triangle turned the wrong way. NAN
    // makes every EXPECT_NEAR on the result fail.
    for (const auto& [edge, count] : edges) {
        if (count != 0)
            return NAN;
    }
    // From cubic metres to litres.
    return volume * 1000;
}

class LightingFixtureBodyTest : public RecordTest {
protected:
    std::unique_ptr<LightingFixtureBody> Make(const Shape& shape) {
        return LightingFixtureBody::Create(project.get(), shape);
    }
};

TEST_F(LightingFixtureBodyTest, GeneratesClosedBodies) {
    const struct {
        Kind kind;
        float volume;
        float apertureY;
        float rearY;
    } cases[] = {
        {Kind::Box, 45, -0.25f, 0.25f},
        {Kind::Can, 33.06f, -0.25f, 0.25f},
        {Kind::ParCan, 29.25f, -0.25f, 0},
        {Kind::UprightProfile, 40.225f, -0.2f, 0},
        {Kind::AxialProfile, 30.69f, -0.375f, 0},
        {Kind::BarrelHead, 37.69f, -0.25f, 0},
        {Kind::SpotHead, 32.03f, -1 / 3.0f, 0},
        {Kind::WashHead, 27.94f, -1 / 3.0f, 0},
        {Kind::Base, 45.375f, 0, 0},
        {Kind::Yoke, 166.5f, 0, 0},
        {Kind::BoxAccessory, 45, 0, 0},
        {Kind::RoundAccessory, 33.06f, 0, 0},
        {Kind::Scroller, 11.79f, 0, 0},
        {Kind::MirrorScanner, 31.86f, -0.225f, 0},
        {Kind::Tube, 55.1f, 0, 0},
        {Kind::Batten, 45, -0.25f, 0.25f},
        {static_cast<Kind>(9999), 45, -0.25f, 0.25f},
    };
    // The kind 9999 isn't known and must give the same body as Box. Kinds without an aperture or
    // rear of their own have 0 there.
    for (const auto& [kind, volume, apertureY, rearY] : cases) {
        SCOPED_TRACE(static_cast<uint32_t>(kind));
        const auto body = Make({.kind = kind});
        EXPECT_NEAR(GetVolume(*body), volume, 0.005f);
        EXPECT_FLOAT_EQ(body->GetAperturePoint().y, apertureY);
        EXPECT_FLOAT_EQ(body->GetRearPoint().y, rearY);
    }
}

TEST_F(LightingFixtureBodyTest, StandsAtItsPosition) {
    // A flat can 0.4 wide and 0.2 high.
    const auto can =
        Make({.position = {1, 2, 3}, .kind = Kind::Can, .width = 0.4f, .height = 0.2f, .length = 1});
    // The can lies around (1, 2, 3): 1 - 0.4 / 2 = 0.8 in x and 2 + 1 / 2 = 2.5 in y, since the
    // length runs along y.
    const Extent bounds = can->GetBounds({});
    EXPECT_NEAR(bounds.minimum.x, 0.8f, 1e-5f);
    EXPECT_NEAR(bounds.maximum.y, 2.5f, 1e-5f);
    // The corners are 36 degrees apart, so none is at 90. The nearest, at 72, reaches 0.1 * 0.951
    // = 0.0951.
    EXPECT_NEAR(bounds.maximum.z - 3, 0.1f * std::sin(72 * 0.017453f), 1e-4f); // It has ten sides.
    EXPECT_EQ(can->GetAperturePoint(), (Vector3f{1, 1.5f, 3}));

    // The lens tube and the lamp house stay together.
    const auto getExtent = [&](const Vector3f& position) {
        return Make({.position = position, .kind = Kind::UprightProfile})->GetBounds({});
    };
    // If only one of the two pieces followed the position, the extent wouldn't move by the full 5.
    EXPECT_NEAR(getExtent({0, 0, 5}).minimum.z, getExtent({}).minimum.z + 5, 1e-5f);

    const auto plain = Make({.kind = Kind::Base});
    const auto connected = Make({.powerConnectorLocation = 2, .kind = Kind::Base});
    EXPECT_NEAR(connected->GetBounds({}).maximum.x - plain->GetBounds({}).maximum.x, 0.01f, 1e-5f);
}

TEST_F(LightingFixtureBodyTest, EqualBodiesShareTheirMesh) {
    std::vector<std::unique_ptr<LightingFixtureBody>> bodies;
    for (int i = 0; i < 100; ++i)
        bodies.push_back(Make({}));
    EXPECT_EQ(project->bodyModelStore->GetCount(), 1);
    // A fixed number, so any change to the way the hash is computed, or to the default shape,
    // shows up here.
    EXPECT_EQ(bodies[0]->model.Get()->GetHash(), 0x554D154A);
    EXPECT_EQ(&bodies[0]->model.Get()->GetModel(), &bodies[99]->model.Get()->GetModel());

    // Colour is part of what makes a mesh equal, so red gets its own entry although its positions
    // are the same.
    const auto red = Make({.color = 0xFFFF0000});
    EXPECT_EQ(project->bodyModelStore->GetCount(), 2);
    EXPECT_EQ(red->model.Get()->GetModel().positions, bodies[0]->model.Get()->GetModel().positions);

    const std::unique_ptr<Project> other = Project::Create();
    const auto copy = red->Clone(other.get());
    EXPECT_EQ(other->bodyModelStore->GetCount(), 1);
    EXPECT_EQ(copy->GetRearPoint(), red->GetRearPoint());
    // Only the red body is left, and the store lets go of the mesh the others shared.
    bodies.clear();
    EXPECT_EQ(project->bodyModelStore->GetCount(), 1);
    // A body can also be made without a project, and so without a store.
    EXPECT_TRUE(LightingFixtureBody::Create(nullptr, {})->GetBounds({}).valid);
}

TEST_F(LightingFixtureBodyTest, AccessoriesStandBeforeTheAperture) {
    using AccessoryKind = Accessory::Kind;
    // Extents are relative to the offset. Turning the barn doors by 90 degrees swaps 0.18 and 0.13
    // between x and z, and only doors that aren't fully open reach below 0.
    const struct {
        const char* name;
        Accessory::Shape shape;
        Vector3f minimum, maximum;
    } cases[] = {
        {"top hat", {.kind = AccessoryKind::TopHat}, {-0.12f, -0.24f, -0.1141f}, {0.12f, 0, 0.1141f}},
        {"hood", {.kind = AccessoryKind::FlaredHood}, {-0.267f, -0.141f, -0.1335f}, {0.267f, 0, 0.1335f}},
        {"flat barn doors",
         {.kind = AccessoryKind::BarnDoors, .openAngle = 90},
         {-0.18f, 0, -0.13f},
         {0.18f, 0, 0.13f}},
        {"turned barn doors",
         {.kind = AccessoryKind::BarnDoors, .openAngle = 90, .rotation = 90},
         {-0.13f, 0, -0.18f},
         {0.13f, 0, 0.18f}},
        {"closed barn doors",
         {.kind = AccessoryKind::BarnDoors, .leaves = {1, 1, 1, 1}, .openAngle = 40},
         {-0.13f, -0.0788f, -0.05f},
         {0.13f, 0, 0.05f}},
    };
    for (const auto& [name, shape, minimum, maximum] : cases) {
        SCOPED_TRACE(name);
        Accessory::Shape placed = shape;
        placed.offset = {1, 2, 3};
        placed.width = 0.2f;
        placed.height = 0.1f;
        Accessory body(project.get());
        body.SetShape(placed);
        // Takes the offset back out, so the cases can be written as if the accessory stood at the
        // origin.
        const Extent bounds = body.GetBounds(Core::Types::Composite::Matrix4f::CreateTranslation(-1, -2, -3));
        EXPECT_LT((bounds.minimum - minimum).GetLength(), 1e-3f);
        EXPECT_LT((bounds.maximum - maximum).GetLength(), 1e-3f);
        // The two sides cancel each other, so the sum is 0. An edge without its counterpart would
        // give NAN instead.
        EXPECT_NEAR(GetVolume(body), 0, 1e-3f); // Each sheet has two sides.
    }
    // A default shape has no kind chosen and leaves the body empty, with bounds that aren't valid.
    Accessory nothing(project.get());
    nothing.SetShape({});
    EXPECT_FALSE(nothing.GetBounds({}).valid);
}

} // namespace
} // namespace Model::Base
