#pragma once

#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Scenery/Lengths.h"
#include "Model/Base/Scenery/MeasureAnnotation.h"
#include "Model/Base/Scenery/MeasureHandle.h"

namespace Model::Base {

/// What people measure in the venue, along a chain of handles, with a label for each segment. Its record:
///
///   u32 2 | u32 measure type | object | u32 count, handles ... | u32 precision | u32 unit | u32 line style
///         | u8 cumulative | f32 segment length | u32 alignment | str cable type | f32 extra | f32 rounding
///         | str start | str end | u8 shows cable type | u32 count, labels ... | label at the start, at the
///         end
///
/// Before 2022000012 there were always two handles, and before 2022000014 one label. Other fields have come
/// one by one.
class Measure : public Object {
public:
    enum PropertyId : uint32_t {
        HandlesId = 0x390001,
        LabelsId = 0x390002,
        ShowCableTypeId = 0x390003,
        StartLabelId = 0x390004,
        EndLabelId = 0x390005,
        MeasurementPrecisionId = 0x390006,
        MeasurementUnitId = 0x390007,
        LineStyleId = 0x390008,
        CumulativeId = 0x390009,
        SegmentLengthId = 0x39000A,
        AlignmentId = 0x39000B,
        CableTypeId = 0x39000C,
        CableExtraId = 0x39000D,
        CableRoundingId = 0x39000E,
        CableStartId = 0x39000F,
        CableEndId = 0x390010,

        HandleMoved = 0x39F001, ///< Announced.
    };

    /// As projects store it.
    enum class MeasureType : uint32_t {
        Distance = 10,
        Angle = 30, ///< Between the handles, seen from where the measure stands.
        Line = 40,
        Scale = 50, ///< Divided into segments.
        Cable = 60,
    };

    /// With two handles, and a label between them.
    Measure(Project* project, MeasureType type);

    /// Files may have more labels than segments.
    bool HasSegment(uint32_t index) const {
        return index < handles.GetCount() && index + 1 < handles.GetCount();
    }
    /// From one handle to a later one, along all between them.
    float GetLength(uint32_t first, uint32_t last) const;
    /// What is to be ordered: all of it, with the extra length, in whole steps.
    float GetCableLength() const;

    /// The only place that makes labels. For a new segment, add it to `labels`.
    std::unique_ptr<MeasureAnnotation> CreateLabel(MeasureAnnotation::Place place);

    bool IsFoundByLocation() const override { return measureType == MeasureType::Cable; }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// Null for a block of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    MeasureType measureType;

    DocumentNodeList<MeasureHandle> handles{this, HandlesId};   ///< Two at least.
    DocumentNodeList<MeasureAnnotation> labels{this, LabelsId}; ///< Of the segments, in their order.
    DocumentNodeProperty<MeasureAnnotation> startLabel{this, StartLabelId}; ///< Cables show it, and the next.
    DocumentNodeProperty<MeasureAnnotation> endLabel{this, EndLabelId};
    DocumentProperty<LineStyles> lineStyle{this, LineStyleId, LineStyles::MediumDashes};

    // Of distances

    DocumentProperty<MeasurementPrecisions> measurementPrecision{this, MeasurementPrecisionId,
                                                                 MeasurementPrecisions::CentimetreOrInch};
    DocumentProperty<MeasurementUnits> measurementUnit{this, MeasurementUnitId};
    DocumentProperty<bool> cumulative{this, CumulativeId}; ///< Each label counts from the first handle on.

    // Of scales

    DocumentProperty<float> segmentLength{this, SegmentLengthId, 1}; ///< In metres, as below.
    DocumentProperty<Alignments> alignment{this, AlignmentId, Alignments::Left};

    // Of cables

    DocumentProperty<Core::Types::String> cableType{this, CableTypeId};
    DocumentProperty<bool> showCableType{this, ShowCableTypeId, true};
    DocumentProperty<float> cableExtra{this, CableExtraId};
    DocumentProperty<float> cableRounding{this, CableRoundingId}; ///< Up to a multiple of it; 0: as it is.
    DocumentProperty<Core::Types::String> cableStart{this, CableStartId};
    DocumentProperty<Core::Types::String> cableEnd{this, CableEndId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

private:
    /// With those at the ends, where the measure shows them.
    template <typename Function>
    void ForEachLabel(Function function) const;
    void ReadHandles(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void ReadLabels(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
};

} // namespace Model::Base
