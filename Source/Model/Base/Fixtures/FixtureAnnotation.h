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
    LabelDrawing GetDrawing(const BoundsRequest& request) const override;
    void ResetPlotTransformation(PlotSpace space, bool undo) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

private:
    void DrawEquipment(LabelDrawing& drawing, const BoundsRequest& request) const;
    void DrawUnit(LabelDrawing& drawing, const BoundsRequest& request) const;
    void DrawAddresses(LabelDrawing& drawing, const BoundsRequest& request) const;
    /// Of places around the fixture.
    float GetScale(const BoundsRequest& request) const;
    /// From the world.
    Core::Types::Composite::Matrix4f GetToPlane(const BoundsRequest& request) const;
    /// In which the user wants this label; others are text alone.
    LabelDrawing::Frame GetFrame(LabelDrawing::Frame frame) const;

    Fixture& fixture_;
};

} // namespace Model::Base
