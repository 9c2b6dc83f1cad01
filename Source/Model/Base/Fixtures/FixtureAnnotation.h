#pragma once

#include "Model/Base/Scenery/Annotation.h"

namespace Model::Base {

class Fixture;

/// A label of a fixture on plans. A lamp has all three kinds, a glowing sphere the last two.
class FixtureAnnotation : public Annotation {
public:
    enum Index : uint8_t {
        Equipment = 0, ///< Below the symbol: its purpose, filters and gobos, line by line.
        Unit = 1,      ///< Its number, in a box.
        Addresses = 2, ///< Above each other: circuit, patch and channel.
    };

    /// Announced when the texts may have changed.
    static constexpr uint32_t ContentChanged = 0x5FF001;

    FixtureAnnotation(Fixture& fixture, Index index);

    Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView view,
                                                      const Scene* scene = nullptr) const override;
    Core::Types::Composite::Matrix4f GetDrawnPlacement(PlotView view,
                                                       const Scene* scene = nullptr) const override;
    Core::Types::Composite::Extent
    GetLabelBounds(const BoundsRequest& request,
                   const Core::Types::Composite::Matrix4f& label) const override;
    void ResetPlotTransformation(PlotSpace space, bool undo) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

private:
    Fixture& fixture_;
};

} // namespace Model::Base
