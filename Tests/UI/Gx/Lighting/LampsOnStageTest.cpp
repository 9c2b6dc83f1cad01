/*
 * Renders small scenes and checks the brightness of finished pixels against numbers from
 * photometry, or against a second picture that should look the same. The tests share a pattern:
 * they place objects and lamps, change the state of a beam, let the manager run so that a new
 * frame takes it up, aim the camera, then draw and look up the pixel of a point in space.
 * Exposure, bloom and fill light are mostly fixed or off, because they would change the values.
 * The camera is shared state: it stays as the last measurement left it.
 */
#include "HandLamps.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/StageFixture.h"

#include <cmath>
#include <numbers>

using namespace UI::Gx;
using Model::Base::LightBeam;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

/// Measures finished pictures.
class GxLampsOnStage : public StageFixture {
protected:
    /// A white wall that faces +z, matt.
    Model::Base::Static& AddWall(float distance) {
        // The box is 1 thick, so its centre lies half a unit further back to bring the front to
        // -distance.
        auto& wall = AddBox({0, 0, -distance - 0.5f}, {100, 100, 1});
        MakeWhite(wall);
        return wall;
    }

    /// In the middle of a picture that shows so much of the wall, and the mean of all of it.
    std::pair<float, float> MeasureLux(float distance, float height) {
        // From close by, so that the eye has no lamp before it.
        camera = {.eye = {0, 0, 2 - distance},
                  .target = {0, 0, -distance},
                  .fieldOfView = 360 / Pi * std::atan(height / 4),
                  .fillStrength = 0,
                  .automaticExposure = false,
                  .bloom = 0};
        // The eye stands 2 before the wall, so twice atan(height / 2 / 2) shows just that height
        // from bottom to top: about 28 degrees for a height of 1.
        const std::vector<Texel> picture = Draw();
        double sum = 0;
        for (const Texel& texel : picture)
            sum += texel[1];
        // A matt white surface has a luminance of its illuminance divided by pi, so this factor
        // leads back to lux. Only green is read, and 1.0028 is the green of the white light in the
        // first test.
        const float toLux = Pi / 1.0028f; // The light is white, too.
        return {picture[FindPixel({0, 0, -distance})][1] * toLux,
                static_cast<float>(sum) / static_cast<float>(picture.size()) * toLux};
    }
};

} // namespace

/// What a lighting designer reads off a lux meter.
TEST_F(GxLampsOnStage, GiveTheLightOfTheirDataSheet) {
    auto created = SampleFixtures::CreateMovingHead(builder);
    created->SetTransformation(Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2), false);
    auto& head =
        static_cast<Model::Base::LightingFixture&>(*builder.project->objects.Append(std::move(created)));
    manager.Run(1);
    LightBeam& beam = *head.GetBeams().Get()[0];
    beam.UpdateState([&](LightBeam::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.intensityScale = 1;
        state.parameters.zoom = 0.5f; // between 40 and 10 degrees
        state.parameters.cellColors.count = 1;
        state.parameters.cellColors[0] = {0.9775f, 1.0028f, 1.0792f};
        // The lens lies at the origin, and looks along -z.
        state.parameters.matrix =
            Matrix4f::CreateTranslation(state.origin * -1) * Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2);
    });
    view.options.quality = 5;
    // The light spreads as if from a point this far behind the lens, and distances count from
    // there. The wall is 9.665 from the lens, but 10 from that point.
    constexpr float toApex = 0.335f;
    Model::Base::Static& wall = AddWall(10 - toApex);
    const float size = 6;
    const auto [middle, mean] = MeasureLux(10 - toApex, size);
    EXPECT_NEAR(middle, 1276, 1276 * 0.03);
    // Mean lux times the area in view is the whole flux in lumens. The picture shows 6 upwards and
    // 6 * Width / Height across, so the beam has to fit into that.
    EXPECT_NEAR(mean * size * size * Width / Height, 12280, 12280 * 0.03);
    // Puts the front of the wall at 20 from the apex, again with half its thickness added. Twice
    // the distance leaves a quarter of the light, 319 lux.
    wall.SetTransformation(Matrix4f::CreateTranslation(0, 0, toApex - 20.5f), false);
    manager.Run(1); // In a new frame, everybody sees it there.
    EXPECT_NEAR(MeasureLux(20 - toApex, 0.5f).first, 1276 / 4.0, 1276 / 4.0 * 0.03);
}

/// A square beam that crosses the view at right angles, in even haze.
TEST_F(GxLampsOnStage, ShineInHazeAsMuchAsTheyShould) {
    // Lives shorter than the project of the fixture, so the objects are cleared at the end. The
    // checks in between are EXPECT and not ASSERT, which would return before that.
    HandLamps lamps;
    // Half the lens width by the tangent of half the beam angle, about 0.284. Moving the lamp by
    // this much puts the apex at the origin, so that measured distances start there.
    const float toApex = 0.05f / std::tan(10 * Pi / 180);
    lamps.Add(*builder.project, ProjectRenderer::Get(*builder.project, *resources).GetLights(),
              HandLamps::MakeLens(1, 0.1f, 0.1f), Matrix4f::CreateTranslation(0, -toApex, 0), 20, 12'000,
              {{1, 1, 1}});

    auto& haze = builder.AddObject<Model::Base::Smoke>();
    for (const auto side :
         {&Model::Base::Smoke::width, &Model::Base::Smoke::height, &Model::Base::Smoke::depth})
        (haze.*side).Set(100, false);
    // The expected values hold only for the same density everywhere.
    haze.variation.Set(0, false);
    view.options.quality = 5;
    // Looks along z at the middle of the beam, which points downwards, always from 8 away.
    const auto measure = [&](float distance, float density) {
        haze.density.Set(density, false);
        camera = {.eye = {0, -distance, 8},
                  .target = {0, -distance, 0},
                  .fieldOfView = 10,
                  .fillStrength = 0,
                  .bloom = 0};
        const std::vector<Texel> picture = Draw();
        return picture[FindPixel({0, -distance, 0})][1];
    };
    // At twice the distance, haze gets a quarter of the light, but the line of sight crosses twice
    // as much lit haze, so half remains: 9.9. Twice the density scatters twice as much: 39.6.
    EXPECT_NEAR(measure(5, 0.15f), 19.8, 19.8 * 0.03);
    EXPECT_NEAR(measure(10, 0.15f), 9.9, 9.9 * 0.03);
    EXPECT_NEAR(measure(5, 0.3f), 39.6, 39.6 * 0.03);
    builder.project->objects.Clear(); // before the lamps
}

/// As an LED panel of 32 x 32 has them.
TEST_F(GxLampsOnStage, MayHaveVeryManyOpenings) {
    constexpr uint32_t Side = 32;
    LightBeam::Definition definition{.kind = LightBeam::Kind::Light, .apertureType = 1};
    // Makes 1024 openings, 0.02 apart and centred on the lens, with cells numbered from 1. For i =
    // 33, column and row are 1, and the centre is (-0.29, -0.29).
    for (uint32_t i = 0; i < Side * Side; ++i)
        definition.apertures.Add({.cell = i + 1,
                                  .centre = {0.02f * (static_cast<float>(i % Side) - 15.5f),
                                             0.02f * (static_cast<float>(i / Side) - 15.5f)},
                                  .dimensionA = 0.01f,
                                  .dimensionB = 0.01f});
    HandLamps lamps;
    lamps.Add(*builder.project, ProjectRenderer::Get(*builder.project, *resources).GetLights(), definition,
              Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2), 60, 10'000,
              std::vector<Vector3f>(Side * Side, HandLamps::White));
    // Looks straight into the lens, which is turned towards -z.
    camera = {.eye = {0, 0, -3}, .target = {}, .fieldOfView = 15, .fillStrength = 0, .bloom = 0};
    EXPECT_GT(std::ranges::max(Draw(), {}, [](const Texel& texel) { return texel[1]; })[1], 100);
    builder.project->objects.Clear(); // before the lamps
}

/// As damaged projects bring them.
TEST_F(GxLampsOnStage, DarkenNothingWhenAValueIsNoNumber) {
    const auto forward = Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2);
    AddWall(5);
    AddLamp(forward, 40);
    LightBeam& damaged = AddLamp(forward * Matrix4f::CreateTranslation(1, 0, 0), 40);
    LightBeam::RealTimeState sound;
    // Kept so that each measurement starts from a whole state and has only its own damage.
    damaged.CopyRealTimeState(sound);
    const auto measure = [&](auto damage) {
        damaged.UpdateState([&](LightBeam::RealTimeState& state) {
            state = sound;
            damage(state, state.parameters.profiles.wide);
        });
        manager.Run(1);
        return MeasureLux(5, 1).first;
    };
    // The reference: the second lamp is black, and only the first lights the wall.
    const float alone = measure([](auto& state, auto&) { state.parameters.cellColors[0] = {}; });
    EXPECT_GT(alone, 100);
    // Must be exactly equal, so the damaged lamp adds nothing at all. A NaN that reached the
    // picture would fail as well, since it equals nothing.
    EXPECT_EQ(measure([](auto&, auto& profile) { profile.flux = NAN; }), alone);
    EXPECT_EQ(measure([](auto&, auto& profile) { profile.extentAngle = profile.cutOffAngle = NAN; }), alone);
    EXPECT_EQ(measure([](auto& state, auto&) { state.origin.x = NAN; }), alone);
}

/// A sign that hangs before a far wall, in the light of a lamp above it.
TEST_F(GxLampsOnStage, SurfacesThrowNoShadowOnThemselves) {
    // Aims at the centre of the sign, 7.5 below the lamp and 2.5 behind it. The light meets the
    // front at only about 18 degrees, where a surface most easily shadows itself.
    AddLamp(Matrix4f::CreateRotation({1, 0, 0}, -std::atan(2.5f / (9 - 1.5f))) *
                Matrix4f::CreateTranslation(0, 9, 2.5f),
            40);
    AddWall(4).affectsLight.Set(true, false);
    Model::Base::Static& sign = AddBox({0, 1.5f, 0}, {1, 1.5f, 0.05f});
    sign.affectsLight.Set(true, false);
    camera = {.eye = {0, 1.5f, 6},
              .target = {0, 1.5f, 0},
              .fieldOfView = 20,
              .fillStrength = 0,
              .automaticExposure = false,
              .bloom = 0};
    const std::vector<Texel> picture = Draw();
    // The same picture again, but the sign throws no shadow. Nothing stands between its front and
    // the lamp, so the two should agree there.
    sign.affectsLight.Set(false, false);
    manager.Run(1);
    const std::vector<Texel> withoutShadow = Draw();
    // Stays a little inside the edges of the sign, which lie at x = -0.5 and 0.5 and at y = 0.75
    // and 2.25.
    for (float x = -0.46f; x < 0.47f; x += 0.02f)
        for (float y = 0.79f; y < 2.22f; y += 0.02f) {
            const size_t pixel = FindPixel({x, y, 0.025f});
            // Makes sure that the point is lit at all, and that the division below has a sound
            // divisor.
            ASSERT_GT(withoutShadow[pixel][1], 1);
            ASSERT_NEAR(picture[pixel][1] / withoutShadow[pixel][1], 1, 0.02f) << x << ' ' << y;
        }
}

/// Across a stadium, say.
TEST_F(GxLampsOnStage, LookTheSameFromFarAway) {
    AddWall(1).affectsLight.Set(true, false);
    const auto countWrong = [this] {
        // The field of view shrinks as the distance grows, about 3.4 degrees at 100 and 0.5 at
        // 700, so that either picture shows a height of about 6 and the same pixel shows nearly
        // the same place.
        const auto drawFrom = [this](float distance) {
            camera = {.eye = {0.1f * distance, 0.06f * distance, distance},
                      .target = {},
                      .fieldOfView = 360 / Pi * std::atan(3 / distance),
                      .fillStrength = 0,
                      .bloom = 0};
            return Draw();
        };
        const std::vector<Texel> near = drawFrom(100);
        const std::vector<Texel> far = drawFrom(700);
        int wrong = 0;
        // Counts pixels that are off by more than 30 percent. Dark ones are skipped first, which
        // also keeps the division from a zero.
        for (size_t pixel = 0; pixel < far.size(); ++pixel)
            wrong += near[pixel][1] > 10 && std::abs(far[pixel][1] / near[pixel][1] - 1) > 0.3f;
        return wrong;
    };
    AddLamp(Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2) * Matrix4f::CreateTranslation(0, 0, 12), 60);
    // Fewer wrong pixels than a single row has; edges may differ a little between the two views.
    EXPECT_LT(countWrong(), Width) << "surfaces lie in their own shadow";
    // Goes by index, so it depends on the order in which objects were added above.
    builder.project->objects.RemoveAt(1);
    AddLamp(Matrix4f::CreateTranslation(0, 3, 0), 5);
    builder.AddObject<Model::Base::Smoke>().variation.Set(0, false);
    EXPECT_LT(countWrong(), Width) << "beams have gaps, or stand beside their place";
}

/// A clear one changes nothing.
TEST_F(GxLampsOnStage, ShineAndGlowInTheColorOfTheirGel) {
    using Slot = Parameters::Slot;
    const auto makeGel = [](uint32_t color) {
        Model::Base::FrameList::Frame frame(nullptr);
        frame.filter.Store(std::make_unique<Model::Base::Filter>(nullptr));
        frame.filter->color.Store(Model::Base::FilterColor::FromSrgb(color));
        return Slot(&frame);
    };
    LightBeam& beam = AddLamp(Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2), 25);
    // Draws with whatever camera is set at the time; the calls below rely on that.
    const auto draw = [&](const Slot& gel, float iris) {
        beam.UpdateState([&](LightBeam::RealTimeState& state) {
            state.parameters.slotFrames[0] = gel;
            state.parameters.iris = iris;
        });
        manager.Run(1);
        return Draw();
    };

    AddWall(8);
    // Called for the camera that it leaves before the wall, with automatic exposure off; its
    // result is not needed.
    MeasureLux(8, 1);
    const Texel open = draw({}, 0)[FindPixel({0, 0, -8})];
    const Texel clear = draw(makeGel(0xFFFFFFFF), 0)[FindPixel({0, 0, -8})];
    // The ratios below would mean nothing if the wall were dark.
    ASSERT_GT(open[1], 10);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(clear[i] / open[i], 1, 0.01) << i;

    // The lens itself, from beside the beam
    camera = {
        .eye = {2, 0, -2}, .target = {}, .fieldOfView = 20, .fillStrength = 0, .automaticExposure = false};
    // Finds the brightest texel, which is on the lens. Red and blue are added up, so the choice
    // works for white light and for red.
    const auto getGlow = [&](const Slot& gel, float iris) {
        return std::ranges::max(draw(gel, iris), {}, [](const Texel& texel) { return texel[0] + texel[2]; });
    };
    const Texel white = getGlow({}, 0);
    EXPECT_GT(white[0], 100);
    const Texel red = getGlow(makeGel(0xFFFF0000), 0);
    EXPECT_LT(red[0], white[0]);
    // The red gel must take nearly all the blue, but as the line before shows, it may cost some
    // red, too.
    EXPECT_GT(red[0], 10 * red[2]);
    LightBeam::RealTimeState state;
    beam.CopyRealTimeState(state);
    // The width of the opening that an iris of 0.5 leaves, relative to the whole. The glow goes
    // with its area, hence the square: a width of 0.5 would leave 0.25.
    const float opening = 0.5f * state.parameters.GetFieldAngleRatio(true);
    EXPECT_NEAR(getGlow({}, 0.5f)[0] / white[0], opening * opening, 0.02f);
    // An iris of 1 is fully closed, and then not even a trace may be left.
    EXPECT_EQ(getGlow({}, 1)[0], 0);
}

/// Its light lies on its body, and is nowhere behind it.
TEST_F(GxLampsOnStage, LargeBallsGlowEvenly) {
    const auto models = Model::Base::ModelResources::Create();
    Model::Base::GetServices().modelResources = models.get();
    auto& ball = builder.AddObject<Model::Base::LightingShape>();
    ball.diameter.Set(3, false);
    // The radius is half the diameter set above, so that the light lies just on the surface of the
    // body.
    ball.GetLightSphere()->UpdateState([](Model::Base::LightSphere::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.color = {1, 1, 1};
        state.parameters.flux = 3000;
        state.parameters.radius = 1.5f;
    });
    camera = {.eye = {0, 0, 10}, .target = {}, .fillStrength = 0, .bloom = 0};
    const std::vector<Texel> picture = Draw();
    // The point of the ball that is nearest to the eye.
    const float middle = picture[FindPixel({0, 0, 1.5f})][1];
    EXPECT_GT(middle, 1);
    // A ball that shines evenly looks like a flat disc, as bright near its rim as in the middle.
    // The points lie inside the ball, up to 1.41 from its centre, and stand for the surface seen
    // before them.
    for (float x = -1.4f; x < 1.4f; x += 0.02f)
        ASSERT_NEAR(picture[FindPixel({x, 0.2f, 0})][1], middle, 0.02f * middle) << x;
    Model::Base::GetServices().modelResources = nullptr;
}

/// A wide one with the test card, of which it then shows the lower right quarter.
TEST_F(GxLampsOnStage, LedPanelsShowTheirPartOfThePicture) {
    using Model::Base::Fixture;
    using LightSource = Model::Base::LightingFixtureLightSource;
    constexpr float PanelWidth = 1.6f;
    constexpr float PanelHeight = 0.9f;
    const auto cards = Model::Base::ModelResources::Create();
    // A plain pointer to a local object, which is why it is reset at the end of the test.
    Model::Base::GetServices().modelResources = cards.get();
    auto made = SampleFixtures::CreateWashLight(builder);
    LightSource& source = *made->lightSources.At(0);
    source.kind = LightSource::Kind::Panel;
    source.location = LightSource::Location::Custom;
    source.customCentre = {0, -0.5f, 0}; // Before its housing.
    source.customNormal = {0, 0, -1};
    source.apertureType = Model::Base::ApertureType::EvenRectangle;
    source.apertures.Clear();
    source.apertures.Add({.cell = 1, .dimensionA = PanelWidth, .dimensionB = PanelHeight});
    // The smallest and the largest field are the same, so zoom can't change the light.
    source.optics.At(0)->minimumField = source.optics.At(0)->maximumField = {120, 120, 10'000};
    made->CompleteParts();
    made->SetTransformation(Matrix4f::CreateRotation({1, 0, 0}, -Pi / 2), false);
    SampleFixtures::Patch(*made, 1);
    // The fixture is moved into the project here, so everything that needs the old pointer comes
    // before.
    Model::Base::Object& panel = *builder.project->objects.Append(std::move(made));
    builder.SetLevels(1, {255, 255, 255, 255});
    camera = {.eye = {1, 0, -4},
              .target = {},
              .fieldOfView = 20,
              .fillStrength = 0,
              .automaticExposure = false,
              .bloom = 0};
    /// Places on the card, of which so much is shown from this corner on.
    const auto expectCard = [&](float corner, float part) {
        manager.Run(1000);
        const std::vector<Texel> picture = Draw();
        // Turns a place on the card, from 0 to 1 and counted from the upper left, into a point on
        // the panel. The signs are flipped because the eye looks along +z, where right is -x. With
        // the whole card, (0.671, 0.64) is at x = -0.27 and y = -0.13.
        const auto getLight = [&](float x, float y) {
            return picture[FindPixel({(0.5f - (x - corner) / part) * PanelWidth,
                                      (0.5f - (y - corner) / part) * PanelHeight, -0.5f})];
        };
        // This and the other two places lie in the lower right quarter, so they can be found both
        // on the whole card and on its part. The brightness must be the same as well: enlarging
        // spreads the picture, not the light.
        const Texel white = getLight(0.671f, 0.64f);
        EXPECT_NEAR(white[0], 1852, 20);
        EXPECT_NEAR(white[2] / white[0], 1.1f, 0.02f);
        const Texel blueRing = getLight(0.875f, 0.723f);
        EXPECT_GT(blueRing[2], 3 * blueRing[0]);
        EXPECT_GT(blueRing[2], white[2] / 2);
        EXPECT_LT(getLight(0.64f, 0.97f)[0], white[0] / 10);
    };
    expectCard(0, 1);
    // Twice the size, moved by -1 each way, leaves the quarter that begins at (0.5, 0.5), as the
    // next call of expectCard assumes.
    const std::pair<uint32_t, float> quarter[] = {{Fixture::MediaOffsetXFeature, -1},
                                                  {Fixture::MediaOffsetYFeature, -1},
                                                  {Fixture::MediaScaleXFeature, 2},
                                                  {Fixture::MediaScaleYFeature, 2}};
    for (const auto& [feature, value] : quarter)
        static_cast<Fixture&>(panel).RequestFeature(feature, 0, value, false, nullptr);
    expectCard(0.5f, 0.5f);
    // With its level at 0, the panel must be black, whatever picture it has.
    builder.SetLevels(1, {0});
    manager.Run(1000);
    EXPECT_EQ(std::ranges::max(Draw())[0], 0);
    Model::Base::GetServices().modelResources = nullptr;
}
