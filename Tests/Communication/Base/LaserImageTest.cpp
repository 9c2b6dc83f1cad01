/*
 * Checks what a laser image computes from the points it is given, and how it is stored. SetPoints
 * takes over as many points as fit, gives each line a weight at both ends, and derives the path
 * length and the average weight. The tests compare these with values worked out by hand.
 * Deserialize and Serialize are held against a fixed sequence of bytes, which must be read and
 * written alike.
 */
#include "Communication/Base/LaserImage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>
#include <vector>

using Communication::Base::LaserImage;

namespace {

using SourcePoint = LaserImage::SourcePoint;

// The corners lie on a circle of radius 0.4 around the middle, so they stay between 0 and 1. The
// first one isn't repeated at the end, since the image closes the path itself.
std::vector<SourcePoint> MakePolygon(int corners) {
    std::vector<SourcePoint> points;
    for (int i = 0; i < corners; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * i / corners;
        points.push_back({0.5f + 0.4f * std::cos(angle), 0.5f + 0.4f * std::sin(angle), 255, 255, 255});
    }
    return points;
}

} // namespace

TEST(LaserImageTest, KeepsAsManyPointsAsItHasRoomFor) {
    const auto image = LaserImage::Create(3);
    // One point more than there is room for: the last one is dropped, and no memory is added.
    const std::vector<SourcePoint> points = {{0, 1, 1, 2, 3}, {0.5f, 0}, {1, 1}, {0, 0}};
    image->SetPoints(points);
    ASSERT_EQ(image->GetPoints().size(), 3u);
    const LaserImage::Point& first = image->GetPoints()[0];
    EXPECT_EQ(std::tuple(first.x, first.y, first.red, first.green, first.blue), std::tuple(0, 1, 1, 2, 3));
    EXPECT_GT(image->GetPathLength(), 0);
    // Kept to show later that new points reuse the same memory.
    const LaserImage::Point* const memory = image->GetPoints().data();

    image->SetPoints({});
    EXPECT_TRUE(image->GetPoints().empty());
    EXPECT_EQ(image->GetPathLength(), 0);
    // Without points there is nothing to average, and the weight is 1.
    EXPECT_EQ(image->GetAverageWeight(), 1);

    image->SetPoints(std::span(points).first(2));
    EXPECT_EQ(image->GetPoints().data(), memory);
    // Each call of SetPoints counts as a frame, even the one without points.
    EXPECT_EQ(image->GetFrameCounter(), 3u);
}

TEST(LaserImageTest, TurnsMakePointsBright) {
    struct Case {
        const char* name;
        std::vector<SourcePoint> points;
        int start;
        int end;
        float averageWeight;
    };
    std::vector<SourcePoint> line;
    for (int i = 0; i < 20; ++i)
        line.push_back({i / 20.0f, 0.5f});
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Each turn of d degrees adds 42.33 * 8 * d / 180 to the 43.35 of a straight line. In a polygon, three
    // full turns and two halves count at the start of a line, two and three at its end.
    const std::vector<Case> cases = {
        {"36 corners", MakePolygon(36), 118, 109, (118 + 109) / 510.0f},
        {"a square is as bright as can be", MakePolygon(4), 255, 255, 1},
        {"a point that stays", {{0.5f, 0.5f}}, 254, 254, 1},
        {"no numbers", {{nan, 0}, {0, nan}, {1, 1}}, 255, 255, 1},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        const auto image = LaserImage::Create(100);
        image->SetPoints(one.points);
        // With 36 corners, each turn is 10 degrees and adds 18.8. A start counts four turns in
        // sum, 43.35 + 75.3 = 118.6, and an end three and a half, 43.35 + 65.8 = 109.2; both are
        // cut to whole numbers. A turn of 90 degrees adds 169.3, so the square exceeds 255 and is
        // held there.
        for (const LaserImage::Point& point : image->GetPoints()) {
            EXPECT_EQ(point.startWeight, one.start);
            EXPECT_EQ(point.endWeight, one.end);
        }
        // The average is the mean of both weights divided by 255, hence the 510.
        EXPECT_NEAR(image->GetAverageWeight(), one.averageWeight, 1e-5);
    }

    const auto image = LaserImage::Create(100);
    image->SetPoints(line);
    // Far from both ends there is no turn, so only the 43.35 of a straight line remain. At point 0
    // the closing line comes back the way it went, a turn of 180 degrees.
    EXPECT_EQ(image->GetPoints()[10].startWeight, 43);
    EXPECT_EQ(image->GetPoints()[10].endWeight, 43);
    EXPECT_EQ(image->GetPoints()[0].startWeight, 255);
}

TEST(LaserImageTest, TheClosingLineCountsTwice) {
    const auto image = LaserImage::Create(4);
    image->SetPoints(std::vector<SourcePoint>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    // Three sides of length 1, and the closing one twice.
    EXPECT_EQ(image->GetPathLength(), 5);
}

/// All light of a frame is shared by its length: without one, it would blind.
TEST(LaserImageTest, FramesKeepTheirLengthWhenAPointIsNoNumber) {
    const std::vector<SourcePoint> whole = MakePolygon(100);
    const auto image = LaserImage::Create(100);
    image->SetPoints(whole);
    const float length = image->GetPathLength();
    // 3e38 is still a finite float, but its square isn't, so a check of the coordinate for
    // infinity alone would not catch it.
    for (const float wrong : {std::numeric_limits<float>::quiet_NaN(), 3e38f}) {
        std::vector<SourcePoint> points = whole;
        points[50].x = wrong;
        image->SetPoints(points);
        // The path has 100 lines, and the closing one counts twice. Losing the two lines at the
        // bad point costs 2 of 101, about 2 percent, which is within the tolerance.
        EXPECT_NEAR(image->GetPathLength() / length, 1, 0.03);
    }
}

/// Made with zlib of Python: two points, 12,345 per second.
TEST(LaserImageTest, StoresWhatOthersCanRead) {
    const std::vector<uint8_t> stored = {0x01, 0x00, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88, 0x99,
                                         0xaa, 0xbb, 0xcc, 0xdd, 0xee, 0xff, 0x39, 0x30, 0x00, 0x00, 0x02,
                                         0x00, 0x00, 0x00, 0x78, 0x9c, 0x63, 0x60, 0x68, 0xb0, 0x63, 0x60,
                                         0x60, 0xb0, 0xff, 0xcf, 0xc0, 0x08, 0xa4, 0x1a, 0xec, 0x19, 0x40,
                                         0x80, 0x89, 0x81, 0x01, 0x00, 0x2b, 0x98, 0x02, 0xbf};
    const auto image = LaserImage::Deserialize(stored);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->identity, Core::Types::Uuid("00112233-4455-6677-8899-aabbccddeeff"));
    EXPECT_EQ(image->pointsPerSecond, 12345u);
    ASSERT_EQ(image->GetPoints().size(), 2u);
    const LaserImage::Point& first = image->GetPoints()[0];
    EXPECT_EQ(std::tuple(first.x, first.y, first.red, first.green, first.blue),
              std::tuple(0.25f, 0.5f, 255, 0, 1));
    // The length has to be there after loading, too, without a call of SetPoints.
    EXPECT_GT(image->GetPathLength(), 0);

    Core::Types::Collections::ValBuffer<uint8_t> written;
    ASSERT_TRUE(image->Serialize(written));
    // Compared byte by byte, so the compressed part has to match as well, not only what it unpacks
    // to.
    EXPECT_EQ(std::vector<uint8_t>(written.begin(), written.end()), stored);

    for (size_t size = 0; size < stored.size() - 5; ++size) // What comes then only ends the stream.
        EXPECT_FALSE(LaserImage::Deserialize(std::span(stored).first(size))) << size;
    for (const uint32_t count : {3u, 300'000'000u, 0xFFFFFFFFu}) { // More than there are.
        std::vector<uint8_t> longer = stored;
        // Byte 21 is where the number of points is stored. It is copied as bytes because the place
        // isn't aligned for a 32-bit number.
        std::memcpy(&longer[21], &count, sizeof(count));
        EXPECT_FALSE(LaserImage::Deserialize(longer)) << count;
    }
    std::vector<uint8_t> other = stored;
    // Any other first byte than 1 may mean another layout; here 2 has to be refused.
    other[0] = 2;
    EXPECT_FALSE(LaserImage::Deserialize(other));
}
