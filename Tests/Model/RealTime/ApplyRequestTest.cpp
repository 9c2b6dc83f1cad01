/*
 * Tests how control requests change the mechanical channels of a fixture, and how holding and
 * releasing them works. Apply takes a Snapshot before and after each ApplyRequest and turns the
 * difference and the result into one line of text, which the cases compare with a literal. Because
 * the text names every recorded value that changed, an unwanted side effect fails a case just as a
 * missing change does. Channels keep their state between calls, so the tables reset them for each
 * row, while the other cases build on earlier requests.
 */
#include "Model/RealTime/ApplyRequest.h"

#include "Model/RealTime/MechanicalChannels.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>
#include <sstream>

namespace Model::RealTime {
namespace {

using Request = ControlRequest;
using Result = ControlResult;

constexpr uint32_t Now = 7000;

/// Everything that requests may change, by name.
class Snapshot {
public:
    // Flattens the channels into named numbers, with cells, blades and plain lists counted from 1.
    // Wheels and heads carry no number, so the names stay distinct only with one of each, as the
    // definition below has.
    explicit Snapshot(const MechanicalChannels& channels) {
        for (size_t i = 0; i < channels.cells.GetCount(); ++i)
            AddCell("cell" + std::to_string(i + 1), channels.cells[i]);
        Add("blinder", channels.blinder);
        Add("filament", channels.filamentAngle);
        Add("iris", channels.iris);
        Add("focus", channels.focus);
        Add("framing", channels.framingRotation);
        AddAll("frost", channels.frost);
        AddAll("media", channels.media);
        AddAll("flag", channels.colorFlags);
        for (size_t i = 0; i < channels.blades.size(); ++i)
            AddAll("blade" + std::to_string(i + 1) + ".", channels.blades[i]);
        for (const MechanicalChannels::Wheel& wheel : channels.wheels) {
            AddSlots("wheel.position", wheel.position);
            AddSlots("wheel.rotation", wheel.rotation);
            Add("wheel.insertion", wheel.insertion);
            Add("wheel.orientation", wheel.orientation);
        }
        // The explicit std::string matters: adding a char to a bare literal would move a pointer
        // instead of joining text. Halves are named a and b, axes p, t and r in index order.
        for (const MechanicalChannels::Head& head : channels.heads)
            for (size_t half = 0; half < 2; ++half)
                for (size_t axis = 0; axis < 3; ++axis)
                    AddSlots(std::string("head.") + "ab"[half] + "." + "ptr"[axis], head[half][axis]);
        AddAll("extra", channels.extraChannels);
    }

    // The map sorts by name, so expected texts list changes alphabetically: p, r, t for a head,
    // not p, t, r. Both snapshots need the same definition, as at() throws for a name the earlier
    // one lacks. Numbers print with six digits, so 1/120 reads 0.00833333.
    std::string GetChangesSince(const Snapshot& before) const {
        std::ostringstream text;
        for (const auto& [name, value] : values_)
            if (before.values_.at(name) != value)
                text << (text.tellp() > 0 ? ", " : "") << name << " " << value;
        return text.str();
    }

private:
    void Add(const std::string& name, const MechanicalChannel& channel) {
        values_[name] = channel.target;
        values_[name + " held"] = channel.isHeld;
        values_[name + " limit"] = channel.speedLimit;
        values_[name + " fade"] = channel.fadeTime;
    }
    void AddSlots(const std::string& name, const MechanicalSlotChannel& channel) {
        Add(name, channel);
        values_[name + " mode"] = static_cast<float>(channel.mode);
        values_[name + " direction"] = static_cast<float>(channel.direction);
    }
    template <typename Channels>
    void AddAll(const std::string& name, const Channels& channels) {
        int number = 0;
        for (const MechanicalChannel& channel : channels)
            Add(name + std::to_string(++number), channel);
    }
    void AddCell(const std::string& name, const MechanicalChannels::Cell& cell) {
        Add(name + ".level", cell.level);
        Add(name + ".zoom", cell.zoom);
        for (size_t i = 0; i < 2; ++i) {
            const EmitterGroupState& group = cell.groups[i];
            const std::string prefix = name + "." + "ab"[i] + ".";
            AddAll(prefix + "emitter", group.emitters);
            AddAll(prefix + "rgb", group.rgb);
            AddAll(prefix + "hsi", group.hsi);
            AddAll(prefix + "xy", group.xy);
            Add(prefix + "level", group.level);
            Add(prefix + "intensity", group.intensity);
            Add(prefix + "kelvin", group.colorTemperature);
            Add(prefix + "white", group.whitePoint);
            Add(prefix + "shutter", group.shutter.channel);
            values_[prefix + "effect"] = static_cast<float>(group.shutter.effect);
            values_[prefix + "frequency"] = group.shutter.frequency;
            values_[prefix + "duration"] = group.shutter.flashDuration;
            values_[prefix + "fraction"] = group.shutter.flashFraction;
            values_[prefix + "mode"] = static_cast<float>(group.colorMode);
            values_[prefix + "mode held"] = group.isColorModeHeld;
        }
    }

    std::map<std::string, float> values_;
};

/// Two cells, a wheel of eight slots, a head, two extra channels.
class ApplyRequestTest : public testing::Test {
protected:
    ApplyRequestTest() {
        definition_.cells.resize(2);
        // A request of type 7 picks a point in this range: 0.5 gives 0.05.
        definition_.flashDurations = {0, 0.1f};
        // The expected speed limits follow from these times. At 0.5 the position gets 8 slots / 2
        // = 4 and the rotation 360 / 3 = 120; the slowest spin is 8 / 64 = 0.125 and the fastest
        // rotation spin 360 / 1 = 360.
        definition_.wheels.push_back({.slotCount = 8,
                                      .turnTime = 2,
                                      .fastestSpinTime = 4,
                                      .slowestSpinTime = 64,
                                      .rotationTime = 3,
                                      .fastestRotationSpinTime = 1,
                                      .slowestRotationSpinTime = 36});
        definition_.heads.resize(1);
        definition_.extraChannelCount = 2;
        // The definition must be complete by now, since the channels take their layout from it;
        // Reset then gives them their starting values.
        channels_.SetDefinition(definition_);
        channels_.Reset(definition_);
    }

    /// What changed, and the number of the result.
    std::string Apply(const Request& request, float value) {
        // Must be taken before the request runs. If nothing changes the text is empty, and the
        // line is just the arrow and the number with a space in front.
        const Snapshot before(channels_);
        const Result result = ApplyRequest(request, value, Now, definition_, channels_);
        return Snapshot(channels_).GetChangesSince(before) + " -> " +
               std::to_string(static_cast<int>(result));
    }

    void Release(const Request& request) { ReleaseRequest(request, definition_, channels_); }

    MechanicalDefinition definition_;
    MechanicalChannels channels_;
};

// The defaults address the first item of the first group without a hold. Items count from 1, but
// groups from 0: group 1 is b in the snapshot, and group 2 is refused.
Request MakeRequest(uint32_t type, uint32_t identifier = 0, uint16_t first = 1, uint16_t last = 1,
                    uint8_t group = 0, bool hold = false) {
    return {type, identifier, 0, group, first, last, hold};
}

TEST_F(ApplyRequestTest, EveryTypeSetsItsFeature) {
    // A range is cut to what exists: frost 2 to 9 sets only 2 and 3. One that lies wholly outside,
    // such as extra channel 3 of 2, or runs backwards, such as cells 2 to 1, gives 0.
    const struct {
        // For emitters, heads and wheels the identifier names a mode that must match the current
        // one. After a reset that is 80 for colour and 40 for movement, so type 1 with 82 and type
        // 11 with 41 give 0.
        Request request;
        // Slots count from 1 in a request and from 0 in the channel, and they wrap: 3.5 becomes
        // 2.5, 0 becomes 7, and 9 becomes 0, where the wheel already stands. Angles wrap too, -90
        // to 270. NAN and infinity are refused.
        float value;
        // In the result, 0 means refused, 2 that a mode changed, and 1 that the request was
        // accepted, even if it had no effect.
        std::string expected; ///< What changed, and the result.
    } cases[] = {
        // The fixture
        {MakeRequest(2), 0.5f, "blinder 0.5 -> 1"},
        {MakeRequest(4), 0.5f, "iris 0.5 -> 1"},
        {MakeRequest(8), 0.5f, "focus 0.5 -> 1"},
        {MakeRequest(20), 0.5f, "flag1 0.5 -> 1"},
        {MakeRequest(21), 0.5f, "flag2 0.5 -> 1"},
        {MakeRequest(22), 0.5f, "flag3 0.5 -> 1"},
        {MakeRequest(23), 0.5f, "flag4 0.5 -> 1"},
        {MakeRequest(24), 0.5f, "flag5 0.5 -> 1"},
        {MakeRequest(25), 45, "filament 45 -> 1"},
        {MakeRequest(70), 2, "media1 2 -> 1"},
        {MakeRequest(71), 2, "media2 2 -> 1"},
        {MakeRequest(72), 2, "media3 2 -> 1"},
        {MakeRequest(73), 2, "media4 2 -> 1"},
        {MakeRequest(74), 2, "media5 2 -> 1"},
        {MakeRequest(75), 2, "media6 2 -> 1"},
        {MakeRequest(76), 2, "media7 2 -> 1"},
        {MakeRequest(77), 2, "media8 2 -> 1"},
        {MakeRequest(6, 0, 2, 9), 0.5f, "frost2 0.5, frost3 0.5 -> 1"},
        {MakeRequest(50, 0, 4, 5), 0.5f, "blade4.1 0.5 -> 1"},
        {MakeRequest(51), 30, "blade1.2 30 -> 1"},
        {MakeRequest(52), 0.5f, "blade1.3 0.5 -> 1"},
        {MakeRequest(53), 0.5f, "blade1.4 0.5 -> 1"},
        {MakeRequest(54), 30, "framing 30 -> 1"},
        {MakeRequest(200, 0, 2, 2), 0.5f, "extra2 0.5 -> 1"},
        {MakeRequest(200, 0, 3, 3), 0.5f, " -> 0"},

        // Cells
        {MakeRequest(5, 0, 1, 2), 0.5f, "cell1.zoom 0.5, cell2.zoom 0.5 -> 1"},
        {MakeRequest(111, 0, 2, 2), 0.5f, "cell2.level 0.5 -> 1"},
        {MakeRequest(1, 80), 0.5f, "cell1.a.emitter1 0.5 -> 1"},
        {MakeRequest(1, 82), 0.5f, " -> 0"},
        {MakeRequest(1, 80, 3, 3), 0.5f, " -> 0"},
        {MakeRequest(1, 80, 2, 1), 0.5f, " -> 0"},
        {MakeRequest(1, 80, 1, 1, 2), 0.5f, " -> 0"},
        {MakeRequest(100, 80), 0.5f, "cell1.a.emitter2 0.5 -> 1"},
        {MakeRequest(107, 80, 1, 1, 1), 0.5f, "cell1.b.emitter9 0.5 -> 1"},
        {MakeRequest(110), 0.5f, "cell1.a.intensity 0.5 -> 1"},
        {MakeRequest(119, 0, 1, 1, 1), 0.5f, "cell1.b.level 0.5 -> 1"},
        {MakeRequest(112, 87), 0, "cell1.a.mode 87 -> 2"},
        {MakeRequest(112, 80), 0, " -> 1"},
        {MakeRequest(117, 80), 5000, "cell1.a.white 5000 -> 1"},
        {MakeRequest(113, 81), 5000, " -> 0"},

        // Shutters
        {MakeRequest(3, 31), 0, "cell1.a.shutter 1 -> 1"},
        {MakeRequest(3, 32), 0, "cell1.a.effect 1 -> 1"},
        {MakeRequest(3, 33), 0, "cell1.a.effect 10 -> 1"},
        {MakeRequest(3, 34), 0, "cell1.a.effect 2 -> 1"},
        {MakeRequest(3, 35), 0, "cell1.a.effect 5 -> 1"},
        {MakeRequest(3, 36), 0, "cell1.a.effect 3 -> 1"},
        {MakeRequest(3, 37), 0, "cell1.a.effect 4 -> 1"},
        {MakeRequest(3, 38), 0, "cell1.a.effect 6 -> 1"},
        {MakeRequest(3, 39), 0, " -> 0"},
        {MakeRequest(7), 0.5f, "cell1.a.duration 0.05 -> 1"},
        {MakeRequest(26), 0.9f, "cell1.a.frequency 10 -> 1"},
        {MakeRequest(27), 0, "cell1.a.frequency -1 -> 1"},
        {MakeRequest(28), 0, "cell1.a.frequency -2 -> 1"},
        {MakeRequest(29), 0.25f, "cell1.a.duration 0.25, cell1.a.fraction 0.25 -> 1"},

        // Heads
        {MakeRequest(9, 61), 0, "head.a.t direction 61 -> 1"},
        {MakeRequest(19, 61), 0, "head.a.p direction 61 -> 1"},
        {MakeRequest(10, 40), 0.75f, "head.a.p 0.75 -> 1"},
        {MakeRequest(11, 40, 1, 1, 1), 0.75f, "head.b.t 0.75 -> 1"},
        {MakeRequest(11, 41), 0.75f, " -> 0"},
        {MakeRequest(12), 0.75f, "head.a.r 0.75 -> 1"},
        {MakeRequest(13, 40), 3, "head.a.p fade 3, head.a.r fade 3, head.a.t fade 3 -> 1"},
        {MakeRequest(14, 40), 0, " -> 1"},
        {MakeRequest(14, 47), 0, "head.a.p mode 47 -> 2"},
        {MakeRequest(16, 47), 0, "head.a.t mode 47 -> 2"},
        {MakeRequest(15, 40), 1, "head.a.p limit 0.5 -> 1"},
        {MakeRequest(15, 40), -1, "head.a.p limit -1 -> 1"},
        {MakeRequest(15, 47), 1, " -> 0"},
        {MakeRequest(17, 40), 0, "head.a.t limit 0.00833333 -> 1"},
        {MakeRequest(18, 40, 1, 1, 1), 1, "head.a.p limit 0.5, head.a.t limit 0.5 -> 1"},

        // Wheels
        {MakeRequest(30, 40), 0, " -> 1"},
        {MakeRequest(30, 47), 0, "wheel.position mode 47 -> 2"},
        {MakeRequest(31, 40), 3.5f, "wheel.position 2.5 -> 1"},
        {MakeRequest(31, 40), 0, "wheel.position 7 -> 1"},
        {MakeRequest(31, 40), 9, " -> 1"},
        {MakeRequest(31, 47), 3, " -> 0"},
        {MakeRequest(32, 40), 0.5f, "wheel.position limit 4 -> 1"},
        {MakeRequest(32, 40), -1, "wheel.position limit -1 -> 1"},
        {MakeRequest(33, 61), 0, "wheel.position direction 61 -> 1"},
        {MakeRequest(34), 0, "wheel.insertion 0 -> 1"},
        {MakeRequest(35), 90, "wheel.orientation 90 -> 1"},
        {MakeRequest(40, 47), 0, "wheel.rotation mode 47 -> 2"},
        {MakeRequest(41, 40), -90, "wheel.rotation 270 -> 1"},
        {MakeRequest(42, 40), 0.5f, "wheel.rotation limit 120 -> 1"},
        {MakeRequest(43, 61), 0, "wheel.rotation direction 61 -> 1"},

        {MakeRequest(190), 1, " -> 0"},
        {MakeRequest(0), 1, " -> 0"},
        {MakeRequest(2), NAN, " -> 0"},
        {MakeRequest(2), std::numeric_limits<float>::infinity(), " -> 0"},
    };
    for (const auto& [request, value, expected] : cases) {
        channels_.Reset(definition_);
        EXPECT_EQ(Apply(request, value), expected) << "type " << request.type << ", " << request.identifier;
    }
}

/// The types that mix a colour in a mode of their own.
TEST_F(ApplyRequestTest, ColorsCountInTheirMode) {
    const struct {
        uint32_t type;
        uint32_t mode;
        std::string channel;
    } cases[] = {
        {113, 81, "kelvin"}, {113, 86, "kelvin"}, {114, 82, "rgb1"}, {115, 84, "rgb2"},
        {116, 82, "rgb3"},   {120, 83, "hsi1"},   {121, 85, "hsi2"}, {122, 83, "hsi3"},
        {123, 87, "xy1"},    {124, 87, "xy2"},    {125, 87, "xy3"},
    };
    // Each type is tried twice. Before its mode is chosen it must be refused without a trace;
    // after the mode request the same call sets the channel. Some channels serve two modes, as
    // kelvin does for 81 and 86.
    for (const auto& [type, mode, channel] : cases) {
        channels_.Reset(definition_);
        EXPECT_EQ(Apply(MakeRequest(type, mode), 0.5f), " -> 0") << type;
        Apply(MakeRequest(Request::ColorMode, mode), 0);
        EXPECT_EQ(Apply(MakeRequest(type, mode), 0.5f), "cell1.a." + channel + " 0.5 -> 1") << type;
    }
    // Another mode gives up the temperature.
    channels_.Reset(definition_);
    Apply(MakeRequest(112, 81), 0);
    Apply(MakeRequest(113, 81), 5000);
    // Had the 5000 stayed, it would show up again on return to mode 81.
    EXPECT_EQ(Apply(MakeRequest(112, 80), 0), "cell1.a.kelvin 0, cell1.a.mode 80 -> 2");
}

TEST_F(ApplyRequestTest, SpinsHaveTheirOwnSpeeds) {
    Apply(MakeRequest(30, 47), 0);
    Apply(MakeRequest(40, 47), 0);
    EXPECT_EQ(Apply(MakeRequest(32, 47), 0), "wheel.position limit 0.125 -> 1");
    EXPECT_EQ(Apply(MakeRequest(42, 47), 1), "wheel.rotation limit 360 -> 1");
    // To a slot it goes at full speed again.
    EXPECT_EQ(Apply(MakeRequest(30, 40), 0), "wheel.position limit 0, wheel.position mode 40 -> 2");
    Apply(MakeRequest(15, 40), 1);
    // The head is already in mode 40, so the result is 1 and not 2, yet the limit of 0.5 set just
    // before is still cleared.
    EXPECT_EQ(Apply(MakeRequest(14, 40), 0), "head.a.p limit 0 -> 1");
}

TEST_F(ApplyRequestTest, WhatIsHeldIgnoresOthersUntilItsRelease) {
    for (const uint32_t type :
         {1, 2, 4, 5, 6, 8, 20, 24, 25, 70, 72, 74, 75, 77, 100, 107, 110, 111, 114, 119}) {
        channels_.Reset(definition_);
        // Type 114 needs the RGB mode; the other types here work in the mode that follows a reset.
        const uint32_t mode = type == 114 ? Request::RgbColor : Request::EmitterLevels;
        const Request holding = MakeRequest(type, mode, 1, 1, 0, true);
        // No mode request comes first, so for type 114 the holding request has to switch the mode
        // itself.
        Apply(holding, 0.25f);
        EXPECT_EQ(channels_.Find(type, 1)->target, 0.25f) << type;
        // An ignored request still reports 1; only the unchanged target shows that the hold won.
        EXPECT_EQ(Apply(MakeRequest(type, mode), 0.75f), " -> 1") << type;
        Release(holding);
        EXPECT_EQ(channels_.cells[0].groups[0].colorMode, Request::EmitterLevels);
        EXPECT_FALSE(channels_.cells[0].groups[0].isColorModeHeld);
        EXPECT_FALSE(channels_.Find(type, 1)->isHeld) << type;
        // Releasing type 114 has put the mode back to emitter levels, so RGB must be chosen again
        // before an ordinary request can count.
        Apply(MakeRequest(Request::ColorMode, mode), 0);
        Apply(MakeRequest(type, mode), 0.75f);
        EXPECT_EQ(channels_.Find(type, 1)->target, 0.75f) << type;
    }
    // These have no hold.
    for (const uint32_t type : {30, 31, 32, 33, 34, 35, 40, 41, 42, 43, 50, 51, 52, 53, 54, 200})
        EXPECT_EQ(Apply(MakeRequest(type, 40, 1, 1, 0, true), 0.5f), " -> 0") << type;

    // The shutter and what belongs to it
    const Request close = MakeRequest(Request::Shutter, Request::CloseShutter, 1, 1, 0, true);
    // Holding the shutter also locks what belongs to it: neither opening it nor a new frequency of
    // type 26 gets through.
    Apply(close, 0);
    EXPECT_EQ(Apply(MakeRequest(3, 30), 0), " -> 1");
    EXPECT_EQ(Apply(MakeRequest(26), 0.5f), " -> 1");
    // The hold came from a shutter request, but releasing type 26 ends it as well, so the hold
    // belongs to the whole shutter and not to one type.
    Release(MakeRequest(26));
    EXPECT_EQ(Apply(MakeRequest(3, 30), 0), "cell1.a.shutter 0 -> 1");

    // The colour mode
    const Request hsi = MakeRequest(Request::ColorMode, Request::HsiColor, 1, 1, 0, true);
    Apply(hsi, 0);
    EXPECT_EQ(Apply(MakeRequest(112, 82), 0), " -> 1");
    Release(hsi);
    // Release does not leave the held mode in place; it falls back to emitter levels.
    EXPECT_EQ(channels_.cells[0].groups[0].colorMode, Request::EmitterLevels);
}

TEST_F(ApplyRequestTest, ALevelBeginsTheSingleFlashAnew) {
    ShutterState& shutter = channels_.cells[0].groups[0].shutter;
    Apply(MakeRequest(3, 33), 0);
    // Cleared by hand, because the request before has already been given the time Now; only a
    // restart by the level can bring it back.
    shutter.requestTime = 0;
    Apply(MakeRequest(1, 80), 1);
    EXPECT_EQ(shutter.requestTime, Now);
    // A strobe goes on where it is.
    Apply(MakeRequest(3, 32), 0);
    const uint32_t phase = shutter.phase;
    // Called directly because Apply passes a fixed time. The same strobe is asked for again 123
    // later, and its phase must not jump.
    ApplyRequest(MakeRequest(3, 32), 0, Now + 123, definition_, channels_);
    EXPECT_EQ(shutter.phase, phase);
}

} // namespace
} // namespace Model::RealTime
