#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// A band around the page in which columns and lines are numbered, as on a map. It came with 2024000015. Its
/// record adds:
///
///   f width of the band | i32 divisions
class PlotReferenceGrid : public PlotItem {
public:
    enum PropertyId : uint32_t {
        BandWidthId = 0x600001,
        DivisionsId = 0x600002,
    };

    explicit PlotReferenceGrid(Base::Project* project)
        : PlotItem(project, Base::TypeValue::PlotReferenceGrid, Kind::ReferenceGrid) {}

    std::optional<Area> GetContentRectangle() const override { return GetArea().Grow(-GetBandWidth()); }
    float GetMaximumCornerRadius() const override;
    /// Only its band can be hit.
    bool HitTest(const Area& query, bool contained) const override {
        return contained ? PlotItem::HitTest(query, contained) : IsEdgeHit(query, GetBandWidth());
    }

    bool CanSerialize(const Writing& context) const override;

    Base::DocumentProperty<float> bandWidth{this, BandWidthId, 11}; ///< In points.
    Base::DocumentProperty<int32_t> divisions{this, DivisionsId, 10};

private:
    /// In metres, with the border.
    float GetBandWidth() const { return (bandWidth.Get() + border.Get()) * Point; }

    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void CopyContent(const PlotItem& source) override;
};

} // namespace Model::Plots
