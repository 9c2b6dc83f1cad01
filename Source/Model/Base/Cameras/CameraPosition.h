#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// Where a camera stood, to send it there again. Its record:
///
///   item | str name | u32 number | f32 transformation[16] | f32 focal distance | f32 field of view
///
/// Name, number and field of view came with 2022000017.
class CameraPosition : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x450001,
        NumberId = 0x450002,
        TransformationId = 0x450003,
        FocalDistanceId = 0x450004,
        VerticalFieldOfViewId = 0x450005,
    };

    explicit CameraPosition(Project* project) : ProjectItem(project, TypeValue::CameraPosition) {}

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<CameraPosition> Deserialize(ProjectDeserializationContext& context,
                                                       Core::IO::StreamReader& reader, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId};
    /// By which a console recalls it.
    DocumentProperty<uint32_t> number{this, NumberId};
    DocumentProperty<Core::Types::Composite::Matrix4f> transformation{
        this, TransformationId, Core::Types::Composite::Matrix4f::CreateTranslation(0, 0, 20)};
    DocumentProperty<float> focalDistance{this, FocalDistanceId, 20};
    /// In degrees; 0 leaves the camera the one that it has.
    DocumentProperty<float> verticalFieldOfView{this, VerticalFieldOfViewId};
};

} // namespace Model::Base
