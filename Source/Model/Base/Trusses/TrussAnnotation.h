#pragma once

#include "Model/Base/Scenery/UnitAnnotation.h"

namespace Model::Base {

class Truss;

/// The label of a truss tells riggers what hangs where. The truss says which parts of the text it has.
class TrussAnnotation : public UnitAnnotation {
public:
    static constexpr uint32_t TextChanged = 0x59F001; ///< Announced.

    explicit TrussAnnotation(Truss& annotated);

    /// "12, Front, spare, HD34 300, 3m @6.5m". Null when no part applies.
    Core::Types::String GetText() const override;
    bool IsInStyle(const Plots::PlotStyle& style) const override;
    /// At the middle of an arc. Others have it where they stand.
    Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView view,
                                                      const Scene* scene = nullptr) const override;

    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

private:
    const Truss& truss_;
};

} // namespace Model::Base
