#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Composite/Vector2f.h"

#include <array>

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

/// What the user has set by hand on a lighting fixture, for features that no DMX mode drives. Angles are in
/// degrees.
struct LightingFixtureFeatures {
    using Vector2f = Core::Types::Composite::Vector2f;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);

    /// The value that is kept for a feature of `Fixture`; null for others.
    float* Find(uint32_t feature, uint32_t index);

    float slotFramesAngle = 0;
    float filamentAngle = 0;
    float zoom = 0; ///< 0 wide to 1 narrow.
    float iris = 0; ///< 0 open to 1 closed.
    float focus = 1;
    // Of the picture that it shows
    Vector2f mediaOffset;
    Vector2f mediaScale{1, 1};
    Vector2f mediaKeystone;
    Vector2f mediaShift;
    std::array<float, 4> bladeInsertions{}; ///< 0 out, 1 to the centre of the beam.
    std::array<float, 4> bladeAngles{};
    float framingRotation = 0;
};

} // namespace Model::Base
