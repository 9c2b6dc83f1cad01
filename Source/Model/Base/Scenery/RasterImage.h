#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/ImageStoredImageData.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// A drawing that lies under the venue. Its lower left corner is where the object stands; it covers +x and
/// -z. Its record:
///
///   u32 17 | object | f32 drawing unit | str drawing name | str drawing block name | f32 width, height
///          | u8 has image | image data
///
/// It came with 2024000001.
class RasterImage : public Object {
public:
    enum PropertyId : uint32_t {
        DrawingUnitId = 0x570001,
        DrawingNameId = 0x570002,
        DrawingBlockNameId = 0x570003,
        WidthId = 0x570004,
        HeightId = 0x570005,
        ImageId = 0x570007,
        BodyId = 0x570008,
    };

    explicit RasterImage(Project* project);

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    Core::Types::String GetDrawingBlockName() const override { return drawingBlockName.Get(); }

    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    void EmitGeometry(GeometrySink& sink) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    DocumentProperty<float> drawingUnit{this, DrawingUnitId, 1}; ///< Metres in one unit of the drawing.
    DocumentProperty<Core::Types::String> drawingName{this, DrawingNameId, U""};
    DocumentProperty<Core::Types::String> drawingBlockName{this, DrawingBlockNameId, U""};
    DocumentProperty<float> width{this, WidthId, 5}; ///< In drawing units, as below.
    DocumentProperty<float> height{this, HeightId, 5};
    DocumentProperty<ImageStoredImageData::Handle> image{this, ImageId};
    /// Images of one size share their mesh. Its scale is the drawing unit.
    DocumentNodeProperty<Body> body{this, BodyId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    void UpdateBody();
};

} // namespace Model::Base
