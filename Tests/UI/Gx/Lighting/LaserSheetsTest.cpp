/*
 * Checks the lines and triangles that LaserSheets::Build makes of a laser's beams. The fixture
 * holds one frame and one beam record: a test fills the frame with points, builds from both, and
 * copies the raw vertex bytes back to look at places and colors. Rays lie first in the buffer and
 * sheets of six vertices follow, which the tests rely on when they pick vertices by index. One
 * test takes its record from an updated lamp, and the others set a few fields of it by hand.
 */
#include "UI/Gx/Lighting/LaserSheets.h"

#include "Communication/Base/LaserImage.h"
#include "UI/Gx/LightFixture.h"

#include <algorithm>
#include <cmath>
#include <cstring>

using namespace UI::Gx;
using Communication::Base::LaserImage;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::At;
using Model::Base::LightBeam;
using Vertex = LaserSheets::Vertex;

namespace {

class GxLaserSheets : public LightFixture {
protected:
    // Replaces the points of the shared frame. The scale squeezes the picture in x alone, so that
    // 0 and 1 become 0.25 and 0.75.
    LaserSheets Build(std::span<const LaserImage::SourcePoint> points) {
        frame->SetPoints(points);
        return LaserSheets::Build(*frame, laser, {0.5f, 1});
    }
    // The bytes are copied because they need not be aligned as a Vertex is. There must be a
    // buffer: Build leaves it null for a frame without light.
    static std::vector<Vertex> GetVertices(const LaserSheets& sheets) {
        std::vector<Vertex> vertices(sheets.vertices->bytes.size() / sizeof(Vertex));
        std::memcpy(vertices.data(), sheets.vertices->bytes.data(), sheets.vertices->bytes.size());
        return vertices;
    }

    const Core::Types::Ref<LaserImage> frame = LaserImage::Create(100'000);
    BeamRecord laser;
};

} // namespace

/// However it is shifted and turned.
TEST_F(GxLaserSheets, MeetThePictureThatTheLaserDraws) {
    LightBeam::Definition definition = MakeLens(0.02f, 1);
    definition.kind = LightBeam::Kind::Laser;
    Lamp& lamp = AddLamp(definition, Matrix4f::CreateRotation({0.6f, 0, 0.8f}, 1) * At(3, 6, -2), 30);
    Set(lamp, [](Parameters& parameters) { parameters.shift = {0.2f, 0.1f}; });
    Update();
    // Update has to come first, so that the record knows the lamp's turn and shift.
    laser = GetBeam(lamp).GetLight().record;

    // A side has the color of the point it leads to. The first one closes the figure, from the
    // blue point to the red one. The side to the black point is left out, so three sides of six
    // vertices make 18.
    const LaserSheets sheets = Build({{{0, 0, 255, 0, 0}, {1, 0, 0, 255, 0}, {1, 1}, {0, 1, 0, 0, 255}}});
    EXPECT_EQ(sheets.rayVertices, 0);
    ASSERT_EQ(sheets.sheetVertices, 18) << "one side is dark";
    const std::vector<Vertex> vertices = GetVertices(sheets);
    // The second side, from the lower left to the lower right.
    const Vector2f expected[] = {{0.25f, 1}, {0.25f, 1}, {0.75f, 1}, {0.75f, 1}, {0.75f, 1}, {0.25f, 1}};
    for (size_t i = 0; i < 6; ++i) {
        // Projected back, a vertex must meet the picture, whose y runs downward: points with y 0
        // land at 1.
        const Vector3f place = laser.toPicture.ProjectPoint(vertices[6 + i].position);
        EXPECT_NEAR(place.x, expected[i].x, 5e-4f);
        EXPECT_NEAR(place.y, expected[i].y, 5e-4f);
        EXPECT_GT(vertices[6 + i].color[1], 0);
        // Two triangles fill a side: far left, near left, near right, then near right, far right,
        // far left. So 0, 4 and 5 are the far ones.
        const bool isFar = i == 0 || i > 3;
        EXPECT_NEAR((vertices[6 + i].position - laser.apex).GetLength() > 1000, isFar, 0);
    }
}

TEST_F(GxLaserSheets, AreRaysWhereTheBeamStands) {
    laser.toPicture = {};
    laser.farDistance = 1;
    EXPECT_FALSE(Build({}).vertices);
    EXPECT_FALSE(Build({{{0, 0}, {1, 1}}}).vertices);
    // Both points lie on one spot, so the beam becomes a line of two vertices and no sheet.
    const LaserSheets rays = Build({{{0.5f, 0.5f, 255}, {0.5f, 0.5f, 255}}});
    EXPECT_EQ(rays.rayVertices, 2);
    EXPECT_EQ(rays.sheetVertices, 0);
    EXPECT_EQ(GetVertices(rays)[0].color[3], 0);

    std::vector<LaserImage::SourcePoint> many(50'000);
    for (size_t i = 0; i < many.size(); ++i)
        many[i] = {i % 2 == 0 ? 0.0f : 1.0f, 0, 255};
    // What exceeds 3,145,728 bytes is cut off, and the size is rounded down to 13,107 whole blocks
    // of 240 bytes, which makes 3,145,680.
    EXPECT_EQ(Build(many).vertices->bytes.size(), 0x300000 / 240 * 240);
}

TEST_F(GxLaserSheets, AreSoftWhereTheyMayBeSeenAlone) {
    laser.toPicture = {};
    laser.farDistance = 1;
    const auto countKind = [this](std::span<const LaserImage::SourcePoint> points, LaserSheets::Kind kind) {
        return std::ranges::count_if(GetVertices(Build(points)), [kind](const Vertex& vertex) {
            // The fourth part of the color carries the kind as a float.
            return vertex.color[3] == static_cast<float>(kind);
        });
    };
    std::vector<LaserImage::SourcePoint> square;
    std::vector<LaserImage::SourcePoint> circle;
    for (int i = 0; i < 200; ++i) {
        // A side ends at 0.98, as the next one begins with the corner itself.
        const float way = static_cast<float>(i % 50) / 50;
        const Vector2f places[] = {{way, 0}, {1, way}, {1 - way, 1}, {0, 1 - way}};
        square.push_back({places[i / 50].x, places[i / 50].y, 255});
        const float angle = static_cast<float>(i) * 0.0314159f;
        circle.push_back({0.5f + std::cos(angle) / 2, 0.5f + std::sin(angle) / 2, 255});
    }
    EXPECT_EQ(countKind(square, LaserSheets::SmoothSheet), 0);
    EXPECT_LE(countKind(square, LaserSheets::LoneSheet), 6 * 4 * 8)
        << "each side is straight, but for its bright ends";
    EXPECT_GE(countKind(circle, LaserSheets::SmoothSheet), 6 * 190);
}

/// They are brightest where the scanner is.
TEST_F(GxLaserSheets, FlickerWithTheScanner) {
    laser.toPicture = {};
    laser.farDistance = 1;
    // One point now takes a millisecond, and a round of 400 points takes 0.4 seconds.
    frame->pointsPerSecond = 1000;
    const std::vector<LaserImage::SourcePoint> square{{0, 0, 255}, {1, 0, 255}, {1, 1, 255}, {0, 1, 255}};
    std::vector<LaserImage::SourcePoint> points;
    for (int i = 0; i < 400; ++i)
        points.push_back(square[i / 100]);
    frame->SetPoints(points);
    const auto getBrightness = [this](std::optional<uint32_t> time) {
        std::array<float, 4> sides{};
        const std::vector<Vertex> vertices = GetVertices(LaserSheets::Build(*frame, laser, {1, 1}, time));
        // Beams that stand on the corners may add rays in front, so the four sheets are counted
        // from the end.
        for (size_t i = 0; i < 4; ++i)
            sides[i] = vertices[vertices.size() - 24 + 6 * i].color[0];
        return sides;
    };
    const std::array<float, 4> steady = getBrightness(std::nullopt);
    for (const uint32_t time : {0u, 150u, 4150u}) {
        const std::array<float, 4> sides = getBrightness(time);
        for (size_t i = 0; i < 4; ++i) {
            // This runs from the given time to the scanner's next pass of side i, and adding 400
            // first keeps the unsigned difference from wrapping. At 150, side 2 has 200 + 400 -
            // 150 = 450, less a round is 50, so 0.9 of its steady light is left. 4150 is ten
            // rounds later and gives the same.
            const float pause = static_cast<float>((100 * i + 400 - time % 400) % 400); // in ms
            EXPECT_NEAR(sides[i] / steady[i], std::max(1 - pause / 500, 0.0f), 1e-4f) << i << " at " << time;
        }
    }
}

/// A fan of beams has as much light as a cone.
TEST_F(GxLaserSheets, AreAsBrightAsRays) {
    laser.toPicture = {};
    laser.farDistance = 1;
    laser.halfAngle = 0.25f;
    constexpr float RayWidth = 0.0014f; // in radians
    std::vector<LaserImage::SourcePoint> circle;
    std::vector<LaserImage::SourcePoint> fan;
    for (int i = 0; i < 800; ++i) {
        const float angle = static_cast<float>(i) * 0.00785398f;
        circle.push_back({0.5f + std::cos(angle) / 2, 0.5f + std::sin(angle) / 2, 0, 255, 0});
        const auto green = static_cast<uint8_t>(i % 100 == 0 ? 0 : 255); // off on the way to the next one
        fan.push_back({static_cast<float>(i / 100) / 7, 0.5f, 0, green, 0});
    }
    for (const auto& points : {circle, fan}) {
        frame->SetPoints(points);
        for (const float scale : {1.0f, 0.25f}) {
            const LaserSheets sheets = LaserSheets::Build(*frame, laser, {scale, scale});
            const std::vector<Vertex> vertices = GetVertices(sheets);
            float light = 0;
            for (size_t i = 0; i < sheets.rayVertices; i += 2)
                light += vertices[i].color[1] * RayWidth;
            // A sheet counts with its opening angle and the length of its edge between vertices 1
            // and 2, where a ray counts with its width.
            for (size_t i = sheets.rayVertices; i < vertices.size(); i += 6)
                light += vertices[i].color[1] * 2 * laser.halfAngle *
                         (vertices[i + 1].position - vertices[i + 2].position).GetLength();
            const float expected =
                2 * laser.halfAngle * scale * frame->GetPathLength() * frame->GetAverageWeight();
            EXPECT_NEAR(light / expected, 1, 0.02f) << points.size();
        }
    }
}
