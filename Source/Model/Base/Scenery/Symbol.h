#pragma once

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Scenery/Lengths.h"
#include "Model/Base/Scenery/SymbolAnnotation.h"

namespace Model::Base {

/// A mark that plans need: a rigging point, an outlet. It lies in the plane of each view and never turns; its
/// label may say where it is. Its record:
///
///   u32 5 | object | label | plot symbol | f32 scale | str label text | u8 shows coordinates | u32 precision
///         | u32 unit | u32 style | str stored text | str location | f32 stored value A, B
///
/// Scale came with 240000009, the stored ones with 240000005, the coordinates from 2019000007 on one by one.
/// Records from 2019000016 to 2022000019 have the location.
class Symbol : public Object {
public:
    enum PropertyId : uint32_t {
        PlotSymbolId = 0xC0001,
        ScaleId = 0xC0002,
        StoredTextId = 0xC0004,
        StoredValueAId = 0xC0005,
        StoredValueBId = 0xC0006,
        LabelTextId = 0xC0007,
        ShowCoordinateId = 0xC0008,
        CoordinatePrecisionId = 0xC0009,
        CoordinateUnitId = 0xC000A,
        LabelId = 0xC000A, // Both share an id.
        CoordinateStyleId = 0xC000B,
    };
    static constexpr bool IsCoordinateId(uint32_t id) {
        return ShowCoordinateId <= id && id <= CoordinateStyleId;
    }

    /// Stage right is where x is negative, seen from the audience on the left; downstage is where z is
    /// positive.
    enum class CoordinateStyles : uint32_t {
        XYZ,
        XZ,
        StageSides, ///< "SL 2m DS 1m"
        HouseSides, ///< "HR 2m DS 1m"
        XY,
        YZ,
        X,
        Y,
        Z,
    };

    explicit Symbol(Project* project);

    /// Where it stands, in its style.
    Core::Types::String GetCoordinateText() const;
    /// From the plane in which `PlotSymbol::GetBounds` has its outlines to where a view draws them. In the
    /// section, the symbol is mirrored.
    Core::Types::Composite::Matrix4f GetSymbolMatrix(PlotView view, BoundsMode mode,
                                                     const Plots::PlotStyle* style,
                                                     const Scene* scene = nullptr,
                                                     bool usePlotOffsets = true) const;
    /// The part of this that all plot symbols share.
    static const Core::Types::Composite::Matrix4f& GetViewPlane(PlotView view);
    /// Its number, where the symbol shows it, in the plane of the symbol.
    LabelDrawing GetTexts(const BoundsRequest& request) const;

    bool IsDrawnAsSymbol(PlotView view) const override { return view != PlotView::None; }
    /// Outlets and rigging points are.
    bool IsFoundByLocation() const override;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    /// The lines, flat on the floor.
    void EmitGeometry(GeometrySink& sink) const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// Null for a block of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    DocumentNodeProperty<PlotSymbol> plotSymbol{this, PlotSymbolId}; ///< May be null.
    DocumentProperty<float> scale{this, ScaleId, 1};
    DocumentNodeProperty<SymbolAnnotation> label{this, LabelId};
    DocumentProperty<Core::Types::String> labelText{this, LabelTextId};
    DocumentProperty<bool> showCoordinate{this, ShowCoordinateId};
    DocumentProperty<MeasurementPrecisions> coordinatePrecision{this, CoordinatePrecisionId,
                                                                MeasurementPrecisions::CentimetreOrInch};
    DocumentProperty<MeasurementUnits> coordinateUnit{this, CoordinateUnitId};
    DocumentProperty<CoordinateStyles> coordinateStyle{this, CoordinateStyleId, CoordinateStyles::XZ};

    // Only kept, for the programs that use them.

    DocumentProperty<Core::Types::String> storedText{this, StoredTextId};
    DocumentProperty<float> storedValueA{this, StoredValueAId};
    DocumentProperty<float> storedValueB{this, StoredValueBId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;
};

} // namespace Model::Base
