#include "Communication/Base/LaserImage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

using Communication::Base::LaserImage;

namespace {

using SourcePoint = LaserImage::SourcePoint;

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
    const std::vector<SourcePoint> points = {{0, 1, 1, 2, 3}, {0.5f, 0}, {1, 1}, {0, 0}};
    image->SetPoints(points);
    ASSERT_EQ(image->GetPoints().size(), 3u);
    const LaserImage::Point& first = image->GetPoints()[0];
    EXPECT_EQ(std::tuple(first.x, first.y, first.red, first.green, first.blue), std::tuple(0, 1, 1, 2, 3));
    EXPECT_GT(image->GetPathLength(), 0);
    const LaserImage::Point* const memory = image->GetPoints().data();

    image->SetPoints({});
    EXPECT_TRUE(image->GetPoints().empty());
    EXPECT_EQ(image->GetPathLength(), 0);
    EXPECT_EQ(image->GetAverageWeight(), 1);

    image->SetPoints(std::span(points).first(2));
    EXPECT_EQ(image->GetPoints().data(), memory);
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
        for (const LaserImage::Point& point : image->GetPoints()) {
            EXPECT_EQ(point.startWeight, one.start);
            EXPECT_EQ(point.endWeight, one.end);
        }
        EXPECT_NEAR(image->GetAverageWeight(), one.averageWeight, 1e-5);
    }

    const auto image = LaserImage::Create(100);
    image->SetPoints(line);
    EXPECT_EQ(image->GetPoints()[10].startWeight, 43);
    EXPECT_EQ(image->GetPoints()[10].endWeight, 43);
    EXPECT_EQ(image->GetPoints()[0].startWeight, 255);
}

TEST(LaserImageTest, TheClosingLineCountsTwice) {
    const auto image = LaserImage::Create(4);
    image->SetPoints(std::vector<SourcePoint>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    EXPECT_EQ(image->GetPathLength(), 5);
}
