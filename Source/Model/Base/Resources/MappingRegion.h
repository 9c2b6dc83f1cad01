#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>
#include <optional>

namespace Model::Base {

/// A named part of a video picture: a wall of several screens shows one region on each. Its record:
///
///   item | str name | i32 resolution width, height | i32 offset x, y | i32 width, height
class MappingRegion : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x4E0001,
        ResolutionWidthId = 0x4E0002,
        ResolutionHeightId = 0x4E0003,
        XOffsetId = 0x4E0004,
        YOffsetId = 0x4E0005,
        WidthId = 0x4E0006,
        HeightId = 0x4E0007,
    };

    /// In parts of the picture, whose upper left corner is (0, 0).
    struct Rectangle {
        Core::Types::Composite::Vector2f minimum{};
        Core::Types::Composite::Vector2f maximum{};
    };

    explicit MappingRegion(Project* project) : ProjectItem(project, TypeValue::MappingRegion) {}

    /// None unless the region lies within the picture.
    std::optional<Rectangle> GetNormalizedRectangle() const;
    /// From the unit square to where the region lies in it. Its rows are counted from the top, and the
    /// square's from the bottom. Without a size unless the region lies within the picture.
    Core::Types::Composite::Matrix4f GetPlace() const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<MappingRegion> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId, U""};

    // In pixels

    DocumentProperty<int32_t> resolutionWidth{this, ResolutionWidthId, 1920}; ///< Of the whole picture.
    DocumentProperty<int32_t> resolutionHeight{this, ResolutionHeightId, 1080};
    DocumentProperty<int32_t> xOffset{this, XOffsetId};
    DocumentProperty<int32_t> yOffset{this, YOffsetId};
    DocumentProperty<int32_t> width{this, WidthId, 1920};
    DocumentProperty<int32_t> height{this, HeightId, 1080};
};

} // namespace Model::Base
