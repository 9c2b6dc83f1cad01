/*
 * Measures a white room of six walls around a small ball of light and compares the brightness on
 * each wall with the law for a point source. The room is built and lit once. Then the camera looks
 * at one wall after another, and single pixels are read from each picture.
 */
#include "Model/Base/Fixtures/LightingShape.h"
#include "UI/Gx/StageFixture.h"

#include <cmath>

using namespace UI::Gx;

using GxRoom = StageFixture;

/// A ball of light in the middle. Each wall is a face of its shadow map.
TEST_F(GxRoom, IsLitByABallAsGeometrySays) {
    constexpr float Half = 3;
    const auto addWall = [this](const Vector3f& side) {
        const auto getSize = [](float part) { return part != 0 ? 0.1f : 2 * Half; };
        // The box is 0.1 thick and its centre lies at 3.05, so its inner face is at 3.
        Model::Base::Static& wall =
            AddBox(side * (Half + 0.05f), {getSize(side.x), getSize(side.y), getSize(side.z)});
        MakeWhite(wall);
        wall.affectsLight.Set(true, false);
    };
    const Vector3f sides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    for (const Vector3f& side : sides)
        addWall(side);
    auto& ball = builder.AddObject<Model::Base::LightingShape>();
    manager.Run(1);
    ball.GetLightSphere()->UpdateState([](Model::Base::LightSphere::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.color = {1, 1, 1};
        state.parameters.flux = 100'000;
        state.parameters.radius = 0.05f;
    });
    view.options.quality = 5;
    for (const Vector3f& side : sides) {
        const Vector3f right = side.y != 0 ? Vector3f{1, 0, 0} : Vector3f{side.z, 0, -side.x};
        const Vector3f up = side.Cross(right);
        // The wall is 2.8 away from the eye, and half of 94 degrees reaches 2.8 * tan(47) = 3.0,
        // just the whole wall. Fill light and bloom are off, since they would add to what the ball
        // gives.
        camera = {
            .eye = side * 0.2f, .target = side, .up = up, .fieldOfView = 94, .fillStrength = 0, .bloom = 0};
        const std::vector<Texel> picture = Draw();
        const auto getLux = [&](float x, float y) {
            return picture[FindPixel(side * Half + right * x + up * y)][1];
        };
        const float middle = getLux(0, 0);
        EXPECT_GT(middle, 10);
        for (const auto& [x, y] :
             {std::pair(1.5f, 0.0f), {0.0f, -2.0f}, {2.9f, 0.5f}, {-2.9f, 2.0f}, {-2.8f, -2.8f}}) {
            const float distance = std::sqrt(Half * Half + x * x + y * y);
            // Light falls with the square of the distance and with the cosine of the slant, which
            // is Half / distance. Together that is a cube: at (1.5, 0) the distance is 3.354 and
            // the ratio 0.72.
            EXPECT_NEAR(getLux(x, y) / middle, std::pow(Half / distance, 3),
                        0.03 * std::pow(Half / distance, 3))
                << side.x << ' ' << side.y << ' ' << side.z << ", " << x << ' ' << y;
        }
    }
}
