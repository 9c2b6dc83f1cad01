#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/FrameList.h"

#include <memory>

namespace Model::Base {

/// A wheel or scroller of a lighting fixture with what stands in its slots. Its record:
///
///   str name | u32 type | f minimum time | f maximum time | f minimum frame time | f maximum frame time
///            | u8 0, or u8 1 and the frame list
///
/// Before 2024000005 the frame list alone had a name.
class LightingFixtureWheel : public ProjectItem {
public:
    enum PropertyId : uint32_t { FrameListId = 0x120001 };

    /// Whose frames follow each other on a string, without a way from the last to the first.
    static constexpr uint32_t ScrollerType = 2;

    explicit LightingFixtureWheel(Project* project) : ProjectItem(project, TypeValue::LightingFixtureWheel) {}

    std::unique_ptr<LightingFixtureWheel> Clone(Project* project) const;

    /// Whether each frame holds a gobo of type 1. Such wheels turn in the beam as a whole, for animations.
    bool HasOnlyTypeOneGobos() const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<LightingFixtureWheel>
    Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<LightingFixtureWheel> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                      const Core::IO::BlockTree& block,
                                                                      Project* project);

    DocumentNodeProperty<FrameList> frameList{this, FrameListId};

    Core::Types::String name = U"";
    uint32_t type = 0;

    // In seconds: for a turn of the wheel, and of a frame in its place.

    float minimumTime = 0.2f;
    float maximumTime = 360;
    float minimumFrameTime = 120;
    float maximumFrameTime = 1800;
};

} // namespace Model::Base
