/*
 * Checks how optics turn nominal angles and measured data into texts and beam profiles, for the
 * narrow and the wide end of the zoom. ComputeBeamProfiles takes an aperture type and returns both
 * ends. It prefers measured data, and otherwise uses the nominal angles and an image typical of
 * the aperture type. Optics without a project get their images too.
 */
#include "Model/Base/Optics/LightingFixtureOptics.h"

#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Model::Base {
namespace {

using BuiltIn = LuminosityImage::BuiltIn;
using Core::Types::String;

constexpr uint32_t Size = LuminosityImage::Size;

std::unique_ptr<LightingFixtureOptics> MakeOptics(Project* project,
                                                  const LightingFixtureOptics::Field& narrow,
                                                  const LightingFixtureOptics::Field& wide) {
    auto optics = std::make_unique<LightingFixtureOptics>(project);
    optics->minimumField = narrow;
    optics->maximumField = wide;
    return optics;
}

/// One plane, with a tenth of the light at 9.5 degrees from the axis.
IesData::Handle MakeLamp(float brightness) {
    IesData::Values angles;
    IesData::Values samples;
    for (int angle = 0; angle <= 45; ++angle) {
        angles.Add(static_cast<float>(angle));
        // At 9.5 degrees the exponent is -1, which leaves a tenth.
        samples.Add(brightness * std::pow(10.0f, -std::pow(static_cast<float>(angle) / 9.5f, 2.0f)));
    }
    return IesData::Create(1, angles, {0}, samples);
}

TEST(LightingFixtureOptics, TellsItsField) {
    // Ratios are distance to width, 1 / (2 tan(angle / 2)): 5.72 for 10 degrees. Unequal sides go
    // by their mean, so 20 x 30 counts as 25 and gives 2.26. Below 1 the ratio is turned round:
    // 0.5 reads 1:2.
    const struct {
        LightingFixtureOptics::Field narrow, wide;
        String angles;
        String ratios;
    } cases[] = {
        {{10, 10}, {40, 40}, U"10° - 40°", U"5.72:1 - 1.37:1"},
        {{20, 30}, {20, 30}, U"20° x 30°", U"2.26:1"},
        {{20, 30}, {40, 40}, U"20° x 30° - 40°", U"2.26:1 - 1.37:1"},
        {{90, 90}, {90, 90}, U"90°", U"1:2"},
        {{0, 0}, {0, 0}, U"0°", U"inf:1"}, // It has no end.
    };
    for (const auto& [narrow, wide, angles, ratios] : cases) {
        const auto optics = MakeOptics(nullptr, narrow, wide);
        EXPECT_EQ(optics->GetFieldText(false), angles);
        EXPECT_EQ(optics->GetFieldText(true), ratios);
    }
    EXPECT_TRUE(MakeOptics(nullptr, {360, 360}, {360, 360})->GetDescription({}).IsNull());
}

TEST(LightingFixtureOptics, TakesTheProfilesOfItsPhotometricData) {
    const std::unique_ptr<Project> project = Project::Create();
    // The two lamps are created separately from equal values, so the shared image below shows that
    // their content counts.
    const auto optics =
        MakeOptics(project.get(), {20, 20, 500, MakeLamp(1000)}, {20, 20, 700, MakeLamp(1000)});
    const auto [narrow, wide] = optics->ComputeBeamProfiles(0);
    // Twice 9.5, from the measurement, and not the nominal 20.
    EXPECT_EQ(narrow.fieldAngle, 19);
    EXPECT_EQ(narrow.extentAngle, 19);
    EXPECT_EQ(narrow.flux, 500);
    EXPECT_EQ(wide.flux, 700);
    EXPECT_EQ(narrow.image, wide.image);
    const auto getPixel = [&](uint32_t column) { return narrow.image->GetPixels()[63 * Size + column]; };
    EXPECT_EQ(getPixel(63), 254);
    EXPECT_EQ(getPixel(95), 191);
    EXPECT_EQ(getPixel(111), 133);
    EXPECT_EQ(getPixel(127), 0);

    // One end is enough for a lens without zoom.
    optics->maximumField.iesData = nullptr;
    const auto fixed = optics->ComputeBeamProfiles(0);
    EXPECT_EQ(fixed.wide.image, narrow.image);
    EXPECT_EQ(fixed.wide.flux, 500);
    // Now the ends differ and the wide one has no data, so its angle is the mean of its sides: (40
    // + 20) / 2 = 30.
    optics->maximumField.horizontalAngle = 40;
    EXPECT_EQ(optics->ComputeBeamProfiles(0).wide.fieldAngle, 30);

    // A lamp that was measured in the dark.
    optics->minimumField.iesData = optics->maximumField.iesData = MakeLamp(0);
    // With no light at all, the typical image of the aperture type takes the place of a measured
    // one.
    EXPECT_EQ(optics->ComputeBeamProfiles(0).narrow.image,
              project->luminosityImageCache->GetBuiltInImage({.apertureType = 0}));
}

TEST(LightingFixtureOptics, KnowsWhatIsTypicalOfAnApertureType) {
    const auto spot = MakeOptics(nullptr, {20, 20, 500}, {40, 40, 700})->ComputeBeamProfiles(0);
    EXPECT_EQ(spot.narrow.fieldAngle, 20);
    // 2 * atan(1.01 * tan(10°)) is 20.196: the hundredth is added to the radius on the wall, not
    // to the angle.
    EXPECT_NEAR(spot.narrow.extentAngle, 20.196f, 1e-3f); // a hundredth wider on a wall
    EXPECT_FLOAT_EQ(spot.narrow.cutOffAngle, spot.narrow.extentAngle);
    EXPECT_EQ(spot.narrow.cutOffLevel, 0.1f);
    EXPECT_EQ(spot.wide.fieldAngle, 40);
    EXPECT_EQ(spot.wide.flux, 700);
    EXPECT_TRUE(spot.wide.image && spot.wide.cutOffImage);

    // Ovals are as wide as their longer side.
    const auto oval = MakeOptics(nullptr, {20, 10, 500}, {20, 10, 500})->ComputeBeamProfiles(4);
    EXPECT_EQ(oval.narrow.fieldAngle, 20);
    // The aspect is the ratio of the sides, 20 / 10 = 2.
    EXPECT_EQ(oval.narrow.image->GetKey(), (BuiltIn{.apertureType = 4, .aspect = 2}.GetKey()));

    // No beam is wider than a half-space.
    for (uint32_t type = 0; type < 14; ++type) {
        // Widening a beam of 170 degrees can bring it close to 180, where the tangent of half the
        // angle has no end, so both angles stop at 179.
        const auto wide = MakeOptics(nullptr, {170, 170}, {170, 170})->ComputeBeamProfiles(type).wide;
        EXPECT_LE(wide.extentAngle, 179);
        EXPECT_LE(wide.cutOffAngle, 179);
        EXPECT_GE(wide.cutOffAngle, wide.extentAngle);
    }
}

} // namespace
} // namespace Model::Base
