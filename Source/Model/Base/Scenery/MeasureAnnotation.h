#pragma once

#include "Model/Base/Scenery/Annotation.h"

namespace Model::Base {

class Measure;

/// A value that a measure shows: the length of a segment, an angle, the cable to be ordered, or what stands
/// at the ends of a cable. `Measure::CreateLabel` makes it.
class MeasureAnnotation : public Annotation {
public:
    enum class Place : uint32_t { Segment, Start, End };

    static constexpr uint32_t TextChanged = 0x5AF001; ///< Announced.

    MeasureAnnotation(Measure& measure, Place place);

    /// Null where there is nothing to say, or no segment.
    Core::Types::String GetText() const;

    Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView view,
                                                      const Scene* scene = nullptr) const override;
    LabelDrawing GetDrawing(const BoundsRequest& request) const override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

protected:
    /// Along the segment.
    Core::Types::Composite::Vector3f GetTextDirection(const Scene* scene) const override;

private:
    /// Where the label stands.
    uint32_t GetSegment() const;
    /// Of the segment, in front of whose end the label stands. Cables have one text for all.
    Core::Types::String GetValueText(uint32_t segment) const;

    const Measure& measure_;
    const Place place_;
};

} // namespace Model::Base
