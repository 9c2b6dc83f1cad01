/*
 * Translates between the level of one DMX channel and what it makes a fixture do. Apply sends the
 * commands whose range contains the level, and remembers the last value and a held range between
 * calls. For the reverse, FindNearestValue tells which value the channel can reach and FindLevel
 * turns that value into a level; both judge commands through GetUse, so they agree on which ones
 * count. The rest sorts channels into categories and converts the stored forms, where Repair fills
 * in what some files lack.
 */
#include "Model/Base/Fixtures/FixtureControllerParameter.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Model/Base/Fixtures/FeatureDefinition.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::String;
using RealTime::ControlRequest;
using RealTime::ControlResult;
using Command = FixtureControllerParameter::Command;

namespace {

namespace Since {
// Versions are compared as plain numbers, so 230000004 lies before 2019000012, and a record new
// enough for variants has long indexes as well.
constexpr uint32_t LongIndexes = 230000004;
constexpr uint32_t Variant = 2019000012;
} // namespace Since

// From a request to the level

/// 0 to 1; what is no number becomes 0, too.
float LimitPart(float part) {
    // The order of the arguments matters: std::max returns its first one when the comparison
    // fails, as it does for NaN, so the 0 has to stand first.
    return std::min(std::max(0.0f, part), 1.0f);
}

/// How a command serves a request of its kind.
enum class Use {
    None,
    Anywhere, ///< Every level of it does.
    Between,  ///< It has a level for each value between its ends.
    Whole,    ///< Its channel runs from 0 to 1, whatever the command says.
};

Use GetUse(const Command& command, const ControlRequest& request) {
    // Leaves out holding commands for FindNearestValue and FindLevel alike.
    if (command.hold || command.type != request.type || command.group != request.group)
        return Use::None;
    // A command for 1 to 8 covers a request for 3 to 4 without being the same. One for 3 alone
    // doesn't cover it: a request isn't served in part.
    const bool covers = command.first <= request.first && request.last <= command.last;
    const bool isSame = command.first == request.first && command.last == request.last;
    const bool isOfIdentifier = command.identifier == request.identifier;
    const auto useIf = [](bool condition, Use use) { return condition ? use : Use::None; };
    switch (request.type) {
    case ControlRequest::Shutter:
        return useIf(isOfIdentifier && covers, Use::Anywhere);
    case ControlRequest::StrobeOpen:
    case ControlRequest::StrobeClosed:
        return useIf(covers, Use::Anywhere);
    case ControlRequest::WheelMode:
        return useIf(isOfIdentifier && isSame, Use::Anywhere);
    case ControlRequest::WheelPosition:
        return useIf(isOfIdentifier && isSame, Use::Between);
    // The last index, the identifier and the command's own range play no part here; FindLevel
    // spreads the value over the full channel.
    case ControlRequest::Pan:
    case ControlRequest::Tilt:
    case ControlRequest::Pitch:
        return useIf(command.first == request.first, Use::Whole);
    case ControlRequest::ExtraChannel:
        return useIf(isSame, Use::Whole);
    // The identifier isn't compared for these types, and those that IsGradual rejects can't be
    // requested through a channel.
    default:
        return useIf(covers && FeatureDefinition::IsGradual(request.type), Use::Between);
    }
}

// The values may run downwards, as from 1 to 0, hence the minmax. Both ends count as inside, so
// FindLevel accepts an end that FindNearestValue has offered.
bool IsBetweenEnds(const Command& command, float value) {
    const auto [low, high] = std::minmax(command.fromValue, command.toValue);
    return low <= value && value <= high;
}

// Records

/// Some files leave out the index of the first cell or head, and have another identifier for its position.
void Repair(Command& command, bool withShutters) {
    const uint32_t type = command.type;
    bool hasIndex = ControlRequest::Emitter1 <= type && type <= ControlRequest::Emitter8;
    switch (type) {
    case ControlRequest::Pan:
    case ControlRequest::Tilt:
    case ControlRequest::Pitch:
        if (command.identifier == 12)
            command.identifier = ControlRequest::Position;
        hasIndex = true;
        break;
    case ControlRequest::StrobeFrequency:
    case ControlRequest::StrobeOpen:
    case ControlRequest::StrobeClosed:
    case ControlRequest::FlashFraction:
        // Deserialize asks for this and DeserializeBlockTree doesn't, so the same zero indexes
        // stay 0 when they come from a block.
        hasIndex = withShutters;
        break;
    case ControlRequest::Dimmer:
    case ControlRequest::Shutter:
    case ControlRequest::Zoom:
    case ControlRequest::FlashDuration:
    case ControlRequest::Intensity:
    case ControlRequest::ColorTemperature:
    case ControlRequest::GroupLevel:
    case ControlRequest::Hue:
    case ControlRequest::Saturation:
        hasIndex = true;
        break;
    }
    // Both have to be 0; a command from 0 to 4 stays as it is. Left at 0 and 0, a command wouldn't
    // cover a request for index 1 in GetUse.
    if (hasIndex && command.first == 0 && command.last == 0)
        command.first = command.last = 1;
}

// The word 16389 is 16384 + 5 and gives group 1 and type 5. Command::Serialize packs the two in
// the same way.
void SetTypeAndGroup(Command& command, uint16_t word) {
    command.type = word & 0x3FFF;
    command.group = static_cast<uint8_t>(word >> 14);
}

} // namespace

// From levels to the fixture

float Command::GetValue(uint32_t value) const {
    // A range of a single level would divide 0 by 0 below.
    if (from == to)
        return fromValue;
    // The subtraction is unsigned and would wrap for a value below the range. In a range from 10
    // to 20 with values from 0 to 1, level 15 gives 0.5.
    const float part = static_cast<float>(value - from) / static_cast<float>(to - from);
    return fromValue + (toValue - fromValue) * part;
}

bool FixtureControllerParameter::Apply(Fixture& fixture, RealTime::MechanicalHandlerLock& lock,
                                       uint32_t value, bool isForced) {
    // NoValue is negative and equals no level, so the first value after a reset passes even when
    // it isn't forced.
    if (!isForced && static_cast<int32_t>(value) == lastValue_)
        return false;
    bool hasModeChanged = false;
    // The old range is released before the commands of the new value run, so that they don't meet
    // features still held by it. This counts as a change of mode, which makes ApplyLevels send the
    // other channels again.
    if (heldRange_ && (value < heldRange_->from || value > heldRange_->to)) {
        lock.Acquire(fixture);
        for (const Command& command : commands) {
            // Just the ends of the range were kept, so the commands to release are found by
            // comparing both ends.
            if (command.from == heldRange_->from && command.to == heldRange_->to)
                fixture.ReleaseHolds(command);
        }
        heldRange_.reset();
        hasModeChanged = true;
    }
    // Ranges may overlap: each command that contains the value takes its turn, in list order. A
    // value outside of all ranges does nothing here but is still remembered.
    for (const Command& command : commands) {
        if (!command.Contains(value))
            continue;
        // A HoldRange command isn't sent to the fixture; it sets the range that a later value has
        // to leave.
        if (command.type == ControlRequest::HoldRange)
            heldRange_ = {command.from, command.to};
        else if (fixture.ApplyControl(lock, command, fixture.GetCommandValue(command, value)) ==
                 ControlResult::SelectionChanged)
            hasModeChanged = true;
    }
    lastValue_ = static_cast<int32_t>(value);
    return hasModeChanged;
}

// The fixture itself isn't touched: a held range is forgotten without a call to ReleaseHolds.
void FixtureControllerParameter::ResetRunState() {
    lastValue_ = NoValue;
    heldRange_.reset();
}

// From a request to the level

std::optional<float> FixtureControllerParameter::FindNearestValue(const ControlRequest& request,
                                                                  float wanted) const {
    std::optional<float> best;
    const auto offer = [&](float value) {
        if (!best || std::abs(value - wanted) < std::abs(*best - wanted))
            best = value;
    };
    for (const Command& command : commands) {
        const Use use = GetUse(command, request);
        if (use == Use::None)
            continue;
        // For Anywhere and Whole the wanted value passes unchanged. FindLevel then ignores it for
        // the former and limits it to 0 to 1 for the latter.
        if (use != Use::Between || IsBetweenEnds(command, wanted))
            return wanted;
        // When a range misses the wanted value, one of its ends is the nearest it can do. With
        // ranges of 0 to 0.4 and 0.8 to 1, a wanted 0.5 gives 0.4.
        offer(command.fromValue);
        offer(command.toValue);
    }
    // Another frame of a wheel is no substitute.
    if (best && request.type == ControlRequest::WheelPosition && std::abs(*best - wanted) > 0.5f)
        return std::nullopt;
    return best;
}

// The first command that serves the request decides. A Between command that misses the value is
// passed over, so pass a value that FindNearestValue gave; another one may find no level.
std::optional<uint32_t> FixtureControllerParameter::FindLevel(const ControlRequest& request,
                                                              float value) const {
    for (const Command& command : commands) {
        const Use use = GetUse(command, request);
        // The value has no say here, and the start of the range stands for the whole of it.
        if (use == Use::Anywhere)
            return command.from;
        // Cut off, not rounded: 0.5 gives 127 on a single channel and 32767 on a coarse one.
        if (use == Use::Whole)
            return static_cast<uint32_t>(LimitPart(value) * (resolution == Resolution::Single ? 255 : 65535));
        if (use == Use::Between && IsBetweenEnds(command, value)) {
            // Equal ends would divide by 0; the start of the range then serves. With descending
            // values both differences change their sign, so the part still runs from 0 to 1.
            const float part = command.fromValue == command.toValue
                                   ? 0
                                   : (value - command.fromValue) / (command.toValue - command.fromValue);
            // Adding 0.5 rounds to the nearest level: in a range from 10 to 20 with values from 0
            // to 1, 0.26 gives 13.1 and so 13.
            return static_cast<uint32_t>(
                command.from + LimitPart(part) * static_cast<float>(command.to - command.from) + 0.5f);
        }
    }
    return std::nullopt;
}

uint32_t FixtureControllerParameter::GetCategory() const {
    using enum ControlRequest::Type;
    // The result is the position of a list plus 1, so a list put in between would renumber those
    // after it. The first match wins where a type stands in two lists: StrobeFrequency alone gives
    // 2. One command each of StrobeFrequency, PanSpeed and HeadSpeed has no majority in an earlier
    // list and gives 15.
    static const std::vector<uint32_t> Categories[] = {
        {CellLevel, Intensity, Blinder},
        {Shutter, StrobeFrequency, StrobeOpen, StrobeClosed, FlashDuration, FlashFraction},
        {Dimmer},
        {Emitter1},     // Red
        {Emitter1 + 1}, // Green
        {Emitter1 + 2}, // Blue
        {CyanFlag, MagentaFlag, YellowFlag},
        {WhitePoint, WarmFlag, ColdFlag},
        {WheelMode, WheelPosition, WheelSpeed, WheelDirection, WheelInsertion, WheelOrientation,
         WheelRotationMode, WheelRotation, WheelRotationSpeed, WheelRotationDirection},
        {Iris},
        {Zoom},
        {Focus},
        {Frost},
        {Pan, PanMode, PanSpeed, PanDirection, Tilt, TiltMode, TiltSpeed, TiltDirection, Pitch},
        {StrobeFrequency, PanSpeed, TiltSpeed, HeadSpeed, HeadFadeTime},
    };
    const auto isMostly = [this](const std::vector<uint32_t>& types) {
        const auto count = std::ranges::count_if(commands, [&types](const Command& command) {
            return std::ranges::find(types, command.type) != types.end();
        });
        // Three of four commands are enough, two aren't. Without commands 0 > 0 fails for every
        // list, and the category is 0.
        return 2 * static_cast<size_t>(count) > commands.size();
    };
    const auto found = std::ranges::find_if(Categories, isMostly);
    return found == std::end(Categories) ? 0 : static_cast<uint32_t>(found - std::begin(Categories)) + 1;
}

// Records

void Command::Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    // Type and identifier have to fit into 14 bits, as group and variant go into the two bits
    // above them.
    const uint32_t storedVariant = context.version >= Since::Variant ? variant : 0;
    writer.Write<uint16_t>(from);
    writer.Write<uint16_t>(to);
    writer.Write<float>(fromValue);
    writer.Write<float>(toValue);
    writer.Write<uint16_t>(static_cast<uint16_t>(group << 14 | type));
    writer.Write<uint16_t>(static_cast<uint16_t>(storedVariant << 14 | identifier));
    for (const uint16_t index : {first, last}) {
        // An index of 300 becomes 255 in the short form; a plain cast would turn it into 44.
        if (context.version >= Since::LongIndexes)
            writer.Write<uint16_t>(index);
        else
            writer.Write<uint8_t>(static_cast<uint8_t>(std::min<uint16_t>(index, 255)));
    }
    writer.Write<bool>(hold);
}

Command Command::Deserialize(const ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    Command command;
    command.from = reader.Read<uint16_t>();
    command.to = reader.Read<uint16_t>();
    command.fromValue = reader.Read<float>();
    command.toValue = reader.Read<float>();
    SetTypeAndGroup(command, reader.Read<uint16_t>());
    // The mask drops the variant: variant 1 with identifier 3 is stored as 16387 and would
    // otherwise be read as that identifier.
    command.identifier = reader.Read<uint16_t>() & 0x3FFF;
    for (uint16_t* const index : {&command.first, &command.last})
        *index = context.version >= Since::LongIndexes ? reader.Read<uint16_t>() : reader.Read<uint8_t>();
    command.hold = reader.Read<bool>();
    Repair(command, true);
    return command;
}

/// The size tells the layout. Numbers are u16 where no other type stands:
///
///   18: from | to | f32, f32 values | type | identifier | u8 index | u8 hold
///   19: from | to | f32, f32 values | type and group | identifier | u8 first | u8 last | u8 hold
///   20: u8 from | u8 to | 2 bytes | f32, f32 values | type and hold (the upper bit) | identifier | u8 index
///       | 3 bytes
///   21: from | to | f32, f32 values | type and group | identifier | first | last | u8 hold
std::optional<Command> Command::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block) {
    if (block.GetName() != U"Cmd")
        return std::nullopt;
    const uint32_t size = block.GetBytes().GetCount();
    // Refused before reading, because the branches below would take an unknown size for the layout
    // of 18 bytes.
    if (size < 18 || size > 21) {
        context.SetFailure({});
        return std::nullopt;
    }
    Core::IO::MemoryStreamReader reader(block.GetBytes().GetData(), size);
    Command command;
    if (size == 20) {
        command.from = reader.Read<uint8_t>();
        command.to = reader.Read<uint8_t>();
        // Steps over the two bytes before the values.
        reader.Read<uint16_t>();
    } else {
        command.from = reader.Read<uint16_t>();
        command.to = reader.Read<uint16_t>();
    }
    command.fromValue = reader.Read<float>();
    command.toValue = reader.Read<float>();
    const auto type = reader.Read<uint16_t>();
    command.identifier = reader.Read<uint16_t>();
    if (size == 21) {
        command.first = reader.Read<uint16_t>();
        command.last = reader.Read<uint16_t>();
    } else {
        // Layouts of 18 and 20 bytes have one index, which becomes both ends of the span.
        command.first = reader.Read<uint8_t>();
        command.last = size == 19 ? reader.Read<uint8_t>() : command.first;
    }
    command.type = type;
    if (size == 19 || size == 21)
        SetTypeAndGroup(command, type);
    // Here the upper bit of the type is the hold flag: 0x8005 is type 5 with hold set. The last 3
    // bytes stay unread.
    if (size == 20) {
        command.type = type & 0x7FFF;
        command.hold = type >> 15;
    } else {
        command.hold = reader.Read<bool>();
    }
    Repair(command, false);
    return command;
}

void FixtureControllerParameter::Serialize(const ProjectSerializationContext& context,
                                           Core::IO::StreamWriter& writer) const {
    writer.WriteString(name);
    // The enum takes 32 bits in memory but one byte in the record.
    writer.Write<uint8_t>(static_cast<uint8_t>(resolution));
    writer.Write<int16_t>(fineChannel);
    writer.Write<uint32_t>(static_cast<uint32_t>(commands.size()));
    for (const Command& command : commands)
        command.Serialize(context, writer);
}

FixtureControllerParameter FixtureControllerParameter::Deserialize(ProjectDeserializationContext& context,
                                                                   Core::IO::StreamReader& reader) {
    FixtureControllerParameter parameter;
    parameter.name = reader.ReadString();
    // A number without an enumerator is kept as it is; the mode then finds no value for this
    // channel.
    parameter.resolution = Resolution{reader.Read<uint8_t>()};
    parameter.fineChannel = reader.Read<int16_t>();
    const auto count = reader.Read<uint32_t>();
    // No memory is reserved for the count, and a failed reader ends the loop. The parameter is
    // returned in either case, so the caller has to check the reader.
    while (parameter.commands.size() < count && !reader.IsFailed())
        parameter.commands.push_back(Command::Deserialize(context, reader));
    return parameter;
}

std::optional<FixtureControllerParameter>
FixtureControllerParameter::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                 const Core::IO::BlockTree& block) {
    if (block.GetName() != U"Parameter")
        return std::nullopt;
    FixtureControllerParameter parameter;
    block.GetString(context, U"Name", parameter.name);
    block.GetValue(context, U"Type", parameter.resolution);
    block.GetValue(context, U"OSBPI", parameter.fineChannel);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        // Nothing comes back both for a block of another name and for a failure; the context tells
        // them apart below. One bad command thus discards the parameter and, through the same
        // context, the mode.
        if (const std::optional<Command> command = Command::DeserializeBlockTree(context, *child))
            parameter.commands.push_back(*command);
    }
    if (context.IsFailed())
        return std::nullopt;
    return parameter;
}

} // namespace Model::Base
