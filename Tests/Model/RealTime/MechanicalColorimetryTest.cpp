/*
 * Checks how emitter definitions and channel values become the colour of a light. A
 * MechanicalColorimetry is built from the definition, an EmitterGroupState holds the channel
 * values and the current colour mode, and ComputeColor brings both together. Most tests go through
 * Light, which writes channel values directly, so no time has to pass. Others ask the colorimetry
 * itself for luminances or emitter levels, and the last one covers the store that shares equal
 * table sets.
 */
#include "Model/RealTime/MechanicalColorimetry.h"

#include "Core/Types/Color.h"
#include "ExpectNear.h"
#include "Model/RealTime/EmitterGroupState.h"
#include "Model/RealTime/MechanicalColorimetries.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Model::RealTime {
namespace {

using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Emitters = MechanicalColorimetry::EmitterDefinition;
using Request = ControlRequest;

// Chromaticity of standard daylight, a white that needs all three primaries.
constexpr XyColor D65{0.3127159f, 0.3290015f};

// The flags choose which emitters take part; everything else keeps its default.
Emitters GetEmitters(uint16_t flags) {
    Emitters emitters;
    emitters.flags = flags;
    return emitters;
}

/// A group whose channels are set by the types of their requests.
struct Light {
    explicit Light(const Emitters& emitters) : emitters(emitters), colorimetry(emitters) {
        group.Reset(Request::EmitterLevels);
    }

    // Reset comes first so that values from an earlier call don't leak into this one. Find is
    // dereferenced unchecked, so it must give a channel even for a type that the mode doesn't use,
    // as with mode 99 below.
    Vector3f Get(uint32_t mode, std::initializer_list<std::pair<uint32_t, float>> values,
                 uint16_t invertedEmitters = 0) {
        group.Reset(mode);
        for (const auto& [type, value] : values)
            group.Find(type)->current = value;
        return group.ComputeColor(emitters, colorimetry, invertedEmitters);
    }

    Emitters emitters;
    MechanicalColorimetry colorimetry;
    EmitterGroupState group;
};

TEST(MechanicalColorimetry, MixesTheLightOfItsEmitters) {
    Light white(GetEmitters(Emitters::Base));
    ExpectNear(white.Get(Request::EmitterLevels, {{Request::Dimmer, 1}}), {0.906f, 0.929f, 1}, 1e-3f);
    // Dimmer and intensity multiply: 0.5 * 0.5 = 0.25, and 0.25 * 0.906 = 0.2265.
    ExpectNear(white.Get(Request::EmitterLevels, {{Request::Dimmer, 0.5f}, {Request::Intensity, 0.5f}}),
               {0.2265f, 0.23225f, 0.25f}, 1e-3f);

    Light wrgb(GetEmitters(Emitters::Wrgb));
    // All at full
    const Vector3f full = wrgb.Get(Request::EmitterLevels, {{1, 1}, {100, 1}, {101, 1}, {102, 1}});
    EXPECT_NEAR(std::max({full.x, full.y, full.z}), 1, 1e-5f);
    // Red takes the same part of the light, whichever way it is given.
    const Vector3f red = wrgb.Get(Request::EmitterLevels, {{100, 1}});
    // Inverted, the untouched red counts as full, while green and blue at 1 count as off. With all
    // three at 1 nothing is left, as the last check shows.
    ExpectNear(wrgb.Get(Request::EmitterLevels, {{101, 1}, {102, 1}}, Emitters::Rgb), red);
    EXPECT_GT(red.x, 5 * red.y);
    ExpectNear(wrgb.Get(Request::EmitterLevels, {{100, 1}, {101, 1}, {102, 1}}, Emitters::Rgb), {});
}

/// The reference's blue has next to no luminance.
TEST(MechanicalColorimetry, NoReferenceAsksForMoreThanTheEmittersGive) {
    Emitters emitters = GetEmitters(Emitters::Rgb);
    emitters.referenceTemperature = 3200;
    // For this blue, X is 0.0366 / 0.0001 = 366 times the luminance and Z is even more, so a match
    // by luminance alone would ask for far too much light. The upper bound below catches that.
    emitters.referencePrimaries = {{{0.7374f, 0.2653f}, {0.1596f, 0.8404f}, {0.0366f, 0.0001f}}};
    const Vector3f blue = Light(emitters).Get(Request::EmitterLevels, {{102, 1}});
    EXPECT_LT(blue.z, 1);
    EXPECT_GT(blue.z, 5 * blue.x);
}

TEST(MechanicalColorimetry, ALampGetsRedderAsItDims) {
    Emitters lamp = GetEmitters(Emitters::Base);
    lamp.isThermal = true;
    lamp.emitters[0] = XyColor::FromColorTemperature(3200);
    Light light(lamp);
    ExpectNear(light.Get(Request::EmitterLevels, {{Request::Dimmer, 1}}), {1, 0.702f, 0.339f}, 1e-3f);
    // Half the dimmer leaves less than half the light, and red to blue rises from 1 / 0.339 = 2.9
    // to 0.417 / 0.114 = 3.7.
    ExpectNear(light.Get(Request::EmitterLevels, {{Request::Dimmer, 0.5f}}), {0.417f, 0.260f, 0.114f}, 1e-3f);
    // This low the filament gives no visible light at all, so the result is exactly black.
    ExpectNear(light.Get(Request::EmitterLevels, {{Request::Dimmer, 0.124f}}), {});
}

TEST(MechanicalColorimetry, KnowsHowBrightEachColorGets) {
    const MechanicalColorimetry rgb(GetEmitters(Emitters::Rgb));
    // The reference points into the colorimetry, which has to outlive it. Entries 1 to 3 are red,
    // green and blue; entry 0 is the white one.
    const Emitters& emitters = rgb.GetDefinition();
    EXPECT_NEAR(rgb.GetLuminance(emitters.emitters[1]), 0.216f, 1e-3f);
    EXPECT_NEAR(rgb.GetLuminance(emitters.emitters[2]), 0.721f, 1e-3f);
    EXPECT_NEAR(rgb.GetLuminance(emitters.emitters[3]), 0.082f, 1e-3f);
    // The primaries at full add up to 0.216 + 0.721 + 0.082 = 1.019. D65 isn't quite their full
    // mix, so at least one of them is held back and less is reached.
    EXPECT_NEAR(rgb.GetLuminance(D65), 0.973f, 1e-3f);
}

/// Red, green and blue make a white of 6500 K, which may differ by 500 K from what controls mean.
TEST(MechanicalColorimetry, KeepsTheWhiteThatControlsMean) {
    // Measures the white that full red, green and blue give. A white point of 0 leaves the choice
    // to the reference temperature; another value overrules it, as the last check shows with 4000
    // against 6500.
    const auto getWhite = [](float reference, float whitePoint) {
        Emitters emitters = GetEmitters(Emitters::Rgb);
        emitters.referenceTemperature = reference;
        const Vector3f white = Light(emitters).Get(
            Request::EmitterLevels, {{100, 1}, {101, 1}, {102, 1}, {Request::WhitePoint, whitePoint}});
        float kelvin = 0;
        EXPECT_TRUE(
            Core::Types::ComputeCorrelatedColorTemperature(Core::Types::ConvertAp1ToXyz(white), kelvin));
        return kelvin;
    };
    // The renderer's colours are a little less saturated.
    EXPECT_NEAR(getWhite(6500, 0), 6500, 130);
    EXPECT_NEAR(getWhite(6100, 0), 6100, 130);
    EXPECT_NEAR(getWhite(4000, 0), 4000, 130);
    EXPECT_NEAR(getWhite(6500, 4000), 4000, 130);
}

TEST(MechanicalColorimetry, FollowsEveryColorMode) {
    Light rgb(GetEmitters(Emitters::Rgb));
    // Red against blue tells how warm a colour is, whatever its brightness.
    const auto getRatio = [](const Vector3f& color) { return color.x / color.z; };
    const Vector3f white = rgb.Get(Request::RgbColor, {{114, 1}, {115, 1}, {116, 1}});
    const Vector3f green = rgb.Get(Request::RgbColor2, {{115, 1}});
    EXPECT_GT(green.y, 2 * green.x);
    // Hue, intensity, saturation
    ExpectNear(rgb.Get(Request::HsiColor, {{120, 1 / 3.0f}, {121, 1}, {122, 1}}), green, 1e-4f);
    // Full intensity without saturation comes out as half of white in this mode.
    ExpectNear(rgb.Get(Request::HsiColor2, {{121, 1}}), white * 0.5f, 1e-4f);

    const Vector3f warm = rgb.Get(Request::TemperatureColor, {{Request::ColorTemperature, 3000}});
    EXPECT_GT(getRatio(warm), 2 * getRatio(white));
    ExpectNear(rgb.Get(Request::RgbColor, {{114, 1}, {115, 1}, {116, 1}, {Request::WhitePoint, 3000}}), warm,
               0.02f);

    // x and y are parts of a range.
    const auto getXy = [&](const XyColor& color, float brightness) {
        // A channel at 1 stands for a coordinate of 0.85, so the x of D65 is sent as 0.3127 / 0.85
        // = 0.368.
        return rgb.Get(Request::XyColor, {{123, color.x / 0.85f}, {124, color.y / 0.85f}, {125, brightness}});
    };
    ExpectNear(getXy(XyColor::FromColorTemperature(3000), 1), warm, 1e-3f);
    ExpectNear(getXy(XyColor::FromColorTemperature(3000), 0.5f), warm * 0.5f, 1e-3f);
    ExpectNear(getXy(D65, 0), {});
    // Out of reach: straight towards white, to the nearest mix
    const XyColor edge((0.64f + 0.3f) / 2, (0.33f + 0.6f) / 2);
    const XyColor white65 = XyColor::FromColorTemperature(6500);
    ExpectNear(getXy({2 * edge.x - white65.x, 2 * edge.y - white65.y}, 1), getXy(edge, 1), 0.01f);
    // An unknown mode gives black instead of keeping the last colour.
    ExpectNear(rgb.Get(99, {{114, 1}}), {});
}

TEST(MechanicalColorimetry, SolvesEmitterLevels) {
    Emitters emitters = GetEmitters(Emitters::Wrgb);
    const MechanicalColorimetry wrgb(emitters);
    std::array<float, 4> levels;
    EXPECT_TRUE(wrgb.SolveEmitterLevels(emitters.emitters[1], levels));
    EXPECT_TRUE(levels[1] == 1 && levels[0] + levels[2] + levels[3] < 0.05f);
    EXPECT_TRUE(wrgb.SolveEmitterLevels(D65, levels));
    // White is made as bright as possible: all four emitters work, not the white one alone.
    EXPECT_GT(*std::ranges::min_element(levels), 0.7f);
    // A y of 0 has no solution. The levels still hold the last result, so the sum of 0 shows that
    // a failure clears them.
    EXPECT_FALSE(wrgb.SolveEmitterLevels({0.3f, 0}, levels));
    EXPECT_EQ(levels[0] + levels[1] + levels[2] + levels[3], 0);
}

/// Definitions come from files.
TEST(MechanicalColorimetry, FalseEmittersAreBlack) {
    const float infinity = std::numeric_limits<float>::infinity();
    // Colours are worked out by dividing by y, hence the zero and the tiny one. Negative,
    // undefined and infinite values must not get into the tables either.
    for (const XyyColor& wrong : {XyyColor(0.3f, 0, 1), XyyColor(0.3f, 1e-38f, 1), XyyColor(0.3f, 0.3f, -1),
                                  XyyColor(NAN, 0.3f, 1), XyyColor(0.3f, 0.3f, infinity)}) {
        Emitters emitters = GetEmitters(Emitters::Base);
        emitters.emitters[0] = wrong;
        // Has to run before the colorimetry is built from the definition.
        emitters.BlackenFalseColors();
        ExpectNear(Light(emitters).Get(Request::EmitterLevels, {{Request::Dimmer, 1}}), {});
        emitters.flags = Emitters::Wrgb;
        // One false emitter must not spoil the others: blue stays within its usual range.
        const Vector3f blue = Light(emitters).Get(Request::EmitterLevels, {{Request::Dimmer, 1}, {102, 1}});
        EXPECT_GT(blue.z, 0.5f);
        EXPECT_LT(blue.z, 1.1f);
    }
}

TEST(MechanicalColorimetries, MakeOneTableSetForEqualEmitters) {
    MechanicalColorimetries colorimetries;
    Emitters emitters = GetEmitters(Emitters::Rgb);
    std::vector<MechanicalColorimetries::Handle> handles;
    for (int i = 0; i < 500; ++i) {
        // Power has no part in the colour tables, so a different value still finds the same set.
        emitters.power = static_cast<float>(i);
        handles.push_back(colorimetries.GetHandle(emitters));
        EXPECT_EQ(handles.back(), handles.front());
    }
    // The first one stays until another is made.
    const auto other = GetEmitters(Emitters::Base);
    handles.clear();
    EXPECT_EQ(colorimetries.GetCount(), 1u);
    // Making a new set drops those without a handle, so the count stays at 1. This handle is kept
    // to hold its own set through the next call.
    const auto handle = colorimetries.GetHandle(other);
    EXPECT_EQ(colorimetries.GetCount(), 1u);
    EXPECT_NE(colorimetries.GetHandle(emitters), handle);
    EXPECT_EQ(colorimetries.GetCount(), 2u);
}

} // namespace
} // namespace Model::RealTime
