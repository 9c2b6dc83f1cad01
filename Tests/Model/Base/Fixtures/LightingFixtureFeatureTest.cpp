/*
 * Asks a lamp for features such as zoom, colour, wheel frames and shutter, and checks what it then
 * reports. Without a controller a request goes into the lamp's own features or its simulated
 * mechanics. Once Patch has given it a controller, Send turns a request into channel levels,
 * writes them into the first universe of the project, and Get reads them back from there. Send
 * takes the first controller, so Patch has to come before it.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestFixture.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Model/RealTime/TestMechanics.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using RealTime::ControlRequest;

/// A lamp with one cell, four blades and a wheel, which hangs in its project.
class LightingFixtureFeatureTest : public RecordTest {
protected:
    // Builds what the requests need: a universe for Patch to use, a light source with one
    // aperture, one auxiliary colour and zoom optics, and a mechanical definition with a cell, a
    // head and a wheel. The definition is set before Reset.
    LightingFixtureFeatureTest() {
        project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->apertures.Add({.cell = 1, .dimensionA = 0.1f});
        source->auxiliaryColors.Add({0.64f, 0.33f, 0.2f});
        auto optics = std::make_unique<LightingFixtureOptics>(project.get());
        // A field of 10 to 40 degrees, where zoom 1 is the narrow end. So an angle is 40 - 30 *
        // zoom, and zoom 0.5 gives 25 degrees.
        optics->minimumField = {10, 10};
        optics->maximumField = {40, 40};
        source->optics.AppendWithoutUndo(std::move(optics));
        source->activeOptics.Store(0);
        fixture.lightSources.AppendWithoutUndo(std::move(source));

        RealTime::MechanicalDefinition mechanics;
        mechanics.cells.emplace_back();
        mechanics.heads.emplace_back();
        mechanics.wheels.push_back({.slotCount = 12, .isLine = true});
        fixture.SetDefinition(mechanics);
        fixture.Reset();
    }
    ~LightingFixtureFeatureTest() override { project->objects.Clear(); } // Before their manager goes.

    // Gives the lamp one controller with a single mode. Parameters take up the channels in their
    // order, which is also the order of the levels that Send returns.
    void Patch(std::initializer_list<FixtureControllerParameter> parameters) {
        auto controller = std::make_unique<FixtureController>(fixture);
        controller->modes.emplace_back().parameters = parameters;
        controller->activeMode.Store(0);
        controller->patch.universe.Set(project->universes.At(0), false);
        fixture.controllers.AppendWithoutUndo(std::move(controller));
    }
    /// Through the levels of a console, as the control pane does it. Returns what was sent.
    std::vector<int> Send(uint32_t feature, uint32_t index, float value) {
        // Catches the levels of the request, which don't reach the universe until they are copied
        // below.
        DmxUniverseFeedbackBuffer sink;
        EXPECT_TRUE(fixture.RequestFeature(feature, index, value, false, &sink));
        // -1 stays where the request changed nothing, which tells an untouched channel from one
        // that was set to 0.
        std::vector<int> levels(fixture.controllers.At(0)->GetChannelCount(), -1);
        for (const auto& universe : sink.GetUniverses()) {
            for (size_t i = 0; i < levels.size(); ++i) {
                if (!universe->changed[i])
                    continue;
                levels[i] = universe->levels[i];
                // Get works out its answer from the levels in the universe, so without this copy
                // it would still see the state before the request.
                project->universes.At(0)->SetChannelLevel(static_cast<uint32_t>(i), universe->levels[i]);
            }
        }
        return levels;
    }
    float Get(uint32_t feature, uint32_t index = 0) const {
        // -100 stands for a feature without a value. No test expects that number, so a refused
        // read shows up as a failure.
        return fixture.GetFeatureValue(feature, index).value_or(-100);
    }

    // Declared before the lamp, since members are made in the order of their declaration and the
    // lamp's objects need their manager.
    RealTime::TestManager manager;
    LightingFixture& fixture = static_cast<LightingFixture&>(*project->objects.Append(
        LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional)));
};

// Follows an angle through the range of the optics, the record, a temporary request and a console
// with a curve of its own.
TEST_F(LightingFixtureFeatureTest, ZoomIsWhatWasAskedFor) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // Three points of two numbers each: (0, 0), (0.2, 0.7) and (1, 1). The curve bends, so
    // applying it where it doesn't belong changes the result.
    writer.Write<uint32_t>(3);
    for (const float number : {0.0f, 0.0f, 0.2f, 0.7f, 1.0f, 1.0f})
        writer.Write<float>(number);
    Core::IO::MemoryStreamReader reader(bytes);
    ProjectDeserializationContext context;
    fixture.GetActiveOptics()->zoomCurve = ResponseCurve::Deserialize(context, reader);

    // Compares the angle, the zoom and the number that the lamp keeps, which have to agree as long
    // as no console has the lamp.
    const auto expectZoom = [this](float angle, float zoom) {
        EXPECT_NEAR(Get(Fixture::ZoomAngleFeature), angle, 1e-4f);
        EXPECT_NEAR(Get(Fixture::ZoomFeature), zoom, 1e-5f);
        EXPECT_NEAR(fixture.features.zoom, zoom, 1e-5f);
    };
    fixture.RequestFeature(Fixture::ZoomAngleFeature, 0, 25, false, nullptr);
    expectZoom(25, 0.5f);
    // Each round writes the copy that the round before has read. A conversion done once too often
    // on the way would add up over ten rounds.
    Bytes record = Write(fixture);
    for (int i = 0; i < 10; ++i) {
        const auto& copy =
            static_cast<LightingFixture&>(*project->objects.Append(Read<LightingFixture>(record)));
        EXPECT_NEAR(*copy.GetFeatureValue(Fixture::ZoomAngleFeature, 0), 25, 1e-4f) << i;
        record = Write(copy);
    }
    // 5 degrees is narrower than the optics go, so the lamp stops at 10 degrees, which is zoom 1.
    fixture.RequestFeature(Fixture::ZoomAngleFeature, 0, 5, false, nullptr);
    expectZoom(10, 1);
    // The fourth argument makes the request temporary: reads follow it, but the kept zoom stays at
    // 1.
    fixture.RequestFeature(Fixture::ZoomFeature, 0, 0.5f, true, nullptr);
    EXPECT_NEAR(Get(Fixture::ZoomAngleFeature), 25, 1e-4f);
    EXPECT_EQ(fixture.features.zoom, 1) << "a temporary value isn't kept";

    Patch({MakeParameter(ControlRequest::Zoom)});
    // 19 degrees is zoom (40 - 19) / 30 = 0.7. The curve reaches 0.7 at 0.2, and 0.2 * 255 = 51.
    EXPECT_EQ(Send(Fixture::ZoomAngleFeature, 0, 19), std::vector{51}); // 0.2 gives 0.7.
    EXPECT_NEAR(Get(Fixture::ZoomAngleFeature), 19, 1e-3f);
    EXPECT_EQ(fixture.features.zoom, 1) << "a console has the fixture";
    // The lamp has one zoom, so index 1 is refused.
    EXPECT_FALSE(fixture.RequestFeature(Fixture::ZoomAngleFeature, 1, 19, false, nullptr));
}

TEST_F(LightingFixtureFeatureTest, InvertedZoomIsWhatWasAskedFor) {
    fixture.invertZoom.Set(true, false);
    // 13 degrees is zoom (40 - 13) / 30 = 0.9. The feature reads 0.9, while the kept number is 1 -
    // 0.9 = 0.1.
    fixture.RequestFeature(Fixture::ZoomAngleFeature, 0, 13, false, nullptr);
    EXPECT_NEAR(Get(Fixture::ZoomFeature), 0.9f, 1e-5f);
    EXPECT_NEAR(fixture.features.zoom, 0.1f, 1e-5f) << "as the mechanics take it";
    const auto& copy =
        static_cast<LightingFixture&>(*project->objects.Append(Read<LightingFixture>(Write(fixture))));
    EXPECT_NEAR(*copy.GetFeatureValue(Fixture::ZoomAngleFeature, 0), 13, 1e-4f);
}

// Each parameter here carries the second identifier of its colour mode, and the plain feature has
// to find it all the same. The other two channels have to stay at -1.
TEST_F(LightingFixtureFeatureTest, ColorModesHaveTwoNumbers) {
    Patch({MakeParameter(ControlRequest::Red, ControlRequest::RgbColor2),
           MakeParameter(ControlRequest::Hue, ControlRequest::HsiColor2),
           MakeParameter(ControlRequest::ColorTemperature, ControlRequest::TemperatureColor2, 2000, 4000)});
    EXPECT_EQ(Send(Fixture::RedFeature, 0, 1), (std::vector{255, -1, -1}));
    EXPECT_EQ(Send(Fixture::HueFeature, 0, 1), (std::vector{-1, 255, -1}));
    // 3000 is the middle of 2000 to 4000, so the level is 127.5, rounded to 128.
    EXPECT_EQ(Send(Fixture::ColorTemperatureFeature, 0, 3000), (std::vector{-1, -1, 128}));
}

TEST_F(LightingFixtureFeatureTest, ScrollersFindTheirFrames) {
    auto wheel = std::make_unique<LightingFixtureWheel>(project.get());
    wheel->type = LightingFixtureWheel::ScrollerType;
    wheel->frameList.Store(std::make_unique<FrameList>(project.get()));
    for (int i = 0; i < 12; ++i)
        wheel->frameList->frames.AppendWithoutUndo(std::make_unique<FrameList::Frame>(project.get()));
    fixture.wheels.AppendWithoutUndo(std::move(wheel));
    // Without a controller first. Frames count from 0 and have to come back exactly.
    for (int frame = 0; frame < 12; ++frame) {
        fixture.RequestFeature(Fixture::WheelFrameFeature, 0, static_cast<float>(frame), false, nullptr);
        EXPECT_EQ(Get(Fixture::WheelFrameFeature), frame);
    }
    // The library may count the frames otherwise.
    Patch({MakeParameter(ControlRequest::WheelPosition, ControlRequest::Position, 1, 10)});
    for (int frame = 0; frame < 12; ++frame) {
        const std::vector<int> levels = Send(Fixture::WheelFrameFeature, 0, static_cast<float>(frame));
        // The twelve frames spread over the whole channel, whatever range the parameter names.
        // Frame 1 is at 255 / 11 = 23.2, sent as 23, and the tolerance covers such rounding.
        EXPECT_NEAR(levels[0], 255 * frame / 11.0f, 0.501f);
        // Level 23 is 0.992 frames, yet it has to read as exactly 1: a level next to a frame
        // counts as that frame.
        EXPECT_EQ(Get(Fixture::WheelFrameFeature), frame);
    }
    // Halfway between frames nothing is rounded: 35 * 11 / 255 is about 1.51.
    project->universes.At(0)->SetChannelLevel(0, 23 + 12);
    EXPECT_NEAR(Get(Fixture::WheelFrameFeature), 1.5f, 0.03f);
}

TEST_F(LightingFixtureFeatureTest, WheelsTurnInTheModeThatTheyHave) {
    FixtureControllerParameter gobos =
        MakeParameter(ControlRequest::WheelPosition, ControlRequest::Position42, 1, 4);
    // Position and mode share the same channel and the same levels, so the level for a frame has
    // to fit both commands.
    gobos.commands.push_back(gobos.commands[0]);
    gobos.commands[1].type = ControlRequest::WheelMode;
    Patch({gobos});
    // The parameter counts positions from 1 to 4 and the feature from 0. Frame 2 is position 3, so
    // the level is (3 - 1) / 3 * 255 = 170.
    EXPECT_EQ(Send(Fixture::WheelFrameFeature, 0, 2), std::vector{170});
    EXPECT_NEAR(Get(Fixture::WheelFrameFeature), 2, 0.01f);
}

TEST_F(LightingFixtureFeatureTest, ShuttersOpenCloseAndStrobe) {
    using Cell = RealTime::MechanicalState::Cell;
    // Closing and Open are special values of the same number that otherwise holds a strobe
    // frequency.
    for (const float frequency : {float{Cell::Closing}, float{Cell::Open}, 6.0f}) {
        fixture.RequestFeature(Fixture::ShutterFeature, 0, frequency, false, nullptr);
        // Lets the simulated shutter arrive before it is read.
        manager.Run(1000);
        EXPECT_EQ(Get(Fixture::ShutterFeature), frequency);
    }
    // Gives a command its own range of levels, so that several of them can lie on one channel.
    const auto makeCommand = [](uint32_t type, uint32_t identifier, uint16_t from, uint16_t to) {
        FixtureControllerParameter::Command command = MakeParameter(type, identifier).commands[0];
        command.from = from;
        command.to = to;
        return command;
    };
    FixtureControllerParameter shutter;
    shutter.commands = {makeCommand(ControlRequest::StrobeClosed, 0, 0, 9),
                        makeCommand(ControlRequest::Shutter, ControlRequest::Strobe, 10, 110),
                        makeCommand(ControlRequest::StrobeFrequency, 0, 10, 110),
                        makeCommand(ControlRequest::Shutter, ControlRequest::OpenShutter, 200, 255)};
    Patch({shutter});
    // Open and closed take the lowest level of their range, 200 and 0.
    EXPECT_EQ(Send(Fixture::ShutterFeature, 0, Cell::Open), std::vector{200});
    EXPECT_EQ(Send(Fixture::ShutterFeature, 0, Cell::Closing), std::vector{0});
    // 6 Hz is halfway from 1 to 11, so the level is 10 + 0.5 * 100 = 60, inside the range of the
    // strobe command as well.
    EXPECT_EQ(Send(Fixture::ShutterFeature, 0, 6), std::vector{60}); // Of 1 to 11 Hz.
}

TEST_F(LightingFixtureFeatureTest, ReadsWhatWasSet) {
    struct Case {
        uint32_t feature;
        uint32_t index;
        float value;
        // Differs from the value for pan and tilt, which are asked for from -1 to 1 and read from
        // 0 to 1: tilt 0.5 reads (0.5 + 1) / 2 = 0.75.
        float read;
    };
    const Case cases[] = {
        {Fixture::BlinderFeature, 0, 0.5f, 0.5f},        {Fixture::DimmerFeature, 0, 0.25f, 0.25f},
        {Fixture::Emitter1Feature, 0, 0.75f, 0.75f},     {Fixture::PanFeature, 0, -1, 0},
        {Fixture::TiltFeature, 0, 0.5f, 0.75f},          {Fixture::MediaOffsetYFeature, 0, 0.3f, 0.3f},
        {Fixture::MediaScaleXFeature, 0, 2, 2},          {Fixture::FilamentAngleFeature, 0, 45, 45},
        {Fixture::BladeInsertionFeature, 3, 1.5f, 1.5f}, {Fixture::BladeAngleFeature, 1, -10, -10},
        {Fixture::FramingRotationFeature, 0, 20, 20},    {Fixture::SlotFramesAngleFeature, 0, 30, 30},
        {Fixture::FrostFeature, 2, 0.4f, 0.4f},          {Fixture::ColdFlagFeature, 0, 0.6f, 0.6f},
        {Fixture::WheelInsertionFeature, 0, 0, 0},
    };
    for (const Case& test : cases) {
        EXPECT_TRUE(fixture.RequestFeature(test.feature, test.index, test.value, false, nullptr));
        EXPECT_EQ(Get(test.feature, test.index), test.read) << test.feature;
        // Some features have no place in the kept ones, and then there is nothing to compare.
        // Where there is one, it holds the number as asked for, so pan keeps -1 though it reads 0.
        if (const float* const kept = fixture.features.Find(test.feature, test.index)) {
            EXPECT_EQ(*kept, test.value) << test.feature;
        }
    }
    EXPECT_FALSE(fixture.RequestFeature(Fixture::MotionXFeature, 0, 1, false, nullptr));
    // A value for a group stands beside that of the whole lamp, whose dimmer is still at 0.25.
    EXPECT_TRUE(fixture.RequestFeatureInGroup(Fixture::DimmerFeature, 1, 0, 1, false, nullptr));
    EXPECT_EQ(fixture.GetFeatureValueInGroup(Fixture::DimmerFeature, 1, 0), 1);
    EXPECT_EQ(Get(Fixture::DimmerFeature), 0.25f);

    EXPECT_EQ(fixture.GetFeatureColor(Fixture::FirstAuxiliaryFeature)->GetRed(), 255);
    EXPECT_FALSE(fixture.GetFeatureColor(Fixture::Emitter8Feature));
    // Without cells the highest index is 0 as well. Subtracting 1 from an unsigned count of 0
    // would give a huge index.
    fixture.definition.cellCount = 0;
    EXPECT_EQ(fixture.GetFeatureMaxIndex(Fixture::IntensityFeature), 0);
    fixture.definition.cellCount = 12;
    EXPECT_EQ(fixture.GetFeatureMaxIndex(Fixture::IntensityFeature), 11);
}

} // namespace
} // namespace Model::Base
