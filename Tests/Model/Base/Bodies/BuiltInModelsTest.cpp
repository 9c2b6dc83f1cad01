/*
 * Checks the geometry of models that are loaded from the resource pack: parts of an actor,
 * spheres, a laser image and a plot symbol. Helpers turn a mesh into a plain list of triangles and
 * ask whether its surface is closed, whether faces and normals point outwards and how far it
 * reaches. The two counting helpers return the number of offenders, so tests expect 0 from them.
 * The fixture opens the pack before each test and shuts it afterwards, so loading has to happen in
 * between.
 */
#include "Assets/Pack.h"
#include "Core/Resource.h"
#include "Interoperability/WaveFront/LaserImageImporter.h"
#include "Interoperability/WaveFront/MeshImporter.h"
#include "Interoperability/WaveFront/PlotSymbolImporter.h"
#include "Model/Wizards/BodyResource.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>
#include <string>
#include <tuple>
#include <vector>

using namespace Interoperability::WaveFront;
using Core::Types::Composite::Triangle;
using Vector = Core::Types::Composite::Vector3f;

namespace {

class BuiltInModels : public testing::Test {
protected:
    // A constructor can't use ASSERT, which returns from its function. A failure here is recorded
    // and the test body still runs.
    BuiltInModels() { EXPECT_TRUE(Core::Resource::Initialize(Assets::Pack())); }
    ~BuiltInModels() override { Core::Resource::Shutdown(); }
};

/// Empty when the model can't be read.
std::vector<Triangle> ReadActorPart(const std::string& name) {
    const auto resource =
        Model::Wizards::BodyResource::Load(Core::Types::String::FromUtf8("Models/" + name + ".tvr"));
    std::vector<Triangle> triangles;
    if (!resource)
        return triangles;
    const Model::Base::BodyModel& model = resource->GetModel();
    // Three corners in a row make a triangle, and the normals have the same index as the
    // positions.
    for (uint32_t i = 0; i < model.positions.GetCount(); i += 3)
        triangles.push_back({{model.positions[i], model.positions[i + 1], model.positions[i + 2]},
                             {model.normals[i], model.normals[i + 1], model.normals[i + 2]}});
    return triangles;
}

/// Every edge has as many triangles on one side as on the other.
bool IsClosed(const std::vector<Triangle>& triangles) {
    using Point = std::tuple<float, float, float>;
    // Edges have a direction, for a neighbour with the same winding runs along the shared edge the
    // other way. Counting them permits an edge with four triangles, two each way. Points are
    // compared exactly, so corners that differ in the last bit leave a gap.
    std::multiset<std::pair<Point, Point>> edges;
    const auto getPoint = [](const Vector& v) { return Point{v.x, v.y, v.z}; };
    for (const Triangle& triangle : triangles)
        for (int i = 0; i < 3; ++i)
            edges.emplace(getPoint(triangle.positions[i]), getPoint(triangle.positions[(i + 1) % 3]));
    // An edge without length belongs to a collapsed triangle and fails as well.
    for (const auto& [start, end] : edges)
        if (start == end || edges.count({start, end}) != edges.count({end, start}))
            return false;
    // An empty list isn't closed, so a model that couldn't be read fails here.
    return !edges.empty();
}

bool IsCrossed(const Triangle& triangle, const Vector& start, const Vector& direction) {
    const auto& [a, b, c] = triangle.positions;
    const Vector normal = (b - a).Cross(c - a);
    // Measured in multiples of the direction, which needn't have unit length. When it is negative,
    // the plane lies behind the start.
    const float distance = normal.Dot(a - start) / normal.Dot(direction);
    const Vector point = start + direction * distance;
    // Zero counts as inside, so a line through a shared edge crosses both of its triangles.
    const auto isInside = [&](const Vector& from, const Vector& to) {
        return (to - from).Cross(point - from).Dot(normal) >= 0;
    };
    return distance > 0 && isInside(a, b) && isInside(b, c) && isInside(c, a);
}

/// From just in front of a triangle, a line enters no solid more often than it leaves it. It may begin inside
/// of another one, for the parts of a model overlap.
int CountTrianglesFacingInwards(const std::vector<Triangle>& triangles) {
    int count = 0;
    // Takes every seventh triangle as a sample, since each one is tested against the whole list.
    for (size_t i = 0; i < triangles.size(); i += 7) {
        const auto& [a, b, c] = triangles[i].positions;
        const Vector normal = (b - a).Cross(c - a).GetNormalized();
        const Vector start = (a + b + c) / 3 + normal * 1e-5f;
        // The uneven tilt makes it unlikely that the line hits a shared edge, where it would count
        // twice.
        const Vector direction = normal + Vector{0.0123f, 0.0234f, 0.0345f};
        int solids = 0;
        for (const Triangle& triangle : triangles) {
            const auto& [d, e, f] = triangle.positions;
            // Leaving through a face adds 1 and entering takes 1 away. Passing a cube from outside
            // gives -1 + 1 = 0, and starting within another part gives 1. If a cube is inside out,
            // the start lies within it and its far side counts as entering: -1.
            if (IsCrossed(triangle, start, direction))
                solids += (e - d).Cross(f - d).Dot(direction) > 0 ? 1 : -1;
        }
        count += solids < 0;
    }
    return count;
}

int CountNormalsFacingInwards(const std::vector<Triangle>& triangles) {
    int count = 0;
    // The condition says what must hold and is then negated, so a normal with NaN is counted too.
    // So are the normals of a triangle without area, whose cross product is zero.
    for (const auto& [positions, normals] : triangles)
        for (const Vector& normal : normals)
            count += !(normal.Dot((positions[1] - positions[0]).Cross(positions[2] - positions[0])) > 0 &&
                       std::abs(normal.GetLength() - 1) < 0.001f);
    return count;
}

// For limits that don't matter. A comparison with NaN is false, so IsNear sees no excess there.
constexpr float Any = std::numeric_limits<float>::quiet_NaN();

struct Extent {
    // Starts inside out, so that the first point sets both ends. Further calls of Add widen the
    // same extent.
    float minimum[3] = {1e9f, 1e9f, 1e9f};
    float maximum[3] = {-1e9f, -1e9f, -1e9f};

    void Add(const std::vector<Triangle>& triangles) {
        for (const Triangle& triangle : triangles)
            for (const auto& [x, y, z] : triangle.positions) {
                const float coordinates[] = {x, y, z};
                for (int i = 0; i < 3; ++i) {
                    minimum[i] = std::min(minimum[i], coordinates[i]);
                    maximum[i] = std::max(maximum[i], coordinates[i]);
                }
            }
    }
    bool IsNear(const Extent& expected, float tolerance) const {
        // Asks for "too far" rather than "near enough". Turned round to <=, the test would reject
        // every limit that is Any.
        for (int i = 0; i < 3; ++i)
            if (std::abs(minimum[i] - expected.minimum[i]) > tolerance ||
                std::abs(maximum[i] - expected.maximum[i]) > tolerance)
                return false;
        return true;
    }
};

} // namespace

// Where the figure expects them: heads and hands in metres, feet in heights of the figure.
TEST_F(BuiltInModels, ActorPartsAreSolidAndFitTheFigure) {
    const struct {
        std::vector<std::string> parts;
        Extent extent;
        // Length of the model's unit. It converts the tolerance of 1 cm: for shoes, 0.01 / 1.75 is
        // about 0.0057 heights.
        float metres = 1;
    } cases[] = {
        {{"ActorHeadBase"}, {{-0.078f, -0.045f, -0.12f}, {0.078f, 0.22f, 0.08f}}},
        {{"ActorHeadEyes"}, {{-0.047f, 0.093f, Any}, {0.047f, 0.124f, Any}}},
        {{"ActorHeadLips"}, {{-0.025f, 0.035f, Any}, {0.025f, 0.055f, Any}}},
        {{"ActorHeadFeatures"}, {{-0.051f, 0.046f, Any}, {0.051f, 0.135f, 0.08f}}},
        {{"ActorHeadHairShort"}, {{-0.088f, Any, -0.13f}, {0.088f, 0.23f, 0.08f}}},
        {{"ActorHeadHairLong"}, {{-0.1f, -0.095f, Any}, {0.1f, 0.23f, Any}}},
        {{"ActorHeadMoustache"}, {{-0.03f, Any, Any}, {0.03f, 0.065f, 0.08f}}},
        {{"ActorHeadBeard"}, {{-0.078f, -0.02f, Any}, {0.078f, Any, 0.08f}}},
        {{"ActorHandOpenRight"}, {{Any, -0.18f, Any}, {Any, 0, Any}}},
        {{"ActorHandClosedLeft"}, {{Any, -0.11f, Any}, {Any, 0, Any}}},
        {{"ActorShoePlainRight", "ActorShoePlainRightHeel"},
         {{-0.028f, -0.077f, -0.045f}, {0.028f, Any, 0.115f}},
         1.75f},
        {{"ActorShoePlainRightFoot"}, {{-0.025f, Any, Any}, {0.025f, Any, Any}}, 1.75f},
        {{"ActorShoeHighHeelRight", "ActorShoeHighHeelRightFoot"},
         {{-0.028f, -0.101f, -0.045f}, {0.028f, Any, 0.115f}},
         1.75f},
    };
    for (const auto& [parts, expected, metres] : cases) {
        // Gathered over all parts of a case, so a shoe and its heel fill the limits together,
        // while each part has to be closed by itself.
        Extent extent;
        for (const std::string& part : parts) {
            SCOPED_TRACE(part);
            const std::vector<Triangle> triangles = ReadActorPart(part);
            EXPECT_LT(triangles.size(), 6000u);
            EXPECT_TRUE(IsClosed(triangles));
            EXPECT_EQ(CountTrianglesFacingInwards(triangles), 0);
            EXPECT_EQ(CountNormalsFacingInwards(triangles), 0);
            extent.Add(triangles);
        }
        EXPECT_TRUE(extent.IsNear(expected, 0.01f / metres))
            << parts[0] << testing::PrintToString(extent.minimum) << testing::PrintToString(extent.maximum);
    }
}

TEST_F(BuiltInModels, SpheresAreRound) {
    // The counts fit an icosahedron whose 20 faces are split into four, once for 80 and three
    // times for 1280.
    for (const auto& [name, count] : {std::pair<Core::Types::String, size_t>{U"Models/Sphere.obj", 1280},
                                      {U"Models/SimpleSphereIco.obj", 80}}) {
        const auto mesh = MeshImporter::ImportMesh(name);
        ASSERT_TRUE(mesh);
        const std::vector<Triangle> triangles(mesh->triangles.begin(), mesh->triangles.end());
        EXPECT_EQ(triangles.size(), count);
        EXPECT_TRUE(IsClosed(triangles));
        EXPECT_EQ(CountNormalsFacingInwards(triangles), 0);
        for (const auto& [positions, normals] : triangles)
            for (int i = 0; i < 3; ++i) {
                // On a unit sphere around the origin each point equals its own normal, so their
                // difference has to vanish.
                EXPECT_NEAR(positions[i].GetLength(), 1, 1e-5f);
                EXPECT_NEAR((positions[i] - normals[i]).GetLength(), 0, 1e-5f);
            }
    }
}

TEST_F(BuiltInModels, LaserTestCardIsDrawnInFewStrokes) {
    const auto image = LaserImageImporter::ImportLaserImage(U"Models/LaserTestCard.obj", 0xFFFFFFFF);
    ASSERT_TRUE(image);
    // Both start at the opposite end, so an image without points fails: its minima would add up to
    // 2 instead of 0.
    float minimum[] = {1, 1};
    float maximum[] = {0, 0};
    int strokes = 0;
    for (const auto& point : image->GetPoints()) {
        // The image is imported in white, so a point without red is taken for a move with the beam
        // off, one for each stroke.
        strokes += point.red == 0;
        minimum[0] = std::min(minimum[0], point.x);
        minimum[1] = std::min(minimum[1], point.y);
        maximum[0] = std::max(maximum[0], point.x);
        maximum[1] = std::max(maximum[1], point.y);
    }
    EXPECT_LT(strokes, 10);
    // With coordinates from 0 to 1, a sum of 0 needs both minima at 0, and a sum of 2 needs both
    // maxima at 1.
    EXPECT_EQ(minimum[0] + minimum[1], 0);
    EXPECT_EQ(maximum[0] + maximum[1], 2);
}

TEST_F(BuiltInModels, PowerBoltIsFilledToItsOutline) {
    const auto shapes = PlotSymbolImporter::ImportShapes(U"Models/PowerBolt.obj");
    ASSERT_TRUE(shapes);
    // Twice the areas, as the sum over their edges.
    const auto getArea = [](const auto& a, const auto& b) { return a.x * b.y - a.y * b.x; };
    // For a unit square the edges give 0 + 1 + 1 + 0 = 2. An edge between two polygons is run both
    // ways and cancels out, which leaves the outline. The lines have to run in the same sense as
    // the polygons, or the signs differ.
    float filled = 0;
    float outlined = 0;
    for (const auto& [type, points] : *shapes) {
        if (type == PlotSymbolImporter::Shape::Line)
            outlined += getArea(points[0], points[1]);
        else
            for (uint32_t i = 0; i < points.GetCount(); ++i)
                filled += getArea(points[i], points[(i + 1) % points.GetCount()]);
    }
    EXPECT_NEAR(filled, outlined, 1e-7f);
    // Two sums of 0 would agree as well, so there must be some area. Its sign depends on the
    // winding.
    EXPECT_GT(std::abs(filled), 0.001f);
}
