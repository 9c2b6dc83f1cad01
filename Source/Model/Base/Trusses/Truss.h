#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/LibraryOrigin.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Scenery/Lengths.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Trusses/TrussAnnotation.h"
#include "Model/Base/Trusses/TrussShape.h"

namespace Model::Base {

/// A truss, a junction or a corner. Its mesh is computed from the numbers below. Its record:
///
///   u32 6 | object | u8 editable | library origin | str make, name, part, short name | u32 type
///         | u32 endings, vertical, top, bottom bracings | f32 weight | rgba color
///         | f32 tube diameter, brace diameter, section width, height, length, circle angle, diameter
///         | f32 arms[6] | i32 vertical, top, bottom bracing count | material
///         | str label text | u8 part name, dimensions, height | u32 precision, unit | label
class Truss : public Object {
public:
    enum PropertyId : uint32_t {
        MakeId = 0xA0001,
        NameId = 0xA0002,
        PartId = 0xA0003,
        ShortNameId = 0xA0004,
        TypeId = 0xA0005,
        EndingsId = 0xA0006,
        VerticalBracingsId = 0xA0007,
        TopBracingsId = 0xA0008,
        BottomBracingsId = 0xA0009,
        WeightId = 0xA000A,
        ColorId = 0xA000B,
        TubeDiameterId = 0xA000C,
        BraceDiameterId = 0xA000D,
        SectionWidthId = 0xA000E,
        SectionHeightId = 0xA000F,
        SectionLengthId = 0xA0010,
        CircleAngleId = 0xA0011,
        CircleDiameterId = 0xA0012,
        Arm1LengthId = 0xA0013,
        Arm2LengthId = 0xA0014,
        Arm3LengthId = 0xA0015,
        Arm4LengthId = 0xA0016,
        Arm5LengthId = 0xA0017,
        Arm6LengthId = 0xA0018,
        VerticalBracingCountId = 0xA0019,
        TopBracingCountId = 0xA001A,
        BottomBracingCountId = 0xA001B,
        BodyId = 0xA001C,
        MaterialId = 0xA001D,
        AnnotationId = 0xA001E,
        LabelTextId = 0xA001F,
        ShowPartNameId = 0xA0020,
        ShowDimensionsId = 0xA0021,
        ShowHeightId = 0xA0022,
        MeasurementPrecisionId = 0xA0023,
        MeasurementUnitId = 0xA0024,
    };
    static constexpr bool IsShapeId(uint32_t id) {
        return EndingsId <= id && id <= BottomBracingCountId && id != WeightId;
    }
    static constexpr bool IsLabelId(uint32_t id) { return LabelTextId <= id && id <= MeasurementUnitId; }

    explicit Truss(Project* project);

    TrussShape GetShape() const;
    /// Its length, or the angle of an arc or a corner, as labels show it. Null for what has neither.
    Core::Types::String GetDimensionText() const;
    /// What turns the mirrored piece back to where its arms belong, in degrees about its vertical axis.
    /// Pieces that look the same from their left and from their right need none.
    float GetTurnOfMirrored() const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The material and the label, but not the shape.
    void CopyFrom(const Object& source, uint32_t flags) override;
    void VisitParts(Visitor& visitor) override;
    float GetWeight() const override { return weight.Get(); }

    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    void EmitGeometry(GeometrySink& sink) const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    bool editable = false; ///< Whether its library lets the user change it.
    LibraryOrigin libraryOrigin;

    DocumentProperty<Core::Types::String> make{this, MakeId, U""};
    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<Core::Types::String> part{this, PartId, U""};
    DocumentProperty<Core::Types::String> shortName{this, ShortNameId, U""};

    // The shape, in metres and degrees. A new type alone doesn't change the mesh.

    DocumentProperty<TrussShape::Type> type{this, TypeId};
    DocumentProperty<TrussShape::Endings> endings{this, EndingsId};
    DocumentProperty<TrussShape::Bracings> verticalBracings{this, VerticalBracingsId};
    DocumentProperty<TrussShape::Bracings> topBracings{this, TopBracingsId};
    DocumentProperty<TrussShape::Bracings> bottomBracings{this, BottomBracingsId};
    DocumentProperty<float> weight{this, WeightId}; ///< In kilograms.
    /// Only decides which metal the renderer takes.
    DocumentProperty<Core::Types::Color> color{this, ColorId,
                                               Core::Types::Color::FromBytes(200, 200, 220, 0)};
    DocumentProperty<float> tubeDiameter{this, TubeDiameterId, 0.05f};
    DocumentProperty<float> braceDiameter{this, BraceDiameterId, 0.02f};
    DocumentProperty<float> sectionWidth{this, SectionWidthId, 0.34f};
    DocumentProperty<float> sectionHeight{this, SectionHeightId, 0.34f};
    DocumentProperty<float> sectionLength{this, SectionLengthId, 2};
    DocumentProperty<float> circleAngle{this, CircleAngleId}; ///< Of an arc or a corner.
    DocumentProperty<float> circleDiameter{this, CircleDiameterId, 6};
    // Of junctions, from the middle: towards -z, +x, +z, -x, -y and +y.
    DocumentProperty<float> arm1Length{this, Arm1LengthId};
    DocumentProperty<float> arm2Length{this, Arm2LengthId};
    DocumentProperty<float> arm3Length{this, Arm3LengthId};
    DocumentProperty<float> arm4Length{this, Arm4LengthId};
    DocumentProperty<float> arm5Length{this, Arm5LengthId};
    DocumentProperty<float> arm6Length{this, Arm6LengthId};
    // Of one face; 0 for as many as fit.
    DocumentProperty<int32_t> verticalBracingCount{this, VerticalBracingCountId};
    DocumentProperty<int32_t> topBracingCount{this, TopBracingCountId};
    DocumentProperty<int32_t> bottomBracingCount{this, BottomBracingCountId};

    /// Trusses of one shape share their mesh.
    DocumentNodeProperty<Body> body{this, BodyId};
    MaterialProperty material{this, MaterialId};

    DocumentNodeProperty<TrussAnnotation> annotation{this, AnnotationId};
    DocumentProperty<Core::Types::String> labelText{this, LabelTextId, U""};
    DocumentProperty<bool> showPartName{this, ShowPartNameId};
    DocumentProperty<bool> showDimensions{this, ShowDimensionsId};
    DocumentProperty<bool> showHeight{this, ShowHeightId}; ///< Of the lowest point.
    DocumentProperty<MeasurementPrecisions> measurementPrecision{this, MeasurementPrecisionId,
                                                                 MeasurementPrecisions::CentimetreOrInch};
    DocumentProperty<MeasurementUnits> measurementUnit{this, MeasurementUnitId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

private:
    void UpdateMesh();

    // Older versions stored one length for all arms, and the diameter of the line through the middle.

    float GetStoredLength(uint32_t version) const;
    float GetStoredDiameter(uint32_t version) const;
    bool IsAsymmetric() const;
    void TakeOldArms(bool isAsymmetric);
    void TakeOldDiameter();
};

} // namespace Model::Base
