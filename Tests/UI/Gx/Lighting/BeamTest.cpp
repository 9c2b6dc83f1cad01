/*
 * Measures the light that the beam shader throws on a wall and compares it with what the lamp
 * should give. A wall is drawn as a full-screen picture of 256 by 256 points, each holding the lux
 * that arrives there, and is read back. Summed over the area of the wall this gives lumen; a
 * single point times its squared distance gives candela. The tests vary distance, aperture, frost,
 * prism and aspect, and expect the total to stay the same.
 */
#include "CompileFragment.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "UI/Gx/LightFixture.h"

#include <cmath>
#include <numeric>

using namespace UI::Gx;

namespace {

using Lux = std::array<float, 4>;

/// Walls before a lamp that hangs at the origin and shines down.
class GxBeams : public LightFixture {
protected:
    // The shader in Measure divides by a literal 256, so both numbers have to change together.
    static constexpr uint32_t Points = 256; ///< along each edge

    /// On a square wall below the lamp.
    std::vector<Lux> Measure(const Lamp& lamp, float distance, float size, const char* define) {
        // Comes before the group is read, so that the light list belongs to the lamp's latest
        // parameters.
        Update();
        const LightSourceGroup& group = *GetBeam(lamp).group;
        group.lightList->CullLights({}, {});
        const auto target = MakeTarget(TextureFormat::Rgba32F, Points, Points);
        // Four floats fill one 16-byte block; the shader reads the first two, and the others are
        // zero.
        const float wall[4] = {distance, size};
        // The define gets " 1" and a line break behind it, so a caller can pass two at once:
        // "USE_MULTI_APERTURE 1\n#define USE_VORTEX" becomes two complete lines. The shader
        // evaluates the first light of the group alone. Its intensity becomes lux by the cosine on
        // the wall over the squared distance, which is -way.y / |way|³: straight below an apex 2 m
        // away, 2 / 8 = 1/4.
        const Ref<ProgramHandle> program =
            CompileFragment(*renderer, std::string("#define ") + define + " 1\n" + R"(
            #include "Gx/Source/Lighting/Beam.glsl"
            uniform fcb3 { float distance; float size; } wall;
            layout(location = 0) out vec4 color;
            void main() {
                vec2 place = (gl_FragCoord.xy / 256 - 0.5) * wall.size;
                vec3 point = vec3(place.x, -wall.distance, place.y);
                vec3 way = point - beams.lights[0].apex;
                vec3 light = GetBeamIntensity(beams.lights[0], point, Footprint(vec2(0), 0.001), 1);
                color = vec4(light * -way.y / pow(dot(way, way), 1.5), 1);
            })");
        Run(target, [&](RenderCommandEncoder& encoder) {
            encoder.SetLights(group.lightList);
            encoder.state.vertexProgram = resources->programs.screenspaceVS;
            encoder.state.fragmentProgram = program;
            encoder.state.fragmentParametersA = encoder.AddParameters(wall, sizeof(wall));
            encoder.Draw(Primitive::TriangleList, 3, 0);
        });
        return Read<Lux>(target);
    }

    /// On a wall that is large enough for all of the light.
    std::array<float, 3> MeasureLumen(const Lamp& lamp, float distance, const char* define) {
        // The angle and extent below are those of the updated beam, so this can't be left to the
        // update in Measure.
        Update();
        // The factor is pi / 360, which halves the angle and turns it into radians: 30 degrees
        // give tan(15°) = 0.268.
        const float slope = std::tan(GetBeam(lamp).GetCurrentAngle() * 0.00872665f);
        // Twice the radius of the beam on the wall, and one percent more. At 20 m and 30 degrees
        // that is 2.02 * 5.36 = 10.8 m, plus the share of the extent.
        const float size = 2.02f * (distance * slope + GetBeam(lamp).beam.GetExtent());
        std::array<float, 3> lumen{};
        // Lux times the area of one point, which is (size / 256)² square metres, summed for each
        // colour.
        for (const Lux& lux : Measure(lamp, distance, size, define))
            for (size_t i = 0; i < 3; ++i)
                lumen[i] += lux[i] * size * size / (Points * Points);
        return lumen;
    }
};

} // namespace

/// Whatever a lamp shines from, all its light arrives.
TEST_F(GxBeams, KeepTheirLumenAtEachDistance) {
    LightBeam::Definition bar{.kind = LightBeam::Kind::Light, .apertureType = 5, .lampTechnology = 1};
    LightBeam::Definition ring{.kind = LightBeam::Kind::Light, .apertureType = 9};
    // Twelve cells in a row, with centres from -0.44 to 0.44.
    for (uint32_t i = 0; i < 12; ++i)
        bar.apertures.Add({.cell = i + 1,
                           .centre = {(static_cast<float>(i) - 5.5f) * 0.08f, 0},
                           .dimensionA = 0.06f,
                           .dimensionB = 0.06f});
    ring.apertures.Add({.cell = 1, .dimensionA = 0.3f, .dimensionB = 0.4f, .dimensionD = 360});
    // The lens is a temporary, but it lives as long as the array, because a reference member bound
    // within braces extends its life.
    const struct {
        const char* name;
        const LightBeam::Definition& definition;
        const char* define;
    } cases[] = {{"lens", MakeLens(0.15f), "USE_SINGLE_MASKED_APERTURE"},
                 {"bar", bar, "USE_MULTI_APERTURE"},
                 {"bar that spins", bar, "USE_MULTI_APERTURE 1\n#define USE_VORTEX"},
                 {"ring", ring, "USE_MULTI_APERTURE"}};
    for (const auto& [name, definition, define] : cases) {
        Lamp& lamp = AddLamp(definition, Matrix4f(), 30);
        Set(lamp, [&](Parameters& parameters) {
            // One colour per aperture. The ring has a single one and gets {1, 0.5, 0}, so its blue
            // is expected to be 0 at each distance, with a tolerance of 0 as well.
            parameters.cellColors.count = definition.apertures.GetCount();
            for (uint32_t i = 0; i < parameters.cellColors.count && i < 12; ++i) // from red to blue
                parameters.cellColors[i] = {1 - static_cast<float>(i) / 11, 0.5f, static_cast<float>(i) / 11};
        });
        // The reference is taken from far away, and before the spinning bar is given its rotation.
        // So that bar is compared with itself at rest.
        const std::array<float, 3> all = MeasureLumen(lamp, 20, define);
        // Without this, a lamp that stays dark would pass, as 0 equals 0.
        EXPECT_GT(all[1], 1000);
        if (std::string(define).ends_with("VORTEX"))
            Set(lamp, [](Parameters& parameters) {
                parameters.rotationFactor = 1.5f;
                parameters.phases.count = 12;
                // The phases run from -1 to 5/6 in steps of a sixth.
                for (uint32_t i = 0; i < 12; ++i)
                    parameters.phases[i] = static_cast<float>(i) / 6 - 1;
            });
        for (const float distance : {0.5f, 1.0f, 2.0f, 4.0f, 8.0f}) {
            const std::array<float, 3> lumen = MeasureLumen(lamp, distance, define);
            for (size_t i = 0; i < 3; ++i)
                EXPECT_NEAR(lumen[i], all[i], all[i] * 0.04f)
                    << name << " at " << distance << " m, colour " << i;
        }
    }
}

/// As their leaves do: of the two closed ones, the left one comes to the top.
TEST_F(GxBeams, TurnWithTheirBarnDoors) {
    Lamp& lamp = AddLamp(MakeLens(0.15f, 2), Matrix4f(), 60);
    const auto measure = [&](float turn) {
        lamp.Set([turn](Parameters& beam, LightBeam::RealTimeState& state) {
            state.clipsAtBarnDoors = true;
            beam.bladeInsertions[1] = 1;
            beam.framingRotation = turn;
        });
        // The wall is 8 m wide, so column or row 64 lies about 2 m from the middle. The beam has a
        // radius of 10 * tan(30°) = 5.8 m there, so all four points are lit unless a door covers
        // them.
        const auto wall = Measure(lamp, 10, 8, "USE_SINGLE_MASKED_APERTURE 1\n#define USE_FRAMING");
        const auto getLux = [&wall](uint32_t column, uint32_t row) { return wall[row * Points + column][1]; };
        // At the left, at the top, at the right, at the bottom
        return std::array{getLux(64, 128) > 1, getLux(128, 64) > 1, getLux(192, 128) > 1,
                          getLux(128, 192) > 1};
    };
    EXPECT_EQ(measure(0), (std::array{false, true, true, true}));
    EXPECT_EQ(measure(90), (std::array{true, false, true, true}));
}

/// Not only where the beam is narrow, and a wall nearly as far away everywhere.
TEST_F(GxBeams, GiveTheLumenAndCandelaOfTheirData) {
    constexpr const char* Picture = "USE_SINGLE_MASKED_APERTURE";
    for (const float angle : {10.0f, 40.0f, 100.0f}) {
        for (const uint32_t type : {0, 2, 3, 7, 11}) {
            Lamp& lamp = AddLamp(MakeLens(0.15f, type), Matrix4f(), angle);
            // Without measured data, each angle and aperture type is expected to give 10,000
            // lumen, to one percent.
            EXPECT_NEAR(MeasureLumen(lamp, 20, Picture)[1], 10'000, 100) << type << " at " << angle;

            // A tenth of the light at the edge of the field
            constexpr float Candela = 5000;
            Model::Base::IesData::Values angles;
            Model::Base::IesData::Values samples;
            double lumen = 0;
            // Samples a bell curve from the axis to 90 degrees in steps of 0.1. At 40 degrees, the
            // level 20 degrees off the axis is 10^-1, or 500 of 5000 candela. The lumen are the
            // integral over rings of the sphere, 2 * pi * sin; the last factor is 2 * pi times pi
            // / 180, since the step is in degrees.
            for (int i = 0; i <= 900; ++i) {
                const double fromAxis = i * 0.1;
                const double level = std::pow(10, -std::pow(2 * fromAxis / double{angle}, 2));
                angles.Add(static_cast<float>(fromAxis));
                samples.Add(static_cast<float>(level) * Candela);
                lumen += 0.1 * level * double{Candela} * std::sin(fromAxis * 0.0174533) * 0.1096623;
            }
            Model::Base::LightingFixtureOptics optics(project.get());
            // Both ends of the field range get the same data, so there is nothing to blend between
            // them.
            optics.minimumField =
                optics.maximumField = {angle, angle, static_cast<float>(lumen),
                                       Model::Base::IesData::Create(1, angles, {0}, samples)};
            Set(lamp, [&](Parameters& beam) { beam.profiles = optics.ComputeBeamProfiles(type); });
            // The wall is just 1 m wide here, which puts the middle point about 2 mm from the
            // axis.
            const float lux = Measure(lamp, 20, 1, Picture)[Points * Points / 2 + Points / 2][1];
            // Candela are lux times the squared distance, counted from the apex where the rays
            // meet, not from the lens. With an offset of 0, 5000 candela would give 12.5 lux.
            const float toApex = 20 + GetBeam(lamp).optics.apexOffset;
            EXPECT_NEAR(lux * toApex * toApex, Candela, Candela * 0.015f) << type << " at " << angle;
            // The lamps stay in the fixture, so each one goes dark before the next is added.
            Set(lamp, [](Parameters& beam) { beam.cellColors[0] = {}; });
        }
    }
}

/// What widens the beam of several lenses spreads the same light.
TEST_F(GxBeams, KeepTheirLumenInFrostAndPrisms) {
    LightBeam::Definition bar{.kind = LightBeam::Kind::Light, .apertureType = 2, .lampTechnology = 1};
    // All four lenses belong to cell 1 and so share one colour.
    for (const float x : {-0.3f, -0.1f, 0.1f, 0.3f})
        bar.apertures.Add({.cell = 1, .centre = {x, 0}, .dimensionA = 0.1f});
    Lamp& lamp = AddLamp(bar, Matrix4f(), 20);
    // The one lamp serves all nine combinations, so each call sets both the frost and the slot;
    // prism 0 empties the slot again.
    const auto measure = [&](float frost, uint32_t prism) {
        Set(lamp, [&](Parameters& parameters) {
            parameters.frost = frost;
            Parameters::Slot& slot = parameters.slotFrames[0];
            slot.kind = prism == 0 ? Parameters::Slot::Kind::Empty : Parameters::Slot::Kind::Gobo;
            slot.goboType = prism;
            slot.facets = Core::Types::MakeRef<Parameters::Facets>(Model::Base::Gobo::CreateProfile(prism));
        });
        return MeasureLumen(lamp, 20, "USE_MULTI_APERTURE")[1];
    };
    for (const float frost : {0.0f, 0.5f, 1.0f})
        for (const uint32_t prism : {0u, 13u, 19u})
            EXPECT_NEAR(measure(frost, prism), 10'000, 500) << "frost " << frost << ", prism " << prism;
}

/// All light of a projector goes into its picture, and that of a lamp with an oblong gate through it.
TEST_F(GxBeams, KeepTheirLumenInOblongPictures) {
    Model::Base::MediaStreamBroker broker;
    const auto white =
        Core::Imaging::Image::Create(Core::Types::Uuid::Create(), 100, 100, Core::Imaging::Alpha::Opaque,
                                     Core::Imaging::PixelFormat::Bgra8);
    // All bits are set, so each pixel is opaque white in whatever order its channels lie.
    std::ranges::fill(white->GetPixels(), 0xFFFFFFFF);
    broker.SetPlayback(white, nullptr);
    for (const auto kind : {LightBeam::Kind::Video, LightBeam::Kind::Light}) {
        for (const float aspect : {4.0f / 3, 16.0f / 9, 9.0f / 16}) {
            LightBeam::Definition definition{.kind = kind, .apertureType = 1, .aspect = aspect};
            definition.apertures.Add({.cell = 1, .dimensionA = 0.1f * aspect, .dimensionB = 0.1f});
            Lamp lamp(*project, *lights, definition, {}, 30, &broker, true);
            EXPECT_NEAR(MeasureLumen(lamp, 20, "USE_SINGLE_MASKED_APERTURE")[1], 10'000, 400) << aspect;
            // The open part is the shorter side over the longer one: 16:9 and 9:16 both give
            // 0.5625, and 4:3 gives 0.75.
            EXPECT_NEAR(GetBeam(lamp).GetOpenLevel(), std::min(aspect, 1 / aspect), 0.01f);
            // The project outlives this round's lamp, so it is emptied before the next one is
            // added.
            project->objects.Clear();
        }
    }
}
