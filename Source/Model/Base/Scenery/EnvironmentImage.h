#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/ImageStoredImageData.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// A panorama that lights the venue from all around. Its record:
///
///   u32 16 | object | u8 has image, [image] | f32 rotation, intensity, lighting intensity, blur
///
/// It came with 2023000011, and the lighting intensity with 2024000018. Before, both intensities were one.
class EnvironmentImage : public Object {
public:
    enum PropertyId : uint32_t {
        ImageId = 0x560001,
        RotationId = 0x560002,
        IntensityId = 0x560003,
        LightingIntensityId = 0x560004,
        BlurId = 0x560005,
    };

    explicit EnvironmentImage(Project* project)
        : Object(Kind::EnvironmentImage, OnPlots::Fixed, project, TypeValue::EnvironmentImage) {}

    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The point where it stands.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    DocumentProperty<ImageStoredImageData::Handle> image{this, ImageId};
    DocumentProperty<float> rotation{this, RotationId}; ///< In degrees.
    DocumentProperty<float> intensity{this, IntensityId, 1};
    DocumentProperty<float> lightingIntensity{this, LightingIntensityId, 1};
    DocumentProperty<float> blur{this, BlurId}; ///< Of the background.

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
};

} // namespace Model::Base
