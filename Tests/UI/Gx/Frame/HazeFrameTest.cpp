/*
 * Checks how beams in haze look around solid things, in tiles and with very many laser lines, and
 * how the haze volumes of a project are gathered. Most tests put even haze around the origin, hang
 * a lamp in it and compare the green of single texels or of whole pictures. FindPixel gives an
 * index that counts row by row, so neighbours in a row differ by one and dividing by Width gives
 * the row. Where a scene is changed after a picture, a new real-time frame is begun before it is
 * drawn again.
 */
#include "UI/Gx/Frame/HazeFrame.h"

#include "Communication/Base/LaserImage.h"
#include "HandLamps.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/StageFixture.h"

#include <cmath>

using namespace UI::Gx;

namespace {

class GxHazeFrame : public StageFixture {
protected:
    /// Around the origin, without swirls.
    Model::Base::Smoke& AddHaze(float density, const Matrix4f& place = {}) {
        // The volume reaches 50 to each side of its place. The project owns it, so the reference
        // holds as long as the object stays there.
        auto& haze = builder.AddObject<Model::Base::Smoke>();
        haze.width.Set(100, false);
        haze.height.Set(100, false);
        haze.depth.Set(100, false);
        haze.density.Set(density, false);
        haze.variation.Set(0, false);
        haze.SetTransformation(place, false);
        return haze;
    }
};

} // namespace

/// Haze is drawn in half and in quarter size, but doesn't run over the edges of what stands before it.
TEST_F(GxHazeFrame, ThingsBeforeABeamStayBlack) {
    AddHaze(0.15f);
    AddLamp(Matrix4f::CreateTranslation(0, 6, -2), 40);
    // The post is 0.12 wide and its front is at z = 4.06, which gives the two edges looked up
    // below. The beam at z = -2 runs behind it.
    AddBox({0, 2, 4}, {0.12f, 10, 0.12f});
    camera = {.eye = {0, 2, 10}, .target = {0, 2, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    for (const int quality : {0, 2, 4, 5}) {
        view.options.quality = quality;
        const std::vector<Texel> picture = Draw();
        const size_t left = FindPixel({-0.06f, 2, 4.06f});
        const size_t right = FindPixel({0.06f, 2, 4.06f});
        // Four texels outside the edge, to read the beam itself rather than the blend at the
        // silhouette.
        const float beam = picture[left - 4][1];
        EXPECT_GT(beam, 1);
        // Both edge texels are left out, as the post may cover them only in part. With a beam of
        // 50, those between them have to stay below 1.5.
        for (size_t pixel = left + 1; pixel < right; ++pixel)
            EXPECT_LT(picture[pixel][1], 0.03f * beam)
                << "quality " << quality << ", " << pixel - left << " of " << right - left;
        EXPECT_NEAR(picture[right + 4][1], beam, 0.1f * beam);
    }
}

TEST_F(GxHazeFrame, ThinWallsHoldBeamsBack) {
    AddHaze(0.15f);
    // Turned by a quarter, the lamp shines from z = -4 towards the eye, straight at the place of
    // the wall.
    AddLamp(Matrix4f::CreateRotation({1, 0, 0}, 1.5708f) * Matrix4f::CreateTranslation(0, 2, -4), 20);
    camera = {.eye = {0, 2, 10}, .target = {0, 2, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    const float open = Draw()[FindPixel({0.5f, 2, 0})][1];
    // Only 0.002 thick, so the slightest error in depth or in a shadow lets light through. The eye
    // sees only haze that the wall should keep dark.
    AddBox({0, 2, 0}, {4, 4, 0.002f}).affectsLight.Set(true, false);
    ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
    const std::vector<Texel> picture = Draw();
    float brightest = 0;
    // The row runs from x = -1 to 1, well inside the wall, which reaches from -2 to 2. Light
    // passing its outer edges isn't counted.
    for (size_t pixel = FindPixel({-1, 2, 0}); pixel < FindPixel({1, 2, 0}); ++pixel)
        brightest = std::max(brightest, picture[pixel][1]);
    EXPECT_GT(open, 10);
    EXPECT_LT(brightest, 1e-4f * open);
}

/// The edge of a wall behind the beam bends it nowhere.
TEST_F(GxHazeFrame, BeamsGoOnBeforeEdges) {
    AddHaze(0.15f);
    AddLamp(Matrix4f::CreateRotation({0, 0, 1}, -0.7f) * Matrix4f::CreateTranslation(-2.5f, 5, 0), 6);
    camera = {.eye = {0, 2, 10}, .target = {0, 2, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    view.options.quality = 0;
    const std::vector<Texel> open = Draw();
    // The upper edge of this wall is at y = 2, level with the eye, and so crosses the picture as a
    // straight row. The beam passes it three units nearer.
    AddBox({0, 0, -3}, {20, 4, 0.1f});
    ProjectRenderer::Get(*builder.project, *resources).BeginRealTimeFrame(true);
    const std::vector<Texel> picture = Draw();
    const size_t edge = FindPixel({0, 2, -3}) / Width;
    float brightest = 0;
    float difference = 0;
    for (size_t pixel = 0; pixel < open.size(); ++pixel) {
        // The brightest texel is sought only in the row of the edge: it proves that the beam
        // crosses the edge there. The difference is taken over the whole picture.
        if (pixel / Width == edge)
            brightest = std::max(brightest, open[pixel][1]);
        difference = std::max(difference, std::abs(picture[pixel][1] - open[pixel][1]));
    }
    EXPECT_GT(brightest, 10);
    EXPECT_LT(difference, 0.03f * brightest);
}

/// More than one draw can hold.
TEST_F(GxHazeFrame, LasersMaySendVeryManyLines) {
    using LaserImage = Communication::Base::LaserImage;
    AddHaze(0.3f);
    Model::Base::LightBeam::Definition laser = HandLamps::MakeLens(1, 0.02f, 0.02f);
    laser.kind = Model::Base::LightBeam::Kind::Laser;
    Model::Base::MediaStreamBroker broker;
    HandLamps lamps;
    lamps.Add(*builder.project, ProjectRenderer::Get(*builder.project, *resources).GetLights(), laser,
              Matrix4f::CreateTranslation(0, 6, 0), 10, 5000, {HandLamps::White}, &broker);
    camera = {.eye = {0, 0, 10}, .target = {0, 0, 0}, .fieldOfView = 30, .fillStrength = 0, .bloom = 0};
    // The image is made for as many points as are set below.
    const auto frame = LaserImage::Create(59'000);
    std::vector<LaserImage::SourcePoint> points(59'000);
    for (size_t i = 0; i < points.size(); ++i) { // six circles
        // 59,000 steps of 6.4e-4 make about 37.8 radians, a little over six turns. Radius and
        // centre of one half keep the points within 0 to 1.
        const float angle = static_cast<float>(i) * 6.4e-4f;
        points[i] = {0.5f + std::cos(angle) / 2, 0.5f + std::sin(angle) / 2, 255, 255, 255};
    }
    frame->SetPoints(points);
    broker.SetPlayback(nullptr, frame);
    EXPECT_GT(Draw()[FindPixel({0, 0, 0})][1], 1);
    // The local lamps and broker are gone before the fixture's project is, so its objects are
    // cleared first.
    builder.project->objects.Clear(); // before the lamps
}

TEST_F(GxHazeFrame, SlowMachinesShowItToo) {
    EXPECT_EQ(HazeFrame::ChooseSize({400, 240}, 0).width, 400);
    // A hundredth of 800 would be 8, yet half the width is expected. 400 isn't halved any further,
    // and with 0.5 the full width stays.
    EXPECT_EQ(HazeFrame::ChooseSize({800, 480}, 0.01f).width, 400);
    EXPECT_EQ(HazeFrame::ChooseSize({1000, 600}, 0.5f).width, 1000);
}

TEST_F(GxHazeFrame, StillsAreTheSameInTiles) {
    // Here the haze does vary, so that a pattern shifted from tile to tile would show.
    AddHaze(0.15f).variation.Set(0.75f, false);
    AddLamp(Matrix4f::CreateTranslation(0, 6, -2), 40);
    camera = {.eye = {0, 2, 10}, .target = {0, 2, 0}, .fillStrength = 0, .bloom = 0};
    view.options = {
        .quality = RenderOptions::StillQuality, .adaptive = false, .stillTiling = RenderOptions::Untiled};
    const std::vector<Texel> whole = Draw();
    // Two untiled stills have to be equal to the last bit. Otherwise a difference to the tiles
    // below could just as well be noise.
    EXPECT_EQ(Draw(), whole);
    view.options.stillTiling = 0;
    const std::vector<Texel> tiled = Draw();
    float brightest = 0;
    for (size_t pixel = 0; pixel < whole.size(); ++pixel) {
        brightest = std::max(brightest, whole[pixel][1]);
        // The fixed part serves dark texels, the other bright ones: at 50, a difference of 0.51 is
        // allowed. ASSERT stops at the first failure instead of reporting each texel.
        ASSERT_NEAR(tiled[pixel][1], whole[pixel][1], 0.01f + 0.01f * whole[pixel][1]) << pixel;
    }
    EXPECT_GT(brightest, 10);
}

TEST_F(GxHazeFrame, FourDenseVolumesAreShown) {
    std::vector<const Model::Base::Smoke*> volumes;
    // Six volumes stand 100 apart with densities 0.1, 0, 0.3, 0.4, 0.5 and 0.6. The empty second
    // one is passed over, which leaves five for four places.
    for (int i = 0; i < 6; ++i)
        volumes.push_back(&AddHaze(i == 1 ? 0 : 0.1f * static_cast<float>(i + 1),
                                   Matrix4f::CreateTranslation(static_cast<float>(i) * 100, 0, 0)));
    AtmosphericLight haze;
    haze.Synchronize(volumes, nullptr);
    EXPECT_EQ(haze.GetCount(), 4);
    EXPECT_TRUE(haze.HasTooMany());
    // The last place goes to the fifth volume, not to the densest: the order of the list decides.
    EXPECT_FLOAT_EQ(haze.GetVolumes().looks[3].density, 0.5f);
    // The third volume moved up to place 1. Its centre is at x = 200 and its half size 50, so 250
    // becomes 50 / 50 = 1 and 25 becomes 0.5.
    const Vector3f side = haze.GetVolumes().toBox[1].TransformPoint({250, 25, 0}); // of the third one
    EXPECT_NEAR(side.x, 1, 1e-5);
    EXPECT_NEAR(side.y, 0.5f, 1e-5);

    haze.Synchronize({volumes.data(), 1}, nullptr);
    EXPECT_FALSE(haze.HasTooMany());
    // The eye stands on the front face. The farthest corners are 50 aside, 50 up or down and 100
    // deep, which makes about 122.5.
    EXPECT_NEAR(haze.GetFarthestDistance({0, 0, 50}, {0, 0, -1}), std::hypot(50, 50, 100), 1e-3);
    EXPECT_EQ(haze.GetFarthestDistance({0, 0, 51}, {0, 0, 1}), 0) << "it lies behind the eye";
}
