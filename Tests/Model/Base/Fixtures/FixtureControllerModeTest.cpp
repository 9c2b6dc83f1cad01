/*
 * A mode translates between the levels of a universe and the values of a fixture, and these tests
 * check both directions. Requests become levels in a feedback buffer, and ApplyLevels turns levels
 * into targets that are read from the fixture's channels. A parameter's index in the mode is its
 * channel, so the order of the parameters matters throughout. Further tests cover labels,
 * categories and the reading of stored commands.
 */
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestFixture.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using RealTime::ControlRequest;
using Attribute = FixtureControllerMode::Attribute;
using Parameter = FixtureControllerParameter;
using Command = Parameter::Command;

/// A mode at the start of a universe, and its fixture.
class FixtureControllerModeTest : public RecordTest {
protected:
    // The result of Find is used unchecked, so levels for this type must have been applied before.
    float GetTarget(uint32_t type) const { return fixture.GetChannels().Find(type, 1)->target; }
    /// Writes the levels for the request, and reads them. The value that then applies.
    float SetByLevels(const ControlRequest& request, float value) {
        // The request is written to the buffer and not to the universe, so the levels have to be
        // copied from there before they can be applied.
        DmxUniverseFeedbackBuffer buffer;
        EXPECT_TRUE(mode.ExpressRequest(universe, 0, request, value, &buffer));
        levels = buffer.GetUniverses()[0]->levels;
        mode.ApplyLevels(fixture, levels);
        return GetTarget(request.type);
    }

    DmxUniverse universe{nullptr};
    TestFixture fixture{nullptr};
    FixtureControllerMode mode;
    DmxUniverse::Levels levels{};
};

TEST_F(FixtureControllerModeTest, HasAFullName) {
    mode.name = U"Extended";
    // Text appears as name and value, and a flag by its name if it is true, or not at all. The
    // version is the exception: its value goes after the brackets without a name.
    mode.attributes = {{U"Version", Attribute::Kind::Text, U"2"},
                       {U"Pixels", Attribute::Kind::Text, U"12"},
                       {U"Fine", Attribute::Kind::Flag, U"true"},
                       {U"Swapped", Attribute::Kind::Flag, U"false"}};
    mode.parameters.resize(12);
    EXPECT_EQ(mode.GetLabel(), U"Extended [Pixels=12] [Fine] 2 (12 chs)");
    mode.parameters.resize(1);
    EXPECT_EQ(mode.GetLabel(), U"Extended [Pixels=12] [Fine] 2 (1 ch)");
}

TEST_F(FixtureControllerModeTest, LevelsAndValuesGoThereAndBack) {
    // For the first case, 0.25 is three quarters of the way from 1 to 0: 0.75 * 255 = 191.25 gives
    // level 191, which reads back as 64 / 255. A range with equal ends gives level 0 instead of
    // dividing by its width. Half a pan lies exactly between 127 and 128 and takes the lower one,
    // and 1.2 is limited to the end of the range.
    const struct {
        uint32_t type, identifier;
        float fromValue, toValue, wanted;
        uint32_t level, coarseLevel;
        float result; ///< With 8 bits.
    } cases[] = {
        {ControlRequest::Iris, 0, 1, 0, 0.25f, 191, 49151, 64 / 255.0f},
        {ControlRequest::Iris, 0, 0, 1, 0.25f, 64, 16384, 64 / 255.0f},
        {ControlRequest::Iris, 0, 0.5f, 0.5f, 0.25f, 0, 0, 0.5f},
        {ControlRequest::BladeAngle, 0, -45, 45, -1, 125, 32039, -45 + 90 * 125 / 255.0f},
        {ControlRequest::Pan, ControlRequest::Position, 0, 1, 1, 255, 65535, 1},
        {ControlRequest::Pan, ControlRequest::Position, 0, 1, 0.5f, 127, 32767, 127 / 255.0f},
        {ControlRequest::Pan, ControlRequest::Position, 0, 1, 1.2f, 255, 65535, 1},
    };
    for (const auto& test : cases) {
        ControlRequest request;
        request.type = test.type;
        request.identifier = test.identifier;
        request.first = request.last = 1;
        const Parameter parameter = MakeParameter(test.type, test.identifier, test.fromValue, test.toValue);
        // The empty parameter takes up channel 0, so the one under test is on channel 1.
        mode.parameters = {Parameter(), parameter};
        EXPECT_FLOAT_EQ(SetByLevels(request, test.wanted), test.result) << test.type;
        EXPECT_EQ(levels[1], test.level) << test.type;

        // Channel 1 now has the high byte and channel 0 the low one: 49151 is 191 * 256 + 255.
        mode.parameters = {Parameter(), MakeCoarse(parameter, 0)};
        SetByLevels(request, test.wanted);
        EXPECT_EQ(levels[1] << 8 | levels[0], test.coarseLevel) << test.type;
    }
}

TEST_F(FixtureControllerModeTest, SelectionsTakeTheBeginOfTheirRange) {
    ControlRequest request;
    request.first = request.last = 1;
    // Works in two steps, as a level can only be found for a value that some command offers. Gives
    // -1 if either step finds nothing.
    const auto getLevel = [&](uint32_t type, uint32_t identifier, float value) {
        request.type = type;
        request.identifier = identifier;
        const std::optional<float> nearest = mode.parameters[0].FindNearestValue(request, value);
        const std::optional<uint32_t> level =
            nearest ? mode.parameters[0].FindLevel(request, *nearest) : std::nullopt;
        return level ? static_cast<int>(*level) : -1;
    };
    // This reference is used until the end of the test, so nothing may be added to the mode's
    // parameters after it.
    Parameter& parameter = mode.parameters.emplace_back();
    const auto add = [&](uint32_t type, uint32_t identifier, uint16_t from, uint16_t to, float fromValue,
                         float toValue) {
        Command command = MakeParameter(type, identifier, fromValue, toValue).commands[0];
        command.from = from;
        command.to = to;
        parameter.commands.push_back(command);
    };
    add(ControlRequest::Shutter, ControlRequest::OpenShutter, 10, 19, 0, 0);
    add(ControlRequest::Shutter, ControlRequest::Strobe, 20, 29, 0, 0);
    add(ControlRequest::StrobeOpen, 0, 30, 39, 0, 0);
    add(ControlRequest::StrobeClosed, 0, 40, 49, 0, 0);
    add(ControlRequest::WheelMode, ControlRequest::Position, 50, 59, 0, 0);
    add(ControlRequest::WheelPosition, ControlRequest::Position, 60, 63, 1, 4);
    add(ControlRequest::Zoom, 0, 100, 110, 0, 1);
    add(ControlRequest::Zoom, 0, 120, 130, 2, 3);
    add(ControlRequest::Pitch, 0, 140, 150, 0, 1);
    EXPECT_EQ(getLevel(ControlRequest::Shutter, ControlRequest::Strobe, 0), 20);
    EXPECT_EQ(getLevel(ControlRequest::Shutter, ControlRequest::Pulse, 0), -1);
    EXPECT_EQ(getLevel(ControlRequest::StrobeOpen, 0, 0), 30);
    EXPECT_EQ(getLevel(ControlRequest::StrobeClosed, 0, 0), 40);
    EXPECT_EQ(getLevel(ControlRequest::WheelMode, ControlRequest::Position, 0), 50);
    // Four levels for the positions 1 to 4, so 3 is two above the start: 62. A position of 4.4
    // still counts as 4, but 6 is too far away to be taken for any.
    EXPECT_EQ(getLevel(ControlRequest::WheelPosition, ControlRequest::Position, 3), 62);
    EXPECT_EQ(getLevel(ControlRequest::WheelPosition, ControlRequest::Position, 4.4f), 63);
    EXPECT_EQ(getLevel(ControlRequest::WheelPosition, ControlRequest::Position, 6), -1);
    EXPECT_EQ(getLevel(ControlRequest::Zoom, 0, 1.5f), 110) << "the first of two that are equally near";
    // Zoom has no such limit: 9 goes to the nearest end, which is 3 at level 130.
    EXPECT_EQ(getLevel(ControlRequest::Zoom, 0, 9), 130);
    // The command's own range of 140 to 150 is not used here; the value 1 goes to the top of the
    // whole channel.
    EXPECT_EQ(getLevel(ControlRequest::Pitch, 0, 1), 255) << "as for pan and tilt";
    // This is the first zoom command, from 0 to 1. Although 0.5 lies within it, a held command is
    // passed over, and the nearest value left is 2, at level 120.
    parameter.commands[6].hold = true;
    EXPECT_EQ(getLevel(ControlRequest::Zoom, 0, 0.5f), 120) << "the user couldn't let go again";
}

TEST_F(FixtureControllerModeTest, ReadsPairsOfChannels) {
    // The second argument is the channel of the low byte, here 1. The levels 0x12 and 0x34 thus
    // make 0x1234, which is 4660.
    const Parameter pan = MakeParameter(ControlRequest::Pan, ControlRequest::Position);
    levels = {0x12, 0x34};
    mode.parameters = {MakeCoarse(pan, 1), Parameter()};
    mode.ApplyLevels(fixture, levels);
    EXPECT_FLOAT_EQ(GetTarget(ControlRequest::Pan), 4660 / 65535.0f);

    levels = {0x55, 0x34};
    // With one level the pair is incomplete, so the changed high byte must not be applied on its
    // own.
    mode.ApplyLevels(fixture, std::span(levels).first(1));
    // Neither number is a channel of this mode, which has only 0 and 1. The target therefore keeps
    // its value from the first levels.
    for (const int16_t outside : {-1, 2}) {
        mode.parameters = {MakeCoarse(pan, outside), Parameter()};
        mode.ApplyLevels(fixture, levels);
    }
    EXPECT_FLOAT_EQ(GetTarget(ControlRequest::Pan), 4660 / 65535.0f);
}

TEST_F(FixtureControllerModeTest, AHeldRangeIsReleasedByTheNextLevel) {
    Parameter macro;
    Command hold = MakeParameter(ControlRequest::HoldRange).commands[0];
    hold.from = 10;
    hold.to = 20;
    // Both commands cover levels 10 to 20 of the second channel: one holds, the other sets the
    // iris to 0.9 meanwhile.
    macro.commands = {hold, hold};
    macro.commands[1].type = ControlRequest::Iris;
    macro.commands[1].fromValue = macro.commands[1].toValue = 0.9f;
    macro.commands[1].hold = true;
    mode.parameters = {MakeParameter(ControlRequest::Iris), macro};
    levels = {51, 15};
    mode.ApplyLevels(fixture, levels);
    EXPECT_FLOAT_EQ(GetTarget(ControlRequest::Iris), 0.9f);
    // Level 20 is still inside, as the end of a range belongs to it. The first channel's 102 has
    // to wait.
    levels = {102, 20};
    mode.ApplyLevels(fixture, levels);
    EXPECT_FLOAT_EQ(GetTarget(ControlRequest::Iris), 0.9f);
    // Level 25 is outside, so the first channel applies again with 102 / 255 = 0.4, although its
    // own level hasn't changed since the last call.
    levels = {102, 25};
    mode.ApplyLevels(fixture, levels);
    EXPECT_FLOAT_EQ(GetTarget(ControlRequest::Iris), 0.4f) << "the level that was there all the time";
}

TEST_F(FixtureControllerModeTest, ChannelsHaveCategories) {
    EXPECT_EQ(Parameter().GetCategory(), 0);
    const std::pair<uint32_t, uint32_t> cases[] = {
        {ControlRequest::Intensity, 1},       {ControlRequest::Shutter, 2},
        {ControlRequest::Dimmer, 3},          {ControlRequest::Emitter1, 4},
        {ControlRequest::Zoom, 11},           {ControlRequest::Tilt, 14},
        {ControlRequest::StrobeFrequency, 2}, {ControlRequest::HeadSpeed, 15},
        {ControlRequest::ExtraChannel, 0}};
    for (const auto& [type, category] : cases)
        EXPECT_EQ(MakeParameter(type).GetCategory(), category) << type;
    // The two commands belong to categories 3 and 11. A channel that mixes categories gets 0, just
    // like one without commands.
    Parameter half = MakeParameter(ControlRequest::Dimmer);
    half.commands.push_back(MakeParameter(ControlRequest::Zoom).commands[0]);
    EXPECT_EQ(half.GetCategory(), 0);
}

/// Their size tells their layout.
TEST_F(FixtureControllerModeTest, ReadsOldCommands) {
    // The rows have 18, 19, 20 and 21 bytes, one for each layout. A row that gains or loses a byte
    // would be read as another layout.
    const struct {
        std::vector<uint8_t> bytes;
        int from, to;
        uint32_t group, first, last;
        bool hold;
    } cases[] = {
        {{10, 0, 20, 1, 0, 0, 0, 0, 0, 0, 128, 63, 11, 0, 12, 0, 0, 1}, 10, 276, 0, 1, 1, true},
        {{10, 0, 20, 1, 0, 0, 0, 0, 0, 0, 128, 63, 11, 64, 12, 0, 3, 4, 1}, 10, 276, 1, 3, 4, true},
        {{10, 20, 9, 9, 0, 0, 0, 0, 0, 0, 128, 63, 11, 128, 12, 0, 3, 9, 9, 9}, 10, 20, 0, 3, 3, true},
        {{10, 0, 20, 1, 0, 0, 0, 0, 0, 0, 128, 63, 11, 64, 12, 0, 3, 1, 4, 1, 0},
         10,
         276,
         1,
         259,
         260,
         false},
    };
    ProjectDeserializationContext reading;
    for (const auto& [bytes, from, to, group, first, last, hold] : cases) {
        SCOPED_TRACE(bytes.size());
        BlockTreeWriter tree("Parameter");
        tree.Add("Cmd", bytes.data(), bytes.size());
        // Three bytes are no valid command, but under another name they must be skipped without
        // adding a command or failing.
        tree.Add("Other", bytes.data(), 3);
        const std::optional<Parameter> parameter = Parameter::DeserializeBlockTree(reading, *MakeBlock(tree));
        ASSERT_TRUE(parameter && parameter->commands.size() == 1);
        const Command& command = parameter->commands[0];
        EXPECT_EQ(command.type, ControlRequest::Tilt);
        EXPECT_EQ(command.identifier, ControlRequest::Position) << "12 in files";
        EXPECT_EQ(command.from, from);
        EXPECT_EQ(command.to, to);
        EXPECT_EQ(command.toValue, 1);
        EXPECT_EQ(command.group, group);
        EXPECT_EQ(command.first, first);
        EXPECT_EQ(command.last, last);
        EXPECT_EQ(command.hold, hold);
    }
    // These sizes are just outside 18 to 21, or empty. Each gets its own context, so that a
    // failure from one can't pass for that of the next.
    for (const size_t size : {0, 17, 22}) {
        ProjectDeserializationContext failing;
        BlockTreeWriter tree("Parameter");
        tree.Add("Cmd", std::vector<uint8_t>(size).data(), size);
        EXPECT_FALSE(Parameter::DeserializeBlockTree(failing, *MakeBlock(tree)));
        EXPECT_TRUE(failing.IsFailed()) << size;
    }
}

} // namespace
} // namespace Model::Base
