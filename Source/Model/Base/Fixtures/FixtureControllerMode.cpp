/*
 * Carries one mode between DMX levels, requests and stored records. ApplyLevels joins coarse and
 * fine bytes through GetValue and hands the result to the parameter of that channel.
 * ExpressRequest goes the other way: it asks the parameters for the nearest value they offer, then
 * has one of them turn it into a level. The position of a parameter in the list is its channel
 * offset, so both readers keep the stored order.
 */
#include "Model/Base/Fixtures/FixtureControllerMode.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Format;
using Core::Types::String;
using Parameter = FixtureControllerParameter;

namespace {

namespace Since {
constexpr uint32_t Attributes = 2021000027;
} // namespace Since

} // namespace

String FixtureControllerMode::GetFullName() const {
    String text = name;
    String version;
    // Versions are gathered apart and come last, wherever they stand in the list. A flag shows its
    // bare key when its value is "true" and leaves no trace otherwise.
    for (const Attribute& attribute : attributes) {
        if (attribute.key == U"Version")
            version = version + Format(U" {0}", attribute.value);
        else if (attribute.kind != Attribute::Kind::Flag)
            text = text + Format(U" [{0}={1}]", attribute.key, attribute.value);
        else if (attribute.value == U"true")
            text = text + Format(U" [{0}]", attribute.key);
    }
    return text + version;
}

String FixtureControllerMode::GetLabel() const {
    return GetFullName() +
           Format(parameters.size() > 1 ? String(U" ({0} chs)") : U" ({0} ch)", parameters.size());
}

// Levels

std::optional<uint32_t> FixtureControllerMode::GetValue(size_t channel,
                                                        std::span<const uint8_t> levels) const {
    // Neither index is checked here; the loop in ApplyLevels keeps the channel below both sizes.
    const Parameter& parameter = parameters[channel];
    if (parameter.resolution == Parameter::Resolution::Single)
        return levels[channel];
    // The fine channel may belong to the mode and still lie past the last level. With 4 levels, a
    // coarse channel 3 whose fine channel is 4 has no value, rather than one made of half the
    // data.
    const bool isWhole =
        HasFineChannel(parameter) && static_cast<size_t>(parameter.fineChannel) < levels.size();
    if (!isWhole)
        return std::nullopt;
    // Levels of 128 and 64 give 128 * 256 + 64 = 32832.
    return levels[channel] << 8 | levels[parameter.fineChannel];
}

// A resolution other than Single and Coarse fails here too, so GetValue has no value for such a
// channel and ExpressRequest refuses it.
bool FixtureControllerMode::HasFineChannel(const Parameter& parameter) const {
    return parameter.resolution == Parameter::Resolution::Coarse && parameter.fineChannel >= 0 &&
           static_cast<size_t>(parameter.fineChannel) < parameters.size();
}

void FixtureControllerMode::ApplyLevels(Fixture& fixture, std::span<const uint8_t> levels) {
    RealTime::MechanicalHandlerLock lock;
    const auto applyAll = [&](bool isForced) {
        bool hasModeChanged = false;
        for (size_t i = 0; i < parameters.size() && i < levels.size(); ++i) {
            // The |= runs Apply even after an earlier channel has reported a change; a
            // short-circuiting || would skip the remaining channels.
            if (const std::optional<uint32_t> value = GetValue(i, levels))
                hasModeChanged |= parameters[i].Apply(fixture, lock, *value, isForced);
        }
        return hasModeChanged;
    };
    // The first pass remembers a value even when it had no effect, so a later unforced call would
    // skip it. The forced pass sends the values again. Its own result is ignored, which limits the
    // work to two passes.
    if (applyAll(false)) // A channel may stand before the one that lets it count.
        applyAll(true);
}

bool FixtureControllerMode::ExpressRequest(DmxUniverse& universe, uint32_t startChannel,
                                           const RealTime::ControlRequest& request, float value,
                                           DmxUniverseFeedbackBuffer* sink) const {
    std::optional<float> best;
    // The offer nearest to the wanted value wins, and on a tie the earlier channel.
    for (const Parameter& parameter : parameters) {
        const std::optional<float> offer = parameter.FindNearestValue(request, value);
        if (offer && (!best || std::abs(*offer - value) < std::abs(*best - value)))
            best = offer;
    }
    if (!best)
        return false;

    // Under a live link and without a sink nothing is written, yet the request still counts as
    // expressed.
    const auto setLevel = [&](size_t channel, uint32_t level) {
        const auto target = static_cast<uint32_t>(startChannel + channel);
        if (sink)
            sink->SetLevel(universe, static_cast<uint16_t>(std::min<uint32_t>(target, 512)),
                           static_cast<uint8_t>(level));
        else if (universe.GetExternalUniverse().IsNil())
            universe.SetChannelLevel(target, static_cast<uint8_t>(level));
    };
    // The first channel that can show the chosen value gets it, which needn't be the one that
    // offered it.
    for (size_t i = 0; i < parameters.size(); ++i) {
        const Parameter& parameter = parameters[i];
        const std::optional<uint32_t> level = parameter.FindLevel(request, *best);
        if (!level)
            continue;
        if (parameter.resolution == Parameter::Resolution::Single) {
            setLevel(i, *level);
            return true;
        }
        // Tested before anything is written, so that a coarse level isn't set without its fine
        // half.
        if (!HasFineChannel(parameter))
            return false;
        // A level of 32767 puts 127 here and 255 into the fine channel, where the cast in setLevel
        // keeps the lower 8 bits.
        setLevel(i, *level >> 8);
        setLevel(static_cast<size_t>(parameter.fineChannel), *level);
        return true;
    }
    return false;
}

// Records

void FixtureControllerMode::Serialize(const ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(identity);
    writer.WriteString(name);
    if (context.version >= Since::Attributes) {
        writer.Write<uint32_t>(static_cast<uint32_t>(attributes.size()));
        for (const Attribute& attribute : attributes) {
            writer.WriteString(attribute.key);
            writer.Write<Attribute::Kind>(attribute.kind);
            writer.WriteString(attribute.value);
        }
    }
    writer.Write<uint32_t>(static_cast<uint32_t>(parameters.size()));
    for (const Parameter& parameter : parameters)
        parameter.Serialize(context, writer);
}

FixtureControllerMode FixtureControllerMode::Deserialize(ProjectDeserializationContext& context,
                                                         Core::IO::StreamReader& reader) {
    FixtureControllerMode mode;
    mode.identity = reader.ReadUuid();
    mode.name = reader.ReadString();
    // Older records have no such count; reading one would swallow the count of parameters.
    const uint32_t attributeCount = context.version >= Since::Attributes ? reader.Read<uint32_t>() : 0;
    // The loop also ends when the reader fails, whatever the count says. The mode is returned even
    // then, so the caller has to ask the reader.
    while (mode.attributes.size() < attributeCount && !reader.IsFailed()) {
        const String key = reader.ReadString();
        const auto kind = reader.Read<Attribute::Kind>();
        mode.attributes.push_back({key, kind, reader.ReadString()});
    }
    const auto count = reader.Read<uint32_t>();
    mode.parameters.reserve(std::min(count, 512u)); // More have no place in a universe.
    while (mode.parameters.size() < count && !reader.IsFailed())
        mode.parameters.push_back(Parameter::Deserialize(context, reader));
    return mode;
}

std::optional<FixtureControllerMode>
FixtureControllerMode::DeserializeBlockTree(ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& block) {
    if (block.GetName() != U"Mode")
        return std::nullopt;
    FixtureControllerMode mode;
    block.GetUuid(context, U"LibraryIdentifier", mode.identity);
    block.GetString(context, U"Name", mode.name);
    // Children that are no parameters take up no channel number. A failed parameter gives nothing
    // as well, so the context has to be asked after the loop.
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (std::optional<Parameter> parameter = Parameter::DeserializeBlockTree(context, *child))
            mode.parameters.push_back(std::move(*parameter));
    }
    if (context.IsFailed())
        return std::nullopt;
    return mode;
}

} // namespace Model::Base
