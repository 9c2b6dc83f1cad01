/*
 * Checks what a beam derives from its definition, and how its live state gets from the threads
 * that write it to those that read it. Writers change the state within UpdateState, and readers
 * take a copy with CopyRealTimeState, which also fetches the current picture and laser frame from
 * the broker, if the beam has one. The slots, wheels and angles inside that state are tested as
 * plain values without a beam.
 */
#include "Model/Base/Optics/LightBeam.h"

#include "Model/Base/Optics/LightSphere.h"
#include "Model/Base/Resources/MediaStreamBroker.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::Base {
namespace {

using Aperture = LightBeam::Aperture;
using Core::Types::Composite::Vector3f;
using Kind = LightBeam::Kind;
using Parameters = LightBeamRealTimeParameters;
using Slot = Parameters::Slot;

TEST(LightBeam, KnowsTheShapeOfItsOpenings) {
    // The measures are diameters or sides, read according to the type. A lens of 0.2 has an area
    // of pi * 0.1 * 0.1 = 0.0314159. Half a ring goes from 90 to 270 degrees between the diameters
    // 0.1 and 0.2: pi / 4 * (0.04 - 0.01) / 2 = 0.0117810. The angles from 10 to 400 span more
    // than a turn and count as one full turn. An unknown type has no area or extent, even with an
    // opening.
    const struct {
        const char* name;
        uint32_t apertureType;
        std::vector<Aperture> apertures;
        float area;
        // The larger side of the box around all openings: two lenses of 0.2 at -0.1 and 0.1 reach
        // from -0.2 to 0.2, so 0.4.
        float extent;
        bool isSquare;
        // The circle has the extent as its diameter. Lenses in the corners reach 0.141 + 0.1 =
        // 0.241 from the middle, beyond the radius of 0.2, while those in a row just fit.
        bool isWithinCircle;
        // Openings with the same leading number belong to one cell, so two lenses of cell 3 aren't
        // several.
        bool hasSeveralCells;
    } cases[] = {
        {"nothing", 0, {}, 0, 0, false, true, false},
        {"a lens", 0, {{1, {}, 0.2f}}, 0.0314159f, 0.2f, true, true, false},
        {"two lenses in a row",
         7,
         {{3, {-0.1f, 0}, 0.2f}, {3, {0.1f, 0}, 0.2f}},
         0.0628319f,
         0.4f,
         false,
         true,
         false},
        {"a lens in each corner",
         2,
         {{1, {0.1f, 0.1f}, 0.2f}, {2, {-0.1f, -0.1f}, 0.2f}},
         0.0628319f,
         0.4f,
         true,
         false,
         true},
        {"a panel", 1, {{1, {}, 0.4f, 0.2f}}, 0.08f, 0.4f, false, false, false},
        {"half a ring", 9, {{1, {}, 0.1f, 0.2f, 90, 270}}, 0.0117810f, 0.2f, true, false, false},
        {"more than a ring", 10, {{1, {}, 0, 0.2f, 10, 400}}, 0.0314159f, 0.2f, true, false, false},
        {"a tube", 21, {{1, {}, 0.5f}}, 0.5f, 0.5f, true, false, false},
        {"something unknown", 99, {{1, {}, 0.5f}}, 0, 0, false, false, false},
    };
    for (const auto& [name, type, apertures, area, extent, isSquare, isWithinCircle, hasSeveralCells] :
         cases) {
        SCOPED_TRACE(name);
        LightBeam::Definition definition{.apertureType = type};
        for (const Aperture& aperture : apertures)
            definition.apertures.Add(aperture);
        const LightBeam beam(definition);
        EXPECT_NEAR(beam.GetArea(), area, 1e-6f);
        EXPECT_FLOAT_EQ(beam.GetExtent(), extent);
        EXPECT_EQ(beam.IsSquare(), isSquare);
        EXPECT_EQ(beam.IsWithinCircle(), isWithinCircle);
        EXPECT_EQ(beam.HasSeveralCells(), hasSeveralCells);
    }
}

TEST(LightBeam, ScalesItsEdgeByType) {
    EXPECT_EQ(LightBeam::GetTypeScale(2, 12), 0.5f);
    EXPECT_EQ(LightBeam::GetTypeScale(2, 3), 1);
    EXPECT_EQ(LightBeam::GetTypeScale(1, 3), 0);
    // An unknown type gives 0 and doesn't fail.
    EXPECT_EQ(LightBeam::GetTypeScale(99, 3), 0);
}

TEST(LightBeam, CopiesItsState) {
    LightBeam beam({});
    beam.SetEmissionFrame({1, 2, 3}, {0, 1, 0}, {1, 0, 0});
    beam.UpdateState([](LightBeam::RealTimeState& state) {
        state.throwsLight = true;
        state.parameters.cellColors[0] = {1, 0, 0};
        state.parameters.cellColors[1] = {0, 1, 0};
        // Two colours are written but only one is counted, so the copy must leave its second
        // colour at the default white.
        state.parameters.cellColors.count = 1;
        state.parameters.zoom = 0.5f;
    });
    LightBeam::RealTimeState copy;
    beam.CopyRealTimeState(copy);
    EXPECT_TRUE(copy.throwsLight);
    EXPECT_EQ(copy.origin, (Vector3f{1, 2, 3}));
    EXPECT_EQ(copy.direction, (Vector3f{0, 1, 0}));
    EXPECT_EQ(copy.parameters.zoom, 0.5f);
    EXPECT_EQ(copy.parameters.cellColors[0], (Vector3f{1, 0, 0}));
    EXPECT_EQ(copy.parameters.cellColors[1], (Vector3f{1, 1, 1})); // It doesn't count.
}

TEST(LightBeam, ShowsThePictureOfItsBroker) {
    const auto image = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 2, 2, Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    const auto frame = Communication::Base::LaserImage::Create(4);
    MediaStreamBroker broker;
    broker.SetPlayback(image, frame);
    // This raises the image's frame number to 1, which tells a picture from the 0 of a beam that
    // shows none.
    image->MarkChanged();
    for (const Kind kind : {Kind::Glow, Kind::Light, Kind::Video, Kind::Laser, Kind::Panel}) {
        SCOPED_TRACE(static_cast<uint32_t>(kind));
        const bool showsVideo = kind == Kind::Video || kind == Kind::Panel;
        LightBeam::RealTimeState state;
        LightBeam({.kind = kind}, &broker).CopyRealTimeState(state);
        EXPECT_EQ(state.videoFrame, showsVideo ? image : nullptr);
        EXPECT_EQ(state.videoFrameNumber, showsVideo ? 1 : 0);
        EXPECT_EQ(state.laserFrame, kind == Kind::Laser ? frame : nullptr);

        // The state from the beam above is used again on purpose: a beam without a broker has to
        // clear the frames left in it.
        LightBeam({.kind = kind}).CopyRealTimeState(state);
        EXPECT_FALSE(state.videoFrame);
        EXPECT_EQ(state.videoFrameNumber, 0);
    }
}

/// The controller's thread fills the same frame again and again.
TEST(LightBeam, FollowsARunningLaserShow) {
    constexpr uint32_t Frames = 1000;
    const auto frame = Communication::Base::LaserImage::Create(1);
    MediaStreamBroker broker;
    broker.SetPlayback(nullptr, frame);
    const LightBeam beam({.kind = Kind::Laser}, &broker);
    std::thread controller([&frame] {
        // Each call counts as one new frame, even without points, so the number ends at exactly
        // 1000 and the reader's loop can finish.
        for (uint32_t i = 0; i < Frames; ++i)
            frame->SetPoints({});
    });
    LightBeam::RealTimeState state;
    for (uint32_t last = 0; last < Frames; last = state.laserFrameNumber) {
        beam.CopyRealTimeState(state);
        // The reader may miss frames or see one twice, but the number must never go back.
        EXPECT_GE(state.laserFrameNumber, last);
    }
    controller.join();
}

TEST(LightBeam, IsAnimatedWhileAnAnimationCoversIt) {
    Slot prism;
    prism.kind = Slot::Kind::Gobo;
    prism.goboType = 12;
    LightBeam::RealTimeState state;
    EXPECT_FALSE(state.IsAnimated());
    Parameters::Wheel& wheel = state.parameters.wheels.emplace_back();
    wheel.current = prism;
    // Below 0.5 the current slot decides, from 0.5 on the next one. That is still empty at first,
    // so the animation stops at 0.5 until the prism is put there too.
    wheel.blend = 0.49f;
    EXPECT_TRUE(state.IsAnimated());
    wheel.blend = 0.5f;
    EXPECT_FALSE(state.IsAnimated());
    wheel.next = prism;
    EXPECT_TRUE(state.IsAnimated());
    wheel.next.goboType = 1;
    EXPECT_FALSE(state.IsAnimated());
    // A slot frame counts by itself, whatever the wheel shows.
    state.parameters.slotFrames[9] = prism;
    EXPECT_TRUE(state.IsAnimated());
}

TEST(LightBeam, SlotsDescribeTheirFrames) {
    FrameList::Frame frame(nullptr);
    // A frame with neither filter nor gobo gives the same slot as no frame at all.
    EXPECT_EQ(Slot(&frame), Slot());
    EXPECT_EQ(Slot(nullptr), Slot());

    auto filter = std::make_unique<Filter>(nullptr);
    filter->color.Store(FilterColor::FromSrgb(0xFFFF0000));
    filter->verticalFrost.Store(0.25f);
    frame.filter.Store(std::move(filter));
    const Slot red(&frame);
    EXPECT_EQ(red.kind, Slot::Kind::Filter);
    EXPECT_GT(red.color.x, 4 * red.color.z);
    EXPECT_EQ(red.verticalFrost, 0.25f);
    EXPECT_EQ(red, Slot(&frame));
    // The slot keeps the values it was made with, so comparing it with a new one reveals that the
    // frame was edited.
    frame.filter->verticalFrost.Store(0);
    EXPECT_NE(red, Slot(&frame));

    // The filter goes first, so that the next slot comes from the gobo alone.
    frame.filter.Store(nullptr);
    auto gobo = std::make_unique<Gobo>(nullptr);
    gobo->type.Store(13);
    gobo->profile.Store(Gobo::CreateProfile(13));
    // Taken before the gobo is handed over, to compare with the slot once the gobo has been
    // destroyed.
    const float width = gobo->EvaluateProfile(0.5f);
    frame.gobo.Store(std::move(gobo));
    const Slot prism(&frame);
    EXPECT_EQ(prism, Slot(&frame));
    frame.gobo.Store(nullptr);
    EXPECT_EQ(prism.EvaluateProfile(0.5f), width); // The gobo is gone.
    EXPECT_GT(width, 1);
    // A slot made from a filter has no profile and gives a neutral 1.
    EXPECT_EQ(red.EvaluateProfile(0.5f), 1);
}

TEST(LightBeam, ComparesItsAngles) {
    Parameters parameters;
    EXPECT_EQ(parameters.GetFieldAngleRatio(true), 1);
    parameters.profiles.narrow = {.fieldAngle = 10, .extentAngle = 20, .cutOffAngle = 40};
    parameters.profiles.wide = {.fieldAngle = 30, .extentAngle = 40, .cutOffAngle = 60};
    parameters.zoom = 0.25f;
    // Zoom 0 is wide and 1 is narrow, so 0.25 gives a field angle of 30 - 0.25 * 20 = 25, an
    // extent of 35 and a cut-off of 55. The ratio is tan 12.5 / tan 17.5 against the extent, and
    // with true tan 12.5 / tan 27.5 against the cut-off.
    EXPECT_NEAR(parameters.GetFieldAngleRatio(false), 0.2217 / 0.3153, 1e-4); // tangents of the halves
    EXPECT_NEAR(parameters.GetFieldAngleRatio(true), 0.2217 / 0.5206, 1e-4);
}

TEST(LightSphere, HandsItsStateOver) {
    LightSphere sphere;
    // A new sphere throws light until it is told otherwise.
    EXPECT_TRUE(sphere.CopyRealTimeState().throwsLight);
    sphere.UpdateState([](LightSphere::RealTimeState& state) {
        state.throwsLight = false;
        state.parameters.radius = 0.05f;
    });
    EXPECT_FALSE(sphere.CopyRealTimeState().throwsLight);
    EXPECT_EQ(sphere.CopyRealTimeState().parameters.radius, 0.05f);
}

} // namespace
} // namespace Model::Base
