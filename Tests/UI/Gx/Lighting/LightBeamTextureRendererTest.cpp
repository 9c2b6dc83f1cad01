/*
 * Draws the pictures that lamps throw and reads their texels back. A test changes a lamp through
 * Draw, which resets it, updates the lights and reads the picture, and then looks at single places
 * or sums up the light with Measure. Places run from -1 to 1 with y up, whatever size a picture
 * has. Frost, prisms and laser figures are held against a reference measurement, as they may
 * spread light but not gain or lose much of it. Lamps that show video or a laser get a broker,
 * which the test feeds.
 */
#include "UI/Gx/Lighting/LightBeamTextureRenderer.h"

#include "Communication/Base/LaserImage.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "ReadTexels.h"
#include "UI/Gx/LightFixture.h"
#include "UI/Gx/Lighting/ApertureLaser.h"

#include <cmath>
#include <numbers>

using namespace UI::Gx;
using Core::Imaging::Image;
using Core::Types::Composite::Vector3f;
using Model::Base::LightBeam;

namespace {

using Kind = LightBeam::Kind;
using Parameters = HandLamp::Parameters;
using Slot = Parameters::Slot;

class GxApertures : public LightFixture {
protected:
    /// Green of a picture, by its place from -1 to 1 with y up.
    struct Picture {
        std::vector<std::array<float, 4>> texels;
        size_t size = 0;

        // Rows begin at the top, hence the -y. With 512 texels, 0 gives index 256. A place of 1 is
        // held at 0.999 and gives 511, as 512 would lie past the end.
        const std::array<float, 4>& At(float x, float y) const {
            const auto toIndex = [this](float place) {
                return static_cast<size_t>(std::clamp((place + 1) / 2, 0.0f, 0.999f) *
                                           static_cast<float>(size));
            };
            return texels[toIndex(-y) * size + toIndex(x)];
        }
        bool IsLit(float x, float y) const { return At(x, y)[1] > 0.5f; }
    };

    // The width stands for both sides, so the textures have to be square.
    Picture Read(const Ref<TextureHandle>& textures, uint32_t slot) {
        return {ReadTexels(*renderer, textures, slot), textures->GetDescriptor().width};
    }
    Picture ReadPicture(const HandLamp& lamp) {
        return Read(lamp.GetBeam().group->pictures.GetTexture(), lamp.GetBeam().picture);
    }
    template <typename Function>
    Picture Draw(HandLamp& lamp, Function set) {
        // Everything but the place and the profiles returns to its default before the caller's
        // changes, so the iris or blades of one call don't linger in the next.
        lamp.Set([&](Parameters& parameters, LightBeam::RealTimeState& state) {
            const Parameters::Matrix4f place = parameters.matrix;
            const auto profiles = parameters.profiles;
            parameters = {};
            parameters.matrix = place;
            parameters.profiles = profiles;
            parameters.cellColors.count = 1;
            state.throwsLight = true;
            set(parameters);
        });
        // The picture is drawn in here, so it can be read only afterwards.
        Update();
        return ReadPicture(lamp);
    }

    /// What falls on a wall, in lumen of red, green and blue.
    std::array<double, 3> Measure(const HandLamp& lamp) {
        const LightBeamInstance& beam = lamp.GetBeam();
        const BeamRecord record = beam.GetLight().record;
        const Picture picture = ReadPicture(lamp);
        // For an uneven beam this stays empty, and At must not be called on it. The same condition
        // guards the use below.
        const Picture profile = record.isUneven ? Picture() : Read(beam.group->profiles, beam.slot);
        const double slope = std::tan(record.halfAngle);
        const auto size = static_cast<double>(picture.size);
        std::array<double, 3> lumen{};
        for (size_t i = 0; i < picture.texels.size(); ++i) {
            const double x = (static_cast<double>(i % picture.size) + 0.5) / size * 2 - 1;
            // Taken at the middle of a texel. Rows run downward, so y falls from nearly 1 to
            // nearly -1.
            const double y = (static_cast<double>(i / picture.size) + 0.5) / size * -2 + 1;
            // Looked up by place, as the profile may have another size than the picture. It is
            // multiplied in twice, since it holds the root of the intensity.
            const float root =
                record.isUneven ? 1 : profile.At(static_cast<float>(x), static_cast<float>(y))[0];
            // The texel's area on a wall at distance 1, divided by the cube of its distance from
            // the lamp. With a slope of 0.5 a corner has 1 + 0.25 * 2 = 1.5, and 1.5 to the power
            // of 1.5 is about 1.84, so a texel there counts about 0.54 times as much as one in the
            // middle.
            const double solidAngle =
                std::pow(2 * slope / size, 2) / std::pow(1 + slope * slope * (x * x + y * y), 1.5);
            for (size_t color = 0; color < 3; ++color)
                lumen[color] += static_cast<double>(picture.texels[i][color] * root * root) * solidAngle;
        }
        // Up to here the sums are only shares of the beam's light, which may differ by color.
        lumen[0] *= static_cast<double>(record.light.x);
        lumen[1] *= static_cast<double>(record.light.y);
        lumen[2] *= static_cast<double>(record.light.z);
        return lumen;
    }
};

Slot MakeFilter(const Vector3f& color) {
    Slot slot;
    slot.kind = Slot::Kind::Filter;
    slot.color = color;
    return slot;
}

// A prism goes through the slot as a gobo that has facets in place of an image.
Slot MakePrism(uint32_t type) {
    Slot slot;
    slot.kind = Slot::Kind::Gobo;
    slot.goboType = type;
    slot.facets = Core::Types::MakeRef<Parameters::Facets>(Model::Base::Gobo::CreateProfile(type));
    return slot;
}

} // namespace

TEST_F(GxApertures, CloseTheirIrisAndBlades) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    // Half closed leaves half the radius. All three places lie on that circle, as 0.354 * 1.414 is
    // 0.5, and 2 percent further in or out decides between lit and dark.
    const Picture half = Draw(lamp, [](Parameters& beam) { beam.iris = 0.5f; });
    for (const auto& [x, y] : {std::pair(0.5f, 0.0f), {0.0f, 0.5f}, {-0.354f, -0.354f}}) {
        EXPECT_TRUE(half.IsLit(x * 0.98f, y * 0.98f));
        EXPECT_FALSE(half.IsLit(x * 1.02f, y * 1.02f));
    }
    // The loop refers to a member of the picture that Draw returns, which keeps the whole picture
    // alive until the loop ends. The assertion stops at the first wrong texel instead of reporting
    // thousands.
    for (const auto& texel : Draw(lamp, [](Parameters& beam) { beam.iris = 1; }).texels)
        ASSERT_EQ(texel[1], 0);

    // This blade comes from above. An insertion of 1 brings its edge to the middle, and 2 to the
    // lower end.
    const Picture lower = Draw(lamp, [](Parameters& beam) { beam.bladeInsertions[0] = 1; });
    EXPECT_FALSE(lower.IsLit(0.3f, 0.004f));
    EXPECT_TRUE(lower.IsLit(0.3f, -0.004f));
    for (const auto& texel : Draw(lamp, [](Parameters& beam) { beam.bladeInsertions[0] = 2; }).texels)
        ASSERT_LT(texel[1], 0.51f);
    // This one comes from the left, so its edge lies at -1 + 1.2 = 0.2.
    const Picture right = Draw(lamp, [](Parameters& beam) { beam.bladeInsertions[1] = 1.2f; });
    EXPECT_TRUE(right.IsLit(0.21f, 0.5f));
    EXPECT_FALSE(right.IsLit(0.19f, 0.5f));
}

TEST_F(GxApertures, TurnTheirBlades) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    const auto draw = [&](float insertion) {
        return Draw(lamp, [insertion](Parameters& beam) {
            beam.bladeInsertions[0] = insertion;
            beam.bladeAngles[0] = 45;
        });
    };
    const auto countLit = [](const Picture& picture) {
        return std::ranges::count_if(picture.texels, [](const auto& texel) { return texel[1] > 0.5f; });
    };
    // The edge runs through the middle from the upper left to the lower right, where x + y is 0.
    // Places with a sum of -0.02 are lit, those with 0.02 are dark.
    const Picture half = draw(1);
    EXPECT_TRUE(half.IsLit(-0.5f, 0.48f) && half.IsLit(0.5f, -0.52f));
    EXPECT_FALSE(half.IsLit(-0.5f, 0.52f) || half.IsLit(0.5f, -0.48f));
    // A turned blade has a longer way: the first 0.05 takes no lit texel, and at 1.95 none is
    // left.
    EXPECT_EQ(countLit(draw(0.05f)), countLit(draw(0))) << "it comes from outside";
    EXPECT_EQ(countLit(draw(1.95f)), 0) << "and covers everything";
}

/// Much of its light lies outside, and doesn't go out at one click.
TEST_F(GxApertures, CloseTheirIrisAndBladesOverTheField) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    // Draw keeps the profiles, so this holds for the whole test. The tangent of 45 degrees is 1
    // and that of 26.565 is 0.5, which puts the edge of the field at 0.5 in the picture.
    lamp.Set([](Parameters& beam) {
        beam.profiles.wide.cutOffAngle = 90;
        beam.profiles.wide.fieldAngle = 53.13f; // half as wide
    });
    const auto expectEdge = [](const Picture& picture, float edge) {
        EXPECT_TRUE(picture.IsLit(0, edge - 0.02f)) << edge;
        EXPECT_FALSE(picture.IsLit(0, edge + 0.02f)) << edge;
    };
    // The last two edges are the open share of the field: 0.8 * 0.5 = 0.4 and 0.5 * 0.5 = 0.25. By
    // that rule 0.01 would jump to 0.495 at once, but the edge is still on its way in from the
    // outside.
    for (const auto& [closed, edge] : {std::pair(0.01f, 0.965f), {0.2f, 0.4f}, {0.5f, 0.25f}}) {
        expectEdge(Draw(lamp, [closed](Parameters& beam) { beam.iris = closed; }), edge);
        expectEdge(Draw(lamp, [closed](Parameters& beam) { beam.bladeInsertions[0] = closed; }), edge);
    }
    for (const auto& texel : Draw(lamp, [](Parameters& beam) { beam.bladeInsertions[0] = 2; }).texels)
        ASSERT_LT(texel[1], 0.51f);
}

TEST_F(GxApertures, ShowBothFramesOfAWheelThatTurns) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    const Picture picture = Draw(lamp, [](Parameters& beam) {
        beam.wheels.resize(4);
        // The next frame enters from the right. A blend of 0.25 covers a quarter of the width of
        // 2, so the border lies at 1 - 0.5 = 0.5.
        beam.wheels[3] = {.current = MakeFilter({1, 0, 0}), .next = MakeFilter({0, 0, 1}), .blend = 0.25f};
    });
    for (const float y : {-0.8f, 0.0f, 0.8f}) {
        EXPECT_EQ(picture.At(0.49f, y), (std::array<float, 4>{1, 0, 0, 1}));
        EXPECT_EQ(picture.At(0.51f, y), (std::array<float, 4>{0, 0, 1, 1}));
    }
}

TEST_F(GxApertures, TurnPrismsAsGobos) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    const Picture picture = Draw(lamp, [](Parameters& beam) {
        // The turn takes the left picture to the upper left and the right one to the lower right,
        // which leaves the upper right dark.
        beam.wheels = {{.current = MakePrism(12), .next = {}, .blend = 0, .rotation = 45}};
    });
    EXPECT_GT(picture.At(-0.5f, 0.5f)[1], 0.1f); // Clockwise, two pictures side by side.
    EXPECT_EQ(picture.At(0.5f, 0.5f)[1], 0);
}

TEST_F(GxApertures, KeepTheirLumenInFrostAndPrisms) {
    HandLamp& lamp = AddLamp(MakeLens(0.15f));
    // The returned picture isn't needed, as Measure reads it again from the lamp.
    Draw(lamp, [](Parameters&) {});
    const std::array<double, 3> open = Measure(lamp);
    EXPECT_NEAR(open[1], 10000, 300);
    // Even a trace of frost must not change the sum. Red and blue are held closer to green than
    // green to the open lamp, so that no tint creeps in.
    for (const float frost : {0.01f, 0.5f, 1.0f}) {
        Draw(lamp, [frost](Parameters& beam) { beam.frost = frost; });
        const std::array<double, 3> lumen = Measure(lamp);
        EXPECT_NEAR(lumen[1] / open[1], 1, 0.05) << frost;
        EXPECT_NEAR(lumen[0] / lumen[1], 1, 0.01) << frost;
        EXPECT_NEAR(lumen[2] / lumen[1], 1, 0.01) << frost;
    }
    for (const uint32_t type : {5u, 13u, 19u}) {
        for (const float frost : {0.0f, 1.0f}) {
            Draw(lamp, [&](Parameters& beam) {
                beam.slotFrames[0] = MakePrism(type);
                beam.frost = frost;
            });
            EXPECT_NEAR(Measure(lamp)[1] / open[1], 1, 0.08) << type << " with frost " << frost;
        }
    }
}

TEST_F(GxApertures, ShowVideoInItsKeystone) {
    // A white card with a black cross in its middle, as wide as high
    const auto makeCard = [](uint32_t size) {
        const auto card = Image::Create(Core::Types::Uuid::Create(), size, size, Core::Imaging::Alpha::Opaque,
                                        Core::Imaging::PixelFormat::Bgra8);
        for (uint32_t i = 0; i < size * size; ++i) {
            // The sizes in use are odd, so that the cross has as many pixels on one side as on the
            // other: 50 of 101, or 15 of 31.
            const bool isCross = i % size == size / 2 || i / size == size / 2;
            card->GetPixels()[i] = isCross ? 0xFF000000 : 0xFFFFFFFF;
        }
        // The pixels were written directly, so the image has to be told.
        card->MarkChanged();
        return card;
    };
    LightBeam::Definition projector = MakeLens(0.1f, 1);
    projector.kind = Kind::Video;
    Model::Base::MediaStreamBroker broker;
    // The lamp is given the broker's address, so the broker is declared first and destroyed last.
    HandLamp lamp(*project, *lights, projector, {}, 25, &broker);
    for (const auto& texel : Draw(lamp, [](Parameters&) {}).texels)
        ASSERT_EQ(texel[1], 0) << "there is no picture";

    broker.SetPlayback(makeCard(101), nullptr);
    const Picture picture = Draw(lamp, [](Parameters& beam) { beam.keystone = {0.3f, 0}; });
    const auto isWhite = [&](float x, float y) { return picture.At(x, y)[1] > 0.9f; };
    // The lower edge is 0.7 times as long, and the sides are straight.
    for (const float y : {0.9f, 0.5f, -0.3f, -0.9f}) {
        // Half the width at a height: 1 at the top, 0.7 at the bottom, and 0.805 at -0.3.
        const float edge = 0.85f + 0.15f * y;
        EXPECT_TRUE(isWhite(edge - 0.015f, y) && isWhite(0.015f - edge, y)) << y;
        EXPECT_EQ(picture.At(edge + 0.01f, y)[1], 0) << y;
    }
    // The cross lies where the diagonals meet.
    EXPECT_LT(picture.At(0.5f, -0.176f)[1], 0.3f);
    // The diagonal from (-1, 1) to (0.7, -1) passes x = 0 after 1 / 1.7 of its way, at 1 - 2 / 1.7
    // = -0.176. The bar is only about 0.02 high, so it is white again 0.026 beside it.
    EXPECT_TRUE(isWhite(0.5f, -0.15f) && isWhite(0.5f, -0.2f));

    // A card of another size takes the place of the first, and the keystone is gone with Draw's
    // reset, so the corners are filled again.
    broker.SetPlayback(makeCard(31), nullptr);
    const Picture smaller = Draw(lamp, [](Parameters&) {});
    EXPECT_GT(smaller.At(0.95f, 0.95f)[1], 0.9f);
    EXPECT_GT(smaller.At(-0.95f, -0.95f)[1], 0.9f);
    EXPECT_LT(smaller.At(0, 0.5f)[1], 0.3f);
}

TEST_F(GxApertures, AreDrawnOnlyWhereSomethingMoves) {
    std::vector<HandLamp*> spots;
    for (int i = 0; i < 5; ++i)
        spots.push_back(&AddLamp(MakeLens(0.15f)));
    // Five lamps that are alike need one picture between them, which the third count shows.
    EXPECT_EQ(Update()[2], 1);
    const auto image = Image::Create(Core::Types::Uuid::Create(), 8, 8, Core::Imaging::Alpha::Present,
                                     Core::Imaging::PixelFormat::Bgra8);
    Slot gobo;
    gobo.kind = Slot::Kind::Gobo;
    gobo.image = Model::Base::ImageStoredImage::Create(image, nullptr);
    for (int frame = 0; frame < 3; ++frame) {
        // Set is used without Draw here, as its reset would keep the rotation from adding up to 5,
        // 10 and 15.
        spots[3]->Set([&](Parameters& beam) {
            beam.wheels.resize(1);
            beam.wheels[0].current = gobo;
            beam.wheels[0].rotation += 5;
        });
        EXPECT_EQ(Update(), (std::array<uint32_t, 3>{0, 0, 1}));
    }
    // Nothing was set since the last update, so no picture is drawn.
    EXPECT_EQ(Update()[2], 0);
}

TEST_F(GxApertures, DrawWhateverALaserSends) {
    using Point = Communication::Base::LaserImage::SourcePoint;
    const auto draw = [](const std::vector<Point>& points) {
        const auto frame = Communication::Base::LaserImage::Create(200000);
        frame->SetPoints(points);
        return DrawLaserFigure(*frame, {1, 1}, 0.01f, 1024);
    };
    EXPECT_FALSE(draw({}));
    EXPECT_FALSE(draw({{0, 0}, {1, 1}})) << "black";
    // Points on one spot make a single dot of four vertices.
    EXPECT_EQ(draw({{0.5f, 0.5f, 255}, {0.5f, 0.5f, 255}})->bytes.size(), 4 * sizeof(ApertureLaserVertex));
    std::vector<Point> many;
    for (int i = 0; i < 100000; ++i)
        many.push_back({static_cast<float>(i % 100) / 100, static_cast<float>(i % 77) / 77, 0, 255, 0});
    const size_t size = draw(many)->bytes.size();
    EXPECT_LE(size, VertexData::MaximumSize);
    // A figure that is too long fills the buffer almost to its end before the rest is dropped.
    EXPECT_GT(size, VertexData::MaximumSize - 500);
}

/// A circle and eight dots, drawn with few points and with many, and however large they are.
TEST_F(GxApertures, KeepTheLightOfALaser) {
    LightBeam::Definition laser = MakeLens(0.02f, 1);
    laser.kind = Kind::Laser;
    Model::Base::MediaStreamBroker broker;
    HandLamp lamp(*project, *lights, laser, {}, 20, &broker);
    double first = 0;
    for (const int count : {200, 9000}) {
        std::vector<Communication::Base::LaserImage::SourcePoint> circle;
        std::vector<Communication::Base::LaserImage::SourcePoint> dots;
        for (int i = 0; i < count; ++i) {
            const float angle = static_cast<float>(i) / static_cast<float>(count) * 6.283185f;
            circle.push_back({0.5f + 0.45f * std::cos(angle), 0.5f + 0.45f * std::sin(angle), 0, 255, 0});
            // Both counts divide by 8, into 25 or 1125 points for a dot, so the dot's number stays
            // below 8.
            const auto green = static_cast<uint8_t>(i % (count / 8) == 0 ? 0 : 255); // off between the dots
            dots.push_back({0.05f + static_cast<float>(i / (count / 8)) / 8, 0.5f, 0, green, 0});
        }
        for (const auto& points : {circle, dots}) {
            const auto frame = Communication::Base::LaserImage::Create(9000);
            frame->SetPoints(points);
            broker.SetPlayback(nullptr, frame);
            for (const float scale : {1.0f, 0.5f, 0.2f, 0.1f}) {
                Draw(lamp, [scale](Parameters& beam) { beam.pictureScale = {scale, scale}; });
                const double lumen = Measure(lamp)[1];
                // The circle of 200 points at full size sets the measure for the fifteen
                // measurements that follow.
                first = first > 0 ? first : lumen;
                EXPECT_NEAR(lumen / first, 1, 0.1) << count << " points at " << scale;
            }
        }
    }
}
