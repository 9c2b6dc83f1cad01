#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Quaternion.h"
#include "Core/Types/String.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {

/// The values that one part of a joint takes over time.
///
///   u32 id | u32 size, times | u32 interpolation | u32 size, values
struct BodyAnimationSampler {
    // Other interpolations are kept, and move nothing.

    static constexpr uint32_t Linear = 0;
    static constexpr uint32_t Step = 1;

    uint32_t id = 0;
    Core::Types::Collections::ValBuffer<float> times{}; ///< Ascending.
    uint32_t interpolation = Linear;
    /// A rotation, or x, y and z of a translation or scale.
    Core::Types::Collections::ValBuffer<Core::Types::Composite::Quaternion> values{};
};

/// A movement of a rig, as keys over time. Channels say which sampler drives which node.
///
///   u32 identifier | u32 value | name | u32 count, channels ... | u32 count, samplers ...
struct BodyAnimation {
    enum Path : uint32_t { Translation = 0, Rotation = 1, Scale = 2 };

    struct Channel {
        uint32_t sampler = 0;
        uint32_t node = 0;
        uint32_t path = Translation;
    };
    static_assert(sizeof(Channel) == 12);

    void Serialize(Core::IO::StreamWriter& writer) const;
    /// Nothing when the context or the reader has failed.
    static std::optional<BodyAnimation> Deserialize(Core::IO::StreamingContext& context,
                                                    Core::IO::StreamReader& reader);

    uint32_t identifier = 0;
    uint32_t value = 0; ///< Only kept.
    Core::Types::String name{};
    Core::Types::Collections::ValBuffer<Channel> channels{};
    std::vector<BodyAnimationSampler> samplers{};
};

} // namespace Model::Base
