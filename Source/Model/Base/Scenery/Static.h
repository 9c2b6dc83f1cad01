#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Scenery/StaticAnnotation.h"

#include <optional>

namespace Model::Base {

/// Scenery that was imported as a mesh: walls, seats, set pieces. Its record:
///
///   u32 4 | object | f32 drawing unit | str drawing name | str drawing block name | mesh | material
///         | u32 animation | f32 animation speed | label
///
/// The drawing name came with 230000007, the label with 2020000016, the animation with 2024000012. Before
/// 2024000008 a matrix that nobody uses stands in front of the mesh.
class Static : public Object {
public:
    enum PropertyId : uint32_t {
        DrawingUnitId = 0x80002,
        DrawingNameId = 0x80003,
        DrawingBlockNameId = 0x80004,
        MaterialId = 0x80006,
        BodyId = 0x80007,
        AnimationId = 0x80008,
        AnimationSpeedId = 0x80009,
        AnnotationId = 0x8000A,
    };

    explicit Static(Project* project);

    /// The index of the animation that plays: the chosen one, or the last when the mesh has fewer.
    std::optional<uint32_t> GetPlayedAnimation() const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::String GetDrawingBlockName() const override { return drawingBlockName.Get(); }

    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    void EmitGeometry(GeometrySink& sink) const override;
    void TransformMaterialMapping(const Core::Types::Composite::Matrix4f& matrix, bool undo) override;
    void SetMaterialMappingTransformation(const Core::Types::Composite::Matrix4f& matrix, bool fit,
                                          bool undo) override;
    void ResetMaterialMappingTransformation(bool undo) override;
    std::vector<Core::Types::Composite::Matrix4f>
    GetPicturePlaces(const MappingRegion* region) const override;

    /// False without a mesh, and for what older versions don't know of one: its tangents, and its skeleton.
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    // A mesh of several blocks becomes a group: a static has one material.
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    /// Metres in one unit of the drawing: the mesh grows by it.
    DocumentProperty<float> drawingUnit{this, DrawingUnitId, 1};
    DocumentProperty<Core::Types::String> drawingName{this, DrawingNameId};
    DocumentProperty<Core::Types::String> drawingBlockName{this, DrawingBlockNameId};
    MaterialProperty material{this, MaterialId};
    DocumentNodeProperty<Body> body{this, BodyId};
    /// As it was chosen. The mesh may have fewer; see `GetPlayedAnimation`.
    DocumentProperty<uint32_t> animation{this, AnimationId};
    DocumentProperty<float> animationSpeed{this, AnimationSpeedId, 1};
    DocumentNodeProperty<StaticAnnotation> annotation{this, AnnotationId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

private:
    const BodyModel* GetMesh() const;

    // Reading

    void ReadPolygons(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);
    static std::unique_ptr<Object> Complete(ProjectDeserializationContext& context,
                                            std::unique_ptr<Static> item);
    void MoveScaleToDrawingUnit(ProjectDeserializationContext& context);
    void TakeMaterialOfBlock(ProjectDeserializationContext& context, const BodyModel::PolygonBlock& block);
    /// A group with a static for each block of the mesh.
    std::unique_ptr<Object> Split(ProjectDeserializationContext& context) const;
    void PassSceneRecords(ProjectDeserializationContext& context, Object& heir) const;
};

} // namespace Model::Base
