/*
 * Writes an animation to a stream and reads it back, field by field in the same order, so a change
 * on one side needs the same change on the other. Channels go out as one fixed-size value each,
 * while samplers are written piece by piece because their keys are buffers of varying length.
 */
#include "Model/Base/Bodies/BodyAnimation.h"

namespace Model::Base {

namespace {

// Each read moves the stream on, so these statements must keep their order. Failure is left for
// the calling loop to notice.
BodyAnimationSampler ReadSampler(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    BodyAnimationSampler sampler;
    sampler.id = reader.Read<uint32_t>();
    context.ReadBuffer(reader, sampler.times);
    sampler.interpolation = reader.Read<uint32_t>();
    context.ReadBuffer(reader, sampler.values);
    return sampler;
}

} // namespace

void BodyAnimation::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(identifier);
    writer.Write<uint32_t>(value);
    writer.WriteString(name);
    writer.Write<uint32_t>(channels.GetCount());
    for (const Channel& channel : channels)
        writer.Write<Channel>(channel);
    writer.Write<uint32_t>(static_cast<uint32_t>(samplers.size()));
    for (const BodyAnimationSampler& sampler : samplers) {
        writer.Write<uint32_t>(sampler.id);
        writer.WriteBuffer(sampler.times);
        writer.Write<uint32_t>(sampler.interpolation);
        writer.WriteBuffer(sampler.values);
    }
}

std::optional<BodyAnimation> BodyAnimation::Deserialize(Core::IO::StreamingContext& context,
                                                        Core::IO::StreamReader& reader) {
    const auto isFailed = [&] { return context.IsFailed() || reader.IsFailed(); };
    BodyAnimation animation;
    animation.identifier = reader.Read<uint32_t>();
    animation.value = reader.Read<uint32_t>();
    animation.name = reader.ReadString();
    // The count comes from the stream and may be huge in damaged data. Asking for failure before
    // each element ends the loop soon after a failed read.
    for (auto count = reader.Read<uint32_t>(); count > 0 && !isFailed(); --count)
        animation.channels.Add(reader.Read<Channel>());
    for (auto count = reader.Read<uint32_t>(); count > 0 && !isFailed(); --count)
        animation.samplers.push_back(ReadSampler(context, reader));
    if (isFailed())
        return std::nullopt;
    return animation;
}

} // namespace Model::Base
